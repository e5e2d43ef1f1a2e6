#include <algorithm>

#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Core/AnsweredEdit.h"
#include "Core/StorageResults.h"
#include "Media/Media.h"

namespace BE {

// Another stream of the file that a clip plays.
static IClipRef CreateClipForStream(AudioClip& ioClip, const Deprecated::IMediaRef& inMedia, ORX::UInt64 inStreamNumber)
{
    Deprecated::IMediaRef media;
    Media::CreateCopy(*MediaRef(inMedia), media, inStreamNumber);
    const IContentRef content = CreateAudioContent(media);
    const AudioClipRef clip = ioClip.CloneFor(content);
    clip->SetFrameRate(GetAudioStream(media)->GetFrameRate());
    return clip;
}

// Whether footage plays the streams of this file alone, from the first on. That of a cut may play chosen ones, and that
// of a camera may have the sound of a recorder.
static bool HasFirstStreams(const std::vector<IClipRef>& inSound, const kelcore::UTF16String& inFilePath)
{
    ORX::UInt64 next = 0;
    return std::ranges::all_of(inSound, [&](const IClipRef& each) {
        const Deprecated::IMediaRef media = GetMediaOf(each->GetContent());
        return !media || (media->GetFilePath() == inFilePath && media->GetStreamNumber() == next++);
    });
}

// The clips behind the first ones trade places: what the file has told since then outlives an undo and a redo.
struct MasterClip::ExchangeStreamsAction {
    MasterClipRef mMasterClip;
    std::size_t mFirstCount;
    std::vector<IClipRef> mOtherClips;

    void Do()
    {
        std::vector<IClipRef> clips = mMasterClip->GetClips(kMediaType_Audio);
        clips.erase(clips.begin(), clips.begin() + std::min(mFirstCount, clips.size()));
        for (const IClipRef& clip : clips) mMasterClip->RemoveClip(clip);
        for (const IClipRef& clip : mOtherClips) mMasterClip->AddClip(clip);
        mOtherClips = std::move(clips);
    }
    void Undo() { Do(); }
};

// The file may have more streams of sound than the media that it was imported by. A count beyond all files is the
// failure of an importer.
bool MasterClip::AddMissingStreams(const IClipRef& inChanged)
{
    const AudioClipRef first(GetClip(kMediaType_Audio, 0));
    const Deprecated::IMediaRef media = GetMediaOf(first->GetContent());
    if (!media || (media->GetMediaState(true) == kMediaState_Pending && inChanged != first)) return false;
    const Deprecated::IMediaInfoRef info = media->GetMediaInfo();
    if (!info || !HasFirstStreams(GetClips(kMediaType_Audio), media->GetFilePath())) return false;

    const ORX::UInt32 clipCount = GetClipCount(kMediaType_Audio);
    std::vector<IClipRef> missing;
    TryToAsk([&] {
        const ORX::UInt32 streamCount = info->HasStream(kMediaType_Audio);
        if (streamCount > 1000) return;
        for (ORX::UInt32 stream = clipCount; stream < streamCount; ++stream)
            missing.push_back(CreateClipForStream(*first, media, stream));
    });
    if (missing.empty()) return false;
    for (const IClipRef& clip : missing) AnswerEdit(JoinClipAction{clip, first});
    AnswerEdit(ExchangeStreamsAction{this, clipCount, missing});
    return true;
}

} // namespace BE
