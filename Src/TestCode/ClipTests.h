/*
 * Declares a fixture whose cases are methods without arguments, handed out as one suite by a
 * static function. The fixture has no data members, so a case can pass nothing to another through
 * it. The private helpers are static too and build in layers: media, master clips, then child
 * clips, which take an existing master clip as their argument.
 */
#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Media/IMedia.h"
#include "ORX/UnitTesting.h"

namespace BE {

// Master clips as a host makes them from media, their child clips, and undoable points and markers.
struct ClipTests {
    static ORX::TestSuite* CreateSuite();

    void Test_CreateVideoMediaMasterClip();
    void Test_CreateAudioMediaMasterClip();
    void Test_CreateAudioVideoMediaMasterClip();
    void Test_CreateVideoMediaChildClip();
    void Test_CreateAudioMediaChildClip();
    void Test_CreateAudioVideoMediaChildClip();
    void Test_SetVideoInOutPoints();
    void Test_SetAudioVideoInOutPoints();
    void Test_UndoAudioInOutPoints();
    void Test_SetMarkers();
    void Test_UndoMarkers();
    void Test_OfflineClip();

private:
    static Deprecated::IMediaRef CreateVideoMedia();
    static Deprecated::IMediaRef CreateAudioMedia();
    static Deprecated::IMediaRef CreateAudioVideoMedia();
    static IMasterClipRef CreateVideoMediaMasterClip();
    static IMasterClipRef CreateAudioMediaMasterClip();
    static IMasterClipRef CreateAudioVideoMediaMasterClip();
    static IChildClipRef CreateVideoMediaChildClip(const IMasterClipRef& inMasterClip);
    static IChildClipRef CreateAudioMediaChildClip(const IMasterClipRef& inMasterClip);
};

} // namespace BE
