#pragma once
#include "kelcore/Guid.h"

// The classes whose objects a host makes with ORX::CreateClassInstanceRef. Documents name their classes by these IDs.
namespace BE {

// clang-format off

// The library's frame
inline constexpr kelcore::utility::Guid
    kCompoundActionClassID{"96396ae0-bb1b-42d9-88ff-2167cc58967a"},
    kPropertyMapClassID{"438d29fd-1954-48e2-9df3-5f96126af53a"};

// Documents and item trees
inline constexpr kelcore::utility::Guid
    kXMLFileReaderClassID{"543d007e-e30e-40b2-baec-b6cac30151bc"},
    kXMLFileWriterClassID{"3f597b83-520b-42b7-a8ef-ff37aedac65f"},
    kXMLStringReaderClassID{"23be2973-c157-40bb-8323-455043f00af8"},
    kXMLStringWriterClassID{"21680a0e-4c82-4ae0-8ef9-bc670ea57c20"};

// Clips and markers
inline constexpr kelcore::utility::Guid
    kClipLoggingInfoClassID{"77ab7fdd-dcdf-465d-9906-7a330ca1e738"};

// Sequences
inline constexpr kelcore::utility::Guid
    kSequencePresetClassID{"5e73dd7e-4f86-4917-80eb-08ddb2f4a5f3"};

// Projects
inline constexpr kelcore::utility::Guid
    kAudioCompileSettingsClassID{"34b10007-ab6d-49a7-bac5-7b60d919e387"},
    kAudioSettingsClassID{"6baf5521-b132-4634-840e-13cec5bc86a4"},
    kCaptureSettingsClassID{"328c2aa2-47f9-4211-805b-b6a6dbd4ca29"},
    kDefaultSequenceSettingsClassID{"567bdf53-d6d9-4d61-b2f1-f4834bebea9b"},
    kExportPresetClassID{"25d33ce0-2c1f-453a-9609-785b58f6e587"},
    kProjectItemSelectionClassID{"998e1e7f-6ce3-44e3-ab65-fed134dce01a"},
    kProjectPresetClassID{"8261b64a-36b7-4177-a7ff-6e8402fafdc5"},
    kProjectSettingsClassID{"50c16708-a1a1-4d2f-98d5-4e283ae28353"},
    kVideoCompileSettingsClassID{"db372db5-7de2-4d3c-98ae-f42659d77b22"},
    kVideoSettingsClassID{"58474264-30c4-43a2-bba5-dc0812df8a3a"};

// clang-format on

} // namespace BE
