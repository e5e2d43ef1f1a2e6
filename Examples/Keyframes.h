#pragma once
#include "BE/Component/IComponentChain.h"
#include "Document.h"

// The keyframes of a clip lie in the time of its source. So an animation plays as fast as its clip, and a trim cuts off
// a part of it. With this an edit changes the clip, and the animation keeps its pace, except in a freeze. Or it stays
// whole, and lasts as long as the clip, like the slow zoom into a photo.
struct KeepAnimation {
    enum class Keep { kPace, kWhole };
    BE::ITrackItemRef mClip;
    BE::IActionRef mEdit;
    Keep mKeep;

    void Commit(BE::ITransaction& transaction) const;
};

// A title gets longer or shorter, and its fade-out stays at its end. Less far, if there is no room beside it.
BE::IActionRef TrimTitle(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inTitle,
                         const Document::Time& inFadeOut, const Document::Time& inWish);

// What the recipes of animation share.
BE::IComponentChainRef ChainOf(const BE::ITrackItemRef& inClip); // its effects, Opacity and Motion first
// From the time since the clip began to that of its source. During an edit only a copy knows a new speed curve.
MF::ITimeTransformRef CopyTimes(const BE::ITrackItemRef& inClip);
