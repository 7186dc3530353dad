#include "server/fights.h"

#include "server/realm.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace server {

namespace {

// Returns the open fights of the account's roles, by role id. They are saved in the account and not in the role,
// because the client receives all data of the role.
Value fights(Player& player) { return player.account.ensureRecord("fights"); }

// Returns a random token. This doesn't use `player.random`, because its numbers can be predicted.
Value newToken()
{
    static std::random_device randomDevice;
    constexpr std::uint64_t maxToken = (std::uint64_t{1} << 52) - 1; // larger integers are not exact in a double
    return (std::uint64_t{randomDevice()} << 32 | randomDevice()) & maxToken;
}

} // namespace

Value beginFight(Player& player, std::string_view kind, const Value& fightData, const Value& chosenToken)
{
    const Value token = chosenToken.missing() ? newToken() : chosenToken;
    fightData.set("kind", kind);
    fightData.set("token", token);
    fights(player).set(player.record["UserID"], fightData);
    return token;
}

Value endFight(Player& player, std::string_view kind, const Value& token)
{
    const Value openFights = fights(player), fightData = openFights[player.record["UserID"]];
    if (!fightData.isRecord() || fightData["kind"].view() != kind || fightData["token"] != token)
        refuse();
    openFights.remove(player.record["UserID"].toText());
    return fightData;
}

double usualDamagePerSecond(double level) { return 4800 * std::exp(0.09 * (level - 25)); }

double maxDamage(const Player& player, double began)
{
    constexpr double tolerance = 20;
    return tolerance * usualDamagePerSecond(static_cast<double>(player.level()))
        * std::max(0.0, player.clock.now() - began);
}

void checkLineUp(Player& player, const Value& uids)
{
    constexpr std::size_t maxHeroes = 4;
    if (uids.size() > maxHeroes)
        refuse();
    for (std::size_t at = 0; at < uids.size(); ++at)
        if (uids[at].view().empty() || uids.indexOf(uids[at]) != static_cast<int>(at)
            || !player.hero(uids[at]).isRecord())
            refuse();
}

} // namespace server
