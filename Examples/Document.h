#pragma once
#include "BE/Editing.h"
#include "Window.h"

// An open project with its window, and the steps that every editor takes with one. The project is closed when this
// object ends.
class Document {
public:
    using SourceFactory = BE::Deprecated::ISourceFactoryRef;
    using Text = kelcore::UTF16String;
    using Time = kelmediatypes::TickTime;

    static Document Create(const Text& inName, const SourceFactory& inSourceFactory);
    static Document Open(const Text& inPath, const SourceFactory& inSourceFactory); // returns when the media are there
    ~Document();
    Document(const Document&) = delete;

    const BE::IProjectRef& GetProject() const { return mProject; }
    const Window& GetWindow() const { return *mWindow; }
    BE::ISequenceRef FindSequence(const Text& inName) const;
    std::string GetText() const; // what a save would write

    // One edit, and one step of undo. The window has heard of it afterwards.
    void Do(const BE::IActionRef& inAction);
    void Undo(ORX::UInt32 inCount);
    void Save(const Text& inPath);

    static BE::Deprecated::IMediaRef MakeMedia(const Text& inPath);
    BE::IProjectItemRef AddBin(const Text& inName);
    BE::IMasterClipRef Import(const Text& inPath, const BE::IProjectItemRef& inBin);
    BE::IMasterClipRef AddSequence(const Text& inName); // with one track of each kind

    // New, linked items of picture and sound that lie on no track yet, from zero on.
    BE::ITrackItemSelectionRef TakePiece(const BE::IMasterClipRef& inClip, const Time& inIn, const Time& inOut);

private:
    enum class Origin { kNew, kFile };

    Document(BE::IProjectRef inProject, const SourceFactory& inSourceFactory, Origin inOrigin);
    void CompleteLoad();
    void AddItem(const BE::IProjectItemRef& inItem, const BE::IProjectItemRef& inBin);

    BE::IProjectRef mProject;
    const SourceFactory mSourceFactory;
    const ORX::InterfaceRef<Window> mWindow = ORX::NewInstance<Window>();
};
