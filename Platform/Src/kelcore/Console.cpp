/*
 * Maps command names to the functions that create the commands, in one process-wide table behind a
 * lock. RegisterCommand adds or replaces an entry, Create looks one up and calls its creator, and
 * GetNames lists the names in order of first registration.
 */
#include "kelcore/Console.h"

#include <algorithm>
#include <mutex>

#include "kelcore/ProcessWide.h"

namespace kelcore::console {

namespace {

struct Entry {
    UTF16String name;
    UTF16String help;
    CommandCreator creator;
};

struct Table {
    // The caller must hold the lock for as long as it uses the iterator.
    auto Find(std::u16string_view inName) { return std::ranges::find(entries, inName, &Entry::name); }

    std::mutex lock;
    std::vector<Entry> entries;
};

} // namespace

void CommandRegistry::RegisterCommand(const UTF16String& inName, const UTF16String& inHelp, CommandCreator inCreator)
{
    Table& table = ProcessWide<Table>();
    const std::lock_guard lock(table.lock);
    Entry entry{inName, inHelp, inCreator};
    if (const auto found = table.Find(inName); found != table.entries.end())
        *found = std::move(entry);
    else
        table.entries.push_back(std::move(entry));
}

std::unique_ptr<Command> CommandRegistry::Create(std::u16string_view inName)
{
    Table& table = ProcessWide<Table>();
    std::unique_lock lock(table.lock);
    const auto found = table.Find(inName);
    if (found == table.entries.end()) return nullptr;
    // Copied because the table may change once the lock is released. The creator runs without the
    // lock and may thus use the registry itself.
    const Entry entry = *found;
    lock.unlock();
    return std::unique_ptr<Command>(entry.creator(entry.name, entry.help));
}

std::vector<UTF16String> CommandRegistry::GetNames()
{
    Table& table = ProcessWide<Table>();
    const std::lock_guard lock(table.lock);
    std::vector<UTF16String> names;
    for (const Entry& entry : table.entries) names.push_back(entry.name);
    return names;
}

} // namespace kelcore::console
