#include "server/population.h"

#include "server/commands.h"
#include "server/features/growth.h"
#include "server/features/players.h"
#include "server/features/role.h"

#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace server {

namespace {

// Returns the player's id in the table `people`.
std::int64_t rowIdOf(std::int64_t userId) { return userId - firstSimulatedId + 1; }

// Returns random numbers for a decision about a player, such as the order in which the player recruits heroes. They are
// always the same for the same player and `decision` (any number), also after a restart.
base::Random stableRandom(std::int64_t userId, int decision)
{
    base::Random random;
    random.reseed(static_cast<std::uint64_t>(userId * 100 + decision));
    return random;
}

// --- making roles like those of real players of the same level ---

constexpr std::int64_t smallStarsPerStar = 10;

// Returns the maximum number of small stars of a fighter. `row` is its row in `rolelist`.
std::int64_t maxSmallStars(Player& player, const Value& row)
{
    const Value stars = player.tables("newstargrow", player.tables("roleattribute", row["attribute"])["newStarGrowId"]);
    std::int64_t count = 0;
    while (stars.has(base::format("star%dIdSet", count)))
        ++count;
    return count * smallStarsPerStar - 1;
}

// Returns the number of small stars that a fighter gets for a number of improvements. Each of the first 59 small stars
// takes one improvement. Each further one takes 20, because small stars become more and more expensive.
std::int64_t smallStarsAfter(std::int64_t improvements)
{
    constexpr std::int64_t cheapStars = 59, improvementsPerExpensiveStar = 20;
    return std::min(improvements, cheapStars + (improvements - cheapStars) / improvementsPerExpensiveStar);
}

// Raises a hero (or the main role, if `isMainRole` is true) to a level, and makes the improvements that this level
// allows. To make players differ, these can be the improvements of a level that is up to three lower (`growthLevel`).
// `extraSteps` is the number of further improvements, see Population::extraStepsOf(). `random` must be the same each
// time for the same fighter. Otherwise, the fighter could lose improvements.
void raiseFighter(Player& player, const Value& fighter, std::int64_t level, std::int64_t extraSteps, bool isMainRole,
    base::Random random)
{
    const auto row = roleRowOf(player, fighter);
    const std::int64_t growthLevel = std::max<std::int64_t>(1, level - random.integer(0, 3));
    fighter.set("Lev", level);
    fighter.set("Exp", player.tables("roleLevel", level)[isMainRole ? "exp" : "exp2"]);

    const Value levels = player.tables("newstagegrow", 1);
    Grade grade = gradeOf(newFighterFields(row));
    const auto canReach = [&](Grade next) {
        return next.quality <= static_cast<int>(qualityNames.size())
            && levels["level_" + gradeName(next)].integer() <= growthLevel;
    };
    while (canReach(nextGrade(grade)))
        grade = nextGrade(grade);
    fighter.set("QualityLv", grade.quality);
    fighter.set("Stage", grade.stage);
    constexpr int breakthroughLevel = 41, silver = 2;
    if (fighter["Rarity"].integer() == silver && player.tables("tupo", row["id"]).isRecord()
        && growthLevel >= breakthroughLevel)
        fighter.set("Rarity", silver + 1);

    std::int64_t skillLevel = 1;
    while (player.tables("skillLevel", skillLevel + 1).isRecord()
        && player.tables("skillLevel", skillLevel + 1)["needlevel"].integer() <= growthLevel)
        ++skillLevel;
    const auto isUnlocked = [&](const Value& skill) {
        if (isMainRole)
            return skill["unlockLevel"].integer() <= level;
        return skill["unlockQuality"].integer() <= grade.quality
            && skill["unlockRarity"].integer() <= fighter["Rarity"].integer();
    };
    for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
        if (const Value skill = player.tables("skill", row[slot]); skill.isRecord() && isUnlocked(skill))
            fighter.ensureRecord("StudiedSkill").set(row[slot].toText(), skillLevel);
    for (int tier = 1; tier <= 7; ++tier)
        if (const Value talents = row[base::format("talent%d", tier)];
            !talents.empty() && fighter["StudiedTalent"][tier - 1].id() == 0
            && player.tables("talent", talents[0])["unlocklev"].integer() <= growthLevel)
            fighter["StudiedTalent"].set(static_cast<std::size_t>(tier - 1), randomElement(random, talents));

    constexpr int glyphLevel = 20, starLevel = 42;
    if (growthLevel >= glyphLevel) {
        if (fighter["glyphsGroup"].empty())
            fighter.set("glyphsGroup", newGlyphs(player, fighter));
        for (int slot = 0; slot < 6; ++slot)
            fighter["glyphsGroup"][slot].set("Attributelevel", std::min(2 * level, 3 * growthLevel / 2 + extraSteps));
    }
    if (growthLevel >= starLevel) {
        // Roles that were saved by older versions of the server can already have more stars, and keep them.
        const auto savedStars = fighter["Star"].integer() * smallStarsPerStar + fighter["StarStage"].integer();
        const auto newStars = row["initStar"].integer() * smallStarsPerStar
            + smallStarsAfter(growthLevel - starLevel + extraSteps);
        const auto smallStars = std::max(savedStars, std::min(newStars, maxSmallStars(player, row)));
        fighter.set("Star", smallStars / smallStarsPerStar);
        fighter.set("StarStage", smallStars % smallStarsPerStar);
    }
}

// Returns the rows of all heroes that can be recruited, in the order in which the player recruits them: a defender, a
// healer, and then the others in an order that differs between players.
std::vector<Value> heroesToRecruit(Player& player, std::int64_t userId)
{
    base::Random random = stableRandom(userId, 1);
    std::vector<Value> all;
    for (const Value& row : player.tables("rolelist").items())
        if (row["isCall"].integer() == 1) {
            const auto position = random.integer(0, static_cast<std::int64_t>(all.size()));
            all.insert(all.begin() + static_cast<std::ptrdiff_t>(position), row);
        }
    auto next = all.begin();
    for (const int specialization : {gCon.SpecializationType_Defense, gCon.SpecializationType_Treatment}) {
        const auto fits = [&](const Value& row) { return row["specialization"].integer() == specialization; };
        if (const auto found = std::find_if(next, all.end(), fits); found != all.end())
            std::rotate(next++, found, found + 1);
    }
    return all;
}

// Finds the last stage of the campaign that players of this level usually reach, and saves that this player has won it.
void reachStage(Player& player, std::int64_t level)
{
    const Value chapter = player.tables("chapter", 1), stages = player.role().ensureRecord("MissionData");
    std::int64_t lastStage = 0;
    for (int at = 1; chapter.has(base::format("mapId%d", at)); ++at) {
        const Value map = player.tables("chapterMap", chapter[base::format("mapId%d", at)]);
        for (int stage = 1; map.has(base::format("MissionId%d", stage)); ++stage)
            if (map["unLockLevel"].integer() + stage / 4 <= level)
                lastStage = std::max(lastStage, map[base::format("MissionId%d", stage)].integer());
    }
    if (lastStage != 0)
        stages.set(std::to_string(lastStage),
            Value::record({{"id", lastStage}, {"getStarNum", 3}, {"count", 0}, {"VipBuyBossCount", 0}, {"baoXiang", 0},
                {"boss", 0}}));
}

// Marks the achievements for the player's level and heroes as finished. Their dates are computed as if the player had
// risen by one level each day.
void addAchievements(Player& player, std::int64_t level)
{
    constexpr int levelReached = 3, heroRecruited = 5, heroesRecruited = 16;
    const Value states = player.buff().ensureRecord("ChengJiu");
    std::vector<std::int64_t> heroes;
    for (const Value& hero : player.role()["MercenaryData"].items())
        heroes.push_back(hero["id"].integer());
    const auto recruitLevel = [&heroes](std::int64_t number) {
        return number <= std::ssize(heroes) ? std::max<std::int64_t>(4 * (number - 2), 1) : 0;
    };
    const auto recruitLevelOf = [&](std::int64_t hero) {
        return recruitLevel(std::ranges::find(heroes, hero) - heroes.begin() + 1);
    };
    for (const Value& row : player.tables("achievement").items()) {
        const auto type = row["condition_type"].integer(), requirement = row["condition"].integer();
        const auto levelThen = type == levelReached ? requirement
            : type == heroesRecruited               ? recruitLevel(requirement)
            : type == heroRecruited                 ? recruitLevelOf(requirement)
                                                    : 0;
        if (levelThen > 0 && levelThen <= level && states[row["id"].toText()]["time"].number() == 0)
            states.set(row["id"].toText(),
                Value::record({{"id", row["id"]}, {"Finish", 1}, {"Flag", 1},
                    {"time", player.clock.now() - static_cast<double>(level - levelThen) * TimeUtil::day}}));
    }
}

} // namespace

bool Population::isSimulated(std::int64_t userId) { return userId >= firstSimulatedId; }

const std::vector<std::int64_t>& Population::all()
{
    if (all_.empty())
        for (const Value& row : realm_.tables("people").items())
            all_.push_back(firstSimulatedId + row["id"].integer() - 1);
    return all_;
}

Value Population::profileOf(std::int64_t userId) { return realm_.tables("people", rowIdOf(userId)); }

bool Population::hasName(std::string_view name)
{
    for (const Value& row : realm_.tables("people").items())
        if (row["name"].view() == name)
            return true;
    return false;
}

double Population::ageInDays()
{
    const Value people = realm_.accounts.store.read("shared/people");
    const double since = people["since"].number();
    if (since > 0)
        return std::max(0.0, realm_.clock.now() - since) / TimeUtil::day;
    realm_.sharedRecord("people").set("since", realm_.clock.now());
    return 0;
}

namespace {

// Simulated players rise at four different paces, which are decided by their ids.
struct Pace {
    double days;               // the days until a player has gained about two thirds of the levels
    double daysPerImprovement; // the days that one improvement takes near the highest level
};
const Pace& paceOf(std::int64_t userId)
{
    static constexpr Pace paces[] = {{50, 1}, {150, 2}, {500, 8}, {4000, 60}};
    return paces[stableRandom(userId, 2).integer(0, 3)];
}

constexpr double maxLevel = 60;

} // namespace

double Population::firstLevelOf(std::int64_t userId)
{
    constexpr double golden = 0.6180339887; // multiples of the golden ratio spread the players' first levels evenly
    return std::max(1 + (maxLevel - 1) * std::fmod(static_cast<double>(rowIdOf(userId)) * golden, 1),
        profileOf(userId)["least"].number());
}

std::int64_t Population::levelOf(std::int64_t userId)
{
    const double firstLevel = firstLevelOf(userId);
    return static_cast<std::int64_t>(
        firstLevel + (maxLevel - firstLevel) * (1 - std::exp(-ageInDays() / paceOf(userId).days)));
}

std::int64_t Population::extraStepsOf(std::int64_t userId)
{
    constexpr double highLevel = 55;
    const Pace& pace = paceOf(userId);
    // The age at which the player has reached the high level, from the formula in levelOf(). If improvements were
    // counted from the first day on, players would suddenly have many of them when they reach this level.
    const double highLevelAge
        = pace.days * std::log(std::max(1.0, (maxLevel - firstLevelOf(userId)) / (maxLevel - highLevel)));
    return static_cast<std::int64_t>(std::max(0.0, ageInDays() - highLevelAge) / pace.daysPerImprovement);
}

Value Population::ensureAccount(std::int64_t userId)
{
    if (!profileOf(userId).isRecord())
        return {};
    const Value existing = realm_.accounts.byId(userId);
    if (existing.isRecord() && !existing["torn"].boolean())
        return existing;
    const Value account = realm_.accounts.store.change(Accounts::recordNameOf(userId));
    account.clear(); // removes old data, which may be inconsistent if the database was damaged
    account.set("id", userId);
    account.set("roles", Value::list());
    return account;
}

void Population::raiseToTodaysLevel(Player& player)
{
    const Value state = player.account.ensureRecord("madeUp");
    if (state["day"].integer(-1) == player.clock.day())
        return;
    state.set("day", player.clock.day());
    const auto userId = player.account["id"].integer(), level = levelOf(userId), extraSteps = extraStepsOf(userId);
    if (level == state["level"].integer() && extraSteps == state["steps"].integer())
        return;
    state.set("level", level);
    state.set("steps", extraSteps);
    const Value role = player.role();
    base::Random random = stableRandom(userId, 3);
    raiseFighter(player, role, level, extraSteps, true, random);

    const std::size_t heroCount = 2 + static_cast<std::size_t>(level) / 4;
    const std::size_t lineUpSize = player.lineUpSize();
    const Value heroes = role.ensureRecord("MercenaryData"), lineUp = Value::list();
    for (const Value& row : heroesToRecruit(player, userId)) {
        if (heroes.size() >= heroCount && lineUp.size() >= lineUpSize)
            break;
        const int id = static_cast<int>(row["id"].integer());
        const std::string uid = std::to_string(id + 100000000); // smaller uids belong to hired heroes
        if (!heroes.has(uid)) {
            const Value hero = player.newHero(row);
            hero.set("uid", uid);
            heroes.set(uid, hero);
        }
        raiseFighter(player, heroes[uid], level, extraSteps, false, stableRandom(userId, id));
        if (lineUp.size() < lineUpSize)
            lineUp.push(uid);
    }
    player.record.set("PVEEmabattleData", lineUp);
    role.set("PVPEmabattleData", lineUp.clone());
    reachStage(player, level);
    addAchievements(player, level);
    const Value vip = player.buff()["Vip"];
    const std::int64_t newLevel = random.integer(0, 3) == 0 ? random.integer(1, 2 + level / 8) : 0;
    vip.set("Lev", std::max(vip["Lev"].integer(), newLevel));
    constexpr int secondOutfit = 25, thirdOutfit = 45;
    if (random.integer(0, 2) == 0 && level >= secondOutfit)
        player.addOutfit(level >= thirdOutfit ? random.integer(3, 5) : 2, 999);
}

double Population::strengthOf(std::int64_t userId)
{
    Strength& strength = strengths_[userId];
    if (strength.day == realm_.clock.day())
        return strength.force;
    const Player* player = realm_.find(userId);
    strength = {realm_.clock.day(), player ? strengthOfLineUp(*player, player->role()["PVPEmabattleData"]) : 0};
    return strength.force;
}

// --- when simulated players are online ---

namespace {

Value onlineHoursOfDay(const Value& row, double time) { return row[TimeUtil::dateOf(time).wday >= 6 ? "weekend" : "hours"]; }

// Returns whether the hour is in one of the spans [first hour, end]. The hour `end` no longer belongs to the span.
bool covers(const Value& hours, int hour)
{
    for (const Value& span : hours.items())
        if (hour >= span[0].integer() && hour < span[1].integer())
            return true;
    return false;
}

// Returns whether the player is online at all on this day. This is true for seven of ten days.
bool isOnlineOnDay(std::int64_t userId, int day) { return stableRandom(userId, 1000 + day).integer(1, 10) <= 7; }

bool wasOnline(const Value& row, std::int64_t userId, double time)
{
    return isOnlineOnDay(userId, Clock::dayOf(time))
        && covers(onlineHoursOfDay(row, time), TimeUtil::dateOf(time).hour);
}

} // namespace

bool Population::isOnline(std::int64_t userId) { return isOnline(userId, realm_.clock.now()); }
bool Population::isOnline(std::int64_t userId, double time) { return wasOnline(profileOf(userId), userId, time); }

double Population::hoursOnline(std::int64_t userId, int day)
{
    double sum = 0;
    if (isOnlineOnDay(userId, day))
        for (const Value& span : onlineHoursOfDay(profileOf(userId), Clock::midnight(day)).items())
            sum += span[1].number() - span[0].number();
    return sum;
}

double Population::timeAfterShare(std::int64_t userId, int day, double share)
{
    double left = share * hoursOnline(userId, day);
    for (const Value& span : onlineHoursOfDay(profileOf(userId), Clock::midnight(day)).items())
        if (const double length = span[1].number() - span[0].number(); left < length)
            return Clock::midnight(day) + (span[0].number() + left) * 3600;
        else
            left -= length;
    return Clock::midnight(day);
}

double Population::lastSeen(std::int64_t userId)
{
    const double now = realm_.clock.now();
    const Value row = profileOf(userId);
    constexpr int maxHoursAway = 7 * 24;
    for (int hours = 0; hours < maxHoursAway; ++hours)
        if (const double time = now - hours * 3600; wasOnline(row, userId, time))
            return hours == 0 ? now : std::floor(time / 3600) * 3600 + 3599;
    return now - maxHoursAway * 3600;
}

} // namespace server
