#pragma once
#include <vector>

#include "MF/Keyframe.h"

namespace MF {

// Keyframes of any one type. Callers compare the type code, then cast.
class KeyframeVectorBase {
public:
    virtual ~KeyframeVectorBase() = default;
    virtual std::uint32_t GetParamType() const = 0;

    // For those who don't know the type.
    virtual ORX::ObjectPtr<KeyframeVectorBase> Clone() const = 0;
    virtual ORX::ObjectPtr<KeyframeVectorBase> CreateEmpty() const = 0; // of the same type
    virtual std::size_t GetCount() const = 0;
    virtual const KeyframeBase& GetKeyframe(std::size_t inIndex) const = 0;
    virtual KeyframeBase& Append(const KeyframeBase& inKeyframe) = 0; // answers the copy, until the next one comes
};

template <class K>
class KeyframeVector : public KeyframeVectorBase {
public:
    std::uint32_t GetParamType() const override { return ParamType<typename K::ValueType>::kCode; }
    ORX::ObjectPtr<KeyframeVectorBase> Clone() const override { return std::make_shared<KeyframeVector>(*this); }
    ORX::ObjectPtr<KeyframeVectorBase> CreateEmpty() const override { return std::make_shared<KeyframeVector>(); }
    std::size_t GetCount() const override { return mKeyframes.size(); }
    const KeyframeBase& GetKeyframe(std::size_t inIndex) const override { return mKeyframes[inIndex]; }
    KeyframeBase& Append(const KeyframeBase& inKeyframe) override
    {
        KEL_REQUIRE(inKeyframe.GetType() == GetParamType());
        return mKeyframes.emplace_back(static_cast<const K&>(inKeyframe));
    }

    std::vector<K> mKeyframes; // by ascending position
};

// The keyframes of a span, and the parameter's values at its ends.
class KeyframeRangeBase {
public:
    virtual ~KeyframeRangeBase() = default;
    virtual std::uint32_t GetParamType() const = 0;
};

template <class V, class K>
class KeyframeRange : public KeyframeRangeBase {
public:
    std::uint32_t GetParamType() const override { return ParamType<V>::kCode; }

    KeyframeVector<K> mKeyframes;
    kelmediatypes::TickTime mStartTime;
    V mStartValue{};
    kelmediatypes::TickTime mEndTime;
    V mEndValue{};
};

// The keyframes around a time: half of them before it, the evaluated one in the middle, the others after it.
class KeyframeCacheBase {
public:
    virtual ~KeyframeCacheBase() = default;
    virtual bool IsTimeInRange(const kelmediatypes::TickTime& inTime) const = 0;

    // Empties the slots. Their positions then mark every side as "no keyframe" and hold no time in range.
    virtual void SetNumKeyframes(std::uint32_t inCount) = 0;
};

template <class K>
class KeyframeCache : public KeyframeCacheBase {
public:
    bool IsTimeInRange(const kelmediatypes::TickTime& inTime) const override
    {
        return mCount > 0 && mKeyframes[0].GetPosition() <= inTime && inTime <= mKeyframes[mCount - 1].GetPosition();
    }

    void SetNumKeyframes(std::uint32_t inCount) override
    {
        KEL_REQUIRE(inCount <= 5);
        mCount = inCount;
        for (std::uint32_t i = 0; i < inCount; ++i) {
            mKeyframes[i] = K();
            if (i < inCount / 2) mKeyframes[i].SetPosition(kelmediatypes::kTime_Max);
            if (i > inCount / 2) mKeyframes[i].SetPosition(kelmediatypes::kTime_Min);
        }
    }

    K* GetKeyframes() { return mKeyframes; }
    std::uint32_t GetNumKeyframes() const { return mCount; }

private:
    K mKeyframes[5];
    std::uint32_t mCount = 0;
};

} // namespace MF
