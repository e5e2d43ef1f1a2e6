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
    // An older version of a plug-in may have none of its own. Those of the newer one then stay, so ask it once when it
    // has been given them: one that tells some may have none later.
    MF::BinaryData Ask(const std::function<void(MF::BinaryData& outData)>& inPlugin);

private:
    mutable std::mutex mLock;
    MF::BinaryData mData;
    bool mIsTold = false; // by the plug-in
};

} // namespace BE
