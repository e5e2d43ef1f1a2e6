/*
 * Forwards property calls to a target that is set after construction, so an object can offer
 * IProperties without a map of its own. SetTarget has to come before the first forwarded call. The
 * two calls that bracket reading and writing, BeforeRead and AfterWrite, end here and do not reach
 * the target.
 */
#pragma once
#include "BE/Core/IProperties.h"
#include "kelcore/Contract.h"

namespace BE {

// Presents the properties of another object as those of its own. Until it has a target, it throws like an empty
// reference.
class PropertiesProxy : public IProperties {
    ORX_PART(PropertiesProxy, IProperties)
public:
    void SetTarget(const IPropertiesRef& inTarget)
    {
        // Null is no legal target, since the forwarding methods use mTarget without a test of
        // their own.
        KEL_REQUIRE(inTarget != NULL);
        mTarget = inTarget;
    }

    bool GetValue(const ORX::ImmutableString& inKey, SerializeableValueBase& outValue) override
    {
        return mTarget->GetValue(inKey, outValue);
    }
    bool GetBinary(const ORX::ImmutableString& inKey, std::vector<ORX::UInt8>& outData) override
    {
        return mTarget->GetBinary(inKey, outData);
    }
    void BeforeRead() override {}
    bool GetObject(const ORX::ImmutableString& inKey, ORX::ORXUnknownRef& ioObject) override
    {
        return mTarget->GetObject(inKey, ioObject);
    }
    void SetValue(const ORX::ImmutableString& inKey, const SerializeableValueBase& inValue, bool inPersistent) override
    {
        mTarget->SetValue(inKey, inValue, inPersistent);
    }
    void SetBinary(const ORX::ImmutableString& inKey, const std::vector<ORX::UInt8>& inData, bool inPersistent) override
    {
        mTarget->SetBinary(inKey, inData, inPersistent);
    }
    // The wish to save is dropped here; whoever needs the target to act on it must call the target
    // itself.
    void AfterWrite(bool /*inSave*/) override {}
    void SetObject(const ORX::ImmutableString& inKey, const ORX::ORXUnknownRef& inValue, bool inPersistent) override
    {
        mTarget->SetObject(inKey, inValue, inPersistent);
    }
    void RemoveProperty(const ORX::ImmutableString& inKey) override { mTarget->RemoveProperty(inKey); }
    // The result comes from the target, so a later SetTarget on this proxy does not redirect it.
    IPropertiesRef CloneProperties() override { return mTarget->CloneProperties(); }
    bool CopyProperty(const IPropertiesRef& inSource, const ORX::ImmutableString& inKey) override
    {
        return mTarget->CopyProperty(inSource, inKey);
    }

private:
    IPropertiesRef mTarget;
};

} // namespace BE
