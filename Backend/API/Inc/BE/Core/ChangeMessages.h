#pragma once
#include <vector>

#include "BE/Export.h"
#include "ORX/Messaging.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// "This changed": one field, usually a reference to the object. A message takes the constructor of its shape as
// Base::Base.
template <class Self, class Subject>
struct ChangeMessage : ORX::MessageImpl<Self> {
    using Base = ChangeMessage;
    explicit ChangeMessage(Subject inSubject) : subject(std::move(inSubject)) {}
    Subject subject;
};

// "This changed between start and end."
template <class Self, class Subject>
struct RangeChangeMessage : ChangeMessage<Self, Subject> {
    using Base = RangeChangeMessage;
    RangeChangeMessage(Subject inSubject, kelmediatypes::TickTime inStart, kelmediatypes::TickTime inEnd)
        : ChangeMessage<Self, Subject>(std::move(inSubject)), start(inStart), end(inEnd)
    {}
    kelmediatypes::TickTime start, end;
};

// What several messages of the type Singular become in a transaction.
template <class Self, class Singular>
struct PluralChangeMessage : ORX::MessageImpl<Self> {
    using Base = PluralChangeMessage;
    explicit PluralChangeMessage(const Singular& inFirst) : subjects{inFirst.subject} {}
    std::vector<decltype(Singular::subject)> subjects;
};

// Sends the message from a node that the caller knows by some other interface.
BE_EXPORT void SendFrom(const ORX::ORXUnknownRef& inNode, const ORX::Message& inMessage);

} // namespace BE
