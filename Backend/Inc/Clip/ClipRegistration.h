#pragma once

namespace BE {

void RegisterClipPoolers();

} // namespace BE
