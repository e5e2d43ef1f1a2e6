#pragma once
#include "BE/Component/ComponentFactory.h"

namespace BE {

namespace ComponentFactory {

// Empty until the host registers one.
IIntrinsicVideoFilterFactoryRef GetIntrinsicVideoFilterFactory();
IIntrinsicAudioFilterFactoryRef GetIntrinsicAudioFilterFactory();

} // namespace ComponentFactory

} // namespace BE
