#pragma once
#include "ORX/Types.h"

namespace BE {

// Why a document was not read or written. Files and base64 texts add codes of their own.
inline constexpr ORX::Result kResult_OperationCanceled = ORX::Result(0xA00C0001);
inline constexpr ORX::Result kResult_BadDocument = ORX::Result(0xA00C0064);        // no XML, or not of our form
inline constexpr ORX::Result kResult_BadDocumentVersion = ORX::Result(0xA00C0065); // none, or too old
inline constexpr ORX::Result kResult_UnreadableBinary = ORX::Result(0xA00C0066);
inline constexpr ORX::Result kResult_NotBase64 = ORX::Result(0xA00C0067);
inline constexpr ORX::Result kResult_NoChecksum = ORX::Result(0xA00C0068);
inline constexpr ORX::Result kResult_WrongChecksum = ORX::Result(0xA00C0069);
// A project is too old below version 15 (IProject::GetStoredVersion), or with a single object that is too old.
inline constexpr ORX::Result kResult_ObjectTooOld = ORX::Result(0xA00C00C9);
inline constexpr ORX::Result kResult_InvalidFilePath = ORX::Result(0xA00C00CA);
inline constexpr ORX::Result kResult_NoFileToLoad = ORX::Result(0xA00C00CB);
inline constexpr ORX::Result kResult_BadObjectData = ORX::Result(0xA00C00CC); // makes no object graph
inline constexpr ORX::Result kResult_FileNotCreated = ORX::Result(0xA00C00CD);
inline constexpr ORX::Result kResult_ObjectTooNew = ORX::Result(0xA00C00CF);

// A success: the project is open without what is damaged in its file. The next save would lose that for good.
inline constexpr ORX::Result kResult_OpenWithoutDamagedParts = ORX::Result(0x200C00D0);

} // namespace BE
