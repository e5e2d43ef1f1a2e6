#pragma once
#include <filesystem>
#include <optional>

#include "BE/Editing.h"
#include "Footage.h"
#include "Recipes/Place.h"
#include "Window.h"

// An open project with its window, and the steps that every editor takes with one. The project is closed when this
// object ends.
class Document {
public:
    using SourceFactory = BE::Deprecated::ISourceFactoryRef;
    using Text = kelcore::UTF16String;
    using Time = kelmediatypes::TickTime;

    static Document Create(const Text& inName, const SourceFactory& inSourceFactory);
    // Also without what is missing, and from another folder. Footage plays only in its saved version: see Relinking.h.
    static Document Open(const Text& inPath, const SourceFactory& inSourceFactory);
    ~Document();
    Document(const Document&) = delete;

    const BE::IProjectRef& GetProject() const { return mProject; }
    const Window& GetWindow() const { return *mWindow; }
    // What to tell the user after `Open`: damaged parts, the names of plug-ins, and the paths of missing files. Where
    // another version lies at the path, this says "the old version of" it.
    const std::vector<std::string>& GetMissing() const { return mMissing; }
    BE::ISequenceRef FindSequence(const Text& inName) const;
    std::string GetText() const; // what a save would write

    // One edit, and one step of undo. The window has heard of it afterwards.
    void Do(const BE::IActionRef& inAction);
    template <BE::ActionStruct T> void Do(const T& inEdit) { Do(BE::CreateAction(inEdit)); }
    void Undo(ORX::UInt32 inCount);
    void Save(const Text& inPath);
    // What is recorded and rendered goes beside the project that was the last to call this. So call it before either.
    void UseOwnFolders() const;

    static BE::Deprecated::IMediaRef MakeMedia(const Text& inPath);
    static BE::Deprecated::IMediaRef MakeMedia(const BE::Deprecated::IMediaInfoRef& inFootage);
    BE::IProjectItemRef AddBin(const Text& inName);
    // At a Scale of 100 the pictures fit into the frame, whatever their size.
    BE::IMasterClipRef Import(const Text& inPath, const BE::IProjectItemRef& inBin);
    BE::IMasterClipRef Import(const BE::Deprecated::IMediaRef& inMedia, const BE::IProjectItemRef& inBin);
    // With one track of each kind.
    BE::IMasterClipRef AddSequence(const Text& inName, const kelmediatypes::FrameRate& inRate = kVideoRate);
    BE::IMasterClipRef AddSequence(const BE::ISequenceRef& inSequence);
    void AddItem(const BE::IProjectItemRef& inItem, const BE::IProjectItemRef& inBin);

    // Picture and sound between two marks. What the first picture is depends on the frame rate of the film. So `Place`
    // makes the items, or you do.
    class Piece {
    public:
        // New and linked. They lie on no track yet, from zero on, and have the pictures of the film that begin between
        // the marks. The picture alone is for a film whose sound is finished.
        BE::ITrackItemSelectionRef MakeItems(const BE::ISequenceRef& inFilm, bool inIncludeAudio = true) const;

    private:
        friend Document;
        Piece(const BE::IMasterClipRef& inClip, const Time& inIn, const Time& inOut, const SourceFactory& inFactory)
            : mClip(inClip), mIn(inIn), mOut(inOut), mSourceFactory(inFactory)
        {}

        BE::IMasterClipRef mClip;
        Time mIn, mOut;
        SourceFactory mSourceFactory;
    };
    Piece TakePiece(const BE::IMasterClipRef& inClip, const Time& inIn, const Time& inOut) const;
    void Place(const BE::ISequenceRef& inFilm, Recipes::Edit inEdit, const Piece& inPiece, const Time& inTime,
               int inTrack = 0);
    void Place(const BE::ISequenceRef& inFilm, Recipes::Edit inEdit, const BE::ITrackItemSelectionRef& inPiece,
               const Time& inTime, int inTrack = 0);
    // The sound alone, and exact to the sample: a piece, or what the user has marked.
    BE::ITrackItemSelectionRef TakeSound(const BE::IMasterClipRef& inClip, const Time& inIn, const Time& inOut);
    BE::ITrackItemSelectionRef TakeSound(const BE::IMasterClipRef& inClip);

private:
    using SaveTime = std::optional<std::filesystem::file_time_type>;
    Document(BE::IProjectRef inProject, const SourceFactory& inSourceFactory);
    Document(BE::IProjectRef inProject, const SourceFactory& inSourceFactory, const SaveTime& inSaveTime,
             bool inIsWhole);
    void CompleteLoad();

    BE::IProjectRef mProject;
    SaveTime mSaveTime; // of the file that we may replace; none for a new project, or one with damaged parts
    std::vector<std::string> mMissing;
    const SourceFactory mSourceFactory;
    const ORX::InterfaceRef<Window> mWindow = ORX::NewInstance<Window>();
};

// For an edit that also does something else.
BE::IActionRef AddToBin(const BE::IProjectRef& inProject, const BE::IProjectItemRef& inItem,
                        const BE::IProjectItemRef& inBin);
