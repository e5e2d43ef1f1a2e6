#pragma once
#include <atomic>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <string_view>

namespace kelcore::debug {

// A category is traced at a level when it was set to that level or a higher one. At first nothing is.
bool TraceEnabled(std::string_view inCategory, int inLevel, bool inRegister = true);
void SetTraceLevel(std::string_view inCategory, int inLevel); // 0 switches the category off

void Trace(std::string_view inText);         // written whole and as given
void SetTraceOutput(std::ostream* inOutput); // null: std::clog, the default

// "<thread> <category> <level> text", each of the three in its own angle brackets, without a line end.
std::string MakeTraceLine(std::string_view inCategory, int inLevel, std::string_view inText);

// Moves with every change of a level.
extern std::atomic<std::uint32_t> sTraceChangeCount;
inline std::uint32_t TraceChangeCount() noexcept { return sTraceChangeCount.load(std::memory_order_relaxed); }

// A place that traces. It keeps the answer of TraceEnabled until a level changes.
class TraceSite {
public:
    constexpr TraceSite(const char* inCategory, int inLevel) : mCategory(inCategory), mLevel(inLevel) {}

    bool IsEnabled()
    {
        const std::uint64_t known = mKnown.load(std::memory_order_relaxed);
        return known >> 1 == TraceChangeCount() ? known & 1 : AskAgain();
    }

private:
    bool AskAgain();

    const char* mCategory;
    int mLevel;
    std::atomic<std::uint64_t> mKnown{0}; // the change count, and the answer in the lowest bit
};

// Traces one line. The text is only evaluated when somebody wants to see it.
#define KEL_TRACE(category, level, text)                                                            \
    do {                                                                                            \
        static constinit ::kelcore::debug::TraceSite sTraceSite(category, level);                   \
        if (sTraceSite.IsEnabled())                                                                 \
            ::kelcore::debug::Trace(::kelcore::debug::MakeTraceLine(category, level, text) + '\n'); \
    } while (false)

// Named texts with which a host or a test changes the behaviour of the running program.
std::string GetDatabaseValue(std::string_view inName, std::string_view inDefault);
void SetDatabaseValue(std::string_view inName, std::string_view inValue);

// Writes the text to the trace output and goes on.
void ReportAssertion(const char* inText, const char* inFunction);

} // namespace kelcore::debug
