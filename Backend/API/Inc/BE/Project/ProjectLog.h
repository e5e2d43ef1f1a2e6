#pragma once
#include <optional>
#include <vector>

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

// What an entry says. None of them fails the load.
inline constexpr ORX::SInt32 kLoadLog_TransitionMissing = 0x200C015E;
inline constexpr ORX::SInt32 kLoadLog_VideoFilterMissing = 0x200C0160;
inline constexpr ORX::SInt32 kLoadLog_AudioFilterMissing = 0x200C0161;
inline constexpr ORX::SInt32 kLoadLog_GraphicsFilterMissing = 0x200C0166; // one that needs a certain graphics processor

// Where a host collects the entries of a load.
class ProjectLog {
public:
    static constexpr ORX::UInt32 kWithDetail = 0, kWithoutDetail = 1; // the kinds of entries

    explicit ProjectLog(kelcore::UTF16String inName) : mName(std::move(inName)) {}

    kelcore::UTF16String GetName() const { return mName; }
    void AddEntry(const ProjectLoadLogEntry& inEntry)
    {
        mEntries[inEntry.HasOptionalData() ? kWithDetail : kWithoutDetail].push_back(inEntry);
    }

    // False when there are none of the kind; the output then stays as it is.
    bool GetEntries(ORX::UInt32 inKind, std::vector<ProjectLoadLogEntry>& outEntries) const
    {
        if (inKind > kWithoutDetail || mEntries[inKind].empty()) return false;
        outEntries = mEntries[inKind];
        return true;
    }

private:
    kelcore::UTF16String mName;
    std::vector<ProjectLoadLogEntry> mEntries[2];
};

} // namespace BE
