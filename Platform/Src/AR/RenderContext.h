#pragma once
#include <array>
#include <unordered_map>
#include <unordered_set>

#include "AR/AudioRendererFactory.h"
#include "Frames.h"

namespace AR {

// It is built by one thread. Afterwards only the error changes.
class RenderContext final : public IAudioRenderContext {
    ORX_OBJECT(RenderContext, IAudioRenderContext, RenderContext)
    ORX_INTERFACE_ID(RenderContext, "52c0d7a4-1e9b-4f63-a8d2-7b34e6f09c15")

    struct Settings {
        UInt32 blockFrames;
        TickTime start, end;
        ORX::ImmutableString name;
        bool isRealtimeSpeed, isRecording, isIsolated, ignoresUnfinishedConform, isCloningDisabled,
            isAutomationReadOnly;
    };
    explicit RenderContext(const Settings& inSettings) : mSettings(inSettings) {}

    void Descend() override { ++mDepth; }
    void Ascend() override;
    UInt32 GetBlockFrames() override { return mSettings.blockFrames; }
    bool IsRealtimeSpeed() override { return mSettings.isRealtimeSpeed; }
    bool IsRecording() override { return mSettings.isRecording; }
    void SetRecording(bool inIsRecording) override { mSettings.isRecording = inIsRecording; }
    bool IgnoresUnfinishedConform() override { return mSettings.ignoresUnfinishedConform; }
    TickTime GetRecordStart() override { return mSettings.start; }
    TickTime GetRecordEnd() override { return mSettings.end; }
    bool IsIsolated() override { return mSettings.isIsolated; }
    TickTime GetRenderAhead() override { return {}; } // the caller's thread renders what it is about to play
    ORX::ImmutableString GetName() override { return mSettings.name; }
    bool IsCloningDisabled() override { return mSettings.isCloningDisabled; }
    void SetCloningDisabled(bool inDisabled) override { mSettings.isCloningDisabled = inDisabled; }
    void FinishBuild() override { mRenderers = {}; } // from now on the document may change
    bool IsAutomationReadOnly() override { return mSettings.isAutomationReadOnly; }
    void NoteError(ORX::Result inError) override;
    ORX::Result GetError() override { return mError; }

    // A live parameter, a meter and an effect have a state, so each serves one renderer. True for the first that asks.
    static bool Claim(const IAudioRenderContextRef& inContext, const ORX::ORXUnknownRef& inObject);

    // The first renderer of an owner that has its live controls, and the first that others can be cloned from. They are
    // held weakly, since they hold the context.
    enum Role { kLive, kPrototype };
    void Offer(Role inRole, const ORX::ORXUnknownRef& inOwner, const ORX::WeakReference& inRenderer);
    ORX::ORXUnknownRef Find(Role inRole, const ORX::ORXUnknownRef& inOwner) const;

private:
    Settings mSettings;
    UInt32 mDepth = 0;
    std::atomic<ORX::Result> mError = ORX::kResult_Success;
    std::unordered_set<const ORX::ORXUnknown*> mClaimed;
    std::array<std::unordered_map<const ORX::ORXUnknown*, ORX::WeakReference>, 2> mRenderers; // by role
};
using RenderContextRef = ORX::InterfaceRef<RenderContext>;

// What a renderer reads of a shared value: in an isolated context it stays as it is now. An empty one reads 0.
SharedValue Watch(const IAudioRenderContextRef& inContext, const SharedValue& inValue);

// The end of every creator.
template <class Class, class Interface, class... Args>
ORX::Result Make(ORX::InterfaceRef<Interface>& outObject, Args&&... inArgs)
{
    outObject = ORX::NewInstance<Class>(std::forward<Args>(inArgs)...);
    return ORX::kResult_Success;
}

} // namespace AR
