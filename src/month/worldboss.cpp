// The simulated player's battles against the world boss.
#include "month/activities.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/systems.h"
#include "rules/worldboss.h"
#include "scene/battle/battleloading/battlemodule.h"

namespace {

// Repeats the fight until the boss is dead or disappears. Returns the player's damage to the boss in the first battle.
double fightUntilTheEnd(SimulatedPlayer& player, Battles& battles, const worldboss::Window& window)
{
    const Value boss = cfg("mercenary", window.boss);
    double damageInFirstBattle = 0;
    for (;;) {
        // Both replies are needed for a battle: this one has the boss's health and level, the next
        // one has the flag. They are loaded again in each round, because the health may have
        // changed since the last battle.
        const Value info = player.send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}}).clone();
        const Value start = player.send(CLI_WORLDBOSS_START, {{"id", window.boss}}).clone();
        // Checked after both requests, so the time they take counts too. If no battle was fought
        // before this point, the result is 0.
        if (player.realm.clock.now() >= window.closesAt || info["Hp"].number() <= 0)
            return damageInFirstBattle;
        // A refused start does not end the loop. The player pauses for 15 seconds and then asks
        // again with fresh data.
        if (!isSuccess(start)) {
            constexpr double pauseSeconds = 15;
            player.clock.advance(pauseSeconds);
            continue;
        }
        const Value setUp = battles.setUpFor(boss["mission"]);
        setUp.set("idx", window.boss);
        setUp.set("bossId", boss["BossId"]);
        setUp.set("hp", info["Hp"]);
        setUp.set("flag", start["Flag"]);
        setUp.set("bossAttiId", cfg("BOSSlevel", info["Lev"])["BOSSAttribute"]);
        // A copy, so that the battle's setup does not share the global formation.
        setUp.set("embattle", sPVEEmbattle.clone());
        battles.fightInMode("world boss", battleMode::worldBoss, setUp);
        player.today.worldBossFights += player.countIfSuccessful("world boss battles", battles.endReply());
        // Asked only while the value is 0, so later battles do not change it. If the first battle
        // did no damage, the value after the next one is used.
        if (damageInFirstBattle == 0)
            damageInFirstBattle = player.send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}})["ShangHai"].number();
    }
}

// Exchanges the boss's trophies for rewards.
void spendTrophies(SimulatedPlayer& player, std::int64_t boss)
{
    // Trophies are spent on other things only when the player has all heroes that trophies can buy.
    bool hasAllHeroes = true;
    // Entry 1 of each exchange table leads to a hero through the item it gives. Rows without such
    // a table are skipped.
    for (const Value& row : cfg("mercenary").items())
        if (const Value trophies = cfg(row["ExchangeProp"].view()); trophies.isRecord())
            hasAllHeroes = hasAllHeroes
                && player.onServer.findHero(cfg("object", trophies[1]["ExchangeOutput"])["role_id"].integer())
                       .isRecord();
    // Entry 1, the hero, is always tried. The flag was computed before these exchanges, so a hero
    // obtained here unlocks the other entries only at the next call.
    for (const Value& trophy : cfg(cfg("mercenary", boss)["ExchangeProp"].view()).keysById())
        if (trophy.id() == 1 || hasAllHeroes)
            player.sendAndCount("trophies", CLI_WORLDBOSS_DUIHUAN, {{"id", boss}, {"itemId", trophy}});
}

} // namespace

void fightWorldBoss(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "world boss");
    // The next window may open on a later day; the check of the day below then skips the boss for
    // today.
    const worldboss::Window window = worldboss::nextWindow(cfg("worldBossTime"), player.realm.clock.now());
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS) || player.options.minutes > 0
        || battles.winsWithoutFighting() || server::Clock::dayOf(window.opensAt) != player.realm.clock.day())
        return;
    player.waitUntil(window.opensAt + 60);
    const double damageInFirstBattle = fightUntilTheEnd(player, battles, window);
    // The rank is read after the window has closed, so that damage done until then is included.
    player.waitUntil(window.closesAt);
    player.today.worldBossRank = player.send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}})["MingCi"].integer();
    // Works out the rank the player would have had after a single battle: 1 plus the number of
    // others with more damage. With 500 in the first battle and others at 900, 500 and 300, only
    // 900 counts, which gives rank 2. The player's own entry is skipped, because it may include
    // later battles.
    player.today.rankAfterOneFight = 1;
    for (const auto& [playerId, damage] :
        player.realm.sharedRecord("worldBoss")[std::to_string(window.boss)]["hurt"].fields())
        player.today.rankAfterOneFight += playerId.id() != player.onServer.record["UserID"].id()
            && damage.number() > damageInFirstBattle;
    spendTrophies(player, window.boss);
}
