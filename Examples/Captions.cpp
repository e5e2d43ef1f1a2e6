#include "Captions.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Media/Relinking.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Clips.h"
#include "Companions.h"
#include "Crossfade.h"
#include "Delete.h"
#include "Expect.h"
#include "Footage.h"
#include "LinkRecording.h"
#include "Markers.h"
#include "Mixer.h"
#include "MoveAndCloseUp.h"
#include "OrdinaryFilm.h"
#include "Pictures.h"
#include "Player.h"
#include "RippleTrim.h"
#include "SetTitle.h"
#include "Sound.h"
#include "SourceTime.h"
#include "SpeedCurve.h"
#include "Steps.h"
#include "Subtitles.h"
#include "TimedFootage.h"
#include "UsedPieces.h"
#include "Versions.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

ITrackRef AddSubtitles(Document& ioDocument, const ISequenceRef& inFilm, const Speeches& inLines,
                       const ITrackRef& inTrack)
{
    IMasterClipRef still; // the one on the track, so that a line by hand is one step of undo
    for (const ITrackItemRef& clip : ClipsOf(inFilm)) {
        if (!inTrack || TrackOf(inFilm, clip) != inTrack) continue;
        Expect(HasNoFile(clip), "a track of subtitles"); // or the new ones would be shots, with sound
        still = FootageOf(clip);
    }
    if (!still) still = AddTitle(ioDocument, "Subtitle");
    const FrameRate rate = inFilm->GetVideoFrameRate();
    const ISequenceEditorRef editor(inFilm);
    const ITrackRef track = inTrack ? inTrack : ITrackRef(TrackFactory::CreateVideoClipTrack(rate));
    Expect(!track->IsLocked(), "subtitles that are not locked");
    const ICompoundActionRef add = CreateCompoundAction();
    ORX::UInt64 index = track->GetIndex();
    if (!inTrack) {
        index = inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrackCount();
        add->AddAction(editor->CreateAppendClipTrackAction(IClipTrackRef(track)));
        add->AddAction(track->CreateSetMutedAction(true));
    }
    for (const Speech& line : inLines) {
        const TickTime start = ToPicture(ToMilliseconds(line.mStart), rate);
        const TickTime length = ToPicture(ToMilliseconds(line.mEnd), rate) - start;
        const auto clip = TakeStill(ioDocument, still, std::max(length, TickTime(1, rate))).MakeItems(inFilm);
        add->AddAction(editor->CreateAddItemsActionWithoutTargets(clip, start, index, 0, /*insert*/ false, false, false,
                                                                  kMediaType_Video));
        add->AddAction(CreateAction(SetTitle{ItemsOf(clip).front(), line.mText}));
    }
    ioDocument.Do(IActionRef(add));
    return track;
}

namespace {

// One word a second, "a0" to "a9".
void SpeakWords(Document& ioDocument, const IMasterClipRef& inFootage, char16_t inVoice)
{
    Speeches words;
    for (char16_t i = 0; i < 10; ++i)
        words.push_back({inFootage, TickTime(i + 0.25), TickTime(i + 0.75), {inVoice, char16_t(u'0' + i)}});
    ioDocument.Do(SetWords{inFootage, words});
}

void ExpectLines(const Speeches& inLines, const std::string& inExpected)
{
    std::ostringstream lines;
    for (const Speech& line : inLines)
        lines << line.mStart.ToSeconds() << ' ' << ORX::MakeStdString(line.mText) << ' ' << line.mEnd.ToSeconds()
              << " | ";
    Expect(lines.str() == inExpected, "these lines: " + inExpected + "\nnot " + lines.str());
}

void ExpectTimeLine(const ISequenceRef& inFilm, const std::string& inExpected)
{
    Expect(DrawTimeLine(inFilm) == inExpected, "this time line:\n" + inExpected + "not\n" + DrawTimeLine(inFilm));
}

// The speaker coughs when a new chapter and a new slide begin. Later he says something better, and longer.
void CutCourse(Document& ioDocument, const IMasterClipRef& inSpeaker, const IMasterClipRef& inLater)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Course"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inSpeaker, 0_s, 9_s), 0_s);
    for (const TickTime& time : {0_s, 3_s, 6_s})
        ioDocument.Place(film, Edit::kOverwrite, TakeStill(ioDocument, AddTitle(ioDocument, "Slide"), 3_s), time, 1);
    ioDocument.Do(AddChapter{film, 3_s, u"Engines"});
    const ITrackRef slides(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1));
    ioDocument.Do(DeleteAndCloseUp{film, 3_s, 4_s, {slides}});
    ExpectTimeLine(film, "V | 0 Interview 3 | 3 Interview 8 |\nV | 0 Title 3 | 3 Title 5 | 5 Title 8 |\n"
                         "A | 0 Interview 3 | 3 Interview 8 |\n");
    ExpectLines(MakeCaptions(ListWords(film)), "0.25 i0 i1 i2 i4 i5 i6 i7 i8 7.75 | ");
    Expect(IMarkerOwnerRef(film)->GetMarkers()->GetMarkerAtTime(3_s)->GetName() == u"Engines", "the whole chapter");

    ioDocument.Place(film, Edit::kInsert, ioDocument.TakePiece(inLater, 0_s, 2_s), 2_s);
    const ITrackItemRef slide = IClipTrackRef(slides)->GetItemAt(kTrackItemType_Clip, 2_s);
    ioDocument.Do(ISequenceEditorRef(film)->CreateTrimAction(SelectOne(slide), kSequenceTrimType_Tail, 2_s, {}));
    ioDocument.Do(DeleteAndCloseUp{film, 1_s, 2_s, {slides}});
    ExpectTimeLine(film, "V | 0 Interview 1 | 1 Street 3 | 3 Interview 4 | 4 Interview 9 |\n"
                         "V | 0 Title 1 | 1 Title 4 | 4 Title 6 | 6 Title 9 |\n"
                         "A | 0 Interview 1 | 1 Street 3 | 3 Interview 4 | 4 Interview 9 |\n");

    const ITrackRef subtitles =
        AddSubtitles(ioDocument, film, {{nullptr, 0_s, 3_s, u"One"}, {nullptr, 3_s, 9_s, u"Two"}});
    const Speeches before = ListSubtitles(subtitles);
    ioDocument.Do(DeleteAndCloseUp{film, 5_s, 6_s, {slides, subtitles}});
    ExpectLines(ListSubtitles(subtitles), "0 One 3 | 3 Two 8 | ");
    ExpectLines(ListChangedSubtitles(before, subtitles), "3 Two 8 | ");
    ioDocument.Do(MoveAndCloseUp{film, 0_s, 1_s, 3_s, {slides, subtitles}});
    ExpectLines(ListSubtitles(subtitles), "0 One 3 | 3 Two 8 | ");
    Expect(IClipTrackRef(slides)->GetItemAt(kTrackItemType_Clip, 0_s)->GetEnd() == 2_s, "the slide with its speech");

    AddSubtitles(ioDocument, film, {{nullptr, 4_s, 5_s, u"By hand"}}, subtitles);
    ExpectLines(ListSubtitles(subtitles), "0 One 3 | 3 Two 4 | 4 By hand 5 | 5 Two 8 | ");
    ioDocument.Undo(1);

    const ITrackRef answers =
        AddSubtitles(ioDocument, film, {{nullptr, 0_s, 1_s, u"Yes"}, {nullptr, 2_s, 4_s, u"Yes"}});
    const Speeches whole = ListSubtitles(answers);
    ioDocument.Do(DeleteAndCloseUp{film, 3_s, 4_s, {slides, subtitles, answers}});
    ExpectLines(ListChangedSubtitles(whole, answers), "2 Yes 3 | ");
}

// The words of a video call came in one piece, while each guest has a microphone of his own.
void CutCall(Document& ioDocument, const std::vector<IMasterClipRef>& inGuests)
{
    const IMasterClipRef call = ioDocument.AddSequence(u"Call");
    for (int track = 0; const IMasterClipRef& guest : inGuests)
        ioDocument.Place(MasterClipUtils::GetSequence(call), Edit::kOverwrite, ioDocument.TakePiece(guest, 0_s, 9_s),
                         0_s, track++);
    SpeakWords(ioDocument, call, u'c');
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Webinar"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(call, 2_s, 8_s), 0_s);
    ioDocument.Do(DeleteAndCloseUp{film, 1_s, 2_s});
    ExpectLines(MakeCaptions(ListWords(film)), "0.25 c2 c4 c5 c6 c7 4.75 | ");
    ioDocument.Do(Separate{ioDocument.GetProject(), film, PictureAt(film, 0_s)});
    ExpectLines(MakeCaptions(ListWords(film)), "0.25 c2 c4 c5 c6 c7 4.75 | ");
}

// The trailer plays a part of the film, and more slowly.
void NestWithSubtitles(Document& ioDocument, const IMasterClipRef& inSpeaker)
{
    const IMasterClipRef film = ioDocument.AddSequence(u"Talk");
    const ISequenceRef talk = MasterClipUtils::GetSequence(film);
    ioDocument.Place(talk, Edit::kOverwrite, ioDocument.TakePiece(inSpeaker, 0_s, 9_s), 0_s);
    const ITrackRef subtitles = AddSubtitles(
        ioDocument, talk, {{nullptr, 0_s, 2_s, u"One"}, {nullptr, 3_s, 4_s, u"Two"}, {nullptr, 4_s, 9_s, u"Three"}});
    const ISequenceRef trailer = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Trailer"));
    ioDocument.Place(trailer, Edit::kOverwrite, ioDocument.TakePiece(film, 2_s, 6_s), 0_s);
    ExpectLines(ListSubtitles(subtitles, PictureAt(trailer, 0_s)), "1 Two 2 | 2 Three 4 | ");
}

void CutWithScreen(Document& ioDocument, const IMasterClipRef& inSpeaker, const IMasterClipRef& inScreen)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Screen"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inSpeaker, 0_s, 9_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inScreen, 0_s, 9_s), 0_s, 1);
    const ITrackItemRef screen =
        film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 0_s);
    ioDocument.Do(LinkRecording{film, PictureAt(film, 0_s), screen});
    ioDocument.Do(DeleteAndCloseUp{film, 4_s, 5_s});
    ioDocument.Do(SetSpeeds{film, PictureAt(film, 0_s), {{2_s, 2}}});
    ioDocument.Do(RippleTrim{film, PictureAt(film, 2_s), kSequenceTrimType_Head, 1_s});
    ExpectTimeLine(film, "V | 0 Interview 2 | 2 Interview 5 |\nV | 0 Street 2 | 2 Street 5 |\n"
                         "A | 0 Interview 2 | 2 Interview 5 |\nA | 0 Street 2 | 2 Street 5 |\n");
    Expect(WhatIsSeen(film, 2_s) == "Interview 6" && WhatIsSeen(film, 2_s, 1) == "Street 6", "both in step");
}

// She signs along with the finished film, and needs a second longer for one sentence. She also signs later than he
// speaks. At last she has signed a sentence anew, which is longer, too.
void AddInterpreter(Document& ioDocument, const IMasterClipRef& inSpeaker, const IMasterClipRef& inInterpreter)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Sign language"));
    const ISequenceEditorRef editor(film);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inSpeaker, 0_s, 8_s), 0_s);
    const auto placePicture = [&](const TickTime& in, const TickTime& out, const TickTime& time) {
        const Document::Piece piece = ioDocument.TakePiece(inInterpreter, in, out);
        ioDocument.Place(film, Edit::kOverwrite, piece.MakeItems(film, /*sound*/ false), time, 1);
    };
    const auto cut = [&](int track, const TickTime& time) {
        ioDocument.Do(editor->CreateRazorTrackAction(kMediaType_Video, track, time, true, kMediaType_Video));
    };
    const auto pictureOfHer = [&](const TickTime& time) {
        return film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, time);
    };
    const auto link = [&](const TickTime& time) {
        ioDocument.Do(LinkRecording{film, PictureAt(film, time), pictureOfHer(time)});
    };
    const auto expectSeconds = [&](const TickTime& time, const char* speaker, const char* interpreter) {
        Expect(WhatIsSeen(film, time) == speaker && WhatIsSeen(film, time, 1) == interpreter,
               "her sentence beside his, not " + WhatIsSeen(film, time, 1));
    };

    placePicture(0_s, 9_s, 0_s);
    ioDocument.Do(SetSpeedFrom{film, PictureAt(film, 0_s), 3_s, {1_s, 0}});
    for (const TickTime& time : {3_s, 4_s})
        for (const int track : {0, 1}) cut(track, time);
    for (const TickTime& time : {0_s, 3_s, 4_s}) link(time);
    expectSeconds(TickTime(3.5), "Interview 3", "Street 3");
    expectSeconds(TickTime(4.5), "Interview 3", "Street 4");

    ioDocument.Do(DeleteAndCloseUp{film, 1_s, 2_s});
    ioDocument.Do(editor->CreateRollAction(SelectOne(pictureOfHer(0_s)), kSequenceTrimType_Tail, TickTime(0.4)));
    expectSeconds(TickTime(1.2), "Interview 2", "Street 1");
    expectSeconds(TickTime(1.6), "Interview 2", "Street 2");

    ioDocument.Do(SetSpeedFrom{film, PictureAt(film, 5_s), 6_s, {1_s, 0}});
    for (const TickTime& time : {5_s, 7_s}) cut(0, time);
    placePicture(0_s, 2_s, 5_s);
    link(5_s);
    ioDocument.Do(MoveAndCloseUp{film, 5_s, 7_s, 0_s});
    expectSeconds(TickTime(1.5), "Interview 6", "Street 1");
    expectSeconds(TickTime(7.5), "Interview 6", "Street 7");
}

// Dancers, in two shots when their song comes. It becomes a part of both, so all steps stay on the beat.
void CutDance(Document& ioDocument, const IMasterClipRef& inDancers, const IMasterClipRef& inSong)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Dance"));
    const ISequenceEditorRef editor(film);
    for (const TickTime& time : {0_s, 5_s})
        ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inDancers, time, time + 5_s), time);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakeSound(inSong, 0_s, 10_s), 0_s, 1);
    ioDocument.Do(editor->CreateRazorTrackAction(kMediaType_Audio, 1, 5_s, /*linked items*/ true, kMediaType_Video));
    const IClipTrackRef songs = film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1);
    for (const TickTime& time : {0_s, 5_s})
        ioDocument.Do(LinkRecording{film, PictureAt(film, time), songs->GetItemAt(kTrackItemType_Clip, time)});

    ioDocument.Do(DeleteAndCloseUp{film, 2_s, 3_s});
    ioDocument.Do(RippleTrim{film, PictureAt(film, 2_s), kSequenceTrimType_Tail, -1_s});
    ioDocument.Do(editor->CreateRollAction(SelectShot(film, PictureAt(film, 3_s)), kSequenceTrimType_Head, 1_s));
    ioDocument.Do(MoveAndCloseUp{film, 0_s, 1_s, 6_s});
    ioDocument.Place(film, Edit::kInsert, ioDocument.TakePiece(inSong, 0_s, 1_s), 4_s);
    for (const ITrackItemRef& clip : ClipsOf(film)) {
        if (FootageOf(clip) != inDancers) continue;
        const ITrackItemRef song = songs->GetItemAt(kTrackItemType_Clip, clip->GetStart());
        Expect(song->GetStart() == clip->GetStart() && song->GetEnd() == clip->GetEnd() &&
                   ClipOf(song)->GetInPoint() == ClipOf(clip)->GetInPoint(),
               "each step on the beat");
    }
}

// A song without rights is cut out of a programme. A long crossfade brings its ends back, and two fades do not.
void CutOutSong(Document& ioDocument, const IMasterClipRef& inSong, const UTF16String& inFolder)
{
    const IMasterClipRef programme = ioDocument.AddSequence(u"Programme");
    const ISequenceRef scene = MasterClipUtils::GetSequence(programme);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(ioDocument, AddTitle(ioDocument, "News"), 8_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, ioDocument.TakeSound(inSong, 0_s, 2_s), 3_s);
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Without the song"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(programme, 0_s, 8_s), 0_s);
    ioDocument.Do(DeleteAndCloseUp{film, 3_s, 5_s});

    const auto fade = [&](float alignment, bool isOneSided) {
        const auto transition =
            TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(100), 1_s, alignment);
        ioDocument.Do(ISequenceEditorRef(film)->CreateAddTransitionAction(transition, /*track*/ 0, 3_s, isOneSided,
                                                                          kMediaType_Audio));
    };
    const auto isHeard = [&] {
        const UTF16String mix = inFolder + u"Programme.wav";
        ExpectSuccess(Player(MixOf(film), 0_s, 6_s, Player::Mode::kExport).WriteWave(mix), "the sound of the film");
        return std::ranges::max(ReadWave(mix)) > 0;
    };
    fade(0.5f, /*one-sided*/ false);
    Expect(isHeard(), "the song in a crossfade");
    ioDocument.Undo(1);
    fade(1, /*one-sided*/ true);
    fade(0, /*one-sided*/ true);
    Expect(!isHeard(), "nothing of the song");
}

// A translator has had the whole interview, and the film follows. Then an archive keeps only what it uses.
void KeepTranslation(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Translation", inPreviews);
    const IMasterClipRef speaker =
        document.Import(inFolder + kInterview.fileName, document.GetProject()->GetRootItem());
    SpeakWords(document, speaker, u'i');
    const UTF16String lines = u"Die M\u00f6wen\nsind da.";
    document.Do(SetWords{speaker, {{speaker, 3_s, 5_s, lines}}, "de"});
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, document.TakePiece(speaker, 2_s, 6_s), 0_s);
    const auto expectWords = [&] {
        ExpectLines(MakeCaptions(ListWords(film)), "0.25 i2 i3 i4 i5 3.75 | ");
        const Speeches german = ListWords(film, "de");
        Expect(german.size() == 1 && german[0].mStart == 1_s && german[0].mText == lines, "the translation");
    };
    expectWords();
    KeepUsedPieces(document, inFolder + u"Kept/", /*to spare*/ 0_s);
    expectWords();
}

} // namespace

void Captions(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Captions", inPreviews);
    const auto import = [&](const Take& take, char16_t voice) {
        const IMasterClipRef footage = document.Import(inFolder + take.fileName, document.GetProject()->GetRootItem());
        SpeakWords(document, footage, voice);
        return footage;
    };
    const IMasterClipRef interview = import(kInterview, u'i'), street = import(kStreet, u's');
    CutCourse(document, interview, street);
    CutCall(document, {interview, street});
    NestWithSubtitles(document, interview);
    CutWithScreen(document, interview, street);
    AddInterpreter(document, interview, street);
    CutDance(document, street, interview);
    CutOutSong(document, street, inFolder);

    // Sound that begins early, a slow shot and a nested scene.
    const ISequenceRef film = CutOrdinaryFilm(document, inFolder);
    for (const TickTime& time : {4_s, 8_s})
        SpeakWords(document, FootageOf(PictureAt(film, time)), time == 4_s ? u's' : u'h');
    document.Do(ITrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(2))->CreateSetMutedAction(true));
    ExpectLines(MakeCaptions(ListWords(film)),
                "3.25 s2 s3 s4 s5 s6 7.75 | 8.25 h4 h5 h6 h7 h8 h2 h3 h4 15.75 | 16.5 s1 17.5 | 18.5 s2 19.5 | ");

    SetMediaInfoProvider(ORX::NewInstance<TimedFootageProvider>()); // short files tell where they begin
    KeepTranslation(inFolder, inPreviews);
    SetMediaInfoProvider(ORX::NewInstance<FootageProvider>());

    const auto expectCaptions = [](const std::vector<UTF16String>& words, const std::string& lines) {
        Speeches spoken;
        for (const UTF16String& word : words)
            spoken.push_back({nullptr, TickTime(double(spoken.size())), TickTime(spoken.size() + 1.0), word});
        ExpectLines(MakeCaptions(spoken), lines);
    };
    expectCaptions({u"\u6D77\u9DD7", u"\u3060\u3002", u"\u8239", u"\u3060"},
                   "0 \u6D77\u9DD7\u3060\u3002 2 | 2 \u8239\u3060 4 | ");
    expectCaptions({u"Look", u"there.", u"Ships"}, "0 Look there. 2 | 2 Ships 3 | ");

    for (ORX::SInt32 picture = 0; picture < 100; ++picture) {
        const TickTime time(picture, kFrameRate_23976);
        Expect(ToPicture(ToMilliseconds(time), kFrameRate_23976) == time, "the same picture after a subtitle file");
    }
    Expect(WriteSubtitles({{nullptr, TickTime(3661.5), 3663_s, u"Gulls."}}) ==
               "1\n01:01:01,500 --> 01:01:03,000\nGulls.\n\n",
           "a subtitle file");
}
