#include "ORX/Strings.h"

#include <cstdlib>
#include <cstring>
#include <memory_resource>
#include <mutex>
#include <new>
#include <unordered_map>

#include "kelcore/Text.h"

namespace ORX {

// Never destroyed: keys are made by the static initialisers of other files and used in exit handlers.
class InternTable {
public:
    static InternTable& Get()
    {
        static auto* const sTable = new InternTable;
        return *sTable;
    }

    const ImmutableString::Text* Intern(std::string_view inText)
    {
        const std::lock_guard lock(mLock);
        if (const auto found = mTexts.find(inText); found != mTexts.end()) return found->second;
        void* const memory = mMemory.allocate(offsetof(ImmutableString::Text, characters) + inText.size() + 1, alignof(ImmutableString::Text));
        auto* const text = new (memory) ImmutableString::Text{UInt32(mTexts.size() + 1), UInt32(inText.size()), {}};
        std::memcpy(text->characters, inText.data(), inText.size());
        text->characters[inText.size()] = '\0';
        mTexts.emplace(std::string_view(text->characters, text->size), text);
        return text;
    }

private:
    std::mutex mLock;
    std::pmr::monotonic_buffer_resource mMemory{64 * 1024};
    std::unordered_map<std::string_view, const ImmutableString::Text*> mTexts;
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

kelcore::UTF16String MakeString(std::string_view inText)
{
    return kelcore::utility::UTF8to16(inText);
}

std::string MakeStdString(const kelcore::UTF16String& inText)
{
    return kelcore::utility::UTF16to8(inText);
}

kelcore::UTF16String GetLanguageString()
{
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* const value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view language(value);
        if (language.starts_with("C.") || language == "C" || language == "POSIX") break;
        return MakeString(language.substr(0, 5));
    }
    return u"en_US";
}

} // namespace ORX
