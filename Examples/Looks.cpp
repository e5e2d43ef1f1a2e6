#include "Looks.h"

#include <algorithm>
#include <ranges>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Clips.h"
#include "Effects.h"
#include "SourceTime.h"
#include "Steps.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kLook{"Room.Look"};

void Append(Document& ioDocument, const ITrackItemRef& inClip, const IComponentRef& inEffect)
{
    ioDocument.Do(IComponentChainEditorRef(ChainOf(inClip))->CreateAppendAction(inEffect));
}

} // namespace

IComponentRef AddEffect(Document& ioDocument, const ITrackItemRef& inClip, const IVideoFilterRef& inPlugin)
{
    const IComponentRef effect = ComponentFactory::CreateVideoFilterComponent(inPlugin);
    Append(ioDocument, inClip, effect);
    return effect;
}

IComponentRef AddLook(Document& ioDocument, const ITrackItemRef& inClip, const IVideoFilterRef& inPlugin)
{
    const IComponentRef look = ComponentFactory::CreateVideoFilterComponent(inPlugin);
    IPropertiesRef(look)->SetValue(kLook, SerializeableValue(true), /*persistent*/ true);
    Append(ioDocument, inClip, look);
    return look;
}

std::vector<IComponentRef> FindLook(const ITrackItemRef& inClip)
{
    std::vector<IComponentRef> look = EffectsOf(inClip);
    std::erase_if(look, [](const IComponentRef& effect) {
        SerializeableValue<bool> isLook;
        return !IPropertiesRef(effect)->GetValue(kLook, isLook);
    });
    return look;
}

IActionRef RemoveLook(const ITrackItemRef& inClip)
{
    const ICompoundActionRef remove = CreateCompoundAction();
    for (const IComponentRef& effect : FindLook(inClip) | std::views::reverse) // or the indices would change
        remove->AddAction(
            IComponentChainEditorRef(ChainOf(inClip))->CreateRemoveAction(ChainOf(inClip)->GetComponentIndex(effect)));
    return IActionRef(remove);
}

void PasteLook::Commit(ITransaction& transaction) const
{
    transaction.AddAction(RemoveLook(mTo));
    std::vector<IComponentRef> look = FindLook(mFrom);
    std::ranges::reverse(look); // each is pasted in front of the others
    const MF::ITimeTransformRef from = CopyTimes(mKeep == Keep::kPicture ? mTo : mFrom),
                                to = mKeep == Keep::kEnds ? FitEnds(mTo, mFrom->GetDuration(), mEnds) : CopyTimes(mTo);
    transaction.AddAction(
        IComponentChainEditorRef(ChainOf(mTo))->CreatePasteFiltersAction(look, from, to, mSequence, mTo));
}

Source SourceOf(const ITrackItemRef& inClip)
{
    const IContentRef content = ClipOf(inClip)->GetContent();
    if (const ISequenceContentRef scene{content}) {
        SerializeableValue id(scene->GetSequence()->GetUniqueID());
        IPropertiesRef(scene->GetSequence())->GetValue(kOriginalScene, id);
        return {{}, {}, id.GetValue(), scene->IsMulticam() ? scene->GetSelectedTrackIndex() : 0};
    }
    const Deprecated::IMediaRef media = IMediaContentRef(content)->GetMedia();
    const UTF16String path = media->GetFilePath();
    return {path.empty() ? media->GetTitle() : path, media->GetImporterPrefs()}; // a shot from a list has no file yet
}

ITrackItemRef FindGraded(const ISequenceRef& inGraded, const ITrackItemRef& inNew)
{
    const auto pictureOf = [](const ITrackItemRef& clip, const TickTime& time) {
        return GetSourceTime(IClipTrackItemRef(clip), clip->GetStart() + time);
    };
    const TickTime middle = pictureOf(inNew, inNew->GetDuration() / 2.0), start = pictureOf(inNew, 0_s);
    ITrackItemRef graded;
    TickTime distance = kTime_Max; // a picture can be seen twice in a film, so the shot with the nearest start is it
    for (const ITrackItemRef& clip : ClipsOf(inGraded)) {
        if (clip->GetMediaType() != kMediaType_Video || FindLook(clip).empty()) continue;
        if (SourceOf(clip) != SourceOf(inNew)) continue;
        const TickTime first = pictureOf(clip, 0_s), last = pictureOf(clip, clip->GetDuration());
        if (middle < std::min(first, last) || middle > std::max(first, last)) continue;
        const TickTime between = std::max(first, start) - std::min(first, start);
        if (between < distance) distance = between, graded = clip;
    }
    return graded;
}
