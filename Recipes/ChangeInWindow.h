#pragma once
#include "AR/AudioFilter.h"
#include "BE/Component/IComponent.h"

// What the user has done in the window of a plug-in, as one step of undo. The engine cannot see it otherwise: it would
// neither ask for a save, nor render again what plays from a file.
struct ChangeInWindow {
    BE::IComponentRef mEffect;
    AR::IAudioFilterRef mPlugIn;
    MF::BinaryData mBefore, mAfter;

    void Do() const { Set(mAfter); }
    void Undo() const { Set(mBefore); }
    void Set(const MF::BinaryData& inData) const
    {
        mPlugIn->SetOpaqueData(inData);
        mEffect->NotifyParamChanged(mEffect->GetParam(0)); // the bypass, which every effect has
    }
};
