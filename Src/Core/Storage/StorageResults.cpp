#include "Core/StorageResults.h"

#include <exception>

#include "BE/Core/DocumentResults.h"
#include "BE/Core/SerializationErrors.h"
#include "kelcore/Debug.h"

using ORX::Result;

namespace BE {

namespace {

class GuardedProgress final : public IProgress {
    ORX_OBJECT(GuardedProgress, IProgress)
public:
    explicit GuardedProgress(IProgressRef inProgress) : mProgress(std::move(inProgress)) {}

    void Begin(ORX::UInt64 inWeight, ORX::UInt64 inSteps) override
    {
        if (!mFailure) Guard([&] { mProgress->Begin(inWeight, inSteps); });
        if (mFailure) ++mStagesNotBegun;
    }
    bool Step(ORX::UInt64 inCount) override
    {
        bool isCanceled = true;
        if (!mFailure) Guard([&] { isCanceled = mProgress->Step(inCount); });
        return isCanceled;
    }
    void End() override
    {
        if (mStagesNotBegun > 0)
            --mStagesNotBegun;
        else
            Guard([&] { mProgress->End(); });
    }

    void ThrowFailure() const
    {
        if (mFailure) std::rethrow_exception(mFailure);
    }

private:
    template <class Call> void Guard(Call inCall)
    try {
        inCall();
    } catch (...) {
        if (!mFailure) mFailure = std::current_exception();
    }

    const IProgressRef mProgress;
    std::exception_ptr mFailure;
    int mStagesNotBegun = 0;
};

} // namespace

Result RunWithProgress(const IProgressRef& inProgress, const std::function<Result(const IProgressRef&)>& inWork)
try {
    if (!inProgress) return inWork(inProgress);
    const auto guarded = ORX::NewInstance<GuardedProgress>(inProgress);
    Result result = kResult_OperationCanceled;
    try {
        result = inWork(guarded);
    } catch (const exOperationCanceled&) { // perhaps in the place of the host's exception
    }
    guarded->ThrowFailure();
    return result;
} catch (const std::bad_alloc&) {
    return ORX::kResult_OutOfMemory;
} catch (const exOperationCanceled&) {
    return kResult_OperationCanceled;
}

Result ResultOfBadData()
{
    try {
        throw;
    } catch (const exIncomingObjectVersionTooOld&) {
        return kResult_ObjectTooOld;
    } catch (const exIncomingObjectVersionUnsupported&) {
        return kResult_ObjectTooNew;
    } catch (const exOperationCanceled&) {
        return kResult_OperationCanceled;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    } catch (const std::exception&) { // damaged data breaks contracts, too
        return kResult_BadObjectData;
    } catch (int) { // an effect has values of an unknown type
        return kResult_BadObjectData;
    }
}

std::string DescribeBadData()
{
    try {
        throw;
    } catch (const exIllegalData& error) {
        return ORX::MakeStdString(error.message);
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown data";
    }
}

static void Log(std::string_view inText)
{
    kelcore::debug::Trace("Fault in a document: " + std::string(inText) + '\n');
}

bool TryToAsk(const std::function<void()>& inQuestion)
try {
    inQuestion();
    return true;
} catch (...) {
    Log("The host or a plug-in fails to answer, and counts as before: " + DescribeBadData());
    return false;
}

static thread_local std::size_t sFaultCount = 0;

void LogFault(std::string_view inText)
{
    ++sFaultCount;
    Log(inText);
}

std::size_t CountLoggedFaults() { return sFaultCount; }

} // namespace BE
