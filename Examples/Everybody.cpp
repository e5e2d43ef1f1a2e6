#include "Everybody.h"

#include <algorithm>
#include <fstream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Media/Relinking.h"
#include "Clips.h"
#include "Delete.h"
#include "Engine.h"
#include "Expect.h"
#include "Footage.h"
#include "MoveAndCloseUp.h"
#include "ORX/Files.h"
#include "RippleTrim.h"
#include "Song.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kAppVersion{"App.Version"};
constexpr ORX::UInt32 kThisApp = 3;

// That of the sequence counts the song, too.
TickTime GetEndOfPictures(const ISequenceRef& inFilm)
{
    return ITrackRef(inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
}

} // namespace

IActionRef AddTaps(Document& ioDocument, const ISequenceRef& inFilm, const std::vector<IMasterClipRef>& inTaps)
{
    const ICompoundActionRef add = CreateCompoundAction();
    TickTime time = GetEndOfPictures(inFilm);
    for (const IMasterClipRef& tap : inTaps) {
        const IClipRef pictures = tap->GetClip(kMediaType_Video, 0);
        const bool isPhoto = IMediaContentRef(pictures->GetContent())->GetMedia()->IsInfinite();
        const TickTime length = pictures->GetDuration(), spare = std::min(TickTime(0.5), length / 4);
        const auto piece = isPhoto ? ioDocument.TakePiece(tap, 3600_s, 3604_s) // a dissolve needs some before it, too
                                   : ioDocument.TakePiece(tap, spare, length - spare);
        const ITrackItemSelectionRef items = piece.MakeItems(inFilm);
        add->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(tap),
                                ioDocument.GetProject()->GetRootItem()));
        add->AddAction(ISequenceEditorRef(inFilm)->CreateAddItemsActionWithoutTargets(
            items, time, 0, 0, /*insert*/ false, false, false, kMediaType_Video));
        time += ITrackItemGroupRef(items)->GetEnd();
    }
    return IActionRef(add);
}

IActionRef Drop(const ISequenceRef& inFilm, const ITrackItemRef& inShot, const TickTime& inFinger)
{
    const ITrackItemRef target = PictureAt(inFilm, inFinger);
    const TickTime start = target->GetStart(), end = target->GetEnd();
    const TickTime cut = inFinger - start < end - inFinger ? start : end;
    if (cut >= inShot->GetStart() && cut <= inShot->GetEnd()) return nullptr;
    return CreateAction(MoveAndCloseUp{inFilm, inShot->GetStart(), inShot->GetEnd(), cut});
}

// Document::Save looks whether parts of the film were damaged, and whether somebody else has saved it.
void SaveByItself(Document& ioDocument, const UTF16String& inPath)
{
    if (!ioDocument.GetProject()->IsDirty()) return;
    const IPropertiesRef properties(ioDocument.GetProject());
    SerializeableValue<ORX::UInt32> savedBy;
    properties->GetValue(kAppVersion, savedBy);
    Expect(savedBy.GetValue() <= kThisApp, "a film of this app, or of an older one");
    properties->SetValue(kAppVersion, SerializeableValue(kThisApp), /*persistent*/ true);
    ioDocument.Save(inPath);
}

namespace {

class PhotoPicture final : public Picture {
    ORX_OBJECT(PhotoPicture, Picture)
public:
    TickTime GetDuration() override { return TickTime(1, kVideoRate); } // a clip can be of any length
    ORX::UInt32 GetKind() override { return MF::kSourceKind_StillImage; }
};

// A file without sound, whose picture is a still.
class Photo final : public Footage {
    ORX_OBJECT(Photo, Footage)
public:
    explicit Photo(const UTF16String& inPath) : Footage(inPath) {}
    ORX::UInt32 HasStream(const Guid& inMediaType) override { return inMediaType == kMediaType_Video; }
    void GetStreamIndices(ORX::UInt64, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override
    {
        outAudioIndex = -1;
        outVideoIndex = 0;
    }
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override
    {
        outSource = HasStream(inMediaType) ? ORX::NewInstance<PhotoPicture>() : nullptr;
    }
};

} // namespace

Deprecated::IMediaInfoRef OpenFromGallery(const UTF16String& inPath)
{
    if (!inPath.ends_with(u".jpg")) return OpenFootage(inPath);
    return std::filesystem::exists(ORX::NativePath(inPath)) ? ORX::NewInstance<Photo>(inPath) : nullptr;
}

namespace {

class Gallery final : public IMediaInfoProvider {
    ORX_OBJECT(Gallery, IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&, PluginDependencyMap&, bool,
                             const FrameRate&, const PixelAspectRatio&, const ORX::ParamRect&, const FrameRate&,
                             Deprecated::IMediaInfoRef& outInfo) override
    {
        outInfo = OpenFromGallery(ioFilePath);
        return outInfo ? ORX::kResult_Success : kResult_MediaFileNotFound;
    }
};

IMasterClipRef Tap(const UTF16String& inPath)
{
    return MasterClipFactory::CreateMasterClip({Document::MakeMedia(OpenFromGallery(inPath))}, kTimeDisplay_25Timecode);
}

// The user has cut off the song, and laid other music behind it. Then he wants that to end early, too.
void KeepOtherMusic(Document& ioDocument, const ISequenceRef& inFilm, const IMasterClipRef& inMusic)
{
    const ITrackRef track(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(kSongTrack));
    const auto edit = [&](const IActionRef& action) { ioDocument.Do(EditWithSong{inFilm, action}); };
    const auto cutOff = [&](const TickTime& time) {
        ioDocument.Do(track->CreateSetLockedAction(false));
        edit(ISequenceEditorRef(inFilm)->CreateLiftTrackAction(kMediaType_Audio, kSongTrack, time, track->GetEnd()));
    };
    const auto expect = [&](const IActionRef& action, const std::string& music) {
        edit(action);
        const std::string timeLine = DrawTimeLine(inFilm);
        Expect(timeLine.ends_with("A | " + music + '\n'), "this music: " + music + "\nand not\n" + timeLine);
    };
    const auto trim = [&](const TickTime& length) {
        return CreateAction(RippleTrim{inFilm, PictureAt(inFilm, 9_s), kSequenceTrimType_Tail, length});
    };
    cutOff(8_s);
    ioDocument.Place(inFilm, Edit::kOverwrite, ioDocument.TakeSound(inMusic, 1_s, 8_s), 10_s, kSongTrack);
    ioDocument.Do(track->CreateSetLockedAction(true));
    expect(trim(-2_s), "0 Interview 8 | 10 Harbour 15 | (14 Crossfade 15)");
    expect(AddTaps(ioDocument, inFilm, {inMusic}), "0 Interview 8 | 10 Harbour 19 | 19 Harbour 24 | (23 Crossfade 24)");
    cutOff(12_s);
    expect(trim(-1_s), "0 Interview 8 | 10 Harbour 12 |");
    expect(trim(1_s), "0 Interview 8 | 10 Harbour 12 |");
}

} // namespace

void Everybody(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    SetMediaInfoProvider(ORX::NewInstance<Gallery>());
    const UTF16String path = inFolder + u"Party.ktproj", cake = inFolder + u"Cake.jpg";
    std::ofstream(ORX::NativePath(cake)) << "A cake with six candles.\n";
    std::string whole;
    {
        Document document = Document::Create(u"Party", inPreviews);
        const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
        ExecuteActionWithoutUndoOrNotification(ISequenceEditorRef(film)->CreateAppendClipTrackAction(
            TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, inPreviews)));
        const IExecutorRef history(document.GetProject());
        history->ClearUndoStack(); // or one undo too many takes the film away

        const auto edit = [&](const IActionRef& action) {
            document.Do(EditWithSong{film, action});
            SaveByItself(document, path);
        };
        edit(AddTaps(document, film, {Tap(inFolder + kStreet.fileName), Tap(cake), Tap(inFolder + kHarbour.fileName)}));
        const IMasterClipRef song = Tap(inFolder + kInterview.fileName);
        const ICompoundActionRef choose = CreateCompoundAction();
        choose->AddAction(AddToBin(document.GetProject(), ProjectItemFactory::CreateClipProjectItem(song),
                                   document.GetProject()->GetRootItem()));
        choose->AddAction(CreateAction(ChooseSong{film, document.TakeSound(song)}));
        edit(IActionRef(choose));
        Show(document, film, "Three taps and a song",
             "V | 0 Street 9 | 9 Cake 13 | 13 Harbour 22 |\n"
             "A | 0 Street 9 | 13 Harbour 22 |\n"
             "A | 0 Interview 10 | 10 Interview 20 | 20 Interview 22 | (21 Crossfade 22)\n");

        Expect(!Drop(film, PictureAt(film, 9_s), 8_s), "a shot that stays where it is");
        edit(Drop(film, PictureAt(film, 9_s), 2_s));
        edit(CreateAction(DeleteAndCloseUp{film, 6_s, 10_s}));
        edit(CreateAction(RippleTrim{film, PictureAt(film, 9_s), kSequenceTrimType_Tail, -1_s}));
        whole = DrawTimeLine(film);
        Show(document, film, "The cake comes first, and the rest is shorter",
             "V | 0 Cake 4 | 4 Street 6 | 6 Street 9 | 9 Harbour 17 |\n"
             "A | 4 Street 6 | 6 Street 9 | 9 Harbour 17 |\n"
             "A | 0 Interview 10 | 10 Interview 17 | (16 Crossfade 17)\n");

        document.Undo(5);
        Expect(!history->CanUndo() && GetEndOfPictures(film) == 0_s, "a step for each edit, also after the saves");
        history->Redo(5);
        Engine::DeliverMessages();
        SaveByItself(document, path);
    }
    Document document = Document::Open(path, inPreviews);
    const ISequenceRef film = document.FindSequence(u"Film");
    Expect(document.GetMissing().empty() && DrawTimeLine(film) == whole, "the film that nobody has saved");
    KeepOtherMusic(document, film, Tap(inFolder + kHarbour.fileName));
    SetMediaInfoProvider(ORX::NewInstance<FootageProvider>());
}
