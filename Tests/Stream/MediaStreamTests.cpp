#include "BE/Core/ClassIDs.h"
#include "BE/Media/MediaMessages.h"
#include "BE/Stream/ISettableSourceProperties.h"
#include "Backend/Registration.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/TestImporter.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using ImporterHost::IAudioMediaSourcePropertiesRef;
using ImporterHost::IMediaSourcePropertiesRef;

struct MediaStreams : DocumentTest {
    MediaStreams() { RegisterClasses(); }
    void OverrideRate(const FrameRate& inRate, bool inIsSet)
    {
        const IMediaSourcePropertiesRef values = mStream->GetOverriddenValues();
        ISettableSourcePropertiesRef(values)->SetFrameRate(inRate, inIsSet);
        mDocument->ExecuteAction(mStream->CreateOverrideValuesAction(values));
    }
    static FrameRate RateOf(const ORX::ORXUnknownRef& inStream)
    {
        return IMediaSourcePropertiesRef(inStream)->GetFrameRate().mValue;
    }

    const ORX::InterfaceRef<TestImporterStream> mImporter = MakeImporterStream(kMediaType_Audio);
    const IMediaStreamRef mStream = CreateMediaStream(kMediaType_Audio, mImporter);
};

TEST_F(MediaStreams, TheUsersValueGoesBeforeTheImporters)
{
    int messageCount = 0;
    mDocument->Add(INodePrivateRef(mStream));
    mDocument->onChildMessage = [&](const ORX::Message& inMessage) {
        messageCount += ORX::MessageAs<MediaStreamChangedMessage>(inMessage) != nullptr;
    };
    ISettableSourcePropertiesRef(mStream->GetOverriddenValues())->SetFrameRate(kFrameRate_Audio8000, true); // a copy
    EXPECT_EQ(RateOf(mStream), kFrameRate_Audio48000);

    OverrideRate(kFrameRate_Audio44100, true);
    mImporter->rate = Known(kFrameRate_Audio96000);
    EXPECT_EQ(RateOf(mStream), kFrameRate_Audio44100);
    EXPECT_EQ(RateOf(mStream->Clone()), kFrameRate_Audio96000);
    mDocument->Undo();
    EXPECT_EQ(RateOf(mStream), kFrameRate_Audio96000);
    mDocument->Redo();
    EXPECT_EQ(RateOf(mStream), kFrameRate_Audio44100);
    OverrideRate(kFrameRate_Audio8000, false);
    EXPECT_EQ(RateOf(mStream), kFrameRate_Audio96000);
    EXPECT_EQ(messageCount, 4);
}

TEST_F(MediaStreams, RefuseWhatIsOfTheOtherMedium)
{
    EXPECT_THROW(CreateMediaStream(kMediaType_Video, mImporter), kelcore::config::Error);
    EXPECT_FALSE(CreateMediaStream(kMediaType_Any, {}));
    for (const IMediaSourcePropertiesRef& values :
         {CreateMediaStream(kMediaType_Video, {})->GetOverriddenValues(), mImporter->GetSourceProperties()})
        EXPECT_THROW(mStream->CreateOverrideValuesAction(values), kelcore::config::Error);
}

TEST_F(MediaStreams, SoundLikeTheImporterOrAreSilent)
{
    EXPECT_EQ(Listen(mStream, TickTime(1.0), 1), (Samples{{48000 * kRampStep}, {-48000 * kRampStep}}));
    EXPECT_EQ(Listen(CreateMediaStream(kMediaType_Audio, {}), TickTime(1.0), 1), (Samples{{0}}));

    const std::pair<ORX::UInt64, MF::AudioChannelType> kTypes[] = {
        {1, MF::kAudioChannelType_Mono}, {6, MF::kAudioChannelType_51}, {16, MF::kAudioChannelType_Mono}};
    for (const auto& [count, type] : kTypes) {
        mImporter->channelCount = Known(count);
        EXPECT_EQ(IAudioRenderableRef(mStream)->GetChannelType(), type);
    }
}

TEST_F(MediaStreams, OnlyTheValuesThatAreSetAreStored)
{
    OverrideRate(kFrameRate_Audio44100, true);
    const IMediaStreamRef loaded(Read(*Write(mStream)));
    EXPECT_EQ(RateOf(loaded), kFrameRate_Audio44100);
    EXPECT_FALSE(IAudioMediaSourcePropertiesRef(loaded)->GetChannelCount().mIsSet);

    const ISettableVideoSourcePropertiesRef video(CreateMediaStream(kMediaType_Video, {})->GetOverriddenValues());
    video->SetFrameDimensions({720, 576}, true);
    video->SetAlpha(0, true);
    video->SetFields(2, false);
    const ORX::ORXUnknownRef copy = Read(*Write(video));
    EXPECT_EQ(Print(*Write(copy)), "Root -> 1\nOverriddenVideoProperties #1 v1\n  FDim = 720,576\n  Alpha = 0\n");
    ISettableSourcePropertiesRef(copy)->Clear();
    EXPECT_EQ(Print(*Write(copy)), "Root -> 1\nOverriddenVideoProperties #1 v1\n");
}

TEST_F(MediaStreams, StayUsableWhenAFileLacksTheirValues)
{
    const auto tree = Write(mStream);
    RecordOf(*tree, 2).classID = kPropertyMapClassID;
    EXPECT_FALSE(IAudioMediaSourcePropertiesRef(Read(*tree))->GetChannelCount().mIsSet);
}

} // namespace
} // namespace BE::Test
