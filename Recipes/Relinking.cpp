#include "Relinking.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "BE/Content/IMediaContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Utils/PluginDependencies.h"
#include "Expect.h"
#include "MediaList.h"
#include "ORX/Files.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace Recipes {

namespace {

template <class Footage> MF::BinaryData GetVersion(const ORX::InterfaceRef<Footage>& inFootage)
{
    MF::BinaryData version;
    inFootage->GetModificationState(version);
    return version;
}

// The provider of the program opens it, as after a load: only that knows each kind, such as recordings that still run.
// It can change the other files of a take.
IMediaInfoRef Open(const IMediaRef& inMedia, UTF16String inPath, PluginDependencyMap& outOtherFiles)
{
    IPluginDependencyRegistryRef(inMedia)->GetDependencies(outOtherFiles);
    Guid importer = inMedia->GetImplementationID();
    UTF16String title = inMedia->GetTitle();
    MF::BinaryData prefs = inMedia->GetImporterPrefs();
    const Deprecated::IVideoStreamRef pictures(inMedia->GetStream(kMediaType_Video));
    const Deprecated::IAudioStreamRef sound(inMedia->GetStream(kMediaType_Audio));
    IMediaInfoRef file;
    const ORX::Result result = GetMediaInfoProvider()->GetMediaInfo(
        importer, inPath, title, prefs, outOtherFiles, pictures && pictures->IsNumberedStills(),
        pictures ? pictures->GetFrameRate() : FrameRate(),
        pictures ? pictures->GetPixelAspectRatio() : kPixelAspectRatio_Square,
        pictures ? pictures->GetFrameRect() : ORX::ParamRect(), sound ? sound->GetFrameRate() : FrameRate(), file);
    return ORX::ResultSucceeded(result) ? file : nullptr;
}

// The file at this path, if it is the version that the media plays.
IMediaInfoRef OpenSameVersion(const IMediaRef& inMedia, const UTF16String& inPath)
{
    PluginDependencyMap otherFiles;
    const IMediaInfoRef file = Open(inMedia, inPath, otherFiles);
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
IMediaRef OpenLike(const IMediaRef& inOld, const UTF16String& inPath)
{
    PluginDependencyMap otherFiles;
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

class SavedVersions final : public IMediaInfoProvider {
    ORX_OBJECT(SavedVersions, IMediaInfoProvider)
public:
    SavedVersions(const IProjectRef& inProject, const UTF16String& inOldPath)
        : mProvider(GetMediaInfoProvider()), mFolder(Path(inProject->GetPath()).parent_path()),
          mOldFolder(Path(inOldPath).parent_path())
    {
        const std::vector<IMediaRef> all = ListMedia(inProject);
        for (const IMediaRef& media : all)
            if (IsFile(media->GetFilePath())) mVersions.emplace(media->GetFilePath(), GetVersion(media));

        // Files of two cards in one reader have the same path, and GetMediaInfo does not hear which one is wanted.
        for (const IMediaRef& media : all) {
            const UTF16String path = media->GetFilePath();
            const auto [first, end] = mVersions.equal_range(path);
            const auto isOther = [&](const auto& saved) { return saved.second != GetVersion(media); };
            if (std::none_of(first, end, isOther)) continue;
            IMediaInfoRef file = OpenSameVersion(media, Move(path));
            if (!file) file = OpenSameVersion(media, path);
            ExecuteActionWithoutUndoOrNotification(file ? media->CreateSetMediaInfoAction(file, /*rate*/ {})
                                                        : media->CreateSetOfflineAction(kMediaOffline_HostRequest));
        }
    }

    ORX::Result GetMediaInfo(Guid& ioImporter, UTF16String& ioPath, UTF16String& ioTitle, MF::BinaryData& ioPrefs,
                             PluginDependencyMap& ioOtherFiles, bool inIsNumbered, const FrameRate& inVideoRate,
                             const PixelAspectRatio& inPixels, const ORX::ParamRect& inFrame,
                             const FrameRate& inAudioRate, IMediaInfoRef& outInfo) override
    {
        for (auto& [tag, other] : ioOtherFiles) // such as a table of colours
            if (std::filesystem::exists(Move(other))) other = Move(other);
        const auto [first, end] = mVersions.equal_range(ioPath);
        const auto isFound = [&](const auto& saved) { return saved.second == GetVersion(outInfo); };
        ORX::Result result = kResult_MediaFileNotFound;
        for (UTF16String file : {Move(ioPath), ioPath}) {
            result = mProvider->GetMediaInfo(ioImporter, file, ioTitle, ioPrefs, ioOtherFiles, inIsNumbered,
                                             inVideoRate, inPixels, inFrame, inAudioRate, outInfo);
            if (!ORX::ResultSucceeded(result)) continue;
            if (first == end || std::any_of(first, end, isFound)) return result;
            result = kResult_MediaRefused;
        }
        outInfo = nullptr;
        return result;
    }

private:
    using Path = std::filesystem::path;

    static bool IsFile(const Path& inPath) { return inPath.is_absolute(); } // a title lies nowhere

    // To where it lies as seen from the project.
    UTF16String Move(const Path& inFile) const
    {
        if (!IsFile(inFile)) return inFile.u16string();
        return (mFolder / inFile.lexically_relative(mOldFolder)).lexically_normal().u16string();
    }

    const IMediaInfoProviderRef mProvider;
    const Path mFolder, mOldFolder;
    std::multimap<UTF16String, MF::BinaryData> mVersions; // by the paths
};

} // namespace

IActionRef Relink(const std::vector<IMediaRef>& inMedia, const UTF16String& inFolder)
{
    std::multimap<UTF16String, UTF16String> paths; // by the names: many files are called C0001
    std::error_code noFolder;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(
             ORX::NativePath(inFolder), std::filesystem::directory_options::skip_permission_denied, noFolder))
        paths.emplace(entry.path().filename().u16string(), entry.path().u16string());
    const ICompoundActionRef links = CreateCompoundAction();
    for (const IMediaRef& media : inMedia) {
        const auto [first, end] = paths.equal_range(ORX::PathUtils::GetFullFilePart(media->GetFilePath()));
        IMediaInfoRef file;
        for (auto each = first; each != end && !file; ++each) file = OpenSameVersion(media, each->second);
        if (file) links->AddAction(media->CreateSetMediaInfoAction(file, /*rate*/ {}));
    }
    return links->IsEmpty() ? nullptr : IActionRef(links);
}

SavedFootage::SavedFootage(const IProjectRef& inProject, const UTF16String& inOldPath)
{
    SetMediaInfoProvider(ORX::NewInstance<SavedVersions>(inProject, inOldPath));
}

IMediaRef GetMedia(const IClipRef& inClip) { return IMediaContentRef(inClip->GetContent())->GetMedia(); }

double GetStretch(const IMediaRef& inMedia)
{
    const Deprecated::IMediaStreamRef pictures = inMedia->GetStream(kMediaType_Video);
    if (!pictures || !pictures->IsFrameRateOverridden()) return 1;
    return pictures->GetOriginalFrameRate().GetValue() / pictures->GetOverriddenFrameRate().GetValue();
}

void TakeNewVersion(const IProjectRef& inProject, const IMasterClipRef& inFootage,
                    const std::map<UTF16String, UTF16String>& inNewPaths, const std::optional<TickTime>& inFirstPicture)
{
    ClipSourceMap sources;
    std::map<IMediaRef, IMediaRef> newMedia; // the pictures and the sound of one file are one media
    TickTime offset, length;
    std::set<bool> areSame; // such as the file of a recorder, beside a new one of the camera
    for (const IClipRef& clip : ClipsOfFootage(inFootage)) {
        const IMediaRef old = GetMedia(clip);
        Expect(inNewPaths.contains(old->GetFilePath()), "a new file for each old one");
        IMediaRef& file = newMedia[old];
        if (!file) file = OpenLike(old, inNewPaths.at(old->GetFilePath()));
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

} // namespace Recipes
