#include "Submixes.h"

#include <algorithm>

#include "BE/Component/IAudioSendComponent.h"
#include "Effects.h"
#include "Mixer.h"

using namespace BE;
using namespace kelmediatypes;

void LeadThroughSubmix::Commit(ITransaction& transaction) const
{
    transaction.AddAction(MixerOf(mFilm)->CreateAppendSubMixTrackAction(mSubmix));
    transaction.AddAction(MixerOf(mFilm)->CreateAssignAudioTrackAction(mTrack, mSubmix->GetID()));
    transaction.AddAction(SetLevel(mSubmix->GetFader()->GetParam(0), mLevel));
}

void SendToSubmix::Commit(ITransaction& transaction) const
{
    ORX::SInt32 slot = 0; // behind the other sends of the track, or it would take the place of one
    for (const IComponentRef& effect : EffectsOf(mTrack))
        if (const IAudioSendComponentRef send{effect}) slot = std::max(slot, send->GetSendIndex() + 1);
    transaction.AddAction(
        MixerOf(mFilm)->CreateAssignSendAction(mTrack, ORX::UInt32(slot), mSubmix->GetID(), /*pre-fader*/ false));
    const IComponentRef send = EffectsOf(mTrack).back(); // nothing stands behind the last send
    transaction.AddAction(SetLevel(send->GetParam(0), 1));
}
