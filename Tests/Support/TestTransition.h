/*
 * Provides a transition with fixed answers and a host that creates it on demand. The match name
 * links the two: the transition puts "KT." before its name, and the host removes that prefix to
 * get the name back. A name without the prefix gives null, as for a plug-in that is not installed.
 */
#pragma once
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Utils/PluginDependencyRegistry.h"
#include "Support/HostFailure.h"
#include "Support/LoadSupport.h"

namespace BE::Test {

// A transition plug-in for pictures or for sound. Its match name is "KT." and its name.
class TestTransition final : public ITransition, public IVideoTransition, public Utils::PluginDependencyRegistry {
    ORX_OBJECT(TestTransition, ITransition, IVideoTransition, Utils::PluginDependencyRegistry, TestTransition)
    ORX_INTERFACE_ID(TestTransition, "257c171a-b797-47f6-aa78-cf2f2cba0101")
    explicit TestTransition(std::string inName = "Wipe", const kelcore::utility::Guid& inMediaType = kMediaType_Video)
        : mName(std::move(inName)), mMediaType(inMediaType)
    {}

    kelcore::utility::Guid GetMediaType() override { return mMediaType; }
    kelcore::UTF16String GetDisplayName() override { return ORX::MakeString(mName); }
    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic("KT." + mName); }
    // The copy gets the name and media type but starts without a sequence.
    ITransitionRef Clone() override { return ORX::NewInstance<TestTransition>(mName, mMediaType); }
    ORX::ORXUnknownRef GetSelf() override { return ITransitionRef(this); }

    std::vector<ORX::UInt8> GetDirections() override { return {4, 1}; }
    MF::BinaryData GetPrivateData() override { return {7, 0, 9}; }
    void SetSequence(const ISequenceRef& inSequence) override { sequence = inSequence.Get(); }

    // A plain pointer that does not keep the sequence alive; compare it, but do not follow it once
    // the sequence may be gone.
    const ISequence* sequence = nullptr; // the one that it was told last

private:
    const std::string mName;
    const kelcore::utility::Guid mMediaType;
};
using TestTransitionRef = ORX::InterfaceRef<TestTransition>;

// A host that has every transition whose match name begins with "KT.".
class TransitionLoadSupport : public HostLoadSupport {
public:
    ITransitionRef CreateTransition(const ORX::ImmutableString& inMatchName) override
    {
        // Comes before the name check, so it also runs for unknown names.
        HostFailure::Strike();
        if (!inMatchName.View().starts_with("KT.")) return nullptr;
        // "KT.Wipe" becomes "Wipe". The media type is left at its default, video.
        return ORX::NewInstance<TestTransition>(std::string(inMatchName.View().substr(3)));
    }
};

} // namespace BE::Test
