#pragma once
#include "BE/Core/Action.h"
#include "MF/Types.h"
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

namespace Deprecated {
struct IMedia;
using IMediaRef = ORX::InterfaceRef<IMedia>;
} // namespace Deprecated

enum ContentType : ORX::UInt32 {
    kContentType_Media = 1,   // answers IMediaContent
    kContentType_Sequence = 2 // answers ISequenceContent
};

// What a clip plays: a stream of a media, or a sequence. Sound answers IAudioRenderable, pictures IVideoSegments.
struct IContent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IContent, "e54e8709-5023-4793-a362-7bbfa02f2c8b")
    virtual ContentType GetContentType() const = 0;
    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual kelcore::UTF16String GetName() const = 0;
    virtual bool IsInfinite() const = 0;

    // Both are the span of the boundaries when there are some. Else the first is the longest that the source has been,
    // and the second how long it is now.
    virtual kelmediatypes::TickTime GetDuration() const = 0;
    virtual kelmediatypes::TickTime GetCurrentDuration() const = 0;
    virtual kelmediatypes::TickTime GetMediaStart() const = 0;

    // Plays the same source. Quiet: it need not hear what the source has to tell already.
    virtual ORX::InterfaceRef<IContent> Clone(bool inQuiet) const = 0;

    virtual double GetSpeedRatio(const kelmediatypes::FrameRate& inTargetRate) const = 0;
    virtual bool IsStandardRateVideo() const = 0;

    // A proxy is a lighter file that the host draws in place of the source. All clips of footage share the content of
    // their master clip, and so its proxy. Other contents that already play the file at the same rate adopt it,
    // switched off. Attaching a proxy cannot be undone.
    //
    // When the source gets another version, the engine uses the proxy no longer; with the old version it comes back. So
    // write each proxy under a name that no file has had: the older ones may still be needed. Its frame rate and length
    // have to be exactly those of the footage, or the engine does not use it after the next load.
    //
    // Each clip of a nested sequence on a track has a content of its own. Its proxy stays when the sequence is edited,
    // and then shows the older film: the host has to delete it.
    virtual bool HasProxy() const = 0; // one that is online
    virtual bool IsProxyEnabled() const = 0;
    virtual Deprecated::IMediaRef GetProxyMedia() const = 0;
    virtual void DeleteProxy() = 0;
    virtual void SetProxyMedia(const Deprecated::IMediaRef& inProxyMedia) = 0; // for a content of a project
    virtual IActionRef CreateSetProxyEnabledAction(bool inIsEnabled) = 0;

    // The part of the source that is used. False, with both times left as they are, when that is all of it.
    virtual bool GetBoundaries(kelmediatypes::TickTime& outStart, kelmediatypes::TickTime& outEnd) const = 0;
    virtual bool HasBoundaries() const = 0;

    // What the content does by itself when it hears of its media and of proxies.
    virtual void HandleMediaChanged(const ORX::ORXUnknownRef& inMedia) = 0;
    virtual void AdoptProxyFromPool() = 0;
    virtual void DetachProxy(const Deprecated::IMediaRef& inMedia) = 0;
    virtual void PrepareProxy() = 0;

    virtual bool GetModificationState(MF::BinaryData& outState) const = 0; // false when the source has none
};
using IContentRef = ORX::InterfaceRef<IContent>;

} // namespace BE
