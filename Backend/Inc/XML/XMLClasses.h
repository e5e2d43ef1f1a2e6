#pragma once

namespace BE {

// Makes the readers and writers of documents known to the class factory.
void RegisterXMLClasses();

} // namespace BE
