#pragma once
#include "BE/Component/IComponent.h"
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

// Give the library the host's makers of the effects that every chain has. Call them before a chain is built or loaded;
// an empty reference takes the maker back.
BE_EXPORT void RegisterIntrinsicVideoFilterFactory(const IIntrinsicVideoFilterFactoryRef& inFactory);
BE_EXPORT void RegisterIntrinsicAudioFilterFactory(const IIntrinsicAudioFilterFactoryRef& inFactory);

} // namespace ComponentFactory

} // namespace BE
