#pragma once
#include "Generator.h"

namespace AR {

// The items of a clip track as one generator. Only those that play take memory for it.
//
// A clone shares the list, and clones an item when it reaches it: a cut of a nested sequence costs what it plays.
class ItemList final : public Generator {
    ORX_OBJECT(ItemList, Generator)
public:
    static GeneratorRef Create(const Format& inFormat, const std::vector<IAudioTrackRenderableItemRef>& inItems);

    struct Span {
        SInt64 first, end; // frames
        TickTime origin;
        GeneratorRef item;
    };
    using Spans = std::vector<Span>;
    ItemList(const Format& inFormat, std::shared_ptr<const Spans> inSpans, bool inCanClone, bool inIsClone);

private:
    // An item in use, and what plays in its place: itself or its clone.
    struct Player {
        const Generator* item;
        GeneratorRef generator;
    };

    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override;
    GeneratorRef CreateCopy(Generators) const override;
    void OnPrepare() override;
    void OnFinish() override;
    void OnRest() override;

    void PlayAhead(SInt64 inFirst, SInt64 inEnd);
    void StopAhead();
    Generator& Enter(const Span& inSpan);
    GeneratorRef TakePlayer(const GeneratorRef& inItem);
    void Leave();

    const std::shared_ptr<const Spans> mSpans; // in the order of time, none over another
    const bool mIsClone;
    Continuity mContinuity;
    SInt64 mFirstPlayed = 0; // since the last seek
    std::size_t mNextSpan = 0;
    const Span* mCurrentSpan = nullptr;
    std::size_t mAheadEnd = 0; // behind the last item that plays unheard
    Scratch mUnheard;
    GeneratorRef mTransition;     // while one plays
    std::vector<Player> mPlayers; // the item that plays, or the two sides of the transition
};

} // namespace AR
