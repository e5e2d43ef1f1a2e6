#pragma once
#include "BE/Core/Keys.h"
#include "BE/DVD/DVDTextRecord.h"

// The four attributes that each character of a text has: where a record keeps one, how it is stored, and how the host
// is asked and told.
namespace BE {

class Archive;

struct TextRange {
    ORX::UInt32 first = 0, count = 0;
};

struct TextFont {
    using Value = DVDFont;
    static constexpr auto kMap = &DVDTextRecord::fonts;
    static constexpr Key kCountKey{"FontMapSize"}, kIndexKey{"FontIndex"};
    static void Serialize(Archive& ar, ORX::UInt32 inAt, Value& ioFont);
    static Value Get(IDVDText& inText);
    static void Set(IDVDText& ioText, TextRange inRange, const Value& inFont);
};

struct TextSize {
    using Value = double;
    static constexpr auto kMap = &DVDTextRecord::sizes;
    static constexpr Key kCountKey{"SizeMapSize"}, kIndexKey{"SizeIndex"};
    static void Serialize(Archive& ar, ORX::UInt32 inAt, Value& ioSize);
    static Value Get(IDVDText& inText) { return inText.GetSize(); }
    static void Set(IDVDText& ioText, TextRange in, Value inSize) { ioText.SetSize(in.first, in.count, inSize); }
};

struct TextColor {
    using Value = ORX::ParamColor;
    static constexpr auto kMap = &DVDTextRecord::colors;
    static constexpr Key kCountKey{"ColorMapSize"}, kIndexKey{"ColorIndex"};
    static void Serialize(Archive& ar, ORX::UInt32 inAt, Value& ioColor);
    static Value Get(IDVDText& inText) { return inText.GetColor(); }
    static void Set(IDVDText& ioText, TextRange in, Value inColor) { ioText.SetColor(in.first, in.count, inColor); }
};

struct TextUnderline {
    using Value = bool;
    static constexpr auto kMap = &DVDTextRecord::underlines;
    static constexpr Key kCountKey{"UnderlineMapSize"}, kIndexKey{"UnderlineIndex"};
    static void Serialize(Archive& ar, ORX::UInt32 inAt, Value& ioIsOn);
    static Value Get(IDVDText& inText) { return inText.GetUnderline(); }
    static void Set(IDVDText& ioText, TextRange in, Value inIsOn) { ioText.SetUnderline(in.first, in.count, inIsOn); }
};

// One call for each run of equal values, within the length of the text:
//
//     | A A B _ B |  ->  (0, 2, A) (2, 1, B) (4, 1, B)
template <class Attribute>
void PushRuns(const DVDTextRecord::ByPosition<typename Attribute::Value>& inValues, std::size_t inLength,
              IDVDText& ioText)
{
    const auto end = inValues.lower_bound(ORX::UInt32(inLength));
    for (auto next = inValues.begin(); next != end;) {
        const auto& [first, value] = *next;
        ORX::UInt32 count = 1;
        while (++next != end && next->first == first + count && next->second == value) ++count;
        Attribute::Set(ioText, {first, count}, value);
    }
}

void SerializeRecord(Archive& ar, DVDTextRecord& ioRecord);

// Formats each character as it was. A text that shows more than was stored has fonts up to another length.
void PushFormat(const DVDTextRecord& inRecord, std::size_t inFontLength, bool inJustify, IDVDText& ioText);

// Gives a text that the host has just made what was stored.
void PushRecord(const DVDTextRecord& inRecord, IDVDTextData& ioText);
void PushRecord(const DVDTextRecord& inRecord, IDVDButtonData& ioButton);

} // namespace BE
