#pragma once
#include <gtest/gtest.h>

#include "Support/TestNode.h"

namespace BE {

// A test with a document. Its history may hold the document itself, so it is cleared at the end.
struct DocumentTest : testing::Test {
    ~DocumentTest() override { mDocument->ClearUndoStack(); }
    const TestDocumentRef mDocument = ORX::NewInstance<TestDocument>();
};

// Whether the creator, the getter and the undo of an edit that sets one value speak of the same value.
template <class Object, class Create, class Get, class Value>
void CheckSetAction(Object& inObject, Create inCreate, Get inGet, const Value& inValue)
{
    const auto oldValue = std::invoke(inGet, inObject);
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    document->ExecuteAction(std::invoke(inCreate, inObject, inValue));
    EXPECT_EQ(std::invoke(inGet, inObject), inValue);
    document->Undo();
    EXPECT_EQ(std::invoke(inGet, inObject), oldValue);
}

} // namespace BE
