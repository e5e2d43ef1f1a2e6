/*
 * Writes keyframes as text fields and reads such fields back. Writer and reader have to agree on
 * the order of the fields, since a field is known by its place alone. Strings are escaped so that
 * their characters cannot be taken for separators, and a point is kept in one field with a colon
 * between its coordinates.
 */
#include "Component/KeyframeText.h"

#include <bit>

#include "MF/Base64.h"
#include "ORX/Strings.h"
#include "kelcore/Text.h"

namespace BE {

namespace {

// What a text must not hold as it is, and what stands for it. A lone "%" is the empty text.
constexpr struct {
    char16_t character;
    std::u16string_view escape;
} kEscapes[] = {{u'%', u"%25"}, {u',', u"%2C"}, {u';', u"%3B"}};

} // namespace

// The path follows the fields common to all keyframes: mode, flags, then x and y of the incoming
// and of the outgoing tangent. ReadPath takes them in the same order.
void KeyframeTextWriter::AddKeyframe(const MF::PointKeyframe& inKeyframe)
{
    AddKeyframe<ORX::ParamPoint<double>>(inKeyframe);
    AddField(inKeyframe.GetSpatialInterpolationMode());
    AddField(inKeyframe.GetSpatialModeFlags());
    for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
        AddField(inKeyframe.GetSpatialTangent(direction).x);
        AddField(inKeyframe.GetSpatialTangent(direction).y);
    }
}

void KeyframeTextWriter::AddKeyframe(const MF::ArbKeyframe& inKeyframe)
{
    kelcore::UTF8String bytes;
    MF::EncodeBinaryDataToUTF8String(inKeyframe.GetValue(), bytes);
    AddField(inKeyframe.GetPosition().GetTicks());
    // Base64 uses no comma, semicolon or percent sign, so the text needs no escaping.
    mText += u',' + ORX::MakeString(bytes);
}

void KeyframeTextWriter::Append(ORX::SInt64 inValue) { mText += kelcore::utility::NumberToString(inValue); }
void KeyframeTextWriter::Append(ORX::UInt64 inValue) { mText += kelcore::utility::NumberToString(inValue); }

void KeyframeTextWriter::AppendNumber(double inValue, int inDecimals)
{
    const bool isTrimmed = mDecimals == Decimals::kTrimmed;
    // Compares the bits, so that negative zero does not take this shortcut.
    if (std::bit_cast<ORX::UInt64>(inValue) == 0) { // most ease is zero
        // Copies the front of the literal: "0" when trimmed, or with 6 decimals the 8 characters
        // "0.000000". inDecimals must not exceed the zeros in the literal.
        mText.append(u"0.000000000000000000000000", isTrimmed ? 1 : 2 + inDecimals);
        return;
    }
    kelcore::UTF16String number = kelcore::utility::NumberToString(inValue, inDecimals);
    mText += isTrimmed ? ORX::StringUtils::TrimTrailingZeros(std::move(number)) : number;
}

// "50%;" becomes "50%25%3B". As a percent sign in the value is always escaped, the lone one for an
// empty text cannot be confused with it.
void KeyframeTextWriter::Append(std::u16string_view inValue)
{
    if (inValue.empty()) mText += u'%';
    for (const char16_t character : inValue) {
        const auto escape = std::ranges::find(kEscapes, character, [](const auto& each) { return each.character; });
        if (escape == std::end(kEscapes))
            mText += character;
        else
            mText += escape->escape;
    }
}

void KeyframeTextWriter::Append(const ORX::ParamPoint<double>& inValue)
{
    Append(inValue.x);
    mText += u':';
    Append(inValue.y);
}

void KeyframeTextReader::ReadEase(MF::KeyframeBase& outKeyframe)
{
    outKeyframe.SetTemporalModeFlags(ReadField<ORX::UInt32>());
    for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
        outKeyframe.GetTemporalEase(direction).SetSpeed(ReadField<double>());
        outKeyframe.GetTemporalEase(direction).SetInfluence(ReadField<double>());
    }
}

// Each ReadField moves on to the next field, so x has to be read before y and the incoming tangent
// before the outgoing one.
void KeyframeTextReader::ReadPath(MF::PointKeyframe& outKeyframe)
{
    outKeyframe.SetSpatialInterpolationMode(ReadField<ORX::UInt32>());
    outKeyframe.SetSpatialModeFlags(ReadField<ORX::UInt32>());
    for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
        const double x = ReadField<double>(), y = ReadField<double>();
        outKeyframe.SetSpatialTangent(direction, {x, y});
    }
}

void KeyframeTextReader::Read(std::u16string_view inField, ORX::ParamPoint<double>& outValue)
{
    // Without a colon this is the size of the field, which the check below takes as a failure.
    const std::size_t colon = std::min(inField.find(u':'), inField.size());
    const bool isRead = kelcore::utility::ReadNumber(inField.substr(0, colon), outValue.x) && colon < inField.size() &&
                        kelcore::utility::ReadNumber(inField.substr(colon + 1), outValue.y);
    // A half-read point is dropped whole: "3" gives an empty point, not one with x = 3.
    if (!isRead) outValue = {};
}

// Appends, so outValue must be empty at the start. A percent sign that begins no known escape is
// kept as it is.
void KeyframeTextReader::Read(std::u16string_view inField, kelcore::UTF16String& outValue)
{
    if (inField == u"%") return;
    while (!inField.empty()) {
        const auto escape =
            std::ranges::find_if(kEscapes, [&](const auto& each) { return inField.starts_with(each.escape); });
        const bool isPlain = escape == std::end(kEscapes);
        outValue += isPlain ? inField.front() : escape->character;
        // Goes past the whole escape, so its result is not decoded again: "%252C" gives "%2C" and
        // not a comma.
        inField.remove_prefix(isPlain ? 1 : escape->escape.size());
    }
}

} // namespace BE
