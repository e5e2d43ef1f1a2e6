#pragma once
#include <future>

#include "BE/Clip/ClipMessages.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "Clip/AudioClip.h"
#include "Clip/IChildClipPrivate.h"
#include "Clip/MasterClip.h"
#include "Core/PostProcessContext.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"
#include "Support/TestMedia.h"

namespace BE::Test {

using namespace kelmediatypes;
using MF::kAudioChannelType_16, MF::kAudioChannelType_51, MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo;

constexpr TickTime operator""_s(unsigned long long inSeconds) { return TickTime(double(inSeconds)); }

inline Deprecated::IMediaRef MakeSound(MF::AudioChannelType inType, const Sound& inSound = Ramp())
{
    return MakeMedia({.video = kNone, .audio = AudioFormat{.channelType = inType, .sound = inSound}});
}

inline MasterClipRef MakeMasterClip(const std::vector<Deprecated::IMediaRef>& inMedia)
{
    return MasterClipRef(MasterClipFactory::CreateMasterClip(inMedia, kTimeDisplay_25Timecode));
}

inline ClipRef VideoOf(const IMasterClipRef& inMaster) { return ClipRef(inMaster->GetClip(kMediaType_Video, 0)); }
inline AudioClipRef AudioOf(const IMasterClipRef& inMaster, ORX::UInt32 inIndex = 0)
{
    return AudioClipRef(inMaster->GetClip(kMediaType_Audio, inIndex));
}

using Range = std::pair<TickTime, TickTime>;
inline Range NativeRangeOf(const IClipRef& inClip) { return {inClip->GetNativeInPoint(), inClip->GetNativeOutPoint()}; }

// Those that are heard.
inline std::vector<ChannelSource> ChannelsOf(const AudioClipRef& inClip)
{
    std::vector<ChannelSource> channels(inClip->GetChannelCount());
    for (ORX::UInt64 i = 0; i < channels.size(); ++i)
        inClip->GetSecondaryContent(channels[i].content, i, channels[i].channelIndex);
    return channels;
}

// Writes whatever a test says as an object of a class, as an older or a careless program would have.
class Forgery final : public StoredObject {
    ORX_OBJECT(Forgery, StoredObject)
public:
    Forgery(const StoredClass& inClass, ORX::UInt32 inVersion, std::function<void(Archive&)> inWrite)
        : mClass{inClass.id, inClass.name, inVersion}, mWrite(std::move(inWrite))
    {}
    void Serialize(Archive& ar) override { mWrite(ar); }
    const StoredClass& GetStoredClass() const override { return mClass; }

private:
    const StoredClass mClass;
    const std::function<void(Archive&)> mWrite;
};

template <class T> void Put(Archive& ar, Key inKey, T inValue) { ar.Value(inKey, inValue); }
inline void PutRef(Archive& ar, Key inKey, ORX::ORXUnknownRef inObject) { ar.Ref(inKey, inObject); }
inline void PutItems(Archive& ar, Key inList, Key inItem, std::vector<ORX::ORXUnknownRef> inObjects)
{
    ar.Items(inList, inItem, inObjects);
}
inline Archive PutClipPart(Archive& outer, ORX::UInt32 inVersion, const IContentRef& inContent)
{
    Archive ar = outer.Part("Clip", inVersion);
    ar.Part("Node", 1);
    ar.Part("MarkerOwner", 1);
    PutRef(ar, "Source", inContent);
    return ar;
}

inline ORX::ORXUnknownRef ReadBack(const ORX::ORXUnknownRef& inObject, bool inAsStream = false)
{
    const auto tree = Write(inObject);
    return inAsStream ? StreamLoader().Read(*tree) : Read(*tree);
}

// A project whose bins know no clip that its files do not.
struct ClipLoadSupport : HostLoadSupport {
    IMasterClipRef FindMasterClipOfClip(const IClipRef&) override { return {}; }
};

template <class Private>
void FinishLoad(const ORX::ORXUnknownRef& inObject, ORX::UInt32 inLoadMode = kLoadMode_KeepIDs)
{
    const auto support = ORX::NewInstance<ClipLoadSupport>();
    support->loadMode = inLoadMode;
    PostProcessContext context;
    ORX::InterfaceRef<Private>(inObject)->PostLoad(support, context);
}

class Gate final : public AR::IAudioWaveformWaitableGateHolder {
    ORX_OBJECT(Gate, AR::IAudioWaveformWaitableGateHolder)
public:
    void Open() override { mOpening.set_value(); } // throws the second time
    bool Wait() const { return mOpened.wait_for(std::chrono::minutes(1)) == std::future_status::ready; }

private:
    std::promise<void> mOpening;
    std::future<void> mOpened = mOpening.get_future();
};

// Clips tell of their changes only in a document.
struct ClipTest : MediaHost, DocumentTest {
    MasterClipRef Import(const std::vector<Deprecated::IMediaRef>& inMedia = {MakeMedia()}) const
    {
        const MasterClipRef master = MakeMasterClip(inMedia);
        mDocument->Add(INodePrivateRef(master));
        return master;
    }

    // As on a track. The document holds the child clip.
    ClipRef Use(const IChildClipRef& inChild) const
    {
        mDocument->Add(INodePrivateRef(inChild));
        const ClipRef clip(inChild->GetClip());
        clip->SetInUse(true);
        return clip;
    }
    AudioClipRef UseSound(const IMasterClipRef& inMaster, ORX::UInt64 inGroup = 0) const
    {
        const AudioClipRef clip(Use(inMaster->CreateAudioChildClip(0, kFrameRate_Audio48000)));
        clip->SetSecondaryIndex(inGroup);
        return clip;
    }

    void Do(const IActionRef& inAction) const { mDocument->ExecuteAction(inAction); }
    void AddMarker(const ClipRef& inClip, const TickTime& inNativeTime) const
    {
        Do(inClip->GetMarkers()->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"m", inNativeTime, {}, 1.0, {}, {})));
    }
    static TickTime MarkerTimeOf(const IClipRef& inClip)
    {
        return IMarkerOwnerRef(inClip)->GetMarkers()->FindMarkerByName(u"m")->GetTime();
    }

    // How many of them the master clips and child clips of the document send meanwhile.
    template <class Message> int Count(const std::function<void()>& inEdit) const
    {
        int count = 0;
        mDocument->onChildMessage = [&](const ORX::Message& inMessage) {
            count += !!ORX::MessageAs<Message>(inMessage);
        };
        inEdit();
        mDocument->onChildMessage = nullptr;
        return count;
    }
};

} // namespace BE::Test
