#include "server/commands.h"
#include "server/features/guildlife.h"

#include "rules/commands.h"

#include <array>

// Daily actions in a guild: a donation, the member's share of the guild's income, and dice games with other members.

namespace server {

namespace {

Value ownEntry(const Guild& guild, const Player& player) { return guild.member(player.record["UserID"].id()); }

void scheduleOnlineBonus(Realm& realm, const Value& userId) { realm.scheduleAfter(guildRule(realm, "online_time") * 60, "guild.online", userId); }

void give(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value own = ownEntry(guild, player);
    const auto kind = request["type"].integer();
    const int today = player.clock.day();
    if (kind < 1 || kind > 3 || own["gave"].integer(-1) == today)
        refuse();
    const double price = guildRule(player.realm, std::array{"golddonationcost", "kejindonationcost1", "kejindonationcost2"}[static_cast<std::size_t>(kind - 1)]);
    player.pay(kind == 1 ? Gold : Diamonds, price);
    recordDonation(guild, player.record["UserID"].id(), static_cast<Donation>(kind), player.clock.now());
    guild.reloadForMembers(player.record["UserID"].id());
    reply.set("JuanZeng", Value::record({{"LastDay", player.clock.dayOfYear()}, {"TotalCount", 1}, {"LastSelect", kind}}));
    reply.set("dkp", own["DKP"]);
    reply.set("active", own["GongXianDu"]);
    reply.set("HuoYueDu", guild.record["HuoYueDu"]);
    reply.set("Lev", guild.level());
    reply.set("KeJin", kind == 1 ? 0 : price);
}

void takeShare(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value own = ownEntry(guild, player), set = player.row("gilde_lv", guild.level())["daily_re"];
    if (own["took"].integer(-1) == player.clock.day())
        refuse();
    own.set("took", player.clock.day());
    guild.addDkp(player.record["UserID"].id(), dailyDkp(guild));
    player.giveSet(set);
    reply.set("propsId", set);
    reply.set("DKP", own["DKP"]);
}

// --- activity for time that members spend online ---

void addOnlineBonus(Realm& realm, const Value& userId)
{
    const Player* const player = realm.find(userId.id());
    const Guild guild = player ? findGuild(realm, guildIdOf(*player)) : Guild{realm, {}};
    const Value own = guild.record.isRecord() ? guild.member(userId.id()) : Value();
    if (!own.isRecord())
        return;
    own.set("counts", player->send != nullptr);
    if (!player->send)
        return;
    guild.addActivity(guildRule(realm, "online_re"));
    scheduleOnlineBonus(realm, userId);
}

// --- dice ---

void giveWinnings(Player& player, const Value& kind, double count)
{
    enum { OfStamina = 1, OfGold, OfDiamonds };
    if (kind.integer() == OfStamina)
        player.withoutPushes([&] { player.give(Stamina, count); }); // no push, because the reply has the new stamina
    else if (kind.integer() == OfGold || kind.integer() == OfDiamonds)
        player.give(kind.integer() == OfGold ? Gold : Diamonds, count);
}

void throwDice(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const Value stake = player.row("roll_shaizi", request["type"]), dice = ownEntry(guild, player).ensureRecord("Roll");
    const auto other = request["objPlayerId"].id(), own = player.record["UserID"].id();
    if (dice["day"].integer() != player.clock.day()) {
        dice.set("day", player.clock.day());
        dice.set("Count", 0);
    }
    if (other == own || !guild.member(other).isRecord() || dice["Count"].number() >= guildRule(player.realm, "daily_roll"))
        refuse();
    dice.add("Count", 1);
    if (stake["cost_type"].id() != 0)
        player.pay(stake["cost_type"], stake["cost_num"].number());
    const auto win = static_cast<int>(player.random.integer(-1, 1));
    recordDiceGame(guild, own, other, win);
    guild.reloadForMembers(own);
    if (win >= 0)
        giveWinnings(player, stake[win > 0 ? "win_type" : "draw_type"], stake[win > 0 ? "win_num" : "draw_num"].number());
    if (Population::isSimulated(other) && player.realm.population.isOnline(other) && player.random.chance(0.5))
        guild.commentAs(other, win < 0 ? "dice.won" : win > 0 ? "dice.lost" : "dice.draw", Value::record({{"name", player.role()["RoleName"]}}));
    reply.set("win", win);
    reply.set("type", stake["id"]);
    reply.set("objPlayerId", other);
    reply.set("TiaoZhanCount", player.amountOf(Stamina));
    reply.set("KeJin", stake["cost_type"].id() == Diamonds ? stake["cost_num"].number() : 0);
}

void takeWinnings(Player& player, const Value&, const Value&)
{
    const Guild guild = ownGuild(player);
    const Value dice = ownEntry(guild, player).ensureRecord("Roll");
    double gold = 0;
    for (const auto& [count, rule] : {std::pair{"BeiDongWin", "passive_win_re"}, {"BeiDongLost", "passive_lost_re"}, {"BeiDongPing", "passive_draw_re"}}) {
        gold += dice[count].number() * guildRule(player.realm, rule);
        dice.set(count, 0);
    }
    if (gold <= 0)
        refuse();
    player.give(Gold, gold);
}

} // namespace

void countLogin(Player& player)
{
    const Guild guild = findGuild(player.realm, guildIdOf(player));
    if (guild.record.missing()) { // the guild was dissolved, or doesn't list the player as a member
        player.buff().ensureRecord("GongHui").set("id", 0);
        return;
    }
    const Value own = ownEntry(guild, player);
    if (own["came"].integer(-1) != player.clock.day())
        guild.addActivity(guildRule(player.realm, "login_re"));
    own.set("came", player.clock.day());
    if (!own["counts"].boolean())
        scheduleOnlineBonus(player.realm, player.record["UserID"]);
    own.set("counts", true);
}

const Feature guildGifts([] {
    onRoleSelected(countLogin);
    onDue("guild.online", addOnlineBonus);
    onCommand(CLI_GONGHUI_JUANZENG, give);
    onCommand(CLI_GONGHUI_MEIRI, takeShare);
    onCommand(CLI_GONGHUI_SHAIZI_MATCH, throwDice);
    onCommand(CLI_GONGHUI_SHAIZI_LINGQU, takeWinnings);
});

} // namespace server
