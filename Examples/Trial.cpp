/*
 * Builds a film that uses one interview in three ways: as a plain clip, as the picture of a nested
 * scene and as an answer with a range of its own. Then it exchanges the file for one in which the
 * name is muted, and checks the exported sound. The new file has to be written before HideFootage
 * gets its path. The version is made and locked before that call, so the exchange has to reach it
 * too.
 */
#include "Trial.h"

#include <algorithm>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Utils/PluginDependencies.h"
#include "Clips.h"
#include "Expect.h"
#include "Hidden.h"
#include "Mixer.h"
#include "Player.h"
#include "Relinking.h"
#include "Steps.h"
#include "SwitchCamera.h"
#include "Takes.h"
#include "Versions.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

// The witness says a name between the first and the second second. A face is blurred in the same way.
UTF16String SilenceName(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Witness", inPreviews);
    const IMasterClipRef witness = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Witness"));
    const ISequenceRef whole = MasterClipUtils::GetSequence(document.AddSequence(u"Witness"));
    document.Place(whole, Edit::kOverwrite, document.TakePiece(witness, 0_s, 10_s), 0_s);
    // Linked items are cut along, so the sound also gets a piece from second 1 to 2 that can be
    // muted alone.
    for (const TickTime& time : {1_s, 2_s})
        document.Do(ISequenceEditorRef(whole)->CreateRazorTrackAction(kMediaType_Video, 0, time, /*linked items*/ true,
                                                                      kMediaType_Video));
    document.Do(IClipTrackItemRef(ClipAt(whole, kMediaType_Audio, 1_s))->CreateSetMutedAction(true));
    const UTF16String path = inFolder + u"Witness.wav";
    // The export begins at zero like the piece of the take, so a time in the new file means the
    // same moment as in the old one.
    ExpectSuccess(Player(MixOf(whole), 0_s, 10_s, Player::Mode::kExport).WriteWave(path), "the new file");
    return path;
}

} // namespace

void Trial(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Trial", inPreviews);
    const IProjectItemRef bin = document.AddBin(u"Takes");
    const UTF16String open = inFolder + kInterview.fileName, hidden = SilenceName(inFolder, inPreviews);
    const IMasterClipRef witness = document.Import(open, bin), film = document.AddSequence(u"Trial"),
                         cameras = document.AddSequence(u"Cameras");
    const ISequenceRef scene = MasterClipUtils::GetSequence(cameras), trial = MasterClipUtils::GetSequence(film);
    document.Place(scene, Edit::kOverwrite, document.TakePiece(witness, 0_s, 10_s), 0_s);
    document.Do(ShowOneCamera(cameras));
    const IMasterClipRef answer = witness->CloneTakesWithRange(TickTime(0.5), 5_s, /*video*/ true, /*audio*/ true);
    document.AddItem(ProjectItemFactory::CreateClipProjectItem(answer), bin);
    for (TickTime time; const IMasterClipRef& footage : {witness, cameras, answer}) {
        document.Place(trial, Edit::kOverwrite, document.TakePiece(footage, 0_s, 3_s), time);
        time += 3_s;
    }
    const ISequenceRef version = AddVersion(document, MakeVersion(trial, u"Short version"));
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        document.Do(ITrackRef(version->GetTrackGroup(mediaType)->GetClipTrack(0))->CreateSetLockedAction(true));

    // The old medium gets a second file here, so that the loop below can show that it is dropped
    // as well.
    IPluginDependencyRegistryRef(GetMedia(GetClips(witness)[0]))->SetDependency(u"Voice", inFolder + u"Voice.mp3");
    HideFootage(document.GetProject(), open, hidden);
    for (const IMasterClipRef& footage : {witness, answer})
        for (const IClipRef& clip : GetClips(footage))
            Expect(!IPluginDependencyRegistryRef(GetMedia(clip))->HasDependencies(), "no part of the old take");
    document.Place(trial, Edit::kOverwrite, document.TakePiece(witness, 0_s, 3_s), 9_s);
    for (const ISequenceRef& each : {trial, version}) {
        RenderPreviews(each);
        const UTF16String mix = inFolder + u"Trial.wav";
        ExpectSuccess(Player(MixOf(each), 0_s, 12_s, Player::Mode::kExport).WriteWave(mix), "the sound of the film");
        const Samples heard = ReadWave(mix);
        // The name lies at 1 to 2 seconds of the take. The scene starts at 3, which gives 4 to 5.
        // The answer starts at 6 but leaves out the first half second, which gives 6.5 to 7.5.
        for (const Passage& name : {Passage{1, 2}, {4, 5}, {6.5, 7.5}}) ExpectToHear(heard, name);
        ExpectToHear(heard, {2, 3, &kInterview, 2});
        // This piece came after the version was made, so only the trial has it: 9 + 1 gives 10.
        if (each == trial) ExpectToHear(heard, {10, 11});
    }
}
