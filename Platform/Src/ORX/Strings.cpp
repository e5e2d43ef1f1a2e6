#include "ORX/Strings.h"

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <memory_resource>
#include <mutex>
#include <new>
#include <vector>

#include "kelcore/Text.h"

namespace ORX {

// A hash table whose readers take no lock: many threads look up the same few keys while they load. Only a text that
// nobody used before is entered under the lock. Never destroyed, since keys are made by the static initialisers of
// other files and used in exit handlers.
class InternTable {
public:
    static InternTable& Get()
    {
        static auto* const sTable = new InternTable;
        return *sTable;
    }

    const ImmutableString::Text* Intern(std::string_view inText)
    {
        const std::size_t hash = Hash(inText);
        if (const Text* found = Find(*mSlots.load(std::memory_order_acquire), hash, inText)) return found;

        const std::lock_guard lock(mLock);
        Slots* slots = mTables.back().get();
        if (const Text* found = Find(*slots, hash, inText)) return found;
        if (mCount >= slots->size() / 2) slots = Grow();
        const Text* const text = MakeText(hash, inText);
        Enter(*slots, text);
        return text;
    }

private:
    using Text = ImmutableString::Text;
    using Slots = std::vector<std::atomic<const Text*>>; // as many as a power of two, half of them free

    InternTable() { AddTable(std::make_unique<Slots>(4096)); }

    // Eight bytes a step, and without a call: a project file asks for a million short names.
    static std::size_t Hash(std::string_view inText) noexcept
    {
        UInt64 hash = inText.size(), word = 0;
        const auto mix = [&] {
            hash = (hash ^ word) * 0x9E3779B97F4A7C15;
            hash ^= hash >> 32;
        };
        if (inText.size() < sizeof word)
            for (const unsigned char c : inText) word = word << 8 | c;
        else
            for (std::size_t at = 0; at < inText.size(); at += sizeof word) {
                mix();
                std::memcpy(&word, inText.data() + std::min(at, inText.size() - sizeof word), sizeof word);
            }
        mix();
        return hash * 0x9E3779B97F4A7C15 >> 32;
    }

    static const Text* Find(const Slots& inSlots, std::size_t inHash, std::string_view inText) noexcept
    {
        for (std::size_t at = inHash;; ++at) {
            const Text* const text = inSlots[at & (inSlots.size() - 1)].load(std::memory_order_acquire);
            if (!text || (text->hash == inHash && std::string_view(text->characters, text->size) == inText))
                return text;
        }
    }

    static void Enter(Slots& ioSlots, const Text* inText) noexcept
    {
        std::size_t at = inText->hash;
        while (ioSlots[at & (ioSlots.size() - 1)].load(std::memory_order_relaxed)) ++at;
        ioSlots[at & (ioSlots.size() - 1)].store(inText, std::memory_order_release);
    }

    const Text* MakeText(std::size_t inHash, std::string_view inText)
    {
        const std::size_t size = std::max(sizeof(Text), offsetof(Text, characters) + inText.size() + 1);
        auto* const text =
            new (mMemory.allocate(size, alignof(Text))) Text{++mCount, UInt32(inText.size()), inHash, {}};
        std::memcpy(text->characters, inText.data(), inText.size());
        text->characters[inText.size()] = '\0';
        return text;
    }

    // The smaller tables stay for those who are still reading them. A text they miss is found under the lock.
    Slots* Grow()
    {
        const Slots& old = *mTables.back();
        auto larger = std::make_unique<Slots>(old.size() * 2);
        for (const auto& text : old)
            if (text) Enter(*larger, text);
        return AddTable(std::move(larger));
    }

    Slots* AddTable(std::unique_ptr<Slots> inSlots)
    {
        mTables.push_back(std::move(inSlots));
        mSlots.store(mTables.back().get(), std::memory_order_release);
        return mTables.back().get();
    }

    std::atomic<const Slots*> mSlots;
    std::mutex mLock;
    std::vector<std::unique_ptr<Slots>> mTables; // the last is in use
    std::pmr::monotonic_buffer_resource mMemory{64 * 1024};
    UInt32 mCount = 0;
};

ImmutableString ImmutableString::CreateDynamic(std::string_view inText)
{
    return inText.empty() ? ImmutableString() : ImmutableString(InternTable::Get().Intern(inText));
}

ImmutableString ImmutableString::CreateDynamic(const kelcore::UTF16String& inText)
{
    return CreateDynamic(kelcore::utility::UTF16to8(inText));
}

int ImmutableString::Compare(const ImmutableString& inOther) const noexcept
{
    return mText == inOther.mText ? 0 : View().compare(inOther.View());
}

kelcore::UTF16String MakeString(std::string_view inText) { return kelcore::utility::UTF8to16(inText); }

std::string MakeStdString(const kelcore::UTF16String& inText) { return kelcore::utility::UTF16to8(inText); }

kelcore::UTF16String GetLanguageString()
{
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* const value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view language(value);
        if (language.starts_with("C.") || language == "C" || language == "POSIX") break;
        return MakeString(language.substr(0, std::min<std::size_t>(5, language.find_first_of(".@"))));
    }
    return u"en_US";
}

} // namespace ORX
