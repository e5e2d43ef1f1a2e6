#pragma once
#include <gmock/gmock.h>

#include "Core/CompoundAction.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/LinkActions.h"
#include "Support/TestMedia.h"
#include "Support/Timeline.h"

namespace BE::Test {

using kelmediatypes::TickTime;

// A test on a scene. What it has done is undone and redone at its end.
struct SceneTest : MediaHost, testing::Test {
    // A failure of the scene is no exception that the test program knows, so the body is run from here.
    void Run(const std::function<void()>& inBody)
    {
        try {
            inBody();
            stage.Replay();
        } catch (const ORX::TestFailure& failure) {
            ADD_FAILURE_AT(failure.file.c_str(), failure.line) << failure.condition;
        }
    }

    void Pairs(int inTrackCount, int inClipCount, double inDuration = 1)
    {
        sequence = LayPairs(s, inTrackCount, inClipCount, inDuration);
    }

    ITrackItemRef Item(std::string_view inName) const { return stage.FindItem(inName); }
    TrackItemGroupRef Items(std::string_view inNames) const
    {
        const auto group = ORX::NewInstance<TrackItemGroup>();
        group->AddItems(stage.FindItems(inNames));
        return group;
    }
    std::string Text(const ORX::ORXUnknownRef& inGroup)
    {
        return ToText(stage.GetPainter().Print(ITrackItemGroupRef(inGroup)));
    }

    template <ActionStruct Action> Edit Do(const Action& inAction) { return Do(CreateAction(inAction)); }
    Edit Do(const IActionRef& inAction)
    {
        return stage.Perform("Do", [&] { return inAction; });
    }
    Scene& LinkItems(std::string_view inNames) { return Do(sequence->CreateLinkItemsAction(Items(inNames))).Gives(""); }
    Scene& GroupItems(std::string_view inNames)
    {
        return Do(sequence->CreateGroupItemsAction(Items(inNames))).Gives("");
    }
    Scene& Ungroup(std::string_view inNames)
    {
        return Do(SequenceUngroupItemsAction{sequence, Items(inNames)}).Gives("");
    }
    Scene& Unlink(std::string_view inName)
    {
        return Do(SequenceUnlinkItemsAction{sequence, sequence->FindLink(Item(inName))}).Gives("");
    }

    // Takes items off their tracks and cleans up, as the edits do.
    Edit TakeOff(std::string_view inNames)
    {
        const ICompoundActionRef action = CreateCompoundAction();
        for (const ITrackItemRef& item : stage.FindItems(inNames))
            action->AddAction(ClipTrack::CreateRemoveItemAction(sequence->GetTrackOf(TrackItemInfo(item)), item));
        action->AddAction(sequence->CreateRemoveUnattachedAction());
        action->AddAction(sequence->CreateRemoveUnattachedItemsAction(true, false));
        return Do(IActionRef(action));
    }

    Scene s;
    Stage& stage = s.GetStage();
    SequenceRef sequence;
};

} // namespace BE::Test
