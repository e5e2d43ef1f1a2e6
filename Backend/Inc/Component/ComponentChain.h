#pragma once
#include "BE/Component/IComponentChainEditor.h"
#include "Component/IComponentChainPrivate.h"
#include "Core/Node.h"

namespace BE {

// The base of every chain of effects. The components are its child nodes.
class ComponentChain : public IComponentChain,
                       public IComponentChainPrivate,
                       public IComponentChainEditor,
                       public Node {
    ORX_PART(ComponentChain, IComponentChain, IComponentChainPrivate, IComponentChainEditor, Node, ComponentChain)
    ORX_INTERFACE_ID(ComponentChain, "47752478-759c-4983-ac19-10fd8b522752")
public:
    using Time = kelmediatypes::TickTime;
    using ComponentList = std::vector<IComponentRef>;

    ComponentChain() : Node("ComponentChain") {}
    ~ComponentChain() override;

    std::size_t GetComponentCount() const override { return mComponents.size(); }
    void GetComponents(ComponentList& outComponents) const override { outComponents = mComponents; }
    IComponentRef GetComponent(std::size_t inComponentIndex) const override;
    std::size_t GetComponentIndex(const IComponentRef& inComponent) const override;
    IComponentRef GetComponentByID(ORX::UInt32 inID) const override;
    bool HasNonIntrinsicComponents() const override;

    // For a component that comes in. Undo does not take the ID back.
    ORX::UInt32 TakeNextComponentID() { return mNextComponentID++; }

    // The edits stand in Action/ChainEdits.cpp and Action/ChainPaste.cpp.
    IActionRef CreateAppendAction(const IComponentRef& inComponent) override;
    IActionRef CreateInsertAction(const IComponentRef& inComponent, std::size_t inIndex) override;
    IActionRef CreateRemoveAction(std::size_t inIndex) override;
    IActionRef CreateClearAction() override;
    IActionRef CreateMoveAction(const IComponentRef& inComponent, const IComponentRef& inTarget) override;
    IActionRef CreateRippleAction(const Time& inPosition, const Time& inShift) override;
    IActionRef CreateOffsetKeyframesAction(const Time& inOffset) override;
    IActionRef CreatePasteAttributesAction(const IComponentChainRef& inSourceChain,
                                           const MF::ITimeTransformRef& inFromTimeTransform,
                                           const MF::ITimeTransformRef& inToTimeTransform,
                                           const ISequenceRef& inSequence, const ITrackItemRef& inTrackItem) override;
    IActionRef CreatePasteFiltersAction(const ComponentList& inComponents,
                                        const MF::ITimeTransformRef& inFromTimeTransform,
                                        const MF::ITimeTransformRef& inToTimeTransform, const ISequenceRef& inSequence,
                                        const ITrackItemRef& inTrackItem) override;

    void AppendComponentPrimitive(const IComponentRef& inComponent, bool inNotify) override;
    void RemoveLastComponentPrimitive() override;
    void RemoveComponentPrimitive(std::size_t inIndex, bool inNotify) override;
    void InsertComponentPrimitive(const IComponentRef& inComponent, std::size_t inIndex, bool inNotify) override;
    void MoveComponentPrimitive(const IComponentRef& inComponent, const IComponentRef& inTarget) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void SetFilterHost(const IClipTrackItemRef& inHost) override;

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override { SerializePart(outer, {}); }

protected:
    // Whether it is an effect for this media. Others neither come in nor are read from a file.
    virtual bool Accepts(const IComponentRef& /*inComponent*/) const { return true; }

    // The same, and writes the record as if the chain did not hold some of its components.
    void SerializePart(Archive& outer, const ComponentList& inLeftOut);

    void SendComponentChainChangedMessage();

    // For the Clone of a concrete class.
    void CopyFrom(const ComponentChain& inSource);

private:
    void DropUselessEntries();

    ComponentList mComponents;
    ORX::UInt32 mNextComponentID = 1;
};
using ComponentChainRef = ORX::InterfaceRef<ComponentChain>;

} // namespace BE
