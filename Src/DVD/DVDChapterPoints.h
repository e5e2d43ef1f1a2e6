/*
 * Declares the list of a layout tree's chapter points. Every entry pairs a point with a type noted
 * beside it, and selection goes by the noted type without asking the point again. Reading collects
 * the points in a separate list first, and they become entries only at the end.
 */
#pragma once
#include "BE/DVD/IDVDChapterPoints.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// Stored inside the record of its layout tree.
class DVDChapterPoints final : public IDVDChapterPoints, public Stored<DVDChapterPoints> {
    ORX_OBJECT(DVDChapterPoints, IDVDChapterPoints, StoredObject)
public:
    static constexpr StoredClass kClass{kDVDChapterPointsClassID, "DVDChapterPoints", 2};

    ORX::UInt32 GetChapterPointCount(ORX::UInt32 inType) const override { return ORX::UInt32(Select(inType).size()); }
    IDVDChapterPointRef GetChapterPoint(ORX::UInt32 inIndex, ORX::UInt32 inType) const override;
    void AddChapterPoint(const IDVDChapterPointRef& inChapterPoint) override;
    void RemoveChapterPoint(const IDVDChapterPointRef& inChapterPoint) override;
    void MoveChapterPoint(const IDVDChapterPointRef& inChapterPoint, const IDVDChapterPointsRef& inTargetList) override;
    IDVDChapterPointRef GetNextChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const override;
    IDVDChapterPointRef GetPreviousChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const override;
    ORX::ORXUnknownRef GetSelfReference() override { return IDVDChapterPointsRef(this); }
    void Serialize(Archive& ar) override;

private:
    struct Entry {
        IDVDChapterPointRef point;
        ORX::UInt32 type; // when it was added
    };
    // Builds a new list on each call, in the order of the entries, so changing the result leaves
    // the entries alone.
    std::vector<IDVDChapterPointRef> Select(ORX::UInt32 inType) const;

    std::vector<Entry> mEntries;
    // Filled by the archive and emptied once its points are added to the entries.
    std::vector<IDVDChapterPointRef> mReadPoints; // while a file is read
};

} // namespace BE
