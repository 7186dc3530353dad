/*
 * Prints a summary line for a day, then lines for the arena, the world boss and the option behind=
 * if there were such battles, and the details if the option more= is set. printDay() first stores
 * the current line-up in sPVEEmbattle, from which printDetails() later lists the heroes.
 * newUnlocks() and goalsReached() compare the player with what they have reported before and
 * remember the new state, so a second call on the same day would find no news.
 */
#include "month/report.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/goals.h"
#include "progress/task.h"
#include "rules/arena.h"
#include "rules/creatures.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/growthbook.h"
#include "rules/roleattribute.h"
#include "server/features/growth.h"

// These headings stand above the columns of printDay(), so a width that changes in one format
// string must change in the other.
void Report::printHeading()
{
    std::printf("day level stages stars   power heroes | won lost swept seconds health | tasks |     gold+     gold-   "
                "diamonds+ -\n");
}

void Report::printDay(int number)
{
    sPVEEmbattle = player_.lineUp();
    const DayResults& today = player_.today;
    int stages = 0;
    std::int64_t stars = 0;
    // A stage counts once it has at least one star: stages with 3, 0 and 2 stars give 2 stages and
    // 5 stars.
    for (const Value& mission : player_.role()["MissionData"].items())
        if (const auto won = mission["getStarNum"].integer(); won > 0)
            ++stages, stars += won;
    // The length is averaged over all battles, but the health only over victories: 0.8 and 0.6
    // left after two victories show as 70%. The divisors are at least 1, so a day without battles
    // divides by 1 instead of 0.
    const int fights = today.won + today.lost;
    std::printf("%3d %5lld %6d %5lld %7.0f %6zu | %3d %4d %5d %7.0f %5.0f%% | %5d | %21s %11s\n", number,
        static_cast<long long>(player_.level()), stages, static_cast<long long>(stars), gPLAYER.getPveZhandouli(),
        sMercenaryData.value().size(), today.won, today.lost, today.swept, today.seconds / std::max(1, fights),
        100 * today.health / std::max(1, today.won), today.finished, player_.ledger.changeOf(ItemId::Gold).c_str(),
        player_.ledger.changeOf(ItemId::Diamonds).c_str());
    // The season comes from a request through send(), which takes 4 seconds of the player's time
    // if it is accepted. The tier is printed counting down: a role whose `JieWei` equals
    // arena::legendTier shows 0, and one step lower shows 1.
    if (const int all = today.arenaWon + today.arenaLost; all > 0)
        std::printf("    arena: won %d of %d, season %lld, tier %lld with %lld stars, honour %.0f\n", today.arenaWon,
            all, static_cast<long long>(player_.send(CLI_JINGJICHANG_OPEN)["SaiJiId"].integer()),
            static_cast<long long>(arena::legendTier - player_.role()["JieWei"].integer()),
            static_cast<long long>(player_.role()["JieWeiExp"].integer()), player_.amountOf(ItemId::Honour));
    if (today.worldBossRank > 0)
        std::printf("    world boss: rank %lld after %d battles, rank %d after one\n",
            static_cast<long long>(today.worldBossRank), today.worldBossFights, today.rankAfterOneFight);
    // The number of losses is the number of spaces, so each stage in this text must have exactly
    // one space in front of it and none inside: " 12 15" gives 2.
    if (today.fightsWhenBehind > 0)
        std::printf("    %lld levels behind: lost %d of %d stages:%s\n", static_cast<long long>(player_.options.behind),
            static_cast<int>(std::ranges::count(today.lostWhenBehind, ' ')), today.fightsWhenBehind,
            today.lostWhenBehind.c_str());
    if (player_.options.more)
        printDetails(number);
    std::fflush(stdout);
}

// --- details of the option more= ---

// Returns everything that has become available since the last call: features, trials, maps, heroes, gods and stars.
std::string Report::newUnlocks()
{
    std::string all;
    const Value role = player_.role();
    // After a rise from level 10 to 12, only the levels 11 and 12 are new. The first call compares
    // with level 0.
    const auto isNew = [this](const Value& level) {
        return level.integer() > reportedUnlocks_.level && level.integer() <= player_.level();
    };
    for (const Value& system : cfg("systemFunction").items())
        if (isNew(system["clickLevel"]))
            all += base::format(" %s,", system["name"]);
    for (const Value& trial : cfg("Trial").items())
        for (int difficulty = 1; difficulty <= 5; ++difficulty)
            if (isNew(trial[base::format("mission%dLevel", difficulty)]))
                all += base::format(" %s %d,", trial["nameimage"], difficulty);
    // Must follow both loops above, because isNew() compares with the level of the last call.
    reportedUnlocks_.level = player_.level();
    for (const Value& map : role["MissionMapData"].keysById())
        if (reportedUnlocks_.maps.insert(map.id()).second)
            all += base::format(" %s (%s),", cfg("chapterMap", map)["name"],
                dungeon::getDungeionTypeNameByMapId(map.id()));
    for (const Value& hero : role["MercenaryData"].items())
        if (reportedUnlocks_.heroes.insert(hero["id"].id()).second)
            all += base::format(" %s,", cfg("rolelist", hero["id"])["name"]);
    for (const Value& god : role["GuShen"].keysById())
        if (reportedUnlocks_.gods.insert(god.id()).second)
            all += base::format(" %s,", cfg("godmain", god)["godname"]);
    // `stars` refers to the stored number, which starts at 0 for a new id, and the assignment
    // among the arguments updates it. A hero that has risen from star 1 to 3 since the last call
    // is reported once, with star 3.
    for (const Value& hero : role["MercenaryData"].items())
        if (int& stars = reportedUnlocks_.stars[hero["id"].id()]; hero["Star"].integer() > stars)
            all += base::format(" star %d of %s,", stars = static_cast<int>(hero["Star"].integer()),
                cfg("rolelist", hero["id"])["name"]);
    if (int& stars = reportedUnlocks_.stars[0]; role["Star"].integer() > stars)
        all += base::format(" star %d of the main role,", stars = static_cast<int>(role["Star"].integer()));
    return all;
}

// Returns the goals of the growth book that have been reached since the last call. Goals of features that this program
// does not play are never reached.
std::string Report::goalsReached()
{
    std::string all;
    // checkState() is tested before insert(), so a goal that is not reached yet isn't remembered
    // and can still be reported on a later day.
    for (const Value& goal : cfg("target").items())
        if (checkState(goal).reached && reportedGoals_.insert(goal["id"].id()).second)
            all += base::format(" %s (day %s),", goal["id"], goal["stageid"]);
    return all;
}

namespace {

// The growth book has a page with goals for each day. Returns the goals of all pages up to this day that the player has
// not reached, with the progress of each goal.
std::string goalsMissed(int day)
{
    std::string all;
    for (const Value& goal : cfg("target").items()) {
        const auto type = goal["target_type"].integer();
        // Skips pages of later days and the goal types Purchase and Payments. Once `day` is
        // greater than growthBook::days, this skips each goal and the text stays empty.
        if (goal["stageid"].integer() > day || day > growthBook::days || type == growthBook::Purchase
            || type == growthBook::Payments || checkState(goal).reached)
            continue;
        // Finds the progress by making the goal easier until it is reached.
        const char* const column = goal.has("target_num") ? "target_num" : "target_condition1";
        const Value easier = goal.clone();
        // Limits the search to at most about 100 checks, and in return rounds the progress down. A
        // target of 200 falls by 4, so if the goal counts as reached up to 150, the loop stops at
        // 148. A target of 30 falls by 1.
        const double step = std::max(1.0, std::floor(goal[column].number() / 50));
        while (easier[column].number() > 0 && !checkState(easier).reached)
            easier.set(column, easier[column].number() - step);
        all += base::format(" %s (%d of %s),", goal["id"], std::floor(easier[column].number()), goal["prompt"]);
    }
    return all;
}

std::string tasksLeft()
{
    std::string all;
    for (const Value& clue : gTask.getCurLogicTaskInfo().items())
        for (const Value& id : clue.keysById())
            all += " " + id.text();
    return all;
}

// Serves heroes and the main role alike, because both records have these fields. Star 3 with stage
// 2 appears as "star 3.2".
std::string growthText(const Value& hero)
{
    return base::format("level %d %s star %d.%d", hero["Lev"].integer(), server::gradeName(server::gradeOf(hero)),
        hero["Star"].integer(), hero["StarStage"].integer());
}

// Prints by how much the active creatures improve the main role.
void printCreatures(std::size_t count)
{
    const RoleAttributeCalc main = RoleAttribute({}, gCon.role_attributeCalculate_mainRole);
    const RoleAttributeCalc alone = withoutCreatures(main);
    // A value of 1200 now and 1000 before gives 20. The divisor is at least 1, in case the value
    // before is 0.
    const auto gainPercent = [](const RoleAttributeCalc::Total& now, const RoleAttributeCalc::Total& before) {
        return 100 * (now.value / std::max(1.0, before.value) - 1);
    };
    // Shows the gain of attack or of spell, whichever is greater without creatures; if they are
    // equal, it shows spell.
    std::printf("    creatures: %zu, add %.1f %% health and %.1f %% attack\n", count,
        gainPercent(main.life, alone.life),
        alone.attack.value > alone.spell.value ? gainPercent(main.attack, alone.attack)
                                               : gainPercent(main.spell, alone.spell));
}

} // namespace

void Report::printDetails(int number)
{
    player_.copyRoleToClient(); // the functions about goals and tasks read the client's copy
    const DayResults& today = player_.today;
    const Ledger& ledger = player_.ledger;
    std::printf("    improvements and rewards:");
    for (const auto& [label, times] : today.improvements)
        std::printf(" %d %s,", times, label.c_str());
    std::printf("\n    unlocked:%s\n", newUnlocks().c_str());
    std::printf("    goals reached:%s\n", goalsReached().c_str());
    std::printf("    goals missed:%s\n", goalsMissed(number).c_str());
    std::printf("    tasks left:%s\n", tasksLeft().c_str());
    std::printf("    experience:%s\n", listOf(today.experienceGained).c_str());
    std::printf("    minutes:%s\n", listOf(today.minutes).c_str());
    std::printf("    currencies:%s %.0f guild points\n", ledger.amountsAndChanges().c_str(), today.guildPoints);
    std::printf("    gold spent on:%s\n", ledger.goldSpent().c_str());
    std::printf("    received as gifts:%s%s%s\n", ledger.gifts().c_str(),
        today.claimedTwice.empty() ? "" : " CLAIMED TWICE:", today.claimedTwice.c_str());
    // The line-up contains only uids from the list of heroes, so the main role is added after the
    // loop.
    std::printf("    heroes:");
    for (const Value& uid : sPVEEmbattle.items())
        std::printf(" %s,", growthText(player_.hero(uid)).c_str());
    std::printf(" main %s\n", growthText(player_.role()).c_str());
    printCreatures(player_.role()["LifeList"].size());
    std::printf("    %s; %s\n", today.stuckAt.c_str(), today.missingPiece.c_str());
}

void Report::printBag() const
{
    constexpr double minCount = 30;
    std::printf("in the bag:");
    // An entry with exactly 30 pieces is shown too. The name is copied into a std::string because
    // %s needs a terminating zero, which a view doesn't guarantee.
    for (const Value& entry : player_.role()["PropData"].items())
        if (entry["count"].number() >= minCount)
            std::printf(" %.0f %s (%lld),", entry["count"].number(),
                std::string(cfg("object", entry["id"])["name"].view()).c_str(),
                static_cast<long long>(entry["id"].id()));
    std::printf("\n");
}
