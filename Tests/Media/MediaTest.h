#pragma once
#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Media/MediaMessages.h"
#include "BE/Media/Relinking.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Core/Serializer.h"
#include "Media/Media.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"
#include "Support/OwnRegistry.h"
#include "Support/TestMedia.h"

namespace BE::Test {

using namespace kelmediatypes;
using Deprecated::IMediaRef;
using kelcore::UTF16String;
using testing::ElementsAre;

inline std::string Saved(const ORX::ORXUnknownRef& inObject) { return Print(*Write(inObject)); }
inline VideoStreamRef VideoOf(const IMediaRef& inMedia) { return VideoStreamRef(inMedia->GetStream(kMediaType_Video)); }
inline AudioStreamRef AudioOf(const IMediaRef& inMedia) { return AudioStreamRef(inMedia->GetStream(kMediaType_Audio)); }

// The element of an object as an older day wrote it.
template <class T>
std::string Element(int inVersion, const std::string& inContent, int inID = 1)
{
    const std::string name = ORX::ImmutableString(T::kClass.name).c_str();
    return "<" + name + " ObjectID='" + std::to_string(inID) + "' ClassID='" + T::kClass.id.AsUTF8String() +
           "' Version='" + std::to_string(inVersion) + "'>" + inContent + "</" + name + ">";
}

template <class T>
ORX::InterfaceRef<T> ReadOld(int inVersion, const std::string& inContent, const std::string& inOthers = "")
{
    ORX::ORXUnknownRef object;
    Serializer::LoadFromString("<KestraneData Version='3'><Root ObjectRef='1'/>" + Element<T>(inVersion, inContent) +
                                   inOthers + "</KestraneData>",
                               kRootKey, nullptr, object);
    return ORX::InterfaceRef<T>(object);
}

// A running engine and a document that notes what its media tell.
struct MediaTest : MediaHost, DocumentTest {
    MediaTest()
    {
        mDocument->onChildMessage = [this](const ORX::Message& message) {
            using namespace Deprecated;
            if (ORX::MessageAs<MediaChangedMessage>(message)) mHeard.push_back("changed");
            if (ORX::MessageAs<MediaOfflineMessage>(message)) mHeard.push_back("offline");
            if (ORX::MessageAs<MediaOnlineMessage>(message)) mHeard.push_back("online");
            if (ORX::MessageAs<MediaPropertiesChangedMessage>(message)) mHeard.push_back("properties");
        };
    }

    MediaRef Add(const IMediaRef& inMedia)
    {
        mDocument->Add(INodePrivateRef(inMedia));
        return MediaRef(inMedia);
    }
    std::vector<std::string> Heard() { return std::exchange(mHeard, {}); }

    // As if its project was saved and opened.
    MediaRef Reopen(const IMediaRef& inMedia, bool inAsPreview = false)
    {
        const MediaRef media(Read(*Write(inMedia)));
        PostProcessContext context;
        media->PostLoad(mLoadSupport, context, inAsPreview);
        return media;
    }

    // Undo gives back the document from before the edit, and redo the one after it.
    void CheckEdit(const IMediaRef& inMedia, const IActionRef& inAction)
    {
        const std::string before = Saved(inMedia);
        mDocument->ExecuteAction(inAction);
        const std::string after = Saved(inMedia);
        EXPECT_NE(after, before);
        mDocument->Undo();
        EXPECT_EQ(Saved(inMedia), before);
        mDocument->Redo();
        EXPECT_EQ(Saved(inMedia), after);
        EXPECT_EQ(Saved(Read(*Write(inMedia))), after);
        EXPECT_EQ(Saved(StreamLoader().Read(*Write(inMedia))), after);
    }

    std::vector<std::string> mHeard;
    const ORX::InterfaceRef<HostLoadSupport> mLoadSupport = ORX::NewInstance<HostLoadSupport>();
};

} // namespace BE::Test
