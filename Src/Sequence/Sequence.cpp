/*
 * Holds the track groups of a sequence by media type, along with its markers, its selection and
 * the ties between its items. Many edits are handed out as actions for the caller to run. Messages
 * of the track groups and markers arrive in OnChildMessage, which passes them on as messages of
 * the sequence. A copy is made in a fixed order: first the track groups with their items, then the
 * ties, which are moved over to the copied items last. The getters of formats and frame rates need
 * a track group of their media type to exist.
 */
#include "Sequence/Sequence.h"

#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/DVDMessages.h"
#include "BE/Marker/MarkerMessages.h"
#include "BE/Sequence/AudioTrackMessages.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "Content/AudioSequenceShim.h"
#include "Content/VideoSegmentsImpl.h"
#include "Core/CompoundAction.h"
#include "Core/Executor.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/SequenceStateActions.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/TrackGroup.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;

// For changes that have no place of their own, such as those of structure or markers.
constexpr ChangedRange kWholeTimeLine{kelmediatypes::kTime_Zero, kelmediatypes::kTime_Max};

template <class Message>
Message MakeRangeMessage(const ISequenceRef& inSequence, const ITrackGroupRef& inTrackGroup,
                         const ChangedRange& inRange)
{
    // The message has a range for audio and one for video. The changed group fills in its own, and
    // the other stays a default range.
    const auto rangeOf = [&](const kelcore::utility::Guid& inMediaType) {
        return inTrackGroup->GetMediaType() == inMediaType ? inRange : ChangedRange();
    };
    return Message(inSequence, rangeOf(kMediaType_Audio), rangeOf(kMediaType_Video));
}

// Whoever hears of the change is to find the segments up to date.
void FlushSegments(const ITrackGroupRef& inTrackGroup)
{
    if (inTrackGroup->GetMediaType() != kMediaType_Video) return;
    if (const VideoSegmentsImplRef segments{inTrackGroup}) segments->Flush(false);
}

// A tie between two sequences could be saved, and its project would never open again.
void CheckTie(const Sequence& inSequence, const ITrackItemGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    KEL_REQUIRE(inGroup->GetItemCount() >= 2);
    for (const ITrackItemRef& item : TrackItemGroupRef(inGroup)->GetTrackItems()) {
        // An item may sit only in clip tracks that this sequence has for its media type. One
        // without a clip track among its parents passes, since the loop finds nothing to compare.
        const auto& tracks = inSequence.GetTrackGroup(item->GetMediaType())->GetClipTracks();
        for (Node* const parent : TrackItemRef(item)->GetParents())
            if (auto* const track = dynamic_cast<ClipTrack*>(parent))
                KEL_REQUIRE(std::ranges::find(tracks, IClipTrackRef(track)) != tracks.end());
    }
}

} // namespace

Sequence::Sequence() : Node("Sequence"), mSelection(ORX::NewInstance<TrackItemSelection>()) { RegenerateUniqueID(); }

Sequence::~Sequence()
{
    // The children are let go in the body, while the members that list them are still alive.
    NodeList children;
    GetChildren(false, children);
    RemoveChildNodes(*this, children.begin(), children.end());
}

SequenceRef Sequence::Create(const kelcore::UTF16String& inName, bool inIsRoot)
{
    const auto sequence = ORX::NewInstance<Sequence>();
    // Made here and not in the constructor, because CreateCopyOf takes the markers from its
    // source.
    sequence->CreateMarkers();
    sequence->CreateDVDMarkers();
    sequence->mName = inName;
    // A root sequence is its own root node, and GetExecutor tells it by that.
    if (inIsRoot) sequence->SetRoot(sequence.Get());
    return sequence;
}

SequenceRef Sequence::CreateCopyOf(const Sequence& inSource)
{
    const auto copy = ORX::NewInstance<Sequence>();
    copy->CopyPersistentProperties(inSource);
    copy->CopyMarkersFrom(inSource);
    copy->CopyDVDMarkersFrom(inSource);
    copy->mName = inSource.mName;
    copy->mPreviewFormatIdentifier = inSource.mPreviewFormatIdentifier;

    // One list for all track groups, so that a reference can be followed into whichever group its
    // item is in.
    std::vector<ITrackItemRef> items;
    for (const auto& [mediaType, trackGroup] : inSource.mTrackGroups) {
        const TrackGroupRef clone(trackGroup->Clone());
        clone->CollectItems(items);
        copy->AddTrackGroup(clone);
    }

    // Clips, links and groups still refer to items of the source, and find their copies by their places.
    const auto copiedItems = ORX::NewInstance<TrackItemGroup>();
    copiedItems->AddItems(items);
    // A second pass, since every track group has to be in place and every item collected before
    // references can be exchanged.
    for (const auto& [mediaType, trackGroup] : copy->mTrackGroups)
        TrackGroupRef(trackGroup)->FinishCopy(copy, copiedItems);
    // Brings in the ties, which still name items of the source. The remapping has to come after
    // it, or it would find nothing to exchange.
    copy->CopyFrom(inSource);
    copy->RemapItems(*copiedItems);
    return copy;
}

void Sequence::SetName(const kelcore::UTF16String& inName)
{
    mName = inName;
    SendMessage(SequenceNameChangedMessage(this));
}

IActionRef Sequence::CreateSetNameAction(const kelcore::UTF16String& inName)
{
    return CreateAction(SequenceSetNameAction{this, inName});
}

IActionRef Sequence::CreateSetSequenceIDAction(ORX::UInt32 inID)
{
    return CreateAction(SetSequenceIDAction{this, inID});
}

IActionRef Sequence::CreateSetInUseAction(bool inIsInUse)
{
    // One composed action, so that the sequence and its child clips change their state together.
    return ComposeActions({CreateAction(SetSequenceInUseAction{this, inIsInUse}),
                           CreateAction(SetChildClipsInUseAction{this, inIsInUse})});
}

void Sequence::SetPreviewFormatIdentifier(const Guid& inIdentifier)
{
    // Kept here as well, because Introduce gives it to track groups that are added later.
    mPreviewFormatIdentifier = inIdentifier;
    for (const auto& [mediaType, trackGroup] : mTrackGroups)
        ITrackGroupPrivateRef(trackGroup)->SetPreviewFormatIdentifier(inIdentifier);
}

void Sequence::SetAudioWaveformForIndex(const ORX::InterfaceRef<AR::IAudioWaveformGenerator>& inWaveform,
                                        ORX::SInt64 inIndex)
{
    const AudioSequenceShimRef shim = AudioSequenceShim::GetForSequence(this);
    // The index of the mix is a special value and no place in the list, so it is sorted out before
    // the cast to an unsigned number.
    if (inIndex == kWaveformIndex_Mix)
        shim->SetMixWaveform(inWaveform);
    else
        shim->SetMulticamWaveform(ORX::UInt64(inIndex), inWaveform);
    AudioTrackGroupRef(GetTrackGroup(kMediaType_Audio))->SetWaveformSource(inWaveform, inIndex);
}

ITrackGroupRef Sequence::GetTrackGroup(const Guid& inMediaType) const
{
    // An absent media type answers null, which AddTrackGroup and FindOriginal both count on.
    const auto found = mTrackGroups.find(inMediaType);
    return found == mTrackGroups.end() ? nullptr : found->second;
}

void Sequence::AddTrackGroup(const ITrackGroupRef& inTrackGroup)
{
    // For a media type already present, emplace would keep the old group while the new one still
    // became a child.
    KEL_REQUIRE(GetTrackGroup(inTrackGroup->GetMediaType()) == NULL);
    mTrackGroups.emplace(inTrackGroup->GetMediaType(), inTrackGroup);
    AddChild(INodePrivateRef(inTrackGroup), false);
    Introduce(inTrackGroup);
}

// A track group files its previews under these two.
void Sequence::Introduce(const ITrackGroupRef& inTrackGroup) const
{
    const ITrackGroupPrivateRef trackGroup(inTrackGroup);
    if (!trackGroup) return;
    trackGroup->SetSequenceID(GetUniqueID());
    trackGroup->SetPreviewFormatIdentifier(mPreviewFormatIdentifier);
}

void Sequence::RemoveTrackGroup(const Guid& inMediaType)
{
    // The extracted entry keeps the group alive until it is detached as a child. An unknown media
    // type throws before anything has changed.
    const auto removed = mTrackGroups.extract(inMediaType);
    if (!removed) throw exUnrecognizedMediaType();
    RemoveChild(INodePrivateRef(removed.mapped()));
}

// Told like every change of a menu: those of the old disc go, and those of the new one come.
void Sequence::SetDVDLayoutTree(const IDVDLayoutTreeRef& inTree)
{
    // The new tree is in place before the first message goes out, so whoever asks for it then gets
    // the new one.
    const IDVDLayoutTreeRef old = std::exchange(mDVDLayoutTree, inTree);
    const ITrackGroupRef pictures = GetTrackGroup(kMediaType_Video);
    // The messages start from the video track group, so without one none are sent. Either tree may
    // be null, as when the first disc is set. An old tree of two menus and a new one of three make
    // five messages.
    for (const IDVDLayoutTreeRef& tree : {old, inTree})
        for (ORX::UInt32 i = 0; pictures && tree && i < tree->GetMenuCount(kDVDMenuType_Any); ++i)
            SendFrom(pictures, DVDLayoutTreeChangedMessage(tree->GetMenu(i, kDVDMenuType_Any)));
}

ClipTrackRef Sequence::GetTrackOf(const TrackItemInfo& inInfo) const
{
    // Nothing is tested here, so the media type and the track index must be known to exist.
    // FindOriginal checks both before it calls.
    return ClipTrackRef(GetTrackGroup(inInfo.mediaType)->GetClipTrack(inInfo.trackIndex));
}

ITrackItemRef Sequence::GetTrackItemFromInfo(const TrackItemInfo& inInfo) const
{
    return GetTrackOf(inInfo)->GetItemAt(inInfo.type, inInfo.start);
}

kelmediatypes::FrameRate Sequence::GetVideoFrameRate() const { return GetTrackGroup(kMediaType_Video)->GetFrameRate(); }
kelmediatypes::FrameRate Sequence::GetAudioFrameRate() const { return GetTrackGroup(kMediaType_Audio)->GetFrameRate(); }

ORX::ParamRect Sequence::GetVideoFrameRect() const
{
    return IVideoTrackGroupRef(GetTrackGroup(kMediaType_Video))->GetFrameRect();
}

kelmediatypes::PixelAspectRatio Sequence::GetVideoPixelAspectRatio() const
{
    return IVideoTrackGroupRef(GetTrackGroup(kMediaType_Video))->GetPixelAspectRatio();
}

kelmediatypes::FieldType Sequence::GetVideoFieldType() const
{
    return IVideoTrackGroupRef(GetTrackGroup(kMediaType_Video))->GetFieldType();
}

MF::AudioChannelType Sequence::GetAudioChannelType() const
{
    return IAudioTrackGroupRef(GetTrackGroup(kMediaType_Audio))->GetChannelType();
}

TickTime Sequence::GetEnd() const
{
    // Stays at the default time if there are no track groups.
    TickTime end;
    for (const auto& [mediaType, trackGroup] : mTrackGroups) end = std::max(end, trackGroup->GetEnd());
    return end;
}

bool Sequence::ContainsSequence(const ISequenceRef& inTarget, Visited& ioVisited) const
{
    if (inTarget.Get() == this) return true;
    // A sequence that was already searched is not searched again, which saves work when it is
    // nested twice and ends the recursion when sequences nest in a ring. The comparison above
    // comes first, so a sequence counts as containing itself.
    if (!ioVisited.insert(this).second) return false;
    return std::ranges::any_of(GetNestedSequences(), [&](const ISequenceRef& nested) {
        return nested->ContainsSequence(inTarget, ioVisited);
    });
}

std::vector<ISequenceRef> Sequence::GetNestedSequences() const
{
    std::vector<ISequenceRef> nested;
    for (const auto& [mediaType, trackGroup] : mTrackGroups)
        for (const ClipTrackItemRef& clip : GetClipItems(trackGroup)) {
            // Content that is no sequence turns into null here and is skipped. A sequence used by
            // two clips is listed twice.
            const ISequenceContentRef content(clip->GetClip()->GetContent());
            if (content && content->GetSequence()) nested.push_back(content->GetSequence());
        }
    return nested;
}

ITrackItemGroupRef Sequence::GetGroup(const ITrackItemRef& inItem) const
{
    // Ties are kept for clips, so a transition answers null without a search.
    return inItem->GetType() == kTrackItemType_Clip ? FindGroup(inItem) : nullptr;
}

ITrackItemGroupRef Sequence::GetLink(const ITrackItemRef& inItem, bool inSearchGroups) const
{
    return inItem->GetType() == kTrackItemType_Clip ? FindLink(inItem, inSearchGroups) : nullptr;
}

ITrackItemRef Sequence::FindOriginal(const ITrackItemRef& inItem) const
{
    // Goes by media type, track and start and not by identity, so an item from elsewhere can find
    // its counterpart here.
    const TrackItemInfo place(inItem);
    const ITrackGroupRef trackGroup = GetTrackGroup(place.mediaType);
    if (!trackGroup || place.trackIndex >= trackGroup->GetClipTrackCount()) return nullptr;
    const ClipTrackItemRef clip = GetTrackOf(place)->FindClipAt(place.start);
    // The clip found at a time may have begun earlier. For a start of 50, a clip from 40 to 60 is
    // no match.
    return clip && clip->GetStart() == place.start ? clip : nullptr;
}

IActionRef Sequence::CreateLinkItemsAction(const ITrackItemGroupRef& inGroup)
{
    // Checked as the action is made, so an unfit group fails before there is anything to run.
    CheckTie(*this, inGroup);
    return CreateAction(SequenceLinkItemsAction{this, inGroup});
}

IActionRef Sequence::CreateGroupItemsAction(const ITrackItemGroupRef& inGroup)
{
    CheckTie(*this, inGroup);
    return CreateAction(SequenceGroupItemsAction{this, inGroup});
}

void Sequence::Sort()
{
    // The selection keeps links and groups of its own, which need the same order.
    PersistentGroupContainer::Sort();
    mSelection->Sort();
}

void Sequence::GetChildren(bool, NodeList& ioChildren) const
{
    for (const auto& [mediaType, trackGroup] : mTrackGroups) ioChildren.emplace_back(trackGroup);
    ioChildren.emplace_back(GetMarkers());
    ioChildren.emplace_back(GetDVDMarkers());
}

// As a root it delivers messages, but keeps no history.
IExecutorRef Sequence::GetExecutor()
{
    // A root makes a new executor at each call, while any other sequence leaves the choice to its
    // parent class.
    return GetRoot() == this ? IExecutorRef(ORX::NewInstance<Executor>()) : Node::GetExecutor();
}

void Sequence::OnChildMessage(const ORX::Message& inMessage)
{
    using ORX::MessageAs;
    // Each message is matched against these kinds in turn, and one that fits none is not passed on
    // from here.
    if (const auto* changed = MessageAs<TrackGroupChangedMessage>(inMessage)) {
        FlushSegments(changed->subject);
        SendMessage(MakeRangeMessage<SequenceChangedMessage>(this, changed->subject, {changed->start, changed->end}));
    } else if (const auto* info = MessageAs<TrackGroupInfoChangedMessage>(inMessage)) {
        SendMessage(MakeRangeMessage<SequenceInfoChangedMessage>(this, info->subject, {info->start, info->end}));
    } else if (const auto* structure = MessageAs<TrackGroupStructureChangedMessage>(inMessage)) {
        FlushSegments(structure->subject);
        SendMessage(SequenceStructureChangedMessage(this));
        // A change of structure can touch any place, so those who listen just for changed ranges
        // are told of the whole time line.
        SendMessage(MakeRangeMessage<SequenceChangedMessage>(this, structure->subject, kWholeTimeLine));
    } else if (MessageAs<AudioTrackGroupStructureChangedMessage>(inMessage)) {
        SendMessage(SequenceStructureChangedMessage(this));
    } else if (MessageAs<MarkersChangedMessage>(inMessage) || MessageAs<DVDMarkersChangedMessage>(inMessage)) {
        // Markers belong to neither audio nor video, so both ranges are given in full.
        SendMessage(SequenceChangedMessage(this, kWholeTimeLine, kWholeTimeLine));
    } else if (MessageAs<DVDLayoutTreeChangedMessage>(inMessage)) {
        ORX::StationUtils::PostMessageToUIThread(kDVDLayoutStation, inMessage); // hosts do not listen under the lock
    }
}

std::vector<ClipTrackItemRef> GetClipItems(const ITrackGroupRef& inTrackGroup)
{
    std::vector<ITrackItemRef> items;
    TrackGroupRef(inTrackGroup)->CollectItems(items);
    std::vector<ClipTrackItemRef> clips;
    // The collected items include transitions, which turn into null here and are left out.
    for (const ITrackItemRef& item : items)
        if (ClipTrackItemRef clip{item}) clips.push_back(std::move(clip));
    return clips;
}

} // namespace BE
