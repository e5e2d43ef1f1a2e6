#include "Window.h"

#include <sstream>
#include <thread>

#include "BE/Clip/IChildClip.h"
#include "BE/Core/INotification.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/ProjectMessages.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/SequenceMessages.h"
#include "Recipes/Expect.h"

using namespace BE;
using namespace Recipes;

namespace {

const std::thread::id kUserInterfaceThread = std::this_thread::get_id();

// A track lists its gaps, too. Where a window shows a part of the film, pass that part.
IClipTrack::ItemList ItemsOf(const IClipTrackRef& inTrack, TrackItemType inType)
{
    IClipTrack::ItemList items;
    inTrack->GetItemsInRange(inType, kelmediatypes::kTime_Zero, ITrackRef(inTrack)->GetEnd(), items);
    std::erase_if(items, [](const ITrackItemRef& item) { return item->GetType() == kTrackItemType_Empty; });
    return items;
}

void DrawItem(std::ostream& ioText, const ITrackItemRef& inItem, const kelcore::UTF16String& inName)
{
    ioText << inItem->GetStart().ToSeconds() << ' ' << ORX::MakeStdString(inName) << ' '
           << inItem->GetEnd().ToSeconds();
}

void DrawTrack(std::ostream& ioText, char inLetter, const IClipTrackRef& inTrack)
{
    ioText << inLetter << " |";
    for (const ITrackItemRef& clip : ItemsOf(inTrack, kTrackItemType_Clip)) {
        DrawItem(ioText << ' ', clip, IClipTrackItemRef(clip)->GetChildClip()->GetName());
        ioText << " |";
    }
    for (const ITrackItemRef& transition : ItemsOf(inTrack, kTrackItemType_Transition)) {
        DrawItem(ioText << " (", transition, ITransitionTrackItemRef(transition)->GetDisplayName());
        ioText << ')';
    }
    ioText << '\n';
}

} // namespace

std::string DrawTimeLine(const ISequenceRef& inSequence)
{
    std::ostringstream text;
    for (const auto& [letter, mediaType] : {std::pair('V', kMediaType_Video), std::pair('A', kMediaType_Audio)})
        for (const IClipTrackRef& track : inSequence->GetTrackGroup(mediaType)->CopyClipTracks())
            DrawTrack(text, letter, track);
    return text.str();
}

void Window::ListenTo(const IProjectRef& inProject)
{
    ORX::StationUtils::AddListener(INotificationRef(inProject)->GetStationName(), this);
}

void Window::ListenTo(const ISequenceRef& inSequence)
{
    ORX::StationUtils::AddListener(INotificationRef(inSequence)->GetStationName(), this);
    Draw(inSequence);
}

void Window::OnMessage(const ORX::Message& inMessage)
{
    Expect(std::this_thread::get_id() == kUserInterfaceThread, "messages on the user-interface thread");

    // The first two also tell the range that has to be drawn anew. A long film needs no more than that.
    if (const auto* changed = ORX::MessageAs<SequenceChangedMessage>(inMessage)) Draw(changed->subject);
    if (const auto* changed = ORX::MessageAs<SequenceInfoChangedMessage>(inMessage)) Draw(changed->subject);
    if (const auto* changed = ORX::MessageAs<SequenceStructureChangedMessage>(inMessage)) Draw(changed->subject);

    if (const auto* dirty = ORX::MessageAs<ProjectDirtyMessage>(inMessage)) {
        showsUnsavedChanges = dirty->subject->IsDirty();
        ++changeCount;
    }
}
