#include "Project/Item/ClipProjectItem.h"

#include "BE/Clip/ClipMessages.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/ProjectMessages.h"
#include "Clip/MasterClip.h"
#include "Core/Steps.h"
#include "Sequence/Sequence.h"

namespace BE {

IProjectItemRef ClipProjectItem::Create(const IMasterClipRef& inMasterClip)
{
    KEL_REQUIRE(inMasterClip != NULL);
    const auto item = ORX::NewInstance<ClipProjectItem>(inMasterClip->GetName());
    item->Own(inMasterClip);
    return item;
}

ClipProjectItem::~ClipProjectItem()
{
    RemoveChild(INodePrivateRef(mMasterClip));
    TryStep([this] { ReleaseDisc(); }); // of a damaged file, the item may be half read
}

// The disc of a film may show the film itself. Where no project, cut or other item has it, the two would go on to hold
// each other.
void ClipProjectItem::ReleaseDisc() const
{
    if (!mMasterClip || MasterClipRef(mMasterClip)->GetParentCount() > 0) return;
    const SequenceRef film(MasterClipUtils::GetSequence(mMasterClip));
    if (film && !film->GetRoot() && film->GetParentCount() == mMasterClip->GetClipCount(kMediaType_Any))
        film->ClearDVDLayoutTree();
}

IProjectItemRef ClipProjectItem::Clone()
{
    const auto copy = ORX::NewInstance<ClipProjectItem>();
    copy->CopyProjectItemPart(*this);
    copy->Own(mMasterClip->Clone());
    return copy;
}

void ClipProjectItem::Own(const IMasterClipRef& inMasterClip)
{
    IMasterClipPrivateRef(inMasterClip)->SetOwner(GetWeakReference());
    mMasterClip = inMasterClip;
    AddChild(INodePrivateRef(mMasterClip), false);
}

IActionRef ClipProjectItem::CreateRenameItemAction(const kelcore::UTF16String& inNewName)
{
    return mMasterClip->CreateSetNameAction(inNewName);
}

void ClipProjectItem::PreProcess(PreProcessContext& ioContext)
{
    IMasterClipPrivateRef(mMasterClip)->PreProcess(ioContext);
}

void ClipProjectItem::PostProcessContents(PostProcessContext& ioContext)
{
    IMasterClipPrivateRef(mMasterClip)->PostProcess(ioContext);
}

void ClipProjectItem::PostLoadContents(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    const IMasterClipPrivateRef masterClip(mMasterClip);
    masterClip->PostLoad(inLoadSupport, ioContext);
    masterClip->SetOwner(GetWeakReference());
}

void ClipProjectItem::Serialize(Archive& ar)
{
    ar.Ref("MasterClip", mMasterClip);
    ProjectItem::SerializePart(ar);
    ar.AfterRead([this] { AddChild(INodePrivateRef(mMasterClip), false); });
}

void ClipProjectItem::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<MasterClipNameChangedMessage>(inMessage)) return SendMessage(ProjectItemRenamedMessage(this));
    if (ORX::MessageAs<MasterClipClipChangedMessage>(inMessage) ||
        ORX::MessageAs<MasterClipLoggingInfoChangedMessage>(inMessage) ||
        ORX::MessageAs<MasterClipCaptureSettingsChangedMessage>(inMessage))
        SendMessage(ProjectItemClipChangedMessage(this));
}

} // namespace BE
