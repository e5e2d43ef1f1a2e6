/*
 * Lets a keyframed parameter answer as an MF::IControl. Getters read the record behind mData under
 * a read lock and copy a field out through Show; setters first make a value of the family's type
 * with Own, then write under a change lock. The class adds no fields, so control value, bounds and
 * range all live in that one record.
 */
#pragma once
#include "Component/KeyframedParam.h"
#include "MF/Control.h"

namespace BE {

// A parameter that an effect's user interface shows as a control. The control has a range of its own, within which it
// moves; only the bounds clamp values.
template <class Family>
class ControlledParam : public KeyframedParam<Family>, public MF::IControl {
    using Param = KeyframedParam<Family>;
    ORX_PART(ControlledParam, Param, MF::IControl)
public:
    using typename Param::Value;

    void Serialize(Archive& ar) override;

    // The temporary lock lasts to the end of the full expression, so the field stays guarded while
    // Show copies it.
    void GetUpperBound(MF::ParamValueBase& outBound) override { Show(outBound, ReadLock(mData)->bounds.upper); }
    void GetLowerBound(MF::ParamValueBase& outBound) override { Show(outBound, ReadLock(mData)->bounds.lower); }
    void GetRangeUpperBound(MF::ParamValueBase& outBound) override { Show(outBound, ReadLock(mData)->range.upper); }
    void GetRangeLowerBound(MF::ParamValueBase& outBound) override { Show(outBound, ReadLock(mData)->range.lower); }
    void GetControlValue(MF::ParamValueBase& outValue) override { Show(outValue, ReadLock(mData)->currentValue); }
    void SetControlValue(const MF::ParamValueBase& inValue) override;
    // Nothing is left to do here, since SetControlValue has already stored the value.
    void CommitControlValue() override {}
    kelcore::UTF16String GetControlValueText() override
    {
        return MF::ParamValueText(Value(ReadLock(mData)->currentValue));
    }
    kelcore::UTF16String GetUnitsText() override { return ORX::MakeString(ReadLock(mData)->units.View()); }

    // A bound that would cross the other one stops there. Values that are stored already stay as they are.
    // The present bound leaves the record shared.
    void SetUpperBound(const MF::ParamValueBase& inUpperBound) override;
    void SetLowerBound(const MF::ParamValueBase& inLowerBound) override;
    void SetRangeUpperBound(const MF::ParamValueBase& inUpperBound) override;
    void SetRangeLowerBound(const MF::ParamValueBase& inLowerBound) override;
    void LockRange() override { ChangeLock(mData)->isRangeLocked = true; }

protected:
    using typename Param::ReadLock;
    using typename Param::ChangeLock;
    using Param::mData;
    using Param::GetType;
    using Param::Own;

    void Show(MF::ParamValueBase& outValue, const Value& inValue) const
    {
        // Must stand before the cast, because static_cast does not check the type at run time.
        KEL_REQUIRE(outValue.GetType() == GetType());
        static_cast<MF::ParamValue<Value>&>(outValue).SetValue(inValue);
    }
};

// Long ago a parameter of binary data was stored as one of these.
template <class Family>
void ControlledParam<Family>::Serialize(Archive& ar)
{
    bool isBinary = false;
    // The flag is looked up only when reading version 4 or older, and a binary record is refused
    // before the base class reads its part.
    if (ar.Reader() && ar.Version() <= 4 && ar.Value("IsArbitraryDataType", isBinary) && isBinary)
        throw exIncomingObjectVersionTooOld(Family::kClassName, ar.Version());
    Param::Serialize(ar);
}

template <class Family>
void ControlledParam<Family>::SetControlValue(const MF::ParamValueBase& inValue)
{
    const Value value = Own(inValue);
    const ChangeLock data(mData);
    // With bounds 0 to 1 and a range of 0 to 0.5, 0.8 stays 0.8 and 1.5 becomes 1.
    data->currentValue = data->bounds.Clamp(value);
}

template <class Family>
void ControlledParam<Family>::SetUpperBound(const MF::ParamValueBase& inUpperBound)
{
    const Value upper = Own(inUpperBound);
    // The read lock ends with the condition, before the change lock is taken. Over a lower bound
    // of 0, an upper bound of -1 is stored as 0.
    if (ReadLock(mData)->bounds.upper != upper) ChangeLock(mData)->bounds.SetUpper(upper);
}

template <class Family>
void ControlledParam<Family>::SetLowerBound(const MF::ParamValueBase& inLowerBound)
{
    const Value lower = Own(inLowerBound);
    // Under an upper bound of 1, a lower bound of 2 is stored as 1.
    if (ReadLock(mData)->bounds.lower != lower) ChangeLock(mData)->bounds.SetLower(lower);
}

template <class Family>
void ControlledParam<Family>::SetRangeUpperBound(const MF::ParamValueBase& inUpperBound)
{
    const Value upper = Own(inUpperBound);
    // Held against the lower end of the range alone, so the range may reach beyond the bounds.
    if (ReadLock(mData)->range.upper != upper) ChangeLock(mData)->range.SetUpper(upper);
}

template <class Family>
void ControlledParam<Family>::SetRangeLowerBound(const MF::ParamValueBase& inLowerBound)
{
    const Value lower = Own(inLowerBound);
    if (ReadLock(mData)->range.lower != lower) ChangeLock(mData)->range.SetLower(lower);
}

} // namespace BE
