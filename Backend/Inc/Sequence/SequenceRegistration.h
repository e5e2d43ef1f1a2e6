#pragma once

namespace BE {

void RegisterSequencePoolers();

} // namespace BE
