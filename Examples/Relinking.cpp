#include "Relinking.h"

#include <algorithm>

#include "BE/Content/IMediaContent.h"
#include "Engine.h"
#include "Expect.h"
#include "MediaList.h"
#include "Steps.h"
#include "TimedFootage.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace {

template <class Footage> MF::BinaryData GetVersion(const ORX::InterfaceRef<Footage>& inFootage)
{
    MF::BinaryData version;
    inFootage->GetModificationState(version);
    return version;
}

// The same stream of another file, played in the same way.
IMediaRef OpenLike(const IMediaRef& inOld, const UTF16String& inPath)
{
    const IMediaInfoRef file = OpenTimedFootage(inPath);
    Expect(bool(file), "footage in the file");
    const bool hasPictures = inOld->HasStreams(kMediaType_Video), hasSound = inOld->HasStreams(kMediaType_Audio);
    IMediaRef media;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(
                      file, inOld->GetImporterPrefs(), /*dependencies*/ {}, kVideoRate, /*ignore video*/ !hasPictures,
                      /*ignore audio*/ !hasSound, inOld->GetSingleAudioChannel(), inOld->GetStreamNumber(), media),
                  "a media");
    for (const Guid& type : {kMediaType_Video, kMediaType_Audio}) {
        Expect(media->HasStreams(type) == inOld->HasStreams(type), "a file with the same streams");
        const Deprecated::IMediaStreamRef old = inOld->GetStream(type), now = media->GetStream(type);
        if (old && old->IsFrameRateOverridden()) // the user has set it
            ExecuteActionWithoutUndoOrNotification(
                now->CreateOverrideFrameRateAction(true, old->GetOverriddenFrameRate()));
    }
    return media;
}

} // namespace

void LinkAgain(const Document& inDocument)
{
    const IExecutorRef history(inDocument.GetProject());
    for (const IMediaRef& media : ListMedia(inDocument.GetProject())) {
        const IMediaInfoRef file = media->IsOffline() ? OpenTimedFootage(media->GetFilePath()) : nullptr;
        if (!file || GetVersion(file) != GetVersion(media)) continue; // another file lies there now
        const IActionRef link = media->CreateSetMediaInfoAction(file, kVideoRate);
        ExpectSuccess(history->ExecuteActionWithoutUndo(link, /*send messages*/ true, /*to parents only*/ false),
                      "the footage");
    }
    Engine::DeliverMessages();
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

void TakeNewVersion(Document& ioDocument, const IMasterClipRef& inFootage,
                    const std::map<UTF16String, UTF16String>& inNewPaths)
{
    ClipSourceMap sources;
    std::map<IMediaRef, IMediaRef> newMedia; // the pictures and the sound of one file are one media
    TickTime offset, length;
    for (const IClipRef& clip : GetClips(inFootage)) {
        const IMediaRef old = GetMedia(clip);
        Expect(inNewPaths.contains(old->GetFilePath()), "a new file for each old one");
        IMediaRef& media = newMedia[old];
        if (!media) media = OpenLike(old, inNewPaths.at(old->GetFilePath()));
        const TickTime later = (old->GetStart() - media->GetStart()) * GetStretch(media); // in the new file
        Expect(sources.empty() || later == offset, "files that begin together, as the old ones do");
        offset = later;
        length = std::max(length, media->GetDuration());
        sources[clip] = media;
    }

    TickTime start, end; // of the piece of the file that a subclip stands for
    const bool isSubclip = inFootage->GetBoundaries(start, end);
    inFootage->RelinkClipSources(sources, start + offset, length, /*keep video*/ true, /*keep audio*/ true);
    ioDocument.GetProject()->SetDirty();
    Engine::DeliverMessages();
    if (!isSubclip) return;

    // It stands for the whole file now. This has to be a step of undo, or an undo of older edits moves the keyframes.
    const auto inFile = [&](const TickTime& time) { return std::clamp(time + offset, 0_s, length); };
    ioDocument.Do(inFootage->CreateSetBoundariesAction(inFile(start), inFile(end)));
}
