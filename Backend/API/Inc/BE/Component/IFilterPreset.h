#pragma once
#include "BE/Clip/IClip.h"
#include "BE/Component/IComponent.h"
#include "BE/Core/Action.h"
#include "BE/Export.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

// How the host is to fit the keyframes of a preset into a clip of another length. The engine only keeps the type.
inline constexpr ORX::UInt32 kFilterPresetType_Scale = 0, kFilterPresetType_AnchorToInPoint = 1,
                             kFilterPresetType_AnchorToOutPoint = 2;

// An effect that is kept for later use, with what the host needs to fit it to another clip. TreeFactory makes the file
// for presets, in which each is the data of an item (TreeItemFactory).
struct IFilterPreset : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFilterPreset, "0da96962-16fa-4c30-98b2-5f7a883c481b")
    using Time = kelmediatypes::TickTime;

    virtual ORX::UInt32 GetPresetType() const = 0;
    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual kelcore::UTF16String GetDescription() const = 0;
    virtual kelcore::UTF16String GetFilterMatchName() const = 0;
    virtual IComponentRef GetComponent() const = 0; // the preset's own; clone it for a clip

    // Of all parameters. Without keyframes the first is at kTime_Min and the last at kTime_Max.
    virtual Time GetFirstKeyframeTime() const = 0;
    virtual Time GetLastKeyframeTime() const = 0;

    // The clip that the effect came from: its native points (IClip) and its speed.
    virtual Time GetAnchorInPoint() const = 0;
    virtual Time GetAnchorOutPoint() const = 0;
    virtual double GetSpeed() const = 0;

    virtual ORX::InterfaceRef<IFilterPreset> Clone() = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport) = 0; // once it has been read from a file
};
using IFilterPresetRef = ORX::InterfaceRef<IFilterPreset>;

struct IFilterPresetEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFilterPresetEditor, "8cd1c864-8717-43f9-9e2f-f535792d03e5")
    virtual IActionRef CreateSetTypeAction(ORX::UInt32 inType) = 0;
    virtual IActionRef CreateSetDescriptionAction(const kelcore::UTF16String& inDescription) = 0;
};
using IFilterPresetEditorRef = ORX::InterfaceRef<IFilterPresetEditor>;

namespace FilterPresetFactory {

// Keeps a copy of an effect of a clip.
BE_EXPORT IFilterPresetRef CreatePreset(const IClipRef& inClip, const IComponentRef& inComponent, ORX::UInt32 inType,
                                        const kelcore::UTF16String& inDescription);

} // namespace FilterPresetFactory

} // namespace BE
