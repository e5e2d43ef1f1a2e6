#include "RenderContext.h"

#include <cassert>

namespace AR {

void RenderContext::Ascend()
{
    assert(mDepth > 0);
    --mDepth;
}

void RenderContext::NoteError(ORX::Result inError)
{
    ORX::Result none = ORX::kResult_Success;
    if (!ORX::ResultSucceeded(inError)) mError.compare_exchange_strong(none, inError);
}

bool RenderContext::Claim(const IAudioRenderContextRef& inContext, const ORX::ORXUnknownRef& inObject)
{
    const RenderContextRef context(inContext);
    return !context || context->mClaimed.insert(inObject.Get()).second;
}

void RenderContext::Offer(Role inRole, const ORX::ORXUnknownRef& inOwner, const ORX::WeakReference& inRenderer)
{
    if (inOwner && !IsCloningDisabled() && !Find(inRole, inOwner)) mRenderers[inRole][inOwner.Get()] = inRenderer;
}

ORX::ORXUnknownRef RenderContext::Find(Role inRole, const ORX::ORXUnknownRef& inOwner) const
{
    const auto found = mRenderers[inRole].find(inOwner.Get());
    return found == mRenderers[inRole].end() ? nullptr : ORX::LockedWeakReference(found->second);
}

SharedValue Watch(const IAudioRenderContextRef& inContext, const SharedValue& inValue)
{
    if (inValue && !inContext->IsIsolated()) return inValue;
    return std::make_shared<ORX::AtomicValue>(inValue ? inValue->load() : 0);
}

ORX::Result AudioRendererFactory::CreateAudioRenderContext(
    UInt32 inBlockFrames, bool inIsRealtimeSpeed, bool inIsRecording, Time inStart, Time inEnd, UInt32, Time,
    const AudioPrefetchRanges&, const ORX::ImmutableString& inName, bool inIsIsolated, bool inIgnoresUnfinishedConform,
    bool inIsCloningDisabled, bool inIsAutomationReadOnly, IAudioRenderContextRef& outContext)
{
    if (inBlockFrames == 0) return ORX::kResult_Failure;
    return Make<RenderContext>(outContext,
                               RenderContext::Settings{inBlockFrames, inStart, inEnd, inName, inIsRealtimeSpeed,
                                                       inIsRecording, inIsIsolated, inIgnoresUnfinishedConform,
                                                       inIsCloningDisabled, inIsAutomationReadOnly});
}

} // namespace AR
