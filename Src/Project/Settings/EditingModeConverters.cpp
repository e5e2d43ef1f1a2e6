#include "Project/Settings/EditingModeConverters.h"

#include <optional>

#include "Core/Archive.h"
#include "Core/DataReaderImpl.h"
#include "ORX/Files.h"
#include "XML/XMLParser.h"

namespace BE {

using kelcore::UTF16String;
using kelcore::utility::Guid;

namespace {

UTF16String GetConverterFolder()
{
    return ORX::PathUtils::AddTrailingSlash(ORX::DirectoryRegistry::FindDirectory("plugins.localized")) +
           u"Editing Modes";
}

// Visits the list in every readable file that has it, until the visitor answers true.
template <class Visitor>
void VisitLists(const UTF16String& inFolder, Key inList, Visitor inVisitor)
{
    for (const UTF16String& path : ORX::Directory(inFolder).GetContainedFilePaths(u".xml")) {
        ValueTree tree;
        if (!ORX::ResultSucceeded(ParseXMLFile(ORX::PathUtils::ToNormalizedPath(path), {}, tree))) continue;
        DataReaderImpl reader(tree);
        if (Archive list = Archive(reader, 1).List(inList); list && inVisitor(list)) return;
    }
}

// The first converter of a list that the predicate accepts. Those behind it are not read.
template <class Converter, class Predicate>
std::optional<Converter> FindConverter(Archive& inList, Predicate inMatches)
{
    ORX::UInt32 count = 0;
    inList.Value(CreateKeyWithSuffix(Converter::kList, ".Count"), count);
    for (ORX::UInt32 i = 0; i < count; ++i) {
        Archive item = inList.Part(CreateKeyWithIndex(Converter::kItem, i + 1), 1);
        Converter converter;
        converter.Read(item);
        if (inMatches(converter)) return converter;
    }
    return std::nullopt;
}

struct LegacyConverter {
    static constexpr Key kList{"LegacyEditingModeConverters"}, kItem{"Converter"};

    LegacyFormat format; // a subtype, width or height of 0 stands for any
    Guid editingModeID, fileFormatID, recorderID;

    void Read(Archive& ar)
    {
        kelcore::UTF8String code, subtype;
        ar.Value("Converter.ClassID", code);
        format.compilerClass = MakeFourCC(code);
        ar.Value("Converter.Filetype", code); // without one, the class stands for it
        format.fileType = MakeFourCC(code);
        ar.Value("Converter.Subtype", subtype);
        format.subtype = MakeFourCC(subtype);
        ar.Value("Converter.ID", editingModeID);
        ar.Value("Converter.FileFormatID", fileFormatID);
        ar.Value("Converter.RecorderID", recorderID);
        ar.Value("Converter.Width", format.width);
        ar.Value("Converter.Height", format.height);
    }

    bool Matches(const LegacyFormat& inFormat) const
    {
        // Old projects hold the codes in either byte order.
        const auto isSame = [](FourCC a, FourCC b) { return a == b || a == __builtin_bswap32(b); };
        return isSame(format.compilerClass, inFormat.compilerClass) && isSame(format.fileType, inFormat.fileType) &&
               (format.subtype == 0 || isSame(format.subtype, inFormat.subtype)) &&
               (format.width == 0 || format.width == inFormat.width) &&
               (format.height == 0 || format.height == inFormat.height);
    }
};

struct CrossPlatformConverter {
    static constexpr Key kList{"CrossPlatformConverters"}, kItem{"CrossPlatformConverter"};

    struct Mode {
        Guid editingModeID, fileFormatID;
    };
    Mode win, mac;

    void Read(Archive& ar)
    {
        ar.Value("CrossPlatformConverter.WinEditingModeID", win.editingModeID);
        ar.Value("CrossPlatformConverter.WinFileFormatID", win.fileFormatID);
        ar.Value("CrossPlatformConverter.MacEditingModeID", mac.editingModeID);
        ar.Value("CrossPlatformConverter.MacFileFormatID", mac.fileFormatID);
    }

    // False when the mode is on neither side. A side without a file format takes any.
    bool Convert(Mode& ioMode) const
    {
        const bool isWin = ioMode.editingModeID == win.editingModeID;
        const Mode& from = isWin ? win : mac;
        if (from.editingModeID != ioMode.editingModeID) return false;
        if (from.fileFormatID != Guid() && from.fileFormatID != ioMode.fileFormatID) return false;
        ioMode = isWin ? mac : win;
        return true;
    }
};

} // namespace

Guid FindLegacyEditingModeConverter(const LegacyFormat& inFormat, Guid& outFileFormatID, Guid& outRecorderID)
{
    const UTF16String folder = GetConverterFolder();
    if (!ORX::Directory::IsDirectory(folder)) return {};
    Guid editingModeID;
    VisitLists(folder, LegacyConverter::kList, [&](Archive& list) {
        const auto found = FindConverter<LegacyConverter>(list, [&](const auto& one) { return one.Matches(inFormat); });
        if (!found || found->editingModeID == Guid()) return false;
        editingModeID = found->editingModeID;
        outFileFormatID = found->fileFormatID;
        outRecorderID = found->recorderID;
        return true;
    });
    return editingModeID;
}

Guid FindCrossPlatformEditingMode(const Guid& inEditingModeID, Guid& ioFileFormatID)
{
    const UTF16String folder = GetConverterFolder();
    if (!ORX::Directory::IsDirectory(folder)) return {};
    CrossPlatformConverter::Mode mode{inEditingModeID, ioFileFormatID};
    VisitLists(folder, CrossPlatformConverter::kList, [&](Archive& list) {
        FindConverter<CrossPlatformConverter>(list, [&](const auto& one) { return one.Convert(mode); });
        return true; // the first list decides
    });
    ioFileFormatID = mode.fileFormatID;
    return mode.editingModeID;
}

} // namespace BE
