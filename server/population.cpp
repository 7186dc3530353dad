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

constexpr int lineUpPlaces = 4;

std::int64_t rowIdOf(std::int64_t userId) { return userId - firstSimulatedId + 1; } // the player's id in the table `people`

// Returns random numbers that are always the same for the same player and question, also after a restart. `question` is
// any number that stands for the decision.
base::Random stableRandom(std::int64_t userId, int question)
{
    base::Random dice;
    dice.reseed(static_cast<std::uint64_t>(userId * 100 + question));
    return dice;
}

// --- making roles like those of real players of the same level ---

// Raises a hero (or the main role, if `main` is true) to a level, and makes the improvements that this level allows.
// For some players, these are only the improvements of a level that is up to three lower. `steps` is the number of
// further improvements, see Population::extraStepsOf().
void raiseFighter(Player& player, const Value& who, std::int64_t level, std::int64_t steps, bool main, base::Random& dice)
{
    const auto row = roleRowOf(player, who);
    const std::int64_t sure = std::max<std::int64_t>(1, level - dice.integer(0, 3));
    who.set("Lev", level);
    who.set("Exp", player.tables("roleLevel", level)[main ? "exp" : "exp2"]);

    const Value due = player.tables("newstagegrow", 1);
    Grade grade{1, 1};
    for (Grade then = nextGrade(grade); then.quality <= static_cast<int>(qualityNames.size()) && due["level_" + gradeName(then)].integer() <= sure; then = nextGrade(then))
        grade = then;
    who.set("QualityLv", std::max<std::int64_t>(grade.quality, who["QualityLv"].integer()));
    who.set("Stage", grade.stage);
    constexpr int breaksThrough = 41, silver = 2;
    if (who["Rarity"].integer() == silver && player.tables("tupo", row["id"]).isRecord() && sure >= breaksThrough)
        who.set("Rarity", silver + 1);

    std::int64_t skillLevel = 1;
    while (player.tables("skillLevel", skillLevel + 1).isRecord() && player.tables("skillLevel", skillLevel + 1)["needlevel"].integer() <= sure)
        ++skillLevel;
    for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
        if (const Value skill = player.tables("skill", row[slot]); skill.isRecord()
            && (main ? skill["unlockLevel"].integer() <= level : skill["unlockQuality"].integer() <= grade.quality && skill["unlockRarity"].integer() <= who["Rarity"].integer()))
            who.ensureRecord("StudiedSkill").set(row[slot].toText(), skillLevel);
    for (int tier = 1; tier <= 7; ++tier)
        if (const Value offered = row[base::format("talent%d", tier)]; !offered.empty() && who["StudiedTalent"][tier - 1].id() == 0
            && player.tables("talent", offered[0])["unlocklev"].integer() <= sure)
            who["StudiedTalent"].set(static_cast<std::size_t>(tier - 1), offered[static_cast<std::size_t>(dice.integer(0, static_cast<std::int64_t>(offered.size()) - 1))]);

    constexpr int glyphs = 20, stars = 42, smallStars = 10;
    constexpr std::int64_t mostStars = 5;
    if (sure >= glyphs) {
        if (who["glyphsGroup"].empty())
            who.set("glyphsGroup", newGlyphs(player, who));
        for (int slot = 0; slot < 6; ++slot)
            who["glyphsGroup"][slot].set("Attributelevel", std::min(2 * level, 3 * sure / 2 + steps));
    }
    if (sure >= stars) {
        const auto lit = sure - stars + steps;
        who.set("Star", std::max(who["Star"].integer(), std::min(mostStars, row["initStar"].integer() + lit / smallStars)));
        who.set("StarStage", lit % smallStars);
    }
}

// Returns the rows of all heroes that can be recruited, in the order in which the player recruits them: a defender, a
// healer, and then the others in an order that differs between players.
std::vector<Value> heroesToRecruit(Player& player, std::int64_t userId)
{
    base::Random dice = stableRandom(userId, 1);
    std::vector<Value> all;
    for (const Value& row : player.tables("rolelist").items())
        if (row["isCall"].integer() == 1)
            all.insert(all.begin() + static_cast<std::ptrdiff_t>(dice.integer(0, static_cast<std::int64_t>(all.size()))), row);
    auto front = all.begin();
    for (const int wanted : {gCon.SpecializationType_Defense, gCon.SpecializationType_Treatment})
        if (const auto found = std::find_if(front, all.end(), [wanted](const Value& row) { return row["specialization"].integer() == wanted; }); found != all.end())
            std::rotate(front++, found, found + 1);
    return all;
}

void reachStage(Player& player, std::int64_t level)
{
    const Value chapter = player.tables("chapter", 1), stages = player.role().ensureRecord("MissionData");
    std::int64_t last = 0;
    for (int at = 1; chapter.has(base::format("mapId%d", at)); ++at) {
        const Value map = player.tables("chapterMap", chapter[base::format("mapId%d", at)]);
        for (int stage = 1; map.has(base::format("MissionId%d", stage)); ++stage)
            if (map["unLockLevel"].integer() + stage / 4 <= level)
                last = std::max(last, map[base::format("MissionId%d", stage)].integer());
    }
    if (last != 0)
        stages.set(std::to_string(last), Value::record({{"id", last}, {"getStarNum", 3}, {"count", 0}, {"VipBuyBossCount", 0}, {"baoXiang", 0}, {"boss", 0}}));
}

// Marks the achievements for the player's level and heroes as finished. Their dates are computed as if the player had
// risen by one level each day.
void addAchievements(Player& player, std::int64_t level)
{
    constexpr int reachesLevel = 3, callsHero = 5, callsHeroes = 16;
    const Value states = player.buff().ensureRecord("ChengJiu");
    std::vector<std::int64_t> heroes;
    for (const Value& hero : player.role()["MercenaryData"].items())
        heroes.push_back(hero["id"].integer());
    const auto calledAt = [&heroes](std::int64_t place) { return place <= std::ssize(heroes) ? std::max<std::int64_t>(4 * (place - 2), 1) : 0; };
    for (const Value& row : player.tables("achievement").items()) {
        const auto type = row["condition_type"].integer(), wanted = row["condition"].integer();
        const auto at = type == reachesLevel ? wanted : type == callsHeroes ? calledAt(wanted) : type == callsHero ? calledAt(std::ranges::find(heroes, wanted) - heroes.begin() + 1) : 0;
        if (at > 0 && at <= level && states[row["id"].toText()]["time"].number() == 0)
            states.set(row["id"].toText(), Value::record({{"id", row["id"]}, {"Finish", 1}, {"Flag", 1}, {"time", player.clock.now() - static_cast<double>(level - at) * TimeUtil::day}}));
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
    const Value kept = realm_.accounts.store.read("shared/people");
    const double since = kept["since"].number();
    if (since > 0)
        return std::max(0.0, realm_.clock.now() - since) / TimeUtil::day;
    realm_.sharedRecord("people").set("since", realm_.clock.now());
    return 0;
}

std::int64_t Population::levelOf(std::int64_t userId)
{
    // `paces` are the numbers of days after which a player has risen two thirds of the way to the level `top`.
    constexpr double top = 60, paces[] = {50, 150, 500, 4000};
    constexpr double golden = 0.6180339887; // multiples of the golden ratio spread the players' first levels evenly
    const double begun = std::max(1 + (top - 1) * std::fmod(static_cast<double>(rowIdOf(userId)) * golden, 1), profileOf(userId)["least"].number());
    const double pace = paces[stableRandom(userId, 2).integer(0, 3)];
    return static_cast<std::int64_t>(begun + (top - begun) * (1 - std::exp(-ageInDays() / pace)));
}

std::int64_t Population::extraStepsOf(std::int64_t userId)
{
    constexpr std::int64_t high = 55;
    constexpr double days[] = {1, 2, 8, 60}; // the days for one step, for each of the four paces of levelOf()
    return levelOf(userId) < high ? 0 : static_cast<std::int64_t>(ageInDays() / days[stableRandom(userId, 2).integer(0, 3)]);
}

Value Population::ensureAccount(std::int64_t userId)
{
    if (!profileOf(userId).isRecord())
        return {};
    const Value kept = realm_.accounts.byId(userId);
    if (kept.isRecord() && !kept["torn"].boolean())
        return kept;
    const Value made = realm_.accounts.store.change(Accounts::recordNameOf(userId));
    made.clear(); // starts anew, because data from a damaged database may be inconsistent
    made.set("id", userId);
    made.set("roles", Value::list());
    return made;
}

void Population::raiseToTodaysLevel(Player& player)
{
    const Value made = player.account.ensureRecord("madeUp");
    if (made["day"].integer(-1) == player.clock.day())
        return;
    made.set("day", player.clock.day());
    const auto userId = player.account["id"].integer(), level = levelOf(userId), steps = extraStepsOf(userId);
    if (level == made["level"].integer() && steps == made["steps"].integer())
        return;
    made.set("level", level);
    made.set("steps", steps);
    const Value role = player.role();
    base::Random dice = stableRandom(userId, 3);
    raiseFighter(player, role, level, steps, true, dice);

    const std::size_t owned = 2 + static_cast<std::size_t>(level) / 4, standing = level >= 12 ? lineUpPlaces : level >= 6 ? 3 : 2;
    const Value heroes = role.ensureRecord("MercenaryData"), lineUp = Value::list();
    for (const Value& row : heroesToRecruit(player, userId)) {
        if (heroes.size() >= owned && lineUp.size() >= standing)
            break;
        const std::string uid = std::to_string(row["id"].integer() + 100000000); // smaller uids belong to hired heroes
        if (!heroes.has(uid)) {
            const Value hero = player.newHero(row);
            hero.set("uid", uid);
            heroes.set(uid, hero);
        }
        raiseFighter(player, heroes[uid], level, steps, false, dice);
        if (lineUp.size() < standing)
            lineUp.push(uid);
    }
    player.record.set("PVEEmabattleData", lineUp);
    role.set("PVPEmabattleData", lineUp.clone());
    reachStage(player, level);
    addAchievements(player, level);
    player.buff()["Vip"].set("Lev", std::max(player.buff()["Vip"]["Lev"].integer(), dice.integer(0, 3) == 0 ? dice.integer(1, 2 + level / 8) : 0));
    constexpr int secondOutfit = 25, thirdOutfit = 45;
    if (dice.integer(0, 2) == 0 && level >= secondOutfit)
        player.addOutfit(level >= thirdOutfit ? dice.integer(3, 5) : 2, 999);
}

double Population::strengthOf(std::int64_t userId)
{
    Strength& known = strengths_[userId];
    if (known.day == realm_.clock.day())
        return known.force;
    const Player* player = realm_.find(userId);
    known = {realm_.clock.day(), player ? strengthOfLineUp(*player, player->role()["PVPEmabattleData"]) : 0};
    return known.force;
}

// --- when simulated players are online ---

namespace {

Value onlineHoursOfDay(const Value& row, double time) { return row[TimeUtil::dateOf(time).wday >= 6 ? "weekend" : "hours"]; }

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
    return isOnlineOnDay(userId, Clock::dayOf(time)) && covers(onlineHoursOfDay(row, time), TimeUtil::dateOf(time).hour);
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
    constexpr int longestAway = 7 * 24;
    for (int hours = 0; hours < longestAway; ++hours)
        if (const double then = now - hours * 3600; wasOnline(row, userId, then))
            return hours == 0 ? now : std::floor(then / 3600) * 3600 + 3599;
    return now - longestAway * 3600;
}

} // namespace server
