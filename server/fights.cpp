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
    static std::random_device chance;
    constexpr std::uint64_t most = (std::uint64_t{1} << 52) - 1; // larger integers are not exact in a double
    return (std::uint64_t{chance()} << 32 | chance()) & most;
}

} // namespace

Value beginFight(Player& player, std::string_view kind, const Value& promise, const Value& own)
{
    const Value token = own.missing() ? newToken() : own;
    promise.set("kind", kind);
    promise.set("token", token);
    fights(player).set(player.record["UserID"], promise);
    return token;
}

Value endFight(Player& player, std::string_view kind, const Value& token)
{
    const Value all = fights(player), promise = all[player.record["UserID"]];
    if (!promise.isRecord() || promise["kind"].view() != kind || promise["token"] != token)
        refuse();
    all.remove(player.record["UserID"].toText());
    return promise;
}

double usualDamagePerSecond(double level) { return 4800 * std::exp(0.09 * (level - 25)); }

double maxDamage(const Player& player, double began)
{
    constexpr double farAbove = 20;
    return farAbove * usualDamagePerSecond(static_cast<double>(player.level())) * std::max(0.0, player.clock.now() - began);
}

void checkLineUp(Player& player, const Value& uids)
{
    constexpr std::size_t mostHeroes = 4;
    if (uids.size() > mostHeroes)
        refuse();
    for (std::size_t at = 0; at < uids.size(); ++at)
        if (uids[at].view().empty() || uids.indexOf(uids[at]) != static_cast<int>(at) || !player.hero(uids[at]).isRecord())
            refuse();
}

} // namespace server
