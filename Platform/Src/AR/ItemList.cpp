/*
 * Plays the items of a track one after the other, with silence in the gaps. Create turns them into
 * sorted spans of frames; Generate finds those that a block touches, and Enter exchanges the
 * players where one span gives way to the next. Items with a lead are played unheard before their
 * start. The original plays the items themselves, whereas a clone shares the spans and makes
 * clones of the items as it gets to them, so the shared items are prepared and finished by the
 * original alone.
 */
#include "ItemList.h"

#include <limits>

#include "Clock.h"
#include "TransitionRenderer.h"

namespace AR {

GeneratorRef ItemList::Create(const Format& inFormat, const std::vector<IAudioTrackRenderableItemRef>& inItems)
{
    auto spans = std::make_shared<Spans>();
    spans->reserve(inItems.size());
    bool canClone = true;
    for (const IAudioTrackRenderableItemRef& placed : inItems) {
        const GeneratorRef item = Generator::From(IAudioGeneratorRef(placed));
        const SInt64 free = spans->empty() ? std::numeric_limits<SInt64>::min() : spans->back().end;
        // The items have to come in the order of time. An overlap goes to the earlier one: 0 to
        // 100 and 90 to 200 become 0 to 100 and 100 to 200, and a further 50 to 80 is dropped. The
        // origin is kept, so a shortened item still plays what belongs at its place.
        const SInt64 first = std::max(free, FrameAt(placed->GetStart(), inFormat.rate));
        const SInt64 end = FrameAt(placed->GetEnd(), inFormat.rate);
        if (first >= end || item->IsSilent()) continue;
        spans->push_back({first, end, placed->GetOrigin(), item});
        canClone &= item->CanClone();
    }
    return ORX::NewInstance<ItemList>(inFormat, std::move(spans), canClone, false);
}

ItemList::ItemList(const Format& inFormat, std::shared_ptr<const Spans> inSpans, bool inCanClone, bool inIsClone)
    : Generator(inFormat, {}, inCanClone), mSpans(std::move(inSpans)), mIsClone(inIsClone)
{}

void ItemList::Generate(const TickTime& inTime, AudioBuffer& outBuffer)
{
    const Spans& spans = *mSpans;
    const SInt64 first = FrameFrom(inTime, mFormat.rate), end = first + outBuffer.GetFrameCount();
    if (mContinuity.IsSeek(first, outBuffer.GetFrameCount())) {
        // Has to come before mNextSpan moves, because it rests the items from there up to
        // mAheadEnd.
        StopAhead();
        mNextSpan = std::size_t(std::ranges::upper_bound(spans, first, {}, &Span::end) - spans.begin());
        mFirstPlayed = first;
    }
    const auto play = [&](const Span& inSpan, SInt64 inFrame, AudioBuffer& out) {
        Generator& item = Enter(inSpan);
        const TickTime played(inFrame - mFirstPlayed, mFormat.rate);
        for (const Player& player : mPlayers) player.generator->SetPlayedBefore(played);
        item.RenderOnTrack(TickTime(inFrame, mFormat.rate) - inSpan.origin, out);
    };
    while (mNextSpan < spans.size() && spans[mNextSpan].end <= first) ++mNextSpan;
    // Comes before anything is heard: an item that begins inside this block is first run up to its
    // start and then goes on from there, without a seek.
    PlayAhead(first, end);
    if (mNextSpan < spans.size() && spans[mNextSpan].first <= first && spans[mNextSpan].end >= end)
        return play(spans[mNextSpan], first, outBuffer);

    Silence(outBuffer);
    for (std::size_t index = mNextSpan; index < spans.size() && spans[index].first < end; ++index) {
        const SInt64 from = std::max(first, spans[index].first), to = std::min(end, spans[index].end);
        Window part(outBuffer, UInt32(from - first), UInt32(to - from));
        play(spans[index], from, part);
    }
    // A span that ends exactly with the block is kept, so that the next one can still go on from
    // its players.
    if (mCurrentSpan && mCurrentSpan->end < end) Leave();
}

// The items behind a cut, so that their effects know what came before:
//
//     |      A      |
//           - - - - | B |
//             - - - - - |   C   |
void ItemList::PlayAhead(SInt64 inFirst, SInt64 inEnd)
{
    if (mIsClone) return;
    const Spans& spans = *mSpans;
    const SInt64 farthest = inFirst + FrameAt(IAudioItemRunIn::kLongest, mFormat.rate);
    const RunIn runIn;
    for (std::size_t index = mNextSpan; index < spans.size() && spans[index].first <= farthest; ++index) {
        const Span& span = spans[index];
        const TickTime lead = span.item->GetLead();
        if (span.first <= inFirst || span.first - inFirst > FrameAt(lead, mFormat.rate)) continue;

        // The item is told how long it has run unheard, which is no longer than the track itself
        // has played since the last seek.
        const SInt64 start = std::max(FrameAt(span.origin - lead, mFormat.rate), mFirstPlayed);
        mAheadEnd = std::max(mAheadEnd, index + 1);
        span.item->SetPlayedBefore(TickTime(inFirst - start, mFormat.rate));
        span.item->RenderOnTrack(TickTime(inFirst, mFormat.rate) - span.origin,
                                 mUnheard.Get(mFormat.channels, UInt32(std::min(inEnd, span.first) - inFirst)));
    }
}

void ItemList::StopAhead()
{
    for (std::size_t index = mNextSpan; index < mAheadEnd; ++index) (*mSpans)[index].item->Rest();
    mAheadEnd = 0;
    mUnheard.Free();
}

// An item that goes on playing in a transition, or after one, keeps its player: its effects run on without a seek.
Generator& ItemList::Enter(const Span& inSpan)
{
    if (mCurrentSpan != &inSpan) {
        const bool isTransition = bool(ORX::InterfaceRef<TransitionRenderer>(inSpan.item));
        std::vector<Player> players;
        Generators generators;
        for (const GeneratorRef& item : isTransition ? inSpan.item->GetInputs() : Generators{inSpan.item}) {
            generators.push_back(TakePlayer(item));
            players.push_back({item.Get(), generators.back()});
        }
        // After a seek into the middle of a span, the old players were somewhere else and have
        // nothing to pass on. Otherwise those left in mPlayers end here, and must be asked before
        // Leave rests them.
        if (mFirstPlayed < inSpan.first) // it has played up to here
            for (const Player& next : players)
                for (const Player& last : mPlayers) next.generator->GoOnFrom(*last.generator);
        Leave();
        mCurrentSpan = &inSpan;
        mPlayers = std::move(players);
        if (isTransition) mTransition = mIsClone ? inSpan.item->CloneWith(std::move(generators)) : inSpan.item;
    }
    return mTransition ? *mTransition : *mPlayers.front().generator;
}

GeneratorRef ItemList::TakePlayer(const GeneratorRef& inItem)
{
    // Taking the player out of the list is what saves it from the Leave that follows in Enter.
    if (const auto playing = std::ranges::find(mPlayers, inItem.Get(), &Player::item); playing != mPlayers.end()) {
        const GeneratorRef generator = playing->generator;
        mPlayers.erase(playing);
        return generator;
    }
    if (!mIsClone) return inItem;
    const GeneratorRef clone = inItem->Clone();
    clone->Prepare();
    return clone;
}

void ItemList::Leave()
{
    // Without its inputs, because one side may already have moved on to the next span and must
    // keep playing. Those that stayed behind are in mPlayers.
    if (mTransition) mTransition->RestAlone();
    for (const Player& player : mPlayers) {
        if (mIsClone)
            player.generator->Finish();
        else
            player.generator->Rest();
    }
    mCurrentSpan = nullptr;
    mTransition = nullptr;
    mPlayers.clear();
}

GeneratorRef ItemList::CreateCopy(Generators) const { return ORX::NewInstance<ItemList>(mFormat, mSpans, true, true); }

void ItemList::OnPrepare()
{
    if (mIsClone) return;
    for (const Span& span : *mSpans) span.item->Prepare();
}

void ItemList::OnFinish()
{
    if (mIsClone) return Leave();
    for (const Span& span : *mSpans) span.item->Finish();
}

void ItemList::OnRest()
{
    StopAhead();
    Leave();
    mContinuity.Break();
}

} // namespace AR
