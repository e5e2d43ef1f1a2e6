/*
 * Pins down how audio buffers share, guard and copy their samples. A sub-buffer is a window onto a
 * range of frames and a channel object onto one channel. Both write into the buffer they were
 * assigned from, and both keep its samples alive once the buffer is initialized anew.
 */
#include <gtest/gtest.h>

#include "AR/AudioBuffer.h"

namespace {

TEST(AudioBuffer, IsSilentOnlyWhileNothingCanSound)
{
    AR::AudioBuffer buffer;
    buffer.Init(2, 100);
    EXPECT_TRUE(buffer.IsSilent());

    AR::AudioSubBuffer window;
    window.Init(2);
    // Window frame 9 is buffer frame 90 + 9 = 99. Writing through the window must end the silence
    // of the whole buffer.
    window.Assign(buffer, 90);
    buffer.Zero();
    window.GetChannel(1)[9] = 0.5f;
    EXPECT_FALSE(buffer.IsSilent());
    EXPECT_EQ(std::as_const(buffer).GetChannel(1)[99], 0.5f);

    buffer.GetChannel(0)[0] = 0.25f;
    // Clears frames 90 to 99 only, so the sample at frame 0 keeps the buffer from being silent.
    window.Zero();
    EXPECT_FALSE(buffer.IsSilent());
    EXPECT_EQ(buffer.GetChannel(0)[0], 0.25f);
    EXPECT_EQ(buffer.GetChannel(1)[99], 0.0f);

    buffer.Zero();
    EXPECT_TRUE(buffer.IsSilent());
    EXPECT_EQ(std::as_const(buffer).GetChannel(0)[0], 0.0f);
}

TEST(AudioBuffer, WindowsKeepTheSamplesOfAReplacedBuffer)
{
    AR::AudioBufferChannel channel;
    AR::AudioSubBuffer window;
    window.Init(1);
    {
        AR::AudioBuffer buffer;
        buffer.Init(2, 10);
        buffer.GetChannel(0)[4] = 1.0f;
        buffer.GetChannel(1)[5] = 2.0f;
        window.Assign(buffer, 4);
        channel.Assign(buffer, 1);
        // Gives the buffer new, zeroed samples, while the window and the channel still hold the
        // old ones.
        buffer.Init(2, 10);
        EXPECT_EQ(buffer.GetChannel(1)[5], 0.0f);
    }
    EXPECT_EQ(window.GetChannel(0)[0], 1.0f);
    EXPECT_EQ(channel.GetSamples()[5], 2.0f);
}

TEST(AudioBuffer, IsNeverLeftThroughAnIndexOrACount)
{
    AR::AudioBuffer buffer;
    EXPECT_EQ(buffer.GetChannel(0), nullptr);
    buffer.Init(2, 10);
    // An index that is too high gives the last channel.
    EXPECT_EQ(buffer.GetChannel(7), buffer.GetChannel(1));
    buffer.SetFrameCount(11);
    EXPECT_EQ(buffer.GetFrameCount(), 10u);

    AR::AudioSubBuffer window;
    window.Init(6);
    window.Assign(buffer, 4);
    EXPECT_EQ(window.GetChannelCount(), 2u);
    EXPECT_EQ(window.GetFrameCount(), 6u);
    window.ShiftOffset(2);
    EXPECT_EQ(window.GetChannel(0), buffer.GetChannel(0) + 6);
    EXPECT_EQ(window.GetFrameCount(), 4u);
    // Shifting by five with four frames left ends at zero and does not wrap around.
    window.ShiftOffset(5);
    EXPECT_EQ(window.GetFrameCount(), 0u);
    window.Assign(buffer, 11);
    EXPECT_EQ(window.GetFrameCount(), 0u);
}

TEST(AudioBuffer, CopiesBetweenChannelsWhatBothHave)
{
    AR::AudioBuffer source, target;
    source.Init(2, 10);
    target.Init(1, 6);
    for (int frame = 0; frame < 10; ++frame) source.GetChannel(1)[frame] = float(frame + 1);

    AR::AudioBufferChannel from, to;
    from.Assign(source, 1);
    to.Assign(target, 0);
    // Source frames 7 to 9, with the values 8, 9 and 10, land in target frames 1 to 3.
    to.CopyFrom(from, 7, 1, 100); // the source ends first
    to.CopyFrom(from, 0, 5, 100); // the target ends first
    to.CopyFrom(from, 20, 0, 100);
    to.CopyFrom(from, 0, 20, 100);
    const std::vector<float> copied(to.GetSamples(), to.GetSamples() + 6);
    EXPECT_EQ(copied, (std::vector<float>{0, 8, 9, 10, 0, 1}));
    EXPECT_FALSE(target.IsSilent());
}

} // namespace
