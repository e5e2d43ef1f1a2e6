#include <tuple>

#include "BE/Backend.h"
#include "BE/Core/BackendLock.h"
#include "BE/Media/Relinking.h"
#include "Core/Steps.h"
#include "Media/Media.h"
#include "Media/RelinkQueue.h"
#include "ORX/Files.h"

// A relink thread never touches a media's fields:
//
//     loading thread         relink thread             user-interface thread
//     notes the question  -> takes it, asks the host -> takes the answer in, reports, tells the listeners
namespace BE {

using namespace Deprecated;

struct Media::Question {
    // The provider may change these five.
    Guid implementationID;
    UTF16String filePath, title;
    MF::BinaryData importerPrefs;
    PluginDependencyMap dependencies;

    bool isNumberedStills = false;
    FrameRate videoRate = {};
    kelmediatypes::PixelAspectRatio pixelAspectRatio = {};
    ORX::ParamRect frameRect = {};
    FrameRate audioRate = kelmediatypes::kFrameRate_Audio48000;

    auto TieCorrectable() const { return std::tie(implementationID, filePath, title, importerPrefs, dependencies); }
};

struct Media::Answer {
    Question corrected;
    ORX::Result result = kResult_MediaUnreadable;
    IMediaInfoRef info = {};
};

namespace {

ORX::UInt32 ToOfflineReason(ORX::Result inFailure, ORX::UInt32 inOldReason)
{
    switch (inFailure) {
    case kResult_MediaNoImporter: return kMediaOffline_NoImporter;
    case kResult_MediaFileNotFound:
    case kResult_MediaPathNotFound: return kMediaOffline_FileNotFound;
    case kResult_MediaRefused: return kMediaOffline_Refused;
    case kResult_MediaLeftAlone: return inOldReason;
    default: return kMediaOffline_Unreadable;
    }
}

// The path of generated media is a mere name.
bool HasPathSeparator(const kelcore::UTF16String& inPath) { return inPath.find_first_of(u"\\/") != inPath.npos; }

} // namespace

Media::Question Media::MakeQuestion() const
{
    Question question{mFile.implementationID, mFile.path, mFile.title, GetImporterPrefs(), CopyDependencies()};
    if (mVideoStream) {
        question.isNumberedStills = mVideoStream->IsNumberedStills();
        question.videoRate = mVideoStream->GetFrameRate();
        question.pixelAspectRatio = mVideoStream->GetPixelAspectRatio();
        question.frameRect = mVideoStream->GetFrameRect();
    }
    if (mAudioStream) question.audioRate = mAudioStream->GetFrameRate();
    return question;
}

// A provider that throws cannot read the file.
Media::Answer Media::Ask(const IMediaInfoProviderRef& inProvider, const Question& inQuestion)
{
    Answer answer{inQuestion};
    Question& q = answer.corrected;
    TryStep([&] {
        answer.result = inProvider->GetMediaInfo(q.implementationID, q.filePath, q.title, q.importerPrefs,
                                                 q.dependencies, q.isNumberedStills, q.videoRate, q.pixelAspectRatio,
                                                 q.frameRect, q.audioRate, answer.info);
    });
    return answer;
}

IMediaInfoRef Media::OpenOtherFile(const IMediaInfoProviderRef& inProvider, const UTF16String& inPath,
                                   const MF::BinaryData& inImporterPrefs) const
{
    Question question = MakeQuestion();
    question.filePath = inPath;
    question.importerPrefs = inImporterPrefs;
    question.isNumberedStills = false;
    const Answer answer = Ask(inProvider, question);
    return ORX::ResultSucceeded(answer.result) ? answer.info : nullptr;
}

// The renders of its pictures are found by the key, which the file gets back from the cache when it is linked or
// imported again.
void Media::KeepKeyWhileAway() const
{
    UTF16String key = mFile.key;
    if (!mFile.path.empty() && !key.empty()) GetBackend()->GetFileCache()->RegisterFile(mFile.path, key, key);
}

void Media::TakeAnswer(const Answer& inAnswer)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (inAnswer.result < 0) {
        mFile.offlineReason = ToOfflineReason(inAnswer.result, mFile.offlineReason);
        KeepKeyWhileAway();
        return EndRelink();
    }

    Exchange(mImporterPrefs, inAnswer.corrected.importerPrefs);
    SetDependencies(inAnswer.corrected.dependencies, false);
    ChangeOrGoOffline([&] {
        if (!TakeInfo(inAnswer.info)) return KeepKeyWhileAway();
        if (mConformsAfterRelink && PlaysAudio()) mAudioStream->StartConform();
    });
}

void Media::RelinkAfterLoad(const IProjectLoadSupportRef& inLoadSupport)
{
    if (mFile.path.empty()) {
        mFile.offlineReason = kMediaOffline_FileNotFound;
        return;
    }
    const bool isFile = HasPathSeparator(mFile.path);
    if (isFile && !ORX::PathUtils::ExistsOnDisk(mFile.path))
        if (const IProjectLoadStatusRef status = inLoadSupport->GetProjectLoadStatus()) status->AddMissingMedia(this);

    const bool isOpened = inLoadSupport->GetLoadMode() == kLoadMode_KeepIDs;
    mConformsAfterRelink |= isOpened;
    BeginRelink();
    if (isFile && isOpened && !mIsLoadedAsPreview && CanRelinkInBackground()) {
        mOwedStatus = CountRequestedRelink();
        QueueMediaInfoRelink(GetWeakReference(), RelinkLevel::kNormal);
    } else {
        RelinkNow(false);
    }
}

void Media::BeginRelink()
{
    Exchange(mQuestion, std::make_shared<Question>(MakeQuestion()));
    mIsRelinkPending = true;
}

void Media::EndRelink()
{
    mIsRelinkPending = false;
    Exchange(mQuestion, nullptr);
}

MediaState Media::GetMediaState(bool inRequest)
{
    if (!mIsRelinkPending) return IsOffline() ? kMediaState_Offline : kMediaState_Online;
    if (inRequest) RequestRelink(false);
    return kMediaState_Pending;
}

void Media::RequestRelink(bool inIsUrgent)
{
    if (Locked(mQuestion))
        QueueMediaInfoRelink(GetWeakReference(), inIsUrgent ? RelinkLevel::kUrgent : RelinkLevel::kPriority);
}

bool Media::RelinkNow(bool inNotify)
{
    if (!mIsRelinkPending) return false;
    if (const IMediaInfoProviderRef provider = GetMediaInfoProvider()) {
        TakeAnswer(Ask(provider, MakeQuestion()));
        ReportRelinkStatus();
    } else {
        EndRelink();
    }
    if (inNotify) ORX::AsyncCallFromMainThread([media = MediaRef(this)] { media->NotifyOnline(); });
    return true;
}

// The reference goes along to the user-interface thread, so that no media ends on a relink thread.
void Media::RelinkOnWorker(MediaRef inMedia)
{
    const std::shared_ptr<const Question> question = inMedia->Exchange(inMedia->mQuestion, nullptr);
    std::shared_ptr<Answer> answer;
    if (const IMediaInfoProviderRef provider = GetMediaInfoProvider(); provider && question)
        answer = std::make_shared<Answer>(Ask(provider, *question));
    ORX::AsyncCallFromMainThread([media = std::move(inMedia), question, answer = std::move(answer)] {
        media->FinishRelink(question.get(), answer.get());
    });
}

// Without a question another thread has taken it or the relink is over; without an answer there is no provider.
void Media::FinishRelink(const Question* inQuestion, const Answer* inAnswer)
{
    std::unique_lock lock(GetBackendLock());
    if (!mIsRelinkPending) {
        lock.unlock();
        return ReportRelinkStatus();
    }
    if (!inQuestion) return;
    if (inQuestion->TieCorrectable() != MakeQuestion().TieCorrectable()) { // the answer would take an edit back
        BeginRelink();
        return RequestRelink(false);
    }

    inAnswer ? TakeAnswer(*inAnswer) : EndRelink();
    lock.unlock();
    NotifyOnline(); // before the host, which may throw
    if (inAnswer) ReportRelinkStatus();
}

void Media::ReportRelinkStatus()
{
    if (const ORX::UInt32 round = mOwedStatus.exchange(0)) ReportCompletedRelink(GetFilePath(), round);
}

} // namespace BE
