/*
 * Turns edits of DVD menus and their items into steps that can be done and undone. A constructor
 * gathers what the way back needs and builds a pair of functions; Commit gives them to the
 * transaction, whose AddUndoable does the step at once. The functions hold a DVDMenuItemPlace by
 * value and reach the menu, item or text through it on every run. Old state is in many cases read
 * when the action is constructed, so an action should be built only when the menu is in the state
 * that undo shall bring back.
 */
#include "BE/DVD/DVDActions.h"

#include <optional>

#include "BE/Core/MediaTypes.h"
#include "Core/Steps.h"
#include "DVD/Action/DVDMenuItemPlace.h"
#include "DVD/MenuBackground.h"
#include "DVD/TextAttributes.h"

namespace BE {

namespace {

using Place = DVDMenuItemPlace;
using Step = DVDEdit::Step;

// The host may throw at any of its calls. Then the way back puts right what it has changed by then.
std::function<void()> GoOrReturn(const std::function<void()>& inGo, const std::function<void()>& inReturn)
{
    // The transaction keeps a step only after its Do has returned. When Do throws, no later undo
    // reaches this step, so it has to put things right itself. The captures are copies, since the
    // function also runs after the parameters are gone.
    return [=] {
        try {
            inGo();
        } catch (...) {
            TryStep(inReturn);
            throw;
        }
    };
}

Step MakeStep(const std::function<void()>& inDo, const std::function<void()>& inUndo)
{
    // Each direction falls back on the plain form of the other, not on the guarded one, so a
    // failing way back cannot set off the first direction again.
    return {GoOrReturn(inDo, inUndo), GoOrReturn(inUndo, inDo)};
}

// The host changes more of a background than it is asked to. These put back what differs.

void RestoreDissolve(IDVDMenu& ioMenu, bool inDissolved, const kelcore::utility::Guid& inMediaType)
{
    if (ioMenu.HasBackgroundCrossDissolve(inMediaType) != inDissolved)
        ioMenu.SetBackgroundCrossDissolve(inDissolved, inMediaType);
}

void RestoreSynch(IDVDMenu& ioMenu, const MenuBackground& inOld)
{
    if (ioMenu.IsSynchedAudioVideo() != inOld.isSynched)
        ioMenu.GetInternalData()->SetSynchedAudioVideo(inOld.isSynched);
}

void RestoreAudioTiming(IDVDMenu& ioMenu, const MenuBackground& inOld)
{
    ioMenu.SetBackgroundAudioClipTiming(inOld.audio.inPoint, inOld.audio.duration);
}

void RestoreBothTimings(IDVDMenu& ioMenu, const MenuBackground& inOld)
{
    ioMenu.SetBackgroundVideoClipTiming(inOld.video.inPoint, inOld.video.duration);
    RestoreAudioTiming(ioMenu, inOld);
}

void RestoreAudioClip(IDVDMenu& ioMenu, const MenuBackground& inOld)
{
    // The clip goes first: setting it may change the synchronisation, the timing, the button
    // duration and the dissolve, and values written before it could be lost again.
    ioMenu.SetBackgroundAudioClip(inOld.audioClip);
    RestoreSynch(ioMenu, inOld);
    RestoreAudioTiming(ioMenu, inOld);
    ioMenu.SetMotionButtonDuration(inOld.motionButtonDuration);
    RestoreDissolve(ioMenu, inOld.audioDissolves, kMediaType_Audio);
}

// Writes back every part of MenuBackground that is used in this code, video and audio alike, which
// is why EditBackground can take it as the way out of any failed change.
void RestoreVideoClip(IDVDMenu& ioMenu, const MenuBackground& inOld)
{
    ioMenu.SetBackgroundVideoClip(inOld.videoClip);
    // Set only if it differs, since setting the audio clip may itself change other parts; the
    // lines below then put those right.
    if (ioMenu.GetBackgroundAudioClip() != inOld.audioClip) ioMenu.SetBackgroundAudioClip(inOld.audioClip);
    RestoreSynch(ioMenu, inOld);
    RestoreBothTimings(ioMenu, inOld);
    ioMenu.SetMotionButtonDuration(inOld.motionButtonDuration);
    RestoreDissolve(ioMenu, inOld.videoDissolves, kMediaType_Video);
    RestoreDissolve(ioMenu, inOld.audioDissolves, kMediaType_Audio);
    if (ioMenu.GetUseStillFrame() != inOld.usesStillFrame) ioMenu.SetUseStillFrame(inOld.usesStillFrame);
}

// Changes the menu with inDo, and with inUndo, which is also given the background that the menu has now.
template <class Do, class Undo>
Step EditBackground(const Place& inPlace, Do inDo, Undo inUndo)
{
    // This is what undo goes back to, read once when the step is built. The snapshot named before,
    // further down, is read on each run and serves only to leave the menu as that run found it
    // when a change throws.
    MenuBackground old;
    inPlace.WithMenu([&](IDVDMenu& menu) { old = MenuBackground::Of(*menu.GetInternalData()); });
    const auto change = [=](const std::function<void(IDVDMenu&)>& inChange) {
        return [=] {
            inPlace.WithMenu([&](IDVDMenu& menu) {
                const MenuBackground before = MenuBackground::Of(*menu.GetInternalData());
                try {
                    inChange(menu);
                } catch (...) {
                    TryStep([&] { RestoreVideoClip(menu, before); });
                    throw;
                }
            });
        };
    };
    return {change(inDo), change([=](IDVDMenu& menu) { inUndo(menu, old); })};
}

using TextChange = std::function<void(IDVDText&)>;
// Tells whether a change runs inside Place::WhileSelected. The ways back of colour, font, size and
// justification do; the first changes do not.
enum class Selection { kUntouched, kOnTheItem };

std::function<void()> ChangeText(const Place& inPlace, TextChange inChange,
                                 Selection inSelection = Selection::kUntouched)
{
    return [=] {
        inPlace.WithText([&](IDVDText& text) {
            inSelection == Selection::kOnTheItem ? inPlace.WhileSelected([&] { inChange(text); }) : inChange(text);
            inPlace.Notify();
        });
    };
}

TextRange GetTextRange(const Place& inPlace)
{
    TextRange range;
    inPlace.WithText([&](IDVDText& text) { text.GetTextRange(range.first, range.count); });
    return range;
}

// What an attribute is now. The host reports one value for a range, even when its characters differ.
template <class Attribute>
struct OldAttribute {
    explicit OldAttribute(const Place& inPlace)
    {
        inPlace.WithText([&](IDVDText& text) {
            value = Attribute::Get(text);
            // The unary star binds tighter than .*, so this reads the member of the record that
            // kMap points to. Without a record, the single value is all that is kept.
            if (const DVDTextRecordPtr record = text.GetTextRecord()) characters = *record.*Attribute::kMap;
        });
    }

    void Restore(IDVDText& ioText, TextRange inRange) const
    {
        // Say four red characters and four blue ones are reported as red. Set makes all eight red,
        // the map then differs from the saved one, and PushRuns writes the saved colours again.
        // For a text in one colour the map already matches and Set is enough.
        Attribute::Set(ioText, inRange, value);
        const DVDTextRecordPtr record = ioText.GetTextRecord();
        if (record && *record.*Attribute::kMap != characters)
            PushRuns<Attribute>(characters, record->currentText.size(), ioText);
    }

    typename Attribute::Value value{};
    DVDTextRecord::ByPosition<typename Attribute::Value> characters;
};

// | red blue |  ->  | green green |  ->  | red blue |
template <class Attribute>
Step EditAttribute(const Place& inPlace, const typename Attribute::Value& inValue)
{
    // Range and old attribute are read before the change. Undo and redo use this same range,
    // whatever range the text reports by then.
    const TextRange range = GetTextRange(inPlace);
    const OldAttribute<Attribute> old(inPlace);
    return MakeStep(ChangeText(inPlace, [=](IDVDText& text) { Attribute::Set(text, range, inValue); }),
                    ChangeText(inPlace, [=](IDVDText& text) { old.Restore(text, range); }, Selection::kOnTheItem));
}

Step EditUnderline(const Place& inPlace, TextRange inRange, bool inUnderline)
{
    const OldAttribute<TextUnderline> old(inPlace);
    // When the reported underline is already the one asked for, there is still a step, which
    // notifies in both directions but leaves the text alone.
    if (old.value == inUnderline) {
        const auto onlyNotify = ChangeText(inPlace, [](IDVDText&) {});
        return {onlyNotify, onlyNotify};
    }
    return MakeStep(ChangeText(inPlace, [=](IDVDText& text) { TextUnderline::Set(text, inRange, inUnderline); }),
                    ChangeText(inPlace, [=](IDVDText& text) { old.Restore(text, inRange); }));
}

void WriteItemText(const Place& inPlace, const TextChange& inWrite)
{
    // Notifies before the write, while ChangeText does so after it.
    inPlace.Notify();
    inPlace.WithItem([&](IDVDMenuItem& item) {
        const ORX::UInt32 type = item.GetItemType();
        if (type == kDVDItemType_Text) return inWrite(*IDVDTextDataRef(item.GetInternalData()));
        // Kinds above kDVDItemType_FirstButton, up to and including kDVDItemType_LastButton, go
        // on; whatever else is not text is left as it is.
        if (type <= kDVDItemType_FirstButton || type > kDVDItemType_LastButton) return; // the first kind takes no text
        if (const IDVDButtonDataRef button{item.GetInternalData()}; button->HasText()) inWrite(*button);
    });
}

void MoveItem(const Place& inPlace, ORX::SInt32 inX, ORX::SInt32 inY)
{
    inPlace.Notify();
    inPlace.WithItem([&](IDVDMenuItem& item) {
        const IDVDMenuDataRef data = inPlace.GetMenuData();
        // The move acts on the selection, so the item is selected first; inX and inY are
        // distances, not a position.
        data->SelectItem(&item);
        data->BeginItemMove();
        data->MoveSelectedItem(inX, inY);
        data->EndItemMove();
    });
}

} // namespace

DVDEdit::DVDEdit() = default;
DVDEdit::DVDEdit(const ISequenceRef& inSequence) : mSequence(inSequence) {}
DVDEdit::~DVDEdit() = default;

// AddUndoable runs the step before it keeps it, so the menu changes here for the first time and
// not in the constructor.
void DVDEdit::Commit(const ITransactionRef& inTransaction) const { inTransaction->AddUndoable(mStep); }

ChangeDVDBackgroundAction::ChangeDVDBackgroundAction(const IMasterClipRef& inClip, const ISequenceRef& inSequence,
                                                     Index inMenuIndex, DVDMenuType inMenuType, const Guid& inMediaType)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex);
    // A new video clip can disturb the audio side too, so its undo takes the full
    // RestoreVideoClip. The audio case below leaves the video clip, its timing and the still frame
    // alone.
    if (inMediaType == kMediaType_Video)
        mStep = EditBackground(place, [=](IDVDMenu& menu) { menu.SetBackgroundVideoClip(inClip); }, RestoreVideoClip);
    if (inMediaType == kMediaType_Audio)
        mStep = EditBackground(place, [=](IDVDMenu& menu) { menu.SetBackgroundAudioClip(inClip); }, RestoreAudioClip);
}

ChangeDVDBackgroundDurationAction::ChangeDVDBackgroundDurationAction(const TickTime& inInPoint,
                                                                     const TickTime& inDuration,
                                                                     const ISequenceRef& inSequence, Index inMenuIndex,
                                                                     DVDMenuType inMenuType, const Guid& inMediaType)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex);
    const auto setVideo = [=](IDVDMenu& menu) { menu.SetBackgroundVideoClipTiming(inInPoint, inDuration); };
    const auto setAudio = [=](IDVDMenu& menu) { menu.SetBackgroundAudioClipTiming(inInPoint, inDuration); };
    // Undo of a video timing writes the audio timing back as well; undo of an audio timing leaves
    // the video alone.
    if (inMediaType == kMediaType_Video) mStep = EditBackground(place, setVideo, RestoreBothTimings);
    if (inMediaType == kMediaType_Audio) mStep = EditBackground(place, setAudio, RestoreAudioTiming);
}

SetCrossDissolveInDVDBackgroundAction::SetCrossDissolveInDVDBackgroundAction(const ISequenceRef& inSequence,
                                                                             Index inMenuIndex, DVDMenuType inMenuType,
                                                                             bool inOldValue, bool inNewValue,
                                                                             const Guid& inMediaType)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex);
    // The old value comes from the caller and is not read from the menu, so it must be the one
    // that the menu has before the action.
    const auto set = [=](bool value) {
        place.WithMenu([&](IDVDMenu& menu) { menu.SetBackgroundCrossDissolve(value, inMediaType); });
    };
    mStep = MakeStep([=] { set(inNewValue); }, [=] { set(inOldValue); });
}

UseStillFrameAsDVDBackgroundAction::UseStillFrameAsDVDBackgroundAction(bool inUseStillFrame,
                                                                       const ISequenceRef& inSequence,
                                                                       Index inMenuIndex, DVDMenuType inMenuType)
    : DVDEdit(inSequence)
{
    // Undo writes this one setting only; the wider background is put back just when a change
    // throws.
    mStep = EditBackground(
        {inSequence, inMenuType, inMenuIndex}, [=](IDVDMenu& menu) { menu.SetUseStillFrame(inUseStillFrame); },
        [](IDVDMenu& menu, const MenuBackground& old) { menu.SetUseStillFrame(old.usesStillFrame); });
}

ChangeDVDMotionButtonDurationAction::ChangeDVDMotionButtonDurationAction(const TickTime& inDuration,
                                                                         const ISequenceRef& inSequence,
                                                                         Index inMenuIndex, DVDMenuType inMenuType)
    : DVDEdit(inSequence)
{
    mStep = EditBackground(
        {inSequence, inMenuType, inMenuIndex}, [=](IDVDMenu& menu) { menu.SetMotionButtonDuration(inDuration); },
        [](IDVDMenu& menu, const MenuBackground& old) { menu.SetMotionButtonDuration(old.motionButtonDuration); });
}

ChangeDVDMenuItemTextColorAction::ChangeDVDMenuItemTextColorAction(const ISequenceRef& inSequence,
                                                                   const ORX::ParamColor& inColor,
                                                                   DVDMenuType inMenuType, Index inMenuIndex,
                                                                   Index inItemIndex)
    : DVDEdit(inSequence)
{
    mStep = EditAttribute<TextColor>({inSequence, inMenuType, inMenuIndex, inItemIndex}, inColor);
}

ChangeDVDMenuItemTextFontAction::ChangeDVDMenuItemTextFontAction(const ISequenceRef& inSequence,
                                                                 const UTF16String& inFamilyName,
                                                                 const UTF16String& inStyleName, FontStyle inStyle,
                                                                 DVDMenuType inMenuType, Index inMenuIndex,
                                                                 Index inItemIndex)
    : DVDEdit(inSequence)
{
    // The three parts travel as one TextFont value, so undo puts back family, style name and style
    // together.
    mStep = EditAttribute<TextFont>({inSequence, inMenuType, inMenuIndex, inItemIndex},
                                    {inFamilyName, inStyleName, inStyle});
}

ChangeDVDMenuItemTextSizeAction::ChangeDVDMenuItemTextSizeAction(const ISequenceRef& inSequence, double inSize,
                                                                 DVDMenuType inMenuType, Index inMenuIndex,
                                                                 Index inItemIndex)
    : DVDEdit(inSequence)
{
    mStep = EditAttribute<TextSize>({inSequence, inMenuType, inMenuIndex, inItemIndex}, inSize);
}

ChangeDVDMenuItemTextUnderlineAction::ChangeDVDMenuItemTextUnderlineAction(const ISequenceRef& inSequence,
                                                                           bool inUnderline, DVDMenuType inMenuType,
                                                                           Index inMenuIndex, Index inItemIndex)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex, inItemIndex);
    // The range is taken now, but the step is built in Commit. Earlier actions of the same
    // transaction have been done by then, so the old underline that EditUnderline reads includes
    // their effect.
    mCreateStep = [=, range = GetTextRange(place)] { return EditUnderline(place, range, inUnderline); };
}

void ChangeDVDMenuItemTextUnderlineAction::Commit(const ITransactionRef& inTransaction) const
{
    inTransaction->AddUndoable(mCreateStep());
}

ChangeDVDMenuItemTextJustificationAction::ChangeDVDMenuItemTextJustificationAction(const ISequenceRef& inSequence,
                                                                                   TextJustification inJustification,
                                                                                   DVDMenuType inMenuType,
                                                                                   Index inMenuIndex, Index inItemIndex)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex, inItemIndex);
    TextJustification old = kTextJustification_Default;
    place.WithText([&](IDVDText& text) { old = text.GetJustification(); });
    mStep = MakeStep(ChangeText(place, [=](IDVDText& text) { text.SetJustification(inJustification); }),
                     ChangeText(place, [=](IDVDText& text) { text.SetJustification(old); }, Selection::kOnTheItem));
}

DVDLayoutTextEditAction::DVDLayoutTextEditAction(const ISequenceRef& inSequence, Index inMenuIndex,
                                                 DVDMenuType inMenuType, Index inItemIndex,
                                                 const UTF16String& inOldText, const UTF16String& inNewText)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex, inItemIndex);
    // As it was before the first Do: a shorter text loses the format of the last characters.
    const auto old = std::make_shared<std::optional<DVDTextRecord>>();
    // The record is saved on the first run that finds one, and a redo does not replace it. It is
    // shared through a pointer because std::function copies its target, and both directions have
    // to see the same one.
    const auto write = [=](IDVDText& text) {
        if (const DVDTextRecordPtr record = text.GetTextRecord(); record && !*old) *old = *record;
        text.SetText(inNewText);
    };
    const auto takeBack = [=](IDVDText& text) {
        text.SetText(inOldText);
        const DVDTextRecordPtr record = text.GetTextRecord();
        // The saved format goes by character position, so it is used only if it was taken from
        // inOldText itself. Say Hello became Hi: SetText brings back five characters, and when the
        // record now differs from the saved one, PushFormat writes the format for all five. An
        // empty *old means that no record was saved, so the text alone is put back.
        if (!record || !*old || (*old)->currentText != inOldText || *record == **old) return;
        place.WhileSelected([&] { PushFormat(**old, inOldText.size(), false, text); });
    };
    mStep = MakeStep([=] { WriteItemText(place, write); }, [=] { WriteItemText(place, takeBack); });
}

DVDMenuItemMoveAction::DVDMenuItemMoveAction(const ISequenceRef& inSequence, Index inMenuIndex, DVDMenuType inMenuType,
                                             Index inItemIndex, ORX::SInt32 inX, ORX::SInt32 inY)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex, inItemIndex);
    // Undo is the opposite distance: a move by 10 and -4 is taken back by -10 and 4.
    mStep = {[=] { MoveItem(place, inX, inY); }, [=] { MoveItem(place, -inX, -inY); }};
}

DistortDVDMenuItemAction::DistortDVDMenuItemAction(const ISequenceRef& inSequence, const DistortParams& inDistortion,
                                                   const IInternalDataRef& inOldState, DVDMenuType inMenuType,
                                                   Index inMenuIndex, Index inItemIndex)
    : DVDEdit(inSequence)
{
    const Place place(inSequence, inMenuType, inMenuIndex, inItemIndex);
    const auto distort = [=] {
        place.WithItem([&](IDVDMenuItem& item) {
            item.GetInternalData()->Distort(inDistortion);
            place.Notify();
        });
    };
    // A distortion is not taken back by calculation but by loading inOldState, which therefore has
    // to be the item's data from before it. Redo then distorts that same state again.
    const auto restore = [=] {
        place.WithItem([&](IDVDMenuItem& item) {
            place.WhileSelected([&] { item.GetInternalData()->RestoreFrom(inOldState); });
            place.Notify();
        });
    };
    mStep = {GoOrReturn(distort, restore), restore}; // to distort it once more would not return to anything
}

} // namespace BE
