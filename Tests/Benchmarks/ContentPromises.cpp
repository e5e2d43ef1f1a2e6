/*
 * Puts a number of video media contents into a document, gives the last one a proxy, and adds up
 * how often the files were asked for their modification state. The promise divides the sum for a
 * large document by that for a small one, so it shows whether the questions grow with contents the
 * proxy does not concern.
 */
#include "Content/VideoMediaContent.h"
#include "Promise.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"

namespace BE::Test {

namespace {

struct Project final : TestDocument {
    ORX::ConstString GetRootString() override { return u"Project"; }
};

double CountQueriesForOneProxy(int inOtherContents)
{
    const MediaHost host;
    const auto project = ORX::NewInstance<Project>();
    std::vector<TestMediaInfoRef> files;
    IContentRef last;
    // The bound is inclusive: 20 other contents make 21, and the last of them gets the proxy.
    for (int i = 0; i <= inOtherContents; ++i) {
        const Deprecated::IMediaRef media = MakeMedia({.audio = kNone});
        last = VideoMediaContent::Create(media, Deprecated::IVideoStreamRef(media->GetStream(kMediaType_Video)));
        project->Add(INodePrivateRef(last));
        // Zeroed only after the content is in the document, so the questions of its own creation
        // do not count.
        files.emplace_back(InfoOf(media))->modificationStateQueries = 0;
    }
    last->SetProxyMedia(MakeMedia());
    double count = 0;
    for (const TestMediaInfoRef& file : files) count += file->modificationStateQueries;
    return count;
}
const Promise sProxies{"questions to the host for a proxy among 20,000 contents / among 20",
                       [] { return CountQueriesForOneProxy(20000) / CountQueriesForOneProxy(20); }, 1};

} // namespace

} // namespace BE::Test
