#pragma once
#include <concepts>
#include <functional>

#include "ORX/Unknown.h"

namespace BE {

struct ITransaction;
using ITransactionRef = ORX::InterfaceRef<ITransaction>;

struct IAction : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAction, "48e91ba2-c22a-4696-bc69-b1e0d14564ba")
    virtual void Commit(const ITransactionRef& inTransaction) = 0;
    virtual bool Contains(const ORX::InterfaceRef<IAction>& inAction) const = 0;
    virtual bool GetDataLockFlag() const = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IActionRef = ORX::InterfaceRef<IAction>;

struct IUndoable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IUndoable, "e37be032-f7e6-4876-ad27-b39d0ff127ed")
    virtual void Do() = 0;
    virtual void Undo() = 0;
    virtual bool GetFlag() const = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IUndoableRef = ORX::InterfaceRef<IUndoable>;

// A step has Do and Undo. An action has Commit; one that is a single step is written as that step.
template <class T>
concept StepStruct = requires(T& step) {
    step.Do();
    step.Undo();
};
template <class T>
concept ActionStruct =
    StepStruct<T> || requires(const T& action, ITransaction& transaction) { action.Commit(transaction); };

template <class Step> class Undoable;

// Two functions as a step.
template <class DoFunction, class UndoFunction>
struct FunctionStep {
    DoFunction Do;
    UndoFunction Undo;
};

struct ITransaction : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITransaction, "72e91a4d-454c-477f-812f-72818fd4a190")
    virtual void AddAction(const IActionRef& inAction) = 0; // commits the action now
    virtual void AddUndoable(IUndoableRef inStep) = 0;      // does the step now and keeps it
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;

    // The same for a struct, which needs no wrapping here.
    template <ActionStruct T>
    void AddAction(const T& inAction)
    {
        if constexpr (StepStruct<T>)
            AddUndoable(inAction);
        else
            inAction.Commit(*this);
    }
    template <StepStruct T>
    void AddUndoable(T inStep)
    {
        AddUndoable(IUndoableRef(new Undoable<T>(std::move(inStep))));
    }

    // A step of two functions: inDo runs now and on every redo, inUndo on undo.
    template <std::invocable DoFunction, std::invocable UndoFunction>
    void AddUndoable(DoFunction inDo, UndoFunction inUndo)
    {
        AddUndoable(FunctionStep<DoFunction, UndoFunction>{std::move(inDo), std::move(inUndo)});
    }
};

// The base of every action; a host that derives from it writes Commit alone.
class ActionImpl : public IAction {
    ORX_OBJECT(ActionImpl, IAction)
public:
    explicit ActionImpl(bool inDataLockFlag = false) : mDataLockFlag(inDataLockFlag) {}
    bool Contains(const IActionRef& inAction) const override { return inAction.Get() == this; }
    bool GetDataLockFlag() const override { return mDataLockFlag; }
    ORX::ORXUnknownRef GetSelfReference() override { return this; }
private:
    const bool mDataLockFlag;
};

template <class T>
class Action final : public ActionImpl {
public:
    Action(const T& inAction, bool inDataLockFlag) : ActionImpl(inDataLockFlag), mAction(inAction) {}
    void Commit(const ITransactionRef& inTransaction) override { inTransaction->AddAction(mAction); }
private:
    const T mAction;
};

class UndoableImpl : public IUndoable {
    ORX_OBJECT(UndoableImpl, IUndoable)
public:
    bool GetFlag() const override { return false; }
    ORX::ORXUnknownRef GetSelfReference() override { return this; }
};

template <class Step>
class Undoable final : public UndoableImpl {
public:
    explicit Undoable(Step&& inStep) : mStep(std::move(inStep)) {}
    void Do() override { mStep.Do(); }
    void Undo() override { mStep.Undo(); }
private:
    Step mStep;
};

// For an action that leaves the data lock with its holder.
inline constexpr bool kKeepDataLock = true;

// Wraps an action struct for the caller that will execute it.
template <ActionStruct T>
IActionRef CreateAction(const T& inAction, bool inDataLockFlag = false)
{
    return new Action<T>(inAction, inDataLockFlag);
}

// The object type of a setter: a member function, or a function that takes the object.
template <class Object, class Value> Object& ObjectOf(void (Object::*)(Value));
template <class Object, class Value> Object& ObjectOf(void (*)(Object&, Value));

// Gives a property a new value; the old one is read when the action is committed.
template <auto Get, auto Set>
struct SetAction {
    using Object = std::remove_reference_t<decltype(ObjectOf(Set))>;
    using Value = std::remove_cvref_t<std::invoke_result_t<decltype(Get), Object&>>;
    static_assert(std::is_invocable_v<decltype(Set), Object&, const Value&>,
                  "the setter does not take what the getter returns");

    ORX::InterfaceRef<Object> mObject;
    Value mNewValue;

    struct Step {
        ORX::InterfaceRef<Object> mObject;
        Value mNewValue, mOldValue;
        void Do() const { Change(mOldValue, mNewValue); }
        void Undo() const { Change(mNewValue, mOldValue); }

        // A setter may change the property, and then throw because an object of the host does.
        void Change(const Value& inFrom, const Value& inTo) const
        {
            try {
                std::invoke(Set, *mObject, inTo);
            } catch (...) {
                try {
                    std::invoke(Set, *mObject, inFrom);
                } catch (...) {}
                throw;
            }
        }
    };
    void Commit(ITransaction& transaction) const
    {
        transaction.AddUndoable(Step{mObject, mNewValue, std::invoke(Get, *mObject)});
    }
};

} // namespace BE
