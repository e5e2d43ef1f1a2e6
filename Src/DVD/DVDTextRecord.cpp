#include <unordered_map>

#include "DVD/StoredValues.h"
#include "DVD/TextAttributes.h"

namespace BE {

namespace {

// Every save asks for the same keys again, ten for each character, and making one is a search among all keys.
ORX::ImmutableString KeyAt(Key inStem, ORX::UInt32 inAt)
{
    thread_local std::unordered_map<ORX::ImmutableString, std::vector<ORX::ImmutableString>> tKeysByStem;
    std::vector<ORX::ImmutableString>& keys = tKeysByStem[inStem];
    if (keys.size() <= inAt) keys.resize(inAt + 1);
    if (keys[inAt].empty()) keys[inAt] = CreateKeyWithIndex(inStem, inAt);
    return keys[inAt];
}

// Each entry is stored under its position. The count is of no use to a reader: there may be gaps, and entries beyond
// the text are counted but not written.
template <class Attribute>
void SerializeAttribute(Archive& ar, DVDTextRecord& ioRecord)
{
    auto& values = ioRecord.*Attribute::kMap;
    ORX::UInt64 count = values.size();
    if (ar.IsWriting()) ar.Value(Attribute::kCountKey, count);

    for (ORX::UInt32 at = 0; at < ioRecord.currentText.size(); ++at) {
        if (ar.IsWriting() && !values.contains(at)) continue;
        if (ORX::UInt32 position = at; ar.Value(KeyAt(Attribute::kIndexKey, at), position))
            Attribute::Serialize(ar, at, values[position]);
    }
}

void PushText(const DVDTextRecord& inRecord, IDVDText& ioText)
{
    if (inRecord.currentText != inRecord.defaultText) ioText.SetText(inRecord.currentText);
}

} // namespace

void TextFont::Serialize(Archive& ar, ORX::UInt32 inAt, DVDFont& ioFont)
{
    ar.Value(KeyAt("FontFamilyName", inAt), ioFont.familyName);
    ar.Value(KeyAt("FontStyleName", inAt), ioFont.styleName);
    ar.Value(KeyAt("FontStyle", inAt), ioFont.style);
}

DVDFont TextFont::Get(IDVDText& inText)
{
    DVDFont font;
    inText.GetFont(font.familyName, font.styleName, font.style);
    return font;
}

void TextFont::Set(IDVDText& ioText, TextRange inRange, const DVDFont& inFont)
{
    ioText.SetFont(inRange.first, inRange.count, inFont.familyName, inFont.styleName, inFont.style);
}

void TextSize::Serialize(Archive& ar, ORX::UInt32 inAt, double& ioSize) { ar.Value(KeyAt("TextSize", inAt), ioSize); }

void TextColor::Serialize(Archive& ar, ORX::UInt32 inAt, ORX::ParamColor& ioColor)
{
    ar.Value(KeyAt("TextColor", inAt), ioColor);
}

void TextUnderline::Serialize(Archive& ar, ORX::UInt32 inAt, bool& ioIsOn)
{
    ar.Value(KeyAt("Underline", inAt), ioIsOn);
}

void SerializeRecord(Archive& ar, DVDTextRecord& ioRecord)
{
    ar.Value("DefaultText", ioRecord.defaultText);
    ar.ValueOr("CurrentText", ioRecord.currentText, ioRecord.defaultText);
    if (ar.IsReading() && ioRecord.currentText.empty()) ioRecord.currentText = ioRecord.defaultText;
    SerializeAttribute<TextFont>(ar, ioRecord);
    SerializeAttribute<TextSize>(ar, ioRecord);
    SerializeAttribute<TextColor>(ar, ioRecord);
    if (ar.IsReading() || ioRecord.justification != kTextJustification_Default)
        SerializeUnsignedCode(ar, "Justification", ioRecord.justification);
    SerializeAttribute<TextUnderline>(ar, ioRecord);
}

void DVDTextRecord::SerializeOut(DataWriter& inWriter) const { SerializeWith(inWriter, *this); }
void DVDTextRecord::SerializeIn(DataReader& inReader) { SerializeWith(inReader, *this); }
void DVDTextRecord::SerializeInFromObject(const Object& inElement) { SerializeWith(inElement, *this); }

void PushFormat(const DVDTextRecord& inRecord, std::size_t inFontLength, bool inJustify, IDVDText& ioText)
{
    const std::size_t length = inRecord.currentText.size();
    PushRuns<TextFont>(inRecord.fonts, inFontLength, ioText);
    PushRuns<TextSize>(inRecord.sizes, length, ioText);
    PushRuns<TextColor>(inRecord.colors, length, ioText);
    if (inJustify) ioText.SetJustification(inRecord.justification);
    PushRuns<TextUnderline>(inRecord.underlines, length, ioText);
}

void PushRecord(const DVDTextRecord& inRecord, IDVDTextData& ioText)
{
    PushText(inRecord, ioText);
    PushFormat(inRecord, inRecord.currentText.size(), true, ioText);
}

// A button keeps the justification of its template unless it was given one, and may show another text than was stored.
void PushRecord(const DVDTextRecord& inRecord, IDVDButtonData& ioButton)
{
    PushText(inRecord, ioButton);
    const DVDTextRecordPtr shown = ioButton.GetTextRecord();
    PushFormat(inRecord, (shown ? *shown : inRecord).currentText.size(),
               inRecord.justification != kTextJustification_Default, ioButton);
}

} // namespace BE
