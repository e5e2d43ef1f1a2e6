#pragma once
#include "BE/Export.h"
#include "BE/Host/Plugins.h"

namespace BE {

namespace ComponentFactory {

// Give the library the host's makers of the effects that every chain has. Call them before a chain is built or loaded;
// an empty reference takes the maker back.
BE_EXPORT void RegisterIntrinsicVideoFilterFactory(const IIntrinsicVideoFilterFactoryRef& inFactory);
BE_EXPORT void RegisterIntrinsicAudioFilterFactory(const IIntrinsicAudioFilterFactoryRef& inFactory);

} // namespace ComponentFactory

} // namespace BE
