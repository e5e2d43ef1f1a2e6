#include "Clip/ChildClip.h"

#include "BE/Clip/ClipMessages.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/SourceChange.h"
#include "Content/IContentPrivate.h"
#include "Content/Nesting.h"
#include "Core/MessagePool.h"
#include "Core/PostProcessContext.h"
#include "Core/Transaction.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

using SetChildClipNameAction = SetAction<&ChildClip::GetName, &ChildClip::SetName>;
using Heirs = std::map<IContentRef, IContentRef>; // by the content that each takes the place of

// The channels of a nested sequence have played only that, whatever they name.
AudioClip::FollowContentsAction PlayHeirs(const AudioClipRef& inClip, const IContentRef& inOldContent,
                                          const Heirs& inHeirs)
{
    const bool wasNested = GetSequenceOf(inOldContent) != NULL;
    return {{inClip}, [=](const ChannelSource& each) {
                const auto found = inHeirs.find(wasNested && each.content ? inOldContent : each.content);
                return found == inHeirs.end() ? each : ChannelSource{found->second, each.channelIndex};
            }};
}

} // namespace

IChildClipRef ChildClip::Create(const IClipRef& inClip, const kelcore::UTF16String& inName,
                                const IMasterClipPrivateRef& inMasterClip)
{
    KEL_REQUIRE(inClip != NULL);
    const auto child = ORX::NewInstance<ChildClip>();
    child->mClip = inClip;
    child->mName = inName;
    child->AddChild(INodePrivateRef(inClip), false);
    child->SetMasterClip(inMasterClip);
    return child;
}

ChildClip::~ChildClip()
{
    RemoveChild(INodePrivateRef(mClip));
    if (mClip) SetMasterClip(nullptr);
}

IChildClipRef ChildClip::Clone()
{
    return Create(IClipPrivateRef(mClip)->CloneSharingMediaContent(false), mName, mMasterClip);
}

IMasterClipRef ChildClip::GetMasterClip() const { return IMasterClipRef(mMasterClip); }

void ChildClip::SetMasterClip(const IMasterClipPrivateRef& inMasterClip)
{
    if (mMasterClip) mMasterClip->RemoveChildClipID(mClip);
    mMasterClip = inMasterClip;
    if (mMasterClip) mMasterClip->AddChildClipID(mClip);
}

ORX::Result ChildClip::Retarget(const IMasterClipRef& inMasterClip, const ContentIndexMap& inMap)
{
    return MoveToMasterClip(inMasterClip, inMap, kelmediatypes::kTime_Zero, kelmediatypes::kTime_Invalid);
}

ORX::Result ChildClip::MoveToMasterClip(const IMasterClipRef& inMasterClip, const ContentIndexMap& inMap,
                                        const TickTime& inOffset, const TickTime& inDuration)
{
    const IMasterClipPrivateRef masterClip(inMasterClip);
    const IContentRef first = masterClip->GetContent(mClip->GetMediaType(), 0);
    RequireNoRing(first, *this);
    const ContentRef oldContent(mClip->GetContent());
    const AudioClipRef audio(mClip);
    if (audio && !inMap.empty() && !audio->CanRemapSecondaryContents(inMap)) return kResult_ContentNotMapped;

    ChangeAtOnce(*this, [&] {
        Heirs heirs{{oldContent, first}};
        if (audio)
            for (const auto& [content, clip] : inMap) heirs[content] = masterClip->GetContent(kMediaType_Audio, clip);
        const TransactionRef steps = ORX::NewInstance<Transaction>();
        steps->AddAction(ClipRef(mClip)->CreateReplaceContentAction(heirs.at(oldContent)));
        if (audio) steps->AddAction(PlayHeirs(audio, oldContent, heirs));
        SetMasterClip(masterClip);
        const ContentRef content(mClip->GetContent());
        SourceChange change;
        change.AddSource(
            {.old = oldContent,
             .now = content,
             .length = inDuration == kelmediatypes::kTime_Invalid ? std::nullopt : std::optional(inDuration)});
        change.AddCut(mClip, inOffset - GetStartOfPiece(*oldContent) + GetStartOfPiece(*content));
        return change.MakeAtOnce(steps->GetUndoables());
    });
    return 0;
}

void ChildClip::PlayFirstContentOf(const IMasterClipPrivateRef& inMasterClip)
{
    const IContentRef oldContent = mClip->GetContent(), newContent = inMasterClip->GetContent(mClip->GetMediaType(), 0);
    if (!newContent) return; // a damaged file may lack it
    IClipPrivateRef(mClip)->ReplaceContent(newContent);
    if (const AudioClipRef audio{mClip}) PlayHeirs(audio, oldContent, {{oldContent, newContent}}).Do();
}

IActionRef ChildClip::CreateSetNameAction(const kelcore::UTF16String& inName)
{
    return CreateAction(SetChildClipNameAction{this, inName});
}

void ChildClip::SetName(const kelcore::UTF16String& inName)
{
    mName = inName;
    NotifyChanged();
}

void ChildClip::NotifyChanged()
{
    SendMessage(ChildClipChangedMessage(this, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max));
}

void ChildClip::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ClipInfoChangedMessage>(inMessage)) return SendMessage(ChildClipInfoChangedMessage(this));
    if (ORX::MessageAs<AudioClipChannelsChangedMessage>(inMessage)) return NotifyChanged();
    if (ORX::MessageAs<ClipChangedMessage>(inMessage)) NotifyChanged();
}

// The master clip stores its list of IDs itself.
void ChildClip::Serialize(Archive& ar)
{
    if (ar.IsReading()) mIsFromOldFile = ar.Version() < 3;
    Node::SerializePart(ar);
    ar.Value("Name", mName);
    ar.Ref("Clip", mClip);
    ar.Ref("MasterClip", mMasterClip);
    ar.AfterRead([this] {
        AddChild(INodePrivateRef(mClip), false);
        if (const ClipRef clip{mClip}; clip && mMasterClip) clip->SetCutFrom(mMasterClip.Get());
    });
}

void ChildClip::PreProcess(PreProcessContext& ioContext)
{
    if (mMasterClip) mMasterClip->PreProcess(ioContext);
    IClipPrivateRef(mClip)->PreProcess(ioContext);
}

void ChildClip::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    if (mMasterClip) mMasterClip->PostProcess(ioContext);
    IClipPrivateRef(mClip)->PostProcess(ioContext);
}

void ChildClip::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    if (!mMasterClip) mMasterClip = IMasterClipPrivateRef(inLoadSupport->FindMasterClipOfClip(mClip));
    if (mMasterClip) {
        ClipRef(mClip)->SetCutFrom(mMasterClip.Get());
        mMasterClip->PostLoad(inLoadSupport, ioContext);
        if (std::exchange(mIsFromOldFile, false) && mClip->GetContent()->GetContentType() != kContentType_Sequence)
            PlayFirstContentOf(mMasterClip);
    }

    const IClipPrivateRef clip(mClip);
    const kelcore::utility::Guid storedID = mClip->GetClipID();
    clip->PostLoad(inLoadSupport, ioContext);
    if (mMasterClip) {
        mMasterClip->ReplaceChildClipID(storedID, mClip);
        // A cut that was out of use when the file was written is missing in the stored list.
        if (!GetMasterClip()->IsChildClipInUse(mClip)) mMasterClip->AddChildClipID(mClip);
    }
    clip->SetInUse(true);
}

} // namespace BE
