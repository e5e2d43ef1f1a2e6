#pragma once
#include <optional>

#include "ORX/Messaging.h"

namespace BE {

// Documents belong to the user-interface thread, and one that is being opened to the thread that opens it. Hooks run
// and nodes end there alone. Any other thread is a guest.
bool IsDocumentThread() noexcept;

// Makes the calling thread, for as long as it lives, the owner of the document that it opens. On another thread than
// that of the user interface, what belongs to the document has to wait with its listening.
class DocumentOpening {
public:
    explicit DocumentOpening(ORX::LateListeners& ioListeners);
    ~DocumentOpening();
    DocumentOpening(const DocumentOpening&) = delete;
    DocumentOpening& operator=(const DocumentOpening&) = delete;

private:
    std::optional<ORX::LateListeners::Scope> mLateListeners;
};

} // namespace BE
