#include <charconv>

#include "DVD/StoredValues.h"
#include "DVD/TextAttributes.h"

namespace BE {

namespace {

using Characters = std::map<ORX::UInt32, Object>;

// An element finds a value by going through all that it has, and here it has ten for each character of the text. So
// they are dealt out first, by the position in which their names end.
Characters SplitByCharacter(const Object& inElement)
{
    Characters characters;
    inElement.ForEachAttribute([&](ORX::ImmutableString name, std::string_view text) {
        const std::string_view digits = name.View().substr(name.View().find_last_not_of("0123456789") + 1);
        if (ORX::UInt32 at = 0; std::from_chars(digits.data(), digits.data() + digits.size(), at).ec == std::errc())
            characters.try_emplace(at, inElement.GetName()).first->second.SetAttribute(name, text);
    });
    return characters;
}

// Each entry is stored under its position. The count is of no use to a reader: there may be gaps, and entries beyond
// the text are counted but not written.
template <class Attribute>
void SerializeAttribute(Archive& ar, DVDTextRecord& ioRecord, const Characters& inStreamed)
{
    auto& values = ioRecord.*Attribute::kMap;
    ORX::UInt64 count = values.size();
    if (ar.IsWriting()) ar.Value(Attribute::kCountKey, count);

    const auto serializeEntry = [&](Archive& archive, ORX::UInt32 at) {
        if (ORX::UInt32 position = at; archive.Value(CreateKeyWithIndex(Attribute::kIndexKey, at), position))
            Attribute::Serialize(archive, at, values[position]);
    };
    for (ORX::UInt32 at = 0; at < ioRecord.currentText.size(); ++at) {
        if (const auto streamed = inStreamed.find(at); streamed != inStreamed.end()) {
            Unresolved none;
            Archive character(streamed->second, ar.Version(), none);
            serializeEntry(character, at);
        } else if (ar.Reader() || (ar.IsWriting() && values.contains(at)))
            serializeEntry(ar, at);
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
    const Characters streamed = ar.Element() ? SplitByCharacter(*ar.Element()) : Characters();
    SerializeAttribute<TextFont>(ar, ioRecord, streamed);
    SerializeAttribute<TextSize>(ar, ioRecord, streamed);
    SerializeAttribute<TextColor>(ar, ioRecord, streamed);
    if (ar.IsReading() || ioRecord.justification != kTextJustification_Default)
        SerializeUnsignedCode(ar, "Justification", ioRecord.justification);
    SerializeAttribute<TextUnderline>(ar, ioRecord, streamed);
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
