#include "Presets.h"

#include "BE/Component/IComponentChainEditor.h"
#include "BE/Core/ITreeEditor.h"
#include "BE/Core/TreeFactory.h"
#include "BE/Core/TreeItemFactory.h"
#include "Clips.h"
#include "Effects.h"
#include "Expect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

ITreeRef CreatePresets()
{
    const ITreeRef presets = TreeFactory::CreateTree(u"Presets");
    const ITreeItemRef bin = TreeItemFactory::CreateBinTreeItem(u"Mine", nullptr, /*persistent*/ true, false);
    ExecuteActionWithoutUndoOrNotification(ITreeEditorRef(presets)->CreateAddItemAction(bin, presets->GetRootBin()));
    return presets;
}

void AddPreset(const ITreeRef& ioPresets, const UTF16String& inName, const ITrackItemRef& inClip,
               const IComponentRef& inEffect, ORX::UInt32 inType)
{
    Expect(!ClipOf(inClip)->GetPlayBackwards(), "a clip that plays forwards"); // else the preset has other times
    const IFilterPresetRef preset = FilterPresetFactory::CreatePreset(ClipOf(inClip), inEffect, inType, inName);
    const ITreeItemRef item =
        TreeItemFactory::CreateDataTreeItem(inName, ISerializeableRef(preset), /*persistent*/ true, false);
    ExecuteActionWithoutUndoOrNotification(
        ITreeEditorRef(ioPresets)->CreateAddItemAction(item, ioPresets->FindItem(kMyPresets)));
}

// The animation begins with the clip, ends with it, or lasts as long, as the type of the preset says.
IActionRef ApplyPreset(const IFilterPresetRef& inPreset, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const auto line = [type = inPreset->GetPresetType()](const TickTime& start, const TickTime& end, double speed) {
        return MF::CreateTimeTransform(type == kFilterPresetType_AnchorToOutPoint ? end : start,
                                       type == kFilterPresetType_Scale ? (end - start).ToSeconds() : speed, kTime_Min,
                                       kTime_Max);
    };
    const MF::ITimeTransformRef toSource = ClipOf(inClip)->GetTimeTransform();
    const TickTime start = toSource->MapTime(kTime_Zero, false), end = toSource->MapTime(inClip->GetDuration(), false);
    return IComponentChainEditorRef(ChainOf(inClip))
        ->CreatePasteFiltersAction(
            {inPreset->GetComponent()},
            line(inPreset->GetAnchorInPoint(), inPreset->GetAnchorOutPoint(), inPreset->GetSpeed()),
            line(start, end, (end - start) / inClip->GetDuration()), inSequence, inClip);
}
