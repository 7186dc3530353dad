// JSON files in the folder that the game may write to.
#pragma once

#include "enginenames.h"

Value readWriteScript(std::string_view fileName); // returns a missing value if there is no such file
bool saveWriteScript(std::string_view fileName, const Value& value);
void removeScriptFile(std::string_view fileName);
