/*
 * Offers console commands for trying the engine by hand: they turn frame numbers into timecodes
 * and back, or build a sequence with 16 output channels. RegisterCommands walks kEntries and gives
 * the registry a name, a help text and a creator function for each row. The conversions are
 * templates over a TimecodeForm, so one class for each direction serves drop-frame, non-drop-frame
 * and PAL counting.
 */
#include "Backend/Commands.h"

#include "BE/Core/IExecutor.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Core/StringTokenizer.h"
#include "ORX/Timecode.h"
#include "ORX/Types.h"
#include "kelcore/Console.h"

namespace BE {

namespace Commands {

using kelcore::EndLine;
using kelcore::UTF16OutputStream;
using kelcore::UTF16String;
using kelmediatypes::TickTime;

// The rate turns a frame number into a time and the display spells that time, so the two must
// belong together. Frame 1800 is 1 minute and 2 frames in drop-frame counting but 1 minute and 0
// frames in non-drop, though both have the same rate.
struct TimecodeForm {
    kelmediatypes::FrameRate rate;
    kelmediatypes::TimeDisplay display;
};
constexpr TimecodeForm kDropFrame{kelmediatypes::kFrameRate_VideoNTSC, kelmediatypes::kTimeDisplay_2997DropTimecode};
constexpr TimecodeForm kNonDropFrame{kelmediatypes::kFrameRate_VideoNTSC,
                                     kelmediatypes::kTimeDisplay_2997NonDropTimecode};
constexpr TimecodeForm kPAL{kelmediatypes::kFrameRate_VideoPAL, kelmediatypes::kTimeDisplay_25Timecode};

// "3,5" gives the timecodes of the frames 3, 4 and 5.
template <const TimecodeForm& Form>
class TimecodesOfFrames final : public kelcore::console::Command {
    using Command::Command;

    void Execute(const UTF16String& inArguments, UTF16OutputStream& inOutput) override
    {
        if (inArguments.empty()) {
            inOutput << "Please enter a frame or range of frames." << EndLine;
            return;
        }
        StringTokenizer tokens(inArguments, u",", true);
        const ORX::UInt64 first = ReadFrame(tokens.GetNextToken());
        // A last frame below the first is raised to it, so "5,3" prints frame 5 alone.
        const ORX::UInt64 last = std::max(first, ReadFrame(tokens.GetNextToken()));
        // Frames are read in 32 bits but counted in 64. With 4294967295 as the last one, a 32-bit
        // counter would wrap to 0 and the loop would never end.
        for (ORX::UInt64 frame = first; frame <= last; ++frame) {
            const ORX::Timecode timecode(TickTime(ORX::SInt64(frame), Form.rate), Form.rate, Form.display);
            inOutput << frame << ":  " << timecode.GetString() << EndLine;
        }
    }

    static ORX::UInt64 ReadFrame(std::u16string_view inText)
    {
        // The 0 stands if ReadNumber stores nothing; as the last frame it then gives way to the
        // first.
        ORX::UInt32 frame = 0;
        kelcore::utility::ReadNumber(inText, frame);
        return frame;
    }
};

template <const TimecodeForm& Form>
class FrameOfTimecode final : public kelcore::console::Command {
    using Command::Command;

    void Execute(const UTF16String& inArguments, UTF16OutputStream& inOutput) override
    {
        // Goes the other way through the same Form: in PAL, 00:00:02:05 is frame 2 * 25 + 5 = 55.
        const TickTime time = ORX::Timecode::StringToTime(inArguments, Form.rate, Form.display, false);
        inOutput << inArguments << ": " << time.ToFrame32(Form.rate) << EndLine;
    }
};

// Shows that every layout of track can be routed to 16 channels. Nothing is left of it afterwards.
class Create16ChannelSequence final : public kelcore::console::Command {
    using Command::Command;

    void Execute(const UTF16String&, UTF16OutputStream&) override
    {
        constexpr kelmediatypes::FieldType kFieldType{2};
        constexpr auto kAudioRate = kelmediatypes::kFrameRate_Audio48000;
        constexpr MF::AudioChannelType kLayouts[] = {MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo,
                                                     MF::kAudioChannelType_51};
        const ISequenceRef sequence =
            SequenceFactory::CreateSequence(u"16 channel sequence", kelmediatypes::kFrameRate_VideoNTSC,
                                            {0, 0, 720, 480}, kelmediatypes::kPixelAspectRatio_DVNTSC, kFieldType,
                                            kAudioRate, MF::kAudioChannelType_16, nullptr, nullptr, false);
        // The sequence itself is asked for its executor. Each append is carried out before the
        // next action is made, so every track joins a sequence that already has the earlier ones.
        const auto execute = [&](const IActionRef& action) {
            IExecutorRef(sequence)->ExecuteActionWithoutUndo(action, false, false);
        };

        const ISequenceEditorRef editor(sequence);
        for (const MF::AudioChannelType layout : kLayouts)
            execute(
                editor->CreateAppendClipTrackAction(TrackFactory::CreateAudioClipTrack(layout, kAudioRate, nullptr)));
        // Submix tracks are appended through the audio group, clip tracks through the editor. Each
        // of the three layouts is tried as both kinds, which makes six appends.
        const IAudioTrackGroupRef group(sequence->GetTrackGroup(kMediaType_Audio));
        for (const MF::AudioChannelType layout : kLayouts)
            execute(
                group->CreateAppendSubMixTrackAction(TrackFactory::CreateAudioMixTrack(layout, kAudioRate, nullptr)));
    }
};

struct Entry {
    const char16_t* name;
    const char16_t* usage;
    kelcore::console::CommandCreator create;
};

// A constructor has no address that the table could hold, so each command class gets a plain
// function with the signature of a CommandCreator. T needs a constructor that takes the name and
// the help text, which the commands inherit from Command.
template <class T>
kelcore::console::Command* Create(const UTF16String& inName, const UTF16String& inHelp)
{
    return new T(inName, inHelp);
}

// A new command needs only a row here, since RegisterCommands takes whatever the table holds.
constexpr Entry kEntries[] = {
    {u"BE.DropFrameTimeCode", u"from[,to] - Generate drop frame timecode for frames # from - to.",
     Create<TimecodesOfFrames<kDropFrame>>},
    {u"BE.NonDropFrameTimeCode", u"from[,to] - Generate non-drop frame timecode for frames # from - to.",
     Create<TimecodesOfFrames<kNonDropFrame>>},
    {u"BE.FrameTimeCodePAL", u"from[,to] - Generate PAL timecode for frames # from - to.",
     Create<TimecodesOfFrames<kPAL>>},
    {u"BE.DropFrameTimeCodeFrames", u"xx:xx:xx:xx - Display number of frames for timecode ",
     Create<FrameOfTimecode<kDropFrame>>},
    {u"BE.NonDropFrameTimeCodeFrames", u"xx:xx:xx:xx - Display number of frames for timecode ",
     Create<FrameOfTimecode<kNonDropFrame>>},
    {u"BE.PALTimeCodeFrames", u"xx:xx:xx:xx - Display number of frames for PAL timecode ",
     Create<FrameOfTimecode<kPAL>>},
    {u"BE.Create16ChannelSequence", u"- Creates a sequence with a 16 channel output.", Create<Create16ChannelSequence>},
};

} // namespace Commands

// Initialize.cpp lists this ahead of the step that fetches the backend, so nothing here may count
// on the backend being held. The help text starts with the name itself, as in "BE.FrameTimeCodePAL
// from[,to] - ...", so the usage strings leave it out.
void RegisterCommands()
{
    for (const auto& [name, usage, create] : Commands::kEntries)
        kelcore::console::CommandRegistry::RegisterCommand(name, kelcore::UTF16String(name) + u" " + usage, create);
}

} // namespace BE
