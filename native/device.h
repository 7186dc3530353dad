// Information about the device. On the desktop, the platform is always "windows", whatever the real system is. For
// tests, it can be set to "android" or "ios": the functions then return invented answers, as a phone would give them.
#pragma once

#include <string>
#include <string_view>

namespace native {

const std::string& platform(); // "windows", "android", "ios" or "mac"
void setPlatform(std::string_view name); // call it before the game starts

std::string getMACString();
std::string getDeviceName();
std::string getIPString();
std::string getIDFAString();
int GetThisVerCode(); // version number of the installed package
bool InstPacket(const std::string& file); // asks the phone's system to install a package; false if it refuses

bool isNetworkConnected();
void setNetworkConnected(bool connected); // for tests: false simulates a lost network

// Converts a date like "2026/12/22 20:56:01" or "2026-12-22" to seconds since 1970. `zoneHours` is the text's time
// zone, in hours east of Greenwich. Returns 0 if the text isn't a date.
double convert_string_to_time_t(std::string_view text, double zoneHours);

} // namespace native
