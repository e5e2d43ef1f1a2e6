#pragma once
#include <map>

#include "BE/Export.h"
#include "BE/Host/DVDData.h"

namespace BE {

class DataReader;
class DataWriter;
class Object;

// The other codes are the host's.
enum TextJustification : ORX::UInt32 { kTextJustification_Default = 0 };
enum FontStyle : ORX::SInt32 { kFontStyle_Default = 0 };

struct DVDFont {
    kelcore::UTF16String familyName, styleName;
    FontStyle style = kFontStyle_Default;
    bool operator==(const DVDFont&) const = default;
};

// The text of a text item or a button, with the format of each of its code units.
struct BE_EXPORT DVDTextRecord {
    template <class T> using ByPosition = std::map<ORX::UInt32, T>; // what lies beyond the current text is not stored

    kelcore::UTF16String defaultText; // a load does not hand back a text that equals it: best left empty
    kelcore::UTF16String currentText; // an empty one comes out of a file as the default text
    ByPosition<DVDFont> fonts;
    ByPosition<double> sizes;
    ByPosition<ORX::ParamColor> colors;
    TextJustification justification = kTextJustification_Default;
    ByPosition<bool> underlines;

    void SerializeOut(DataWriter& inWriter) const;
    void SerializeIn(DataReader& inReader);
    void SerializeInFromObject(const Object& inElement);
    bool operator==(const DVDTextRecord&) const = default;
};

} // namespace BE
