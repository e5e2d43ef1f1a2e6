#pragma once
#include "BE/Core/Action.h"
#include "BE/DVD/DVDTextRecord.h"
#include "BE/DVD/IDVDMenu.h"
#include "BE/Export.h"

// The edits of disc menus. They are no actions: the host builds one, and commits it from an action of its own.
//
// An edit names its menu and item by their places, and looks for them anew on every do and undo; when one is missing,
// nothing happens; when one has no data, it throws. It reads the old values when it is built. Mind the order of index
// and type: it differs.
namespace BE {

struct ISequence;
using ISequenceRef = ORX::InterfaceRef<ISequence>;

class BE_EXPORT DVDEdit {
public:
    using Guid = kelcore::utility::Guid;
    using Index = ORX::UInt32;
    using TickTime = kelmediatypes::TickTime;
    using UTF16String = kelcore::UTF16String;
    struct Step {
        std::function<void()> Do = [] {}, Undo = [] {};
    };

    virtual ~DVDEdit();
    virtual void Commit(const ITransactionRef& inTransaction) const; // adds one step

protected:
    DVDEdit();
    explicit DVDEdit(const ISequenceRef& inSequence);

    Step mStep;

private:
    ORX::ORXUnknownRef mSequence; // steps hold it weakly
};

// The background. Only ProjectDirtyMessage tells of these five.

struct BE_EXPORT ChangeDVDBackgroundAction : DVDEdit {
    ChangeDVDBackgroundAction() = default;
    ChangeDVDBackgroundAction(const IMasterClipRef& inClip, const ISequenceRef& inSequence, Index inMenuIndex,
                              DVDMenuType inMenuType, const Guid& inMediaType);
};

struct BE_EXPORT ChangeDVDBackgroundDurationAction : DVDEdit {
    ChangeDVDBackgroundDurationAction() = default;
    ChangeDVDBackgroundDurationAction(const TickTime& inInPoint, const TickTime& inDuration,
                                      const ISequenceRef& inSequence, Index inMenuIndex, DVDMenuType inMenuType,
                                      const Guid& inMediaType);
};

struct BE_EXPORT SetCrossDissolveInDVDBackgroundAction : DVDEdit {
    SetCrossDissolveInDVDBackgroundAction() = default;
    SetCrossDissolveInDVDBackgroundAction(const ISequenceRef& inSequence, Index inMenuIndex, DVDMenuType inMenuType,
                                          bool inOldValue, bool inNewValue, const Guid& inMediaType);
};

struct BE_EXPORT UseStillFrameAsDVDBackgroundAction : DVDEdit {
    UseStillFrameAsDVDBackgroundAction() = default;
    UseStillFrameAsDVDBackgroundAction(bool inUseStillFrame, const ISequenceRef& inSequence, Index inMenuIndex,
                                       DVDMenuType inMenuType);
};

struct BE_EXPORT ChangeDVDMotionButtonDurationAction : DVDEdit {
    ChangeDVDMotionButtonDurationAction() = default;
    ChangeDVDMotionButtonDurationAction(const TickTime& inDuration, const ISequenceRef& inSequence, Index inMenuIndex,
                                        DVDMenuType inMenuType);
};

// The text of an item; a format applies to the range that the item's data reports. These and the last two send
// DVDLayoutTreeChangedMessage from the video track group.

struct BE_EXPORT ChangeDVDMenuItemTextColorAction : DVDEdit {
    ChangeDVDMenuItemTextColorAction() = default;
    ChangeDVDMenuItemTextColorAction(const ISequenceRef& inSequence, const ORX::ParamColor& inColor,
                                     DVDMenuType inMenuType, Index inMenuIndex, Index inItemIndex);
};

struct BE_EXPORT ChangeDVDMenuItemTextFontAction : DVDEdit {
    ChangeDVDMenuItemTextFontAction() = default;
    ChangeDVDMenuItemTextFontAction(const ISequenceRef& inSequence, const UTF16String& inFamilyName,
                                    const UTF16String& inStyleName, FontStyle inStyle, DVDMenuType inMenuType,
                                    Index inMenuIndex, Index inItemIndex);
};

struct BE_EXPORT ChangeDVDMenuItemTextJustificationAction : DVDEdit {
    ChangeDVDMenuItemTextJustificationAction() = default;
    ChangeDVDMenuItemTextJustificationAction(const ISequenceRef& inSequence, TextJustification inJustification,
                                             DVDMenuType inMenuType, Index inMenuIndex, Index inItemIndex);
};

struct BE_EXPORT ChangeDVDMenuItemTextSizeAction : DVDEdit {
    ChangeDVDMenuItemTextSizeAction() = default;
    ChangeDVDMenuItemTextSizeAction(const ISequenceRef& inSequence, double inSize, DVDMenuType inMenuType,
                                    Index inMenuIndex, Index inItemIndex);
};

// Reads the old value when it is committed.
struct BE_EXPORT ChangeDVDMenuItemTextUnderlineAction : DVDEdit {
    ChangeDVDMenuItemTextUnderlineAction() = default;
    ChangeDVDMenuItemTextUnderlineAction(const ISequenceRef& inSequence, bool inUnderline, DVDMenuType inMenuType,
                                         Index inMenuIndex, Index inItemIndex);
    void Commit(const ITransactionRef& inTransaction) const override;

private:
    std::function<Step()> mCreateStep = [] { return Step(); };
};

// When the user has typed the new text already, undo brings back the old one without its format. Buttons of type
// kDVDItemType_FirstButton, such as those with the default link, keep their text: set that in a step of your own.
struct BE_EXPORT DVDLayoutTextEditAction : DVDEdit {
    DVDLayoutTextEditAction() = default;
    DVDLayoutTextEditAction(const ISequenceRef& inSequence, Index inMenuIndex, DVDMenuType inMenuType,
                            Index inItemIndex, const UTF16String& inOldText, const UTF16String& inNewText);
};

// The place and shape of an item.

// Undo moves it back. Both leave it selected.
struct BE_EXPORT DVDMenuItemMoveAction : DVDEdit {
    DVDMenuItemMoveAction() = default;
    DVDMenuItemMoveAction(const ISequenceRef& inSequence, Index inMenuIndex, DVDMenuType inMenuType, Index inItemIndex,
                          ORX::SInt32 inX, ORX::SInt32 inY);
};

struct BE_EXPORT DistortDVDMenuItemAction : DVDEdit {
    DistortDVDMenuItemAction() = default;
    DistortDVDMenuItemAction(const ISequenceRef& inSequence, const DistortParams& inDistortion,
                             const IInternalDataRef& inOldState, DVDMenuType inMenuType, Index inMenuIndex,
                             Index inItemIndex);
};

} // namespace BE
