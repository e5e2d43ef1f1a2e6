/*
 * Takes a sequence through saving and loading. Serialize reads or writes its data and, after a
 * read, rebuilds the map of track groups and their parent links. PreProcess, PostProcess and
 * PostLoad walk the same tree, from the track groups to the DVD layout, and use marks in the
 * context to enter a sequence once per pass. PostLoad also repairs what a damaged file lost before
 * the groups finish their own loading.
 */
#include "BE/DVD/IDVDPrivate.h"
#include "Core/CannotBeSaved.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Core/StorageResults.h"
#include "Core/StoredMap.h"
#include "Project/IProjectPrivate.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/ITrackGroupPrivate.h"
#include "Sequence/Sequence.h"
#include "Sequence/TrackGroup.h"

namespace BE {

void Sequence::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    MarkerOwner::SerializePart(ar);
    // Older data has no DVD markers, so they are created here and the sequence has them either
    // way.
    if (ar.Version() >= 8)
        DVDMarkerOwner::SerializePart(ar);
    else
        CreateDVDMarkers();
    PersistentGroupContainer::SerializePart(ar);
    ar.Value("ID", mID);
    ar.Value("Name", mName);
    SerializeMap(ar, "TrackGroups", "TrackGroup", mTrackGroups);
    if (ar.Version() >= 9) ar.Ref("DVDLayoutTree", mDVDLayoutTree);
    // Up to version 9 the unique ID is stored here as a value of its own. Version 9, for example,
    // has the layout tree and this GUID but no PreviewFormatIdentifier.
    if (ar.Version() < 10) {
        Guid uniqueID;
        ar.Value("GUID", uniqueID);
        SetUniqueID(uniqueID);
    }
    if (ar.Version() >= 11) ar.Value("PreviewFormatIdentifier", mPreviewFormatIdentifier);
    ar.AfterRead([this] {
        // The exchange empties the member while the old map is walked. If two groups report the
        // same media type, emplace keeps the first, and the other never becomes a child below.
        for (const auto& [mediaType, trackGroup] : std::exchange(mTrackGroups, {}))
            mTrackGroups.emplace(trackGroup->GetMediaType(), trackGroup); // a damaged key would hide it
        for (const auto& [mediaType, trackGroup] : mTrackGroups) AddChild(INodePrivateRef(trackGroup), false);
    });
}

void Sequence::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(ISequenceRef(this))) return;
    // Wrapped in a lambda so that AddPlace can add the sequence's name to an exCannotBeSaved that
    // comes from a group or the layout.
    const auto preProcess = [&] {
        for (const auto& [type, tracks] : mTrackGroups) ITrackGroupPrivateRef(tracks)->PreProcess(ioContext);
        if (const IDVDPrivateRef layout{mDVDLayoutTree}) layout->PreProcess(ioContext);
    };
    exCannotBeSaved::AddPlace(preProcess, [&] { return " of the sequence \"" + ORX::MakeStdString(mName) + '"'; });
}

void Sequence::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(ISequenceRef(this))) return;
    for (const auto& [mediaType, trackGroup] : mTrackGroups) ITrackGroupPrivateRef(trackGroup)->PostProcess(ioContext);
    if (const IDVDPrivateRef layout{mDVDLayoutTree}) layout->PostProcess(ioContext);
}

// A damaged file may have lost all pictures or all sound. Everyone relies on a sequence to have both kinds of tracks.
void Sequence::ReplaceLostTrackGroups()
{
    // The two kinds are tested separately, so a sequence that lost its sound keeps its pictures.
    if (!GetTrackGroup(kMediaType_Video)) {
        LogFault("A sequence lacks its video tracks, and gets new ones.");
        AddTrackGroup(CreateVideoTrackGroup(kelmediatypes::kFrameRate_VideoPAL, {0, 0, 720, 576}, {1, 1}, {}));
    }
    if (!GetTrackGroup(kMediaType_Audio)) {
        LogFault("A sequence lacks its audio tracks, and gets new ones.");
        AddTrackGroup(CreateAudioTrackGroup(kelmediatypes::kFrameRate_Audio48000, MF::kAudioChannelType_Stereo, {}));
    }
}

// A damaged file may have lost a clip from its track, or the whole track, while a link still names the clip.
void Sequence::UntieStrayItems()
{
    // Indices count from zero: in a group of 3 clip tracks, index 3 is already stray. The group
    // and the index are tested before GetTrackOf, which needs a track that exists.
    const auto isStray = [this](const ITrackItemRef& item) {
        const TrackItemInfo place(item);
        const ITrackGroupRef trackGroup = GetTrackGroup(place.mediaType);
        return !trackGroup || place.trackIndex >= trackGroup->GetClipTrackCount() ||
               !GetTrackOf(place)->Holds(*TrackItemRef(item));
    };
    RemoveFromGroupsIf(isStray);
    RemoveFromLinksIf(isStray);
}

void Sequence::PostLoadWithSupport(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(ISequenceRef(this))) return;
    // A loaded ID survives if the mode keeps IDs and it isn't empty. This is settled before the
    // project receives the sequence.
    if (inLoadSupport->GetLoadMode() != kLoadMode_KeepIDs || GetUniqueID() == Guid()) RegenerateUniqueID();
    IProjectPrivateRef(ioContext.GetProject())->AddSequence(this, true);
    mIsInUse = true;
    // Lost groups are replaced before the loop below, so the new ones get PostLoad and Introduce
    // too.
    ReplaceLostTrackGroups();
    UntieStrayItems();
    Sort(); // the file may order media types another way
    ioContext.FinishSequence(this, [&] {
        for (const auto& [mediaType, trackGroup] : mTrackGroups) {
            ITrackGroupPrivateRef(trackGroup)->PostLoad(inLoadSupport, ioContext);
            Introduce(trackGroup);
        }
    });
    if (const IDVDPrivateRef layout{mDVDLayoutTree}) layout->PostLoad(inLoadSupport, ioContext);
}

} // namespace BE
