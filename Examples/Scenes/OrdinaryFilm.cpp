#include "OrdinaryFilm.h"

#include <cmath>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/ICompoundAction.h"
#include "Footage.h"
#include "NewClips.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

IMasterClipRef ImportWithRecorder(Document& ioDocument, const UTF16String& inCamera, const UTF16String& inRecorder)
{
    Deprecated::IMediaRef recorder;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(OpenFootage(inRecorder), {}, {}, {},
                                                            /*ignore video*/ true, /*ignore audio*/ false,
                                                            Deprecated::kAllAudioChannels, /*stream*/ 0, recorder),
                  "a media");
    const IMasterClipRef take =
        MasterClipFactory::CreateMasterClip({MakeMedia(inCamera), recorder}, kTimeDisplay_25Timecode);
    const ClipChannelGroups channels{{{{/*camera*/ 0, 0}, {/*recorder*/ 1, 0}}, kStereo}};
    ExecuteActionWithoutUndoOrNotification(take->CreateSetAudioClipChannelGroupsAction(channels));
    return ioDocument.Add(take);
}

ISequenceRef CutOrdinaryFilm(Document& ioDocument, const UTF16String& inFolder, const FrameRate& inRate)
{
    const IProjectItemRef bin = ioDocument.AddBin(u"Weeks");
    const auto import = [&](const Take& take) { return ioDocument.Import(inFolder + take.fileName, bin); };
    const IMasterClipRef interview =
        ImportWithRecorder(ioDocument, inFolder + kInterview.fileName, inFolder + kHarbour.fileName);
    const IMasterClipRef street = import(kStreet), harbour = import(kHarbour), music = import(kInterview);
    const IMasterClipRef oldFilm = import(kStreet), scene = ioDocument.AddSequence(u"Old scene", inRate);
    const Deprecated::IMediaRef oldFile =
        IMediaContentRef(oldFilm->GetClip(kMediaType_Video, 0)->GetContent())->GetMedia();
    ioDocument.Do(oldFile->GetStream(kMediaType_Video)->CreateOverrideFrameRateAction(true, kFrameRate_Film24));
    ioDocument.Place(MasterClipUtils::GetSequence(scene), Edit::kOverwrite,
                     TakePiece(MasterClipUtils::GetSequence(scene), harbour, 0_s, 9_s), 0_s);

    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Ordinary", inRate));
    // A second of the film has whole pictures: at a rate of 23.976 it takes 1.001 s.
    const auto at = [&](int second) { return TickTime(second * std::lround(inRate.GetValue()), inRate); };
    using Shot = std::pair<IMasterClipRef, TickTime>;
    for (const auto& [clip, in] :
         {Shot{interview, 2_s}, Shot{street, 3_s}, Shot{harbour, 4_s}, Shot{scene, 1_s}, Shot{street, 1_s},
          Shot{harbour, 2_s}, Shot{oldFilm, TickTime(7, kFrameRate_Film24)}})
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, clip, in, in + at(4)), film->GetEnd());
    const auto soundAt = [&](const TickTime& time) { return ClipAt(film, kMediaType_Audio, time); };

    const ISequenceEditorRef editor(film);
    const ICompoundActionRef edits = CreateCompoundAction();
    edits->AddAction(editor->CreateRollAction(SelectOne(soundAt(at(4))), kSequenceTrimType_Head, -at(1)));
    edits->AddAction(editor->CreateRollAction(SelectOne(soundAt(at(8))), kSequenceTrimType_Tail, at(1)));
    for (const kelcore::utility::Guid& type : {kMediaType_Video, kMediaType_Audio}) {
        edits->AddAction(IClipTrackItemRef(ClipAt(film, type, at(16)))->CreateSetPlaybackSpeedAction(0.5));
        edits->AddAction(ClipOf(ClipAt(film, type, at(20)))->CreateSetPlayBackwardsAction(true));
    }
    ioDocument.Do(IActionRef(edits));

    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, ioDocument.Add(MakeTitle("Ten years ago")), 0_s, at(2)),
                     at(17), 1);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, music, 0_s, at(9)), at(13), /*track*/ 1);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, harbour, 0_s, 10_s), 0_s, /*track*/ 2);
    const ITrackItemSelectionRef group = SelectShot(film, ClipAt(film, kMediaType_Video, at(16)));
    group->AddItem(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, at(17)));
    ioDocument.Do(editor->CreateGroupAction(group));
    ioDocument.Do(ITrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(2))->CreateSetLockedAction(true));
    return film;
}
