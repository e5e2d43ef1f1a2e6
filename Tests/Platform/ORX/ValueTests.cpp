/*
 * Checks the value types: interned strings, text helpers, records that are copied on change, and
 * the hash. Strings are compared by handle, so equal texts must yield one handle even when several
 * threads create them together. Shared records are watched through a type that counts its copies
 * and can refuse to be copied. Some tests rely on state of the whole process, such as the string
 * table, the locale variable and the copy counter.
 */
#include <gtest/gtest.h>

#include <thread>

#include "ORX/Hash.h"
#include "ORX/Sharing.h"
#include "ORX/Strings.h"

namespace {

using ORX::ImmutableString;

TEST(ImmutableStrings, AreOneHandleForEachText)
{
    const auto text = ImmutableString::CreateStatic("Opacity");
    // The view ends in the middle of a longer text without a terminator, so the given length has
    // to be respected.
    EXPECT_EQ(text, ImmutableString::CreateDynamic(std::string_view("Opacity, not shown").substr(0, 7)));
    EXPECT_EQ(text, ImmutableString::CreateDynamic(kelcore::UTF16String(u"Opacity")));
    EXPECT_NE(text, ImmutableString::CreateStatic("opacity"));
    EXPECT_STREQ(text.c_str(), "Opacity");
    EXPECT_EQ(ImmutableString::CreateStatic(""), ImmutableString());
    EXPECT_STREQ(ImmutableString().c_str(), "");
}

TEST(ImmutableStrings, AreOrderedByFirstUseAndComparedByText)
{
    // The operator < follows the order of creation while Compare follows the text, so z is less
    // than a in one and greater in the other. Both texts must be new to the program up to here.
    const auto z = ImmutableString::CreateStatic("z was first");
    const auto a = ImmutableString::CreateStatic("a came later");
    EXPECT_LT(ImmutableString(), z);
    EXPECT_LT(z, a);
    // Asking for the text again returns the old handle and does not move it behind a.
    EXPECT_FALSE(a < ImmutableString::CreateStatic("z was first"));
    EXPECT_GT(z.Compare(a), 0);
    EXPECT_EQ(z.Compare(z), 0);
}

// Enough texts to make the table grow several times while others read it.
TEST(ImmutableStrings, AreTheSameOnEveryThread)
{
    constexpr int kTexts = 30000;
    std::vector<ImmutableString> found[4];
    std::vector<std::thread> threads;
    // All four threads create the same texts in the same order, so they often compete to add the
    // same one.
    for (auto& texts : found) {
        threads.emplace_back([&texts] {
            for (int i = 0; i < kTexts; ++i)
                texts.push_back(ImmutableString::CreateDynamic("text " + std::to_string(i)));
        });
    }
    for (std::thread& thread : threads) thread.join();
    for (const auto& texts : found) EXPECT_EQ(texts, found[0]);
    EXPECT_EQ(found[0][kTexts - 1].View(), "text " + std::to_string(kTexts - 1));
}

TEST(Strings, LoseTrailingZerosOfTheFraction)
{
    // Zeros are cut only behind a decimal point, so 100 stays whole, and a point left bare goes
    // too, as in 2.000.
    const std::pair<std::string, std::string> cases[] = {
        {"1.500", "1.5"}, {"2.000", "2"}, {"100", "100"}, {"0.0", "0"}, {"-0.25", "-0.25"}, {"", ""},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(ORX::StringUtils::TrimTrailingZeros(text), expected) << text;
    EXPECT_EQ(ORX::StringUtils::TrimTrailingZeros(kelcore::UTF16String(u"7.10")), u"7.1");
}

TEST(Strings, NameTheLanguageOfTheUser)
{
    const std::pair<const char*, kelcore::UTF16String> cases[] = {
        {"de_AT.UTF-8", u"de_AT"},
        {"eo.UTF-8", u"eo"},
        {"C.UTF-8", u"en_US"},
        {"POSIX", u"en_US"},
    };
    for (const auto& [language, expected] : cases) {
        // The language changes on each turn, so the function must not keep its first answer.
        setenv("LC_ALL", language, 1);
        EXPECT_EQ(ORX::GetLanguageString(), expected) << language;
    }
    unsetenv("LC_ALL");
}

struct Record {
    Record() = default;
    Record(const Record& inOther) : value(inOther.value)
    {
        ++sCopies;
        // Only copying fails. A negative value can still be set in a record that nobody shares.
        if (value < 0) throw std::bad_alloc();
    }
    int value = 0;
    static inline int sCopies = 0;
};

TEST(SharedObjects, AreCopiedOnlyWhenASharedOneChanges)
{
    using Holder = ORX::SharedObject<Record>;
    Record::sCopies = 0;
    Holder first, second;
    first.CreateTag();
    // There is a single holder, so the record is changed in place.
    Holder::ChangeLock(first)->value = 1;
    EXPECT_EQ(Record::sCopies, 0);

    second.Adopt(first);
    // Both holders share the record now. This change copies it once, and first keeps its 1.
    Holder::ChangeLock(second)->value = 2;
    EXPECT_EQ(Record::sCopies, 1);
    EXPECT_EQ(Holder::ReadLock(first)->value, 1);
    EXPECT_EQ(Holder::ReadLock(second)->value, 2);
}

TEST(SharedObjects, KeepTheirRecordWhenACopyThrows)
{
    using Holder = ORX::SharedObject<Record>;
    Holder first;
    first.CreateTag();
    Holder::ChangeLock(first)->value = -1;
    // Shares the record and does not copy it, otherwise the value -1 would throw already here.
    Holder second(first);
    EXPECT_THROW(second.MakeUnique(), std::bad_alloc);
    EXPECT_TRUE(second.SharesRecordWith(first));
    std::thread([&first] {
        EXPECT_EQ(Holder::ReadLock(first)->value, -1);
    }).join(); // waits for ever on a lock left behind
}

// These values lie in project files.
TEST(MixHash, NeverChanges)
{
    ORX::MixHash hash;
    hash.Add("abc", 3);
    EXPECT_EQ(hash.value, (ORX::HashValue{{0xf48ab16d, 0xbbabab48, 0xfbb356ed}}));
    EXPECT_EQ(hash.count, 3u);
    // The count adds up the bytes of both calls, 3 + 5 = 8.
    hash.Add("defgh", 5);
    EXPECT_EQ(hash.count, 8u);
}

} // namespace
