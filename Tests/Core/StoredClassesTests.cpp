#include <functional>
#include <gtest/gtest.h>

#include "Backend/Registration.h"
#include "ORX/ClassFactory.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using namespace BE::Test;

// Makes what a new object needs before it can be written, for classes that cannot be written empty.
const std::map<kelcore::utility::Guid, std::function<void(const ORX::ORXUnknownRef&)>> kFixtures = {
};

// Covers each class from the day it is registered: both readers bring back what the class writes.
TEST(StoredClasses, ComeBackTheSameOnBothRoads)
{
    RegisterClasses();
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        SCOPED_TRACE(entry.className);
        const ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(entry.id);
        if (!StoredObjectRef(object)) continue;
        if (const auto fixture = kFixtures.find(entry.id); fixture != kFixtures.end()) fixture->second(object);

        const auto tree = Write(object);
        const std::string document = Print(*tree);
        EXPECT_EQ(Print(*Write(object)), document);
        EXPECT_EQ(Print(*Write(Read(*tree))), document);
        EXPECT_EQ(Print(*Write(StreamLoader().Read(*tree))), document);
    }
}

} // namespace
