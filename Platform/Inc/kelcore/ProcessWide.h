#pragma once

namespace kelcore {

// The one T of the process, made when first asked for and never destroyed: other libraries still use such tables from
// their exit handlers. For types that are private to one source file.
template <class T>
T& ProcessWide()
{
    static T* const sObject = new T;
    return *sObject;
}

} // namespace kelcore
