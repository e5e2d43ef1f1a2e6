/*
 * Gives an object a message station on first demand, posts messages to it, and keeps one current
 * message pipe per thread. The station name is also the sign that a station exists: it stays empty
 * until GetStationName registers one, and until then PostToStation and the destructor do nothing.
 */
#include "Core/NotificationImpl.h"

#include "kelcore/Contract.h"

namespace BE {

namespace {

thread_local MessagePipe* sCurrentPipe = nullptr;

} // namespace

NotificationImpl::NotificationImpl(const char* inBaseStationName) : mBaseStationName(inBaseStationName)
{
    KEL_REQUIRE_AS(*inBaseStationName, "!inBaseStationName.empty()");
}

NotificationImpl::~NotificationImpl()
{
    if (const ORX::ImmutableString name = mStationName; !name.empty()) ORX::StationRegistry::DisposeStation(name);
}

ORX::ImmutableString NotificationImpl::GetStationName()
{
    static ORX::CriticalSection sLock;
    static ORX::UInt32 sNextStation = 1;

    const ORX::CriticalSectionLock lock(sLock);
    // Looked at under the lock, so that two threads asking at once register one station and get
    // the same name.
    if (const ORX::ImmutableString name = mStationName; !name.empty()) return name;
    const auto name =
        ORX::ImmutableString::CreateDynamic(mBaseStationName + (".Station." + std::to_string(sNextStation++)));
    ORX::StationRegistry::RegisterStation(name);
    mStationName = name;
    return name;
}

MessagePipe* NotificationImpl::GetCurrentMessagePipe() noexcept { return sCurrentPipe; }
MessagePipe* NotificationImpl::SetCurrentMessagePipe(MessagePipe* inPipe) noexcept
{
    return std::exchange(sCurrentPipe, inPipe);
}

void NotificationImpl::PostToStation(const ORX::Message& inMessage) const
{
    if (const ORX::ImmutableString name = mStationName; !name.empty())
        ORX::StationUtils::PostMessageToUIThread(name, inMessage);
}

} // namespace BE
