/*
 * Describes the built-in panners in one table and makes them from its rows. CreatePanProcessor
 * finds a row by its two layouts and adds the parameters, while the functions given to the class
 * factory return a panner without them. The output layout of a row decides which C++ class is
 * made, and the row itself goes to the constructor, so most differences between panners are data.
 */
#include "Component/Audio/PannerKinds.h"

#include "Component/Audio/DirectAudioPanProcessor.h"
#include "Component/DefaultPanProcessor.h"
#include "Core/ClassIDs.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

// kAny is the layout None. In the table it marks the pass-through row, whose layouts are set on
// the object instead.
constexpr MF::AudioChannelType kMono = MF::kAudioChannelType_Mono, kStereo = MF::kAudioChannelType_Stereo,
                               k51 = MF::kAudioChannelType_51, k16 = MF::kAudioChannelType_16,
                               kAny = MF::kAudioChannelType_None;

// Starts in the middle, which DisplayValue::Position shows as "0.00".
constexpr ParamSpec Position(const char* inName) { return {inName, "", 0.5f, true, DisplayValue::Position}; }

// clang-format off
constexpr ParamSpec kPan[] = {Position("$$$/Velmora/Backend/MonoToStereoPanProcessor/Pan=Pan")};
constexpr ParamSpec kBalance[] = {Position("$$$/Velmora/Backend/StereoToStereoPanProcessor/Balance=Balance")};
// The center starts at 1.0, shown as "100.00", and the LFE at a gain of zero, shown as "-oo".
constexpr ParamSpec kMonoSurround[] = {
    Position("$$$/Velmora/Backend/MonoTo51PanProcessor/Left-Right=Left-Right"),
    Position("$$$/Velmora/Backend/MonoTo51PanProcessor/Front-Rear=Front-Rear"),
    {"$$$/Velmora/Backend/MonoTo51PanProcessor/Center=Center",
     "$$$/Velmora/Backend/MonoTo51PanProcessor/Percent=%", 1.0f, false, DisplayValue::Percent},
    {"$$$/Velmora/Backend/MonoTo51PanProcessor/LFE=LFE",
     "$$$/Velmora/Backend/MonoTo51PanProcessor/dB=dB", 0.0f, false, DisplayValue::Decibels}};
// Unlike with a mono input, the center starts at zero here.
constexpr ParamSpec kStereoSurround[] = {
    Position("$$$/Velmora/Backend/StereoTo51PanProcessor/Left-Right=Left-Right"),
    Position("$$$/Velmora/Backend/StereoTo51PanProcessor/Front-Rear=Front-Rear"),
    {"$$$/Velmora/Backend/StereoTo51PanProcessor/Center=Center",
     "$$$/Velmora/Backend/StereoTo51PanProcessor/Percent=%", 0.0f, false, DisplayValue::Percent},
    {"$$$/Velmora/Backend/StereoTo51PanProcessor/LFE=LFE",
     "$$$/Velmora/Backend/StereoTo51PanProcessor/dB=dB", 0.0f, false, DisplayValue::Decibels}};

// The pass-through row has to stay first, since GetPassThroughKind takes it by its index. The
// others may stand in any order, as no two share the same pair of layouts. The spans point into
// the arrays above, which last as long as the program.
constexpr PannerKind kKinds[] = {
    {{kDefaultPanProcessorClassID, "DefaultPanProcessor", 2},
     "kDefaultPanProcessorClassID",           kAny,    kAny,    AR::kPan_Mono,           {}},
    {{kStereoToStereoPanProcessorClassID, "StereoToStereoPanProcessor", 1},
     "kStereoToStereoPanProcessorClassID",    kStereo, kStereo, AR::kPan_StereoToStereo, kBalance},
    {{kMonoToStereoPanProcessorClassID, "MonoToStereoPanProcessor", 1},
     "kMonoToStereoPanProcessorClassID",      kMono,   kStereo, AR::kPan_MonoToStereo,   kPan},
    {{kStereoToMonoPanProcessorClassID, "StereoToMonoPanProcessor", 1},
     "kStereoToMonoPanProcessorClassID",      kStereo, kMono,   AR::kPan_StereoToMono,   {}},
    {{kMonoTo51PanProcessorClassID, "MonoTo51PanProcessor", 1},
     "kMonoTo51PanProcessorClassID",          kMono,   k51,     AR::kPan_MonoTo51,       kMonoSurround},
    {{kStereoTo51PanProcessorClassID, "StereoTo51PanProcessor", 1},
     "kStereoTo51PanProcessorClassID",        kStereo, k51,     AR::kPan_StereoTo51,     kStereoSurround},
    {{k51ToMonoPanProcessorClassID, "S51ToMonoPanProcessor", 1},
     "k51ToMonoPanProcessorClassID",          k51,     kMono,   AR::kPan_51ToMono,       {}},
    {{k51ToStereoPanProcessorClassID, "S51ToStereoPanProcessor", 1},
     "k51ToStereoPanProcessorClassID",        k51,     kStereo, AR::kPan_51ToStereo,     {}},
    {{kMonoTo16ChannelPanProcessorClassID, "MonoTo16ChannelPanProcessor", 1},
     "kMonoTo16ChannelPanProcessorClassID",   kMono,   k16,     AR::kPan_MonoTo16,       {}},
    {{kStereoTo16ChannelPanProcessorClassID, "StereoTo16ChannelPanProcessor", 1},
     "kStereoTo16ChannelPanProcessorClassID", kStereo, k16,     AR::kPan_StereoTo16,     {}},
    {{k51To16ChannelPanProcessorClassID, "S51To16ChannelPanProcessor", 1},
     "k51To16ChannelPanProcessorClassID",     k51,     k16,     AR::kPan_51To16,         {}}};
// clang-format on

// All that it does is in its row.
class MixingPanProcessor final : public AudioPanProcessor {
    ORX_OBJECT(MixingPanProcessor, AudioPanProcessor)
public:
    explicit MixingPanProcessor(const PannerKind& inKind) : AudioPanProcessor(inKind) {}
};

// The class factory wants a function without arguments for each row.
template <std::size_t... kRows>
void RegisterRows(std::index_sequence<kRows...>)
{
    (ORX::ClassFactory::RegisterORXClass(
         kKinds[kRows].stored.id, kKinds[kRows].idName, kKinds[kRows].stored.name.c_str(),
         [](ORX::ORXUnknownRef& outObject) { outObject = CreateBarePanner(kKinds[kRows]); }),
     ...);
}

} // namespace

// Leaves CreateParams to the caller. A row with 16 outputs gets a channel assignment, and one with
// neither that nor kAny becomes a MixingPanProcessor.
ORX::InterfaceRef<AudioPanProcessor> CreateBarePanner(const PannerKind& inKind)
{
    if (inKind.out == kAny) return ORX::NewInstance<DefaultPanProcessor>(inKind);
    if (inKind.out == k16) return ORX::NewInstance<DirectAudioPanProcessor>(inKind);
    return ORX::NewInstance<MixingPanProcessor>(inKind);
}

IAudioPanProcessorRef CreatePanProcessor(MF::AudioChannelType inInput, MF::AudioChannelType inOutput)
{
    // Stereo to stereo is left out, because it has a row of its own with a balance.
    if (inInput == inOutput && (inInput == kMono || inInput == k51)) return DefaultPanProcessor::Create(inInput);
    for (const PannerKind& kind : kKinds) {
        // The last test keeps a request with None on both sides from matching the pass-through
        // row.
        if (kind.in != inInput || kind.out != inOutput || kind.out == kAny) continue;
        const auto panner = CreateBarePanner(kind);
        panner->CreateParams();
        return panner;
    }
    // A pair without a row, such as 16 channels to stereo, gets an empty reference.
    return {};
}

const PannerKind& GetPassThroughKind() { return kKinds[0]; }

AR::PanProcessorType GetPassThroughType(MF::AudioChannelType inType)
{
    // The number of the layout is taken over as that of the panner type, so the two enumerations
    // have to agree for the layouts that pass through.
    return AR::ChannelCountOf(inType) > 0 ? AR::PanProcessorType(inType) : AR::kPan_Mono;
}

// The sequence follows the size of the table, so a new row is registered without a change here.
void RegisterPanProcessorClasses() { RegisterRows(std::make_index_sequence<std::size(kKinds)>()); }

} // namespace BE
