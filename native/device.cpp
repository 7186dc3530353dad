/*
 * Describes the device from one platform name in a static string, which every value function
 * except GetThisVerCode() reads anew, so setPlatform() affects later calls. The network state
 * combines a switch for tests with the real interfaces of the system. Dates are converted
 * separately, without using the platform or the time zone of this machine.
 */
#include "native/device.h"

#include "base/log.h"

#include <cstdio>
#include <ctime>

#include <ifaddrs.h>
#include <net/if.h>

namespace native {

namespace {

std::string& platformName()
{
    static std::string name = "windows";
    return name;
}

bool isPhone() { return platform() == "android" || platform() == "ios"; }

} // namespace

const std::string& platform() { return platformName(); }
void setPlatform(std::string_view name) { platformName() = name; }

std::string getMACString() { return platform() == "android" ? "02:00:00:00:00:01" : ""; }
std::string getDeviceName() { return isPhone() ? "stand-in " + platform() : ""; }
std::string getIPString() { return isPhone() ? "127.0.0.1" : ""; }
std::string getIDFAString() { return isPhone() ? "00000000-0000-0000-0000-000000000001" : ""; }
int GetThisVerCode() { return 1; }

// Always refuses: this machine can't install packages for phones, and downloaded programs must never run here.
bool InstPacket(const std::string& file)
{
    base::logWarning("cannot install %s: only phones can install packages", file);
    return false;
}

namespace {

bool isNetworkLost = false;

} // namespace

void setNetworkConnected(bool connected) { isNetworkLost = !connected; }

// Returns whether any network interface is active. The loopback interface counts, too, because the game server may run
// on this machine.
bool isNetworkConnected()
{
    // The switch can only take the network away: when it is off, the real interfaces still decide.
    if (isNetworkLost)
        return false;
    ifaddrs* interfaces = nullptr;
    if (::getifaddrs(&interfaces) != 0)
        return false;
    bool isUp = false;
    // Interfaces without an address don't count, even if they are up.
    for (const ifaddrs* interface = interfaces; interface; interface = interface->ifa_next)
        isUp |= interface->ifa_addr && (interface->ifa_flags & IFF_UP);
    ::freeifaddrs(interfaces);
    return isUp;
}

double convert_string_to_time_t(std::string_view text, double zoneHours)
{
    std::string plain(text);
    // Brings both date styles into one form, so that a single pattern reads them:
    // "2026-12-22T20:56:01" becomes "2026/12/22 20:56:01".
    for (char& letter : plain)
        if (letter == '-' || letter == 'T')
            letter = letter == '-' ? '/' : ' ';
    std::tm time{};
    // A date without a time fills three fields. The time then stays at midnight, because `time`
    // starts with zeros.
    const int count = std::sscanf(plain.c_str(), "%4d/%2d/%2d %2d:%2d:%2d", &time.tm_year, &time.tm_mon, &time.tm_mday,
        &time.tm_hour, &time.tm_min, &time.tm_sec);
    if (count < 3 || time.tm_year < 1900 || time.tm_mon < 1 || time.tm_mon > 12 || time.tm_mday < 1 || time.tm_mday > 31)
        return 0;
    time.tm_year -= 1900;
    time.tm_mon -= 1;
    // timegm() reads the fields as UTC. Clocks east of Greenwich are ahead, so the zone is
    // subtracted: "1970-01-01 08:00:00" with `zoneHours` 8 gives 28800 - 28800 = 0.
    return static_cast<double>(::timegm(&time)) - zoneHours * 3600;
}

} // namespace native
