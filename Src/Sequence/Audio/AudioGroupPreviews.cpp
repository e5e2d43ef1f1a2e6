#include "Sequence/AudioTrackGroup.h"

namespace BE {

void AudioTrackGroup::GetMulticamPreviewSource(IAudioPreviewSourceRef& outSource, ORX::UInt64) { outSource = nullptr; }

void AudioTrackGroup::RenderMulticamPreview(ORX::UInt64, const IRenderProgressRef&) {}

} // namespace BE
