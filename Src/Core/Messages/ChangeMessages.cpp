#include "BE/Core/ChangeMessages.h"

#include "Core/NotificationImpl.h"

namespace BE {

void SendFrom(const ORX::ORXUnknownRef& inNode, const ORX::Message& inMessage)
{
    NotificationImplRef(inNode)->SendMessage(inMessage);
}

} // namespace BE
