#pragma once
#include <set>

#include "BE/Core/Action.h"
#include "MF/Types.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

struct IClipTrackItem;
struct IDVDLayoutTree;
struct ITrackGroup;
struct ITrackItem;
struct ITrackItemGroup;
struct ITrackItemSelection;
struct ITransitionTrackItem;

// The time line that the user edits: a group of tracks for each media type, and the links and groups that tie their
// clips together. It owns markers and disc markers, too.
struct ISequence : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequence, "f68dcd83-8805-11d5-af2d-9bfa89d4ddd4")
    using Visited = std::set<const ISequence*>;

    virtual kelcore::UTF16String GetName() const = 0;
    virtual ORX::UInt32 GetID() const = 0;                  // given by the project; 0 till then
    virtual kelcore::utility::Guid GetUniqueID() const = 0; // survives a save; a copy has another one
    virtual ORX::InterfaceRef<ITrackGroup>
    GetTrackGroup(const kelcore::utility::Guid& inMediaType) const = 0; // or empty

    // These ask the track group, which has to be there.
    virtual kelmediatypes::FrameRate GetVideoFrameRate() const = 0;
    virtual ORX::ParamRect GetVideoFrameRect() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetVideoPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetVideoFieldType() const = 0;
    virtual kelmediatypes::FrameRate GetAudioFrameRate() const = 0;
    virtual MF::AudioChannelType GetAudioChannelType() const = 0;

    virtual ORX::InterfaceRef<IDVDLayoutTree> GetDVDLayoutTree() const = 0;         // or empty
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0; // IMasterClip's renames both
    virtual kelmediatypes::TickTime GetEnd() const = 0;

    // Whether the target is this sequence or is nested in it at any depth. Begin with an empty set.
    virtual bool ContainsSequence(const ORX::InterfaceRef<ISequence>& inTarget, Visited& ioVisited) const = 0;

    // Of a clip item. Both are empty for a clip that is in none. While a clip is in a group, its link is found only
    // with inSearchGroups.
    virtual ORX::InterfaceRef<ITrackItemGroup> GetGroup(const ORX::InterfaceRef<ITrackItem>& inItem) const = 0;
    virtual ORX::InterfaceRef<ITrackItemGroup> GetLink(const ORX::InterfaceRef<ITrackItem>& inItem,
                                                       bool inSearchGroups) const = 0;

    // The sequence's own selection, which is not stored.
    virtual ORX::InterfaceRef<ITrackItemSelection> GetTrackItemSelection() const = 0;

    // These change a selection: it loses what lies on locked tracks; it gains the transitions all of whose clips it
    // holds; its links and groups become those of the sequence, as far as their items are selected.
    virtual void RemoveLockedItems(const ORX::InterfaceRef<ITrackItemSelection>& inSelection) const = 0;
    virtual void AddTransitionsToSelection(const ORX::InterfaceRef<ITrackItemSelection>& inSelection) const = 0;
    virtual void SyncSelectionLinksAndGroups(const ORX::InterfaceRef<ITrackItemSelection>& inSelection) const = 0;

    // Has copies of all tracks, markers and properties, no disc layout and an empty selection. GetID answers 0 until
    // the copy is in a project. Its clips play the same media and nested sequences as the old ones.
    virtual ORX::InterfaceRef<ISequence> CreateCopy() const = 0;

    virtual void SetPreviewFormatIdentifier(const kelcore::utility::Guid& inIdentifier) = 0; // at once, without undo

    // Of two clips or more. Linking gives a linked clip a second link; grouping takes in the partners of its clips and
    // the groups that they are in.
    virtual IActionRef CreateLinkItemsAction(const ORX::InterfaceRef<ITrackItemGroup>& inGroup) = 0;
    virtual IActionRef CreateGroupItemsAction(const ORX::InterfaceRef<ITrackItemGroup>& inGroup) = 0;

    // Fits a transition to the cut between two clips, of which one may be missing, in place of what they had there.
    // Nothing happens when they leave it no room.
    virtual IActionRef CreateAddTransitionAction(const ORX::InterfaceRef<ITransitionTrackItem>& inTransition,
                                                 const ORX::InterfaceRef<IClipTrackItem>& inOutgoingItem,
                                                 const ORX::InterfaceRef<IClipTrackItem>& inIncomingItem) = 0;
};
using ISequenceRef = ORX::InterfaceRef<ISequence>;

} // namespace BE
