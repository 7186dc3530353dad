/*
 * Carries out what real players do and collect in their guild, and adds activity to the guild for
 * their logins and time online. Donating, taking the daily share and throwing dice depend on day
 * numbers that are saved in the player's entry in the guild's record. countLogin() starts a chain
 * of timed events in which addOnlineBonus() schedules its own successor until the player is
 * offline or no longer a member. Donations and dice games are recorded by functions that the
 * simulation of members uses, too.
 */
#include "server/commands.h"
#include "server/features/guildlife.h"

#include "rules/commands.h"

#include <array>

// Daily actions in a guild: donations, each member's share of the guild's income, and dice games with other members.

namespace server {

namespace {

Value ownEntry(const Guild& guild, const Player& player) { return guild.member(player.record["UserID"].id()); }

// The rule is in minutes, but the delay is in seconds: a value of 10 gives 600. One call schedules
// one event.
void scheduleOnlineBonus(Realm& realm, const Value& userId)
{
    realm.scheduleAfter(guildRule(realm, "online_time") * 60, "guild.online", userId);
}

void donate(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value entry = ownEntry(guild, player);
    const auto kind = request["type"].integer();
    const int today = player.clock.day();
    // `gave` is the day of the last donation, written by recordDonation(). If there was none, it
    // reads as -1, which never equals today. The check of `kind` also keeps the array index below
    // between 0 and 2.
    if (kind < 1 || kind > 3 || entry["gave"].integer(-1) == today)
        refuse();
    const double price = guildRule(player.realm,
        std::array{"golddonationcost", "kejindonationcost1", "kejindonationcost2"}[static_cast<std::size_t>(kind - 1)]);
    player.pay(kind == 1 ? Gold : Diamonds, price);
    recordDonation(guild, player.record["UserID"].id(), static_cast<Donation>(kind), player.clock.now());
    guild.reloadForMembers(player.record["UserID"].id());
    reply.set("JuanZeng",
        Value::record({{"LastDay", player.clock.dayOfYear()}, {"TotalCount", 1}, {"LastSelect", kind}}));
    // `entry` refers to the member's saved record, so these values already contain what
    // recordDonation() has added.
    reply.set("dkp", entry["DKP"]);
    reply.set("active", entry["GongXianDu"]);
    reply.set("HuoYueDu", guild.record["HuoYueDu"]);
    reply.set("Lev", guild.level());
    reply.set("KeJin", kind == 1 ? 0 : price);
}

void takeShare(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value entry = ownEntry(guild, player), rewardSet = player.row("gilde_lv", guild.level())["daily_re"];
    // Allows one share a day, using the same field that simulateDailyShare() sets for simulated
    // members. The DKP grow with the guild: a `daily_dkp` of 20 gives 60 at level 3.
    if (entry["took"].integer(-1) == player.clock.day())
        refuse();
    entry.set("took", player.clock.day());
    guild.addDkp(player.record["UserID"].id(), dailyDkp(guild));
    player.giveSet(rewardSet);
    reply.set("propsId", rewardSet);
    reply.set("DKP", entry["DKP"]);
}

// --- activity for time that members spend online ---

void addOnlineBonus(Realm& realm, const Value& userId)
{
    // No request of the player leads here, so the player may have left the guild or be impossible
    // to find. Both cases give a missing entry, which ends the chain.
    const Player* const player = realm.find(userId.id());
    const Guild guild = player ? findGuild(realm, guildIdOf(*player)) : Guild{realm, {}};
    const Value entry = guild.record.isRecord() ? guild.member(userId.id()) : Value();
    if (!entry.isRecord())
        return;
    // Tells countLogin() whether a chain is running. A player who is away now ends it without a
    // bonus. One who returned before the event came due keeps the old chain, so that no second one
    // adds activity as well.
    entry.set("counts", player->send != nullptr);
    if (!player->send)
        return;
    guild.addActivity(guildRule(realm, "online_re"));
    scheduleOnlineBonus(realm, userId);
}

// --- dice ---

void giveWinnings(Player& player, const Value& kind, double count)
{
    enum { StaminaReward = 1, GoldReward, DiamondReward };
    if (kind.integer() == StaminaReward)
        player.withoutPushes([&] { player.give(Stamina, count); }); // not sent, because the reply has the new stamina
    else if (kind.integer() == GoldReward || kind.integer() == DiamondReward)
        player.give(kind.integer() == GoldReward ? Gold : Diamonds, count);
}

void throwDice(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value stake = player.row("roll_shaizi", request["type"]);
    const Value games = ownEntry(guild, player).ensureRecord("Roll");
    const auto other = request["objPlayerId"].id(), userId = player.record["UserID"].id();
    // A new day resets the number of throws, but not the counters of games in which others
    // challenged this player. Those wait for takeWinnings().
    if (games["day"].integer() != player.clock.day()) {
        games.set("day", player.clock.day());
        games.set("Count", 0);
    }
    if (other == userId || !guild.member(other).isRecord()
        || games["Count"].number() >= guildRule(player.realm, "daily_roll"))
        refuse();
    games.add("Count", 1);
    if (stake["cost_type"].id() != 0)
        player.pay(stake["cost_type"], stake["cost_num"].number());
    // 1 for a victory, 0 for a draw, -1 for a defeat.
    const auto result = static_cast<int>(player.random.integer(-1, 1));
    recordDiceGame(guild, userId, other, result);
    guild.reloadForMembers(userId);
    if (result >= 0)
        giveWinnings(player, stake[result > 0 ? "win_type" : "draw_type"],
            stake[result > 0 ? "win_num" : "draw_num"].number());
    if (Population::isSimulated(other) && player.realm.population.isOnline(other) && player.random.chance(0.5)) {
        // The opponent speaks, so the event is named from their side: a `result` of -1, the
        // player's defeat, becomes "dice.won".
        const char* event = result < 0 ? "dice.won" : result > 0 ? "dice.lost" : "dice.draw";
        guild.commentAs(other, event, Value::record({{"name", player.role()["RoleName"]}}));
    }
    reply.set("win", result);
    reply.set("type", stake["id"]);
    reply.set("objPlayerId", other);
    reply.set("TiaoZhanCount", player.amountOf(Stamina));
    reply.set("KeJin", stake["cost_type"].id() == Diamonds ? stake["cost_num"].number() : 0);
}

// Gives the gold for dice games to which other members have challenged this player.
void takeWinnings(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value games = ownEntry(guild, player).ensureRecord("Roll");
    double gold = 0;
    for (const auto& [counter, rule] : {std::pair{"BeiDongWin", "passive_win_re"}, {"BeiDongLost", "passive_lost_re"},
             {"BeiDongPing", "passive_draw_re"}}) {
        // With 2 victories at 100 gold and 1 defeat at 30, the sum is 230. Clearing the counters
        // prevents a second payment.
        gold += games[counter].number() * guildRule(player.realm, rule);
        games.set(counter, 0);
    }
    if (gold <= 0)
        refuse();
    player.give(Gold, gold);
    reply.set("gold", gold);
}

} // namespace

void countLogin(Player& player)
{
    const Guild guild = findGuild(player.realm, guildIdOf(player));
    if (guild.record.missing()) { // the guild was dissolved, or doesn't list the player as a member
        player.buff().ensureRecord("GongHui").set("id", 0);
        return;
    }
    const Value entry = ownEntry(guild, player);
    // load() calls this function, too, so `came` limits the activity for logins to once a day.
    if (entry["came"].integer(-1) != player.clock.day())
        guild.addActivity(guildRule(player.realm, "login_re"));
    entry.set("came", player.clock.day());
    if (!entry["counts"].boolean())
        scheduleOnlineBonus(player.realm, player.record["UserID"]);
    entry.set("counts", true);
}

const Feature guildGifts([] {
    onRoleSelected(countLogin);
    onDue("guild.online", addOnlineBonus);
    onCommand(CLI_GONGHUI_JUANZENG, donate);
    onCommand(CLI_GONGHUI_MEIRI, takeShare);
    onCommand(CLI_GONGHUI_SHAIZI_MATCH, throwDice);
    onCommand(CLI_GONGHUI_SHAIZI_LINGQU, takeWinnings);
});

} // namespace server
