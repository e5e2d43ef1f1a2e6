#pragma once
#include <memory>

#include "BE/FileCache/IFileOwner.h"
#include "BE/Host/AudioPreview.h"
#include "Support/HostFailure.h"
#include "Support/TestSound.h"

class TemporaryFolder;

// Sound that a host keeps in files of its own.
namespace BE::Test {

// Renders into a WAVE file, which it owns.
class TestPreviewSource final : public AudioSourceBase,
                                public IAudioPreviewSource,
                                public IFileOwner,
                                public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(TestPreviewSource, AudioSourceBase, IAudioPreviewSource, IFileOwner, ORX::IWeakReferenceCapable,
                        TestPreviewSource)
    ORX_INTERFACE_ID(TestPreviewSource, "6f1f0a52-7c55-4f0e-9d0c-1b7a3e8c5d02")

    struct Job {
        IAudioRenderableRef renderable; // until it is rendered
        kelmediatypes::TickTime length, start;
        kelmediatypes::FrameRate rate;
        kelcore::UTF16String identity, path;
    };
    explicit TestPreviewSource(const Job& inJob,
                               const std::shared_ptr<Samples>& inSamples = std::make_shared<Samples>());
    static ORX::InterfaceRef<TestPreviewSource> Open(Job inJob); // empty when the file is missing or cut short

    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override; // fails until it is complete

    bool IsComplete(bool) override { return ++sCompletionQueries, mIsComplete; }
    ORX::Result GetStatus() override { return 0; }
    kelmediatypes::TickTime GetConformedTime() override { return mIsComplete ? job.length : kelmediatypes::kTime_Zero; }
    void PrepareForSave(const ORX::ConstString&, ORX::UInt32) override { HostFailure::Strike(); }
    kelcore::UTF16String GetFilePath() override { return job.path; }
    void Render(const IRenderProgressRef& inProgress, const ORX::ImmutableString&) override;
    void Start(bool) override {}
    void Stop() override {}
    void NoteRenderContext(const ORX::ImmutableString&) override {}
    ORX::UInt64 GetFileSize() override;
    ORX::Result CopyTo(const kelcore::UTF16String&, const kelcore::UTF16String& inNewPath) override;
    void CompleteConform() override {}
    void RequestConform() override {}

    void ReleaseFile(const kelcore::UTF16String&) override {}
    ORX::Result RefreshFromFile(const kelcore::UTF16String&) override { return 0; }
    ORX::Result DeleteFile(const kelcore::UTF16String&) override;

    Job job;
    int renderCount = 0;
    static inline std::atomic<int> sCompletionQueries{0}; // of all of them

private:
    void Adopt(Samples inSamples);

    const std::shared_ptr<Samples> mSamples;
    std::atomic<bool> mIsComplete{false};
};
using TestPreviewSourceRef = ORX::InterfaceRef<TestPreviewSource>;

// Its files lie in a folder that goes away with it: keep one factory across a save and a load.
class TestSourceFactory final : public Deprecated::ISourceFactory {
    ORX_OBJECT(TestSourceFactory, Deprecated::ISourceFactory)
public:
    TestSourceFactory();
    ~TestSourceFactory() override;

    void CreatePreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                             const kelmediatypes::TickTime& inLength, const kelmediatypes::TickTime& inStart,
                             const kelmediatypes::FrameRate& inRate, const kelcore::UTF16String& inIdentity) override;
    void OpenPreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                           const kelmediatypes::TickTime& inLength, const kelmediatypes::FrameRate& inRate,
                           const kelcore::UTF16String& inIdentity, const kelcore::UTF16String& inPath) override;

    std::vector<kelcore::UTF16String> GetFiles() const; // those that are on the disk now
    std::atomic<int> createdCount{0}, openedCount{0};
    std::function<void()> whileCreating; // called once, as long as the next source is not there

private:
    const std::unique_ptr<const TemporaryFolder> mFolder;
};
using TestSourceFactoryRef = ORX::InterfaceRef<TestSourceFactory>;

} // namespace BE::Test
