#pragma once
#include <functional>
#include <mutex>

#include "MF/Types.h"

namespace BE {

// The data of a plug-in, as a file or the host gave them, or as it told them last. One that fails to tell them costs
// itself, and never the project that is being saved. Renderers copy effects meanwhile.
class PluginData {
public:
    MF::BinaryData Get() const;
    void Set(MF::BinaryData inData);
    MF::BinaryData Ask(const std::function<void(MF::BinaryData& outData)>& inPlugin);

private:
    mutable std::mutex mLock;
    MF::BinaryData mData;
};

} // namespace BE
