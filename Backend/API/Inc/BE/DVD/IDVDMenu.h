#pragma once
#include "BE/DVD/IDVDMenuItem.h"

namespace BE {

enum DVDMenuType : ORX::UInt32 {
    kDVDMenuType_Main = 0,
    kDVDMenuType_Sub = 1,
    kDVDMenuType_Any = 2 // in queries only
};

// A menu of a disc: items before a background. It answers IDVDLinkableItem and IRetireClass.
//
// The host's data object knows the background. A menu that came out of a file and got none keeps what it read for the
// next save, and throws when it is asked about its background. The setters work without undo or message; edits that can
// be undone are in BE/DVD/DVDActions.h.
struct IDVDMenu : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMenu, "149fa795-e0cd-488b-84af-45fded2283e5")
    using Guid = kelcore::utility::Guid;
    using TickTime = kelmediatypes::TickTime;
    using UTF16String = kelcore::UTF16String;

    virtual void SetInternalData(const IDVDMenuDataRef& inData) = 0; // the background is then that of the data
    virtual IDVDMenuDataRef GetInternalData() const = 0;             // may be empty
    virtual IDVDMenuRef Clone() const = 0;                           // its buttons lead to the same targets

    // Items. A query answers empty when there is no such item.
    virtual void SetItems(const std::vector<IDVDMenuItemRef>& inItems) = 0;
    virtual void AddItem(const IDVDMenuItemRef& inDVDMenuBGItem) = 0; // without a word to the item or the data
    virtual ORX::UInt32 GetItemCount() const = 0;
    virtual ORX::UInt32 GetItemCountOfType(ORX::UInt32 inItemType) const = 0;
    virtual IDVDMenuItemRef GetItem(ORX::UInt32 inIndex) const = 0;
    virtual IDVDMenuItemRef GetItemOfType(ORX::UInt32 inItemType, ORX::UInt32 inIndex) const = 0;
    virtual ORX::UInt32 GetIndexWithinType(ORX::UInt32 inIndex) const = 0;
    virtual IDVDMenuItemRef GetFirstItemOfType(ORX::UInt32 inItemType) const = 0;

    // Buttons that touch overlap, too. The second appends each button after the later ones that it overlaps, and
    // answers whether the list holds any.
    virtual bool HasOverlappingButtons() const = 0;
    virtual bool GetOverlappingButtons(std::vector<IDVDMenuItemRef>& ioButtons) const = 0;

    // The background. With a new clip the host may choose new timings, and for new video the sound as well.
    virtual void SetBackgroundVideoClip(const IMasterClipRef& inClip) = 0;
    virtual void SetBackgroundAudioClip(const IMasterClipRef& inClip) = 0;
    virtual IMasterClipRef GetBackgroundVideoClip() const = 0;
    virtual IMasterClipRef GetBackgroundAudioClip() const = 0;
    virtual IMasterClipRef GetDefaultBackgroundClip() const = 0;
    virtual bool HasBackgroundAudioClip() const = 0;
    virtual bool IsSynchedAudioVideo() const = 0; // then the timing of the video is that of the sound, too
    virtual void SetBackgroundVideoClipTiming(const TickTime& inInPoint, const TickTime& inDuration) = 0;
    virtual void SetBackgroundAudioClipTiming(const TickTime& inInPoint, const TickTime& inDuration) = 0;
    virtual void GetBackgroundVideoClipTiming(TickTime& outInPoint, TickTime& outDuration) const = 0;
    virtual void GetBackgroundAudioClipTiming(TickTime& outInPoint, TickTime& outDuration) const = 0;
    virtual TickTime GetMotionButtonDuration() const = 0;
    virtual void SetMotionButtonDuration(const TickTime& inDuration) = 0;
    virtual void SetBackgroundCrossDissolve(bool inDissolves, const Guid& inMediaType) = 0;
    virtual bool HasBackgroundCrossDissolve(const Guid& inMediaType) const = 0;
    virtual void SetUseStillFrame(bool inUseStillFrame) = 0;
    virtual bool GetUseStillFrame() const = 0;
    virtual void CopyBackgroundFrom(const IDVDMenuRef& inOther) = 0; // but not what came with its template

    // For the host; not stored.
    virtual UTF16String MakeUniqueTempPath() const = 0;
    virtual void SetMenuTexts(const UTF16String& inFirst, const UTF16String& inSecond, const UTF16String& inThird) = 0;
    virtual void GetMenuTexts(UTF16String& outFirst, UTF16String& outSecond, UTF16String& outThird) const = 0;

    // Handed on to the data.
    virtual void PassThrough1(ORX::UInt32& ioValue) = 0;
    virtual void PassThrough2(ORX::UInt32& outValue) = 0;
    virtual void PassThrough3(ORX::UInt32& outValue) = 0;
    virtual void PassThrough4(ORX::UInt32& outValue) = 0;
    virtual void PassThrough5(ORX::UInt32& outValue) = 0;
    virtual void PassThrough6(ORX::UInt32& ioValue) = 0;
    virtual ORX::UInt32 PassThrough7(const ORX::ORXUnknownRef& inObject, const TickTime& inTime, ORX::UInt32 inValue,
                                     bool inFlag) = 0;
    virtual void PassThrough8(ORX::UInt32& outValue) = 0;
    virtual void PassThrough9(ORX::UInt32& outValue) = 0;
    virtual bool PassThrough10() = 0;
};

} // namespace BE
