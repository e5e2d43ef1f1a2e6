#pragma once
#include <string_view>

// The checks that the engine has built in. Each has a path, such as "be/keyframe/InsertRemoveKeyframes".
namespace SelfChecks {

void List();

// Runs those whose path contains the text, with a line for each and a summary. False when one failed.
bool Run(std::string_view inText);

} // namespace SelfChecks
