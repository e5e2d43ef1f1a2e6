#include <unordered_map>

#include "Core/MessagePoolers.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// Filled while the library starts and only read afterwards, so it needs no lock.
using Poolers = std::unordered_map<ORX::UInt32, const MessagePoolerBase*>;
Poolers& GetPoolers() { return kelcore::ProcessWide<Poolers>(); }

} // namespace

void MessagePoolerDatabase::AddPooler(const MessagePoolerBase* inPooler)
{
    KEL_REQUIRE(inPooler != NULL);
    std::vector<ORX::UInt32> ids;
    inPooler->GetMessageIDs(ids);
    for (const ORX::UInt32 id : ids) GetPoolers().try_emplace(id, inPooler);
}

const MessagePoolerBase* MessagePoolerDatabase::FindPooler(ORX::UInt32 inMessageID)
{
    const auto found = GetPoolers().find(inMessageID);
    return found == GetPoolers().end() ? nullptr : found->second;
}

void MessagePoolerDatabase::ClearPoolers() { GetPoolers().clear(); }

} // namespace BE
