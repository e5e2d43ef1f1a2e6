/*
 * Holds the parameters of a component as its child nodes, passes their changes on as its own, and
 * makes the actions that edit them. Dormant parameters stand apart: they are no children and take
 * no part in loading or notification, yet they are saved, cloned, and moved along with the
 * keyframes of the others. Changes of the list go through SetParams, which keeps the children in
 * step with it.
 */
#include "Component/Component.h"

#include <algorithm>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/SerializationErrors.h"
#include "Core/Archive.h"

namespace BE {

namespace {

using ComponentSetBypassAction = SetAction<&Component::IsBypassed, &Component::SetBypass>;
using SetIDAction = SetAction<&Component::GetID, &Component::SetID>;

// Takes in the dormant parameters too, so that their keyframes stay in step with the rest. Those
// that do not vary in time get no action here.
struct TransformComponentKeyframesAction {
    ComponentRef mComponent;
    MF::ITimeTransformRef mFromTimeTransform, mToTimeTransform;

    void Commit(ITransaction& transaction) const
    {
        for (const IComponentParamRef& param : mComponent->GetAllParams())
            if (param->IsTimeVarying())
                transaction.AddAction(
                    IComponentParamEditorRef(param)->TransformKeyframes(mFromTimeTransform, mToTimeTransform));
    }
};

struct OffsetKeyframesAction {
    ComponentRef mComponent;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const
    {
        for (const IComponentParamRef& param : mComponent->GetAllParams())
            transaction.AddAction(IComponentParamEditorRef(param)->CreateOffsetKeyframesAction(mOffset));
    }
};

bool Contains(const Component::ParamList& inParams, const IComponentParamRef& inParam)
{
    return std::find(inParams.begin(), inParams.end(), inParam) != inParams.end();
}

} // namespace

Component::~Component() { RemoveChildNodes(*this, mParams.begin(), mParams.end()); }

IActionRef Component::CreateSetIDAction(ORX::UInt32 inID) { return CreateAction(SetIDAction{this, inID}); }

IComponentParamRef Component::GetParam(std::size_t inIndex) const
{
    KEL_REQUIRE(inIndex < mParams.size());
    return mParams[inIndex];
}

std::size_t Component::GetParamIndex(const IComponentParamRef& inParam) const
{
    ParamList params;
    GetParams(params);
    const auto found = std::find(params.begin(), params.end(), inParam);
    // The value for a parameter that is not found is the largest size_t, which GetParam refuses as
    // an index.
    return found == params.end() ? static_cast<std::size_t>(-1) : found - params.begin();
}

Component::ParamList Component::GetAllParams() const
{
    ParamList params;
    GetParams(params);
    params.insert(params.end(), mDormantParams.begin(), mDormantParams.end());
    return params;
}

void Component::AddParam(const IComponentParamRef& inParam)
{
    KEL_REQUIRE(inParam != NULL);
    mParams.push_back(inParam);
    AddChild(INodePrivateRef(inParam), false);
}

void Component::ReplaceParam(std::size_t inIndex, const IComponentParamRef& inParam)
{
    KEL_REQUIRE(inIndex < mParams.size());
    KEL_REQUIRE(inParam != NULL);
    // A copy, because SetParams has to compare the old list with the new one.
    ParamList params = mParams;
    params[inIndex] = inParam;
    // The qualified name keeps the call in this class, even where a derived one has a SetParams of
    // its own.
    Component::SetParams(params);
}

// The undo stack may hold a parameter that leaves for longer than the component lives.
void Component::SetParams(const ParamList& inParams)
{
    KEL_REQUIRE(!Contains(inParams, nullptr));
    // From {A, B} to {B, C}, A is removed and C added, while B stays a child throughout. The new
    // list is in place before the first child leaves.
    ParamList oldParams = inParams;
    oldParams.swap(mParams);
    for (const IComponentParamRef& param : oldParams)
        if (!Contains(mParams, param)) RemoveChild(INodePrivateRef(param));
    for (const IComponentParamRef& param : mParams)
        if (!Contains(oldParams, param)) AddChild(INodePrivateRef(param), false);
}

void Component::LayDormantBehind(std::size_t inCount)
{
    KEL_REQUIRE(inCount <= mParams.size());
    if (inCount == mParams.size()) return;
    // Saved before SetParams cuts the list. Of five parameters and a count of 3, the last two
    // become dormant and stop being children. They replace those that were dormant before.
    mDormantParams.assign(mParams.begin() + inCount, mParams.end());
    Component::SetParams(ParamList(mParams.begin(), mParams.begin() + inCount));
}

void Component::NotifyParamChanged(const IComponentParamRef& inParam)
{
    SendMessage(ComponentParamChangedMessage(this, inParam));
}

// The ID, the display name and the intrinsic flag do not count as more than values.
bool Component::HasOnlyValues()
{
    const auto hasMore = [](const IComponentParamRef& param) {
        return param->IsLocked() || PropertiesImplRef(param)->HasPersistentProperties();
    };
    return !mIsBypassed && !HasPersistentProperties() && mDormantParams.empty() &&
           std::ranges::none_of(mParams, hasMore);
}

void Component::SetBypass(bool inIsBypassed)
{
    mIsBypassed = inIsBypassed;
    // Sent even when the value is the same as before.
    SendMessage(ComponentChangedMessage(this));
}

IActionRef Component::CreateSetBypassAction(bool inIsBypassed)
{
    return CreateAction(ComponentSetBypassAction{this, inIsBypassed});
}

IActionRef Component::TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                         const MF::ITimeTransformRef& inToTimeTransform)
{
    // Both are checked when the action is made, not when it is committed.
    KEL_REQUIRE(inFromTimeTransform != NULL);
    KEL_REQUIRE(inToTimeTransform != NULL);
    return CreateAction(TransformComponentKeyframesAction{this, inFromTimeTransform, inToTimeTransform});
}

IActionRef Component::CreateOffsetKeyframesAction(const Time& inOffset)
{
    return CreateAction(OffsetKeyframesAction{this, inOffset});
}

void Component::PostProcess(PostProcessContext& ioContext)
{
    for (const IComponentParamRef& param : mParams) IComponentParamPrivateRef(param)->NotifyComponent(ioContext);
}

void Component::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    for (const IComponentParamRef& param : mParams)
        IComponentParamPrivateRef(param)->AttachToComponent(inLoadSupport, ioContext);
}

void Component::GetChildren(bool, NodeList& ioChildren) const
{
    // Dormant parameters are left out, in line with SetParams, which has removed them as children.
    for (const IComponentParamRef& param : mParams) ioChildren.emplace_back(param);
}

void Component::OnChildMessage(const ORX::Message& inMessage)
{
    // Whoever listens to the component thus hears of its parameters without following each one.
    if (const auto* const changed = ORX::MessageAs<ParamChangedMessage>(inMessage))
        NotifyParamChanged(changed->subject);
}

void Component::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("Component", 3, 1);
    Node::SerializePart(ar);
    ar.Value("ID", mID);
    if (mDormantParams.empty()) {
        ar.Items("Params", "Param", mParams);
    } else {
        ParamList params = mParams;
        // The dormant ones follow the others in the same list, and nothing in it marks where they
        // begin. A new component reads them all into mParams, until LayDormantBehind parts them
        // again.
        params.insert(params.end(), mDormantParams.begin(), mDormantParams.end());
        ar.Items("Params", "Param", params);
    }
    ar.Value("DisplayName", mDisplayName);
    ar.Value("Bypass", mIsBypassed);
    ar.Value("Intrinsic", mIsIntrinsic);
    ar.AfterRead([this] {
        // With a gap it could never be saved again, and without the gap its values would go to the wrong parameters.
        if (std::erase(mParams, nullptr) > 0) throw exIllegalData(u"An effect lacks one of its parameters.");
        // Reading fills mParams without AddParam, so the parameters become children only here,
        // once none of them is null.
        AddChildNodes(*this, mParams.begin(), mParams.end());
    });
}

// Meant for a target without parameters, since the clones are appended to what is there. The ID is
// not copied here.
void Component::CopyFrom(const Component& inSource)
{
    CopyPersistentProperties(inSource);
    mDisplayName = inSource.mDisplayName;
    mIsBypassed = inSource.mIsBypassed;
    mIsIntrinsic = inSource.mIsIntrinsic;
    mParams.reserve(inSource.mParams.size());
    // AddParam makes the clone a child; the dormant clones below are only kept.
    for (const IComponentParamRef& param : inSource.mParams) AddParam(param->Clone());
    for (const IComponentParamRef& param : inSource.mDormantParams) mDormantParams.push_back(param->Clone());
}

} // namespace BE
