// Who wants to see all panels, asks here for their names.
#pragma once

#include <string>
#include <vector>

namespace screens {

std::vector<std::string> panelNames();

} // namespace screens
