#include "Component/Action/ParamActions.h"

#include "Component/Action/ParamRefreshAction.h"
#include "Component/KeyframeBounds.h"
#include "Component/KeyframeInterpolator.h"
#include "MF/Control.h"

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;
using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;

// Brings back the keyframes of a span as they are when this is made.
class RestoreKeyframes {
public:
    RestoreKeyframes(const IComponentParamPrivateRef& inParam, const Time& inStart, const Time& inEnd)
        : mParam(inParam), mStart(inStart), mEnd(inEnd), mKeyframes(inParam->GetKeyframeVector(inStart, inEnd))
    {}

    bool IsEmpty() const { return mKeyframes->GetCount() == 0; }
    void operator()() const { mParam->ExchangeKeyframes(*mParam->GetKeyframeVector(mStart, mEnd), mKeyframes); }

private:
    IComponentParamPrivateRef mParam;
    Time mStart, mEnd;
    IComponentParamPrivate::SharedKeyframeVector mKeyframes;
};

RestoreKeyframes RestoreAll(const IComponentParamPrivateRef& inParam) { return {inParam, kTime_Min, kTime_Max}; }
RestoreKeyframes RestoreAt(const IComponentParamPrivateRef& inParam, const Time& inTime)
{
    return {inParam, inTime, inTime};
}
RestoreKeyframes RestoreNear(const IComponentParamPrivateRef& inParam, const Time& inTime)
{
    return {inParam, inTime - kMinKeyframeDistance, inTime + kMinKeyframeDistance};
}

// The automatic ease of the first or last point looks at two segments, whose tangents look one keyframe further.
constexpr ORX::SInt32 kReachOfEase = 3;

ComponentRefreshKeyframeDataAction RefreshAround(const IComponentParamPrivateRef& inParam, const Time& inTime)
{
    return {inParam, inTime, kReachOfEase, kReachOfEase};
}
ComponentRefreshKeyframeDataAction RefreshAll(const IComponentParamPrivateRef& inParam)
{
    constexpr ORX::SInt32 kAll = ComponentRefreshKeyframeDataAction::kAll;
    return {inParam, kTime_Zero, kAll, kAll};
}

// Within another edit. Every redo looks again at what it replaces: the static value also changes without undo.
struct ReplaceStaticValue {
    IComponentParamPrivateRef mParam;
    SharedKeyframe mNewValue, mOldValue = nullptr;

    void Do()
    {
        mOldValue = IComponentParamRef(mParam)->GetStartKeyframe();
        mParam->SetValue(*mNewValue);
    }
    void Undo() const { mParam->RestoreValue(*mOldValue); }
};

// Puts a keyframe of a time-varying parameter in place of the one at its position.
void ReplaceKeyframe(ITransaction& transaction, const IComponentParamPrivateRef& inParam,
                     const SharedKeyframe& inKeyframe)
{
    transaction.AddUndoable([=] { inParam->UpdateKeyframe(*inKeyframe); },
                            RestoreAt(inParam, inKeyframe->GetPosition()));
}

// Stops at the bounds: what is dragged beyond them turns back at once.
void AddToValue(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe, double inChange)
{
    if (inChange == 0.0) return;
    const auto add = [&]<class T>(MF::Keyframe<T>& keyframe) {
        const double sum = double(keyframe.GetValue()) + inChange;
        const T value = std::is_same_v<T, bool> ? T(sum >= 0.5) : LimitedValue<T>(sum);
        MF::ParamValue<T> lower, upper;
        const MF::IControlRef control(inParam);
        control->GetLowerBound(lower);
        control->GetUpperBound(upper);
        keyframe.SetValue(KeyframeBounds<T>{lower.GetValue(), upper.GetValue()}.Clamp(value));
    };
    switch (ioKeyframe.GetType()) {
    case MF::ParamType<ORX::SInt32>::kCode: return add(static_cast<MF::Keyframe<ORX::SInt32>&>(ioKeyframe));
    case MF::ParamType<float>::kCode: return add(static_cast<MF::Keyframe<float>&>(ioKeyframe));
    case MF::ParamType<double>::kCode: return add(static_cast<MF::Keyframe<double>&>(ioKeyframe));
    case MF::ParamType<bool>::kCode: return add(static_cast<MF::Keyframe<bool>&>(ioKeyframe));
    }
}

std::vector<Time> GetAllTimes(const IComponentParamRef& inParam)
{
    std::vector<Time> times;
    inParam->GetKeyframeTimes(kTime_Min, kTime_Max, times);
    return times;
}

struct Neighbours {
    Time previous, next;

    Neighbours(const IComponentParamRef& inParam, const Time& inTime) : previous(inTime), next(inTime)
    {
        inParam->GetPreviousKeyframeTime(previous);
        inParam->GetNextKeyframeTime(next);
    }
};

} // namespace

void ComponentSetTimeVaryingAction::Commit(ITransaction& transaction) const
{
    const bool wasTimeVarying = IComponentParamRef(mParam)->IsTimeVarying();
    transaction.AddUndoable([=, *this] { mParam->SetTimeVarying(mIsTimeVarying, true); },
                            [=, param = mParam, restoreKeyframes = RestoreAll(mParam)] {
                                param->SetTimeVarying(wasTimeVarying, true);
                                restoreKeyframes();
                            });
}

void ComponentSetLockedAction::Do()
{
    mWasLocked = IComponentParamRef(mParam)->IsLocked();
    mParam->SetLocked(mIsLocked);
}

void ComponentSetValueAction::Commit(ITransaction& transaction) const
{
    const SharedKeyframe oldValue = IComponentParamRef(mParam)->GetStartKeyframe();
    transaction.AddUndoable([=, *this] { mParam->SetValue(*mValue); },
                            [=, param = mParam] { param->RestoreValue(*oldValue); });
}

void ComponentAddKeyframeAction::Commit(ITransaction& transaction) const
{
    const IComponentParamRef param(mParam);
    const SharedKeyframe keyframe = mKeyframe->Clone(); // the caller may still change his own
    const Time position = keyframe->GetPosition();
    if (param->IsTimeVarying()) {
        const auto add = [=, param = mParam] {
            param->AddKeyframe(*keyframe, false);
            param->UpdateKeyframe(*keyframe); // clamps the value
        };
        transaction.AddUndoable(add, RestoreNear(mParam, position));
    } else {
        transaction.AddUndoable([=, param = mParam] { param->AddKeyframe(*keyframe, true); },
                                [param = mParam, value = param->GetStartKeyframe()] { param->RestoreValue(*value); });
    }
    transaction.AddAction(RefreshAround(mParam, position));
}

void ComponentUpdateKeyframeAction::Commit(ITransaction& transaction) const
{
    const SharedKeyframe keyframe = mKeyframe->Clone();
    if (IComponentParamRef(mParam)->IsTimeVarying())
        ReplaceKeyframe(transaction, mParam, keyframe);
    else
        transaction.AddUndoable(ReplaceStaticValue{mParam, keyframe});
    transaction.AddAction(RefreshAround(mParam, keyframe->GetPosition()));
}

void ComponentAddKeyframeVectorAction::Commit(ITransaction& transaction) const
{
    transaction.AddUndoable([*this] { mParam->AddKeyframeVector(mKeyframes); }, RestoreAll(mParam));
    transaction.AddAction(RefreshAll(mParam));
}

void ComponentRemoveKeyframeAction::Commit(ITransaction& transaction) const
{
    const RestoreKeyframes restore = RestoreNear(mParam, mTime);
    transaction.AddUndoable(
        [*this, isThere = !restore.IsEmpty()] {
            if (isThere) mParam->RemoveKeyframe(mTime);
        },
        restore);
    transaction.AddAction(RefreshAround(mParam, mTime));
}

void ComponentRemoveKeyframeRangeAction::Commit(ITransaction& transaction) const
{
    transaction.AddUndoable([*this] { mParam->RemoveKeyframeRange(mStart, mEnd); },
                            RestoreKeyframes(mParam, mStart, mEnd));
    transaction.AddAction(RefreshAll(mParam));
}

void ComponentMoveKeyframeAction::Commit(ITransaction& transaction) const
{
    const IComponentParamRef param(mParam);
    const Time oldTime = mKeyframe->GetPosition();
    const SharedKeyframe keyframe = mKeyframe->Clone();
    AddToValue(param, *keyframe, mValueChange);

    // The only keyframe of a bool speaks for the static value, too.
    const bool isBool = keyframe->GetType() == MF::ParamType<bool>::kCode;
    if (isBool && *keyframe != *mKeyframe && GetAllTimes(param).size() == 1)
        transaction.AddUndoable(ReplaceStaticValue{mParam, keyframe});

    transaction.AddUndoable([=, *this] { mParam->MoveKeyframe(*keyframe, mNewTime); },
                            [restoreOld = RestoreAt(mParam, oldTime), restoreNew = RestoreNear(mParam, mNewTime)] {
                                restoreOld();
                                restoreNew();
                            });
    transaction.AddAction(RefreshAround(mParam, oldTime));
    transaction.AddAction(RefreshAround(mParam, mNewTime));
}

void ComponentMoveSegmentAction::Commit(ITransaction& transaction) const
{
    const IComponentParamRef param(mParam);
    const auto moveStaticValue = [&] {
        const SharedKeyframe value = param->GetStartKeyframe();
        AddToValue(param, *value, mValueChange);
        transaction.AddUndoable(ReplaceStaticValue{mParam, value});
    };
    const auto moveKeyframe = [&](const Time& inTime) {
        const SharedKeyframe keyframe = param->GetKeyframeRefAtTime(inTime);
        AddToValue(param, *keyframe, mValueChange);
        ReplaceKeyframe(transaction, mParam, keyframe);
    };

    const std::vector<Time> times = param->IsTimeVarying() ? GetAllTimes(param) : std::vector<Time>();
    if (times.size() < 2) {
        moveStaticValue();
        for (const Time& time : times) moveKeyframe(time);
    } else {
        const Neighbours ends(param, mTime);
        if (ends.previous != kTime_Invalid)
            moveKeyframe(ends.previous);
        else
            moveStaticValue();
        if (ends.next != kTime_Invalid && param->GetType() != MF::ParamType<bool>::kCode) moveKeyframe(ends.next);
    }
    transaction.AddAction(RefreshAround(mParam, mTime));
}

void ComponentParamRippleAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero) return;
    const bool isClosing = mOffset < kTime_Zero;
    const Time position = isClosing ? std::max(mPosition, -mOffset) : mPosition; // nothing moves before zero
    const Time start = isClosing ? position + mOffset : position;

    const auto before = mParam->GetKeyframeVector(start, kTime_Max), after = before->CreateEmpty();
    if (!isClosing && before->GetCount() == 0) return;
    for (std::size_t i = 0; i < before->GetCount(); ++i) {
        const MF::KeyframeBase& keyframe = before->GetKeyframe(i);
        if (isClosing && keyframe.GetPosition() <= position) continue;
        after->Append(keyframe).SetPosition(keyframe.GetPosition() + mOffset);
    }
    // Keyframes that lie idle are not deleted with the span. They come last, so they give way to one that lands on
    // them.
    if (isClosing && !IComponentParamRef(mParam)->IsTimeVarying())
        for (std::size_t i = 0; i < before->GetCount() && before->GetKeyframe(i).GetPosition() <= position; ++i)
            after->Append(before->GetKeyframe(i));
    transaction.AddUndoable([=, param = mParam] { param->ExchangeKeyframes(*before, after); },
                            [=, param = mParam] { param->ExchangeKeyframes(*after, before); });
    transaction.AddAction(
        ComponentRefreshKeyframeDataAction{mParam, start, kReachOfEase, ComponentRefreshKeyframeDataAction::kAll});
}

} // namespace BE
