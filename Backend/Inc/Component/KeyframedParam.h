/*
 * Turns requests that arrive through untyped keyframe and value interfaces into typed changes of
 * one record, mData, which copies may share until one of them is changed. A request for the value
 * or the keyframes usually goes through Own, which checks the type and casts, and then through
 * ChangeUnlessLocked, which tests the lock, lets MakeChange run a lambda on the record and sends
 * the message afterwards. Settings such as the name, the units and the control type go round that
 * path: they write through ChangeLock directly, even when the parameter is locked. Storing uses
 * one routine for both directions.
 */
#pragma once
#include "Component/KeyframedParamEditor.h"
#include "Component/ReadableParam.h"
#include "Core/Node.h"
#include "Core/Stored.h"

namespace BE {

// A parameter as an object of the document: its direct changes with their messages, its copies and its stored form. All
// families are made of this; a concrete class adds its faces and what its family answers differently.
//
// While the parameter is locked, changes of its value and its keyframes do nothing and tell nobody. Otherwise they send
// their message whether or not anything came of them.
template <class Family>
class KeyframedParam : public ReadableParam<Family>,
                       public KeyframedParamEditor,
                       public IComponentParamPrivate,
                       public StoredObject,
                       public NodeWithNoChildren {
    ORX_PART(KeyframedParam, IComponentParam, KeyframedParamEditor, IComponentParamPrivate, StoredObject,
             NodeWithNoChildren)
public:
    using Readable = ReadableParam<Family>;
    using typename Readable::Time;
    using typename Readable::Keyframe;
    using typename Readable::Value;
    using typename Readable::Data;
    using Readable::GetType;

    const StoredClass& GetStoredClass() const final { return Family::kClass; }
    void Serialize(Archive& ar) override;

    IComponentParamRef GetLightCopy() override { return ORX::NewInstance<LightParam<Family>>(*this); }
    IComponentParamRef GetComponentParam() override { return this->GetLightCopy(); }

    SharedKeyframeVector GetKeyframeVector(const Time& inStart, const Time& inEnd) const override;
    void ReplaceKeyframes(const SharedKeyframeVector& inKeyframeVector) override;
    void ExchangeKeyframes(const MF::KeyframeVectorBase& inOld, const SharedKeyframeVector& inNew) override;
    void SetTimeVarying(bool inIsTimeVarying, bool inNotify) override;
    void SetLocked(bool inIsLocked) override;
    // Works on a locked parameter as well and sends no message, as do the control types and the
    // parameter ID below.
    void SetDiscontinuousInterpolate(bool inIsSet) override { ChangeLock(mData)->isDiscontinuous = inIsSet; }
    void SetValue(const MF::KeyframeBase& inValue) override;
    void RestoreValue(const MF::KeyframeBase& inValue) override;

    void AddKeyframe(const MF::KeyframeBase& inKeyframe, bool inNotify) override;
    void AddKeyframeVector(const SharedKeyframeVector& inKeyframeVector) override;
    void AddKeyframeRange(const SharedKeyframeRange& inKeyframeRange) override;
    void RemoveKeyframe(const Time& inTime) override;
    void RemoveKeyframeVector(const MF::KeyframeVectorBase& inKeyframeVector) override;
    void RemoveKeyframeRange(const Time& inStartTime, const Time& inEndTime) override;
    void UpdateKeyframe(const MF::KeyframeBase& inKeyframe) override;
    void MoveKeyframe(const MF::KeyframeBase& inKeyframe, const Time& inNewTime) override;
    void OffsetKeyframes(const Time& inOffset) override; // of a locked parameter too

    void SetParameterControlType(ORX::UInt32 inType) override
    {
        // The comparison needs no ChangeLock, so setting the same type again leaves a shared
        // record shared.
        if (this->GetParameterControlType() != inType) ChangeLock(mData)->controlType = inType;
    }
    void SetControlSubType(ORX::UInt32 inSubType) override { ChangeLock(mData)->controlSubType = inSubType; }
    void SetUnitsString(const ORX::ImmutableString& inUnits) override { SetText(&ParamSettings::units, inUnits, true); }
    void SetName(const ORX::ImmutableString& inName) override { SetName(inName, true); }
    void SetName(const ORX::ImmutableString& inName, bool inNotify) override
    {
        SetText(&ParamSettings::name, inName, inNotify);
    }
    ORX::SInt32 GetParameterID() const override { return ReadLock(mData)->parameterID; }
    void SetParameterID(ORX::SInt32 inID) override { ChangeLock(mData)->parameterID = inID; }

    void SetCurrentValue(const MF::ParamValueBase& inValue) override;

    // What only some families have.
    void LockRange() override {}
    void SetUpperBound(const MF::ParamValueBase&) override {}
    void SetLowerBound(const MF::ParamValueBase&) override {}
    void SetRangeUpperBound(const MF::ParamValueBase&) override {}
    void SetRangeLowerBound(const MF::ParamValueBase&) override {}
    void SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>&, bool) override {}
    // A family without a current value object answers with an empty pointer, so callers have to
    // test it.
    ORX::ObjectPtr<MF::ParamValueBase> GetCurrentValue() const override { return {}; }
    void SetOwner(const ORX::ORXUnknownRef&) override {}
    void CollectTrackReference(std::set<ORX::UInt64>&) const override {}
    void SetInverted(bool) override {}
    void NotifyComponent(PostProcessContext&) override {}
    void AttachToComponent(const ORX::InterfaceRef<IProjectLoadSupport>&, PostProcessContext&) override {}

protected:
    using typename Readable::ReadLock;
    using typename Readable::ChangeLock;
    using Readable::mData;

    KeyframedParam() : NodeWithNoChildren(Family::kClassName) {}

    // Shares the record of the source, and takes over its persistent properties.
    KeyframedParam(const KeyframedParam& inSource)
        : Readable(inSource), StoredObject(), NodeWithNoChildren(Family::kClassName)
    {
        this->CopyPersistentProperties(inSource);
    }

    // Called once the change is complete: the ChangeLock in MakeChange is a temporary that is gone
    // when MakeChange returns, so it is not held while the message goes out.
    void SendChange() { this->SendMessage(ParamChangedMessage(IComponentParamRef(this))); }

    // Every change of the value or the keyframes passes here, for a family that keeps something in step with them. It
    // may be made of two sets of keyframes, one after the other.
    virtual void MakeChange(const std::function<void(Data&)>& inChange) { inChange(*ChangeLock(mData)); }

    // Makes a change that a locked parameter refuses.
    template <class Change>
    void ChangeUnlessLocked(bool inNotify, const Change& inChange)
    {
        if (this->IsLocked()) return; // before the record is copied for the change
        // std::cref makes the std::function refer to the caller's lambda instead of copying it.
        // The lambda lives only until this call ends, and it captures locals by reference, so an
        // override of MakeChange must run it before returning and never keep it.
        MakeChange(std::cref(inChange));
        if (inNotify) SendChange();
    }

    const Keyframe& Own(const MF::KeyframeBase& inKeyframe) const
    {
        // The static_cast is valid only because the types were compared first. The result refers
        // to the caller's object, not to a copy, so it must not outlive the argument.
        KEL_REQUIRE(inKeyframe.GetType() == GetType());
        return static_cast<const Keyframe&>(inKeyframe);
    }
    const std::vector<Keyframe>& Own(const MF::KeyframeVectorBase& inKeyframeVector) const
    {
        KEL_REQUIRE(inKeyframeVector.GetParamType() == GetType());
        return static_cast<const MF::KeyframeVector<Keyframe>&>(inKeyframeVector).mKeyframes;
    }
    Value Own(const MF::ParamValueBase& inValue) const
    {
        KEL_REQUIRE(inValue.GetType() == GetType());
        return static_cast<const MF::ParamValue<Value>&>(inValue).GetValue();
    }

    // Writing leaves a record shared.
    template <class Function>
    void SerializeData(const Archive& ar, const Function& inFunction)
    {
        // The const_cast lets one function serve both directions. While writing, the record may
        // belong to other parameters too, so inFunction must change nothing then; this is why the
        // resets in Serialize stand behind IsReading.
        if (ar.IsWriting())
            inFunction(const_cast<Data&>(*ReadLock(mData)));
        else
            inFunction(*ChangeLock(mData));
    }

private:
    void SetText(ORX::ImmutableString ParamSettings::* inField, const ORX::ImmutableString& inText, bool inNotify)
    {
        // An equal text ends here, before ChangeLock and without a message, unlike the changes
        // that go through ChangeUnlessLocked. The lock of the parameter is not asked, so a locked
        // one can still be renamed.
        if ((*ReadLock(mData)).*inField == inText) return;
        (*ChangeLock(mData)).*inField = inText;
        if (inNotify) SendChange();
    }
};

template <class Family>
void KeyframedParam<Family>::Serialize(Archive& ar)
{
    // The record is handled in two passes with the part of Node between them, so no lock of this
    // function is held while Node runs. Reading goes round MakeChange, so a family that keeps
    // something in step with its keyframes gets no call of that hook here.
    SerializeData(ar, [&ar](Data& data) {
        data.SerializeSettings(ar);
        // Decided at compile time, so the Data of a family that is no control needs no bounds.
        if constexpr (Family::kIsControl) {
            ar.Value("LowerBound", data.bounds.lower);
            ar.Value("UpperBound", data.bounds.upper);
        }
        Family::SerializeKeyframes(ar, data);
        // Reset first, so that nothing of an earlier value can remain should the archive leave the
        // field untouched. The units below are treated alike.
        if (ar.IsReading()) data.currentValue = Value();
        ar.Value("CurrentValue", data.currentValue);
    });
    Node::SerializePart(ar);
    SerializeData(ar, [&ar](Data& data) {
        if (ar.IsReading()) data.units = {};
        ar.Value("UnitsString", data.units);
        if constexpr (Family::kIsControl) ar.Value("RangeLocked", data.isRangeLocked);
        ar.Value("ParameterID", data.parameterID);
    });
}

template <class Family>
auto KeyframedParam<Family>::GetKeyframeVector(const Time& inStart, const Time& inEnd) const -> SharedKeyframeVector
{
    // The caller gets a vector of its own; changing it does not touch the parameter.
    const auto vector = std::make_shared<MF::KeyframeVector<Keyframe>>();
    vector->mKeyframes = ReadLock(mData)->GetKeyframes(inStart, inEnd);
    return vector;
}

template <class Family>
void KeyframedParam<Family>::ReplaceKeyframes(const SharedKeyframeVector& inKeyframeVector)
{
    const std::vector<Keyframe>& keyframes = Own(*inKeyframeVector);
    // Checked before the lock is tested and before the old keyframes are gone, so unfit keyframes
    // break the contract even on a locked parameter.
    Data::RequirePositions(keyframes);
    // An empty vector removes all keyframes but, unlike SetTimeVarying(false), leaves
    // isTimeVarying as it is.
    ChangeUnlessLocked(true, [&](Data& data) { data.keyframes = {keyframes.begin(), keyframes.end()}; });
}

template <class Family>
void KeyframedParam<Family>::ExchangeKeyframes(const MF::KeyframeVectorBase& inOld, const SharedKeyframeVector& inNew)
{
    const std::vector<Keyframe>& oldKeyframes = Own(inOld);
    const std::vector<Keyframe>& newKeyframes = Own(*inNew);
    Data::RequirePositions(newKeyframes);
    ChangeUnlessLocked(true, [&](Data& data) {
        // Removal has to come first. If old and new both have a keyframe at 2 s, the other order
        // could take away the new one. Both steps are one change with one message.
        data.RemoveKeyframes(oldKeyframes);
        data.AddKeyframes(newKeyframes);
    });
}

template <class Family>
void KeyframedParam<Family>::SetTimeVarying(bool inIsTimeVarying, bool inNotify)
{
    ChangeUnlessLocked(inNotify, [&](Data& data) {
        data.isTimeVarying = inIsTimeVarying;
        // Turning variation off discards the keyframes, and turning it on again does not bring
        // them back. The start keyframe is not touched here.
        if (!inIsTimeVarying) data.keyframes.clear();
    });
}

template <class Family>
void KeyframedParam<Family>::SetLocked(bool inIsLocked)
{
    // Does not use ChangeUnlessLocked, since a locked parameter could then never be unlocked.
    ChangeLock(mData)->isLocked = inIsLocked;
    SendChange();
}

template <class Family>
void KeyframedParam<Family>::SetValue(const MF::KeyframeBase& inValue)
{
    const Keyframe& keyframe = Own(inValue);
    ChangeUnlessLocked(true, [&](Data& data) { data.SetStaticValue(keyframe.GetValue()); });
}

template <class Family>
void KeyframedParam<Family>::RestoreValue(const MF::KeyframeBase& inValue)
{
    const Keyframe& keyframe = Own(inValue);
    // Puts the value straight into the start keyframe, where SetValue goes through SetStaticValue;
    // the other keyframes and isTimeVarying stay as they are. Only the value of the given keyframe
    // counts, not its position or ease.
    ChangeUnlessLocked(true, [&](Data& data) { data.startKeyframe.SetValue(keyframe.GetValue()); });
}

template <class Family>
void KeyframedParam<Family>::SetCurrentValue(const MF::ParamValueBase& inValue)
{
    const Value value = Own(inValue);
    ChangeUnlessLocked(true, [&](Data& data) { data.SetStaticValue(value); });
}

template <class Family>
void KeyframedParam<Family>::AddKeyframe(const MF::KeyframeBase& inKeyframe, bool inNotify)
{
    const Keyframe& keyframe = Own(inKeyframe);
    ChangeUnlessLocked(inNotify, [&](Data& data) { data.AddKeyframe(keyframe); });
}

template <class Family>
void KeyframedParam<Family>::AddKeyframeVector(const SharedKeyframeVector& inKeyframeVector)
{
    const std::vector<Keyframe>& keyframes = Own(*inKeyframeVector);
    ChangeUnlessLocked(true, [&](Data& data) { data.AddKeyframes(keyframes); });
}

template <class Family>
void KeyframedParam<Family>::AddKeyframeRange(const SharedKeyframeRange& inKeyframeRange)
{
    KEL_REQUIRE(inKeyframeRange->GetParamType() == GetType());
    const auto& range = static_cast<const typename Readable::Range&>(*inKeyframeRange);
    // An empty range ends here without a message, whereas an empty vector in AddKeyframeVector
    // still sends one. The type is checked before, so an empty range of the wrong type breaks the
    // contract too.
    if (range.mKeyframes.mKeyframes.empty()) return;
    ChangeUnlessLocked(true, [&](Data& data) { data.AddKeyframeRange(range); });
}

template <class Family>
void KeyframedParam<Family>::RemoveKeyframe(const Time& inTime)
{
    ChangeUnlessLocked(true, [&](Data& data) { data.RemoveNear(inTime); });
}

template <class Family>
void KeyframedParam<Family>::RemoveKeyframeVector(const MF::KeyframeVectorBase& inKeyframeVector)
{
    const std::vector<Keyframe>& keyframes = Own(inKeyframeVector);
    ChangeUnlessLocked(true, [&](Data& data) { data.RemoveKeyframes(keyframes); });
}

template <class Family>
void KeyframedParam<Family>::RemoveKeyframeRange(const Time& inStartTime, const Time& inEndTime)
{
    // The end must lie after the start: from 2 s to 2 s breaks the contract instead of removing
    // nothing, and it does so on a locked parameter as well.
    KEL_REQUIRE(inEndTime > inStartTime);
    ChangeUnlessLocked(true, [&](Data& data) { data.RemoveKeyframeRange(inStartTime, inEndTime); });
}

template <class Family>
void KeyframedParam<Family>::UpdateKeyframe(const MF::KeyframeBase& inKeyframe)
{
    const Keyframe& keyframe = Own(inKeyframe);
    ChangeUnlessLocked(true, [&](Data& data) { data.UpdateKeyframe(keyframe); });
}

template <class Family>
void KeyframedParam<Family>::MoveKeyframe(const MF::KeyframeBase& inKeyframe, const Time& inNewTime)
{
    const Keyframe& keyframe = Own(inKeyframe);
    ChangeUnlessLocked(true, [&](Data& data) { data.MoveKeyframe(keyframe, inNewTime); });
}

template <class Family>
void KeyframedParam<Family>::OffsetKeyframes(const Time& inOffset)
{
    // Calls MakeChange itself to pass over the lock test, yet not ChangeLock, so that a family's
    // override still sees the keyframes move.
    MakeChange([&](Data& data) { data.OffsetKeyframes(inOffset); });
    SendChange();
}

} // namespace BE
