#include "DVD/StoredValues.h"
#include "DVD/TextAttributes.h"

namespace BE {

namespace {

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
        if (ORX::UInt32 position = at; ar.Value(CreateKeyWithIndex(Attribute::kIndexKey, at), position))
            Attribute::Serialize(ar, at, values[position]);
    }
}

void PushText(const DVDTextRecord& inRecord, IDVDText& ioText)
{
    if (inRecord.currentText != inRecord.defaultText) ioText.SetText(inRecord.currentText);
}

void PushFormat(const DVDTextRecord& inRecord, std::size_t inFontLength, bool inJustify, IDVDText& ioText)
{
    const std::size_t length = inRecord.currentText.size();
    PushRuns<TextFont>(inRecord.fonts, inFontLength, ioText);
    PushRuns<TextSize>(inRecord.sizes, length, ioText);
    PushRuns<TextColor>(inRecord.colors, length, ioText);
    if (inJustify) ioText.SetJustification(inRecord.justification);
    PushRuns<TextUnderline>(inRecord.underlines, length, ioText);
}

} // namespace

void TextFont::Serialize(Archive& ar, ORX::UInt32 inAt, DVDFont& ioFont)
{
    ar.Value(CreateKeyWithIndex(Key("FontFamilyName"), inAt), ioFont.familyName);
    ar.Value(CreateKeyWithIndex(Key("FontStyleName"), inAt), ioFont.styleName);
    ar.Value(CreateKeyWithIndex(Key("FontStyle"), inAt), ioFont.style);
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

void TextSize::Serialize(Archive& ar, ORX::UInt32 inAt, double& ioSize)
{
    ar.Value(CreateKeyWithIndex(Key("TextSize"), inAt), ioSize);
}

void TextColor::Serialize(Archive& ar, ORX::UInt32 inAt, ORX::ParamColor& ioColor)
{
    ar.Value(CreateKeyWithIndex(Key("TextColor"), inAt), ioColor);
}

void TextUnderline::Serialize(Archive& ar, ORX::UInt32 inAt, bool& ioIsOn)
{
    ar.Value(CreateKeyWithIndex(Key("Underline"), inAt), ioIsOn);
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
