#pragma once
#include <memory>

#include "BE/Core/Conversion.h"
#include "BE/Core/SerializationErrors.h"

namespace BE {

inline constexpr const char16_t* kSerializeableTypeNames[] = {u"",        u"sint8",  u"uint8",  u"sint16", u"uint16",
                                                              u"sint32",  u"uint32", u"sint64", u"uint64", u"float32",
                                                              u"float64", u"string", u"bool",   u"guid"};

template <ORX::UInt32 Code>
struct SerializeableTypeCode {
    static constexpr ORX::UInt32 kCode = Code;
    static constexpr const char16_t* TypeString = kSerializeableTypeNames[Code];
};

// The types that a stored value can have.
template <class T> struct SerializeableTypeInfo;
template <> struct SerializeableTypeInfo<ORX::SInt8> : SerializeableTypeCode<1> {};
template <> struct SerializeableTypeInfo<ORX::UInt8> : SerializeableTypeCode<2> {};
template <> struct SerializeableTypeInfo<ORX::SInt16> : SerializeableTypeCode<3> {};
template <> struct SerializeableTypeInfo<ORX::UInt16> : SerializeableTypeCode<4> {};
template <> struct SerializeableTypeInfo<ORX::SInt32> : SerializeableTypeCode<5> {};
template <> struct SerializeableTypeInfo<ORX::UInt32> : SerializeableTypeCode<6> {};
template <> struct SerializeableTypeInfo<ORX::SInt64> : SerializeableTypeCode<7> {};
template <> struct SerializeableTypeInfo<ORX::UInt64> : SerializeableTypeCode<8> {};
template <> struct SerializeableTypeInfo<float> : SerializeableTypeCode<9> {};
template <> struct SerializeableTypeInfo<double> : SerializeableTypeCode<10> {};
template <> struct SerializeableTypeInfo<kelcore::UTF16String> : SerializeableTypeCode<11> {};
template <> struct SerializeableTypeInfo<bool> : SerializeableTypeCode<12> {};
template <> struct SerializeableTypeInfo<kelcore::utility::Guid> : SerializeableTypeCode<13> {};

// Has a name alone: such a text is stored as UTF-16.
template <> struct SerializeableTypeInfo<std::string> {
    static constexpr const char16_t* TypeString = u"stdstring";
};

// A value on its way between an object and the text that is stored for it.
class SerializeableValueBase {
public:
    virtual ~SerializeableValueBase() = default;
    virtual void FromText(std::string_view inText) = 0;             // UTF-8, like GetText
    virtual void Assign(const SerializeableValueBase& inOther) = 0; // of the same type
    virtual std::string GetText() const = 0;
    virtual std::unique_ptr<SerializeableValueBase> Clone() const = 0;
    virtual ORX::ConstString GetTypeName() const = 0;

    void ToText(ORX::ConstString& outText) const { outText = ORX::MakeString(GetText()); }
    ORX::UInt32 GetTypeCode() const { return mTypeCode; }

protected:
    explicit SerializeableValueBase(ORX::UInt32 inTypeCode) : mTypeCode(inTypeCode) {}

private:
    ORX::UInt32 mTypeCode;
};

// The text of a value, which has to be of one of the types above.
inline std::string GetTextToStore(const SerializeableValueBase& inValue)
{
    const ORX::UInt32 code = inValue.GetTypeCode();
    if (code == 0 || code >= std::size(kSerializeableTypeNames)) throw exUnrecognizedSerializeableType();
    return inValue.GetText();
}

template <class T>
class SerializeableValue final : public SerializeableValueBase {
public:
    explicit SerializeableValue(const T& inValue = T())
        : SerializeableValueBase(SerializeableTypeInfo<T>::kCode), mValue(inValue)
    {}

    const T& GetValue() const { return mValue; }
    void SetValue(const T& inValue) { mValue = inValue; }

    void FromText(std::string_view inText) override { Conversion::Result(inText, mValue); }
    void Assign(const SerializeableValueBase& inOther) override
    {
        if (inOther.GetTypeCode() != GetTypeCode()) throw exSerializeableTypeMismatch();
        mValue = static_cast<const SerializeableValue&>(inOther).mValue;
    }
    std::string GetText() const override { return ValueToUTF8(mValue); }
    std::unique_ptr<SerializeableValueBase> Clone() const override
    {
        return std::make_unique<SerializeableValue>(*this);
    }
    ORX::ConstString GetTypeName() const override { return SerializeableTypeInfo<T>::TypeString; }

private:
    T mValue;
};

} // namespace BE
