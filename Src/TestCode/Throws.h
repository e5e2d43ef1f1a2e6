/*
 * Tells whether an operation throws the given exception; exceptions of other types pass through.
 */
#pragma once

namespace BE {

template <class Exception, class Operation>
bool Throws(Operation inOperation)
try {
    inOperation();
    return false;
} catch (const Exception&) {
    return true;
}

} // namespace BE
