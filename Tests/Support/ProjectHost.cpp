/*
 * Sets up a host for whole projects, loads projects with it and builds films of any size. While a
 * host lives, its factories for intrinsic effects are registered. Loading goes through a support
 * that makes filters itself and passes requests for disc data on to a support for discs. Films are
 * cut from numbered footage in a fixed pattern, so the same numbers give the same cut.
 */
#include "Support/ProjectHost.h"

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Project/ProjectItemFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Sequence/ClipTrack.h"
#include "Support/AudioEffects.h"
#include "Support/FakeDiscHost.h"

#include "Support/TestSequence.h"
#include "Support/TestTransition.h"
#include "Support/VideoEffects.h"

namespace BE::Test {

namespace {

// Its creating methods throw while a HostFailure lives, which makes a load fail in the middle. The
// flag for plug-ins is copied on construction, so changing it on the host affects later loads
// only.
class FullLoadSupport final : public TransitionLoadSupport {
public:
    FullLoadSupport(const IProjectRef& inProject, bool inHasPlugins) : mProject(inProject), mHasPlugins(inHasPlugins) {}

    IVideoFilterRef CreateVideoFilter(const ORX::ImmutableString& inMatchName) override
    {
        HostFailure::Strike();
        // The two intrinsic effects come before the test of mHasPlugins, so a host without
        // plug-ins still makes them.
        if (inMatchName == Key("QX.VRLK Motion")) return GetFilter(IntrinsicEffects::CreateMotion());
        if (inMatchName == Key("QX.VRLK Opacity")) return GetFilter(IntrinsicEffects::CreateOpacity());
        const IVideoFilterRef filter = MakeFilterOfAllTypes();
        // There is one video plug-in. Another match name gets null, as does every one when
        // plug-ins are off.
        return mHasPlugins && filter->GetMatchName() == inMatchName ? filter : nullptr;
    }
    AR::IAudioFilterRef CreateAudioFilter(const ORX::ImmutableString& inMatchName, MF::AudioChannelType,
                                          const kelmediatypes::FrameRate&) override
    {
        HostFailure::Strike();
        if (!mHasPlugins) return {};
        // Takes any match name and gives it to the filter, so with plug-ins no audio effect is
        // missing.
        return ORX::NewInstance<VolumeFilter>(std::string(inMatchName.View()));
    }
    IMasterClipRef FindMasterClipOfClip(const IClipRef&) override { return {}; }
    IProjectRef GetProject() override { return mProject; }
    ORX::ORXUnknownRef GetMenuSupport() override { return {}; }
    IDVDMenuDataRef CreateMenuData(const UTF16String& inDocument) override
    {
        HostFailure::Strike();
        return mDiscs->CreateMenuData(inDocument);
    }
    IInternalDataRef CreateItemData(const UInt32& inType, const UInt32& inInfo) override
    {
        HostFailure::Strike();
        return mDiscs->CreateItemData(inType, inInfo);
    }

private:
    static IVideoFilterRef GetFilter(const IComponentRef& inEffect)
    {
        // Takes the filter out of a newly made component and hands on a clone, so the result is
        // not tied to that component.
        return IVideoFilterComponentRef(inEffect)->GetVideoFilter()->Clone();
    }

    const IProjectRef mProject;
    const bool mHasPlugins;
    // Keeps its default flags, so it makes both menus and items.
    const IProjectLoadSupportRef mDiscs = ORX::NewInstance<DiscLoadSupport>();
};

} // namespace

ProjectHost::ProjectHost()
{
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(ORX::NewInstance<IntrinsicEffects>());
    ComponentFactory::RegisterIntrinsicAudioFilterFactory(ORX::NewInstance<IntrinsicAudioEffects>());
}

ProjectHost::~ProjectHost()
{
    // This runs before the members and the Studio base are destroyed. Null takes the place of the
    // constructor's factories, so they are not used after the host is gone.
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(nullptr);
    ComponentFactory::RegisterIntrinsicAudioFilterFactory(nullptr);
}

ORX::InterfaceRef<TestLoadStatus> ProjectHost::PostLoad(const IProjectRef& inProject) const
{
    // A new support for each call starts with an empty status. The returned reference keeps that
    // status alive after the support is released.
    const auto support = ORX::NewInstance<FullLoadSupport>(inProject, hasPlugins);
    support->sourceFactory = sourceFactory;
    inProject->PostLoad(support, nullptr);
    return support->status;
}

MediaFile ProjectHost::GetFootage(int inIndex)
{
    return {.path = ORX::MakeString("/footage/Take " + std::to_string(inIndex) + ".avi"), .audio = kNone};
}

IProjectRef ProjectHost::MakeFilm(const Film& inFilm)
{
    using namespace kelmediatypes;
    const IProjectRef project = MakeProject();
    std::vector<IMasterClipRef> footage;
    // With any clips to cut, masterClipCount and trackCount must be at least 1, since both serve
    // as divisors below.
    for (int i = 0; i < inFilm.masterClipCount; ++i) {
        footage.push_back(MasterClipFactory::CreateMasterClip({MakeMedia(GetFootage(i))}, kTimeDisplay_25Timecode));
        AddToProject(project, ProjectItemFactory::CreateClipProjectItem(footage.back()));
    }

    // The cutting leaves no undo steps. Only the adding of master clips and of the finished
    // sequence goes through the project's executor.
    const auto execute = ExecuteActionWithoutUndoOrNotification;
    const ISequenceRef sequence = MakeSequence(sourceFactory);
    const ITrackGroupRef tracks = sequence->GetTrackGroup(kMediaType_Video);
    for (int i = 0; i < inFilm.trackCount; ++i)
        execute(tracks->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL)));
    for (int i = 0; i < inFilm.clipCount; ++i) {
        const IChildClipRef cut = footage[i % footage.size()]->CreateVideoChildClip(0);
        // In and out points lie a second apart and repeat after seven clips: clip 3 uses seconds 4
        // to 5 of its footage, clip 7 again 1 to 2.
        execute(cut->GetClip()->CreateSetInPointAction(TickTime(1.0 + i % 7)));
        execute(cut->GetClip()->CreateSetOutPointAction(TickTime(2.0 + i % 7)));
        const ORX::UInt64 track = i % inFilm.trackCount;
        const ClipTrackItemRef item(TrackItemFactory::CreateClipTrackItem(cut, kFrameRate_VideoPAL, {}, track));
        // The whole-number division comes before the conversion, so clips start together on all
        // tracks and follow each other without gaps. With two tracks, clips 2 and 3 are both
        // shifted by 1 second, onto tracks 0 and 1.
        item->Shift(TickTime(double(i / inFilm.trackCount)));
        if (inFilm.hasStockEffects) AddStockEffects(IClipTrackItemRef(item));
        execute(ClipTrack::CreateAddItemAction(tracks->GetClipTrack(track), item));
    }
    // Comes last, so the project receives the sequence with its clips already in place.
    AddSequenceToProject(project, sequence, sourceFactory);
    return project;
}

} // namespace BE::Test
