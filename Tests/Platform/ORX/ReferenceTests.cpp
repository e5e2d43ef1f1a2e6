/*
 * Checks references to objects with several interfaces: conversion between them, comparison, weak
 * references and creation by class ID. Square is the main subject, since it joins two parts and
 * can be reached through the interfaces of both. The mortal classes instead take references to
 * themselves in their destructors and count how often those run. One test races a weak reference
 * against the release of the last strong one.
 */
#include <gtest/gtest.h>

#include <latch>
#include <thread>

#include "ORX/ClassFactory.h"
#include "ORX/Unknown.h"

namespace {

struct IShape : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IShape, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a01")
    virtual int GetSides() const = 0;
};
using IShapeRef = ORX::InterfaceRef<IShape>;

struct INamed : ORX::ORXUnknown {
    ORX_INTERFACE_ID(INamed, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a02")
    virtual std::string GetName() const = 0;
};
using INamedRef = ORX::InterfaceRef<INamed>;

struct IUnanswered : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IUnanswered, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a03")
};
using IUnansweredRef = ORX::InterfaceRef<IUnanswered>;

class Shape : public IShape, public ORX::IWeakReferenceCapable {
    ORX_PART(Shape, IShape, ORX::IWeakReferenceCapable)
public:
    int GetSides() const override { return 4; }
};

class Named : public INamed, public ORX::IWeakReferenceCapable {
    ORX_PART(Named, INamed, ORX::IWeakReferenceCapable, Named)
    ORX_INTERFACE_ID(Named, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a04")
    std::string GetName() const override { return name; }
    std::string name = "square";
};

// Two parts that both can be referred to weakly, and an identity.
class Square final : public Shape, public Named {
    ORX_BROKERED_OBJECT(Square, Shape, Named, Square)
    ORX_INTERFACE_ID(Square, "c1a0c7a4-3c0f-4b2c-9d0e-0d3b8b8b1a05")
    int corners = 4;
};
using SquareRef = ORX::InterfaceRef<Square>;

TEST(References, ReachEveryFaceOfAnObjectFromEveryOther)
{
    const SquareRef square = ORX::NewInstance<Square>();
    const ORX::ORXUnknownRef root(square);
    // Takes a different path to each entry and turns it back into the root interface. The parts
    // lie at different addresses within a Square, yet the root pointer must come out the same,
    // because identity is compared through it.
    const ORX::ORXUnknownRef faces[] = {
        ORX::ORXUnknownRef::Adopt(nullptr),
        IShapeRef(square),
        INamedRef(square),
        ORX::InterfaceRef<Named>(root),
        ORX::IWeakReferenceCapableRef(root),
        SquareRef(INamedRef(square)),
    };
    EXPECT_EQ(faces[0], nullptr);
    // Starts at 1 because the first entry is null on purpose.
    for (std::size_t i = 1; i < std::size(faces); ++i) EXPECT_EQ(faces[i].Get(), root.Get()) << i;

    EXPECT_EQ(IShapeRef(root)->GetSides(), 4);
    EXPECT_EQ(INamedRef(IShapeRef(square))->GetName(), "square");
    // Asks for the class Named by its own ID and not for INamed, which is what gives access to the
    // field.
    EXPECT_EQ(ORX::InterfaceRef<Named>(root)->name, "square");
    EXPECT_EQ(SquareRef(root)->corners, 4);
}

TEST(References, AnswerAMissWithNullAndACode)
{
    SquareRef square = ORX::NewInstance<Square>();
    const ORX::WeakReference weak = square->GetWeakReference();
    // Starts as a valid pointer, so the null found below shows that a failed query clears it.
    void* found = square.Get();
    EXPECT_EQ(square->QueryInterface(IUnanswered::kInterfaceID, &found), ORX::kResult_NoInterface);
    EXPECT_EQ(found, nullptr);
    EXPECT_FALSE(IUnansweredRef(square));
    square = nullptr; // no count was left behind
    EXPECT_FALSE(ORX::LockedWeakReference(weak));
}

TEST(References, CompareByObjectAndWithTheNullTextsOfChecks)
{
    const SquareRef square = ORX::NewInstance<Square>();
    // The second Square has equal contents but is another object, so it must compare as different.
    const IShapeRef shape = square, other = ORX::NewInstance<Square>(), nothing;
    const INamedRef named = square;
    // The two references have different interface types, so their pointers cannot simply be
    // compared as they are.
    EXPECT_TRUE(shape == named);
    EXPECT_TRUE(shape != other);
    EXPECT_TRUE(nothing == INamedRef());
    EXPECT_TRUE(shape != nothing);
    // NULL and a literal 0 must compile here as well as give the right answer, since they are not
    // of the type of nullptr.
    EXPECT_TRUE(shape != NULL);
    EXPECT_TRUE(nothing == NULL);
    EXPECT_TRUE(nothing == 0);
    EXPECT_TRUE(nothing == nullptr);
}

TEST(References, ThrowWhenEmpty)
{
    try {
        IShapeRef()->GetSides();
        // Reached only when the empty reference did not throw.
        FAIL();
    } catch (const ORX::NullInterfaceException& e) {
        EXPECT_STREQ(e.what(), "A NULL interface pointer has been dereferenced.");
    }
}

// Refers to itself while it is destroyed, as an object does that takes leave of others.
template <class Self>
void SayGoodbye(Self* self, int& ioDeaths)
{
    // Counted first and on each run. If dropping the references below destroyed the object again,
    // the count would pass the expected value.
    ++ioDeaths;
    const IShapeRef first(self);
    const ORX::ORXUnknownRef second(first);
}

class CountedMortal final : public IShape {
    ORX_OBJECT(CountedMortal, IShape)
public:
    explicit CountedMortal(int& ioDeaths) : mDeaths(ioDeaths) {}
    ~CountedMortal() override { SayGoodbye(this, mDeaths); }
    int GetSides() const override { return 0; }
private:
    // Kept outside the object, because the test reads it after the object is gone.
    int& mDeaths;
};

class BrokeredMortal final : public IShape {
    ORX_BROKERED_OBJECT(BrokeredMortal, IShape)
public:
    explicit BrokeredMortal(int& ioDeaths) : mDeaths(ioDeaths) {}
    ~BrokeredMortal() override
    {
        SayGoodbye(this, mDeaths);
        const IShapeRef self(this);
        // A weak reference that could still be locked here would make the test read 102 instead of
        // 2.
        if (ORX::LockedWeakReference(mBroker)) mDeaths += 100; // already too late
    }
    int GetSides() const override { return 0; }
private:
    int& mDeaths;
};

TEST(References, LetADestructorReferToItsObject)
{
    int deaths = 0;
    // The returned reference is a temporary and the only one, so the object dies at the end of
    // this statement.
    ORX::NewInstance<CountedMortal>(deaths);
    EXPECT_EQ(deaths, 1);
    ORX::NewInstance<BrokeredMortal>(deaths);
    EXPECT_EQ(deaths, 2);
}

TEST(WeakReferences, HoldTheObjectOnlyWhileItLives)
{
    // Repeated because the outcome of each round depends on how the threads happen to meet.
    for (int round = 0; round < 300; ++round) {
        SquareRef square = ORX::NewInstance<Square>();
        const ORX::WeakReference weak = square->GetWeakReference();
        EXPECT_TRUE(ORX::LockedWeakReference(weak) == square);

        // Lets both threads go at the same moment, so that locking and the last release overlap.
        std::latch start(2);
        std::thread reader([&] {
            start.arrive_and_wait();
            while (const SquareRef alive{ORX::LockedWeakReference(weak)}) ASSERT_EQ(alive->corners, 4);
        });
        start.arrive_and_wait();
        // The reader may hold a reference just now. The object then dies on the reader's thread,
        // and its loop ends at the next failed lock.
        square = nullptr;
        reader.join();
        EXPECT_FALSE(ORX::LockedWeakReference(weak));
    }
}

TEST(ClassFactory, MakesObjectsByTheIDOfTheirClass)
{
    ORX::ClassFactory::RegisterORXClass(Square::kInterfaceID, "kSquare", "Square",
                                        &ORX::ClassFactory::CreateObject<Square>);
    ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(Square::kInterfaceID);
    ASSERT_TRUE(SquareRef(object));
    // The temporary SquareRef is gone after this line, which leaves object as the sole owner.
    const ORX::WeakReference weak = SquareRef(object)->GetWeakReference();
    object = nullptr;
    EXPECT_FALSE(ORX::LockedWeakReference(weak)); // it was the only reference

    // An ID that was not registered gives an empty reference and no exception.
    EXPECT_FALSE(ORX::CreateClassInstanceRef(IUnanswered::kInterfaceID));
}

} // namespace
