#include "TimeLapse.h"

#include <algorithm>
#include <fstream>

#include "BE/Core/MediaTypes.h"
#include "Expect.h"
#include "ORX/Files.h"
#include "ORX/Hash.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using std::filesystem::path;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace {

// At a fixed rate. The user sets another one as for any other file.
class Photos final : public Picture {
    ORX_OBJECT(Photos, Picture)
public:
    explicit Photos(std::size_t inCount) : mDuration(ORX::SInt64(inCount), kVideoRate) {}
    TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return 0; }
    bool IsNumberedStills() override { return true; }

private:
    const TickTime mDuration;
};

} // namespace

// The version tells the names and the sizes of the photos: to read 20,000 of them takes too long. So a corrected photo
// without compression, which keeps its size, needs another name, or the old rendered pictures play on.
TimeLapse::TimeLapse(const UTF16String& inList, const UTF16String& inPathInProject) : Footage(inList, inPathInProject)
{
    ORX::MixHash sum;
    const path file = ORX::NativePath(inList);
    std::ifstream list(file);
    for (std::string name; std::getline(list, name);) {
        const path photo = file.parent_path() / path(std::u8string(name.begin(), name.end()));
        std::error_code error;
        const std::uintmax_t size = std::filesystem::file_size(photo, error);
        sum.Add(name.data(), name.size());
        sum.Add(&size, sizeof size);
        if (error) mMissing.push_back(photo);
        mPhotos.push_back(!error ? photo : mPhotos.empty() ? path() : mPhotos.back());
    }
    const auto first = std::ranges::find_if(mPhotos, [](const path& photo) { return !photo.empty(); });
    if (first == mPhotos.end()) return;
    std::fill(mPhotos.begin(), first, *first);
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&sum.value);
    mVersion.assign(bytes, bytes + sizeof sum.value);
    mPictures = ORX::NewInstance<Photos>(mPhotos.size());
}

const path& TimeLapse::GetPhoto(ORX::SInt64 inNumber) const
{
    return mPhotos[std::size_t(std::clamp<ORX::SInt64>(inNumber, 0, std::ssize(mPhotos) - 1))];
}

ORX::UInt32 TimeLapse::HasStream(const Guid& inMediaType) { return inMediaType == kMediaType_Video; }

void TimeLapse::GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32)
{
    outSource = HasStream(inMediaType) ? mPictures : nullptr;
}

void WriteTimeLapse(const UTF16String& inList, const std::vector<path>& inPhotos)
{
    Expect(!std::filesystem::exists(inList), "a new list: films can play the old one");
    const path unfinished = inList + u".new";
    std::ofstream list(unfinished);
    for (const path& photo : inPhotos) {
        const std::u8string name = photo.generic_u8string();
        list.write(reinterpret_cast<const char*>(name.data()), std::ssize(name)) << '\n';
    }
    list.close();
    Expect(bool(list), "room for the list");
    std::filesystem::rename(unfinished, inList);
}

IMediaInfoRef OpenTimeLapse(const UTF16String& inList, const UTF16String& inPathInProject)
{
    const auto lapse = ORX::NewInstance<TimeLapse>(inList, inPathInProject);
    MF::ISourceRef pictures;
    lapse->GetImporterStream(pictures, kMediaType_Video, 0);
    return pictures ? IMediaInfoRef(lapse) : nullptr;
}

std::vector<path> ListMissingPhotos(const std::vector<IMediaRef>& inMedia)
{
    std::vector<path> missing;
    for (const IMediaRef& media : inMedia)
        if (const auto* const lapse = dynamic_cast<const TimeLapse*>(media->GetMediaInfo().Get()))
            missing.insert(missing.end(), lapse->GetMissing().begin(), lapse->GetMissing().end());
    return missing;
}
