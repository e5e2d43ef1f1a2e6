#pragma once
#include <map>

#include "BE/Clip/IClip.h"
#include "kelcore/String.h"

namespace BE {

struct IMasterClip;

// For each audio content of one master clip, the index of the audio clip of another that takes its place.
using ContentIndexMap = std::map<IContentRef, ORX::UInt32>;
inline constexpr ORX::Result kResult_ContentNotMapped = -1;

// The use of a master clip on a track. It has a clip of its own.
struct IChildClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IChildClip, "7930486f-d0e1-4bb1-b46c-bceb1a036332")
    virtual IClipRef GetClip() const = 0;
    virtual ORX::InterfaceRef<IMasterClip> GetMasterClip() const = 0; // may be empty

    // Plays the same times of another master clip, counted from the start of its file, and keeps its name. If the new
    // file begins elsewhere, set the points of the clip anew, and move the keyframes of its effects. Changes at once.
    // So call it on a Clone, and put that in place with IClipTrackItem::CreateSetChildClipAction.
    //
    // With an empty map sound comes from the first audio clip, but channels that play a second file stay with it. After
    // kResult_ContentNotMapped nothing has changed.
    virtual ORX::Result Retarget(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const ContentIndexMap& inMap) = 0;

    virtual kelcore::UTF16String GetName() const = 0;
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0;

    virtual ORX::InterfaceRef<IChildClip> Clone() = 0;
    virtual ORX::InterfaceRef<IChildClip> CloneWithoutMasterClip() = 0; // with a content of its own
};
using IChildClipRef = ORX::InterfaceRef<IChildClip>;

} // namespace BE
