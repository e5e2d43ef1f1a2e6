#include "AR/AudioRenderer.h"

#include "AR/AudioChannelMix.h"
#include "AR/AudioWaveform.h"

namespace AR {

static ORX::InterfaceRef<ORX::ThreadedWorkQueue> sWaveformQueue;

void Initialize()
{
    AudioChannelMix::Set51MixdownType(k51Mixdown_All);
    if (sWaveformQueue) return;
    sWaveformQueue = ORX::NewInstance<ORX::ThreadedWorkQueue>();
    sWaveformQueue->Initialize(0, 0, u"Waveforms", u"");
}

void Shutdown()
{
    if (sWaveformQueue) sWaveformQueue->Stop();
    sWaveformQueue = nullptr;
}

ORX::InterfaceRef<ORX::ThreadedWorkQueue> AudioWaveformQueue::GetQueue() { return sWaveformQueue; }

} // namespace AR
