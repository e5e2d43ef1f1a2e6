#pragma once
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/Action.h"

namespace BE {

// The edits of a parameter, whatever its type. They know it by its interfaces alone, and undo brings back exactly what
// an edit replaced. The ease of the keyframes around it is computed anew with it.

using SharedKeyframe = ORX::ObjectPtr<MF::KeyframeBase>;

// Switching off deletes the keyframes.
struct ComponentSetTimeVaryingAction {
    IComponentParamPrivateRef mParam;
    bool mIsTimeVarying;
    void Commit(ITransaction& transaction) const;
};

struct ComponentSetLockedAction {
    IComponentParamPrivateRef mParam;
    bool mIsLocked, mWasLocked = false;
    void Do();
    void Undo() { mParam->SetLocked(mWasLocked); }
};

// Sets the static value.
struct ComponentSetValueAction {
    IComponentParamPrivateRef mParam;
    SharedKeyframe mValue;
    void Commit(ITransaction& transaction) const;
};

// Takes the place of a keyframe near it. While the parameter is not time varying, the value becomes the static one.
struct ComponentAddKeyframeAction {
    IComponentParamPrivateRef mParam;
    SharedKeyframe mKeyframe;
    void Commit(ITransaction& transaction) const;
};

// The same, but only a keyframe at exactly its position gives way, and its value is clamped.
struct ComponentUpdateKeyframeAction {
    IComponentParamPrivateRef mParam;
    SharedKeyframe mKeyframe;
    void Commit(ITransaction& transaction) const;
};

// Keyframes whose place is taken are left out.
struct ComponentAddKeyframeVectorAction {
    IComponentParamPrivateRef mParam;
    IComponentParamPrivate::SharedKeyframeVector mKeyframes;
    void Commit(ITransaction& transaction) const;
};

struct ComponentRemoveKeyframeAction {
    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mTime;
    void Commit(ITransaction& transaction) const;
};

// Both ends included.
struct ComponentRemoveKeyframeRangeAction {
    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mStart, mEnd;
    void Commit(ITransaction& transaction) const;
};

// Takes the place of a keyframe near the new time. The change of value is for doubles, floats, 32-bit integers and
// bools.
struct ComponentMoveKeyframeAction {
    IComponentParamPrivateRef mParam;
    SharedKeyframe mKeyframe; // as it stands at its old position
    kelmediatypes::TickTime mNewTime;
    double mValueChange;
    void Commit(ITransaction& transaction) const;
};

// Moves the values on both sides of a time up or down; where there is no keyframe, the static value.
struct ComponentMoveSegmentAction {
    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mTime;
    double mValueChange;
    void Commit(ITransaction& transaction) const;
};

// Moves what lies from a position on, at once:
//     later:      A  |B  C       ->  A  |    B  C
//     earlier:    A  B  |C  D    ->  A  |D              what lay in the closed span, its ends included, is gone
struct ComponentParamRippleAction {
    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mPosition, mOffset;
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
