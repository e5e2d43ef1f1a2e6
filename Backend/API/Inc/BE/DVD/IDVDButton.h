#pragma once
#include "BE/DVD/IDVDLinkableItem.h"
#include "BE/DVD/IDVDMenuItem.h"
#include "BE/Export.h"

namespace BE {

class Object;

// The codes are the host's, but the item type of a button follows from them:
//
//     link type   sub type            item type
//     1           5, 4, 6, 7, other   5, 6, 7, 8, 4
//     other       0, other            3, 2
enum LinkType : ORX::UInt32 { kLinkType_Default = 0 };
enum LinkSubType : ORX::UInt32 { kLinkSubType_None = 0, kLinkSubType_Default = 1 };

// Where a button leads. The target is held weakly, so a disc has to hold it.
struct BE_EXPORT ButtonLink {
    ButtonLink() = default;
    ButtonLink(LinkType inType, LinkSubType inSubType, const IDVDLinkableItemRef& inItem);
    IDVDLinkableItemRef GetLinkedItem() const; // empty when it is gone

    LinkType type = kLinkType_Default;
    LinkSubType subType = kLinkSubType_Default;

private:
    ORX::WeakReference mItem;
};

// The layers of a button in the template document.
class BE_EXPORT ButtonZFInfo {
public:
    ButtonZFInfo() = default;
    ButtonZFInfo(ORX::UInt32 inTextLayer, ORX::UInt32 inThumbnailLayer, ORX::UInt32 inSubPictureLayer)
        : textLayer(inTextLayer), thumbnailLayer(inThumbnailLayer), subPictureLayer(inSubPictureLayer)
    {}

    void SerializeInFromObject(const Object& inElement);
    void SerializeIn(ORX::UInt32 inVersion, DataReader& inReader);
    void SerializeOut(DataWriter& inWriter) const;
    bool operator==(const ButtonZFInfo&) const = default;

    ORX::UInt32 textLayer = 0, thumbnailLayer = 0, subPictureLayer = 0;
    std::vector<ORX::UInt32> imageLayers;
};

// Where the arrow keys lead from a button, as the host numbers the buttons.
struct ButtonOrderInfo {
    static constexpr ORX::SInt32 kNoNeighbour = -1;
    ORX::SInt32 left = kNoNeighbour, right = kNoNeighbour, top = kNoNeighbour, down = kNoNeighbour;
    bool operator==(const ButtonOrderInfo&) const = default;
};

// A menu item with a link. All answers are those of its data.
struct IDVDButton : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDButton, "0a397f1d-8b5c-45e4-817d-31e7fd21de42")
    virtual void Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu, const ButtonLink& inLink) = 0;
    virtual ButtonLink GetLink() const = 0;
    virtual ButtonZFInfo GetLayerInfo() const = 0;
    virtual ButtonOrderInfo GetOrderInfo() const = 0;
    virtual ORX::UInt32 GetTextValue() const = 0;
    virtual kelcore::UTF16String GetText() const = 0;
    virtual ORX::UInt32 GetButtonValue1() const = 0;
    virtual ORX::UInt32 GetButtonValue2() const = 0;
    virtual ORX::UInt32 GetButtonValue3() const = 0;
};
using IDVDButtonRef = ORX::InterfaceRef<IDVDButton>;

} // namespace BE
