#include "Recorder.h"

#include <algorithm>
#include <stdexcept>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Utils/PluginDependencies.h"
#include "Clips.h"
#include "Expect.h"
#include "Lead.h"
#include "Mixer.h"
#include "Player.h"
#include "Relinking.h"
#include "Replace.h"
#include "Sound.h"
#include "Steps.h"
#include "Takes.h"
#include "UsedPieces.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

IMediaRef MakeMedia(const UTF16String& inPath, const MF::BinaryData& inPrefs, bool inIsSound)
{
    const Deprecated::IMediaInfoRef file = OpenFootage(inPath);
    Expect(bool(file), "footage in the file");
    IMediaRef media;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(file, inPrefs, /*dependencies*/ {}, kVideoRate,
                                                            /*ignore video*/ inIsSound, /*ignore audio*/ !inIsSound,
                                                            Deprecated::kAllAudioChannels, /*stream*/ 0, media),
                  "a media");
    return media;
}

} // namespace

IMasterClipRef ImportWithLead(Document& ioDocument, const UTF16String& inCamera, const UTF16String& inRecorder,
                              const TickTime& inLead, const IProjectItemRef& inBin)
{
    const IMediaRef sound = MakeMedia(inRecorder, MakeLead(inLead), /*sound*/ true);
    return ioDocument.Import(MakeMedia(inCamera, {}, /*sound*/ false), inBin, sound);
}

namespace {

Samples Listen(const ISequenceRef& inFilm, const UTF16String& inPath)
{
    ExpectSuccess(Player(MixOf(inFilm), 0_s, inFilm->GetEnd(), Player::Mode::kExport).WriteWave(inPath), "the mix");
    return ReadWave(inPath);
}

void Reverse(Samples& ioSamples)
{
    std::ranges::reverse(ioSamples);
    for (std::size_t i = 0; i < ioSamples.size(); i += kChannelCount) std::swap(ioSamples[i], ioSamples[i + 1]);
}

// A film of a phone that somebody has turned upright.
void ArchivePhoneFilm(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Phone", inPreviews);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Phone"));
    const IMasterClipRef phone = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Phone"));
    document.Do(GetMedia(phone->GetClip(kMediaType_Video, 0))->CreateSetImporterPrefsAction({'U', 'p'}));
    IPluginDependencyRegistryRef(GetMedia(phone->GetClip(kMediaType_Video, 0)))
        ->SetDependency(u"Second half", inFolder + kStreet.fileName);
    document.Place(film, Edit::kOverwrite, document.TakePiece(phone, 0_s, 3_s), 0_s);
    KeepUsedPieces(document, inFolder + u"Phone/", /*to spare*/ 0_s);
    ExpectToHear(Listen(film, inFolder + u"Phone.wav"), {0, 3, &kInterview, 0});
    const IPluginDependencyRegistryRef others(GetMedia(ClipOf(ClipAt(film, kMediaType_Video, 0_s))));
    Expect(!others->HasDependencies(), "no part of the old take");
}

} // namespace

// A recorder has run through two clips of the camera.
void Recorder(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    ArchivePhoneFilm(inFolder, inPreviews);
    const UTF16String path = inFolder + u"Recorder.ktproj", mix = inFolder + u"Recorder.wav";
    const UTF16String recorder = inFolder + kStreet.fileName;
    {
        Document document = Document::Create(u"Recorder", inPreviews);
        const IProjectItemRef bin = document.AddBin(u"Talk");
        const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Talk"));
        const IMasterClipRef first = ImportWithLead(document, inFolder + kInterview.fileName, recorder, 1_s, bin);
        const IMasterClipRef second = ImportWithLead(document, inFolder + kHarbour.fileName, recorder, -2_s, bin);
        for (const IMasterClipRef& take : {first, second, first, second})
            document.Place(film, Edit::kOverwrite, document.TakePiece(take, 1_s, 4_s), film->GetEnd());
        for (const TickTime& time : {6_s, 9_s}) // these are rendered, each with its own lead
            document.Do(ClipOf(ClipAt(film, kMediaType_Audio, time))->CreateSetPlayBackwardsAction(true));
        Expect(RenderPreviews(film) == 2, "both leads of the file");
        Samples heard = Listen(film, mix);
        for (const Passage& passage : {Passage{0, 3, &kStreet, 2}, {3, 4}, {4, 6, &kStreet, 0}})
            ExpectToHear(heard, passage);
        Reverse(heard);
        for (const Passage& passage : {Passage{0, 1}, {1, 3, &kStreet, 0}, {3, 6, &kStreet, 2}})
            ExpectToHear(heard, passage);
        document.Save(path);
    }
    Document document = Document::Open(path, inPreviews);
    const ISequenceRef film = document.FindSequence(u"Talk");
    Expect(RenderPreviews(film) == 0, "the rendered sound");
    const IMasterClipRef take = FootageOf(ClipAt(film, kMediaType_Video, 0_s));
    const IMediaRef sound = GetMedia(take->GetClip(kMediaType_Audio, 0));
    MF::BinaryData prefs = sound->GetImporterPrefs();
    prefs.insert(prefs.begin(), {'U', 'p'}); // another preference of the program
    document.Do(sound->CreateSetImporterPrefsAction(prefs));
    RenderPreviews(film);
    ExpectToHear(Listen(film, mix), {0, 3, &kStreet, 2});
    document.Do(CreateSyncAction(take, {2_s, 3_s}));
    Expect(RenderPreviews(film) == 1, "the clip that is rendered with another lead");
    ExpectToHear(Listen(film, mix), {0, 3, &kStreet, 3});

    const double speed = 1.02; // of the clock of an old tape recorder, whose tone sounds higher now
    document.Do(CreateSyncAction(take, {2_s, 2_s}, Clap{7_s, TickTime(2 + 5 * speed)}));
    RenderPreviews(film);
    const Take street{kStreet.fileName, kStreet.hertz * speed};
    ExpectToHear(Listen(film, mix), {0, 3, &street, 4 / speed - 1});
    Expect(sound->GetImporterPrefs()[1] == 'p', "the other preference");

    // This clip was cut with the sound of the camera, before the recorder arrived.
    const IMasterClipRef camera = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Camera"));
    document.Place(film, Edit::kOverwrite, document.TakePiece(camera, 1_s, 4_s), 12_s);
    document.Do(Replace{film, PictureAt(film, 12_s), take});
    ExpectToHear(Listen(film, mix), {12, 15, &street, 4 / speed - 1});

    bool isRefused = false;
    try {
        KeepUsedPieces(document, inFolder + u"Pieces/", /*to spare*/ 0_s);
    } catch (const std::runtime_error&) {
        isRefused = true;
    }
    Expect(isRefused, "no short file of a recorder with a lead");
}
