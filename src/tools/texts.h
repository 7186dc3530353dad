// Texts taken apart.
#pragma once

#include "house.h"

std::vector<std::string> split(std::string_view text, std::string_view separator); // a leading and a closing one give nothing
Value formatURL(std::string_view text);                                           // "a=1&b=x%20y" as a record
std::size_t getUtf8Len(std::string_view text);
std::vector<std::string> utf8ToUchar(std::string_view text); // its characters
bool checkSpecialChar(std::string_view text);                // anything but letters, digits and Chinese characters
std::string printTable(const Value& value);                  // for people to read
