#pragma once

namespace BE {

void RegisterStreamClasses();

} // namespace BE
