/*
 * Brings the tracks, links, groups, markers and selection of one sequence together in a single
 * object. Track groups are stored by media type, so a lookup goes from the type to its group, and
 * from there to a track and an item. Links and groups live in the inherited containers, while
 * edits are handed out as actions, some by the inherited editor and some declared here. PreProcess
 * belongs before a save; PostProcess and PostLoadWithSupport belong after a load.
 */
#pragma once
#include <map>

#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Core/UniqueSerializeableMixin.h"
#include "Marker/DVDMarkerOwner.h"
#include "Marker/MarkerOwner.h"
#include "Sequence/SequenceEditor.h"
#include "Sequence/TrackItemSelection.h"

namespace BE {

// Below, these two appear only inside reference types, for which a declaration is enough; code
// that calls into a returned track or clip item needs the full class.
class ClipTrack;
class ClipTrackItem;

// Several bases offer the same names, and the class settles which one is meant: the self reference
// is that of Node, not that of LinkContainer, and the unique ID is that of the mixin. A new base
// with such a name needs the same care.
class Sequence final : public ISequence,
                       public ISequencePrivate,
                       public SequenceEditor,
                       public PersistentGroupContainer,
                       public MarkerOwner,
                       public DVDMarkerOwner,
                       public Node,
                       public UniqueSerializeableMixin,
                       public Stored<Sequence> {
    ORX_BROKERED_OBJECT(Sequence, ISequence, Sequence, ISequencePrivate, SequenceEditor, StoredObject,
                        PersistentGroupContainer, MarkerOwner, DVDMarkerOwner, Node, UniqueSerializeableMixin)
    ORX_INTERFACE_ID(Sequence, "6fa6c907-2b8d-49df-9f53-0071fea94593")
    static constexpr StoredClass kClass{kSequenceClassID, "Sequence", 11, 7, true};
    using Guid = kelcore::utility::Guid;
    using TrackGroups = std::map<Guid, ITrackGroupRef>; // by media type

    Sequence(); // to be read; the creators give it its markers
    ~Sequence() override;
    static ORX::InterfaceRef<Sequence> Create(const kelcore::UTF16String& inName,
                                              bool inIsRoot); // without track groups
    static ORX::InterfaceRef<Sequence> CreateCopyOf(const Sequence& inSource);

    kelcore::UTF16String GetName() const override { return mName; }
    void SetName(const kelcore::UTF16String& inName);
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;
    ORX::UInt32 GetID() const override { return mID; }
    void SetID(ORX::UInt32 inID) override { mID = inID; }
    IActionRef CreateSetSequenceIDAction(ORX::UInt32 inID) override;
    Guid GetUniqueID() const override { return UniqueSerializeableMixin::GetUniqueID(); }
    bool IsInUse() const override { return mIsInUse; }
    // Sets the flag of the sequence alone. Track groups have a flag of their own, which this does
    // not reach.
    void SetInUse(bool inIsInUse) override { mIsInUse = inIsInUse; }
    IActionRef CreateSetInUseAction(bool inIsInUse) override;
    IDVDLayoutTreeRef GetDVDLayoutTree() const override { return mDVDLayoutTree; }
    void SetDVDLayoutTree(const IDVDLayoutTreeRef& inTree); // or none
    void ClearDVDLayoutTree() { mDVDLayoutTree = nullptr; }
    void SetPreviewFormatIdentifier(const Guid& inIdentifier) override;
    void SetAudioWaveformForIndex(const ORX::InterfaceRef<AR::IAudioWaveformGenerator>& inWaveform,
                                  ORX::SInt64 inIndex) override;
    ISequenceRef CreateCopy() const override { return CreateCopyOf(*this); }

    // Tracks.
    const TrackGroups& GetTrackGroups() const { return mTrackGroups; }
    ITrackGroupRef GetTrackGroup(const Guid& inMediaType) const override;
    void AddTrackGroup(const ITrackGroupRef& inTrackGroup); // of a media type that has none
    void RemoveTrackGroup(const Guid& inMediaType);
    ORX::InterfaceRef<ClipTrack> GetTrackOf(const TrackItemInfo& inInfo) const;
    ITrackItemRef GetTrackItemFromInfo(const TrackItemInfo& inInfo) const; // the item or the gap that covers the place
    bool IsOnLockedTrack(const ITrackItemRef& inItem) const;
    bool HasLostClips(const ITrackItemRef& inItem) const; // a transition without the clips that it joins
    kelmediatypes::FrameRate GetVideoFrameRate() const override;
    ORX::ParamRect GetVideoFrameRect() const override;
    kelmediatypes::PixelAspectRatio GetVideoPixelAspectRatio() const override;
    kelmediatypes::FieldType GetVideoFieldType() const override;
    kelmediatypes::FrameRate GetAudioFrameRate() const override;
    MF::AudioChannelType GetAudioChannelType() const override;
    kelmediatypes::TickTime GetEnd() const override;
    bool ContainsSequence(const ISequenceRef& inTarget, Visited& ioVisited) const override;
    // A sequence that is played by two clips is therefore in the result twice; a caller that wants
    // each once has to drop the repeats.
    std::vector<ISequenceRef> GetNestedSequences() const; // one for each clip that plays one

    // Links and groups.
    ITrackItemGroupRef GetGroup(const ITrackItemRef& inItem) const override;
    // Links among grouped items are kept by their group and not in the sequence's own list, so
    // they are found only if the groups are searched as well.
    ITrackItemGroupRef GetLink(const ITrackItemRef& inItem, bool inSearchGroups) const override;
    IActionRef CreateLinkItemsAction(const ITrackItemGroupRef& inGroup) override;
    IActionRef CreateGroupItemsAction(const ITrackItemGroupRef& inGroup) override;
    // Virtual in PersistentGroupContainer, so code that knows the sequence only as a container
    // ends up here too.
    void Sort() override; // the own selection, too

    // Selections.
    ITrackItemSelectionRef GetTrackItemSelection() const override { return mSelection; }
    // This and the next two are const because they leave the sequence alone: what they work on is
    // the selection passed in, which need not be the sequence's own.
    void RemoveLockedItems(const ITrackItemSelectionRef& inSelection) const override;
    void AddTransitionsToSelection(const ITrackItemSelectionRef& inSelection) const override;
    void SyncSelectionLinksAndGroups(const ITrackItemSelectionRef& inSelection) const override;
    TrackItemSelectionRef CopySelection(const ITrackItemSelectionRef& inSelection, bool inKeepLockedItems) const;
    IActionRef CreateRemoveUnattachedItemsAction(bool inExecuteForward, bool inExecuteBackward); // of the own selection

    // Edits that stand with those of the editor.
    using SequenceEditor::CreateAddTransitionAction;
    // An overload declared here hides those of the same name in the editor, so the using
    // declaration above must stay for callers to see both. The same holds for
    // CreateRemoveItemsAction.
    IActionRef CreateAddTransitionAction(const ITransitionTrackItemRef& inTransition,
                                         const IClipTrackItemRef& inOutgoingItem,
                                         const IClipTrackItemRef& inIncomingItem) override;
    using SequenceEditor::CreateRemoveItemsAction;
    IActionRef CreateRemoveItemsAction(const ITrackItemSelectionRef& inSelection, bool inRipple, ORX::UInt64 inUnused,
                                       bool inKeepLockedItems) override;
    IActionRef CreateDeleteChildClipsAction(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const Guid& inMediaType,
                                            bool inRipple) override;
    // Takes several master clips at once, but unlike the overload above it lets the caller choose
    // neither a media type nor a ripple.
    IActionRef CreateDeleteChildClipsAction(const std::vector<ORX::InterfaceRef<IMasterClip>>& inMasterClips) override;

    // As a node.
    using Node::GetSelfReference;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    IExecutorRef GetExecutor() override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    // In files.
    void Serialize(Archive& ar) override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoadWithSupport(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                             PostProcessContext& ioContext) override;

protected:
    // Replaces the default of LinkContainer, which looks through the items of its links and so
    // cannot find an item that is in none. An empty reference means that there is no original.
    ITrackItemRef FindOriginal(const ITrackItemRef& inItem) const override;

private:
    void ReplaceLostTrackGroups();
    void UntieStrayItems();
    void Introduce(const ITrackGroupRef& inTrackGroup) const;

    // Being const, the reference is set during construction and never exchanged, so whoever got it
    // from GetTrackItemSelection keeps the current one. What is selected can still change.
    const TrackItemSelectionRef mSelection;
    ORX::UInt32 mID = 0;
    kelcore::UTF16String mName;
    // At most one group for each media type. A walk through the map goes by the order of the
    // Guids, so no code may count on video coming before audio.
    TrackGroups mTrackGroups;
    IDVDLayoutTreeRef mDVDLayoutTree;
    Guid mPreviewFormatIdentifier;
    bool mIsInUse = false;
};
using SequenceRef = ORX::InterfaceRef<Sequence>;

// Passes the items that lie on an unlocked track of the sequence, or on none.
struct UnlockedTrackItemFilter {
    // A counted reference, so a filter that is stored keeps its sequence alive. It must be set
    // before the first call, since the operator uses it without a check.
    SequenceRef mSequence;
    bool operator()(const ITrackItemRef& inItem) const { return !mSequence->IsOnLockedTrack(inItem); }
};

// Track by track, without gaps.
std::vector<ORX::InterfaceRef<ClipTrackItem>> GetClipItems(const ITrackGroupRef& inTrackGroup);

} // namespace BE
