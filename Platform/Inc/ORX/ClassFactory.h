#pragma once
#include <vector>

#include "ORX/Unknown.h"

namespace ORX {

using CreateFunction = void (*)(ORXUnknownRef& outObject);

namespace ClassFactory {

using ClassToken = kelcore::utility::Guid;

// Makes the class known by its ID. Registering an ID again replaces its entry.
void RegisterORXClass(const kelcore::utility::Guid& inClassID, const char* inIDName, const char* inClassName,
                      CreateFunction inCreate);

// Null when nobody registered the ID. For those who make many objects of a class.
CreateFunction FindCreateFunction(const kelcore::utility::Guid& inClassID);

// The create function of an ordinary class.
template <class T>
void CreateObject(ORXUnknownRef& outObject)
{
    outObject = ORXUnknownRef(NewInstance<T>());
    if (!outObject) throw InterfaceNotFoundException();
}

struct ClassEntry {
    kelcore::utility::Guid id;
    const char* idName;
    const char* className;
    CreateFunction create;
};

// Every registered class, in the order of first registration.
std::vector<ClassEntry> GetRegisteredClasses();

} // namespace ClassFactory

// A new object of the class, or an empty reference when nobody registered the ID.
ORXUnknownRef CreateClassInstanceRef(const kelcore::utility::Guid& inClassID);

} // namespace ORX
