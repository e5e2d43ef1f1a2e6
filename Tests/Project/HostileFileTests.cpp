#include "Project/ProjectFixture.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

enum Outcome { kRefused, kOpens };

// One change to the rich project: from the first object of that name on, whatever stands between two texts. "@" and
// a name stand for the ID of the first such object.
struct Damage {
    const char* what;
    std::string_view element, before, after, replacement;
    Outcome outcome;

    std::string ApplyTo(std::string inText) const
    {
        const std::size_t found = inText.find(before, inText.find("\n\t<" + std::string(element) + ' '));
        if (found == inText.npos) throw std::logic_error("The rich project has no such place.");
        const std::size_t start = found + before.size();
        return inText.replace(start, inText.find(after, start) - start, GetReplacement(inText));
    }

    std::string GetReplacement(const std::string& inText) const
    {
        if (!replacement.starts_with('@')) return std::string(replacement);
        const std::string tag = "\n\t<" + std::string(replacement.substr(1)) + " ObjectID=\"";
        return std::to_string(std::stoi(inText.substr(inText.find(tag) + tag.size(), 10)));
    }
};

const Damage kDamages[] = {
    {"a sequence without the tracks that a clip plays", "Sequence", "<TrackGroup Version=\"1\" Index=\"1\">", "<Second",
     "<First>11111111-1111-1111-1111-111111111111</First>", kRefused},
    {"a parameter of another class", "VideoFilterComponent", "<Param Index=\"1\" ObjectRef=\"", "\"", "2", kRefused},
    {"a channel that plays its own sequence", "AudioClipTrackItem", "<Content ObjectRef=\"", "\"",
     "@AudioSequenceSource", kRefused},
    {"pictures in a clip of sound", "AudioClipTrackItem", "<Clip ObjectRef=\"", "\"", "@VideoClip", kRefused},
    {"a clip of sound without its clip", "AudioClipTrackItem", "<Clip ObjectRef=\"", "\"", "@Markers", kRefused},
    {"video effects on sound", "AudioClipTrackItem", "<Components ObjectRef=\"", "\"", "@VideoComponentChain",
     kRefused},
    {"a panner among effects", "AudioComponentChain", "<Component Index=\"1\" ObjectRef=\"", "\"",
     "@DefaultPanProcessor", kRefused},
    {"a video clip on an audio track", "AudioClipTrack", "<TrackItem Index=\"0\" ObjectRef=\"", "\"",
     "@VideoClipTrackItem", kRefused},
};

// The worst would be a project that opens, is worked on, and then cannot be saved.
using HostileFiles = ProjectFixture;
TEST_F(HostileFiles, AreRefusedOrCanBeSavedAgain)
{
    const std::string good = TextOf(mProject = mHost.MakeRichProject());
    for (const Damage& damage : kDamages) {
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(std::string(damage.what) + (road == Road::kStream ? ", streamed" : ", parsed"));
            Close();
            WriteWholeFile(mPath, ForRoad(damage.ApplyTo(good), road));
            EXPECT_EQ(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)),
                      damage.outcome == kOpens);
            if (!mProject) continue;
            mHost.PostLoad(mProject);
            Saved();
        }
    }
}

// The project must not become the root of items that their bin then gives up.
TEST_F(HostileFiles, WithAProjectThatIsNotTheirRootAreRefused)
{
    const IProjectItemRef first = Add(NewClip()), second = Add(NewClip());
    INodeRef(MasterClipOf(second))->GetNodeID();
    std::string text = Rewrite(Saved(), "<Project ObjectRef=\"1\"", "<Project ObjectRef=\"2\"");
    text = Rewrite(text, "(<Item Index=\"0\" ObjectURef=\")[^\"]*", "$1none");
    for (const Road road : kBothRoads) {
        IProjectRef project;
        WriteWholeFile(mPath, ForRoad(text, road));
        EXPECT_FALSE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, project)));
    }
}

} // namespace
} // namespace BE::Test
