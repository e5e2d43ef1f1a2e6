/*
 * Writes known samples through the WAVE writer and has sox, a separate program that must be
 * installed, read them back. Both the writing and the checking take their samples from SampleAt by
 * a frame's place in the whole sound, so a lost, doubled or misplaced frame shows. The tests vary
 * the sizes of writes, leave files unclosed, fill the disk, reach the size limit and let the
 * writer choose the folder. Each test has a temporary folder of its own.
 */
#include "Audio/AudioFileWriter.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>
#include <cstring>
#include <sstream>

#include "AR/AudioBuffer.h"
#include "BE/Backend.h"
#include "Support/TemporaryFolder.h"
#include "kelcore/Debug.h"

namespace {

using namespace BE;
using AudioFileFactory::CreateAudioFileWriter;
using kelmediatypes::kFrameRate_Audio48000;
using ORX::UInt32;

// Repeats neither with the ring nor with a block, and has so few digits that sox does not round it.
float SampleAt(std::size_t inFrame, UInt32 inChannel) { return float((inFrame + inChannel * 1000) % 30011) / 32768; }

// inFirst is the place in the whole sound, so a caller that writes in parts must pass on the sum
// of the frames before.
bool WriteFrames(IAudioFileWriter& ioWriter, UInt32 inChannels, std::size_t inFirst, UInt32 inCount)
{
    AR::AudioBuffer buffer;
    buffer.Init(inChannels, inCount);
    for (UInt32 channel = 0; channel < inChannels; ++channel) {
        float* const samples = buffer.GetChannel(channel);
        for (UInt32 frame = 0; frame < inCount; ++frame) samples[frame] = SampleAt(inFirst + frame, channel);
    }
    return ioWriter.Write(buffer);
}

struct WaveFiles : testing::Test {
    std::string AskSox(const std::string& inArguments) const
    {
        // Runs inside the folder, so the arguments can name take.wav without a path.
        const std::string command =
            "cd '" + ORX::NativePath(mFolder.GetPath()) + "' && sox " + inArguments + " >answer 2>warnings";
        EXPECT_EQ(std::system(command.c_str()), 0) << ReadWholeFile(mFolder / u"warnings");
        return ReadWholeFile(mFolder / u"answer");
    }

    // Another program finds exactly the first frames of the sound.
    void ExpectSound(UInt32 inChannels, std::size_t inFrames) const
    {
        const std::string file = ReadWholeFile(mPath);
        // The header takes 68 bytes for 6 channels and 46 otherwise: 100 stereo frames make 46 +
        // 100 * 2 * 4 = 846. A mismatch returns here, before bytes are read from a file that may
        // be too short.
        ASSERT_EQ(file.size(), (inChannels == 6 ? 68 : 46) + inFrames * inChannels * sizeof(float));
        UInt32 size = 0;
        std::memcpy(&size, file.data() + 4, sizeof size);
        // The size in the header leaves out the first 8 bytes, so a file of 846 bytes says 838.
        EXPECT_EQ(size, file.size() - 8);
        EXPECT_EQ(AskSox("--i -c take.wav") + AskSox("--i -r take.wav") + AskSox("--i -s take.wav"),
                  std::to_string(inChannels) + "\n48000\n" + std::to_string(inFrames) + '\n');

        std::vector<float> expected(inFrames * inChannels);
        // The file interleaves the channels: in stereo, i = 5 is frame 2 of channel 1, thus 1002 /
        // 32768.
        for (std::size_t i = 0; i < expected.size(); ++i)
            expected[i] = SampleAt(i / inChannels, UInt32(i % inChannels));
        EXPECT_TRUE(AskSox("take.wav -t f32 -") ==
                    std::string_view(reinterpret_cast<const char*>(expected.data()), expected.size() * sizeof(float)));
    }

    // Must stay before mPath, which is built from it.
    const TemporaryFolder mFolder;
    const kelcore::UTF16String mPath = mFolder / u"take.wav";
};

TEST_F(WaveFiles, OpenInOtherPrograms)
{
    // The second number is what Close returns, the file's length less 8: 38 + 100 * 2 * 4 = 838
    // for stereo, 60 + 2400 = 2460 for 6 channels.
    for (const auto& [channels, size] : {std::pair{1u, 438u}, {2, 838}, {6, 2460}, {16, 6438}}) {
        const IAudioFileWriterRef writer = CreateAudioFileWriter(mPath, channels, kFrameRate_Audio48000);
        EXPECT_TRUE(WriteFrames(*writer, channels, 0, 100));
        EXPECT_EQ(writer->Close(), size);
        EXPECT_EQ(writer->GetStatus(), ORX::kResult_Success);
        ExpectSound(channels, 100);
        // After Close the status can still be read, but a write or another Close throws.
        EXPECT_THROW(WriteFrames(*writer, channels, 0, 1), ORX::NullInterfaceException);
        EXPECT_THROW(writer->Close(), ORX::NullInterfaceException);
    }
}

TEST_F(WaveFiles, KeepTheOrderOfWritesOfAnySizeAndCloseWhenReleased)
{
    IAudioFileWriterRef writer = CreateAudioFileWriter(mPath, 2, kFrameRate_Audio48000);
    std::size_t frames = 0;
    for (const UInt32 count : {1, 0, 65'535, 1, 458'000, 1000, 1'000'000, 3}) {
        EXPECT_TRUE(WriteFrames(*writer, 2, frames, count));
        frames += count;
    }
    // Letting go of the last reference must store whatever still waits and finish the file, here
    // with 1,524,540 frames.
    writer = nullptr;
    ExpectSound(2, frames);
}

TEST_F(WaveFiles, PlayUpToWhereTheirWriterCrashed)
{
    WaveFile file(WaveFile::kLargestSize);
    file.Create(mPath, 1, kFrameRate_Audio48000);
    std::vector<float> samples;
    // Nothing closes the file between the passes, so the header has to be right after each Append.
    // The second pass appends only the 150 new samples.
    for (const std::size_t frames : {100, 250}) {
        const std::size_t first = samples.size();
        while (samples.size() < frames) samples.push_back(SampleAt(samples.size(), 0));
        EXPECT_EQ(file.Append(std::span(samples).subspan(first)), ORX::kResult_Success);
        ExpectSound(1, frames);
    }
}

TEST_F(WaveFiles, KeepTheirWholeFramesOnAFullDisk)
{
    // The disk fills while the producer waits for room, and while the rest is stored.
    for (const auto& [kept, frames] : {std::pair{70'000u, 1'000'000u}, {100, 200}}) {
        const IAudioFileWriterRef writer = CreateAudioFileWriter(mPath, 2, kFrameRate_Audio48000);
        rlimit unlimited;
        getrlimit(RLIMIT_FSIZE, &unlimited);
        // Room for the header, the kept frames of 8 bytes and 5 bytes of one more: 46 + 800 + 5 =
        // 851 for 100 frames, of which 846 may remain. Only the soft limit drops, so it can be
        // raised again.
        const rlimit limited{46 + kept * 8 + 5, unlimited.rlim_max};
        // Unless ignored, this signal would end the process instead of letting the write fail.
        const auto handler = std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limited);
        const bool isWritten = WriteFrames(*writer, 2, 0, frames);
        const UInt32 size = writer->Close();
        // Child processes inherit the limit and the ignored signal, so both are put back before
        // ExpectSound starts sox.
        setrlimit(RLIMIT_FSIZE, &unlimited);
        std::signal(SIGXFSZ, handler);

        // The 200 frames are accepted before the disk fails, so only the status after Close tells
        // of the loss.
        EXPECT_EQ(isWritten, frames == 200);
        EXPECT_EQ(size, 38 + kept * 8);
        EXPECT_LT(writer->GetStatus(), 0);
        ExpectSound(2, kept);
    }
}

TEST_F(WaveFiles, EndAtTheLargestSizeThatTheirHeaderCanTell)
{
    kelcore::debug::SetTraceLevel("AudioFileWriter", 1);
    for (const auto& [kept, frames] : {std::pair{70'000u, 1'000'000u}, {100, 101}, {100, 100}}) {
        std::ostringstream trace;
        kelcore::debug::SetTraceOutput(&trace);
        // The 7 spare bytes hold no further frame of 8. With 100 frames kept, a write of 100
        // leaves no trace, while one of 101 loses its last frame and is reported once.
        const auto writer = ORX::NewInstance<AudioFileWriter>(38 + kept * 8 + 7);
        writer->Open(mPath, 2, kFrameRate_Audio48000);
        WriteFrames(*writer, 2, 0, frames);
        EXPECT_EQ(writer->Close(), 38 + kept * 8);
        // The stream ends with this pass, so the trace must let go of it first.
        kelcore::debug::SetTraceOutput(nullptr);

        EXPECT_EQ(ORX::ResultSucceeded(writer->GetStatus()), kept == frames);
        EXPECT_THAT(
            trace.str(),
            testing::MatchesRegex(
                kept == frames ? "^$" : "<[0-9]+> <AudioFileWriter> <1> File exceeds maximum length of ULONG_MAX\r\n"));
        ExpectSound(2, kept);
    }
    kelcore::debug::SetTraceLevel("AudioFileWriter", 0);
}

TEST_F(WaveFiles, GoToTheCaptureFolderAndVanishWithoutSound)
{
    EXPECT_FALSE(CreateAudioFileWriter(mFolder / u"missing/take.wav", 2, kFrameRate_Audio48000));

    const IBackendRef backend = GetBackend();
    backend->GetPreferences()->SetProjectPath(mFolder / u"Film.ktproj");
    // With an empty path the writer picks the place when it is created, so clearing the project
    // path afterwards does not move the file.
    const IAudioFileWriterRef writer = CreateAudioFileWriter({}, 1, kFrameRate_Audio48000);
    backend->GetPreferences()->ClearProjectPath();
    EXPECT_THAT(ORX::Directory(mFolder.GetPath()).GetContainedFilePaths(u".wav"),
                testing::ElementsAre(writer->GetPath()));
    EXPECT_EQ(writer->Close(), 0u);
    EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(writer->GetPath()));
}

TEST_F(WaveFiles, OfAProjectThatWasNeverSavedOutliveACleanedCache)
{
    const std::string cache = ORX::NativePath(mFolder / u"Cache");
    setenv("XDG_CACHE_HOME", cache.c_str(), 1);
    setenv("XDG_DATA_HOME", ORX::NativePath(mFolder / u"Data").c_str(), 1);
    const IAudioFileWriterRef writer = CreateAudioFileWriter({}, 1, kFrameRate_Audio48000);
    // Needed because a file without sound would vanish at Close, whatever became of the cache.
    EXPECT_TRUE(WriteFrames(*writer, 1, 0, 100));
    writer->Close();
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(writer->GetPath()));
    std::filesystem::remove_all(cache);
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(writer->GetPath()));
}

} // namespace
