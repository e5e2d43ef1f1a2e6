/*
 * Checks that a lookup of an absent key finds nothing, and that a marker survives a trip through
 * XML text. The marker is saved to a string, the string is inspected, and a second marker is
 * loaded from it and compared with the first.
 */
#include "TestCode/XMLTests.h"

#include "BE/Core/Keys.h"
#include "BE/Marker/MarkerFactory.h"
#include "Core/Serializer.h"
#include "Core/ValueTree.h"
#include "TestCode/MethodSuite.h"

namespace BE {

ORX::TestSuite* XMLTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<XMLTests>("xml", {
        {"KeyNotFound", &XMLTests::Test_KeyNotFound},
        {"XMLSerializer", &XMLTests::Test_XMLSerializer},
    });
    // clang-format on
}

void XMLTests::Test_KeyNotFound()
{
    const ValueTree tree;
    const CompositeValue& valueMap = tree.root;
    ORX_CHECK(valueMap.FindValue(Key("godzilla")) == NULL);
}

void XMLTests::Test_XMLSerializer()
{
    const kelmediatypes::TickTime time(1.5);
    // The name holds characters that XML reserves and the comments hold a line break, so both need
    // care on the way out and back.
    const IMarkerRef marker = MarkerFactory::CreateMarker(u"<Fish & Chips>", time, {}, 1.0, {}, u"two\nlines");
    std::string document;
    ORX_CHECK(ORX::ResultSucceeded(Serializer::SaveToString(marker, Key("Marker"), nullptr, document)));
    // Looks at the text itself: a round trip alone would also pass if saving and loading shared
    // the same mistake.
    ORX_CHECK(document.find("<Name>&lt;Fish &amp; Chips&gt;</Name>") != std::string::npos);

    ORX::ORXUnknownRef object;
    ORX_CHECK(ORX::ResultSucceeded(Serializer::LoadFromString(document, Key("Marker"), nullptr, object)));
    const IMarkerRef loaded(object);
    ORX_CHECK(loaded->GetName() == marker->GetName());
    ORX_CHECK(loaded->GetTime() == time);
    ORX_CHECK(loaded->GetComments() == marker->GetComments());
}

} // namespace BE
