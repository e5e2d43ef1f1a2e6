#pragma once
#include <mutex>

#include "MF/Types.h"

namespace BE {

// The data of a plug-in, as a file or the host gave them, or as it told them last. One that fails to tell them costs
// itself, and never the project that is being saved. Renderers copy effects meanwhile.
class PluginData {
public:
    MF::BinaryData Get() const;
    void Set(MF::BinaryData inData);

    // Both for IVideoFilter and AR::IAudioFilter. An older version of a plug-in may have no data of its own: those of
    // the newer one then stay, while one that has told some may have none later.
    template <class Plugin> void HandTo(Plugin& inPlugin);
    template <class Plugin> MF::BinaryData Ask(Plugin& inPlugin);

private:
    mutable std::mutex mLock;
    MF::BinaryData mData;
    bool mIsTold = false; // by the plug-in
};

} // namespace BE
