/*
 * Checks conversions and time arithmetic against results worked out by hand or by plain integer
 * formulas. A GUID goes to text and back, byte sequences are read as numbers in both orders, and
 * times are advanced thousands of steps to show that no rounding error builds up. The byte order
 * cases share one table-driven helper, which reads each sequence as a signed and as an unsigned
 * number.
 */
#include "TestCode/UtilitiesTests.h"

#include <algorithm>
#include <bit>

#include "TestCode/MethodSuite.h"
#include "kelcore/Guid.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

using kelmediatypes::kFrameRate_VideoNTSC;
using kelmediatypes::TickTime;

namespace {

// The array comes by value, so reversing it leaves the caller's bytes alone. Its size is tied to
// Number, as bit_cast needs both to be equally large. For example, {0x01, 0x00} read as big endian
// is reversed on a little endian machine and gives 0x0100.
template <class Number>
Number ReadNumber(std::array<ORX::UInt8, sizeof(Number)> inBytes, std::endian inOrder)
{
    if (inOrder != std::endian::native) std::ranges::reverse(inBytes);
    return std::bit_cast<Number>(inBytes);
}

template <class Unsigned>
struct ByteOrderCase {
    std::array<ORX::UInt8, sizeof(Unsigned)> bytes;
    Unsigned bigEndian, littleEndian;
};

// The tables hold unsigned values only; the signed ones follow by conversion. This covers the sign
// bit too: 0x8000 becomes -32768 for 16 bits.
template <class Unsigned>
void CheckByteOrders(std::initializer_list<ByteOrderCase<Unsigned>> inCases)
{
    using Signed = std::make_signed_t<Unsigned>;
    for (const auto& [bytes, bigEndian, littleEndian] : inCases) {
        ORX_CHECK(ReadNumber<Signed>(bytes, std::endian::big) == Signed(bigEndian));
        ORX_CHECK(ReadNumber<Unsigned>(bytes, std::endian::big) == bigEndian);
        ORX_CHECK(ReadNumber<Signed>(bytes, std::endian::little) == Signed(littleEndian));
        ORX_CHECK(ReadNumber<Unsigned>(bytes, std::endian::little) == littleEndian);
    }
}

} // namespace

ORX::TestSuite* UtilitiesTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<UtilitiesTests>("utils", {
        {"GUIDConverter", &UtilitiesTests::Test_GUIDConverter},
        {"EndianConverter", &UtilitiesTests::Test_EndianConverter},
        {"TimeToFramePerformance", &UtilitiesTests::Test_TimeToFramePerformance},
        {"TimeAddFramesPerformance", &UtilitiesTests::Test_TimeAddFramesPerformance},
    });
    // clang-format on
}

void UtilitiesTests::Test_GUIDConverter()
{
    const kelcore::utility::Guid originalGUID("3d3b5917-ea4e-463e-b79a-1f6f1ced323e");
    const kelcore::UTF16String guidString = originalGUID.AsString();
    // Either letter case is accepted, but the text must be all of one case, with hyphens and
    // without braces.
    ORX_CHECK((guidString == ORX_STR("3d3b5917-ea4e-463e-b79a-1f6f1ced323e")) ||
              (guidString == ORX_STR("3D3B5917-EA4E-463E-B79A-1F6F1CED323E")));
    const kelcore::utility::Guid outGUID(guidString);
    ORX_CHECK(outGUID == originalGUID);
}

void UtilitiesTests::Test_EndianConverter()
{
    CheckByteOrders<ORX::UInt16>({
        {{0x00, 0x00}, 0x0000, 0x0000},
        {{0xff, 0xff}, 0xffff, 0xffff},
        {{0x01, 0x00}, 0x0100, 0x0001},
        {{0x00, 0x02}, 0x0002, 0x0200},
        {{0x02, 0x01}, 0x0201, 0x0102},
        {{0x78, 0x56}, 0x7856, 0x5678},
        {{0x00, 0x80}, 0x0080, 0x8000},
        {{0xfc, 0xfe}, 0xfcfe, 0xfefc},
        {{0xee, 0xdd}, 0xeedd, 0xddee},
    });
    CheckByteOrders<ORX::UInt32>({
        {{0x00, 0x00, 0x00, 0x00}, 0x00000000, 0x00000000},
        {{0xff, 0xff, 0xff, 0xff}, 0xffffffff, 0xffffffff},
        {{0x01, 0x00, 0x00, 0x00}, 0x01000000, 0x00000001},
        {{0x00, 0x00, 0x00, 0x02}, 0x00000002, 0x02000000},
        {{0x04, 0x03, 0x02, 0x01}, 0x04030201, 0x01020304},
        {{0x34, 0x12, 0x78, 0x56}, 0x34127856, 0x56781234},
        {{0x00, 0x00, 0x00, 0x80}, 0x00000080, 0x80000000},
        {{0xfa, 0xfb, 0xfc, 0xfe}, 0xfafbfcfe, 0xfefcfbfa},
        {{0xbb, 0xcc, 0xee, 0xdd}, 0xbbcceedd, 0xddeeccbb},
    });
}

void UtilitiesTests::Test_TimeToFramePerformance()
{
    const TickTime step(0.3);
    TickTime t(-1000.0);
    // At step i the time is (-10000 + 3i) / 10 seconds, and times 30000/1001 this gives the
    // integer formula. The division truncates toward zero, so the first frame is -29970 and not
    // -29971. The products stay below 60 million in size and fit an int.
    for (int i = 0; i < 10000; ++i, t += step)
        ORX_CHECK(t.ToFrame64(kFrameRate_VideoNTSC) == (-10000 + 3 * i) * 3000 / 1001);
    // 10000 steps of 0.3 are 3000 seconds. The comparison is exact, so even a tiny error per step
    // would show.
    ORX_CHECK(t == TickTime(2000.0));
}

void UtilitiesTests::Test_TimeAddFramesPerformance()
{
    TickTime t(-1000.0);
    for (int frames = 0; frames < 10000; ++frames) t.AddFrames(frames, kFrameRate_VideoNTSC);
    // The loop adds 0 + 1 + ... + 9999 = 9999 * 10000 / 2 = 49,995,000 frames. Adding them one
    // call at a time must end at the same time as adding the sum at once.
    ORX_CHECK(t == TickTime(-1000.0) + TickTime(49'995'000, kFrameRate_VideoNTSC));
}

} // namespace BE
