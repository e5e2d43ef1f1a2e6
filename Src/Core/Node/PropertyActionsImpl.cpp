/*
 * Turns setting and clearing a property into actions that can be undone. The new property is made
 * together with the action, so later changes to the given value or object do not matter.
 * Committing adds a step that holds the new and the old property and puts one or the other in
 * place.
 */
#include "Core/PropertyActionsImpl.h"

#include "BE/Core/SerializeableValue.h"
#include "Core/Node/Property.h"
#include "Core/NotificationImpl.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

// Puts a property in the place of another. A null pointer stands for none, so this clears properties, too.
struct SetPropertyAction {
    PropertiesImplRef mProperties;
    ORX::ImmutableString mKey;
    PropertyPtr mNewProperty;

    struct Step {
        PropertiesImplRef mProperties;
        ORX::ImmutableString mKey;
        PropertyPtr mNewProperty, mOldProperty;

        void Do() const { Put(mNewProperty); }
        void Undo() const { Put(mOldProperty); }
        void Put(const PropertyPtr& inProperty) const
        {
            mProperties->PutProperty(mKey, inProperty);
            // Not everything with properties can send messages; the change is made all the same.
            // The message follows the change, so that its receivers find the new property.
            if (const NotificationImplRef node{mProperties})
                node->SendMessage(PropertyChangedMessage({mProperties, mKey}));
        }
    };
    void Commit(ITransaction& transaction) const
    {
        // The old property is looked up at the commit and not when the action is made, so that
        // undoing brings back what stood there just before. Null if there was none, which clears
        // the key again.
        transaction.AddUndoable(Step{mProperties, mKey, mNewProperty, mProperties->FindProperty(mKey)});
    }
};

} // namespace

IActionRef PropertyActionsImpl::CreateSetPropertyAction(const ORX::ImmutableString& inKey,
                                                        const SerializeableValueBase& inValue)
{
    return CreateAction(SetPropertyAction{this, inKey, CreateProperty(GetTextToStore(inValue), true)}, kKeepDataLock);
}

IActionRef PropertyActionsImpl::CreateSetObjectPropertyAction(const ORX::ImmutableString& inKey,
                                                              const ISerializeableRef& inValue)
{
    KEL_REQUIRE(inValue != NULL);
    return CreateAction(SetPropertyAction{this, inKey, CreateCompositeProperty(inValue)}, kKeepDataLock);
}

IActionRef PropertyActionsImpl::CreateClearPropertyAction(const ORX::ImmutableString& inKey)
{
    return CreateAction(SetPropertyAction{this, inKey, nullptr}, kKeepDataLock);
}

} // namespace BE
