#pragma once
#include <bit>
#include <functional>
#include <type_traits>

#include "BE/Core/DataReader.h"
#include "BE/Core/DataWriter.h"
#include "BE/Core/Keys.h"
#include "BE/Core/Object.h"

namespace BE {

// Puts an object into a field of known type: sets a reference, or appends to a list of references.
using FillFunction = void (*)(void* inField, const ORX::ORXUnknownRef& inObject);

class Unresolved;

// Writes the fields of an object, or reads them from the value tree or an element of the streaming loader.
class Archive {
public:
    Archive(DataWriter& inWriter, ORX::UInt32 inVersion) : mWriter(&inWriter), mVersion(inVersion) {}
    Archive(DataReader& inReader, ORX::UInt32 inVersion) : mReader(&inReader), mVersion(inVersion) {}
    Archive(const Object& inElement, ORX::UInt32 inVersion, Unresolved& outUnresolved)
        : mElement(&inElement), mUnresolved(&outUnresolved), mVersion(inVersion)
    {}

    bool IsWriting() const { return mWriter; }
    bool IsReading() const { return !mWriter; }

    // The form to write or read; inside a Part, that of the part. Old forms occur in the value tree
    // only: the streaming loader gets recent files and reads every object in the newest form.
    ORX::UInt32 Version() const { return mVersion; }
    ORX::UInt32 StoredVersion() const; // what the file says, streaming or not

    // One value. When there is none to read, answers false and leaves the field as it is.
    bool Value(Key, bool&);
    bool Value(Key, ORX::UInt8&);
    bool Value(Key, ORX::SInt32&);
    bool Value(Key, ORX::UInt32&);
    bool Value(Key, ORX::SInt64&);
    bool Value(Key, ORX::UInt64&);
    bool Value(Key, float&);
    bool Value(Key, double&);
    bool Value(Key, kelcore::UTF16String&);
    bool Value(Key, kelcore::UTF8String&); // stored as text like the one before
    bool Value(Key, ORX::ImmutableString&);
    bool Value(Key, kelcore::utility::Guid&);
    bool Value(Key, MF::BinaryData&);
    bool Value(Key, kelmediatypes::TickTime&);         // its ticks
    bool Value(Key, kelmediatypes::FrameRate&);        // its ticks per frame
    bool Value(Key, kelmediatypes::PixelAspectRatio&); // from here on: numbers joined by ","
    bool Value(Key, ORX::ParamRect&);
    bool Value(Key, ORX::ParamPoint<ORX::SInt32>&);
    bool Value(Key, ORX::ParamPoint<float>&);
    bool Value(Key, ORX::ParamPoint<double>&);
    bool Value(Key, ORX::ParamColor&);
    bool Value(Key, ORX::Date&);
    template <class E>
        requires std::is_enum_v<E>
    bool Value(Key inKey, E& ioCode)
    {
        auto number = static_cast<ORX::SInt32>(ioCode);
        const bool isThere = Value(inKey, number);
        if (IsReading()) ioCode = static_cast<E>(number);
        return isThere;
    }

    // A value that is left out while it equals inDefault, and then reads as inDefault.
    template <class T> void ValueOr(Key inKey, T& ioValue, const std::type_identity_t<T>& inDefault)
    {
        if (mWriter) {
            if (!(ioValue == inDefault)) Value(inKey, ioValue);
        } else if (!Value(inKey, ioValue))
            ioValue = inDefault;
    }

    // A reference to another stored object; an empty one is left out. Read it into a member: the
    // streaming loader fills it in when the whole file has been read.
    template <class T> void Ref(Key inKey, ORX::InterfaceRef<T>& ioObject)
    {
        if (mWriter) {
            if (ioObject) mWriter->WriteObjectRef(inKey, ISerializeableRef(ioObject));
        } else
            ReadRef(inKey, &ioObject, [](void* field, const ORX::ORXUnknownRef& object) {
                *static_cast<ORX::InterfaceRef<T>*>(field) = ORX::InterfaceRef<T>(object);
            });
    }
    void ReadRef(Key, void* inField, FillFunction); // into a member that holds its object in another way

    // A list of references; an empty list is left out. An object of another kind becomes an empty entry.
    template <class T> void Items(Key inList, Key inItem, std::vector<ORX::InterfaceRef<T>>& ioObjects)
    {
        if (mWriter) {
            DataWriter::WriteItemsFunc items(ioObjects, inItem);
            if (!ioObjects.empty()) mWriter->WriteItems(inList, items);
        } else
            ReadItems(inList, inItem, &ioObjects, [](void* list, const ORX::ORXUnknownRef& object) {
                static_cast<std::vector<ORX::InterfaceRef<T>>*>(list)->push_back(ORX::InterfaceRef<T>(object));
            });
    }

    // The nested record of a base class, with a version of its own. The value tree must have it.
    Archive Part(Key inKey, ORX::UInt32 inVersion, ORX::UInt32 inOldest = 0);

    // A nested record without a version of its own, and its numbered items. False when there is none to read.
    Archive List(Key inKey);
    Archive Item(Key inKey, ORX::UInt32 inIndex);
    explicit operator bool() const { return mWriter || mReader || mElement; }

    // What is to be done once all references are there: now, or at the end of a streaming load.
    template <class Step> void AfterRead(Step inStep)
    {
        static_assert(sizeof(Step) == sizeof(void*), "write AfterRead([this] {...}); locals are gone when it runs");
        if (mReader)
            inStep();
        else if (mElement)
            Defer(std::bit_cast<void*>(inStep),
                  [](void* step, const ORX::ORXUnknownRef&) { std::bit_cast<Step>(step)(); });
    }

    // For what the archive has no words for. Only one of them is not null.
    DataWriter* Writer() const { return mWriter; }
    DataReader* Reader() const { return mReader; }
    const Object* Element() const { return mElement; }

private:
    Archive Nested(ORX::ObjectPtr<DataWriter> inWriter, ORX::UInt32 inVersion) const;
    Archive Nested(const ORX::ObjectPtr<DataReader>& inReader, ORX::UInt32 inVersion) const;
    Archive Nested(const Object* inElement, ORX::UInt32 inVersion) const;
    void ReadItems(Key inList, Key inItem, void* inField, FillFunction inAppend);
    void Defer(void* inStep, FillFunction inRun);

    Archive() = default;

    DataWriter* mWriter = nullptr;
    DataReader* mReader = nullptr;
    const Object* mElement = nullptr;
    Unresolved* mUnresolved = nullptr;
    ORX::UInt32 mVersion = 0;
    std::shared_ptr<const void> mOwner; // of a nested writer or reader
};

} // namespace BE
