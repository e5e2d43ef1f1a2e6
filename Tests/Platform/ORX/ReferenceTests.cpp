#include <gtest/gtest.h>

#include "ORX/Unknown.h"

namespace {

struct IShape : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IShape, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a01")
    virtual int GetSides() const = 0;
};
using IShapeRef = ORX::InterfaceRef<IShape>;

class Square final : public IShape {
    ORX_OBJECT(Square, IShape)
public:
    int GetSides() const override { return 4; }
};

TEST(References, CompareWithTheNullTextsOfChecks)
{
    const IShapeRef shape = ORX::NewInstance<Square>();
    const IShapeRef nothing;
    EXPECT_TRUE(shape != NULL);
    EXPECT_TRUE(nothing == NULL);
    EXPECT_TRUE(nothing == 0);
    EXPECT_TRUE(nothing == nullptr);
    EXPECT_EQ(shape->GetSides(), 4);
    EXPECT_THROW(nothing->GetSides(), ORX::NullInterfaceException);
}

} // namespace
