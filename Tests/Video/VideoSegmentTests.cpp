/*
 * Tests the nodes that make up the tree of a video segment: the hash that tells one picture from
 * another, and the answer whether a node hides what lies below it. Frame holds the arguments of a
 * node together with those of a question to it, and builds a new node for each question, so an
 * edit of the media shows in the next hash. Stack is a plain parent whose hash rests on its
 * children alone.
 */
#include <gtest/gtest.h>
#include <set>

#include "BE/Core/IExecutor.h"
#include "BE/Media/MediaFactory.h"
#include "BE/Video/ImportedVideoSegmentNode.h"
#include "BE/Video/VideoSegment.h"
#include "Support/TestMedia.h"

namespace BE::Test {

namespace {

using namespace kelmediatypes;
using Deprecated::IMediaRef;

// A node, and the frame that is asked of it.
struct Frame {
    // The initializer runs for each Frame that names no media, so two such frames have different
    // media and are not expected to hash alike.
    IMediaRef media = MakeMedia();
    ORX::SInt32 index = 0;
    TickTime clipIn = kTime_Zero, time = TickTime(1.0);
    ORX::UInt32 fieldProcessing = 0;
    // Handed to the node's constructor in order, with fieldProcessing between the first and the
    // second. The test of opacity uses flags[5], which makes the picture scale to the size asked
    // for.
    std::array<bool, 7> flags = {};
    double rateRatio = 1.0, speed = 1.0;

    ImportedVideoSegmentNode Node() const
    {
        return {media,    index,    clipIn,   TickTime(5.0), flags[0], fieldProcessing, flags[1],
                flags[2], flags[3], flags[4], flags[5],      flags[6], rateRatio};
    }
    ORX::HashValue Hash() const
    {
        ORX::HashValue value;
        // Hashing a clone instead of the node itself makes every test of the hash also a test that
        // Clone keeps all that the hash depends on.
        Node().Clone()->Hash(value, time, kFrameRate_VideoPAL, speed);
        return value;
    }
    Deprecated::IVideoStreamRef Stream() const { return Node().GetVideoStream(); }
};

// Draws its children and adds nothing of its own.
struct Stack final : VideoSegmentNode {
    explicit Stack(std::vector<VideoSegmentNodePtr> inChildren) : VideoSegmentNode(2), children(inChildren) {}
    bool Empty() const override { return children.empty(); }
    bool Opaque(const ORX::ParamRect&, const PixelAspectRatio&) const override { return false; }
    // Copies the list of pointers, so the clone shares its children with the original.
    VideoSegmentNodePtr Clone() const override { return std::make_shared<Stack>(*this); }
    void AppendHashData(ORX::HashData& ioData, const TickTime& inTime, const FrameRate& inRate,
                        double inSpeed) const override
    {
        // Time, rate and speed pass through unchanged, so a child is asked just as if it stood
        // alone. The order of the children decides the order of the data.
        for (const auto& child : children) child->AppendHash(ioData, inTime, inRate, inSpeed);
    }
    std::vector<VideoSegmentNodePtr> children;
};

struct VideoSegments : MediaHost, testing::Test {};

TEST_F(VideoSegments, NeedALengthAndATree)
{
    // A stack without children is still a tree. Only a null pointer is refused below, as are a
    // segment of no length and an invalid time.
    const VideoSegmentNodePtr tree = Stack({}).Clone();
    EXPECT_EQ(VideoSegment(kTime_Min, kTime_Max, tree).GetTree(), tree);
    EXPECT_THROW(VideoSegment(kTime_Zero, kTime_Zero, tree), kelcore::config::Error);
    EXPECT_THROW(VideoSegment(kTime_Zero, kTime_Max, nullptr), kelcore::config::Error);
    EXPECT_THROW(VideoSegment{kTime_Invalid}, kelcore::config::Error);
}

TEST_F(VideoSegments, GiveAParentTwelveBytesForEachChild)
{
    // The stack below is hashed without a time, and its child must then give the same hash as for
    // an invalid time.
    const Frame frame{.time = kTime_Invalid};
    // The first element keeps its default value, which is what the empty stack must contribute.
    // The value starts as 1, 2, 3 to show that Hash replaces what was there instead of mixing it
    // in.
    ORX::HashValue children[2], expected, value{{1, 2, 3}};
    children[1] = frame.Hash();
    ORX::MixHash::MixInData(expected, children, sizeof children);
    Stack({Stack({}).Clone(), frame.Node().Clone()}).Hash(value);
    EXPECT_EQ(value, expected);
}

TEST_F(VideoSegments, HashAllThatDecidesThePicture)
{
    const auto edit = ExecuteActionWithoutUndoOrNotification;
    // The changes pile up on one frame, so their order matters: each must give a hash that differs
    // from all earlier ones, not just from the first. With the 7 flags added below there are 22
    // changes and so 23 different hashes.
    std::vector<std::function<void(Frame&)>> changes = {
        [](Frame& f) { f.time = TickTime(2.0); },
        [](Frame& f) { f.fieldProcessing = 1; },
        [](Frame& f) { f.rateRatio = 0.5; },
        [](Frame& f) { f.speed = 2.0; },
        [](Frame& f) { f.media = MakeMedia(); },
        [](Frame& f) { InfoOf(f.media)->file.modificationState = {2}; },
        [=](Frame& f) { edit(f.media->CreateSetImporterPrefsAction({1})); },
        [=](Frame& f) { edit(f.Stream()->CreateOverridePixelAspectRatioAction(true, {2, 1})); },
        [=](Frame& f) { edit(f.Stream()->CreateOverrideFieldTypeAction(true, FieldType(1))); },
        [=](Frame& f) { edit(f.Stream()->CreateOverrideAlphaTypeAction(true, 1)); },
        [=](Frame& f) { edit(f.Stream()->CreateOverrideAlphaMatteColorAction(true, {0x010000})); },
        [=](Frame& f) {
            edit(f.media->GetStream(kMediaType_Video)->CreateOverrideFrameRateAction(true, kFrameRate_Film24));
        },
        [](Frame& f) { f.media->Replace(u"/new.mov", u"", {}, true, true, false, {3}); },
        [](Frame& f) { f.time = kTime_Invalid; },
        [](Frame& f) { f.index = 1; }};
    // The lambda copies i, since it runs after this loop has ended.
    for (int i = 0; i < 7; ++i) changes.push_back([=](Frame& f) { f.flags[i] = true; });

    Frame frame;
    std::set<ORX::HashValue> hashes{frame.Hash()};
    for (const auto& change : changes) {
        change(frame);
        // The insertion fails if any earlier state had the same hash, and the message then gives
        // the index of the change. The next line asks twice without a change, which must give the
        // same hash.
        EXPECT_TRUE(hashes.insert(frame.Hash()).second) << &change - changes.data();
        EXPECT_EQ(frame.Hash(), frame.Hash());
    }

    // Media that may not be cached gets a new hash at every call, even for the same question, so
    // an earlier picture never matches. Offline media does the opposite: two separate ones at 1
    // and 3 seconds hash alike.
    const Frame live{MakeMedia({.isCacheable = false})};
    EXPECT_NE(live.Hash(), live.Hash());
    EXPECT_EQ(Frame{MakeOfflineMedia()}.Hash(), (Frame{.media = MakeOfflineMedia(), .time = TickTime(3.0)}.Hash()));
}

TEST_F(VideoSegments, TellApartTheTimesThatLookDifferent)
{
    // The 200 questions lie 5 ms apart, so 25 pictures mean that 8 neighbours share a hash, 50
    // that 4 do and 100 that 2 do. Playing faster or standing still keeps 25, half speed gives 50
    // in either direction, and a field type of 1 doubles the count at normal speed. A still has
    // one picture, and media of continuous time has a new one for every question.
    const struct {
        VideoFormat format;
        double speed;
        std::size_t pictures; // in a second that is asked for 200 times
    } kCases[] = {{{}, 1.0, 25},
                  {{}, 2.0, 25},
                  {{}, 0.0, 25},
                  {{}, 0.5, 50},
                  {{}, -0.5, 50},
                  {{.fieldType = FieldType(1)}, 1.0, 50},
                  {{.fieldType = FieldType(1)}, 0.25, 100},
                  {{.isStill = true}, 1.0, 1},
                  {{.isContinuousTime = true}, 1.0, 200}};
    for (const auto& [format, speed, pictures] : kCases) {
        Frame frame{.media = MakeMedia({.video = format}), .speed = speed};
        std::set<ORX::HashValue> hashes;
        for (int i = 0; i < 200; ++i) {
            // Runs from 0 to 0.995 seconds. Including 1.0 would touch the first picture of the
            // next second and raise the counts.
            frame.time = TickTime(1.0) * i / 200;
            hashes.insert(frame.Hash());
        }
        EXPECT_EQ(hashes.size(), pictures) << speed;
    }
}

TEST_F(VideoSegments, TellTitlesApartAndCreditsThatWereTrimmed)
{
    const auto makeTitle = [](const char16_t* inName) {
        IMediaRef title;
        Deprecated::MediaFactory::CreateGeneratedMedia({}, MakeGeneratedSource(inName), title);
        return title;
    };
    EXPECT_NE(Frame{makeTitle(u"The end")}.Hash(), Frame{makeTitle(u"Part two")}.Hash());

    for (const bool isContinuous : {false, true}) {
        const IMediaRef media = MakeMedia({.video = VideoFormat{.isContinuousTime = isContinuous}});
        const Frame whole{.media = media, .time = kTime_Invalid};
        const Frame trimmed{.media = media, .clipIn = TickTime(1.0), .time = kTime_Invalid};
        // Only clipIn differs between the two frames, and it may change the hash only for media of
        // continuous time.
        EXPECT_EQ(whole.Hash() != trimmed.Hash(), isContinuous);
    }
}

TEST_F(VideoSegments, KnowWhenTheyHideWhatIsBelow)
{
    // The default picture covers 720 by 576, so one pixel more on any side leaves something
    // visible. A pixel ratio of 2:1 stretches it to 1440 square pixels. A scaled picture covers
    // any size of its own shape, such as 1440 by 1152, but not 720 by 400. The last case compares
    // a square with a rectangle twice as high: cross products of 2^32 and 2^33 would both wrap to
    // 0 in 32 bits and look equal.
    const struct {
        VideoFormat format;
        bool isScaled;
        ORX::ParamRect asked;
        bool isOpaque;
    } kCases[] = {{{}, false, {0, 0, 720, 576}, true},
                  {{}, false, {0, 0, 721, 576}, false},
                  {{}, false, {0, -1, 720, 100}, false},
                  {{.ratio = {2, 1}}, false, {0, 0, 1440, 576}, true},
                  {{.alphaType = 1}, false, {0, 0, 10, 10}, false},
                  {{.alphaType = 3}, false, {0, 0, 10, 10}, true},
                  {{}, true, {0, 0, 1440, 1152}, true},
                  {{}, true, {0, 0, 720, 400}, false},
                  {{.frameRect = {0, 0, 65536, 65536}}, true, {0, 0, 65536, 131072}, false}};
    for (const auto& [format, isScaled, asked, isOpaque] : kCases) {
        Frame frame{MakeMedia({.video = format})};
        frame.flags[5] = isScaled;
        EXPECT_EQ(frame.Node().Opaque(asked, kPixelAspectRatio_Square), isOpaque) << asked.right;
    }
    // Offline media hides everything, whatever the size asked for, while media without video
    // cannot become a node at all.
    EXPECT_TRUE(Frame{MakeOfflineMedia()}.Node().Opaque({0, 0, 9999, 9999}, kPixelAspectRatio_Square));
    EXPECT_THROW(Frame{MakeMedia({.video = kNone})}.Node(), ORX::NullInterfaceException);
}

TEST_F(VideoSegments, AnswerAsTheMediaWas)
{
    const Frame frame;
    // Built before the media goes offline, the node must go on answering from what it took then.
    // The hash stays the same, and the huge rectangle is not covered, whereas a node of offline
    // media would claim to cover it.
    const ImportedVideoSegmentNode node = frame.Node();
    const ORX::HashValue hash = frame.Hash();
    ExecuteActionWithoutUndoOrNotification(frame.media->CreateSetOfflineAction(kMediaOffline_UserRequest));

    ORX::HashValue now;
    node.Hash(now, frame.time, kFrameRate_VideoPAL, frame.speed);
    EXPECT_EQ(now, hash);
    EXPECT_FALSE(node.Opaque({0, 0, 9999, 9999}, kPixelAspectRatio_Square));
}

TEST_F(VideoSegments, HashTheLastThatAFailingImporterSaid)
{
    const Frame frame;
    const ORX::HashValue hash = frame.Hash();
    // The importer fails from its next call on. The node built after that must still come to the
    // hash of the last answer that succeeded.
    InfoOf(frame.media)->callsUntilFailure = 0;
    EXPECT_EQ(frame.Hash(), hash);
}

} // namespace

} // namespace BE::Test
