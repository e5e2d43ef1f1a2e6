#pragma once
#include <chrono>
#include <string>

namespace BE {

// Traces when a long operation begins and ends, and how long it took.
class SerializerTraceScope {
public:
    SerializerTraceScope(std::string inCategory, int inLevel, std::string inText);
    ~SerializerTraceScope();
    SerializerTraceScope(const SerializerTraceScope&) = delete;
    SerializerTraceScope& operator=(const SerializerTraceScope&) = delete;

private:
    std::string mCategory, mText;
    int mLevel;
    bool mIsEnabled;
    std::chrono::steady_clock::time_point mStart;
};

} // namespace BE
