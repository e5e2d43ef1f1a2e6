#pragma once
#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Export.h"
#include "BE/Host/Plugins.h"

namespace BE {

// A parameter of an effect whose plug-in is missing.
struct OfflineComponentParam {
    ORX::UInt32 type; // MF::ParamType
};

namespace ComponentFactory {

// An effect with the parameters that the plug-in defines.
BE_EXPORT IComponentRef CreateVideoFilterComponent(const IVideoFilterRef& inVideoFilter);

// An effect that waits for its plug-in. Its parameters have neither names nor values.
BE_EXPORT IComponentRef CreateOfflineVideoFilterComponent(const ORX::ImmutableString& inMatchName,
                                                          ORX::SInt32 inVideoFilterType,
                                                          const std::vector<OfflineComponentParam>& inParams);

// An effect with a "Bypass" parameter, then those of the plug-in, which has to answer IAudioProcessor too. An index
// from 0 to 4 is that of a slot in a track's chain.
BE_EXPORT IComponentRef CreateAudioFilterComponent(const AR::IAudioFilterRef& inAudioFilter,
                                                   MF::AudioChannelType inChannelType,
                                                   const kelmediatypes::FrameRate& inFrameRate,
                                                   ORX::SInt32 inFilterIndex = kNoFilterIndex);

// An effect that waits for its plug-in. A parameter that is no bool becomes a float.
BE_EXPORT IComponentRef CreateOfflineAudioFilterComponent(const ORX::ImmutableString& inMatchName,
                                                          MF::AudioChannelType inChannelType,
                                                          const kelmediatypes::FrameRate& inFrameRate,
                                                          const std::vector<OfflineComponentParam>& inParams);

// Give the library the host's makers of the effects that every chain has. Call them before a chain is built or loaded;
// an empty reference takes the maker back.
BE_EXPORT void RegisterIntrinsicVideoFilterFactory(const IIntrinsicVideoFilterFactoryRef& inFactory);
BE_EXPORT void RegisterIntrinsicAudioFilterFactory(const IIntrinsicAudioFilterFactoryRef& inFactory);

} // namespace ComponentFactory

} // namespace BE
