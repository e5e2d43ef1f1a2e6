/*
 * Checks how poolers merge waiting change messages into one, and how the database finds the pooler
 * for a message type. The three message types carry a char as subject, so results are easy to
 * compare.
 */
#include "BE/Core/ChangeMessages.h"

#include "Support/MergedMessage.h"

namespace BE {

struct SpanMessage : RangeChangeMessage<SpanMessage, char> {
    using Base::Base;
};
struct OneMessage : ChangeMessage<OneMessage, char> {
    using Base::Base;
};
struct ManyMessage : PluralChangeMessage<ManyMessage, OneMessage> {
    using Base::Base;
};

TEST(MessagePoolers, SimpleOneKeepsTheFirst)
{
    const auto kept =
        Merge<OneMessage>(SimpleMessagePooler<OneMessage>(), {OneMessage('A').Clone(), OneMessage('B').Clone()});
    EXPECT_EQ(kept->subject, 'A');
}

TEST(MessagePoolers, RangeGrows)
{
    using kelmediatypes::TickTime;
    const auto span = [](int start, int end) { return SpanMessage('A', TickTime(start), TickTime(end)).Clone(); };
    // The start becomes the smallest, 5, and the end the largest, 20. The reversed span from 30 to
    // 0 exceeds neither, so it changes nothing.
    const auto kept = Merge<SpanMessage>(RangeMessagePooler<SpanMessage>(), {span(10, 20), span(5, 15), span(30, 0)});
    EXPECT_EQ(kept->start, TickTime(5));
    EXPECT_EQ(kept->end, TickTime(20));
}

TEST(MessagePoolers, SubjectsAreGathered)
{
    const VectorMessagePooler<OneMessage, ManyMessage> pooler;
    const auto other = std::make_shared<ManyMessage>(OneMessage('B'));
    // Single and plural messages mix, and their subjects keep order and duplicates. Calling
    // Combine directly with a single message first throws.
    const auto kept = Merge<ManyMessage>(pooler, {OneMessage('A').Clone(), other, OneMessage('A').Clone()});
    EXPECT_EQ(kept->subjects, (std::vector{'A', 'B', 'A'}));
    EXPECT_THROW(pooler.Combine(OneMessage('A').Clone(), other), kelcore::config::Error);
}

TEST(MessagePoolers, FirstPoolerOfATypeStays)
{
    AddPooler<SimpleMessagePooler<OneMessage>>();
    const MessagePoolerBase* const first = MessagePoolerDatabase::FindPooler(OneMessage::GetID());
    // OneMessage already has a pooler and keeps it, but the same call still registers ManyMessage.
    // The null check below needs SpanMessage to stay unregistered in this process.
    AddPooler<VectorMessagePooler<OneMessage, ManyMessage>>();
    EXPECT_EQ(MessagePoolerDatabase::FindPooler(OneMessage::GetID()), first);
    EXPECT_NE(MessagePoolerDatabase::FindPooler(ManyMessage::GetID()), nullptr);
    EXPECT_EQ(MessagePoolerDatabase::FindPooler(SpanMessage::GetID()), nullptr);
}

TEST(MessagePoolers, ServeUntilTheProcessEnds)
{
    struct LateMessage : ChangeMessage<LateMessage, char> {
        using Base::Base;
    };
    struct AtExit {
        ~AtExit() { MessagePoolerDatabase::FindPooler(LateMessage::GetID())->Prepare(LateMessage('A').Clone()); }
    };
    const auto exit = [] {
        static const AtExit sAtExit; // made before the pooler, so it goes after it
        AddPooler<SimpleMessagePooler<LateMessage>>();
        std::exit(0);
    };
    // Runs in a child process, where std::exit destroys the statics. A pooler gone too early would
    // crash the destructor and spoil the exit code of 0.
    EXPECT_EXIT(exit(), testing::ExitedWithCode(0), "");
}

} // namespace BE
