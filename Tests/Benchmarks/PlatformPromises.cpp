/*
 * Compares the small building blocks that everything else rests on with their nearest counterparts
 * in the standard library or plain C++: references, interface queries, time sums, base64, interned
 * strings and hashes. Each pair runs its loops over equal data. The calls to DoNotOptimize and
 * ClobberMemory matter as much as the work, for without them the compiler could drop the
 * yardsticks or compute them in advance.
 */
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "MF/Base64.h"
#include "ORX/Hash.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "Promise.h"
#include "kelmediatypes/TickTime.h"

namespace {

using kelmediatypes::TickTime;

struct IName : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IName, "9d1f1f0e-6e2c-4f0e-9b2a-0d9a5f5b6a01")
};
struct IPlace : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPlace, "9d1f1f0e-6e2c-4f0e-9b2a-0d9a5f5b6a02")
};
struct ISize : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISize, "9d1f1f0e-6e2c-4f0e-9b2a-0d9a5f5b6a03")
};

// Each interface brings its own ORXUnknown base, so the faces of one object lie at different
// addresses. Query and CompareIdentity depend on that.
class Thing : public IName, public IPlace, public ISize {
    ORX_OBJECT(Thing, IName, IPlace, ISize)
};

void CopyReference(benchmark::State& ioState)
{
    const ORX::InterfaceRef<IName> thing = ORX::NewInstance<Thing>();
    for (auto _ : ioState) {
        ORX::InterfaceRef<IName> copy = thing;
        benchmark::DoNotOptimize(copy);
    }
}
void CopySharedPointer(benchmark::State& ioState)
{
    const auto thing = std::make_shared<int>();
    for (auto _ : ioState) {
        std::shared_ptr<int> copy = thing;
        benchmark::DoNotOptimize(copy);
    }
}
const Promise sCopy{"copy a reference / a std::shared_ptr", CopyReference, CopySharedPointer, 1.0};

void Query(benchmark::State& ioState)
{
    const ORX::InterfaceRef<IName> thing = ORX::NewInstance<Thing>();
    for (auto _ : ioState) {
        ORX::InterfaceRef<ISize> size(thing);
        benchmark::DoNotOptimize(size);
    }
}
void DynamicCast(benchmark::State& ioState)
{
    const ORX::InterfaceRef<IName> thing = ORX::NewInstance<Thing>();
    for (auto _ : ioState) {
        IName* name = thing.Get();
        // Hides where the pointer came from, so the compiler cannot settle the cast below while
        // compiling.
        benchmark::DoNotOptimize(name);
        ISize* size = dynamic_cast<ISize*>(name);
        benchmark::DoNotOptimize(size);
    }
}
const Promise sQuery{"ask an object for an interface / a dynamic_cast to it", Query, DynamicCast, 1.0};

// The length of a thousand clips in a row.
template <class Time>
void SumTimes(benchmark::State& ioState)
{
    std::vector<Time> times(1000, Time(3.0));
    // Hides that all the times are 3, or the sum could be folded into a constant 3,000.
    benchmark::DoNotOptimize(times);
    for (auto _ : ioState) {
        Time sum{};
        for (const Time& time : times) sum += time;
        benchmark::DoNotOptimize(sum);
    }
}
const Promise sAddition{"add a time / an int64_t", SumTimes<TickTime>, SumTimes<std::int64_t>, 2.0};

const MF::BinaryData kBinary(1 << 20, 'x');

void EncodeBase64(benchmark::State& ioState)
{
    kelcore::UTF8String text;
    for (auto _ : ioState) MF::EncodeBinaryDataToUTF8String(kBinary, text);
}
void DecodeBase64(benchmark::State& ioState)
{
    kelcore::UTF8String text;
    // Encoded ahead of the loop, so only the decoding is timed.
    MF::EncodeBinaryDataToUTF8String(kBinary, text);
    MF::BinaryData data;
    for (auto _ : ioState) MF::DecodeBinaryDataFromUTF8String(text, data);
}
void CopyBytes(benchmark::State& ioState)
{
    std::vector<char> copy(kBinary.size());
    for (auto _ : ioState) {
        std::memcpy(copy.data(), kBinary.data(), copy.size());
        // The copy is never read, so without this the memcpy could be removed.
        benchmark::ClobberMemory();
    }
}
const Promise sEncode{"write a mebibyte as base64 / memcpy it", EncodeBase64, CopyBytes, 20.0};
const Promise sDecode{"read a mebibyte from base64 / memcpy it", DecodeBase64, CopyBytes, 20.0};

void CompareIdentity(benchmark::State& ioState)
{
    const ORX::InterfaceRef<IName> thing = ORX::NewInstance<Thing>();
    // Made by a query, so it points to another face of the same object. Comparing the two raw
    // addresses would not be enough to find them equal.
    const ORX::InterfaceRef<ISize> other(thing);
    for (auto _ : ioState) benchmark::DoNotOptimize(thing == other);
}
void ComparePointers(benchmark::State& ioState)
{
    int thing = 0;
    int* first = &thing;
    int* second = &thing;
    for (auto _ : ioState) {
        // Both pointers are made opaque in each round, since the compiler can see that they hold
        // the same address.
        benchmark::DoNotOptimize(first);
        benchmark::DoNotOptimize(second);
        benchmark::DoNotOptimize(first == second);
    }
}
const Promise sIdentity{"find two faces to be one object / compare two pointers", CompareIdentity, ComparePointers};

// With 23 characters the key is longer than the 15 that libstdc++ keeps inside a std::string, so
// each copy in the yardstick allocates.
constexpr std::string_view kKey = "BE.Prefs.Undo.MaxLevels";

void InternText(benchmark::State& ioState)
{
    for (auto _ : ioState) benchmark::DoNotOptimize(ORX::ImmutableString::CreateDynamic(kKey));
}
void CopyText(benchmark::State& ioState)
{
    for (auto _ : ioState) benchmark::DoNotOptimize(std::string(kKey));
}
const Promise sIntern{"look up the one handle of a text / copy the text", InternText, CopyText};

const std::vector<char> kBlock(1 << 16, 'x');

void MixHash(benchmark::State& ioState)
{
    ORX::MixHash hash;
    for (auto _ : ioState) hash.Add(kBlock.data(), kBlock.size());
    // Once after the loop is enough here, as the state carries on from round to round and depends
    // on each block added. The yardstick starts afresh each time and so needs it inside.
    benchmark::DoNotOptimize(hash);
}
void HashText(benchmark::State& ioState)
{
    const std::string_view text(kBlock.data(), kBlock.size());
    for (auto _ : ioState) benchmark::DoNotOptimize(std::hash<std::string_view>()(text));
}
const Promise sHash{"hash 64 KiB / std::hash of them", MixHash, HashText};

} // namespace
