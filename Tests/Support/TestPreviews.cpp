#include "Support/TestPreviews.h"

#include <cstring>

#include "BE/Backend.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {

using kelcore::UTF16String;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace {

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

// The file holds the bare samples, one channel after the other.
void TestPreviewSource::Render(const IRenderProgressRef& inProgress, const ORX::ImmutableString&)
{
    if (!job.renderable) return;
    ++renderCount;
    *mSamples = Listen(job.renderable, job.start, job.length.ToFrame64(job.rate), inProgress);
    if (mSamples->empty()) return;

    std::string bytes;
    for (const std::vector<float>& channel : *mSamples)
        bytes.append(reinterpret_cast<const char*>(channel.data()), channel.size() * sizeof(float));
    WriteWholeFile(job.path, bytes);
    job.renderable = nullptr;
    mIsComplete = true;
}

bool TestPreviewSource::Open()
{
    const std::string bytes = ReadWholeFile(job.path);
    const std::size_t frames = job.length.ToFrame64(job.rate), channels = AR::ChannelCountOf(GetChannelType());
    if (bytes.empty() || bytes.size() != channels * frames * sizeof(float)) return false;

    mSamples->assign(channels, std::vector<float>(frames));
    for (std::size_t i = 0; i < channels; ++i)
        std::memcpy((*mSamples)[i].data(), &bytes[i * frames * sizeof(float)], frames * sizeof(float));
    job.renderable = nullptr;
    return mIsComplete = true;
}

void TestPreviewSource::PrepareForSave(const ORX::ConstString& inName, ORX::UInt32 inSaveTag)
{
    GetBackend()->GetFileCache()->TagFile(inName, job.path, inSaveTag);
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
TestSourceFactory::~TestSourceFactory() = default;

void TestSourceFactory::CreatePreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                            const TickTime& inLength, const TickTime& inStart, const FrameRate& inRate,
                                            const UTF16String& inIdentity)
{
    const UTF16String path = *mFolder / (u"Preview" + kelcore::utility::NumberToString(++createdCount) + u".pcm");
    outSource = new TestPreviewSource({inRenderable, inLength, inStart, inRate, inIdentity, path});
}

void TestSourceFactory::OpenPreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                          const TickTime& inLength, const FrameRate& inRate,
                                          const UTF16String& inIdentity, const UTF16String& inPath)
{
    const TestPreviewSourceRef source = new TestPreviewSource({inRenderable, inLength, {}, inRate, inIdentity, inPath});
    outSource = source->Open() ? source : nullptr;
    if (outSource) ++openedCount;
}

std::vector<UTF16String> TestSourceFactory::GetFiles() const
{
    return ORX::Directory(mFolder->GetPath()).GetContainedFilePaths();
}

} // namespace BE::Test
