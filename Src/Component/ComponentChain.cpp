#include "Component/ComponentChain.h"

#include <algorithm>
#include <unordered_set>

#include "Component/IComponentPrivate.h"
#include "Component/IVideoFilterComponentPrivate.h"
#include "Core/Archive.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"

namespace BE {

ComponentChain::~ComponentChain() { RemoveChildNodes(*this, mComponents.begin(), mComponents.end()); }

IComponentRef ComponentChain::GetComponent(std::size_t inComponentIndex) const
{
    KEL_REQUIRE(inComponentIndex < mComponents.size());
    return mComponents[inComponentIndex];
}

std::size_t ComponentChain::GetComponentIndex(const IComponentRef& inComponent) const
{
    const auto found = std::find(mComponents.begin(), mComponents.end(), inComponent);
    return found == mComponents.end() ? static_cast<std::size_t>(-1) : found - mComponents.begin();
}

IComponentRef ComponentChain::GetComponentByID(ORX::UInt32 inID) const
{
    for (const IComponentRef& component : mComponents)
        if (component->GetID() == inID) return component;
    return {};
}

bool ComponentChain::HasNonIntrinsicComponents() const
{
    return std::any_of(mComponents.begin(), mComponents.end(),
                       [](const IComponentRef& each) { return !each->IsIntrinsic(); });
}

void ComponentChain::AppendComponentPrimitive(const IComponentRef& inComponent, bool inNotify)
{
    if (inComponent->GetID() == 0) IComponentPrivateRef(inComponent)->SetID(TakeNextComponentID());
    ComponentChain::InsertComponentPrimitive(inComponent, mComponents.size(), inNotify);
}

void ComponentChain::RemoveLastComponentPrimitive() { RemoveComponentPrimitive(mComponents.size() - 1, true); }

void ComponentChain::RemoveComponentPrimitive(std::size_t inIndex, bool inNotify)
{
    if (inIndex >= mComponents.size()) throw exInvalidComponentIndex();
    RemoveChild(INodePrivateRef(mComponents[inIndex]));
    mComponents.erase(mComponents.begin() + inIndex);
    if (inNotify) SendMessage(ComponentChainStructureChangedMessage(this));
}

void ComponentChain::InsertComponentPrimitive(const IComponentRef& inComponent, std::size_t inIndex, bool inNotify)
{
    if (!inComponent || !Accepts(inComponent)) ORX::ThrowNullInterface();
    if (inIndex == mComponents.size() + 1) return AppendComponentPrimitive(inComponent, inNotify);
    if (inIndex > mComponents.size()) throw exInvalidComponentIndex();
    mComponents.insert(mComponents.begin() + inIndex, inComponent);
    AddChild(INodePrivateRef(inComponent), false);
    if (inNotify) SendMessage(ComponentChainStructureChangedMessage(this));
}

void ComponentChain::MoveComponentPrimitive(const IComponentRef& inComponent, const IComponentRef& inTarget)
{
    if (inComponent == inTarget) return;
    if (inTarget && GetComponentIndex(inTarget) >= mComponents.size()) throw exInvalidComponentIndex();
    if (const std::size_t index = GetComponentIndex(inComponent); index < mComponents.size())
        RemoveComponentPrimitive(index, true);
    InsertComponentPrimitive(inComponent, inTarget ? GetComponentIndex(inTarget) + 1 : 0, true);
}

void ComponentChain::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    for (const IComponentRef& component : mComponents) IComponentPrivateRef(component)->PostProcess(ioContext);
}

void ComponentChain::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    for (const IComponentRef& each : mComponents) {
        const IComponentPrivateRef component(each);
        component->PostLoad(inLoadSupport, ioContext);
        if (component->GetID() == 0) component->SetID(TakeNextComponentID());
    }
}

void ComponentChain::SetFilterHost(const IClipTrackItemRef& inHost)
{
    for (const IComponentRef& component : mComponents)
        if (const IVideoFilterComponentPrivateRef filter{component})
            TryToAsk([&] { filter->SetClipTrackItem(inHost); });
}

void ComponentChain::GetChildren(bool, NodeList& ioChildren) const
{
    for (const IComponentRef& component : mComponents) ioChildren.emplace_back(component);
}

void ComponentChain::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ComponentParamsChangedMessage>(inMessage) || ORX::MessageAs<ComponentChangedMessage>(inMessage))
        SendComponentChainChangedMessage();
}

void ComponentChain::SendComponentChainChangedMessage() { SendMessage(ComponentChainChangedMessage(this)); }

void ComponentChain::SerializePart(Archive& outer, const ComponentList& inLeftOut)
{
    Archive ar = outer.Part("ComponentChain", 2, 1);
    Node::SerializePart(ar);
    if (inLeftOut.empty()) {
        ar.Items("Components", "Component", mComponents);
    } else {
        ComponentList kept = mComponents;
        std::erase_if(kept, [&](const IComponentRef& each) {
            return std::find(inLeftOut.begin(), inLeftOut.end(), each) != inLeftOut.end();
        });
        ar.Items("Components", "Component", kept);
    }
    ar.Value("NextComponentID", mNextComponentID);
    ar.AfterRead([this] {
        DropUselessEntries();
        AddChildNodes(*this, mComponents.begin(), mComponents.end());
    });
}

// A file may name what this version does not know, what belongs to another media, or one component twice.
void ComponentChain::DropUselessEntries()
{
    std::unordered_set<const IComponent*> known{nullptr};
    std::erase_if(mComponents,
                  [&](const IComponentRef& each) { return !known.insert(each.Get()).second || !Accepts(each); });
}

void ComponentChain::CopyFrom(const ComponentChain& inSource)
{
    CopyPersistentProperties(inSource);
    mNextComponentID = inSource.mNextComponentID; // first, so that new IDs differ from those that are copied
    for (const IComponentRef& component : inSource.mComponents) {
        const IComponentRef copy = component->Clone();
        IComponentPrivateRef(copy)->SetID(component->GetID());
        AppendComponentPrimitive(copy, true);
    }
}

} // namespace BE
