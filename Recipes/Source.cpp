#include "Source.h"

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "Clips.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

Source SourceOf(const ITrackItemRef& inClip)
{
    const IContentRef content = ClipOf(inClip)->GetContent();
    if (const ISequenceContentRef scene{content}) {
        SerializeableValue id(scene->GetSequence()->GetUniqueID());
        IPropertiesRef(scene->GetSequence())->GetValue(kOriginalScene, id);
        return {{}, {}, id.GetValue(), scene->IsMulticam() ? scene->GetSelectedTrackIndex() : 0};
    }
    const Deprecated::IMediaRef media = IMediaContentRef(content)->GetMedia();
    const UTF16String path = media->GetFilePath();
    return {path.empty() ? media->GetTitle() : path, media->GetImporterPrefs()}; // a shot from a list has no file yet
}
