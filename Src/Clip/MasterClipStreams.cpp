#include <algorithm>

#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Content/Content.h"
#include "Core/AnsweredEdit.h"
#include "Core/StorageResults.h"
#include "Media/Media.h"

namespace BE {

// Another stream of the file that a clip plays, and the same piece of it.
static IClipRef CreateClipForStream(AudioClip& ioClip, const Deprecated::IMediaRef& inMedia, ORX::UInt64 inStreamNumber)
{
    Deprecated::IMediaRef media;
    Media::CreateCopy(*MediaRef(inMedia), media, inStreamNumber);
    const IContentRef content = CreateAudioContent(media);
    kelmediatypes::TickTime start, end;
    if (ioClip.GetContent()->GetBoundaries(start, end)) ContentRef(content)->ApplyBoundaries(start, end, false);
    const AudioClipRef clip = ioClip.CloneFor(content);
    clip->SetFrameRate(GetAudioStream(media)->GetFrameRate());
    return clip;
}

// Whether footage plays the streams of a file from the first on. That of a cut may play chosen ones.
static bool HasFirstStreams(const std::vector<IClipRef>& inSound, const kelcore::UTF16String& inFilePath)
{
    ORX::UInt64 next = 0;
    return std::ranges::all_of(inSound, [&](const IClipRef& each) {
        const Deprecated::IMediaRef media = GetMediaOf(each->GetContent());
        return !media || media->GetFilePath() != inFilePath || media->GetStreamNumber() == next++;
    });
}

struct MasterClip::AddClipAction {
    MasterClipRef mMasterClip;
    IClipRef mClip;

    void Do() const { mMasterClip->AddClip(mClip); }
    void Undo() const { mMasterClip->RemoveClip(mClip); }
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

    std::vector<IClipRef> missing;
    TryToAsk([&] {
        const ORX::UInt32 streamCount = info->HasStream(kMediaType_Audio);
        if (streamCount > 1000) return;
        for (ORX::UInt32 stream = GetClipCount(kMediaType_Audio); stream < streamCount; ++stream)
            missing.push_back(CreateClipForStream(*first, media, stream));
    });
    for (const IClipRef& clip : missing) AnswerEdit(AddClipAction{this, clip});
    return !missing.empty();
}

} // namespace BE
