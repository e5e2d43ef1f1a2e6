/*
 * Keeps rendered previews as WAVE files and serves their sound from memory. The factory makes a
 * source with a fresh path, or opens an existing file. Render writes the file and reads it back,
 * and Adopt then fills the shared samples and marks the source complete; until then Read fails.
 */
#include "Support/TestPreviews.h"

#include "Support/TemporaryFolder.h"

namespace BE::Test {

using kelcore::UTF16String;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace {

// Captures the pointer, not the samples, so the sound made at construction also plays what Adopt
// stores later. A channel that is not there yet is silent. The frame is not checked here: the base
// class answers silence outside the duration before it calls this.
Sound Play(const std::shared_ptr<Samples>& inSamples)
{
    return [=](ORX::SInt64 frame, ORX::UInt32 channel) {
        return channel < inSamples->size() ? (*inSamples)[channel][frame] : 0.0f;
    };
}

} // namespace

TestPreviewSource::TestPreviewSource(const Job& inJob, const std::shared_ptr<Samples>& inSamples)
    : AudioSourceBase({inJob.rate, inJob.renderable->GetChannelType(), Play(inSamples)}, inJob.length), job(inJob),
      mSamples(inSamples)
{}

ORX::Result TestPreviewSource::Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer)
{
    return mIsComplete ? AudioSourceBase::Read(inFirstFrame, outBuffer) : ORX::kResult_Failure;
}

void TestPreviewSource::Render(const IRenderProgressRef& inProgress, const ORX::ImmutableString&)
{
    // Adopt clears the renderable, so a finished source neither renders again nor raises
    // renderCount.
    if (!job.renderable) return;
    ++renderCount;
    if (RenderToWave(job.renderable, job.start, job.length, job.rate, job.path, inProgress) >= 0)
        Adopt(ReadWave(job.path).samples);
    else
        ORX::File::Delete(job.path);
}

TestPreviewSourceRef TestPreviewSource::Open(Job inJob)
{
    Wave wave = ReadWave(inJob.path);
    // An unreadable file yields no channels and fails this comparison, as does a file with another
    // channel count.
    if (wave.samples.size() != AR::ChannelCountOf(inJob.renderable->GetChannelType())) return {};
    inJob.rate = wave.rate;
    // The file decides the length: 48000 samples per channel at 48 kHz make one second.
    inJob.length = TickTime(std::ssize(wave.samples[0]), wave.rate);
    const TestPreviewSourceRef source = new TestPreviewSource(inJob);
    source->Adopt(std::move(wave.samples));
    return source;
}

void TestPreviewSource::Adopt(Samples inSamples)
{
    *mSamples = std::move(inSamples);
    job.renderable = nullptr;
    // Set last, so that a Read on another thread that sees the flag also finds the samples in
    // place.
    mIsComplete = true;
}

ORX::UInt64 TestPreviewSource::GetFileSize()
{
    ORX::UInt64 size = 0;
    ORX::File::SizeOnDisk(job.path, size);
    return size;
}

ORX::Result TestPreviewSource::CopyTo(const UTF16String&, const UTF16String& inNewPath)
{
    namespace fs = std::filesystem;
    std::error_code error;
    fs::copy_file(ORX::NativePath(job.path), ORX::NativePath(inNewPath), fs::copy_options::overwrite_existing, error);
    return error ? ORX::kResult_Failure : 0;
}

ORX::Result TestPreviewSource::DeleteFile(const UTF16String&)
{
    mIsComplete = false;
    return ORX::File::Delete(job.path);
}

TestSourceFactory::TestSourceFactory() : mFolder(std::make_unique<TemporaryFolder>()) {}
// Defined here because the header only declares TemporaryFolder, and deleting it needs the whole
// type.
TestSourceFactory::~TestSourceFactory() = default;

void TestSourceFactory::CreatePreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                            const TickTime& inLength, const TickTime& inStart, const FrameRate& inRate,
                                            const UTF16String& inIdentity)
{
    // The exchange empties the member before the call, so a callback that creates another source
    // does not run itself again.
    if (whileCreating) std::exchange(whileCreating, nullptr)(); // only read otherwise: players ask, too
    const UTF16String path = *mFolder / (u"Preview" + kelcore::utility::NumberToString(++createdCount) + u".wav");
    // Adds a frame less one tick before aligning, so a started frame counts as a whole one. With
    // 100 ticks to a frame, 250 becomes 349 and then 300, while 200 becomes 299 and then 200
    // again.
    const TickTime wholeFrames = (inLength + TickTime(1, inRate) - TickTime::TicksToTime(1)).AlignToFrame(inRate);
    outSource = new TestPreviewSource({inRenderable, wholeFrames, inStart, inRate, inIdentity, path});
}

void TestSourceFactory::OpenPreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                          const TickTime& inLength, const FrameRate& inRate,
                                          const UTF16String& inIdentity, const UTF16String& inPath)
{
    outSource = TestPreviewSource::Open({inRenderable, inLength, {}, inRate, inIdentity, inPath});
    if (outSource) ++openedCount;
}

std::vector<UTF16String> TestSourceFactory::GetFiles() const
{
    return ORX::Directory(mFolder->GetPath()).GetContainedFilePaths();
}

} // namespace BE::Test
