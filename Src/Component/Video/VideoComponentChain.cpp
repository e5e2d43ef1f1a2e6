/*
 * Reads, writes and copies a chain of video effects, and replaces unchanged Motion and Opacity
 * effects in the file by two flags and a sequence ID. On writing, FindStockEffects picks the
 * effects to leave out and SerializePart gets their list. On reading, the flags go into mLeftOut
 * and RestoreStockEffects makes the effects anew. A flag whose effect couldn't be made stays in
 * mLeftOut and can go out again with the next write.
 */
#include "Component/VideoComponentChain.h"

#include "Component/IComponentPrivate.h"
#include "Component/Param/StaticParams.h"
#include "Component/StockEffectPrototypes.h"
#include "Component/Video/VideoFilterParams.h"
#include "Core/StorageResults.h"

namespace BE {

namespace {

using Point = MF::PointKeyframe::ValueType;

// A changed or keyframed Motion must fail here, as its settings would be lost when a new one takes
// its place.
bool IsStockMotion(Component& inMotion)
{
    const Point middle{0.5, 0.5};
    return inMotion.HasOnlyValues() && AreStatic(inMotion, middle, 100.0f, 100.0f, true, 0.0f, middle, 0.0f) &&
           std::ranges::none_of(inMotion.GetParamVector(), &IComponentParam::IsTimeVarying);
}

// Hosts differ in whether the keyframing of a new opacity is on. After a load it is.
bool IsStockOpacity(Component& inOpacity)
{
    // The first parameter may vary over time, as the loader turns that on itself; the second may
    // not.
    return inOpacity.HasOnlyValues() && AreStatic(inOpacity, 100.0f, ORX::SInt32(18)) &&
           !inOpacity.GetParam(1)->IsTimeVarying();
}

} // namespace

void VideoComponentChain::CollectTrackReferences(std::set<ORX::UInt64>& ioTracks,
                                                 std::set<ORX::UInt64>& ioMatteTracks) const
{
    for (std::size_t i = 0; i < GetComponentCount(); ++i) {
        const VideoFilterComponentRef effect(GetComponent(i));
        effect->CollectTrackReferences(ioTracks);
        // A bypassed key still counts among the tracks referred to, but not among the mattes.
        if (effect->GetMatchName() == Key("QX.VRLK Legacy Key Track Matte") && !effect->IsBypassed())
            effect->CollectTrackReferences(ioMatteTracks);
    }
}

IComponentChainRef VideoComponentChain::Clone()
{
    const auto copy = ORX::NewInstance<VideoComponentChain>();
    copy->CopyFrom(*this);
    // Without this a copy would forget the effects that are still to be made.
    copy->mLeftOut = mLeftOut;
    return copy;
}

void VideoComponentChain::Serialize(Archive& ar)
{
    ComponentList leftOut;
    StockEffects stock = ar.IsWriting() ? FindStockEffects(leftOut) : StockEffects();
    ar.ValueOr("DefaultMotion", stock.hasMotion, false);
    ar.ValueOr("DefaultOpacity", stock.hasOpacity, false);
    ar.ValueOr("SeqID", stock.sequenceID, 0);
    SerializePart(ar, leftOut);
    if (ar.IsReading()) mLeftOut = stock;
    ar.AfterRead([this] { RestoreStockEffects(); });
}

// They come back in front of the others, the Motion as the second one:  ( opacity  motion  blur )
// Where it would move past another effect, it is written like any other.
VideoComponentChain::StockEffects VideoComponentChain::FindStockEffects(ComponentList& outComponents) const
{
    const std::size_t count = GetComponentCount();
    if (count == 0) return mLeftOut;
    // Gives null for an index past the end, and for an effect that has the name but isn't
    // intrinsic.
    const auto findAt = [&](std::size_t inIndex, ORX::ImmutableString inMatchName) {
        const VideoFilterComponentRef effect(inIndex < count ? GetComponent(inIndex) : nullptr);
        return effect && effect->IsIntrinsic() && effect->GetMatchName() == inMatchName ? effect : nullptr;
    };
    const VideoFilterComponentRef opacity = findAt(0, kMatchName_Opacity);
    // In ( motion  blur ) the Motion is written, since putting it back as the second one would
    // give ( blur  motion ).
    const bool isMotionFirst = count == 1 || findAt(1, kMatchName_Opacity);
    const VideoFilterComponentRef motion = isMotionFirst ? findAt(0, kMatchName_Motion)
                                           : opacity     ? findAt(1, kMatchName_Motion)
                                                         : nullptr;

    // Those that the host failed to make are still to come, unless the clip has got others.
    StockEffects stock = mLeftOut;
    // An effect now in the chain overrules the flag of its missing namesake, wherever it stands;
    // leaveOut may set the flag again.
    for (std::size_t i = 0; i < count && !stock.IsEmpty(); ++i) {
        if (findAt(i, kMatchName_Motion)) stock.hasMotion = false;
        if (findAt(i, kMatchName_Opacity)) stock.hasOpacity = false;
    }
    const auto leaveOut = [&](const VideoFilterComponentRef& inEffect, bool& outIsLeftOut) {
        outComponents.push_back(inEffect);
        outIsLeftOut = true;
    };
    if (opacity && IsStockOpacity(*opacity)) leaveOut(opacity, stock.hasOpacity);
    if (motion && IsStockMotion(*motion)) leaveOut(motion, stock.hasMotion);
    if (stock.IsEmpty()) return stock;

    // One effect speaks for all, whether it is left out or not.
    const VideoFilterComponentRef speaker = motion ? motion : VideoFilterComponentRef(GetComponent(count - 1));
    const ISequenceRef sequence = speaker ? speaker->GetSequence() : nullptr;
    // Without a sequence the ID from mLeftOut stays.
    if (sequence) stock.sequenceID = sequence->GetID();
    return stock;
}

void VideoComponentChain::RestoreStockEffects()
{
    const auto restore = [&](bool& ioIsLeftOut, IComponentRef (*inCreate)(), std::size_t inIndex) {
        IComponentRef effect;
        // If the host fails, the flag stays set and the chain goes on without the effect.
        if (!ioIsLeftOut || !TryToAsk([&] { effect = inCreate(); })) return;
        IComponentPrivateRef(effect)->SetID(TakeNextComponentID());
        VideoFilterComponentRef(effect)->SetSequenceID(mLeftOut.sequenceID);
        InsertComponentPrimitive(effect, inIndex, false);
        ioIsLeftOut = false;
    };
    // Opacity goes first, so that index 1 lies behind it: ( blur ) becomes ( opacity  blur ), then
    // ( opacity  motion  blur ).
    restore(mLeftOut.hasOpacity, StockEffectPrototypes::CreateOpacity, 0);
    restore(mLeftOut.hasMotion, StockEffectPrototypes::CreateMotion, 1);
    // With both back, the reset drops the sequence ID too.
    if (mLeftOut.IsEmpty()) mLeftOut = {};
}

} // namespace BE
