/*
 * Builds the records that start a battle from the game's tables, in place of an account and a
 * server. TrialBattle::fighter() creates one fighter, grow() raises it to what its level allows,
 * and heroesOf() and player() combine fighters into teams. at() and replay() first call
 * becomePlayer(), which overwrites the global player data, and then return the battle's mode with
 * its set-up. HeadlessSetup redirects the global services for programs without a screen, and
 * setAutoFight() works on a battle that already exists.
 */
#include "scene/battle/trialbattle.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "rules/drops.h"
#include "rules/skills.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/scenefun.h"
#include "tools/texts.h"

#include "base/number.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <filesystem>
#include <unistd.h>

// The process id in the folder's name keeps programs that run at the same time apart. The writable
// folder is set before gLocal.open(), so that whatever this opens there lies in the temporary
// folder. The global `gFun` keeps pointers to this object, so it must outlive the fights.
HeadlessSetup::HeadlessSetup()
    : folder_((std::filesystem::temp_directory_path() / ("fights" + std::to_string(::getpid()))).string() + "/")
{
    useShippedResources();
    files::setWritableFolder(folder_);
    sound::setSilent(true);
    gLocal.open();
    gFun.scene = &sceneFun;
    gFun.plotEvent = this;
    gFun.simNet = this;
    battle::pictures = false;
}

HeadlessSetup::~HeadlessSetup()
{
    // The scenes are cleared while this object and its folder still exist.
    director().clear();
    std::filesystem::remove_all(folder_);
}

namespace {

// Gives a fighter the upgrades that a player of this level normally has, without those that depend on luck.
void grow(const Value& fighter)
{
    constexpr const char* colours[] = {"white", "green", "blue", "purple", "golden"};
    constexpr int glyphFunction = 31, glyphSlots = 6, glyphsPerLevel = 2;
    const Value row = cfg("rolelist", fighter["id"]), needed = cfg("newstagegrow", 1);
    const auto level = fighter["Lev"].integer();
    // Each quality has as many stages as its number, so the order is white 1, green 1, green 2,
    // blue 1 and so on. The loop stops at the first stage whose level is not reached, and the
    // fighter gets that stage. If white 1 and green 1 are reached but green 2 is not, the result
    // is quality 2, stage 2. Beyond golden 5, the values are held at 5.
    int quality = 1, stage = 1;
    while (quality <= 5 && needed[format("level_%s%d", colours[quality - 1], stage)].integer() <= level)
        stage < quality ? ++stage : (stage = 1, ++quality);
    fighter.set("QualityLv", std::min(quality, 5));
    fighter.set("Stage", quality > 5 ? 5 : stage);

    // Finds the last row before the first one that needs a higher level. If row 2 needs level 10
    // and row 3 needs level 20, a fighter of level 15 gets skill level 2.
    int skillLevel = 1;
    while (cfg("skillLevel", skillLevel + 1).isRecord()
        && cfg("skillLevel", skillLevel + 1)["needlevel"].integer() <= level)
        ++skillLevel;
    for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
        if (learntLevel(fighter, row[slot]) > 0)
            fighter["StudiedSkill"].set(row[slot].toText(), skillLevel);
    // Takes the first talent of each tier, where an id of 0 means that there is none. Tier 6 is
    // stored at index 5, so the seventh entry of the list stays 0.
    for (int tier = 1; tier <= 6; ++tier)
        if (const Value first = row[format("talent%d", tier)][0]; first.id() != 0)
            if (cfg("talent", first)["unlocklev"].integer() <= level)
                fighter["StudiedTalent"].set(static_cast<std::size_t>(tier - 1), first);

    const Value set = cfg("glyphsGroup", row["glyphsGroup"]);
    // Leaves the whole function, so upgrades that do not depend on glyphs must come before this
    // line.
    if (level < cfg("systemFunction", glyphFunction)["clickLevel"].integer() || !set.isRecord())
        return;
    const Value group = Value::list();
    for (int slot = 1; slot <= glyphSlots; ++slot)
        group.push(Value::record({{"id", set[format("glyphsPos%d", slot)]}, {"Stage", 0},
            {"Attributelevel", glyphsPerLevel * level}, {"Carvedlevel", 0}}));
    // The divisor is 10 if the table has no value. At level 27, each glyph has level 54, and 54 /
    // 10 is rounded down to master level 5.
    const double levelsPerMasterLevel = cfg("commondata", "glyphsStrengthenBase")["value"].number(10);
    const double masterLevel = std::floor(glyphsPerLevel * static_cast<double>(level) / levelsPerMasterLevel);
    group.push(Value::record({{"id", set["StrengthenMasterId"]}, {"Lev", masterLevel}}));
    group.push(Value::record({{"id", set["CarvedMasterId"]}, {"Lev", 0}}));
    fighter.set("glyphsGroup", group);
}

} // namespace

Value TrialBattle::fighter(std::int64_t id, std::int64_t level, bool grown, const Value& uid)
{
    // The id is stored under two names because readers differ: grow() looks for `id`, and the
    // arena battle looks for `RoleType`.
    const Value record = Value::record({{"uid", uid}, {"id", id}, {"RoleType", id}, {"Lev", level}, {"QualityLv", 1},
        {"Stage", 1}, {"Star", cfg("rolelist", id)["initStar"].integer()}, {"StarStage", 0},
        {"Rarity", cfg("rolelist", id)["rarity"]}, {"StudiedSkill", Value::record()},
        {"StudiedTalent", Value::list({0, 0, 0, 0, 0, 0, 0})}}); // as long as the server's lists
    if (grown)
        grow(record);
    return record;
}

namespace {

Value heroesOf(const TrialBattle::Party& party)
{
    const Value heroes = Value::list();
    // Entries that are not numbers are skipped and use up no uid, so "31001,x,31002" gives the
    // uids 100000000 and 100000001.
    for (const std::string& id : split(party.heroes, ","))
        if (const auto number = parseInteger(id))
            heroes.push(TrialBattle::fighter(*number, party.level, party.grown,
                std::to_string(100000000 + heroes.size())));
    return heroes;
}

// `heroes` is the key under which the battle expects the list: `PVPEmabattleData` in the arena and
// `unionembattle` in a guild war.
Value player(const TrialBattle::Party& party, const char* heroes)
{
    const Value role = TrialBattle::fighter(party.mainRole, party.level, party.grown);
    role.set(heroes, heroesOf(party));
    return role;
}

// Replaces the player's role and heroes with this party, and returns the heroes' uids.
Value becomePlayer(const TrialBattle::Party& party)
{
    // The role is read before the party is stored, so that the data read here cannot replace the
    // party.
    gLocal.readRole(Value::record({{"AccountID", "trial"}, {"IP", "127.0.0.1"}, {"Port", 1}}), 1);
    gROLEDATA.set("RoleData", TrialBattle::fighter(party.mainRole, party.level, party.grown));
    const Value uids = Value::list();
    for (const Value& hero : heroesOf(party).items()) {
        sMercenaryData.insertItemForKey(hero["uid"], hero);
        uids.push(hero["uid"]);
    }
    return uids;
}

double fullHealth(const Value& attribute)
{
    // A missing `BossExtraHP` counts as 1. A base health of 5000 with a factor of 3 gives 15000.
    const Value row = cfg("monsterattribute", attribute);
    return row["attribute100"].number() * row["BossExtraHP"].number(1);
}

Value raidBossAttribute(const Value& raid)
{
    // Searches from the last wave backwards. `bossPlace` counts only occupied slots, as
    // waveBattle::initBlueTeam() does: with a `bossPlace` of 2 and enemies in slots 1 and 3, the
    // boss is in slot 3.
    for (int wave = 3; wave >= 1; --wave)
        if (const Value row = cfg("waveconfig", raid[format("wave%d", wave)]); row["bossPlace"].integer() > 0)
            for (int slot = 1, listed = 0; slot <= 5; ++slot)
                if (row[format("enemy%d", slot)].id() && ++listed == row["bossPlace"].integer())
                    return row[format("enemy%d_content", slot)];
    return {};
}

// Returns the enemies of a mission and the items that each of them drops. In the game, the battle gets this list from
// the server.
Value dropPlan(const Value& mission)
{
    // The battle finds an enemy's entry by its running number over all waves, so the order must
    // stay as it is and empty slots must not add an entry.
    const Value plan = Value::list();
    for (int wave = 1; wave <= 3; ++wave)
        for (int slot = 1; slot <= 5; ++slot)
            if (const Value row = cfg("enemyWave", mission[format("wave%d", wave)]); row[format("enemy%d", slot)].id())
                plan.push(Value::record({{"monsterId", row[format("enemy%d", slot)]}, {"overKill", 50},
                    {"dropList", rollDrops(cfg("droplist", row[format("enemyDrop%d", slot)]), cfg("baglist"), base::gameRandom())}}));
    return plan;
}

} // namespace

TrialBattle TrialBattle::at(std::int64_t place, const Party& party, const Party& against)
{
    // The tables are tried in a fixed order, so an id that occurs in more than one of them selects
    // the first match.
    const Value heroes = becomePlayer(party), setUp = Value::record({{"missionId", place}, {"mercenaryList", heroes}});
    if (place == 0)
        return {battleMode::arena,
            Value::record({{"missionId", 4}, {"redList", heroes}, {"blueData", player(against, "PVPEmabattleData")}})};
    if (const Value boss = cfg("mercenary", place); boss.isRecord()) {
        // The last matching row wins. With rows in rising order for the levels 10, 20 and 30, an
        // `against.level` of 25 selects 20.
        for (const Value& level : cfg("BOSSlevel").items())
            if (level["BossId"] == boss["BossId"] && level["BOSSlevel"].integer() <= against.level)
                setUp.set("bossAttiId", level["BOSSAttribute"]);
        setUp.set("missionId", boss["mission"]);
        setUp.set("embattle", heroes);
        setUp.set("idx", place);
        setUp.set("bossId", boss["BossId"]);
        // Needs the `bossAttiId` that the loop above has stored.
        setUp.set("hp", fullHealth(setUp["bossAttiId"]));
        return {battleMode::worldBoss, setUp};
    }
    if (const Value level = cfg("dreamland_level", place); level.isRecord()) {
        setUp.set("missionId", level["enemyid"]);
        setUp.set("huanjingId", place);
        return {battleMode::dreamland, setUp};
    }
    if (const Value raid = cfg("guildmission", place); raid.isRecord()) {
        setUp.set("Hp", fullHealth(raidBossAttribute(raid)));
        return {battleMode::guildRaid, setUp};
    }
    setUp.set("dropList", dropPlan(cfg("mission", place)));
    return {cfg("mission", place).isRecord() ? battleMode::stage : "", setUp};
}

TrialBattle TrialBattle::replay(std::int64_t seed, const Party& party, const Party& against)
{
    // The returned uids are not needed, because this set-up contains the heroes' whole records.
    becomePlayer(party);
    return {battleMode::guildWar,
        Value::record({{"seed", seed}, {"redData", player(party, "unionembattle")},
            {"blueData", player(against, "unionembattle")}})};
}

void setAutoFight(BattleBase& battle, int mode)
{
    // The modes build on each other: mode 3 sets both flags, mode 2 sets only the first, and mode
    // 1 clears both.
    battle.autoFight = mode > 1;
    battle.fullAuto = mode > 2;
    if (battle.mainRole)
        battle.mainRole->setAuto(mode > 1);
}
