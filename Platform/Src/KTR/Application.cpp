/*
 * Keeps the type and the name of the application: the type is an atomic read without a lock, the
 * name is copied out under one.
 */
#include "KTR/Application.h"

#include <atomic>
#include <mutex>

#include "kelcore/ProcessWide.h"

namespace KTR {

namespace {

std::atomic<std::int32_t> sType{0};

struct Name {
    std::mutex lock;
    kelcore::UTF16String text = u"Backend";
};

} // namespace

std::int32_t GetApplicationType() { return sType.load(std::memory_order_relaxed); }

kelcore::UTF16String GetApplicationName()
{
    Name& name = kelcore::ProcessWide<Name>();
    const std::lock_guard lock(name.lock);
    return name.text;
}

void SetApplication(std::int32_t inType, const kelcore::UTF16String& inName)
{
    Name& name = kelcore::ProcessWide<Name>();
    const std::lock_guard lock(name.lock);
    name.text = inName;
    // Stored under the lock, so that two callers at once cannot leave one's type with the other's
    // name.
    sType.store(inType, std::memory_order_relaxed);
}

} // namespace KTR
