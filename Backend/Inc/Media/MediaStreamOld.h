#pragma once
#include <algorithm>

#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Media/IMedia.h"
#include "Core/Archive.h"
#include "Core/Node.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// No stream and no content of a media comes out of a file longer than this.
inline constexpr kelmediatypes::TickTime kMaxStoredMediaDuration =
    kelmediatypes::TickTime::TicksToTime(12 * 3600 * kelmediatypes::kTicksPerSecond);

// What a source says of its length. A file that is still being written may not know it yet.
inline kelmediatypes::TickTime KnownDuration(const kelmediatypes::TickTime& inOfSource,
                                             const kelmediatypes::TickTime& inLastKnown)
{
    return inOfSource >= kelmediatypes::kTime_Zero ? inOfSource : std::max(inLastKnown, kelmediatypes::kTime_Zero);
}

// A value of the file and the one that the user gave instead. The one in force stands where all readers look for it,
// and that of the file beside it. Some files have that of the user beside that of the file.
template <class T>
void SerializeOverridden(Archive& ar, Key inKey, Key inKeyOfFile, Key inOldKeyOfUser, T& ioOfFile, T& ioOfUser,
                         const std::type_identity_t<T>& inNone)
{
    const bool isOverridden = ar.IsWriting() && ioOfUser != inNone;
    T inForce = isOverridden ? ioOfUser : ioOfFile, ofFile = isOverridden ? ioOfFile : inNone;
    ar.Value(inKey, inForce);
    ar.ValueOr(inKeyOfFile, ofFile, inNone);
    if (ar.IsWriting()) return;
    ar.ValueOr(inOldKeyOfUser, ioOfUser, inNone);
    ioOfFile = ofFile == inNone ? inForce : ofFile;
    if (ofFile != inNone) ioOfUser = inForce;
}

// What a media asks of its streams.
struct IMediaStreamPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStreamPrivate, "9dcd6457-0b37-4623-9175-378a76057dcd")
    virtual IActionRef CreateSetDurationAction(const kelmediatypes::TickTime& inDuration) = 0; // at the original rate
    virtual kelmediatypes::TickTime ToPlayedTime(const kelmediatypes::TickTime& inTime) const = 0; // from that rate
    virtual void PreSave(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IMediaStreamPrivateRef = ORX::InterfaceRef<IMediaStreamPrivate>;

// What the audio and the video stream of a media share.
class MediaStreamOld : public Deprecated::IMediaStream, public IMediaStreamPrivate, public NodeWithNoChildren {
    ORX_PART(MediaStreamOld, Deprecated::IMediaStream, IMediaStreamPrivate, MediaStreamOld, NodeWithNoChildren)
    ORX_INTERFACE_ID(MediaStreamOld, "25946085-f69d-4de9-bfaf-4b9c24b85598")

    Deprecated::IMediaRef GetMedia() const override;
    void SetOwnerMedia(const Deprecated::IMediaRef& inMedia); // held weakly; may be empty

    // For an edit of the rate: lets all who lay out clips of the stream keep them on their frames.
    void StretchClips(ITransaction& transaction, double inStretch);

    void PreSave(PreProcessContext&) override {}
    void PostProcess(PostProcessContext&) override {}
    void PostLoad(const IProjectLoadSupportRef&, PostProcessContext&) override {}

protected:
    MediaStreamOld() : NodeWithNoChildren("MediaStream") {}
    void CopyFrom(const MediaStreamOld& inSource);
    void SendChanged();

private:
    ORX::WeakReference mOwner;
};
using MediaStreamOldRef = ORX::InterfaceRef<MediaStreamOld>;

} // namespace BE
