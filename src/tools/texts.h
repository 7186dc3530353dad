// Splits and checks texts.
#pragma once

#include "enginenames.h"

std::vector<std::string> split(std::string_view text, std::string_view separator); // ignores separators at both ends
Value formatURL(std::string_view text); // reads "a=1&b=x%20y" into a record
std::size_t getUtf8Len(std::string_view text);
std::vector<std::string> utf8ToUchar(std::string_view text); // splits it into its characters
// Returns whether the text has characters other than letters, digits and Chinese characters.
bool checkSpecialChar(std::string_view text);
std::string printTable(const Value& value); // returns the value as JSON with line breaks
