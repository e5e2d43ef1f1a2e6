/*
 * Keeps the set of selected keyframes of one param, identified by their times, and makes undoable
 * actions that keep the set in step when keyframes are deleted or moved. Select and IsSelected ask
 * the param for the keyframe near a time, whereas the actions also change the set directly through
 * GetTimes. The actions touch the selection alone, not the keyframes.
 */
#include "BE/Component/IKeyframeSelection.h"

#include <set>

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;

class KeyframeSelection final : public IKeyframeSelection {
    ORX_OBJECT(KeyframeSelection, IKeyframeSelection)
public:
    explicit KeyframeSelection(const IComponentParamRef& inParam) : mParam(inParam) {}
    // A copy shares the param but has its own set, so a clone can change without affecting its
    // source.
    KeyframeSelection(const KeyframeSelection& inSource) : mParam(inSource.mParam), mTimes(inSource.mTimes) {}

    void Select(const Time& inTime) override
    {
        // Stores the time of the keyframe that was found and not inTime, so that later lookups
        // match exactly. Without a keyframe that near, nothing is selected.
        if (Time keyframe; mParam->FindNearestKeyframe(inTime, Time(0.0001), keyframe)) mTimes.insert(keyframe);
    }
    void SelectAll() override
    {
        std::vector<Time> times;
        mParam->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
        mTimes = {times.begin(), times.end()};
    }
    // Compares exactly, so it needs the time as GetItems gives it.
    void Deselect(const Time& inTime) override { mTimes.erase(inTime); }
    void Clear() override { mTimes.clear(); }
    bool IsSelected(const Time& inTime) const override
    {
        Time keyframe;
        // The param must still have a keyframe there, so a time left in the set after its keyframe
        // is gone does not count as selected.
        return mParam->FindNearestKeyframe(inTime, kMinKeyframeDistance, keyframe) && mTimes.contains(keyframe);
    }
    bool IsEmpty() const override { return mTimes.empty(); }
    IKeyframeSelectionRef Clone() const override { return ORX::NewInstance<KeyframeSelection>(*this); }
    void GetItems(std::vector<Item>& outItems) const override
    {
        outItems.clear();
        for (const Time& time : mTimes) outItems.emplace_back(time, Time());
    }
    IComponentParamRef GetParam() const override { return mParam; }

    IActionRef CreateDeleteAllAction() override;
    IActionRef CreateSetItemTimeAction(const Time& inOldTime, const Time& inNewTime) override;
    ORX::ORXUnknownRef GetSelf() override { return this; }

    std::set<Time>& GetTimes() { return mTimes; }

private:
    const IComponentParamRef mParam;
    std::set<Time> mTimes;
};
using KeyframeSelectionRef = ORX::InterfaceRef<KeyframeSelection>;

struct DeleteAllAction {
    KeyframeSelectionRef mSelection;
    std::set<Time> mTimes = {};

    void Do()
    {
        mTimes = mSelection->GetTimes();
        mSelection->Clear();
    }
    void Undo()
    {
        // Select looks each keyframe up in the param, so the keyframes must be back before this
        // runs. What was selected in the meantime stays selected.
        for (const Time& time : mTimes) mSelection->Select(time);
    }
};

// The user may select other keyframes between do and undo.
struct SetItemTimeAction {
    KeyframeSelectionRef mSelection;
    Time mOldTime, mNewTime;
    bool mIsMoved = false, mIsMerged = false; // merged: the new time was selected as well

    void Do()
    {
        std::set<Time>& times = mSelection->GetTimes();
        mIsMoved = times.erase(mOldTime) > 0;
        // With 1 and 2 selected, moving 1 to 2 leaves just 2 and sets mIsMerged. Undo then keeps 2
        // and adds 1 again; without the flag it would drop 2.
        mIsMerged = mIsMoved && !times.insert(mNewTime).second;
    }
    void Undo()
    {
        std::set<Time>& times = mSelection->GetTimes();
        // If the moved keyframe was not selected, or no longer is, there is nothing to carry back.
        if (!mIsMoved || !times.contains(mNewTime)) return;
        if (!mIsMerged) times.erase(mNewTime);
        times.insert(mOldTime);
    }
};

IActionRef KeyframeSelection::CreateDeleteAllAction() { return CreateAction(DeleteAllAction{this}); }
IActionRef KeyframeSelection::CreateSetItemTimeAction(const Time& inOldTime, const Time& inNewTime)
{
    return CreateAction(SetItemTimeAction{this, inOldTime, inNewTime});
}

} // namespace

IKeyframeSelectionRef KeyframeSelectionFactory::CreateSelection(const IComponentParamRef& inParam)
{
    return ORX::NewInstance<KeyframeSelection>(inParam);
}

} // namespace BE
