// What the game asks of the device. The desktop calls itself "windows", whatever the machine;
// it can be told to behave as "android" or "ios", with stand-ins for the host app.
#pragma once

#include <string>
#include <string_view>

namespace native {

const std::string& platform(); // "windows", "android", "ios" or "mac"
void setPlatform(std::string_view name); // before the game starts

std::string getMACString();
std::string getDeviceName();
std::string getIPString();
std::string getIDFAString();
int GetThisVerCode(); // of the installed package
bool InstPacket(const std::string& file); // hands a package to the phone's own installer; false: it was refused

bool isNetworkConnected();
void setNetworkConnected(bool connected); // of the stand-in for a phone, as in a tunnel

// "2026/12/22 20:56:01" or "2026-12-22": seconds since 1970, the text being in a zone so many
// hours east of Greenwich. 0 for what is no date.
double convert_string_to_time_t(std::string_view text, double zoneHours);

} // namespace native
