#include "BE/Component/IComponentParamEditor.h"
#include "Component/Component.h"
#include "Component/ComponentChain.h"

namespace BE {

namespace {

// For what comes into the chain. It may do so once: a load would drop the second place of an effect.
void GiveNewID(ITransaction& transaction, ComponentChain& ioChain, const IComponentRef& inComponent)
{
    KEL_REQUIRE(ioChain.GetComponentIndex(inComponent) >= ioChain.GetComponentCount());
    transaction.AddAction(IComponentPrivateRef(inComponent)->CreateSetIDAction(ioChain.TakeNextComponentID()));
}

struct ComponentAppendAction {
    ComponentChainRef mComponentChain;
    IComponentRef mComponent;

    void Commit(ITransaction& transaction) const
    {
        GiveNewID(transaction, *mComponentChain, mComponent);
        transaction.AddUndoable([=, *this] { mComponentChain->AppendComponentPrimitive(mComponent, true); },
                                [=, *this] { mComponentChain->RemoveLastComponentPrimitive(); });
    }
};

struct ComponentInsertAction {
    ComponentChainRef mComponentChain;
    IComponentRef mComponent;
    std::size_t mIndex;

    void Commit(ITransaction& transaction) const
    {
        GiveNewID(transaction, *mComponentChain, mComponent);
        // One behind the end is allowed and means the end, so undo looks for the component itself.
        transaction.AddUndoable([=, *this] { mComponentChain->InsertComponentPrimitive(mComponent, mIndex, true); },
                                [=, *this] {
                                    mComponentChain->RemoveComponentPrimitive(
                                        mComponentChain->GetComponentIndex(mComponent), true);
                                });
    }
};

struct ComponentRemoveAction {
    ComponentChainRef mComponentChain;
    std::size_t mIndex;

    void Commit(ITransaction& transaction) const
    {
        const IComponentRef component = mComponentChain->GetComponent(mIndex);
        transaction.AddUndoable([=, *this] { mComponentChain->RemoveComponentPrimitive(mIndex, true); },
                                [=, *this] { mComponentChain->InsertComponentPrimitive(component, mIndex, true); });
        transaction.AddAction(IComponentPrivateRef(component)->CreateSetIDAction(0));
    }
};

struct ClearComponentsAction {
    ComponentChainRef mComponentChain;

    void Commit(ITransaction& transaction) const
    {
        for (std::size_t count = mComponentChain->GetComponentCount(); count > 0; --count)
            transaction.AddAction(mComponentChain->CreateRemoveAction(0));
    }
};

struct ComponentMoveAction {
    ComponentChainRef mComponentChain;
    IComponentRef mComponent, mTarget;

    void Commit(ITransaction& transaction) const
    {
        const std::size_t index = mComponentChain->GetComponentIndex(mComponent);
        if (index >= mComponentChain->GetComponentCount()) throw exInvalidComponentIndex();
        const IComponentRef previous = index > 0 ? mComponentChain->GetComponent(index - 1) : nullptr;
        transaction.AddUndoable([=, *this] { mComponentChain->MoveComponentPrimitive(mComponent, mTarget); },
                                [=, *this] { mComponentChain->MoveComponentPrimitive(mComponent, previous); });
    }
};

struct ComponentRippleAction {
    ComponentRef mComponent;
    kelmediatypes::TickTime mPosition, mShift;

    void Commit(ITransaction& transaction) const
    {
        for (const IComponentParamRef& param : mComponent->GetAllParams())
            transaction.AddAction(IComponentParamEditorRef(param)->CreateRippleAction(mPosition, mShift));
    }
};

struct ComponentChainRippleAction {
    ComponentChainRef mComponentChain;
    kelmediatypes::TickTime mPosition, mShift;

    void Commit(ITransaction& transaction) const
    {
        if (mShift == kelmediatypes::kTime_Zero) return;
        ComponentChain::ComponentList components;
        mComponentChain->GetComponents(components);
        for (const IComponentRef& component : components)
            transaction.AddAction(ComponentRippleAction{ComponentRef(component), mPosition, mShift});
    }
};

struct OffsetKeyframesAction {
    ComponentChainRef mComponentChain;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const
    {
        ComponentChain::ComponentList components;
        mComponentChain->GetComponents(components);
        for (const IComponentRef& component : components)
            transaction.AddAction(IComponentPrivateRef(component)->CreateOffsetKeyframesAction(mOffset));
    }
};

} // namespace

IActionRef ComponentChain::CreateAppendAction(const IComponentRef& inComponent)
{
    return CreateAction(ComponentAppendAction{this, inComponent});
}

IActionRef ComponentChain::CreateInsertAction(const IComponentRef& inComponent, std::size_t inIndex)
{
    return CreateAction(ComponentInsertAction{this, inComponent, inIndex});
}

IActionRef ComponentChain::CreateRemoveAction(std::size_t inIndex)
{
    return CreateAction(ComponentRemoveAction{this, inIndex});
}

IActionRef ComponentChain::CreateClearAction() { return CreateAction(ClearComponentsAction{this}); }

IActionRef ComponentChain::CreateMoveAction(const IComponentRef& inComponent, const IComponentRef& inTarget)
{
    return CreateAction(ComponentMoveAction{this, inComponent, inTarget});
}

IActionRef ComponentChain::CreateRippleAction(const Time& inPosition, const Time& inShift)
{
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
    return CreateAction(ComponentChainRippleAction{this, inPosition, inShift});
}

IActionRef ComponentChain::CreateOffsetKeyframesAction(const Time& inOffset)
{
    return CreateAction(OffsetKeyframesAction{this, inOffset});
}

} // namespace BE
