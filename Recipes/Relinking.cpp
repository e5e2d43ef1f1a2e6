#include "Relinking.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "BE/Content/IMediaContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Media/IVideoStream.h"
#include "BE/Media/Relinking.h"
#include "BE/Utils/PluginDependencies.h"
#include "Expect.h"
#include "MediaList.h"
#include "ORX/Files.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace {

// The engine does not look for the file when the project is opened, and cannot take another one for it.
constexpr ORX::UInt32 kOnlyThisVersion = kMediaOffline_HostRequest;

template <class Footage> MF::BinaryData GetVersion(const ORX::InterfaceRef<Footage>& inFootage)
{
    MF::BinaryData version;
    inFootage->GetModificationState(version);
    return version;
}

bool IsPhoto(const IMediaRef& inMedia) // or a time lapse
{
    const Deprecated::IVideoStreamRef pictures(inMedia->GetStream(kMediaType_Video));
    return pictures && (pictures->IsStill() || pictures->IsNumberedStills());
}

// Photos are made lighter, and of a file without a version nobody knows.
bool MayChange(const IMediaRef& inMedia) { return IsPhoto(inMedia) || GetVersion(inMedia).empty(); }

// Another file for the media. The provider of the program opens it, as after a load: only that knows each kind, such as
// recordings that still run. It can change the other files of a take. What it hears of the streams is that of the old
// file: the new one can be a movie in place of numbered pictures, so the provider looks at the file itself.
IMediaInfoRef Open(const IMediaRef& inMedia, UTF16String inPath, PluginDependencyMap& ioOtherFiles)
{
    Guid importer = inMedia->GetImplementationID();
    UTF16String title = inMedia->GetTitle();
    MF::BinaryData prefs = inMedia->GetImporterPrefs();
    const Deprecated::IVideoStreamRef pictures(inMedia->GetStream(kMediaType_Video));
    const Deprecated::IAudioStreamRef sound(inMedia->GetStream(kMediaType_Audio));
    IMediaInfoRef file;
    const ORX::Result result = GetMediaInfoProvider()->GetMediaInfo(
        importer, inPath, title, prefs, ioOtherFiles, pictures && pictures->IsNumberedStills(),
        pictures ? pictures->GetFrameRate() : FrameRate(),
        pictures ? pictures->GetPixelAspectRatio() : kPixelAspectRatio_Square,
        pictures ? pictures->GetFrameRect() : ORX::ParamRect(), sound ? sound->GetFrameRate() : FrameRate(), file);
    return ORX::ResultSucceeded(result) ? file : nullptr;
}

IMediaInfoRef Open(const IMediaRef& inMedia, const UTF16String& inPath)
{
    PluginDependencyMap otherFiles;
    IPluginDependencyRegistryRef(inMedia)->GetDependencies(otherFiles);
    return Open(inMedia, inPath, otherFiles);
}

// The file at this path, if it is the version that the media plays.
IMediaInfoRef OpenSameVersion(const IMediaRef& inMedia, const UTF16String& inPath)
{
    const IMediaInfoRef file = Open(inMedia, inPath);
    return file && GetVersion(file) == GetVersion(inMedia) ? file : nullptr;
}

// How much later it was than the file tells: the user has set the clock of the camera right.
TickTime GetCorrection(const IMediaRef& inMedia)
{
    const IMediaRef uncorrected = inMedia->Clone();
    ExecuteActionWithoutUndoOrNotification(uncorrected->CreateSetStartAction(kTime_Invalid));
    return inMedia->GetStart() - uncorrected->GetStart();
}

// What the user has set because the old file tells it wrongly. An original of another size can have other pixels and
// fields than its light file.
void KeepCorrections(const Deprecated::IVideoStreamRef& inOld, const Deprecated::IVideoStreamRef& inNew)
{
    const auto keep = [](bool isSet, const IActionRef& set) {
        if (isSet) ExecuteActionWithoutUndoOrNotification(set);
    };
    keep(inOld->IsAlphaTypeOverridden(), inNew->CreateOverrideAlphaTypeAction(true, inOld->GetOverriddenAlphaType()));
    keep(inOld->IsAlphaMatteColorOverridden(),
         inNew->CreateOverrideAlphaMatteColorAction(true, inOld->GetOverriddenAlphaMatteColor()));
    keep(inOld->IsIgnoreAlphaOverridden(), inNew->CreateSetIgnoreAlphaAction(inOld->GetOverriddenIgnoreAlpha()));
    keep(inOld->IsInvertAlphaOverridden(), inNew->CreateSetInvertAlphaAction(inOld->GetOverriddenInvertAlpha()));
    if (inOld->GetFrameRect() != inNew->GetFrameRect()) return;
    keep(inOld->IsPixelAspectRatioOverridden(),
         inNew->CreateOverridePixelAspectRatioAction(true, inOld->GetOverriddenPixelAspectRatio()));
    keep(inOld->IsFieldTypeOverridden(), inNew->CreateOverrideFieldTypeAction(true, inOld->GetOverriddenFieldType()));
}

// The same stream of another file, played in the same way.
IMediaRef OpenLike(const IMediaRef& inOld, const UTF16String& inPath, bool inKeepOtherFiles)
{
    PluginDependencyMap otherFiles;
    IPluginDependencyRegistryRef(inOld)->GetDependencies(otherFiles);
    const auto getKind = [](const UTF16String& path) { return std::filesystem::path(path).extension(); };
    if (inPath != inOld->GetFilePath()) // the new file is the whole take: no old part may follow it, but its look stays
        std::erase_if(otherFiles, [&](const auto& each) {
            return !inKeepOtherFiles || getKind(each.second) == getKind(inOld->GetFilePath());
        });
    const IMediaInfoRef file = Open(inOld, inPath, otherFiles);
    Expect(bool(file), "footage in the file");
    const bool hasPictures = inOld->HasStreams(kMediaType_Video), hasSound = inOld->HasStreams(kMediaType_Audio);
    IMediaRef media;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(
                      file, inOld->GetImporterPrefs(), otherFiles, /*rate*/ {}, /*ignore video*/ !hasPictures,
                      /*ignore audio*/ !hasSound, inOld->GetSingleAudioChannel(), inOld->GetStreamNumber(), media),
                  "a media");
    Expect(media->HasStreams(kMediaType_Video) == hasPictures, "a file with the same pictures");
    for (const Guid& type : {kMediaType_Video, kMediaType_Audio}) {
        const Deprecated::IMediaStreamRef old = inOld->GetStream(type), now = media->GetStream(type);
        if (old && now && old->IsFrameRateOverridden()) // the user has set it
            ExecuteActionWithoutUndoOrNotification(
                now->CreateOverrideFrameRateAction(true, old->GetOverriddenFrameRate()));
    }
    if (hasPictures)
        KeepCorrections(Deprecated::IVideoStreamRef(inOld->GetStream(kMediaType_Video)),
                        Deprecated::IVideoStreamRef(media->GetStream(kMediaType_Video)));
    if (const TickTime correction = GetCorrection(inOld); correction != kTime_Zero)
        ExecuteActionWithoutUndoOrNotification(media->CreateSetStartAction(media->GetStart() + correction));
    return media;
}

} // namespace

void LinkAgain(const IProjectRef& inProject)
{
    const IExecutorRef history(inProject);
    for (const IMediaRef& media : ListMedia(inProject)) {
        const IMediaInfoRef file = media->IsOffline() ? OpenSameVersion(media, media->GetFilePath()) : nullptr;
        if (!file) continue; // or another file lies there now
        const IActionRef link = media->CreateSetMediaInfoAction(file, /*rate*/ {});
        ExpectSuccess(history->ExecuteActionWithoutUndo(link, /*send messages*/ true, /*to parents only*/ false),
                      "the footage");
    }
}

namespace {

using Files = std::multimap<UTF16String, UTF16String>; // by their names: many are called C0001

// The next files of a take lie as before, as seen from its first one, or elsewhere in the folder. If one is missing,
// the answer is empty: half of the take would play from a card that will be wiped. A table of colours may stay behind.
std::optional<PluginDependencyMap> FindOtherFiles(const IMediaRef& inMedia, const UTF16String& inPath,
                                                  const Files& inFiles)
{
    using std::filesystem::path;
    PluginDependencyMap otherFiles;
    IPluginDependencyRegistryRef(inMedia)->GetDependencies(otherFiles);
    const path first = inPath, old = inMedia->GetFilePath();
    for (auto& [tag, file] : otherFiles) {
        const path other = file;
        if (!other.is_absolute()) continue;
        const path moved = (first.parent_path() / other.lexically_relative(old.parent_path())).lexically_normal();
        const auto sameName = inFiles.find(other.filename().u16string());
        if (std::filesystem::exists(moved))
            file = moved.u16string();
        else if (other.extension() == old.extension()) {
            if (sameName == inFiles.end()) return {};
            file = sameName->second;
        }
    }
    return otherFiles;
}

// Empty if the file is another one of this name.
IActionRef CreateLinkAction(const IMediaRef& inMedia, const UTF16String& inPath, const Files& inFiles)
{
    std::optional<PluginDependencyMap> otherFiles = FindOtherFiles(inMedia, inPath, inFiles);
    const IMediaInfoRef file = otherFiles ? Open(inMedia, inPath, *otherFiles) : nullptr;
    if (!file || GetVersion(file) != GetVersion(inMedia)) return nullptr;
    const ICompoundActionRef link = CreateCompoundAction();
    for (const auto& [tag, path] : *otherFiles)
        link->AddAction(IPluginDependencyRegistryRef(inMedia)->CreateSetDependencyAction(tag, path));
    link->AddAction(inMedia->CreateSetMediaInfoAction(file, /*rate*/ {}));
    return IActionRef(link);
}

} // namespace

IActionRef CreateLinkAction(const std::vector<IMediaRef>& inMedia, const UTF16String& inFolder)
{
    Files files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(
             ORX::NativePath(inFolder), std::filesystem::directory_options::skip_permission_denied))
        files.emplace(entry.path().filename().u16string(), entry.path().u16string());
    const ICompoundActionRef links = CreateCompoundAction();
    for (const IMediaRef& media : inMedia) {
        const auto [first, end] = files.equal_range(ORX::PathUtils::GetFullFilePart(media->GetFilePath()));
        IActionRef link;
        for (auto each = first; each != end && !link; ++each) link = CreateLinkAction(media, each->second, files);
        if (link) links->AddAction(link);
    }
    return IActionRef(links);
}

// It has no step of undo and needs no save: the next opening would find the same files.
void LinkMovedFootage(const IProjectRef& inProject, const UTF16String& inOldPath)
{
    using std::filesystem::path;
    const path folder = path(inProject->GetPath()).parent_path(), oldFolder = path(inOldPath).parent_path();
    const auto move = [&](const path& file) {
        return (folder / file.lexically_relative(oldFolder)).lexically_normal().u16string();
    };
    std::map<UTF16String, MF::BinaryData> versions;
    std::set<UTF16String> shared; // paths of several files, such as those of two cards in one reader
    for (const IMediaRef& media : ListMedia(inProject))
        if (versions.try_emplace(media->GetFilePath(), GetVersion(media)).first->second != GetVersion(media))
            shared.insert(media->GetFilePath());
    for (const IMediaRef& media : ListMedia(inProject)) {
        const path file = media->GetFilePath();
        const ORX::UInt32 reason = media->GetOfflineReason();
        if (!file.is_absolute() || reason == kMediaOffline_UserRequest) continue; // such as a title
        const bool isShared = shared.contains(media->GetFilePath()) && !MayChange(media);
        if (folder == oldFolder && reason != kOnlyThisVersion && !isShared) continue; // SavedVersions looks at it
        const IPluginDependencyRegistryRef otherFiles(media); // such as the next ones of a long take
        PluginDependencyMap paths;
        otherFiles->GetDependencies(paths);
        for (const auto& [tag, other] : paths)
            if (path(other).is_absolute() && std::filesystem::exists(move(other)))
                otherFiles->SetDependency(tag, move(other));
        const bool hasMoved = move(file) != media->GetFilePath();
        IMediaInfoRef found = OpenSameVersion(media, move(file));
        if (!found && hasMoved) { // another take can lie there, with other files of the same names
            for (const auto& [tag, other] : paths)
                if (std::filesystem::exists(path(other))) otherFiles->SetDependency(tag, other);
            found = OpenSameVersion(media, media->GetFilePath());
        }
        if (!found && folder != oldFolder && IsPhoto(media)) found = Open(media, move(file)); // or changed
        ExecuteActionWithoutUndoOrNotification(found ? media->CreateSetMediaInfoAction(found, /*rate*/ {})
                                                     : media->CreateSetOfflineAction(kOnlyThisVersion));
    }
}

SavedVersions::SavedVersions(const IProjectRef& inProject) : mProvider(GetMediaInfoProvider())
{
    for (const IMediaRef& media : ListMedia(inProject))
        if (media->GetOfflineReason() != kOnlyThisVersion && !MayChange(media))
            mVersions[media->GetFilePath()] = GetVersion(media);
}

ORX::Result SavedVersions::GetMediaInfo(Guid& ioImporter, UTF16String& ioPath, UTF16String& ioTitle,
                                        MF::BinaryData& ioPrefs, PluginDependencyMap& ioOtherFiles, bool inIsNumbered,
                                        const FrameRate& inVideoRate, const PixelAspectRatio& inPixels,
                                        const ORX::ParamRect& inFrame, const FrameRate& inAudioRate,
                                        IMediaInfoRef& outInfo)
{
    const auto saved = mVersions.find(ioPath);
    const ORX::Result result = mProvider->GetMediaInfo(ioImporter, ioPath, ioTitle, ioPrefs, ioOtherFiles, inIsNumbered,
                                                       inVideoRate, inPixels, inFrame, inAudioRate, outInfo);
    const bool isOther =
        ORX::ResultSucceeded(result) && saved != mVersions.end() && GetVersion(outInfo) != saved->second;
    if (isOther) outInfo = nullptr;
    return isOther ? kResult_MediaRefused : result;
}

IMediaRef GetMedia(const IClipRef& inClip) { return IMediaContentRef(inClip->GetContent())->GetMedia(); }

std::vector<IClipRef> GetClips(const IMasterClipRef& inFootage)
{
    std::vector<IClipRef> clips;
    for (const Guid& type : {kMediaType_Video, kMediaType_Audio})
        for (ORX::UInt32 i = 0; i < inFootage->GetClipCount(type); ++i) clips.push_back(inFootage->GetClip(type, i));
    return clips;
}

double GetStretch(const IMediaRef& inMedia)
{
    const Deprecated::IMediaStreamRef pictures = inMedia->GetStream(kMediaType_Video);
    if (!pictures || !pictures->IsFrameRateOverridden()) return 1;
    return pictures->GetOriginalFrameRate().GetValue() / pictures->GetOverriddenFrameRate().GetValue();
}

void TakeNewVersion(const IProjectRef& inProject, const IMasterClipRef& inFootage,
                    const std::map<UTF16String, UTF16String>& inNewPaths, const std::optional<TickTime>& inFirstPicture,
                    bool inKeepOtherFiles)
{
    ClipSourceMap sources;
    std::map<IMediaRef, IMediaRef> newMedia; // the pictures and the sound of one file are one media
    TickTime offset, length;
    std::set<bool> areSame; // such as the file of a recorder, beside a new one of the camera
    for (const IClipRef& clip : GetClips(inFootage)) {
        const IMediaRef old = GetMedia(clip);
        Expect(inNewPaths.contains(old->GetFilePath()), "a new file for each old one");
        IMediaRef& file = newMedia[old];
        if (!file) file = OpenLike(old, inNewPaths.at(old->GetFilePath()), inKeepOtherFiles);
        const IMediaRef media = file->HasStreams(clip->GetMediaType()) ? file : old; // an original can be silent
        const TickTime byTimecode = (old->GetStart() - media->GetStart()) * GetStretch(media);
        const TickTime later = media == old ? kTime_Zero : inFirstPicture.value_or(byTimecode); // in the new file
        Expect(later < media->GetDuration() && later + old->GetDuration() > kTime_Zero,
               "files that share some pictures");
        areSame.insert(media == old || GetVersion(media) == GetVersion(old));
        Expect((sources.empty() || later == offset) && (later == kTime_Zero || areSame.size() == 1),
               "files that begin together, as the old ones do");
        offset = later;
        length = std::max(length, media->GetDuration());
        sources[clip] = media;
    }

    TickTime start, end; // of the piece of the file that a subclip stands for
    const bool isSubclip = inFootage->GetBoundaries(start, end);
    inFootage->RelinkClipSources(sources, start + offset, length, /*keep video*/ true, /*keep audio*/ true);
    inProject->SetDirty();
    if (!isSubclip) return;

    // It stands for the whole file now. This has to be a step of undo, or an undo of older edits moves the keyframes.
    const auto inFile = [&](const TickTime& time) { return std::clamp(time + offset, kTime_Zero, length); };
    const IActionRef piece = inFootage->CreateSetBoundariesAction(inFile(start), inFile(end));
    ExpectSuccess(IExecutorRef(inProject)->ExecuteAction(piece), "the piece of the new file");
}
