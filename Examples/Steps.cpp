#include "Steps.h"

#include <algorithm>
#include <iostream>

#include "BE/Content/ISequenceContent.h"
#include "Clips.h"
#include "Companions.h"
#include "Cuts.h"
#include "Engine.h"
#include "Expect.h"
#include "Footage.h"
#include "Mixer.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"
#include "Sound.h"
#include "SourceTime.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

struct AddPiece {
    ISequenceRef mSequence;
    Edit mEdit;
    ITrackItemSelectionRef mPiece;
    TickTime mTime;
    int mTrack;

    // The sound of a cutaway covers no music and no voice: only that of a cutaway which its picture covers, too. It
    // also stays out of their pauses: later they need the room, and a mixer takes it for the voice.
    int FindSoundTrack(const TickTime& inTime) const
    {
        const ITrackItemGroupRef piece(mPiece);
        const bool isCutaway = mTrack > 0 && piece->ContainsMediaType(kMediaType_Video);
        if (!isCutaway || !piece->ContainsMediaType(kMediaType_Audio)) return mTrack;
        const TickTime end = inTime + piece->GetEnd() - piece->GetStart();
        int free = mTrack;
        for (const ITrackItemRef& clip : ClipsOf(mSequence)) {
            if (clip->GetMediaType() != kMediaType_Audio || int(clip->GetTrackIndex()) < free) continue;
            const ITrackItemGroupRef link = mSequence->GetLink(clip, /*search groups*/ true);
            ITrackItemGroup::Items pictures;
            if (link) link->GetItemsOfMediaType(kMediaType_Video, pictures);
            const bool isApart = clip->GetEnd() <= inTime || clip->GetStart() >= end;
            const bool canStay = std::ranges::any_of(pictures, [&](const ITrackItemRef& picture) {
                const int track = int(picture->GetTrackIndex());
                return track == mTrack || (track > 0 && isApart);
            });
            if (!canStay) free = int(clip->GetTrackIndex()) + 1;
        }
        return free;
    }

    // Every edit goes this way: ask whether it can be made, have the action made, execute it.
    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        const bool inserts = mEdit == Edit::kInsert;
        TickTime time = mTime;
        if (inserts) time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
        const TickTime offset = time - ITrackItemGroupRef(mPiece)->GetStart();
        const int soundTrack = FindSoundTrack(time);
        const SequenceResult answer =
            editor->QueryAddItems(mPiece, offset, mTrack, soundTrack, inserts, false, kMediaType_Video,
                                  /*check nesting*/ true, nullptr, nullptr);
        Expect(answer == kSequenceResult_Ok, "room for the piece");
        const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}}; // so music runs on
        const IActionRef add = editor->CreateAddItemsAction(mPiece, offset, mTrack, soundTrack,
                                                            inserts ? cutNoOtherTracks : TrackTargets(), inserts, false,
                                                            false, kMediaType_Video);
        if (inserts) {
            PartShots(transaction, mSequence, time);
            transaction.AddAction(RippleWithAll{mSequence, add, time});
            return;
        }
        // A picture without sound may cover the middle of a shot. The end of that keeps its own sound if it is cut off.
        const ITrackItemGroupRef piece(mPiece);
        const bool isThere = std::size_t(mTrack) < mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount();
        if (isThere && piece->ContainsMediaType(kMediaType_Video))
            transaction.AddAction(editor->CreateRazorTrackAction(
                kMediaType_Video, mTrack, mTime + piece->GetEnd() - piece->GetStart(), true, kMediaType_Video));
        transaction.AddAction(add);
    }
};

// Music and titles that begin with the shot still do so when its head is trimmed. They would move with its pictures.
struct TrimHead {
    ISequenceRef mSequence;
    ITrackItemSelectionRef mShot;
    IActionRef mTrim;
    TickTime mStart;
    bool mIsLonger;

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef music = TrackItemSelectionFactory::CreateSelection();
        std::vector<IActionRef> crossfades; // with the music before

        const TickTime second = mStart + TickTime(1, mSequence->GetVideoFrameRate()); // sound can begin between both
        for (const ITrackItemRef& clip : ClipsOf(mSequence)) {
            const ITrackRef track = TrackOf(mSequence, clip);
            if (clip->GetStart() < mStart || clip->GetStart() >= second) continue;
            if (track->IsLocked() || !track->IsSyncLocked()) continue; // it stays anyway
            if (ITrackItemGroupRef(mShot)->FindItem(clip) || BelongsToShot(mSequence, clip)) continue;
            const IClipTrackItemRef piece(clip);
            const IClipTrackItemRef next(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, clip->GetEnd()));
            if (mIsLonger && next) continue; // that moves, and there would be a hole between both
            music->AddItem(clip);
            const ITransitionTrackItemRef fade = piece->GetHeadTransition();
            if (const auto before = fade ? IClipTrackRef(track)->GetTransitionOutgoingItem(fade) : nullptr)
                crossfades.push_back(mSequence->CreateAddTransitionAction(fade, before, piece));
        }
        EditWithout(transaction, mSequence, music, mTrim);
        for (const IActionRef& crossfade : crossfades) transaction.AddAction(crossfade);
    }
};

struct Trim {
    ISequenceRef mSequence;
    ITrackItemRef mClip;
    SequenceTrimType mSide;
    TickTime mWish;

    void Commit(ITransaction& transaction) const
    {
        PartSpeech(transaction, mSequence, mClip->GetEnd());
        const bool getsShorter = (mSide == kSequenceTrimType_Tail) == (mWish < 0_s);
        const ITrackItemSelectionRef selection =
            getsShorter ? SelectWithSpeech(transaction, mSequence, mClip) : SelectShot(mSequence, mClip);
        const ISequenceEditorRef editor(mSequence);
        const TrimOptions ripple{.ripple = true};
        const TickTime possible = editor->QueryTrim(selection, mSide, mWish, ripple, kMediaType_Video, nullptr);
        const TickTime start = mClip->GetStart();
        const IActionRef trim = editor->CreateTrimAction(selection, mSide, possible, ripple);
        transaction.AddAction(
            mSide == kSequenceTrimType_Tail
                ? RippleWithAll{mSequence, trim, mClip->GetEnd()}
                : RippleWithAll{mSequence, CreateAction(TrimHead{mSequence, selection, trim, start, possible < 0_s}),
                                start + std::max(possible, 0_s)});
    }
};

} // namespace

void Show(const Document& inDocument, const ISequenceRef& inSequence, const char* inStep, const std::string& inExpected)
{
    const std::string& timeLine = inDocument.GetWindow().timeLines.at(inSequence->GetID());
    std::cout << inStep << '\n' << timeLine << '\n';
    Expect(timeLine == inExpected, "this time line:\n" + inExpected);
}

std::string WhatIsSeen(const ISequenceRef& inSequence, const TickTime& inTime, int inTrack)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Video);
    if (std::size_t(inTrack) >= tracks->GetClipTrackCount()) return "Nothing"; // the chosen camera was deleted
    const ITrackItemRef item = tracks->GetClipTrack(inTrack)->GetItemAt(kTrackItemType_Clip, inTime);
    if (item->GetType() == kTrackItemType_Empty) return "Nothing";
    const IChildClipRef shot = IClipTrackItemRef(item)->GetChildClip();
    const TickTime time = GetSourceTime(IClipTrackItemRef(item), inTime);
    if (const ISequenceContentRef scene{shot->GetClip()->GetContent()})
        return WhatIsSeen(scene->GetSequence(), time, scene->IsMulticam() ? scene->GetSelectedTrackIndex() : 0);
    return ORX::MakeStdString(shot->GetName()) + " " + std::to_string(int(time.ToSeconds()));
}

IActionRef CreatePlace(const ISequenceRef& inSequence, Edit inEdit, const ITrackItemSelectionRef& inPiece,
                       const TickTime& inTime, int inTrack)
{
    return CreateAction(AddPiece{inSequence, inEdit, inPiece, inTime, inTrack});
}

void Place(Document& ioDocument, const ISequenceRef& inSequence, Edit inEdit, const ITrackItemSelectionRef& inPiece,
           const TickTime& inTime, int inTrack)
{
    ioDocument.Do(CreatePlace(inSequence, inEdit, inPiece, inTime, inTrack));
}

IActionRef CreateRippleTrim(const ISequenceRef& inSequence, const ITrackItemRef& inClip, SequenceTrimType inSide,
                            const TickTime& inWish)
{
    return CreateAction(Trim{inSequence, inClip, inSide, inWish});
}

void RippleTrim(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
                SequenceTrimType inSide, const TickTime& inWish)
{
    ioDocument.Do(CreateRippleTrim(inSequence, inClip, inSide, inWish));
}

void Place(Document& ioDocument, const ISequenceRef& inSequence, Edit inEdit, const Document::Piece& inPiece,
           const TickTime& inTime, int inTrack)
{
    Place(ioDocument, inSequence, inEdit, inPiece.MakeItems(inSequence), inTime, inTrack);
}

// The engine deletes the previews of earlier days only where it expects them.
UTF16String GetPreviewFolder(const UTF16String& inProjectPath)
{
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    preferences->SetProjectPath(inProjectPath);
    UTF16String folder;
    ExpectSuccess(preferences->GetScratchDiskPath(kScratchDiskFolder_PreviewAudio, folder), "a folder for previews");
    return folder;
}

ORX::UInt32 RenderPreviews(const ISequenceRef& inSequence, const IRenderProgressRef& inProgress, PreviewMode inMode)
{
    const IAudioRenderableRef mix = MixOf(inSequence);
    NestedSequences nested;
    CountedSequences counted;
    mix->GatherSequenceReferences(nested);
    const ORX::UInt32 count = mix->CountPendingPreviews(inMode, nested, counted);
    mix->RenderPendingPreviews(inMode, nested, inProgress);
    Engine::DeliverMessages();
    return count;
}
