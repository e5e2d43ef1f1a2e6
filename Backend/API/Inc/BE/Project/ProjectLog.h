#pragma once
#include <optional>

#include "ORX/Strings.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// What a host may add to an entry. The engine neither fills it nor reads it.
struct OptionalLoadLogData {
    kelmediatypes::TickTime firstTime, secondTime;
    ORX::SInt64 number = 0;
    bool flag = false;
    kelcore::UTF16String text;
};

// A plug-in that a project needs, and what happened to it during the load.
class ProjectLoadLogEntry {
public:
    ProjectLoadLogEntry(ORX::SInt32 inResult, const ORX::ImmutableString& inPluginMatchName)
        : mResult(inResult), mPluginMatchName(inPluginMatchName)
    {}
    ProjectLoadLogEntry(ORX::SInt32 inResult, const ORX::ImmutableString& inPluginMatchName,
                        const OptionalLoadLogData& inData)
        : mResult(inResult), mPluginMatchName(inPluginMatchName), mData(inData)
    {}

    ORX::SInt32 GetResult() const { return mResult; }
    ORX::ImmutableString GetPluginMatchName() const { return mPluginMatchName; }
    bool HasOptionalData() const { return mData.has_value(); }
    void GetOptionalData(OptionalLoadLogData& outData) const { outData = mData.value_or(OptionalLoadLogData()); }

private:
    ORX::SInt32 mResult;
    ORX::ImmutableString mPluginMatchName;
    std::optional<OptionalLoadLogData> mData;
};

inline constexpr ORX::SInt32 kLoadLog_VideoFilterMissing = 0x200C0160,
                             kLoadLog_GraphicsFilterMissing = 0x200C0166; // one that needs a certain graphics processor

} // namespace BE
