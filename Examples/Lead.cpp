#include "Lead.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

#include "Expect.h"
#include "Relinking.h"
#include "Sound.h"

using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

// At a time of the pictures the file is at `lead + time * speed`.
struct Sync {
    double lead = 0, speed = 1; // in seconds
    bool operator==(const Sync&) const = default;
};

// More than any old tape recorder. Beyond that the user has marked two claps that do not belong together.
constexpr double kMaxDrift = 0.05;

// Before the bytes of a Sync in the importer preferences, which also hold what others keep there.
constexpr std::string_view kName("\0Recorder", 9);

// Leaves those of others.
Sync TakeSync(MF::BinaryData& ioPrefs)
{
    Sync sync;
    const auto [name, bytes] = std::ranges::search(ioPrefs, kName);
    if (ioPrefs.end() - bytes < std::ptrdiff_t(sizeof sync)) return {};
    std::memcpy(&sync, &*bytes, sizeof sync);
    ioPrefs.erase(name, bytes + sizeof sync);
    const bool isSound =
        std::abs(sync.lead) < 1e6 && std::abs(sync.speed - 1) < kMaxDrift; // nobody has checked the file
    return isSound ? sync : Sync();
}

MF::BinaryData AddSync(MF::BinaryData inOthers, const Sync& inSync)
{
    if (inSync == Sync()) return inOthers; // like any other footage
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&inSync);
    inOthers.insert(inOthers.end(), kName.begin(), kName.end());
    inOthers.insert(inOthers.end(), bytes, bytes + sizeof inSync);
    return inOthers;
}

class SoundInStep final : public Sound {
    ORX_OBJECT(SoundInStep, Sound)
public:
    SoundInStep(const MF::ISourceRef& inSound, const Sync& inSync)
        : mSound(inSound), mLead(std::round(inSync.lead * kAudioRate.GetValue())), mSpeed(inSync.speed),
          mDuration((inSound->GetDuration().ToSeconds() - inSync.lead) / inSync.speed)
    {}

    TickTime GetDuration() override { return mDuration; }

    // Without drift these are the samples of the file. Between two of them a curve leads through four: a straight line
    // would make the sound dull again and again.
    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override
    {
        const double start = mLead + double(inFirstFrame) * mSpeed;
        const auto first = ORX::SInt64(std::floor(start)) - 1;
        AR::AudioBuffer file;
        file.Init(outBuffer.GetChannelCount(), ORX::UInt32(outBuffer.GetFrameCount() * mSpeed) + 5);
        const ORX::Result result = mSound->Read(first, file);
        for (ORX::UInt32 channel = 0; channel < outBuffer.GetChannelCount(); ++channel) {
            float* const samples = outBuffer.GetChannel(channel);
            for (ORX::UInt32 frame = 0; frame < outBuffer.GetFrameCount(); ++frame) {
                const double position = start - double(first) + frame * mSpeed;
                const auto t = float(position - std::floor(position));
                const float* const s = file.GetChannel(channel) + std::size_t(position) - 1;
                samples[frame] =
                    s[1] + t / 2 *
                               (s[2] - s[0] +
                                t * (2 * s[0] - 5 * s[1] + 4 * s[2] - s[3] + t * (3 * (s[1] - s[2]) + s[3] - s[0])));
            }
        }
        return result;
    }

private:
    const AR::IBufferedAudioSourceRef mSound;
    const double mLead, mSpeed; // in samples
    const TickTime mDuration;
};

} // namespace

MF::BinaryData MakeLead(const TickTime& inLead) { return AddSync({}, {inLead.ToSeconds()}); }

MF::ISourceRef PlayInStep(const MF::ISourceRef& inSound, MF::BinaryData inImporterPrefs)
{
    const Sync sync = TakeSync(inImporterPrefs);
    if (sync == Sync()) return inSound;
    const auto sound = ORX::NewInstance<SoundInStep>(inSound, sync);
    return sound->GetDuration() > kTime_Zero ? MF::ISourceRef(sound) : nullptr;
}

bool HasLead(MF::BinaryData inImporterPrefs) { return TakeSync(inImporterPrefs) != Sync(); }

IActionRef CreateSyncAction(const IMasterClipRef& inTake, const Clap& inClap, const std::optional<Clap>& inLast)
{
    const IMediaRef sound = GetMedia(inTake->GetClip(kMediaType_Audio, 0));
    MF::BinaryData prefs = sound->GetImporterPrefs();
    Sync sync = TakeSync(prefs);
    const double clap = sync.lead + inClap.mHeard.ToSeconds() * sync.speed; // in the file
    if (inLast) {
        const double change = (inLast->mHeard - inClap.mHeard).ToSeconds() / (inLast->mSeen - inClap.mSeen).ToSeconds();
        sync.speed *= change;
        Expect(std::abs(sync.speed - 1) < kMaxDrift, "the same claps in both files");
    }
    sync.lead = clap - inClap.mSeen.ToSeconds() * sync.speed;
    return sound->CreateSetImporterPrefsAction(AddSync(prefs, sync));
}
