#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "BE/Core/Conversion.h"
#include "MF/Types.h"
#include "ORX/Sharing.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

class Object;
using ObjectHandle = ORX::ObjectPtr<const Object>;

// A child that refers to an object.
struct ObjectReference {
    ORX::ImmutableString name;
    ORX::SInt32 index; // its "Index"
    bool isUnique;     // the ID is a GUID, not a number
    static constexpr ORX::SInt32 kNoIndex = -1;
};

// An element of a project file that is read as a stream: the texts of its simple children and of its "Version", its
// references to objects, and its structured children. Texts are kept as they stand in the file.
class BE_EXPORT Object {
public:
    explicit Object(ORX::ImmutableString inName) : mName(inName) {}

    // All answer whether there was a text, and leave the output alone when there was none.
    bool GetUInt8(ORX::ImmutableString inKey, ORX::UInt8& outValue) const { return Convert(inKey, outValue); }
    bool GetInt32(ORX::ImmutableString inKey, ORX::SInt32& outValue) const { return Convert(inKey, outValue); }
    bool GetUInt32(ORX::ImmutableString inKey, ORX::UInt32& outValue) const { return Convert(inKey, outValue); }
    bool GetInt64(ORX::ImmutableString inKey, ORX::SInt64& outValue) const { return Convert(inKey, outValue); }
    bool GetUInt64(ORX::ImmutableString inKey, ORX::UInt64& outValue) const { return Convert(inKey, outValue); }
    bool GetFloat(ORX::ImmutableString inKey, float& outValue) const { return Convert(inKey, outValue); }
    bool GetDouble(ORX::ImmutableString inKey, double& outValue) const { return Convert(inKey, outValue); }
    bool GetBool(ORX::ImmutableString inKey, bool& outValue) const { return Convert(inKey, outValue); }
    bool GetGuid(ORX::ImmutableString inKey, kelcore::utility::Guid& outValue) const
    {
        return Convert(inKey, outValue);
    }
    bool GetStdString(ORX::ImmutableString inKey, std::string& outText) const { return Convert(inKey, outText); }
    bool GetString(ORX::ImmutableString inKey, kelcore::UTF16String& outText) const;
    bool GetUTF8String(ORX::ImmutableString inKey, kelcore::UTF8String& outText) const;
    bool GetBinaryData(ORX::ImmutableString inKey, MF::BinaryData& outData) const;
    bool GetTickTime(ORX::ImmutableString inKey, kelmediatypes::TickTime& outTime) const;
    bool GetFrameRate(ORX::ImmutableString inKey, kelmediatypes::FrameRate& outRate) const;
    bool GetInt32AsInt64(ORX::ImmutableString inKey, ORX::SInt64& outValue) const;
    template <class E>
        requires(std::is_enum_v<E>)
    bool GetEnum(ORX::ImmutableString inKey, E& outCode) const
    {
        ORX::SInt32 code = 0;
        if (!GetInt32(inKey, code)) return false;
        outCode = static_cast<E>(code);
        return true;
    }

    // Values of several numbers. Too few of them throw exInvalidDataFormat.
    bool GetRect(ORX::ImmutableString inKey, ORX::ParamRect& outRect) const;
    bool GetPoint(ORX::ImmutableString inKey, ORX::ParamPoint<ORX::SInt32>& outPoint) const;
    bool GetFPoint32(ORX::ImmutableString inKey, ORX::ParamPoint<float>& outPoint) const;
    bool GetFPoint64(ORX::ImmutableString inKey, ORX::ParamPoint<double>& outPoint) const;
    bool GetColor(ORX::ImmutableString inKey, ORX::ParamColor& outColor) const;
    bool GetPAR(ORX::ImmutableString inKey, kelmediatypes::PixelAspectRatio& outRatio) const;
    bool GetDate(ORX::ImmutableString inKey, ORX::Date& outDate) const;

    // The ID of the object that a child refers to, empty when there is no such child.
    std::string_view FindChildText(ORX::ImmutableString inKey, ORX::SInt32 inIndex) const;
    void GetChildText(ORX::ImmutableString inKey, std::string& outID) const { outID = FindChildText(inKey, 0); }

    // The first structured child of the name, or an empty handle.
    ObjectHandle GetChild(ORX::ImmutableString inKey) const;
    const Object* FindChild(ORX::ImmutableString inKey) const; // or null

    // The IDs of the references of a name by their indexes, from 0 up to the first that is missing.
    void ForEachItem(ORX::ImmutableString inItem, const std::function<void(std::string_view)>& inVisitor) const;

    // Both append what a child holds: the IDs of its numbered references, or its items as pairs of "First" and
    // "Second".
    void GetStringList(ORX::ImmutableString inChild, ORX::ImmutableString inItem,
                       std::vector<std::string>& ioIDs) const;
    void GetStringPairMap(ORX::ImmutableString inChild, ORX::ImmutableString inItem,
                          std::map<std::string, std::string>& ioPairs) const;

    // Everything, in the order of the file: children, (name, text), (ObjectReference, ID).
    struct NamedChild {
        ORX::ImmutableString name;
        ObjectHandle object;
    };
    const std::vector<NamedChild>& GetChildren() const { return mChildren; }
    template <class Visitor> void ForEachAttribute(Visitor inVisitor) const
    {
        for (const auto& [name, text] : mAttributes) inVisitor(name, View(text));
    }
    template <class Visitor> void ForEachReference(Visitor inVisitor) const
    {
        for (const auto& [reference, id] : mReferences) inVisitor(reference, View(id));
    }
    ORX::ImmutableString GetName() const { return mName; }
    std::string_view FindAttribute(ORX::ImmutableString inKey) const; // empty when there is none

    // For the loader. Of several texts under one name the getters find the first.
    void Reset(ORX::ImmutableString inName); // empty again, with the memory that it has
    void SetAttribute(ORX::ImmutableString inName, std::string_view inText)
    {
        mAttributes.push_back({inName, Keep(inText)});
        if (mAttributes.size() > kSearchedAttributes) mLaterAttributes.try_emplace(inName, mAttributes.back().second);
    }
    void AddReference(const ObjectReference& inReference, std::string_view inID)
    {
        mReferences.push_back({inReference, Keep(inID)});
    }
    void AddChild(ORX::ImmutableString inName, ObjectHandle inObject)
    {
        mChildren.push_back({inName, std::move(inObject)});
    }

private:
    // So many are quicker to go through than to index. A menu text has ten for each of its characters.
    static constexpr std::size_t kSearchedAttributes = 64;

    struct Text {
        std::size_t position, size;
    };

    Text Keep(std::string_view inText)
    {
        mTexts += inText;
        return {mTexts.size() - inText.size(), inText.size()};
    }
    std::string_view View(const Text& inText) const { return {mTexts.data() + inText.position, inText.size}; }

    template <class T> bool Convert(ORX::ImmutableString inKey, T& outValue) const
    {
        const std::string_view text = FindAttribute(inKey);
        if (!text.empty()) Conversion::Result(text, outValue);
        return !text.empty();
    }
    template <class T> bool GetNumbers(ORX::ImmutableString inKey, T& outValue) const;

    ORX::ImmutableString mName;
    std::string mTexts; // one after the other
    std::vector<std::pair<ORX::ImmutableString, Text>> mAttributes;
    std::unordered_map<ORX::ImmutableString, Text> mLaterAttributes;
    std::vector<std::pair<ObjectReference, Text>> mReferences;
    std::vector<NamedChild> mChildren;
};

// Puts characters in place of "&lt;", "&#13;" and their like. What is no entity stays as it is.
BE_EXPORT kelcore::UTF8String UnescapeXMLEntities(std::string_view inText);

BE_EXPORT kelmediatypes::TickTime TicksTextToTickTime(std::string_view inText);

} // namespace BE
