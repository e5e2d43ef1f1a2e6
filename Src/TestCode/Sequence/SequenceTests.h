#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// clang-format off
namespace SequenceTests { ORX::TestSuite* CreateSuite(); }

// The suites of "sequence", in their order.
namespace SequenceCoreTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTrackGroupTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTrackTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceAudioTrackTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTrackItemTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceRazorTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceLiftTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceExtractTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceQueryAddTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceOverwriteTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceInsertTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceRemoveTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceMoveTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceSelectionTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceQueryTrimTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTrimTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceQuerySlipTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceSlipTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceQuerySlideTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceSlideTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceQueryRollTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceRollTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceLinkTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceGroupTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceRippleDeleteTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceLockTrackTests { ORX::TestSuite* CreateSuite(); }

// Those of "transition".
namespace SequenceTransitionCoreTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionQueryAddTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionAddTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionRemoveTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionQueryMoveTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionMoveTests { ORX::TestSuite* CreateSuite(); }
namespace SequenceTransitionRazorTests { ORX::TestSuite* CreateSuite(); }
// clang-format on

} // namespace BE
