#pragma once
#include "BE/Host/DVDData.h"

namespace BE {

class DataReader;
class DataWriter;

// The kinds of buttons follow from their links (BE/DVD/IDVDButton.h).
inline constexpr ORX::UInt32 kDVDItemType_Text = 0;
inline constexpr ORX::UInt32 kDVDItemType_Image = 1;
inline constexpr ORX::UInt32 kDVDItemType_FirstButton = 2;
inline constexpr ORX::UInt32 kDVDItemType_LastButton = 8;

// What CopyAttributesFrom copies.
inline constexpr ORX::UInt32 kDVDCopyMode_Default = 0; // the text
inline constexpr ORX::UInt32 kDVDCopyMode_Text = 1;
inline constexpr ORX::UInt32 kDVDCopyMode_Bounds = 2;
inline constexpr ORX::UInt32 kDVDCopyMode_TextAndBounds = 3;

// A text, an image or a button on a menu. The host's data object knows its state. An item that came out of a file and
// got none keeps what it read for the next save, and throws when it is asked for anything that the data would know.
struct IDVDMenuItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMenuItem, "67bf7f56-d293-4671-9e0f-844ab4f935ec")
    virtual void AttachToMenu(const IDVDMenuRef& inMenu) = 0; // without a word to the data
    virtual void Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu) = 0;
    virtual ORX::UInt32 GetItemType() const = 0;
    virtual IDVDMenuItemRef Clone() const = 0;
    virtual ORX::ParamRect GetBounds() const = 0;
    virtual void SetInternalData(const IInternalDataRef& inData) = 0;
    virtual IInternalDataRef GetInternalData() const = 0; // may be empty
    virtual void CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode) = 0;
    virtual void SetParentMenu(const IDVDMenuRef& inMenu) = 0;
    virtual IDVDMenuRef GetParentMenu() const = 0; // empty when it is gone
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
    virtual ORX::WeakReference GetWeakReference() const = 0; // texts, images and buttons have none

    // The values that all kinds of items store.
    virtual void SerializeItemIn(DataReader& inReader) = 0;
    virtual void SerializeItemOut(DataWriter& inWriter) = 0;
};

struct IDVDTextItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDTextItem, "7d866180-2dc6-49e3-9172-4a8a654f74d3")
    virtual ORX::UInt32 GetTextValue() const = 0; // that of the data
    virtual kelcore::UTF16String GetText() const = 0;
};
using IDVDTextItemRef = ORX::InterfaceRef<IDVDTextItem>;

struct IDVDImageItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDImageItem, "e233b33e-3326-4794-a792-5926c199f68e")
};
using IDVDImageItemRef = ORX::InterfaceRef<IDVDImageItem>;

} // namespace BE
