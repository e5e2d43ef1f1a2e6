/*
 * Measures the reading, writing and loading of large XML documents, and the memory of a parsed
 * one. Two documents are made on demand, each a static object that writes its file to the
 * temporary folder when first asked for and deletes it at the end of the program. The benchmarks
 * share them and fetch them before their timed loops, so the making is not timed. Reading and
 * streaming are set against a bare pass over the same file, and writing against reading.
 */
#include <unistd.h>

#include <filesystem>

#include "BE/Core/IExecutor.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "Backend/Registration.h"
#include "Core/ClassIDs.h"
#include "Core/Serializer.h"
#include "ORX/ClassFactory.h"
#include "ORX/Files.h"
#include "Project/Loader/ProjectLoader.h"
#include "Promise.h"
#include "XML/XMLParser.h"
#include "XML/XMLWriter.h"
#include "Yardsticks.h"

using namespace BE;

namespace {

// Items on a track, each with the records of its base classes.
void AddItems(ValueTree& ioTree, ORX::UInt32 inCount)
{
    // Takes 64 bits because the products do not fit into 32: number 2 already gives 508032000000.
    const auto text = [](ORX::UInt64 inNumber) { return std::to_string(inNumber * 254'016'000'000); };
    // Counts from 1, and the same number serves as index, object ID and node ID.
    for (ORX::UInt32 number = 1; number <= inCount; ++number) {
        CompositeValue& item = ioTree.root.CreateIndexedComposite(Key("VideoClipTrackItem"), number);
        item.objectID = number;
        item.classID = kelcore::utility::Guid("368b0406-29e3-4923-9fcd-094fbf9a1089");
        CompositeValue& clipItem = item.CreateComposite(Key("ClipTrackItem"));
        // Refers to the object after this one. The last of 176,500 items so names 176,501, which
        // the tree does not hold; that does no harm as long as the tree is only written and
        // parsed, and not turned into objects.
        clipItem.AddValue(Key("SubClip"), ObjectRefValue{number + 1});
        clipItem.AddValue(Key("IsMuted"), std::string_view("false"));
        CompositeValue& trackItem = clipItem.CreateComposite(Key("TrackItem"));
        CompositeValue& node = trackItem.CreateComposite(Key("Node"));
        node.CreateComposite(Key("Properties")).AddValue(Key("Name"), std::string_view("A clip of the film"));
        node.AddValue(Key("ID"), std::string_view(std::to_string(number)));
        trackItem.AddValue(Key("Start"), std::string_view(text(number)));
        // The end equals the start of the next item, so the items lie on the track without gaps.
        trackItem.AddValue(Key("End"), std::string_view(text(number + 1)));
        item.AddValue(Key("FrameRect"), std::string_view("0,0,1920,1080"));
        item.AddValue(Key("PixelAspectRatio"), std::string_view("1,1"));
    }
}

// A document of 100 MB that exists while the benchmarks run.
class LargeDocument {
public:
    // The first call builds the tree and writes the file, which takes long. Callers must therefore
    // make it outside of what they measure.
    static const LargeDocument& Get()
    {
        static const LargeDocument sDocument;
        return sDocument;
    }

    // The process ID keeps two runs at the same time from writing and deleting each other's file.
    const std::string name = std::filesystem::temp_directory_path() / ("LargeDocument" + std::to_string(getpid()));
    // Must stay below the name, since members are initialised in the order of their declaration
    // and this one copies the characters of the name.
    const kelcore::UTF16String path{name.begin(), name.end()};
    ValueTree tree;

private:
    LargeDocument()
    {
        // For 100 MB that is some 570 bytes of XML an item. Whoever changes the records in
        // AddItems has to adapt the count, or the promises name a wrong size.
        AddItems(tree, 176'500);
        ORX::File file;
        file.Create(path, ORX::kFileMode_Write);
        // Stops the program, as no benchmark here could measure anything without the file.
        if (!ORX::ResultSucceeded(WriteXMLDocument(file, {}, tree))) std::abort();
    }
    ~LargeDocument() { std::filesystem::remove(name); }
};

void ReadDocument(benchmark::State& ioState)
{
    const kelcore::UTF16String& path = LargeDocument::Get().path;
    for (auto _ : ioState) {
        // Lives for one iteration, so the time includes the release of the tree.
        ValueTree tree;
        if (!ORX::ResultSucceeded(ParseXMLFile(path, {}, tree))) ioState.SkipWithError("the document was refused");
    }
}

const Promise sReading{"read a document of 100 MB / a bare pass of Xerces-C", ReadDocument, PassOver<LargeDocument>,
                       2.0};

// A hard case for the loader: small objects, and one element that lists them all.
class MarkerDocument {
public:
    static const MarkerDocument& Get()
    {
        static const MarkerDocument sDocument;
        return sDocument;
    }

    const std::string name = std::filesystem::temp_directory_path() / ("MarkerDocument" + std::to_string(getpid()));
    const kelcore::UTF16String path{name.begin(), name.end()};

private:
    MarkerDocument()
    {
        using namespace kelmediatypes;
        // Has to come before the markers are created, because they are made from a class ID.
        RegisterClasses();
        const IMarkersRef markers(ORX::CreateClassInstanceRef(kMarkersClassID));
        // One marker a second, from 0 to 49,999, each added by an action of its own but without
        // undo or messages.
        for (int second = 0; second < 50'000; ++second) {
            const IMarkerRef marker = MarkerFactory::CreateMarker(u"A scene", TickTime(double(second)), kTime_Zero, 1,
                                                                  kTime_Max, u"Shorten it");
            ExecuteActionWithoutUndoOrNotification(markers->CreateAddMarkerAction(marker));
        }
        if (!ORX::ResultSucceeded(Serializer::SaveToFile(markers, Key("Project"), path, {}))) std::abort();
    }
    ~MarkerDocument() { std::filesystem::remove(name); }
};

void StreamMarkers(benchmark::State& ioState)
{
    const kelcore::UTF16String& path = MarkerDocument::Get().path;
    for (auto _ : ioState) {
        // Goes out of scope within the iteration, so the release of all markers is part of the
        // time.
        ORX::ORXUnknownRef markers;
        if (!ORX::ResultSucceeded(ProjectLoader::LoadProject(path, {}, markers))) ioState.SkipWithError("not loaded");
    }
}
const Promise sStreaming{"stream and release 50,000 markers / a bare pass of Xerces-C", StreamMarkers,
                         PassOver<MarkerDocument>, 1.5};

void WriteDocument(benchmark::State& ioState)
{
    const LargeDocument& document = LargeDocument::Get();
    for (auto _ : ioState) {
        ORX::File file;
        // A second file beside the first, because the first must stay intact for the benchmarks
        // that read it.
        file.Create(document.path + u"2", ORX::kFileMode_Write);
        FileDataSink sink(file);
        if (!ORX::ResultSucceeded(WriteXMLDocument({sink, {}}, document.tree)))
            ioState.SkipWithError("the document was not written");
    }
    // The destructor of the document removes only its own file, so this one is deleted here.
    ORX::File::Delete(document.path + u"2");
}
const Promise sWriting{"write a document of 100 MB / read it", WriteDocument, ReadDocument, 0.3};

// Gives the growth of the resident memory per byte of the file: 250 MB more for a file of 100 MB
// make 2.5.
double GetTreeSize()
{
    const LargeDocument& document = LargeDocument::Get();
    // Taken after Get, so the tree that the shared document itself keeps is already in the figure
    // and does not count as growth.
    const double before = GetResidentBytes();
    ValueTree tree;
    if (!ORX::ResultSucceeded(ParseXMLFile(document.path, {}, tree))) std::abort();
    // The parsed tree is still alive here, as locals are destroyed only after the result is
    // computed.
    return (GetResidentBytes() - before) / double(std::filesystem::file_size(document.name));
}
const Promise sTreeSize{"memory of a document of 100 MB / its file", GetTreeSize, 2.5};

} // namespace
