#include "Hidden.h"

#include <algorithm>
#include <map>

#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Document.h"
#include "Expect.h"
#include "MediaList.h"
#include "Relinking.h"
#include "Steps.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

constexpr Key kHidden{"Room.Hidden"}; // the versions of the old files, one after the other

// Not the path: somebody can import a copy. Titles have none.
UTF16String GetVersion(const IMediaRef& inMedia)
{
    MF::BinaryData version;
    inMedia->GetModificationState(version);
    UTF16String text;
    for (const std::uint8_t byte : version) text += {char16_t(u'A' + byte / 16), char16_t(u'A' + byte % 16)};
    return text.empty() ? text : text + u' ';
}

UTF16String GetHidden(const IProjectRef& inProject)
{
    SerializeableValue<UTF16String> versions;
    IPropertiesRef(inProject)->GetValue(kHidden, versions);
    return versions.GetValue();
}

} // namespace

void HideFootage(const IProjectRef& inProject, const UTF16String& inOldPath, const UTF16String& inNewPath)
{
    const UTF16String newVersion = GetVersion(Document::MakeMedia(inNewPath));
    UTF16String hidden = GetHidden(inProject);
    for (const IMediaRef& media : ListMedia(inProject)) {
        if (media->GetFilePath() != inOldPath) continue;
        const UTF16String version = GetVersion(media);
        Expect(version != newVersion, "a new file that tells another version");
        if (hidden.find(version) == UTF16String::npos) hidden += version;
    }
    if (const std::size_t back = hidden.find(newVersion); back != UTF16String::npos)
        hidden.erase(back, newVersion.size());
    IPropertiesRef(inProject)->SetValue(kHidden, SerializeableValue(hidden), /*persistent*/ true); // no undo forgets it
    inProject->SetDirty();

    for (const IMasterClipRef& footage : ListFootage(inProject)) {
        std::map<UTF16String, UTF16String> files; // a recorder can have the sound
        for (const IClipRef& clip : GetClips(footage)) {
            const UTF16String path = GetMedia(clip)->GetFilePath();
            files[path] = path == inOldPath ? inNewPath : path;
        }
        if (files.contains(inOldPath)) // the face or the voice can also be in the other files of the take
            TakeNewVersion(inProject, footage, files, /*first picture*/ 0_s, /*keep other files*/ false);
    }
}

std::vector<IMediaRef> FindOpenFootage(const IProjectRef& inProject, const std::vector<IMediaRef>& inMedia)
{
    std::vector<IMediaRef> open = inMedia;
    const UTF16String hidden = GetHidden(inProject);
    std::erase_if(open, [&](const IMediaRef& media) {
        const UTF16String version = GetVersion(media);
        return version.empty() || hidden.find(version) == UTF16String::npos;
    });
    return open;
}
