/*
 * Finds the pooler for a message ID in one table that the whole process shares. Adding a pooler
 * asks it for its IDs and enters each of them, so that a lookup goes by the ID alone and asks no
 * pooler.
 */
#include <unordered_map>

#include "Core/MessagePoolers.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// Filled while the library starts and only read afterwards, so it needs no lock.
struct Database {
    std::vector<const MessagePoolerBase*> poolers;
    std::unordered_map<ORX::UInt32, const MessagePoolerBase*> byMessageID;
};
Database& GetDatabase() { return kelcore::ProcessWide<Database>(); }

} // namespace

void MessagePoolerDatabase::AddPooler(const MessagePoolerBase* inPooler)
{
    KEL_REQUIRE(inPooler != NULL);
    auto& [poolers, byMessageID] = GetDatabase();
    if (std::find(poolers.begin(), poolers.end(), inPooler) == poolers.end()) poolers.push_back(inPooler);
    std::vector<ORX::UInt32> ids;
    inPooler->GetMessageIDs(ids);
    // The first pooler to name an ID keeps it: if two name ID 7, the second is listed but not
    // found under 7.
    for (const ORX::UInt32 id : ids) byMessageID.try_emplace(id, inPooler);
}

const MessagePoolerBase* MessagePoolerDatabase::FindPooler(ORX::UInt32 inMessageID)
{
    const auto& byMessageID = GetDatabase().byMessageID;
    const auto found = byMessageID.find(inMessageID);
    return found == byMessageID.end() ? nullptr : found->second;
}

std::vector<const MessagePoolerBase*> MessagePoolerDatabase::GetPoolers() { return GetDatabase().poolers; }

void MessagePoolerDatabase::ClearPoolers() { GetDatabase() = {}; }

} // namespace BE
