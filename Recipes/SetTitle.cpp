#include "SetTitle.h"

#include "BE/Core/IProperties.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kTitle{"App.Title"};

} // namespace

// The sequence does not tell of the values of a clip. So this does, or old rendered pictures would play on.
void SetTitle::Commit(ITransaction& transaction) const
{
    const auto tell = [shot = IClipTrackItemRef(mShot)] { shot->NotifyComponentsChanged(shot); };
    transaction.AddUndoable([] {}, tell);
    transaction.AddAction(IPropertyActionsRef(mShot)->CreateSetPropertyAction(kTitle, SerializeableValue(mText)));
    transaction.AddUndoable(tell, [] {});
}

UTF16String GetTitle(const ITrackItemRef& inShot)
{
    SerializeableValue<UTF16String> text;
    IPropertiesRef(inShot)->GetValue(kTitle, text);
    return text.GetValue();
}
