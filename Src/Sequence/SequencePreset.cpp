/*
 * Stores a sequence preset to an archive and back, and picks the name and description to show for
 * the current language. Serialize runs in both directions with the same keys: the archive tells
 * whether it reads or writes, and the few steps that differ ask it. LoadFromFile and SaveToFile
 * hand the work to Serializer under the class name in kClass. SetValues replaces the whole format
 * at once but touches the texts of the current language alone.
 */
#include "Sequence/SequencePreset.h"

#include "BE/Core/SerializationErrors.h"
#include "Core/Serializer.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

using Texts = SequencePreset::Texts;

// Tries the current language, then en_US, passing over empty texts, and at last takes the first
// entry in key order, even an empty one. With texts for de_DE and fr_FR and the current language
// it_IT, both lookups fail and the de_DE text is returned. An empty map gives an empty string.
kelcore::UTF16String ChooseText(const Texts& inTexts)
{
    for (const kelcore::UTF16String& language : {ORX::GetLanguageString(), kelcore::UTF16String(u"en_US")})
        if (const auto found = inTexts.find(language); found != inTexts.end() && !found->second.empty())
            return found->second;
    return inTexts.empty() ? kelcore::UTF16String() : inTexts.begin()->second;
}

void SerializeTexts(Archive& ar, Key inList, Key inItem, Texts& ioTexts)
{
    // With no texts the list isn't even begun, so an empty map leaves no trace in the archive.
    if (ar.IsWriting() && ioTexts.empty()) return;
    Archive list = ar.List(inList);
    if (!list) return;
    auto next = ioTexts.begin();
    // The two directions end differently: writing stops after the last map entry, while reading
    // has no count to go by and runs until an item is missing.
    for (ORX::UInt32 index = 0; ar.IsReading() || next != ioTexts.end(); ++index) {
        Archive item = list.Item(inItem, index);
        if (!item) return;
        std::pair<kelcore::UTF16String, kelcore::UTF16String> entry;
        // The iterator moves when writing alone; in reading it may already stand at the end and
        // must not be dereferenced.
        if (ar.IsWriting()) entry = *next++;
        item.Value("First", entry.first);
        item.Value("Second", entry.second);
        // A language that is already in the map makes insert fail, and the index in the exception
        // tells which item it was. Texts present before the read count as well, so reading expects
        // empty maps.
        if (ar.IsReading() && !ioTexts.insert(entry).second) throw exMapInsertionFailure(inList, index);
    }
}

// A file holds the value for both platforms, and only that of the second is read.
template <class T>
void SerializeTwice(Archive& ar, Key inWrittenKey, Key inKey, T& ioValue)
{
    if (ar.IsWriting()) ar.Value(inWrittenKey, ioValue);
    ar.Value(inKey, ioValue);
}

} // namespace

void SequencePreset::Serialize(Archive& ar)
{
    // Both start again from their default when reading, so an earlier value can't outlast a read
    // that supplies none.
    if (ar.IsReading()) {
        mFieldType = {};
        mChannelType = {};
    }
    SerializeTexts(ar, "Names", "NameItem", mNames);
    SerializeTexts(ar, "Descriptions", "DescriptionItem", mDescriptions);
    SerializeTwice(ar, "EditingModeGUID.Mac", "EditingModeGUID.Win", mEditingMode);
    ar.Value("VideoFrameRate", mVideoFrameRate);
    ar.Value("VideoFrameSize", mVideoFrameSize);
    ar.Value("VideoPixelAspectRatio", mPixelAspectRatio);
    ar.Value("VideoFieldType", mFieldType);
    ar.Value("VideoUseMaxBitDepth", mUseMaxBitDepth);
    // Version 1 has no such value. The flag is set to false explicitly, as the object may hold
    // true from before.
    if (ar.Version() >= 2)
        ar.Value("VideoUseMaxRenderQuality", mUseMaxRenderQuality);
    else
        mUseMaxRenderQuality = false;
    ar.Value("AudioFrameRate", mAudioFrameRate);
    ar.Value("AudioChannelType", mChannelType);
    ar.Value("VideoTimeDisplay", mVideoTimeDisplay);
    ar.Value("AudioTimeDisplay", mAudioTimeDisplay);
    SerializeTwice(ar, "PreviewPresetFileName.Mac", "PreviewPresetFileName.Win", mPreviewPresetFileName);
    SerializeTwice(ar, "PreviewPresetVideoCodec.Mac", "PreviewPresetVideoCodec.Win", mPreviewPresetVideoCodec);
    ar.Value("InitialNumberOfVideoTracks", mVideoTracks);
    ar.Value("InitialNumberOfMonoTracks", mMonoTracks);
    ar.Value("InitialNumberOfStereoTracks", mStereoTracks);
    ar.Value("InitialNumberOfFiveOneTracks", mFiveOneTracks);
    ar.Value("InitialNumberOfMonoSubmixTracks", mMonoSubmixTracks);
    ar.Value("InitialNumberOfStereoSubmixTracks", mStereoSubmixTracks);
    ar.Value("InitialNumberOfFiveOneSubmixTracks", mFiveOneSubmixTracks);
    // The preview size starts out equal to the video size before its own value is read, so this
    // must stay below the line that reads VideoFrameSize.
    if (ar.IsReading()) mPreviewVideoFrameSize = mVideoFrameSize;
    ar.Value("PreviewVideoFrameSize", mPreviewVideoFrameSize);
}

ORX::Result SequencePreset::LoadFromFile(const String& inFilePath, ISequencePresetRef& outPreset)
{
    KEL_REQUIRE(!inFilePath.empty());
    return Serializer::LoadFromFile(inFilePath, kClass.name, {}, outPreset);
}

ORX::Result SequencePreset::SaveToFile(const String& inFilePath)
{
    KEL_REQUIRE(!inFilePath.empty());
    return Serializer::SaveToFile(ISequencePresetRef(this), kClass.name, inFilePath, {});
}

// SetName and SetDescription add or replace the entry of the current language; entries for other
// languages stay as they are.
void SequencePreset::SetValues(
    const String& inName, const String& inDescription, const kelcore::utility::Guid& inEditingMode,
    const ORX::ParamRect& inVideoFrameSize, const kelmediatypes::FrameRate& inVideoFrameRate,
    const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType,
    bool inUseMaxBitDepth, bool inUseMaxRenderQuality, const kelmediatypes::FrameRate& inAudioFrameRate,
    MF::AudioChannelType inChannelType, ORX::UInt32 inVideoTimeDisplay, ORX::UInt32 inAudioTimeDisplay,
    const String& inPreviewPresetFileName, ORX::UInt32 inPreviewPresetVideoCodec, ORX::UInt32 inVideoTracks,
    ORX::UInt32 inMonoTracks, ORX::UInt32 inStereoTracks, ORX::UInt32 inFiveOneTracks, ORX::UInt32 inMonoSubmixTracks,
    ORX::UInt32 inStereoSubmixTracks, ORX::UInt32 inFiveOneSubmixTracks, const ORX::ParamRect& inPreviewVideoFrameSize)
{
    SetName(ORX::GetLanguageString(), inName);
    SetDescription(ORX::GetLanguageString(), inDescription);
    mEditingMode = inEditingMode;
    mVideoFrameSize = inVideoFrameSize;
    mVideoFrameRate = inVideoFrameRate;
    mPixelAspectRatio = inPixelAspectRatio;
    mFieldType = inFieldType;
    mUseMaxBitDepth = inUseMaxBitDepth;
    mUseMaxRenderQuality = inUseMaxRenderQuality;
    mAudioFrameRate = inAudioFrameRate;
    mChannelType = inChannelType;
    mVideoTimeDisplay = inVideoTimeDisplay;
    mAudioTimeDisplay = inAudioTimeDisplay;
    mPreviewPresetFileName = inPreviewPresetFileName;
    mPreviewPresetVideoCodec = inPreviewPresetVideoCodec;
    mVideoTracks = inVideoTracks;
    mMonoTracks = inMonoTracks;
    mStereoTracks = inStereoTracks;
    mFiveOneTracks = inFiveOneTracks;
    mMonoSubmixTracks = inMonoSubmixTracks;
    mStereoSubmixTracks = inStereoSubmixTracks;
    mFiveOneSubmixTracks = inFiveOneSubmixTracks;
    mPreviewVideoFrameSize = inPreviewVideoFrameSize;
}

// The text is chosen anew at every call, so a change of the language shows without touching the
// preset.
auto SequencePreset::GetName() const -> String { return ChooseText(mNames); }
auto SequencePreset::GetDescription() const -> String { return ChooseText(mDescriptions); }

} // namespace BE
