#include "ORX/ClassFactory.h"

#include <mutex>
#include <unordered_map>

namespace ORX {

namespace {

struct Registry {
    std::mutex lock;
    std::vector<ClassFactory::ClassEntry> entries;
    std::unordered_map<kelcore::utility::Guid, std::size_t> positions;
};

Registry& GetRegistry()
{
    static auto* const sRegistry = new Registry; // used until the process ends
    return *sRegistry;
}

} // namespace

CreateFunction ClassFactory::FindCreateFunction(const kelcore::utility::Guid& inClassID)
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.lock);
    const auto found = registry.positions.find(inClassID);
    return found == registry.positions.end() ? nullptr : registry.entries[found->second].create;
}

void ClassFactory::RegisterORXClass(const kelcore::utility::Guid& inClassID, const char* inIDName,
                                    const char* inClassName, CreateFunction inCreate)
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.lock);
    const ClassEntry entry{inClassID, inIDName, inClassName, inCreate};
    const auto [position, isNew] = registry.positions.try_emplace(inClassID, registry.entries.size());
    if (isNew)
        registry.entries.push_back(entry);
    else
        registry.entries[position->second] = entry;
}

std::vector<ClassFactory::ClassEntry> ClassFactory::GetRegisteredClasses()
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.lock);
    return registry.entries;
}

ORXUnknownRef CreateClassInstanceRef(const kelcore::utility::Guid& inClassID)
{
    // Called without the lock: objects create others while they read themselves.
    ORXUnknownRef object;
    if (const CreateFunction create = ClassFactory::FindCreateFunction(inClassID)) create(object);
    return object;
}

} // namespace ORX
