// The names of all panels, for tests that open every panel.
#pragma once

#include <string>
#include <vector>

namespace screens {

std::vector<std::string> panelNames();

} // namespace screens
