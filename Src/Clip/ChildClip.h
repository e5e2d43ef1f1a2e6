#pragma once
#include "BE/Clip/IChildClip.h"
#include "Clip/IChildClipPrivate.h"
#include "Clip/IMasterClipPrivate.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"

namespace BE {

// Its one child is its clip, whose ID it keeps on the list of its master clip.
class ChildClip final : public IChildClip, public IChildClipPrivate, public Stored<ChildClip>, public Node {
    ORX_OBJECT(ChildClip, IChildClip, IChildClipPrivate, StoredObject, Node, ChildClip)
    ORX_INTERFACE_ID(ChildClip, "1f6d83ba-c470-4e29-a5b8-72d9e04c6a97")
    static constexpr StoredClass kClass{kChildClipClassID, "SubClip", 3};

    // The master clip may be empty.
    static IChildClipRef Create(const IClipRef& inClip, const kelcore::UTF16String& inName,
                                const IMasterClipPrivateRef& inMasterClip);

    ChildClip() : Node("ChildClip") {}
    ~ChildClip() override;

    IClipRef GetClip() const override { return mClip; }
    ORX::InterfaceRef<IMasterClip> GetMasterClip() const override;
    ORX::Result Retarget(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const ContentIndexMap& inMap) override;
    ORX::Result MoveToMasterClip(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const ContentIndexMap& inMap,
                                 const kelmediatypes::TickTime& inOffset,
                                 const kelmediatypes::TickTime& inDuration) override;

    kelcore::UTF16String GetName() const override { return mName; }
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;
    void SetName(const kelcore::UTF16String& inName);

    IChildClipRef Clone() override;
    IChildClipRef CloneWithoutMasterClip() override { return Create(mClip->CloneWithContentFlag(), mName, nullptr); }

    void GetChildren(bool, NodeList& ioChildren) const override { ioChildren.emplace_back(mClip); }
    void OnChildMessage(const ORX::Message& inMessage) override;

    void Serialize(Archive& ar) override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

private:
    void SetMasterClip(const IMasterClipPrivateRef& inMasterClip);
    void PlayFirstContentOf(const IMasterClipPrivateRef& inMasterClip);
    void NotifyChanged();

    IMasterClipPrivateRef mMasterClip;
    IClipRef mClip;
    kelcore::UTF16String mName;
    bool mIsFromOldFile = false; // in which its clip had a content of its own
};

} // namespace BE
