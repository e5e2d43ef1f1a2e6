#include <unordered_map>

#include "InletRenderer.h"
#include "RecentSound.h"
#include "RenderContext.h"
#include "TrackRenderer.h"

namespace AR {

namespace {

// Where a mix plays, and what of it.
class MixPlace : public Generator, public IAudioCameraMix {
    ORX_PART(MixPlace, Generator, IAudioCameraMix)
public:
    void PlayOnly(UInt64 inClipTrackIndex) final { mCamera = inClipTrackIndex; }
    void SetHasEffects(bool inHasEffects) final { mHasEffects = inHasEffects; }

protected:
    using Camera = std::optional<UInt64>; // the clip track that plays alone; none: they all do
    using Generator::Generator;

    template <class Place, class... Args>
    GeneratorRef CreateCopyOf(Args&&... inArgs) const
    {
        const auto copy = ORX::NewInstance<Place>(std::forward<Args>(inArgs)...);
        copy->mCamera = mCamera;
        copy->mHasEffects = mHasEffects;
        return copy;
    }

    Camera mCamera;
    bool mHasEffects = true;
};

// Plays the last of its inputs and the others as far as they feed it or record, each once for a block.
//
// Every track runs ahead by as much as the slowest way from it to the output takes; the other ways are made that slow:
//
//     track (lead 30) -- effect (20) --> submix (lead 10) -- effect (10) --> master (lead 0)
//                                    \-- send ------------ delay line (10) --/
class MixRenderer final : public MixPlace, public IAudioRecordCompletion {
    ORX_BROKERED_OBJECT(MixRenderer, MixPlace, IAudioRecordCompletion, MixRenderer)
    ORX_INTERFACE_ID(MixRenderer, "afeb106d-1918-4de8-9b9a-892e43a79535")

    MixRenderer(const Format& inFormat, Generators inTracks, ORX::ORXUnknownRef inOwner)
        : MixPlace(inFormat, std::move(inTracks)), mOwner(std::move(inOwner))
    {}
    ~MixRenderer() override { Disconnect(); }

    void Complete(std::vector<IAudioRecordRef>& ioRecords) override
    {
        for (const GeneratorRef& input : mInputs)
            if (const IAudioRecordCompletionRef recorder{input}) recorder->Complete(ioRecords);
    }

    // While it rests at its own place, another place of the same sequence may borrow it.
    bool LendTo(const Generator& inPlace)
    {
        if (!mPlayer) mPlayer = &inPlace;
        return mPlayer == &inPlace;
    }
    void TakeBack(const Generator& inPlace)
    {
        if (mPlayer == &inPlace) Generator::Rest();
    }
    void Rest() override
    {
        if (!mPlayer || mPlayer == this) Generator::Rest();
    }

    // A place that goes on where another one ends first hears again what that one has played, which fills the effects
    // behind this mix. Those within it run on:
    //
    //     |   one place   |
    //               | heard again |   the other   |
    void PassOn(const Generator& inFrom, const Generator& inTo)
    {
        if (mPlayer != &inFrom) return;
        mPlayer = &inTo;
        mIsHeardAgain = true;
    }
    void Remember() { mRecent.emplace(mFormat.channels, FrameAt(2 * RunIn::kLongestInPlayback, mFormat.rate)); }

    void Play(const TickTime& inTime, AudioBuffer& outBuffer, const Camera& inCamera)
    {
        if (mInputs.empty()) return Silence(outBuffer);
        const SInt64 frame = FrameFrom(inTime, mFormat.rate);
        const UInt32 known = mIsHeardAgain && mPlayedCamera == inCamera ? mRecent->Read(frame, outBuffer) : 0;
        if (known == outBuffer.GetFrameCount()) return;
        mIsHeardAgain = false;
        Window unknown(outBuffer, known, outBuffer.GetFrameCount() - known);
        PlayOn(frame + known, unknown, inCamera);
        if (mRecent) mRecent->Add(frame + known, unknown);
    }

private:
    void PlayOn(SInt64 inFrame, AudioBuffer& outBuffer, const Camera& inCamera)
    {
        if (mNodes.empty()) Connect();
        const bool isOtherCamera = std::exchange(mPlayedCamera, inCamera) != inCamera;
        if (mContinuity.IsSeek(inFrame, outBuffer.GetFrameCount()) || isOtherCamera) {
            SInt64 longestLead = 0;
            for (const std::size_t index : mOrder) {
                longestLead = std::max(longestLead, mNodes[index].lead);
                if (mNodes[index].track) mNodes[index].track->Seek(inFrame);
            }
            Scratch swallowed;
            Preroll(inFrame, longestLead, mFormat.blockFrames,
                    [&](SInt64 inFirst, UInt32 inCount) { Run(inFirst, swallowed.Get(mFormat.channels, inCount)); });
        }
        Run(inFrame, outBuffer);
    }

    // A place where sound leaves a track: a send, or its output.
    struct Tap {
        std::size_t node;
        std::size_t order; // the tracks as they are listed, the sends of each before its output
        const ISend* send;
        SInt64 delay;
    };
    using Taps = std::unordered_map<const ORX::ORXUnknown*, Tap>;

    struct Node {
        TrackRendererRef track; // empty for silence and for the file that stands in for a track
        InletRendererRef inlet;
        std::vector<Tap> feeds;
        SInt64 lead = 0;
        enum { kUnseen, kOnTheWay, kDone } state = kUnseen;
        Scratch output;
    };

    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        mPlayer = this;
        Play(inTime, outBuffer, mCamera);
    }

    bool IsOff(std::size_t inIndex) const
    {
        const Node& node = mNodes[inIndex];
        return mPlayedCamera && mPlayedCamera != inIndex && node.track && node.track->HasItems();
    }

    void Run(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        for (const std::size_t index : mOrder) {
            if (IsOff(index)) continue;
            Node& node = mNodes[index];
            const UInt32 channels = mInputs[index]->GetFormat().channels;
            AudioBuffer& output = index == mOrder.back() ? outBuffer
                                                         : node.output.Get(channels ? channels : mFormat.channels,
                                                                           outBuffer.GetFrameCount());
            if (node.track)
                node.track->Run(inFrame + node.lead, output);
            else
                mInputs[index]->Render(TickTime(inFrame + node.lead, mFormat.rate), output);
        }
    }

    void Connect()
    {
        mNodes = std::vector<Node>(mInputs.size());
        Taps taps;
        for (std::size_t index = 0; index < mNodes.size(); ++index) AddNode(index, taps);
        for (std::size_t index = 0; index + 1 < mNodes.size(); ++index)
            if (mNodes[index].track && mNodes[index].track->IsRecording()) Visit(index, taps);
        Visit(mNodes.size() - 1, taps);
        FindLeads();
        for (const std::size_t index : mOrder)
            for (const Tap& tap : mNodes[index].feeds) {
                const SInt64 early = mNodes[tap.node].lead - tap.delay - mNodes[index].lead;
                mNodes[index].inlet->Connect([this, tap] { return GetSignal(tap); },
                                             UInt32(std::max<SInt64>(early, 0)));
            }
    }

    void AddNode(std::size_t inIndex, Taps& ioTaps)
    {
        Node& node = mNodes[inIndex];
        const auto addTap = [&](const ORX::ORXUnknown* inOwner, const ISend* inSend, SInt64 inDelay) {
            ioTaps.emplace(inOwner, Tap{inIndex, ioTaps.size(), inSend, inDelay});
        };
        node.track = TrackRendererRef(mInputs[inIndex]);
        if (node.track) {
            node.inlet = InletRendererRef(node.track->GetInputs().front());
            for (const auto& [send, delay] : node.track->GetChain().GetSends()) addTap(send->GetOwner(), send, delay);
        }
        addTap(mInputs[inIndex]->GetOwner(), nullptr, node.track ? node.track->GetChain().GetDelay() : 0);
    }

    // Puts a node into the order behind those that feed it. A way that would close a circle is left out.
    void Visit(std::size_t inIndex, const Taps& inTaps)
    {
        Node& node = mNodes[inIndex];
        node.state = Node::kOnTheWay;
        if (node.inlet)
            for (const ORX::ORXUnknownRef& owner : node.inlet->GetOwners())
                if (const auto tap = inTaps.find(owner.Get()); tap != inTaps.end()) node.feeds.push_back(tap->second);

        // Undo changes the order of an inlet's list, and a sum of floats must not change with it.
        std::ranges::sort(node.feeds, {}, &Tap::order);
        std::erase_if(node.feeds, [&](const Tap& inTap) { return mNodes[inTap.node].state == Node::kOnTheWay; });
        for (const Tap& tap : node.feeds)
            if (mNodes[tap.node].state == Node::kUnseen) Visit(tap.node, inTaps);
        node.state = Node::kDone;
        mOrder.push_back(inIndex);
    }

    // What a track records cannot be read ahead; it is heard late instead.
    void FindLeads()
    {
        Node& last = mNodes.back();
        last.lead = last.track ? last.track->GetChain().GetDelay() : 0;
        for (auto index = mOrder.rbegin(); index != mOrder.rend(); ++index) {
            Node& node = mNodes[*index];
            if (node.track && node.track->IsRecording()) node.lead = 0;
            for (const Tap& tap : node.feeds)
                mNodes[tap.node].lead = std::max(mNodes[tap.node].lead, tap.delay + node.lead);
        }
    }

    const AudioBuffer* GetSignal(const Tap& inTap) const
    {
        const Node& node = mNodes[inTap.node];
        if (IsOff(inTap.node) || (node.track && node.track->WasMuted())) return nullptr;
        return inTap.send ? &inTap.send->GetLastBlock() : &node.output.GetLast();
    }

    void Disconnect()
    {
        for (const Node& node : mNodes)
            if (node.inlet) node.inlet->Disconnect();
        mNodes.clear();
        mOrder.clear();
    }

    GeneratorRef CreateCopy(Generators inInputs) const override
    {
        return CreateCopyOf<MixRenderer>(mFormat, std::move(inInputs), mOwner);
    }
    void OnPrepare() override { mPlayer = nullptr; }
    void OnFinish() override { mPlayer = this; }
    void OnRest() override
    {
        Disconnect();
        mContinuity.Break();
        mPlayer = nullptr;
        if (mRecent) mRecent->Forget();
    }

    const ORX::ORXUnknownRef mOwner; // held, so that no other can take its address while the context knows it
    std::vector<Node> mNodes;        // one for each input, while it plays
    std::vector<std::size_t> mOrder;
    Continuity mContinuity;
    Camera mPlayedCamera;
    std::optional<RecentSound> mRecent; // only where further places may go on with it
    bool mIsHeardAgain = false;
    const Generator* mPlayer = this; // the place that it plays at; nobody borrows it before it is prepared
};
using MixRendererRef = ORX::InterfaceRef<MixRenderer>;

// Plays a sequence at a further place. It borrows the mix with the live controls whenever that is free. Else it has a
// clone, which exists only while it plays.
class CloneRenderer final : public MixPlace {
    ORX_OBJECT(CloneRenderer, MixPlace)
public:
    CloneRenderer(const GeneratorRef& inPrototype, const MixRendererRef& inLive)
        : MixPlace(inPrototype->GetFormat()), mPrototype(inPrototype), mLive(inLive)
    {
        if (mLive) mLive->Remember();
    }

    void GoOnFrom(Generator& inBefore) override
    {
        if (!mLive) return;
        mLive->PassOn(inBefore, *this);
        auto* const before = dynamic_cast<CloneRenderer*>(&inBefore);
        if (!before || before->mLive != mLive || !before->mClone || mClone) return;
        mClone = std::exchange(before->mClone, nullptr);
        mClone->PassOn(*before, *this);
    }

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        const SInt64 frame = FrameFrom(inTime, mFormat.rate);
        if (mContinuity.IsSeek(frame, outBuffer.GetFrameCount())) mFirstPlayed = frame;
        const bool isBorrowing = mLive && mLive->LendTo(*this);
        if (!isBorrowing) {
            mCaughtUp = 0;
            if (!mClone) MakeClone(frame);
        }
        (mClone ? mClone : mLive)->Play(inTime, outBuffer, mCamera);
        if (isBorrowing && mClone && !RunIn::IsUnderWay()) CatchUp(inTime, outBuffer.GetFrameCount());
    }

    // Once the live mix is free it plays along, unheard, until its effects know what has been heard:
    //
    //     |   clone   - - - - |
    //                 | unheard |   live mix   |
    void CatchUp(const TickTime& inTime, UInt32 inFrames)
    {
        const RunIn runIn;
        mLive->Play(inTime, mUnheard.Get(mFormat.channels, inFrames), mCamera);
        mCaughtUp += inFrames;
        if (!mHasEffects || mCaughtUp >= FrameAt(RunIn::kLongestInPlayback, mFormat.rate)) DropClone();
    }

    // When the live mix is taken away there is no time for that: the clone hears what has just been played.
    void MakeClone(SInt64 inFrame)
    {
        mClone = MixRendererRef(mPrototype->Clone());
        mClone->Prepare();
        mClone->LendTo(*this);
        if (mLive) mClone->Remember();
        if (!mHasEffects) return;

        const RunIn runIn;
        const SInt64 longest = FrameAt(RunIn::kLongestInPlayback, mFormat.rate);
        Preroll(inFrame, std::min(inFrame - mFirstPlayed, longest), mFormat.blockFrames,
                [&](SInt64 inFirst, UInt32 inCount) {
                    mClone->Play(TickTime(inFirst, mFormat.rate), mUnheard.Get(mFormat.channels, inCount), mCamera);
                });
    }
    void DropClone()
    {
        if (const MixRendererRef clone = std::exchange(mClone, nullptr)) clone->Finish();
        mCaughtUp = 0;
        mUnheard.Free();
    }

    GeneratorRef CreateCopy(Generators) const override { return CreateCopyOf<CloneRenderer>(mPrototype, mLive); }
    void OnFinish() override { OnRest(); }
    void OnRest() override
    {
        mContinuity.Break();
        if (mLive) mLive->TakeBack(*this);
        DropClone();
    }

    const GeneratorRef mPrototype;
    const MixRendererRef mLive; // none in an export
    MixRendererRef mClone;      // heard while there is one
    Continuity mContinuity;
    SInt64 mFirstPlayed = 0; // since the last seek
    SInt64 mCaughtUp = 0;    // frames that the live mix has played along
    Scratch mUnheard;
};

} // namespace

ORX::Result AudioRendererFactory::CreateAudioTrackGroupRenderer(
    Context inContext, Rate inRate, const AudioGenerators& inTracks, const std::vector<std::vector<DelayDependency>>&,
    const std::vector<TickTime>&, MF::AudioChannelType inChannelType, Owner inOwner, IAudioGeneratorRef& outGenerator)
{
    const auto format = MakeFormat(inContext, inRate, inChannelType);
    if (!format) return ORX::kResult_Failure;

    Generators tracks;
    for (const IAudioGeneratorRef& track : inTracks) tracks.push_back(Generator::From(track));
    const auto mix = ORX::NewInstance<MixRenderer>(*format, std::move(tracks), inOwner);
    outGenerator = mix;
    const RenderContextRef context(inContext);
    if (!context) return ORX::kResult_Success;
    context->Offer(mix->CanClone() ? RenderContext::kPrototype : RenderContext::kLive, inOwner,
                   mix->GetWeakReference());
    if (inContext->IsCloningDisabled() || !mix->CanClone()) return ORX::kResult_Success;
    if (const MixRendererRef live{context->Find(RenderContext::kLive, inOwner)})
        outGenerator = ORX::NewInstance<CloneRenderer>(mix, live);
    return ORX::kResult_Success;
}

ORX::Result AudioRendererFactory::CreateAudioTrackGroupRendererViaCloning(Context inContext, Rate inRate, Owner inOwner,
                                                                          IAudioGeneratorRef& outGenerator)
{
    const RenderContextRef context(inContext);
    if (inContext->IsCloningDisabled() || !context) return ORX::kResult_Failure;
    const GeneratorRef prototype(context->Find(RenderContext::kPrototype, inOwner));
    if (!prototype || prototype->GetFormat().rate != inRate) return ORX::kResult_Failure;
    return Make<CloneRenderer>(outGenerator, prototype, MixRendererRef(context->Find(RenderContext::kLive, inOwner)));
}

} // namespace AR
