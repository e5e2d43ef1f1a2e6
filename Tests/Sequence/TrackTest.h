/*
 * Gives the sequence tests a document with one video track to edit, and turns times and track
 * contents into short strings that are easy to compare. Clips are cut from master clips kept by
 * letter, go onto the current track through document actions, and are drawn as text afterwards.
 * Expect takes an edit through undo and redo against such drawings, while other helpers listen to
 * messages or alter and reload saved trees. Put and Join work on mTrack, so a test that wants
 * another track assigns it there first.
 */
#pragma once
#include <gmock/gmock.h>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "Clip/IClipPrivate.h"
#include "Core/CompoundAction.h"
#include "Core/PostProcessContext.h"
#include "Sequence/Sequence.h"
#include "Sequence/VideoClipTrack.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Sequence/VideoTrackGroup.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/Projects.h"
#include "Support/TestMedia.h"
#include "Support/TestTransition.h"

namespace BE::Test {

using kelmediatypes::kFrameRate_VideoPAL;
using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using ContractViolation = kelcore::config::Error;

inline TickTime At(double inSeconds) { return TickTime(inSeconds); }

// The two limits are spelled out, and other times are printed in seconds: At(8.5) becomes "8.5",
// At(4) becomes "4" and kTime_Max becomes "max".
inline std::string Text(const TickTime& inTime)
{
    if (inTime == kTime_Max || inTime == kTime_Min) return inTime == kTime_Max ? "max" : "min";
    std::ostringstream text;
    text << inTime.ToSeconds();
    return text.str();
}
inline std::string Text(const TickTime& inStart, const TickTime& inEnd) { return Text(inStart) + ".." + Text(inEnd); }

// Calls a function with every value of a document, to spoil it.
template <class Visit>
void ForEachValue(const CompositeValue& inRecord, const Visit& inVisit)
{
    for (const auto& children : {inRecord.GetKeyedValues(), inRecord.GetIndexedValues()})
        for (const CompositeValue::Child& child : children) {
            // The tree hands its children out as const. The cast lets the visitor overwrite a
            // value in place.
            inVisit(const_cast<CompositeValue::Child&>(child));
            // The value is examined after the visit, so a record that the visitor has just
            // replaced by something else is not entered.
            if (const auto* record = std::get_if<const CompositeValue*>(&child.value)) ForEachValue(**record, inVisit);
        }
}

// A sequence with one video track in a document. Times are seconds; every letter is a media of a hundred of them.
struct TrackTest : MediaHost, DocumentTest {
    static constexpr ORX::ParamRect kFrameRect{0, 0, 1920, 1080};
    static constexpr kelmediatypes::FieldType kFieldType{2};

    // The track comes last because it is appended by an action, which needs the group and the
    // document to be set up.
    TrackTest()
    {
        mSequence->AddTrackGroup(mGroup);
        mDocument->Add(mSequence);
        mGroup->SetInUse(true);
        mTrack = AppendTrack();
    }

    void Do(const IActionRef& inAction) { mDocument->ExecuteAction(inAction); }
    template <ActionStruct Action> void Do(const Action& inAction) { Do(CreateAction(inAction)); }

    // Returns the new track but leaves mTrack as it was, so Put and Join go on using the earlier
    // one until a test reassigns it.
    VideoClipTrackRef AppendTrack()
    {
        const IClipTrackRef track = TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL);
        Do(mGroup->CreateAppendClipTrackAction(track));
        return VideoClipTrackRef(track);
    }

    // Another one, with a video track, in no document.
    static SequenceRef NewSequence()
    {
        const SequenceRef sequence = Sequence::Create(u"Nested", false);
        const auto group = VideoTrackGroup::Create(kFrameRate_VideoPAL, kFrameRect, {1, 1}, kFieldType);
        // Appended directly and not by an action, since there is no document here to execute one.
        group->AppendClipTrack(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL));
        sequence->AddTrackGroup(group);
        return sequence;
    }

    IMasterClipRef MasterClipOf(char inLetter)
    {
        // The reference points into the map, so the assignment at the end stores the new master
        // clip. Later clips of the same letter then share it.
        IMasterClipRef& master = mMasterClips[inLetter];
        if (master) return master;
        const auto media = MakeMedia({.path = {u'/', char16_t(inLetter)}, .duration = At(100), .audio = kNone});
        return master = MasterClipFactory::CreateMasterClip({media}, {});
    }

    // On no track yet.
    static VideoClipTrackItemRef Clip(const IMasterClipRef& inMaster, double inStart, double inEnd, double inPoint = 0)
    {
        const IChildClipRef child = inMaster->CreateVideoChildClip(0);
        IClipPrivateRef(child->GetClip())->SetNativeInPoint(At(inPoint));
        // The out point follows from the length on the track. A clip at 10..14 with in point 2
        // ends at 2 + 14 - 10 = 6 seconds of its media.
        IClipPrivateRef(child->GetClip())->SetNativeOutPointQuietly(At(inPoint + inEnd - inStart));
        return VideoClipTrackItem::Create(child, At(inStart), At(inEnd), 0);
    }
    VideoClipTrackItemRef Clip(char inLetter, double inStart, double inEnd, double inPoint = 0)
    {
        return Clip(MasterClipOf(inLetter), inStart, inEnd, inPoint);
    }

    // Takes a letter or a master clip, whichever overload of Clip fits. The item is added by an
    // executed action, so an undo takes it off again.
    template <class Source> VideoClipTrackItemRef Put(Source inSource, double inStart, double inEnd, double inPoint = 0)
    {
        const VideoClipTrackItemRef item = Clip(inSource, inStart, inEnd, inPoint);
        item->SetTrackIndex(mTrack->GetIndex());
        Do(ClipTrack::CreateAddItemAction(mTrack, item));
        return item;
    }

    // A transition between two clips of the track, or a fade of one.
    TransitionTrackItemRef Join(const ClipTrackItemRef& inOutgoing, const ClipTrackItemRef& inIncoming, double inStart,
                                double inEnd)
    {
        const TransitionTrackItemRef item(
            TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>(), At(1), 0));
        item->Initialize(At(inStart), At(inEnd), kMediaType_Video, mTrack->GetIndex());
        // The alignment is the distance from the start of the transition to the cut. Clips that
        // meet at 4 with a transition at 3..5 give 1. With no outgoing clip the start of the
        // incoming one serves as the cut, so at least one of the two must be given.
        item->SetAlignment((inOutgoing ? inOutgoing->GetEnd() : inIncoming->GetStart()) - At(inStart));
        item->SetHasOutgoingClip(bool(inOutgoing));
        item->SetHasIncomingClip(bool(inIncoming));
        // Adding the transition and linking it to its clips is one action, so a single undo takes
        // back the whole of it.
        const ICompoundActionRef edit = CreateCompoundAction();
        edit->AddAction(ClipTrack::CreateAddItemAction(mTrack, item));
        if (inOutgoing) edit->AddAction(ClipTrackItem::CreateSetTailTransitionAction(inOutgoing, item));
        if (inIncoming) edit->AddAction(ClipTrackItem::CreateSetHeadTransitionAction(inIncoming, item));
        Do(IActionRef(edit));
        return item;
    }

    static std::string Draw(const ClipTrackRef& inTrack);
    std::string Draw() const { return Draw(mTrack); }

    std::vector<ITrackItemRef> Items() const
    {
        std::vector<ITrackItemRef> items;
        mGroup->CollectItems(items);
        return items;
    }

    // The edit gives the picture, and its undo the very items that were there. It is left undone.
    template <class Action> void Expect(const Action& inAction, const std::string& inPicture)
    {
        const std::string before = Draw();
        const std::vector<ITrackItemRef> items = Items();
        Do(inAction);
        // The first round checks the edit itself, the second its redo. Each ends with an undo, so
        // a test may call Redo afterwards to go on from the edited state.
        for (int round = 0; round < 2; ++round) {
            if (round > 0) mDocument->Redo();
            EXPECT_EQ(Draw(), inPicture);
            mDocument->Undo();
            EXPECT_EQ(Draw(), before);
            EXPECT_TRUE(Items() == items);
        }
    }

    // Notes the ranges of the messages of one type that a node sends from now on.
    template <class Message> std::shared_ptr<std::vector<std::string>> Overhear(const INodePrivateRef& inNode)
    {
        const auto heard = std::make_shared<std::vector<std::string>>();
        const auto parent = ORX::NewInstance<TestNode>();
        parent->onChildMessage = [heard](const ORX::Message& inMessage) {
            const auto* message = ORX::MessageAs<Message>(inMessage);
            // A message that has a start is noted as a range such as "0..max". Others add an empty
            // string, so just their number can be checked.
            if constexpr (requires { message->start; }) {
                if (message) heard->push_back(Text(message->start, message->end));
            } else if (message) {
                heard->emplace_back();
            }
        };
        parent->Add(inNode);
        mDocument->Add(parent);
        return heard;
    }

    // As both readers bring it back.
    template <class T> static std::vector<ORX::InterfaceRef<T>> ReadBothWays(const ValueTree& inTree)
    {
        // Read gives the first element and the stream loader the second, which lets a test pick a
        // reader by index.
        return {ORX::InterfaceRef<T>(Read(inTree)), ORX::InterfaceRef<T>(StreamLoader().Read(inTree))};
    }

    template <class T> void FinishLoad(const ORX::InterfaceRef<T>& inObject)
    {
        // PostLoad runs before PostProcess, and both share one context.
        PostProcessContext context(nullptr, mProject);
        inObject->PostLoad(mLoadSupport, context);
        inObject->PostProcess(context);
    }

    const VideoTrackGroupRef mGroup =
        VideoTrackGroup::Create(kFrameRate_VideoPAL, kFrameRect, kelmediatypes::kPixelAspectRatio_Square, kFieldType);
    const SequenceRef mSequence = Sequence::Create(u"Scene", false);
    VideoClipTrackRef mTrack; // the one that the helpers work on
    std::map<char, IMasterClipRef> mMasterClips;
    // Not const, because a test may put its own support here before it loads something.
    ORX::InterfaceRef<HostLoadSupport> mLoadSupport = ORX::NewInstance<TransitionLoadSupport>();
    const IProjectRef mProject = MakeProject(u"Holidays");
};

} // namespace BE::Test
