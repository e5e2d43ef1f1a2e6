#include "UsedPieces.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Project/IClipProjectItem.h"
#include "Clips.h"
#include "Expect.h"
#include "Lead.h"
#include "MediaList.h"
#include "ORX/Files.h"
#include "Relinking.h"
#include "Sound.h"
#include "SourceTime.h"
#include "Steps.h"
#include "TimeLapse.h"
#include "TimedFootage.h"
#include "Words.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

// A cut, and the part of its footage that it needs, counted from the first picture of the file.
struct Use {
    IClipTrackItemRef cut;
    TickTime start, end;
};

// What the cut and its dissolves show, with something to spare on each side. A speed curve can lead anywhere, so this
// looks at each picture.
Use FindUse(const ISequenceRef& inSequence, const IClipTrackItemRef& inCut, const TickTime& inSpare)
{
    const ITrackItemRef item(inCut), head(inCut->GetHeadTransition()), tail(inCut->GetTailTransition());
    const TickTime end = tail ? std::max(item->GetEnd(), tail->GetEnd()) : item->GetEnd();
    TickTime time = head ? std::min(item->GetStart(), head->GetStart()) : item->GetStart();
    const TickTime picture(1, inSequence->GetVideoFrameRate()),
        spare = inSpare + picture; // slow sound also reads what lies beside it
    Use use{inCut, kTime_Max, kTime_Min};
    for (; time <= end; time += picture) { // with the end of the last picture
        use.start = std::min(use.start, GetSourceTime(inCut, time) - spare);
        use.end = std::max(use.end, GetSourceTime(inCut, time) + spare);
    }
    use.start = std::max(use.start, 0_s);
    return use;
}

// Each sound goes on playing its own file, such as that of a recorder.
void PlayPiece(const IClipTrackItemRef& inCut, const IMasterClipRef& inFootage, const IMasterClipRef& inPiece)
{
    IClipTrackItem::StreamMap sounds;
    for (ORX::UInt32 i = 0; i < inFootage->GetClipCount(kMediaType_Audio); ++i)
        sounds[inFootage->GetClip(kMediaType_Audio, i)->GetContent()] = i;
    ExpectSuccess(inCut->ReplaceMasterClip(inPiece, 0_s, 0_s, /*apply duration*/ false, sounds),
                  "a cut without a microphone of other footage");
}

// All cuts of the footage play short files. Those that need the same pictures share one: a copy of the master clip, for
// which the short file is a new version.
void PlayPieces(Document& ioCopy, const IMasterClipRef& inFootage, std::vector<Use> inUses, const UTF16String& inFolder)
{
    std::ranges::sort(inUses, {}, &Use::start);
    for (auto first = inUses.begin(), next = first; first != inUses.end(); first = next) {
        const IMasterClipRef piece = inFootage->Clone();
        ioCopy.AddItem(ProjectItemFactory::CreateClipProjectItem(piece), ioCopy.GetProject()->GetRootItem());
        TickTime end = first->end;
        for (; next != inUses.end() && next->start <= end; ++next) {
            end = std::max(end, next->end);
            PlayPiece(next->cut, inFootage, piece);
        }
        const TickTime start = GetMedia(GetClips(piece).front())->GetStart();
        std::map<UTF16String, UTF16String> files;
        for (const IClipRef& clip : GetClips(piece)) {
            const UTF16String path = GetMedia(clip)->GetFilePath();
            const double rate = 1 / GetStretch(GetMedia(clip));
            if (!files.contains(path)) files[path] = WritePiece(path, first->start * rate, end * rate, inFolder);
        }
        TakeNewVersion(ioCopy.GetProject(), piece, files);
        const auto file = GetMedia(GetClips(piece).front());
        ioCopy.Do(MoveWords{piece, (start - file->GetStart()) * GetStretch(file)});
    }
}

void SelectUnused(const IProjectItemContainerRef& inBin, const IProjectItemSelectionRef& ioUnused)
{
    std::vector<IProjectItemRef> items;
    inBin->GetItems(items);
    for (const IProjectItemRef& item : items) {
        if (const IProjectItemContainerRef bin{item}) SelectUnused(bin, ioUnused);
        const IClipProjectItemRef clip{item};
        if (clip && !MasterClipUtils::GetSequence(clip->GetMasterClip()) &&
            !clip->GetMasterClip()->HasChildClipsInUse(kMediaType_Any))
            ioUnused->AddItem(item);
    }
}

} // namespace

UTF16String WritePiece(const UTF16String& inPath, TickTime inStart, TickTime inEnd, const UTF16String& inFolder)
{
    if (inPath.ends_with(TimeLapse::kExtension)) return inPath; // its photos stay where they are
    const auto old = ORX::NewInstance<TimedFootage>(inPath);
    inStart.AlignToFrame(old->GetPictureRate()); // a file has whole pictures
    if (TickTime(inEnd).AlignToFrame(old->GetPictureRate()) < inEnd) inEnd.AddFrames(1, old->GetPictureRate());
    const Samples all = ReadWave(inPath);
    const std::size_t first = inStart.ToFrame32(kAudioRate) * kChannelCount;
    const std::size_t end = std::min<std::size_t>(inEnd.ToFrame32(kAudioRate) * kChannelCount, all.size());
    AR::AudioBuffer piece;
    piece.Init(kChannelCount, ORX::UInt32(end - first) / kChannelCount);
    for (std::size_t i = first; i < end; ++i) piece.GetChannel(i % kChannelCount)[(i - first) / kChannelCount] = all[i];

    UTF16String timecode = old->GetTimecode(inStart);
    std::ranges::replace(timecode, u':', u'-');
    const UTF16String title = old->GetTitle(0), name = title.substr(0, title.find(u' ')) + u' ' + timecode + u".wav";
    std::filesystem::create_directories(ORX::NativePath(inFolder));
    const auto file = AudioFileFactory::CreateAudioFileWriter(inFolder + name, kChannelCount, kAudioRate);
    Expect(file && file->Write(piece), "a short file");
    return inFolder + name;
}

void KeepUsedPieces(Document& ioCopy, const UTF16String& inFolder, const TickTime& inSpare)
{
    std::map<IMasterClipRef, std::vector<Use>> footage;
    for (const ISequenceRef& sequence : ListSequences(ioCopy.GetProject()))
        for (const ITrackItemRef& cut : ClipsOf(sequence)) {
            const IClipRef clip = ClipOf(cut);
            const IMasterClipRef master = FootageOf(cut);
            const bool isFile = bool(IMediaContentRef(clip->GetContent())); // and no nested sequence
            if (!master || !isFile || GetMedia(clip)->IsInfinite()) continue;
            PlayPiece(IClipTrackItemRef(cut->Clone()), master, master); // fails before anything changes
            for (const IClipRef& part : GetClips(master)) // or a short file would lack what its lead skips
                Expect(!HasLead(GetMedia(part)->GetImporterPrefs()), "footage without a recorder that has a lead");
            footage[master].push_back(FindUse(sequence, IClipTrackItemRef(cut), inSpare));
        }
    int count = 0; // two master clips can play the same file
    for (const auto& [clip, uses] : footage)
        PlayPieces(ioCopy, clip, uses, inFolder + ORX::MakeString(std::to_string(++count)) + u"/");

    const IProjectItemSelectionRef unused(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    SelectUnused(IProjectItemContainerRef(ioCopy.GetProject()->GetRootItem()), unused);
    ioCopy.Do(ioCopy.GetProject()->CreateDeleteProjectItemsAction(unused, /*delete the cuts*/ false));
}
