#pragma once
#include <vector>

#include "ORX/Sharing.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// The host's side of disc menus: it lays them out and draws them, the engine keeps, edits and stores them. Only a load
// calls Initialize: set up the data of new menus and items yourself.

enum DVDMenuType : ORX::UInt32;
enum TextJustification : ORX::UInt32;
enum FontStyle : ORX::SInt32;
struct ButtonLink;
struct ButtonOrderInfo;
struct DVDTextRecord;
struct IDVDMenu;
struct IDVDMenuItem;
struct IMasterClip;
class ButtonZFInfo;
using DVDTextRecordPtr = ORX::ObjectPtr<DVDTextRecord>;
using IDVDMenuRef = ORX::InterfaceRef<IDVDMenu>;
using IDVDMenuItemRef = ORX::InterfaceRef<IDVDMenuItem>;
using IMasterClipRef = ORX::InterfaceRef<IMasterClip>;

// A distortion of a menu item, which the engine only carries.
struct DistortParams {
    ORX::UInt32 mSmall[4];
    ORX::UInt64 mLarge[5];
};

// The data behind a menu. The object also answers IRetireClass. The numbered operations are reached through those of
// the menu with the same number, which hand on arguments and results unread.
struct IDVDMenuData : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMenuData, "49e1afa5-8751-4d78-a007-cd5602af8bf1")
    virtual void Initialize(DVDMenuType inType, const IMasterClipRef& inDefaultBackgroundClip,
                            const IMasterClipRef& inDefaultBackgroundAudioClip,
                            const ORX::ORXUnknownRef& inMenuSupport) = 0;
    virtual void SetItems(const std::vector<IDVDMenuItemRef>& inItems) = 0;
    virtual ORX::InterfaceRef<IDVDMenuData> Clone() = 0;
    virtual DVDMenuType GetMenuType() = 0;

    virtual void DeselectItem(const IDVDMenuItemRef& inItem) = 0;
    virtual void SelectItem(const IDVDMenuItemRef& inItem) = 0;
    virtual IDVDMenuItemRef GetSelectedItem() = 0; // may be empty
    virtual void Update() = 0;
    virtual void BeginItemMove() = 0;
    virtual void MoveSelectedItem(ORX::SInt32 inX, ORX::SInt32 inY) = 0;
    virtual void EndItemMove() = 0;

    virtual void PassThrough1(ORX::UInt32& ioValue) = 0;
    virtual void SetBackgroundVideoClip(const IMasterClipRef& inClip) = 0;
    virtual void SetBackgroundAudioClip(const IMasterClipRef& inClip) = 0;
    virtual void PassThrough2(ORX::UInt32& outValue) = 0;
    virtual void PassThrough3(ORX::UInt32& outValue) = 0;
    virtual void PassThrough4(ORX::UInt32& outValue) = 0;
    virtual void PassThrough5(ORX::UInt32& outValue) = 0;
    virtual void PassThrough6(ORX::UInt32& ioValue) = 0;
    virtual ORX::UInt32 PassThrough7(const ORX::ORXUnknownRef& inObject, const kelmediatypes::TickTime& inTime,
                                     ORX::UInt32 inValue, bool inFlag) = 0;
    virtual void PassThrough8(ORX::UInt32& outValue) = 0;

    virtual kelmediatypes::TickTime GetMotionButtonDuration() = 0;
    virtual bool HasCrossDissolve(const kelcore::utility::Guid& inMediaType) = 0;
    virtual bool IsSynchedAudioVideo() = 0;
    virtual void SetSynchedAudioVideo(bool inIsSynched) = 0;
    virtual void GetBackgroundVideoClipTiming(kelmediatypes::TickTime& outInPoint,
                                              kelmediatypes::TickTime& outDuration) = 0;
    virtual void GetBackgroundAudioClipTiming(kelmediatypes::TickTime& outInPoint,
                                              kelmediatypes::TickTime& outDuration) = 0;
    virtual void PassThrough9(ORX::UInt32& outValue) = 0;
    virtual void SetBackgroundTiming(const kelmediatypes::TickTime& inVideoInPoint,
                                     const kelmediatypes::TickTime& inVideoDuration,
                                     const kelmediatypes::TickTime& inAudioInPoint,
                                     const kelmediatypes::TickTime& inAudioDuration,
                                     const kelmediatypes::TickTime& inMotionButtonDuration, bool inVideoCrossDissolve,
                                     bool inAudioCrossDissolve) = 0;
    virtual IMasterClipRef GetBackgroundVideoClip() = 0;
    virtual IMasterClipRef GetBackgroundAudioClip() = 0;
    virtual IMasterClipRef GetDefaultBackgroundClip() = 0;
    virtual IMasterClipRef GetDefaultBackgroundAudioClip() = 0;

    virtual kelcore::UTF16String GetMenuInfo() = 0; // absolute path of the template document, for CreateMenuData
    virtual bool PassThrough10() = 0;
    virtual void SetUseStillFrame(bool inUseStillFrame) = 0;
    virtual bool GetUseStillFrame() = 0;
    virtual void Refresh() = 0;
};
using IDVDMenuDataRef = ORX::InterfaceRef<IDVDMenuData>;

// The data behind a menu item. It also answers IDVDTextData for a text or IDVDButtonData for a button, and may answer
// IRetireClass.
struct IInternalData : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IInternalData, "eba48a5e-1993-4248-bf47-b70c8a208b47")
    virtual void Initialize(ORX::UInt32 inMenuItemInfo, const IDVDMenuRef& inMenu) = 0;
    virtual void SetParentMenu(const IDVDMenuRef& inMenu) = 0;
    virtual ORX::ParamRect GetBounds() = 0;
    virtual void SetBounds(const ORX::ParamRect& inBounds) = 0;
    virtual bool CanCopyText() = 0;
    virtual ORX::InterfaceRef<IInternalData> Clone() = 0;
    virtual void Distort(const DistortParams& inDistortion) = 0;
    virtual void RestoreFrom(const ORX::InterfaceRef<IInternalData>& inState) = 0;
    virtual ORX::UInt32 GetMenuItemInfo() = 0; // a number of the host's, which a load gives back
    virtual bool IsActive() = 0;               // whether the search for overlapping buttons counts it
};
using IInternalDataRef = ORX::InterfaceRef<IInternalData>;

// The text that text items and buttons have in common. A range is what GetTextRange gives, or a first character and a
// count.
struct IDVDText : ORX::ORXUnknown {
    virtual ORX::UInt32 GetTextValue() = 0; // handed on unread
    virtual kelcore::UTF16String GetText() = 0;
    virtual void SetText(const kelcore::UTF16String& inText) = 0;
    virtual void GetTextRange(ORX::UInt32& outFirst, ORX::UInt32& outCount) = 0;
    virtual bool GetUnderline() = 0;
    virtual void SetUnderline(ORX::UInt32 inFirst, ORX::UInt32 inCount, bool inUnderline) = 0;
    virtual void GetFont(kelcore::UTF16String& outFamily, kelcore::UTF16String& outStyleName, FontStyle& outStyle) = 0;
    virtual void SetFont(ORX::UInt32 inFirst, ORX::UInt32 inCount, const kelcore::UTF16String& inFamily,
                         const kelcore::UTF16String& inStyleName, FontStyle inStyle) = 0;
    virtual TextJustification GetJustification() = 0;
    virtual void SetJustification(TextJustification inJustification) = 0;
    virtual ORX::ParamColor GetColor() = 0;
    virtual void SetColor(ORX::UInt32 inFirst, ORX::UInt32 inCount, const ORX::ParamColor& inColor) = 0;
    virtual double GetSize() = 0;
    virtual void SetSize(ORX::UInt32 inFirst, ORX::UInt32 inCount, double inSize) = 0;
    virtual DVDTextRecordPtr GetTextRecord() = 0;
};

struct IDVDTextData : IDVDText {
    ORX_INTERFACE_ID(IDVDTextData, "B40A0C77-6F75-4E4E-A969-4E6908950346")
};
using IDVDTextDataRef = ORX::InterfaceRef<IDVDTextData>;

struct IDVDButtonData : IDVDText {
    ORX_INTERFACE_ID(IDVDButtonData, "554703C1-9B38-4546-9A9E-26188B7DA382")
    virtual ButtonLink GetLink() = 0;
    virtual void SetLink(const ButtonLink& inLink) = 0;
    virtual ButtonZFInfo GetLayerInfo() = 0;
    virtual void SetLayerInfo(const ButtonZFInfo& inInfo) = 0;
    virtual ButtonOrderInfo GetOrderInfo() = 0;
    virtual void SetOrderInfo(const ButtonOrderInfo& inInfo) = 0;
    virtual bool HasText() = 0;
    virtual void CompleteLoad() = 0; // this button is loaded; other menus may follow

    // Handed on unread.
    virtual ORX::UInt32 GetButtonValue1() = 0;
    virtual ORX::UInt32 GetButtonValue2() = 0;
    virtual ORX::UInt32 GetButtonValue3() = 0;
};
using IDVDButtonDataRef = ORX::InterfaceRef<IDVDButtonData>;

} // namespace BE
