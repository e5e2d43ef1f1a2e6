/*
 * Decides which trace categories are on, writes trace text and keeps a table of named values, all
 * in one process-wide Settings object. SetTraceLevel stores a level and raises a change count; a
 * TraceSite remembers the answer of TraceEnabled along with the count it belongs to. Output has a
 * lock of its own, so a slow stream does not hold up questions about levels.
 */
#include "kelcore/Debug.h"

#include <functional>
#include <iostream>
#include <map>
#include <mutex>

#include "kelcore/ProcessWide.h"
#include "kelcore/Threads.h"

namespace kelcore::debug {

namespace {

struct Settings {
    std::mutex lock;
    // With std::less<> a string_view can be looked up without making a string of it.
    std::map<std::string, int, std::less<>> levels;
    std::map<std::string, std::string, std::less<>> database;

    std::mutex outputLock;
    std::ostream* output = &std::clog;
};

} // namespace

// constinit gives it its value before any static initialiser runs, so tracing there can read it.
constinit std::atomic<std::uint32_t> sTraceChangeCount{1};

bool TraceEnabled(std::string_view inCategory, int inLevel, bool)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.lock);
    const auto found = settings.levels.find(inCategory);
    // A level of 3 lets 1 to 3 through and stops 4. Zero or less turns the category off, whatever
    // level is asked for.
    return found != settings.levels.end() && found->second > 0 && found->second >= inLevel;
}

void SetTraceLevel(std::string_view inCategory, int inLevel)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.lock);
    settings.levels.insert_or_assign(std::string(inCategory), inLevel);
    // Raised after the level is stored, so a site that sees the new count also gets the new level.
    ++sTraceChangeCount;
}

void Trace(std::string_view inText)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.outputLock);
    *settings.output << inText << std::flush;
}

void SetTraceOutput(std::ostream* inOutput)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.outputLock);
    // The stream is not owned and must live until another one is set.
    settings.output = inOutput ? inOutput : &std::clog;
}

std::string MakeTraceLine(std::string_view inCategory, int inLevel, std::string_view inText)
{
    std::string line = "<" + std::to_string(threads::GetCurrentThreadID()) + "> <";
    line.append(inCategory).append("> <").append(std::to_string(inLevel)).append("> ").append(inText);
    return line;
}

// The count is read first: a level that changes meanwhile makes the site ask once more.
bool TraceSite::AskAgain()
{
    const std::uint64_t count = sTraceChangeCount.load();
    const bool enabled = TraceEnabled(mCategory, mLevel);
    // Count and answer share one atomic value, so they can't be torn apart. Count 5 with tracing
    // on is stored as 11.
    mKnown.store(count << 1 | std::uint64_t(enabled), std::memory_order_relaxed);
    return enabled;
}

std::string GetDatabaseValue(std::string_view inName, std::string_view inDefault)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.lock);
    const auto found = settings.database.find(inName);
    return found == settings.database.end() ? std::string(inDefault) : found->second;
}

void SetDatabaseValue(std::string_view inName, std::string_view inValue)
{
    Settings& settings = ProcessWide<Settings>();
    const std::lock_guard lock(settings.lock);
    settings.database.insert_or_assign(std::string(inName), std::string(inValue));
}

void ReportAssertion(const char* inText, const char* inFunction)
{
    Trace(std::string(inText) + " (" + inFunction + ")\n");
}

} // namespace kelcore::debug
