#pragma once
#include "AR/AudioRenderContext.h"
#include "kelcore/Contract.h"

namespace BE {

// Keeps a render context one level deeper for as long as it lives.
class StackAudioRenderContextDescender {
public:
    explicit StackAudioRenderContextDescender(const AR::IAudioRenderContextRef& inContext) : mContext(inContext)
    {
        KEL_REQUIRE(mContext != NULL);
        mContext->Descend();
    }
    ~StackAudioRenderContextDescender() { mContext->Ascend(); }
    StackAudioRenderContextDescender(const StackAudioRenderContextDescender&) = delete;
    StackAudioRenderContextDescender& operator=(const StackAudioRenderContextDescender&) = delete;

private:
    const AR::IAudioRenderContextRef mContext;
};

} // namespace BE
