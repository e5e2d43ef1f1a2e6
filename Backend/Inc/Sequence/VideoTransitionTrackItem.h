/*
 * Adds to the shared transition base the settings of a video transition, such as positions,
 * percentages, border, direction and private data. They lie in one struct, so they can be read one
 * by one or handed over in a single copy. A setter stores its value and sends a message, while the
 * matching create method answers an action for the caller to carry out. The item can also refer to
 * a sequence, which it holds weakly; after a file is read, a number stands in for it until
 * PostLoad.
 */
#pragma once
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "Core/ClassIDs.h"
#include "Sequence/TransitionTrackItem.h"

namespace BE {

// A transition on a video track. Every setter of a setting sends a TrackItemChangedMessage.
class VideoTransitionTrackItem final : public TransitionTrackItem,
                                       public IVideoTransitionTrackItem,
                                       public Stored<VideoTransitionTrackItem> {
    ORX_OBJECT(VideoTransitionTrackItem, TransitionTrackItem, IVideoTransitionTrackItem, VideoTransitionTrackItem,
               StoredObject)
    ORX_INTERFACE_ID(VideoTransitionTrackItem, "316f92ff-cef6-4e9e-b69a-5a957b9e7a37")
    using Settings = TrackItemFactory::OfflineVideoTransitionData;
    static constexpr StoredClass kClass{kVideoTransitionTrackItemClassID, "VideoTransitionTrackItem", 5, 4};

    VideoTransitionTrackItem();
    ITrackItemRef Clone() override;
    // There is one kind of copy here, so a change to Clone changes detached copies too.
    ITrackItemRef CloneDetached() override { return Clone(); }
    void SetTransition(const ITransitionRef& inTransition) override;

    Point GetStartPosition() const override { return mSettings.startPosition; }
    Point GetEndPosition() const override { return mSettings.endPosition; }
    Point GetCenterPosition() const override { return mSettings.centerPosition; }
    float GetStartPercent() const override { return mSettings.startPercent; }
    float GetEndPercent() const override { return mSettings.endPercent; }
    float GetBorderWidth() const override { return mSettings.borderWidth; }
    ORX::ParamColor GetBorderColor() const override { return mSettings.borderColor; }
    bool GetSwitchSources() const override { return mSettings.switchSources; }
    bool GetReverse() const override { return mSettings.reverse; }
    Directions GetDirection() const override { return mSettings.direction; }
    ORX::SInt32 GetAntiAliasQuality() const override { return mSettings.antiAliasQuality; }
    MF::BinaryData GetPrivateData() const override { return mSettings.privateData; }
    // Copies the whole struct, so nothing the caller had put in outData survives.
    void GetOfflineVideoTransitionData(Settings& outData) const override { outData = mSettings; }

    // Each call sends its own message: setting both the start and the end position sends two, even
    // if the values are the same as before.
    void SetStartPosition(const Point& inPosition) { Set(mSettings.startPosition, inPosition); }
    void SetEndPosition(const Point& inPosition) { Set(mSettings.endPosition, inPosition); }
    void SetCenterPosition(const Point& inPosition) { Set(mSettings.centerPosition, inPosition); }
    // Has its body elsewhere, unlike its neighbours, but is held to the same rule: a change must
    // end in a message.
    void SetStartPercent(float inStartPercent);
    void SetEndPercent(float inEndPercent);
    void SetBorderWidth(float inWidth) { Set(mSettings.borderWidth, inWidth); }
    void SetBorderColor(const ORX::ParamColor& inColor) { Set(mSettings.borderColor, inColor); }
    void SetSwitchSources(bool inSwitchSources) { Set(mSettings.switchSources, inSwitchSources); }
    void SetReverse(bool inReverse) { Set(mSettings.reverse, inReverse); }
    void SetDirection(const Directions& inDirection) { Set(mSettings.direction, inDirection); }
    void SetAntiAliasQuality(ORX::SInt32 inQuality) { Set(mSettings.antiAliasQuality, inQuality); }
    void SetPrivateData(const MF::BinaryData& inData) { Set(mSettings.privateData, inData); }

    IActionRef CreateSetStartPositionAction(const Point& inPosition) override;
    IActionRef CreateSetEndPositionAction(const Point& inPosition) override;
    IActionRef CreateSetCenterPositionAction(const Point& inPosition) override;
    IActionRef CreateSetStartPercentAction(float inStartPercent) override;
    IActionRef CreateSetEndPercentAction(float inEndPercent) override;
    IActionRef CreateSetBorderWidthAction(float inWidth) override;
    IActionRef CreateSetBorderColorAction(const ORX::ParamColor& inColor) override;
    IActionRef CreateSetSwitchSourcesAction(bool inSwitchSources) override;
    IActionRef CreateSetReverseAction(bool inReverse) override;
    IActionRef CreateSetDirectionAction(const Directions& inDirection) override;
    IActionRef CreateSetAntiAliasQualityAction(ORX::SInt32 inQuality) override;
    IActionRef CreateSetPrivateDataAction(const MF::BinaryData& inData) override;

    // Can be empty though a sequence was set, since mSequence does not keep it alive; test the
    // answer before use.
    ISequenceRef GetSequence() const override;
    // Not routed through Set, so a caller who wants listeners told must see to the message.
    void SetSequence(const ISequenceRef& inSequence); // sends no message
    IActionRef CreateSetTransitionSequenceAction(const ISequenceRef& inSequence) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    // T is deduced from both arguments and must come out the same: Set(mSettings.borderWidth, 1)
    // does not compile, but 1.0f does. The old value is not compared with the new one.
    template <class T> void Set(T& outSetting, const T& inValue)
    {
        // Stored before the message goes out, so a listener that reads the setting back finds the
        // new value.
        outSetting = inValue;
        SendChangedMessage();
    }
    void SerializeDirection(Archive& ar);

    Settings mSettings;
    ORX::WeakReference mSequence;
    ORX::UInt32 mSequenceID = 0; // of a file, until PostLoad
};
using VideoTransitionTrackItemRef = ORX::InterfaceRef<VideoTransitionTrackItem>;

} // namespace BE
