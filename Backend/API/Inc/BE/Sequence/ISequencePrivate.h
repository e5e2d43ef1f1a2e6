#pragma once
#include <vector>

#include "BE/Core/Action.h"

namespace AR {
struct IAudioWaveformGenerator;
}

namespace BE {

struct IMasterClip;
struct IProjectLoadSupport;
struct ITrackItemSelection;
class PostProcessContext;
class PreProcessContext;

inline constexpr ORX::SInt64 kWaveformIndex_Mix = -1; // any other is that of a camera

// Whether the items of a selection that lie on locked tracks stay in it, and so take part in the edit.
inline constexpr bool kKeepLockedItems = true, kDropLockedItems = false;

// What the project that owns a sequence, and the contents that play it, need of it.
struct ISequencePrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequencePrivate, "14e8ef63-f920-47fd-8b2d-4a61f9186975")

    virtual IActionRef CreateSetInUseAction(bool inIsInUse) = 0; // of its tracks and clips, too
    virtual IActionRef
    CreateSetSequenceIDAction(ORX::UInt32 inID) = 0; // and binds its video effects and transitions to it

    virtual IActionRef CreateRemoveItemsAction(const ORX::InterfaceRef<ITrackItemSelection>& inSelection, bool inRipple,
                                               ORX::UInt64 inUnused, bool inKeepLockedItems) = 0;
    // Remove the items that play a master clip, from locked tracks too. The second is one walk for any number of them,
    // takes picture and sound, and leaves the gaps.
    virtual IActionRef CreateDeleteChildClipsAction(const ORX::InterfaceRef<IMasterClip>& inMasterClip,
                                                    const kelcore::utility::Guid& inMediaType, bool inRipple) = 0;
    virtual IActionRef
    CreateDeleteChildClipsAction(const std::vector<ORX::InterfaceRef<IMasterClip>>& inMasterClips) = 0;

    // At once, and nobody is told.
    virtual void SetID(ORX::UInt32 inID) = 0;
    virtual void SetInUse(bool inIsInUse) = 0;
    virtual bool IsInUse() const = 0;

    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoadWithSupport(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                                     PostProcessContext& ioContext) = 0;

    virtual void SetAudioWaveformForIndex(const ORX::InterfaceRef<AR::IAudioWaveformGenerator>& inWaveform,
                                          ORX::SInt64 inIndex) = 0;
};
using ISequencePrivateRef = ORX::InterfaceRef<ISequencePrivate>;

} // namespace BE
