/*
 * Tests master clips, the child clips cut from them, in and out points, markers and offline media.
 * The Create methods build media and clips from test files and check them on the way, so a test
 * that calls one starts from a verified clip. Points and markers are changed through actions run
 * by an executor, which lets the undo tests step back and forth and check the state after each
 * step.
 */
#include "TestCode/ClipTests.h"

#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Media/MediaFactory.h"
#include "BE/Project/IProjectSettings.h"
#include "Clip/IClipPrivate.h"
#include "ORX/ClassFactory.h"
#include "TestCode/MethodSuite.h"
#include "TestCode/TestExecutor.h"
#include "TestCode/TestMedia.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

// Shows that the class factory can make the project settings. The object is dropped again at once.
void CheckProjectSettings()
{
    const IProjectSettingsRef projectSettings(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    ORX_CHECK(projectSettings != NULL);
}

// Holds for a fresh master clip only, since Use marks a child clip as being in use.
void CheckNoChildClips(const IMasterClipRef& masterClip)
{
    ORX_CHECK(masterClip->HasChildClipsInUse(kMediaType_Any) == false);
    ORX_CHECK(masterClip->CountChildClipsInUse(kMediaType_Video) == 0);
    ORX_CHECK(masterClip->CountChildClipsInUse(kMediaType_Audio) == 0);
}

// Marks a child clip as in use, which the master clip must then report. Callers check the count
// for their own media type afterwards, because this helper doesn't know which type it was given.
void Use(const IChildClipRef& childClip, const IMasterClipRef& inMasterClip)
{
    ORX_CHECK(childClip != NULL);
    ORX_CHECK(childClip->GetClip() != NULL);
    // SetInUse is reached through the private interface of the clip, so the clip must support that
    // too.
    const IClipPrivateRef privateClip(childClip->GetClip());
    ORX_CHECK(privateClip != NULL);
    privateClip->SetInUse(true);
    ORX_CHECK(inMasterClip->HasChildClipsInUse(kMediaType_Any) == true);
}

// The media that a child clip shares with the clip it was cut from.
Deprecated::IMediaRef GetSharedMedia(const IChildClipRef& inChildClip, const IClipRef& inClipOfMasterClip)
{
    const IMediaContentRef childClipMediaContent(inChildClip->GetClip()->GetContent());
    ORX_CHECK(childClipMediaContent != NULL);
    const IMediaContentRef masterClipMediaContent(inClipOfMasterClip->GetContent());
    ORX_CHECK(masterClipMediaContent != NULL);
    const Deprecated::IMediaRef mediaFromChildClip = childClipMediaContent->GetMedia();
    const Deprecated::IMediaRef mediaFromMasterClip = masterClipMediaContent->GetMedia();
    // Cutting a child clip must not make media of its own: both contents have to answer the same
    // one.
    ORX_CHECK(mediaFromChildClip == mediaFromMasterClip);
    // Returned so that a test can also compare the media of two child clips with each other.
    return mediaFromChildClip;
}

// For a master clip with one clip. kTime_Invalid stands for no point.
void CheckPoints(const IMasterClipRef& masterClip, const TickTime& inPoint = kelmediatypes::kTime_Invalid,
                 const TickTime& outPoint = kelmediatypes::kTime_Invalid)
{
    // With a single clip, the earliest in point and the latest out point of the master clip are
    // those of the clip, so both are held against the same value.
    const IClipRef clip = masterClip->GetClip(kMediaType_Any, 0);
    // The two points are checked apart from each other. With an in point of 10 and no out point
    // given, the clip must start at 10 and have no out point set.
    if (inPoint == kelmediatypes::kTime_Invalid) {
        ORX_CHECK(!clip->IsInPointSet());
        ORX_CHECK(!masterClip->IsInPointSet(kMediaType_Any));
    } else {
        ORX_CHECK(clip->GetInPoint() == inPoint);
        ORX_CHECK(masterClip->GetMinInPoint(kMediaType_Any) == inPoint);
    }
    if (outPoint == kelmediatypes::kTime_Invalid) {
        ORX_CHECK(!clip->IsOutPointSet());
        ORX_CHECK(!masterClip->IsOutPointSet(kMediaType_Any));
    } else {
        ORX_CHECK(clip->GetOutPoint() == outPoint);
        ORX_CHECK(masterClip->GetMaxOutPoint(kMediaType_Any) == outPoint);
    }
}

// Runs two actions, the in point first. The undo test depends on both the number and the order:
// the first undo takes back the out point, the second the in point.
void SetPoints(const IExecutorRef& inExecutor, const IClipRef& clip, const TickTime& inPoint, const TickTime& outPoint)
{
    ORX_CHECK(clip != NULL);
    inExecutor->ExecuteAction(clip->CreateSetInPointAction(inPoint));
    inExecutor->ExecuteAction(clip->CreateSetOutPointAction(outPoint));
}

IMarkersRef GetMarkers(const IClipRef& clip)
{
    ORX_CHECK(clip != NULL);
    // The clip itself is the owner of its markers, reached through another of its interfaces.
    const IMarkersRef clipMarkers = IMarkerOwnerRef(clip)->GetMarkers();
    ORX_CHECK(clipMarkers != NULL);
    return clipMarkers;
}

// Only makes the action. The marker isn't added until an executor runs it, alone or as part of a
// compound action.
IActionRef CreateAddAction(const IMarkersRef& inMarkers, const kelcore::UTF16String& inName, double inSeconds)
{
    return inMarkers->CreateAddMarkerAction(
        MarkerFactory::CreateMarker(inName, TickTime(inSeconds), TickTime(1.0), 1.0, TickTime(1.0), {}));
}

} // namespace

// The strings are the names of the tests within the suite "clip". A new test method has to be
// entered here to be run.
ORX::TestSuite* ClipTests::CreateSuite()
{
    return MakeMethodSuite<ClipTests>(
        "clip", {
                    {"CreateVideoMediaMasterClip", &ClipTests::Test_CreateVideoMediaMasterClip},
                    {"CreateAudioMediaMasterClip", &ClipTests::Test_CreateAudioMediaMasterClip},
                    {"CreateAudioVideoMediaMasterClip", &ClipTests::Test_CreateAudioVideoMediaMasterClip},
                    {"CreateVideoMediaChildClip", &ClipTests::Test_CreateVideoMediaChildClip},
                    {"CreateAudioMediaChildClip", &ClipTests::Test_CreateAudioMediaChildClip},
                    {"CreateAudioVideoMediaChildClip", &ClipTests::Test_CreateAudioVideoMediaChildClip},
                    {"SetVideoInOutPoints", &ClipTests::Test_SetVideoInOutPoints},
                    {"SetAudioVideoInOutPoints", &ClipTests::Test_SetAudioVideoInOutPoints},
                    {"UndoAudioInOutPoints", &ClipTests::Test_UndoAudioInOutPoints},
                    {"SetMarkers", &ClipTests::Test_SetMarkers},
                    {"UndoMarkers", &ClipTests::Test_UndoMarkers},
                    {"OfflineClip", &ClipTests::Test_OfflineClip},
                });
}

Deprecated::IMediaRef ClipTests::CreateVideoMedia()
{
    // The two flags ask for video and audio in that order. The same file serves for the test with
    // both, so here the audio is left out on purpose.
    const Deprecated::IMediaRef media = CreateTestMedia(u"fashion.avi", true, false);
    ORX_CHECK(media != NULL);
    return media;
}

Deprecated::IMediaRef ClipTests::CreateAudioMedia()
{
    const Deprecated::IMediaRef media = CreateTestMedia(u"test.wav", false, true);
    ORX_CHECK(media != NULL);
    return media;
}

Deprecated::IMediaRef ClipTests::CreateAudioVideoMedia()
{
    const Deprecated::IMediaRef media = CreateTestMedia(u"fashion.avi", true, true);
    ORX_CHECK(media != NULL);
    return media;
}

// Checks that the media type asked for is there exactly once and the other not at all, both by
// ContainsMedia and by the clip count.
IMasterClipRef ClipTests::CreateVideoMediaMasterClip()
{
    const IMasterClipRef masterClip = CreateTestMasterClip(CreateVideoMedia());
    ORX_CHECK(masterClip != NULL);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Video) == true);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Audio) == false);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Video) == 1);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Audio) == 0);
    ORX_CHECK(masterClip->GetClip(kMediaType_Video, 0) != NULL);
    // Comes before a child clip is made, so the later checks for clips in use start from zero.
    CheckNoChildClips(masterClip);
    return masterClip;
}

IMasterClipRef ClipTests::CreateAudioMediaMasterClip()
{
    const IMasterClipRef masterClip = CreateTestMasterClip(CreateAudioMedia());
    ORX_CHECK(masterClip != NULL);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Video) == false);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Audio) == true);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Video) == 0);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Audio) == 1);
    ORX_CHECK(masterClip->GetClip(kMediaType_Audio, 0) != NULL);
    CheckNoChildClips(masterClip);
    return masterClip;
}

// One media with both types must give one clip for each type, not a single clip for the two.
IMasterClipRef ClipTests::CreateAudioVideoMediaMasterClip()
{
    const IMasterClipRef masterClip = CreateTestMasterClip(CreateAudioVideoMedia());
    ORX_CHECK(masterClip != NULL);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Video) == true);
    ORX_CHECK(masterClip->ContainsMedia(kMediaType_Audio) == true);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Video) == 1);
    ORX_CHECK(masterClip->GetClipCount(kMediaType_Audio) == 1);
    ORX_CHECK(masterClip->GetClip(kMediaType_Video, 0) != NULL);
    ORX_CHECK(masterClip->GetClip(kMediaType_Audio, 0) != NULL);
    CheckNoChildClips(masterClip);
    return masterClip;
}

// Cuts from the first video clip. The count must be checked after Use, since it covers only the
// clips in use.
IChildClipRef ClipTests::CreateVideoMediaChildClip(const IMasterClipRef& inMasterClip)
{
    const IChildClipRef childClip = inMasterClip->CreateVideoChildClip(0);
    Use(childClip, inMasterClip);
    ORX_CHECK(inMasterClip->CountChildClipsInUse(kMediaType_Video) != 0);
    return childClip;
}

IChildClipRef ClipTests::CreateAudioMediaChildClip(const IMasterClipRef& inMasterClip)
{
    // An audio child clip needs a frame rate. It gets that of the clip it is cut from, so the rate
    // stays the same.
    const IChildClipRef childClip =
        inMasterClip->CreateAudioChildClip(0, inMasterClip->GetClip(kMediaType_Audio, 0)->GetFrameRate());
    Use(childClip, inMasterClip);
    ORX_CHECK(inMasterClip->CountChildClipsInUse(kMediaType_Audio) != 0);
    return childClip;
}

// The checks are all in the method that is called, and the clip isn't needed afterwards.
void ClipTests::Test_CreateVideoMediaMasterClip() { CreateVideoMediaMasterClip(); }

void ClipTests::Test_CreateAudioMediaMasterClip()
{
    CheckProjectSettings();
    CreateAudioMediaMasterClip();
}

void ClipTests::Test_CreateAudioVideoMediaMasterClip()
{
    CheckProjectSettings();
    CreateAudioVideoMediaMasterClip();
}

void ClipTests::Test_CreateVideoMediaChildClip()
{
    const IMasterClipRef masterClip = CreateVideoMediaMasterClip();
    // The value returned isn't needed here: the comparison of child clip and master clip takes
    // place inside.
    GetSharedMedia(CreateVideoMediaChildClip(masterClip), masterClip->GetClip(kMediaType_Video, 0));
}

void ClipTests::Test_CreateAudioMediaChildClip()
{
    const IMasterClipRef masterClip = CreateAudioMediaMasterClip();
    GetSharedMedia(CreateAudioMediaChildClip(masterClip), masterClip->GetClip(kMediaType_Audio, 0));
}

void ClipTests::Test_CreateAudioVideoMediaChildClip()
{
    const IMasterClipRef masterClip = CreateAudioVideoMediaMasterClip();
    const IChildClipRef video = CreateVideoMediaChildClip(masterClip), audio = CreateAudioMediaChildClip(masterClip);
    const auto mediaFromVideoChildClip = GetSharedMedia(video, masterClip->GetClip(kMediaType_Video, 0));
    const auto mediaFromAudioChildClip = GetSharedMedia(audio, masterClip->GetClip(kMediaType_Audio, 0));
    // Each child clip shares its media with its own clip in the master clip. This adds that video
    // and audio also come from one and the same media.
    ORX_CHECK(mediaFromVideoChildClip == mediaFromAudioChildClip);
}

void ClipTests::Test_SetVideoInOutPoints()
{
    const TickTime inPoint(10.0), outPoint(20.0);
    const IMasterClipRef masterClip = CreateVideoMediaMasterClip();
    // Without this check, points that were already set before the actions ran could make the test
    // pass.
    CheckPoints(masterClip);
    SetPoints(CreateTestExecutor(), masterClip->GetClip(kMediaType_Video, 0), inPoint, outPoint);
    CheckPoints(masterClip, inPoint, outPoint);
}

void ClipTests::Test_SetAudioVideoInOutPoints()
{
    // The ranges overlap without one holding the other, so that the video gives the earliest in
    // point and the audio the latest out point.
    const TickTime videoInPoint(10.0), videoOutPoint(40.0), audioInPoint(20.0), audioOutPoint(50.0);
    const IMasterClipRef masterClip = CreateAudioVideoMediaMasterClip();
    const IClipRef videoClip = masterClip->GetClip(kMediaType_Video, 0);
    const IClipRef audioClip = masterClip->GetClip(kMediaType_Audio, 0);
    ORX_CHECK(videoClip != NULL);
    ORX_CHECK(audioClip != NULL);
    // CheckPoints can't be used in this test, as it expects a master clip with a single clip.
    ORX_CHECK(!videoClip->IsInPointSet());
    ORX_CHECK(!videoClip->IsOutPointSet());
    ORX_CHECK(!audioClip->IsInPointSet());
    ORX_CHECK(!audioClip->IsOutPointSet());
    ORX_CHECK(!masterClip->IsInPointSet(kMediaType_Any));
    ORX_CHECK(!masterClip->IsOutPointSet(kMediaType_Any));

    const IExecutorRef executor = CreateTestExecutor();
    SetPoints(executor, videoClip, videoInPoint, videoOutPoint);
    SetPoints(executor, audioClip, audioInPoint, audioOutPoint);
    // Each clip must keep its own points, though both were set through the same executor.
    ORX_CHECK(videoClip->GetInPoint() == videoInPoint);
    ORX_CHECK(videoClip->GetOutPoint() == videoOutPoint);
    ORX_CHECK(audioClip->GetInPoint() == audioInPoint);
    ORX_CHECK(audioClip->GetOutPoint() == audioOutPoint);
    // The minimum of 10 and 20 is 10, and the maximum of 40 and 50 is 50. A master clip that
    // looked at the video alone would answer 40 for the end, and one that looked at the audio
    // alone 20 for the start.
    ORX_CHECK(masterClip->GetMinInPoint(kMediaType_Any) == std::min(videoInPoint, audioInPoint));
    ORX_CHECK(masterClip->GetMaxOutPoint(kMediaType_Any) == std::max(videoOutPoint, audioOutPoint));
}

// Goes through the states 10 to 20, 10 without an end, no points, and then the same way back by
// redo.
void ClipTests::Test_UndoAudioInOutPoints()
{
    const TickTime inPoint(10.0), outPoint(20.0);
    const IExecutorRef executor = CreateTestExecutor();
    const IMasterClipRef masterClip = CreateAudioMediaMasterClip();
    CheckPoints(masterClip);
    SetPoints(executor, masterClip->GetClip(kMediaType_Audio, 0), inPoint, outPoint);
    CheckPoints(masterClip, inPoint, outPoint);
    // Takes back the last action, which set the out point, so the in point of 10 must remain.
    executor->Undo();
    CheckPoints(masterClip, inPoint);
    executor->Undo();
    CheckPoints(masterClip);
    // Redo runs in the order of the first execution, so the in point is the first to return.
    executor->Redo();
    CheckPoints(masterClip, inPoint);
    executor->Redo();
    CheckPoints(masterClip, inPoint, outPoint);
}

// Adds 14 markers with one compound action, then looks them up by name and by time.
void ClipTests::Test_SetMarkers()
{
    const std::pair<const char16_t*, double> markers[] = {
        {u"0", 20.0}, {u"1", 22.0}, {u"2", 24.0}, {u"3", 27.0},  {u"4", 28.0},  {u"5", 30.0}, {u"6", 31.0},
        {u"7", 32.0}, {u"8", 33.0}, {u"9", 34.0}, {u"10", 35.0}, {u"11", 36.0}, {u"A", 37.0}, {u"B", 38.0}};
    const IExecutorRef executor = CreateTestExecutor();
    const IMasterClipRef masterClip = CreateVideoMediaMasterClip();
    const ICompoundActionRef compoundAction(ORX::CreateClassInstanceRef(kCompoundActionClassID));
    ORX_CHECK(compoundAction != NULL);
    const IMarkersRef clipMarkers = GetMarkers(masterClip->GetClip(kMediaType_Video, 0));
    // Only collects the actions. All of them are made before the first one runs, so none may
    // depend on a marker added by another.
    for (const auto& [name, seconds] : markers) compoundAction->AddAction(CreateAddAction(clipMarkers, name, seconds));
    executor->ExecuteAction(IActionRef(compoundAction));

    for (const auto& [name, seconds] : markers)
        ORX_CHECK(clipMarkers->FindMarkerByName(name)->GetTime() == TickTime(seconds));
    // Both times lie between markers: after 36.5 comes "A" at 37, and after 37.5 comes "B" at 38.
    ORX_CHECK(clipMarkers->GetNextMarker(TickTime(36.5))->GetTime() == TickTime(37.));
    ORX_CHECK(clipMarkers->GetNextMarker(TickTime(37.5))->GetTime() == TickTime(38.));
}

void ClipTests::Test_UndoMarkers()
{
    const IExecutorRef executor = CreateTestExecutor();
    const IMasterClipRef masterClip = CreateAudioMediaMasterClip();
    const IMarkersRef clipMarkers = GetMarkers(masterClip->GetClip(kMediaType_Audio, 0));
    // Checks the state with the given number of markers added: none, "3" at 25 seconds, or also
    // "A" at 50. With one marker, "3" must be found while nothing lies at 50.
    const auto checkAdded = [&](int inCount) {
        if (inCount == 0) ORX_CHECK(clipMarkers->FindMarkerByName(u"3") == NULL);
        if (inCount < 2) ORX_CHECK(clipMarkers->GetMarkerAtTime(TickTime(50.)) == NULL);
        if (inCount > 0) ORX_CHECK(clipMarkers->FindMarkerByName(u"3")->GetTime() == TickTime(25.));
        // Holds with one marker and with two, because a marker that lies at 50 itself doesn't
        // count as the one before it.
        if (inCount > 0) ORX_CHECK(clipMarkers->GetPreviousMarker(TickTime(50.))->GetTime() == TickTime(25.));
        if (inCount == 2) ORX_CHECK(clipMarkers->GetMarkerAtTime(TickTime(50.))->GetTime() == TickTime(50.));
    };

    checkAdded(0);
    // Run as two actions and not as a compound one, so that each marker can be undone alone.
    executor->ExecuteAction(CreateAddAction(clipMarkers, u"3", 25.0));
    executor->ExecuteAction(CreateAddAction(clipMarkers, u"A", 50.0));
    checkAdded(2);
    // The last marker goes first: after one undo "3" is still there, after two none is left.
    for (const int count : {1, 0}) {
        executor->Undo();
        checkAdded(count);
    }
    // Redo brings them back in the order in which they were added, "3" before "A".
    for (const int count : {1, 2}) {
        executor->Redo();
        checkAdded(count);
    }
}

// Builds media from a description alone, with one video and one audio stream of 5 seconds each,
// and makes a master clip from it.
void ClipTests::Test_OfflineClip()
{
    using namespace kelmediatypes;
    const IClipLoggingInfoRef clipLoggingInfo(ORX::CreateClassInstanceRef(kClipLoggingInfoClassID));
    ORX_CHECK(clipLoggingInfo != NULL);
    // Set before the clip is created, because the master clip is expected to take its name from
    // here.
    clipLoggingInfo->SetClipName(u"OfflineClip.avi");

    constexpr ORX::UInt32 kUnknownCodec = 0x3F3F3F3F; // "????"
    Deprecated::MediaFactory::OfflineMediaInfo info;
    info.mStart = TickTime(1.5);
    info.mVideoStreams.push_back({.mFrameRate = kFrameRate_VideoNTSC,
                                  .mDuration = TickTime(5.0),
                                  .mCodecType = kUnknownCodec,
                                  .mFrameRect = {0, 0, 720, 480},
                                  .mPixelAspectRatio = kPixelAspectRatio_Square});
    info.mAudioStreams.push_back({kFrameRate_Audio48000, TickTime(5.0), MF::kAudioChannelType_Stereo, 3});
    Deprecated::IMediaRef offlineMedia;
    const ORX::Result result =
        Deprecated::MediaFactory::CreateOfflineMedia(info, kMediaOffline_UserRequest, offlineMedia);
    // Checked before the media is used: the result tells of success, the next line that there
    // really is an object.
    ORX_CHECK(ORX::ResultSucceeded(result));
    ORX_CHECK(offlineMedia != NULL);

    const IMasterClipRef masterClip =
        MasterClipFactory::CreateOfflineClip({offlineMedia}, kTimeDisplay_2997DropTimecode, clipLoggingInfo);
    ORX_CHECK(masterClip != NULL);
    // The media description holds no name, so this one can only have come through the logging
    // info.
    ORX_CHECK(masterClip->GetName() == u"OfflineClip.avi");
}

} // namespace BE
