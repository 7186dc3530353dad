// Information about the device. On the desktop, the platform is "windows", even if the real system is another one.
// Tests can set it to "android" or "ios". The functions then return made-up values like those of a phone.
#pragma once

#include <string>
#include <string_view>

namespace native {

const std::string& platform(); // "windows", "android", "ios" or "mac"
void setPlatform(std::string_view name); // call it before the game starts

// These functions return "" if the platform doesn't have the information.
std::string getMACString();
std::string getDeviceName();
std::string getIPString();
std::string getIDFAString(); // the advertising id of a phone
int GetThisVerCode(); // version number of the installed package
bool InstPacket(const std::string& file); // installs a package on a phone; false if this is impossible

bool isNetworkConnected();
void setNetworkConnected(bool connected); // for tests: false simulates a lost network

// Converts a date like "2026/12/22 20:56:01" or "2026-12-22" to seconds since 1970. `zoneHours` is the text's time
// zone, in hours east of Greenwich. Returns 0 if the text isn't a date.
double convert_string_to_time_t(std::string_view text, double zoneHours);

} // namespace native
