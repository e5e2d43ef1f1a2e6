#pragma once
#include <filesystem>
#include <optional>

#include "BE/Core/ICompoundAction.h"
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

    // One step of undo, of one edit or several. The window has heard of it afterwards.
    void Do(const BE::IActionRef& inAction);
    template <class... T> void Do(const T&... inEdits)
    {
        const BE::ICompoundActionRef edits = BE::CreateCompoundAction();
        (edits->AddAction(AsAction(inEdits)), ...);
        Do(BE::IActionRef(edits));
    }
    void Undo(ORX::UInt32 inCount);
    void Save(const Text& inPath);
    // What is recorded and rendered goes beside the project that was the last to call this. So call it before either.
    void UseOwnFolders() const;

    // Without a bin they lie at the root.
    BE::IProjectItemRef AddBin(const Text& inName);
    BE::IMasterClipRef Add(const BE::IMasterClipRef& inClip, const BE::IProjectItemRef& inBin = nullptr);
    BE::IMasterClipRef Import(const Text& inPath, const BE::IProjectItemRef& inBin = nullptr)
    {
        return Add(MakeMasterClip(MakeMedia(inPath)), inBin);
    }
    // With one track of each kind.
    BE::IMasterClipRef AddSequence(const Text& inName, const kelmediatypes::FrameRate& inRate = kVideoRate);
    BE::IMasterClipRef AddSequence(const BE::ISequenceRef& inSequence);

    // Takes what the functions of Host/NewClips.h answer.
    void Place(const BE::ISequenceRef& inFilm, Recipes::Edit inEdit, const BE::ITrackItemSelectionRef& inPiece,
               const Time& inTime, int inTrack = 0)
    {
        Do(Recipes::Place{inFilm, inEdit, inPiece, inTime, inTrack});
    }

private:
    static BE::IActionRef AsAction(const BE::IActionRef& inAction) { return inAction; }
    template <BE::ActionStruct T> static BE::IActionRef AsAction(const T& inEdit) { return BE::CreateAction(inEdit); }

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
                        const BE::IProjectItemRef& inBin = nullptr);
