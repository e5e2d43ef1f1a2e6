#pragma once
#include "BE/Content/IMediaContent.h"
#include "BE/Media/IMediaStream.h"
#include "Content/Content.h"

namespace BE {

struct ProxyAddedToPoolMessage;

// A content of one stream of a file. It has a media with that media's stream, or an importer's stream.
class MediaContent : public IMediaContent, public Content {
    ORX_PART(MediaContent, IMediaContent, Content, MediaContent)
    ORX_INTERFACE_ID(MediaContent, "456bcf2b-5601-46de-be10-7b6a890507d4")
    ~MediaContent() override;

    TickTime GetSourceStart() const override;
    Deprecated::IMediaRef GetMedia() const override;
    IMediaStreamRef GetMediaStream() const override;
    void HandleMediaPropertiesChanged(const ORX::ORXUnknownRef& inMedia) override;
    void HandleMediaStreamChanged(const ORX::ORXUnknownRef& inMediaStream) override;

    ContentType GetContentType() const override { return kContentType_Media; }
    kelcore::UTF16String GetName() const override;
    bool IsInfinite() const override;
    TickTime GetMediaStart() const override;
    bool IsStandardRateVideo() const override;
    void HandleMediaChanged(const ORX::ORXUnknownRef& inMedia) override;
    bool GetModificationState(MF::BinaryData& outState) const override;

    void Retarget(const ORX::ORXUnknownRef& inNewTarget) override;
    void ClearSource() override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void SetRoot(Node* inRoot) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void SerializePart(Archive& outer) override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void OnMessage(const ORX::Message& inMessage) override;

protected:
    MediaContent();
    void InitMedia(const Deprecated::IMediaRef& inMedia, const Deprecated::IMediaStreamRef& inStream);
    void InitMediaStream(const IMediaStreamRef& inMediaStream);
    void CopyFrom(const MediaContent& inOther, bool inQuiet);
    void SerializeWithDuration(Archive& ar, const char* inClassName);
    TickTime GetSourceDuration() const override;
    kelcore::UTF16String GetFileKey() const override;
    bool IsCompatible(const Deprecated::IMediaRef& inProxy) const override;

    // A stream without length, to stand in for one that a stored media lacks, and what is wrong when none may.
    virtual Deprecated::IMediaStreamRef CreateMissingStream() const = 0;
    virtual kelcore::UTF16String DescribeMissingStream() const = 0;

    Deprecated::IMediaRef mMedia;
    Deprecated::IMediaStreamRef mStream; // of the media
    IMediaStreamRef mMediaStream;

private:
    void NoteFootage() const;
    void TakeStreamOfReadMedia();
    void CheckProxyCompatibility();
    bool Plays(const kelcore::UTF16String& inFilePath, ORX::UInt64 inStreamNumber) const;
    bool IsMeantBy(const ProxyAddedToPoolMessage& inMessage) const;

    bool mOwesProxyCheck = false;
};

} // namespace BE
