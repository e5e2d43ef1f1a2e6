#include "Keyframes.h"

#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Core/ICompoundAction.h"
#include "Mixer.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

void KeepAnimation::Commit(ITransaction& transaction) const
{
    const auto getTimes = [this]() -> MF::ITimeTransformRef {
        const MF::ITimeTransformRef times = CopyTimes(mClip);
        if (mKeep == Keep::kPace) return times;
        const TickTime start = times->MapTime(0_s, false), end = times->MapTime(mClip->GetDuration(), false);
        return MF::CreateTimeTransform(start, (end - start).ToSeconds(), kTime_Min, kTime_Max);
    };
    const MF::ITimeTransformRef before = getTimes();
    transaction.AddAction(mEdit);
    const MF::ITimeTransformRef after = getTimes();
    for (const IComponentRef& effect : EffectsOf(mClip))
        transaction.AddAction(effect->TransformKeyframes(before, after));
}

IActionRef TrimTitle(const ISequenceRef& inSequence, const ITrackItemRef& inTitle, const TickTime& inFadeOut,
                     const TickTime& inWish)
{
    const ITrackItemSelectionRef title = SelectShot(inSequence, inTitle);
    const ISequenceEditorRef editor(inSequence);
    const TickTime possible =
        editor->QueryTrim(title, kSequenceTrimType_Tail, inWish, {}, kMediaType_Video, /*feedback*/ nullptr);
    const MF::ITimeTransformRef toSource = ClipOf(inTitle)->GetTimeTransform();
    const TickTime end = inTitle->GetDuration(), fadeOut = toSource->MapTime(end - inFadeOut, false);
    const TickTime shift = toSource->MapTime(end + possible, false) - toSource->MapTime(end, false);
    const IComponentChainEditorRef effects(ChainOf(inTitle));
    const ICompoundActionRef trim = CreateCompoundAction();
    trim->AddAction(editor->CreateTrimAction(title, kSequenceTrimType_Tail, possible, {}));
    trim->AddAction(effects->CreateRippleAction(fadeOut - TickTime::TicksToTime(1), shift)); // or the first one can go
    return IActionRef(trim);
}

IComponentChainRef ChainOf(const ITrackItemRef& inClip) { return IComponentOwnerRef(inClip)->GetComponentChain(); }

MF::ITimeTransformRef CopyTimes(const ITrackItemRef& inClip)
{
    return IClipTrackItemRef(inClip)->GetChildClip()->Clone()->GetClip()->GetTimeTransform();
}
