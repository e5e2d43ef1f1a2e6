#include "Versions.h"

#include "BE/Core/ICompoundAction.h"
#include "Replace.h"
#include "Steps.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

ISequenceRef MakeVersion(Document& ioDocument, const ISequenceRef& inSequence, const UTF16String& inName)
{
    const ISequenceRef version = inSequence->CreateCopy();
    ExecuteActionWithoutUndoOrNotification(version->CreateSetNameAction(inName));
    ioDocument.AddSequence(version);
    RenderPreviews(version);
    return version;
}

void Separate(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const IMasterClipRef own = IClipTrackItemRef(inClip)->GetChildClip()->GetMasterClip()->Clone();
    const ICompoundActionRef separate = CreateCompoundAction();
    separate->AddAction(CreateAction(Replace{inSequence, inClip, own}));
    separate->AddAction(ioDocument.CreateAddItemAction(ProjectItemFactory::CreateClipProjectItem(own),
                                                       ioDocument.GetProject()->GetRootItem()));
    ioDocument.Do(IActionRef(separate));
}
