/*
 * Keeps the keyed properties of an object in a map that is made when the first one is put in.
 * Properties are const and shared: a reader takes its share under the lock and looks into it
 * afterwards, so a property that is replaced meanwhile stays alive for it. The setters wrap their
 * value in a new property and leave the rest to PutProperty. Copying takes a list from the source
 * and then enters the same properties in the target, without copying their values.
 */
#include "Core/PropertiesImpl.h"

#include <algorithm>
#include <map>

#include "BE/Core/SerializeableValue.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/Node/Property.h"
#include "Core/PropertyMap.h"
#include "kelcore/Contract.h"

namespace BE {

// The lock guards the map alone. Values are read, written and let go of outside it, since they may call any object.
struct PropertiesImpl::PrivateImpl {
    ORX::CriticalSection& lock = *ORX::SharedObjectBase::GetCriticalSection();
    std::map<ORX::ImmutableString, PropertyPtr> properties;
};

PropertiesImpl::~PropertiesImpl() { delete mImpl.load(std::memory_order_acquire); }

PropertiesImpl::PrivateImpl& PropertiesImpl::GetImpl()
{
    PrivateImpl* impl = mImpl.load(std::memory_order_acquire);
    if (impl) return *impl;
    auto made = std::make_unique<PrivateImpl>(); // another thread may be first
    // When the exchange fails, it puts the pointer of the faster thread into impl, and made
    // deletes the map that lost. So all threads work on one map.
    return mImpl.compare_exchange_strong(impl, made.get(), std::memory_order_acq_rel) ? *made.release() : *impl;
}

PropertyPtr PropertiesImpl::FindProperty(ORX::ImmutableString inKey) const
{
    const PrivateImpl* const impl = mImpl.load(std::memory_order_acquire);
    if (!impl) return nullptr;
    const ORX::CriticalSectionLock lock(impl->lock);
    const auto found = impl->properties.find(inKey);
    return found == impl->properties.end() ? nullptr : found->second;
}

void PropertiesImpl::PutProperty(ORX::ImmutableString inKey, PropertyPtr inProperty)
{
    KEL_REQUIRE(!inProperty || !inKey.empty()); // no file could hold it
    // Clearing needs no map where none was made.
    if (!inProperty && !mImpl.load(std::memory_order_acquire)) return;
    PrivateImpl& impl = GetImpl();
    const ORX::CriticalSectionLock lock(impl.lock);
    if (inProperty) {
        // The swap leaves the old property in the parameter, which outlives the lock. Its value
        // therefore ends outside the lock, and so does that of a cleared property, which is moved
        // there for the same reason.
        impl.properties[inKey].swap(inProperty);
    } else if (const auto found = impl.properties.find(inKey); found != impl.properties.end()) {
        inProperty = std::move(found->second);
        impl.properties.erase(found);
    }
}

PropertiesImpl::PropertyList PropertiesImpl::GetProperties() const
{
    const PrivateImpl* const impl = mImpl.load(std::memory_order_acquire);
    if (!impl) return {};
    const ORX::CriticalSectionLock lock(impl->lock);
    return {impl->properties.begin(), impl->properties.end()};
}

bool PropertiesImpl::GetValue(const ORX::ImmutableString& inKey, SerializeableValueBase& outValue)
{
    const PropertyPtr property = FindProperty(inKey);
    const auto* const text = property ? std::get_if<AtomicProperty>(&property->value) : nullptr;
    // A property of another kind counts as missing and leaves outValue as it was.
    if (text) outValue.FromText(*text);
    return text;
}

bool PropertiesImpl::GetBinary(const ORX::ImmutableString& inKey, std::vector<ORX::UInt8>& outData)
{
    const PropertyPtr property = FindProperty(inKey);
    const auto* const data = property ? std::get_if<BinaryProperty>(&property->value) : nullptr;
    if (data) outData = *data;
    return data;
}

bool PropertiesImpl::GetObject(const ORX::ImmutableString& inKey, ORX::ORXUnknownRef& ioObject)
{
    const PropertyPtr property = FindProperty(inKey);
    if (!property) return false;
    // A transient object takes the place of the one passed in. A stored one is read into the
    // object passed in, which for that case must be there and be serializeable.
    if (const auto* const object = std::get_if<UnknownProperty>(&property->value)) {
        ioObject = *object;
        return true;
    }
    const auto* const stored = std::get_if<CompositeProperty>(&property->value);
    if (!stored) return false;
    const ISerializeableRef inSerializeable(ioObject);
    KEL_REQUIRE(inSerializeable != NULL);
    try {
        DataReaderImpl reader(**stored);
        inSerializeable->SerializeIn(reader.GetVersion(), reader);
        return true;
    } catch (const std::bad_alloc&) {
        // Lack of memory says nothing about the data, so it must not look like a missing property.
        throw;
    } catch (const std::exception&) { // damaged data breaks contracts, too
        return false;
    }
}

void PropertiesImpl::SetValue(const ORX::ImmutableString& inKey, const SerializeableValueBase& inValue,
                              bool inPersistent)
{
    PutProperty(inKey, CreateProperty(GetTextToStore(inValue), inPersistent));
}

void PropertiesImpl::SetBinary(const ORX::ImmutableString& inKey, const std::vector<ORX::UInt8>& inData,
                               bool inPersistent)
{
    PutProperty(inKey, CreateProperty(inData, inPersistent));
}

void PropertiesImpl::SetObject(const ORX::ImmutableString& inKey, const ORX::ORXUnknownRef& inValue, bool inPersistent)
{
    KEL_REQUIRE(inValue != NULL);
    KEL_REQUIRE(!inPersistent || ISerializeableRef(inValue) != NULL);
    // A persistent object is written out now, and later changes to it do not reach the property. A
    // transient one is kept itself, so they do.
    PutProperty(inKey,
                inPersistent ? CreateCompositeProperty(ISerializeableRef(inValue)) : CreateProperty(inValue, false));
}

PropertyPtr CreateCompositeProperty(const ISerializeableRef& inObject)
{
    const auto tree = std::make_shared<ValueTree>();
    tree->root.version = inObject->GetVersion();
    DataWriterImpl writer(*tree);
    inObject->SerializeOut(writer);
    // Shared as const only now that the writer has filled it.
    return CreateProperty(CompositeProperty(tree), true);
}

IPropertiesRef PropertiesImpl::CloneProperties()
{
    // The clone shares the properties with this map and gets the transient ones, too.
    const auto clone = ORX::NewInstance<PropertyMap>();
    clone->CopyAllProperties(*this);
    return clone;
}

bool PropertiesImpl::CopyProperty(const IPropertiesRef& inSource, const ORX::ImmutableString& inKey)
{
    const PropertiesImplRef source(inSource);
    // A source of another implementation, or one without the key, changes nothing and gives false.
    const PropertyPtr property = source ? source->FindProperty(inKey) : nullptr;
    if (property) PutProperty(inKey, property);
    return property != nullptr;
}

// The locks of two maps are never held at once: they may be one and the same, or be taken the other way round
// elsewhere.
void PropertiesImpl::CopyAllProperties(const PropertiesImpl& inSource)
{
    PropertyList properties = inSource.GetProperties();
    if (properties.empty()) return;
    PrivateImpl& impl = GetImpl();
    const ORX::CriticalSectionLock lock(impl.lock);
    // The swap leaves the replaced properties in the list, which ends after the lock. Keys that
    // only the target has stay: a=1, b=2 with a=5 copied in becomes a=5, b=2.
    for (auto& [key, property] : properties) impl.properties[key].swap(property);
}

void PropertiesImpl::CopyPersistentProperties(const PropertiesImpl& inSource)
{
    PropertyList properties = inSource.GetProperties();
    std::erase_if(properties, [](const auto& entry) { return !entry.second->isPersistent; });
    if (properties.empty()) return;
    PrivateImpl& impl = GetImpl();
    const ORX::CriticalSectionLock lock(impl.lock);
    // Unlike the swap in CopyAllProperties, insert leaves a key alone that is already there: a=1
    // stays when the source has a=5.
    impl.properties.insert(properties.begin(), properties.end());
}

bool PropertiesImpl::HasPersistentProperties() const
{
    return std::ranges::any_of(GetProperties(), [](const auto& entry) { return entry.second->isPersistent; });
}

} // namespace BE
