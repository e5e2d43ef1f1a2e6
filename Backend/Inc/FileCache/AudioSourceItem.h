/*
 * Pairs a time range and a track ID with the path of a rendered file and a preview ID, and carries
 * two references that live in memory only. Stored hands kClass to the base class, which answers
 * for class ID, name and version from it. Range and track have no setters, while path, preview ID
 * and both references can be replaced at any time.
 */
#pragma once
#include "BE/Host/AudioPreview.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class AudioSourceItem;
using AudioSourceItemRef = ORX::InterfaceRef<AudioSourceItem>;

// What a project remembers of a stretch of sound that was rendered to a file.
class AudioSourceItem final : public Stored<AudioSourceItem> {
    ORX_OBJECT(AudioSourceItem, StoredObject, AudioSourceItem)
    ORX_INTERFACE_ID(AudioSourceItem, "599cd5f2-279d-4d6d-a280-5db48e70d2b1")
    static constexpr StoredClass kClass{kAudioSourceItemClassID, "AudioPreviewItem", 3};
    using TickTime = kelmediatypes::TickTime;
    using UTF16String = kelcore::UTF16String;

    AudioSourceItem() = default;
    AudioSourceItem(const TickTime& inStart, const TickTime& inEnd, ORX::UInt32 inTrackID,
                    const UTF16String& inFilePath, const UTF16String& inPreviewID);
    AudioSourceItemRef Clone() const; // shares what is attached

    const TickTime& GetStart() const { return mStart; }
    const TickTime& GetEnd() const { return mEnd; }
    ORX::UInt32 GetTrackID() const { return mTrackID; }
    // A reference to the member itself: SetFilePath changes what a caller sees through it, so copy
    // the old path before setting a new one.
    const UTF16String& GetFilePath() const { return mFilePath; }
    void SetFilePath(const UTF16String& inFilePath) { mFilePath = inFilePath; }
    const UTF16String& GetPreviewID() const { return mPreviewID; } // the name that the renderable had
    void SetPreviewID(const UTF16String& inPreviewID) { mPreviewID = inPreviewID; }

    // What the owner attached; neither is stored.
    IAudioPreviewSourceRef GetPreviewSource() const { return mPreviewSource; }
    void SetPreviewSource(const IAudioPreviewSourceRef& inSource) { mPreviewSource = inSource; }
    ORX::ORXUnknownRef GetOwnerObject() const { return mOwnerObject; }
    // Holds a counted reference, so an owner that also holds this item stays alive until the
    // reference is replaced or emptied.
    void SetOwnerObject(const ORX::ORXUnknownRef& inObject) { mOwnerObject = inObject; }

    // kClass leaves the oldest form at 0, so data of forms before 3 is read here too.
    void Serialize(Archive& ar) override;

private:
    TickTime mStart, mEnd;
    ORX::UInt32 mTrackID = 0;
    UTF16String mFilePath, mPreviewID;
    IAudioPreviewSourceRef mPreviewSource;
    ORX::ORXUnknownRef mOwnerObject;
};

AudioSourceItemRef CreateAudioSourceItem(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                         ORX::UInt32 inTrackID, const kelcore::UTF16String& inFilePath,
                                         const kelcore::UTF16String& inPreviewID);

} // namespace BE
