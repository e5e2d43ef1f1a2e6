#pragma once
#include <functional>
#include <string>

#include "BE/Host/Progress.h"

// How the exceptions of a save or a load become its result.
namespace BE {

// Runs the work with a stand-in for the host's progress, which may be empty. An exception of that progress stops the
// work like a cancel and is then thrown on, so that nobody on the way takes it for a fault of the document. Lack of
// memory and exOperationCanceled become results.
ORX::Result RunWithProgress(const IProgressRef& inProgress,
                            const std::function<ORX::Result(const IProgressRef&)>& inWork);

// What the exception being handled says about the data that an object was made from.
ORX::Result ResultOfBadData();
std::string DescribeBadData(); // the same for the log

// A line of the log: what a document is opened without, or why it is not written.
void LogFault(std::string_view inText);
std::size_t CountLoggedFaults(); // by this thread

// Asks the host or a plug-in for what a file is to hold. False, with a line in the log, when that fails: it must not
// keep a project from being saved, and is no fault of the document.
bool TryToAsk(const std::function<void()>& inQuestion);

} // namespace BE
