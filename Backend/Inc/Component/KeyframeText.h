#pragma once
#include <set>

#include "Core/FiniteNumber.h"
#include "Core/StringTokenizer.h"
#include "MF/Keyframe.h"
#include "kelcore/Text.h"

namespace BE {

// The text of a keyframe is a row of fields with "," between them; a list has a ";" behind each of its keyframes. Every
// kind of keyframe starts with the same eight fields.

// Whether a number keeps the zeros at its end. Both read back alike.
enum class Decimals { kAll, kTrimmed };

class KeyframeTextWriter {
public:
    explicit KeyframeTextWriter(Decimals inDecimals) : mDecimals(inDecimals) {}

    template <class T>
    void AddKeyframe(const MF::Keyframe<T>& inKeyframe)
    {
        AddField(inKeyframe.GetPosition().GetTicks());
        AddField(inKeyframe.GetValue());
        AddField(inKeyframe.GetTemporalInterpolationMode());
        AddField(inKeyframe.GetTemporalModeFlags());
        for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
            AddField(inKeyframe.GetTemporalEase(direction).GetSpeed());
            AddField(inKeyframe.GetTemporalEase(direction).GetInfluence());
        }
    }
    void AddKeyframe(const MF::PointKeyframe& inKeyframe);
    void AddKeyframe(const MF::ArbKeyframe& inKeyframe); // to look at: files hold the bytes as they are

    template <class Set>
    void AddKeyframes(const Set& inKeyframes)
    {
        for (const auto& keyframe : inKeyframes) {
            AddKeyframe(keyframe);
            mText += u';';
        }
    }

    kelcore::UTF16String TakeText() { return std::move(mText); }

private:
    template <class T>
    void AddField(const T& inValue)
    {
        if (!mText.empty() && mText.back() != u';') mText += u',';
        Append(inValue);
    }
    void Append(ORX::SInt32 inValue) { Append(ORX::SInt64(inValue)); }
    void Append(ORX::UInt32 inValue) { Append(ORX::UInt64(inValue)); }
    void Append(ORX::SInt64 inValue);
    void Append(ORX::UInt64 inValue);
    void Append(float inValue) { AppendNumber(ToFinite(inValue), 12); }
    void Append(double inValue) { AppendNumber(ToFinite(inValue), 24); }
    void Append(bool inValue) { mText += inValue ? u"true" : u"false"; }
    void Append(std::u16string_view inValue);
    void Append(const ORX::ParamPoint<double>& inValue);
    void AppendNumber(double inValue, int inDecimals);

    kelcore::UTF16String mText;
    Decimals mDecimals;
};

// The texts of a kind of keyframe and of a list of them.
template <class K, Decimals kDecimals>
struct KeyframeWriting {
    using Keyframe = K;
    using Set = std::set<K, MF::KeyframePositionLess>;

    static kelcore::UTF16String KeyframeToString(const K& inKeyframe)
    {
        KeyframeTextWriter writer(kDecimals);
        writer.AddKeyframe(inKeyframe);
        return writer.TakeText();
    }
    static kelcore::UTF16String KeyframesToString(const Set& inKeyframes)
    {
        KeyframeTextWriter writer(kDecimals);
        writer.AddKeyframes(inKeyframes);
        return writer.TakeText();
    }
};

class KeyframeTextReader {
public:
    explicit KeyframeTextReader(std::u16string_view inKeyframe) : mFields(inKeyframe, u",", true) {}

    // The first three fields. Those were all there once.
    template <class T>
    void ReadValue(MF::Keyframe<T>& outKeyframe)
    {
        outKeyframe.SetPosition(kelmediatypes::TickTime::TicksToTime(ReadField<ORX::SInt64>()));
        outKeyframe.SetValue(ReadField<T>());
        outKeyframe.SetTemporalInterpolationMode(ReadField<ORX::UInt32>());
    }

    // The other five. An influence outside 0 to 1 is a broken contract.
    void ReadEase(MF::KeyframeBase& outKeyframe);

    // What a point has besides.
    void ReadPath(MF::PointKeyframe& outKeyframe);

    // A field that is missing or does not hold such a value reads as zero.
    template <class T>
    T ReadField()
    {
        T value;
        Read(mFields.GetNextToken(), value);
        return value;
    }

private:
    template <class Number>
    static void Read(std::u16string_view inField, Number& outValue)
    {
        kelcore::utility::ReadNumber(inField, outValue);
    }
    static void Read(std::u16string_view inField, bool& outValue) { outValue = inField == u"true"; }
    static void Read(std::u16string_view inField, kelcore::UTF16String& outValue);
    static void Read(std::u16string_view inField, ORX::ParamPoint<double>& outValue);

    StringTokenizer mFields;
};

// Adds the keyframes of a list, which are in order as a rule. One whose position is taken is left out.
template <class Set, class Parse>
void ReadKeyframeList(std::u16string_view inText, Set& ioKeyframes, const Parse& inParse)
{
    StringTokenizer keyframes(inText, u";", true);
    for (auto text = keyframes.GetNextToken(); !text.empty(); text = keyframes.GetNextToken())
        ioKeyframes.insert(ioKeyframes.end(), inParse(text));
}

} // namespace BE
