#pragma once
#include <set>

#include "Project/ProjectFixture.h"

namespace BE::Test {

// A project over real files. Each shot is a fifth of a second of footage on the one sequence; its sound runs backwards,
// so it is heard from a preview.
class Reel {
public:
    using Path = kelcore::UTF16String;
    using Paths = std::set<Path>;

    static constexpr kelmediatypes::TickTime kLength{5, kelmediatypes::kFrameRate_VideoPAL}; // of a shot

    explicit Reel(ProjectHost& inHost, const Path& inName = u"Film");
    // Waits for its media. Before that, the caller may do something with the project.
    static Reel Open(
        ProjectHost& inHost, const Path& inPath,
        const std::function<void(const Reel&)>& inMeanwhile = [](const Reel&) {});
    void Close() { CloseProject(project); }
    bool IsOpen() const { return bool(project); }

    void AddShot(const IMasterClipRef& inShot) const;
    std::vector<IMasterClipRef> GetShots() const;
    void TakePictures(const Deprecated::IMediaRef& inPreview) const; // of the whole sequence
    void RenderSound() const;                                        // what has no preview yet
    ORX::UInt32 CountPendingSound() const;

    // The files that the engine hands out for it: previews and proxies.
    Paths GetPlayedFiles() const;
    static Paths GetNamedFiles(const std::string& inText, const std::string& inObject = {}); // by such objects

    IProjectRef project;

    ISequenceRef GetSequence() const { return project->FindSequence(1); }

private:
    Reel(ProjectHost& inHost, IProjectRef inProject) : project(std::move(inProject)), mHost(&inHost) {}

    ProjectHost* mHost;
};

// The content that shows a shot in its bin. It takes the proxy.
inline IContentRef PictureOf(const IMasterClipRef& inShot)
{
    return inShot->GetClip(MF::kMediaType_Video, 0)->GetContent();
}

} // namespace BE::Test
