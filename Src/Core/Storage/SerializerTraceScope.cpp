#include "Core/SerializerTraceScope.h"

#include <boost/date_time/posix_time/posix_time_duration.hpp>
#include <boost/date_time/posix_time/time_formatters_limited.hpp>

#include "kelcore/Debug.h"

using namespace kelcore::debug;

namespace BE {

SerializerTraceScope::SerializerTraceScope(std::string inCategory, int inLevel, std::string inText)
    : mCategory(std::move(inCategory)), mText(std::move(inText)), mLevel(inLevel),
      mIsEnabled(TraceEnabled(mCategory, mLevel))
{
    if (mIsEnabled) Trace(MakeTraceLine(mCategory, mLevel, "Begin - " + mText + '\n'));
    mStart = std::chrono::steady_clock::now();
}

SerializerTraceScope::~SerializerTraceScope()
{
    if (!mIsEnabled || !TraceEnabled(mCategory, mLevel)) return;
    const auto elapsed =
        std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - mStart);
    const std::string time = boost::posix_time::to_simple_string(boost::posix_time::microseconds(elapsed.count()));
    Trace(MakeTraceLine(mCategory, mLevel, "End - " + mText + " [" + time + " elapsed]\n"));
}

} // namespace BE
