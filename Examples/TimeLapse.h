#pragma once
#include <filesystem>

#include "BE/Media/IMedia.h"
#include "Footage.h"

// A time lapse, or a shot in numbered pictures. Its file is a list with the names of the photos, one a line. The line
// gives a photo its place: if others are deleted, or come late, no cut shows another one.
class TimeLapse final : public Footage {
    ORX_OBJECT(TimeLapse, Footage)
public:
    using Path = std::filesystem::path;
    static constexpr std::u16string_view kExtension = u".lapse";

    TimeLapse(const Text& inList, const Text& inPathInProject);

    // For a renderer: the photo with this number, which `DrawnClip` tells. For a missing one, the one before.
    const Path& GetPhoto(ORX::SInt64 inNumber) const;
    const std::vector<Path>& GetMissing() const { return mMissing; }

    ORX::UInt32 HasStream(const Guid& inMediaType) override;
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override;
    void GetModificationState(MF::BinaryData& outState) override { outState = mVersion; }

private:
    std::vector<Path> mPhotos, mMissing;
    MF::BinaryData mVersion;
    MF::ISourceRef mPictures;
};

// Writes a new list, without what the user leaves out. Pass the photos in the order in which they were shot, and as
// seen from the folder of the list. They need not be copied yet.
//
// To leave one out later, write a second list, with the photo before in its place, and link that: see BuildingSite.
void WriteTimeLapse(const kelcore::UTF16String& inList, const std::vector<std::filesystem::path>& inPhotos);

// Empty if none of its photos is there. OpenFootage calls it for each list.
BE::Deprecated::IMediaInfoRef OpenTimeLapse(const kelcore::UTF16String& inList,
                                            const kelcore::UTF16String& inPathInProject);

// Ask this for the media of a film before its export. There the picture would stand still, without an error.
std::vector<std::filesystem::path> ListMissingPhotos(const std::vector<BE::Deprecated::IMediaRef>& inMedia);
