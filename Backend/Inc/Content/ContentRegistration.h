#pragma once

namespace BE {

void RegisterContentPoolers();

} // namespace BE
