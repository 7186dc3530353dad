// month - plays the game day after day like a sensible player, and prints how each day went
//
// month shows whether the tables let players progress as fast as they should. There are no pictures, and no time is
// spent waiting.
//
// Usage: month [<option>] ...
//
// The simulated player signs in three times a day, does the tasks, and fights new stages until a battle is lost. A lost
// battle is tried once more at once, and again when the team has grown or on the next day. Then the player does
// everything else that is possible, such as the arena and the guild, and spends all income on the line-up.
//
// OPTIONS, with their defaults
//   days=30     number of days
//   minutes=0   play only once a day, for this number of minutes; 0: three times a day, without a limit
//   role=400    the main role
//   seed=1      random seed
//   won=0       number of days on which all battles are won without being played. This quickly shows what the player
//               gets on later days.
//   pays=0      1: the player buys the monthly card
//   more=0      1: also print what the player has earned, spent and improved each day, and the goals of the growth book
//   fights=0    1: also print each battle
//   behind=0    4: before the first battle in each stage, the same team tries it without the growth of its last 4
//               levels. A line below the day names the stages that this team has lost. 60: the team has never grown.
//   taps=1      0: the team of behind= does not use skills that a player has to tap
//   keeps=0     1: keep the player's world. The last line of the output is its folder, for `walk world=`. With behind=,
//               the file `tries` in it has the first battle of each stage, for `fight tries=`.
//
// OUTPUT
// One line for each day, then a table of what each currency has brought and taken, and finally how many stages were won
// in the first battle.

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "net/gnet.h"
#include "progress/goals.h"
#include "progress/stars.h"
#include "progress/summoning.h"
#include "progress/task.h"
#include "rules/arena.h"
#include "rules/activeness.h"
#include "rules/activities.h"
#include "rules/commands.h"
#include "rules/creatures.h"
#include "rules/digging.h"
#include "rules/dungeon.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/growthbook.h"
#include "rules/itemid.h"
#include "rules/meals.h"
#include "rules/oldgods.h"
#include "rules/signin.h"
#include "rules/systems.h"
#include "rules/worldboss.h"
#include "scene/base/basescene.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/battle/firsttrycounts.h"
#include "scene/embattle/lineup.h"
#include "scene/scenefun.h"
#include "server/features/growth.h"
#include "timeupdate/timeupdate.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/number.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <set>
#include <unistd.h>

namespace {

using server::Currency;

// Seconds that the player needs: between two taps, for all sweeps of a day (stages that are won without a battle), and
// for gifts and shops.
constexpr double secondsPerRequest = 4, sweepSeconds = 300, errandSeconds = 300;
constexpr std::pair<std::int64_t, const char*> currencies[] = {{Currency::Gold, "gold"},
    {Currency::Diamonds, "diamonds"}, {Currency::Essence, "essence"}, {Currency::EvolveStones, "evolve stones"},
    {Currency::Dust, "dust"}, {Currency::Stamina, "stamina"}, {Currency::Relics, "relics"},
    {Currency::Honour, "honour"}, {Currency::DragonCoins, "dragon coins"}, {Currency::Fragments, "old fragments"},
    {Currency::CraftsmanPoints, "craftsman points"}, {ItemId::AdvanceStone, "advance stones"}, {54, "power essence"},
    {59, "mana"}, {70, "breaking stones"}, {160, "rune dust"}, {173, "gods' tears"}, {1332001, "summons"},
    {121003, "ore"}};
// Commands that end a battle.
constexpr Command endCommands[] = {
    CLI_MISSION_END, CLI_LMSD_END, CLI_QIYU_ZHANDOU, CLI_WORLDBOSS_END, CLI_GONGHUI_MISSION_END};

struct DayResults {
    // Battles won and lost, stages won without a battle (swept), and finished tasks.
    int won = 0, lost = 0, swept = 0, finished = 0;
    // Sums: the length of all battles, and the part of the team's health (0 to 1) that was left after each victory.
    double seconds = 0, health = 0;
    std::map<std::string, double> experienceGained, minutes; // for each activity: experience gained, and minutes spent
    std::map<std::string, std::pair<double, double>> money; // for each currency: amounts earned and spent
    std::map<std::string, double> gifts; // for each currency: the amount earned by gifts
    std::map<std::string, double> paid; // for each command to the server: the gold that it has cost
    std::map<std::string, int> improvements;
    std::string stuckAt, missingPiece, claimedTwice;
    int arenaWon = 0, arenaLost = 0;
    int fightsWhenBehind = 0;
    std::int64_t worldBossRank = 0; // the player's rank by damage to the world boss
    // Number of battles against the world boss, and the rank that the player would have after only one battle.
    int worldBossFights = 0, rankAfterOneFight = 0;
    // With the option behind=: stages in which the team has lost without the growth of its last levels.
    std::string lostWhenBehind;
};

class PlayerSimulation : PlotEngine, SimulatedServer {
public:
    struct Options {
        std::int64_t role, seed;
        double minutes;
        bool more, fights;
        std::int64_t won;
        std::int64_t behind;
        bool taps, pays, keeps;
    };
    PlayerSimulation(const std::string& folder, const Options& options)
        : options_(options), realm_(folder + "server/", shippedFolder() + "cfg/"), triesFile_(folder + "tries")
    {
        gFun.plotEvent = this;
        gFun.simNet = this;
        player_.random.reseed(static_cast<std::uint64_t>(options.seed));
        player_.account.set("firstDay", realm_.clock.now());
        send(CLI_CREATE_USER, {{"RoleName", "月光旅人"}, {"RoleType", options.role}});
        // Wins the story's first battle, which gives heroes.
        send(CLI_TASK_JUQING_OK, {{"taskId", 0}, {"TiaoZhanCount", 1}});
        growthByLevel_.emplace(1, player_.role().clone());
        director().replace(make<baseScene>());
        director().step();
    }

    void play(int days)
    {
        // The player signs in this number of hours after 8 o'clock. One of the times must be between 14 and 19 o'clock,
        // when members can sign up for a guild war.
        const std::vector<double> hours = options_.minutes > 0 ? std::vector<double>{10.5}
                                                               : std::vector<double>{0, 6.1, 12};
        std::printf(
            "day level stages stars   power heroes | won lost swept seconds health | tasks |     gold+     gold-   diamonds+ -\n");
        for (int number = 1; number <= days; ++number) {
            winsWithoutFighting_ = number <= options_.won;
            today_ = {};
            defeats_.clear(); // battles that were lost may be tried again on a new day
            const double morning = server::Clock::midnight(realm_.clock.day()) + 8 * 3600;
            for (const double hour : hours) {
                clock_.advance(std::max(0.0, morning + hour * 3600 - realm_.clock.now()));
                sessionEnd_ = options_.minutes > 0 ? playerTime() + options_.minutes * 60 : 1e18;
                signIn();
                lastGrowthState_ = {};
                session();
            }
            timed("world boss", [this] { return fightWorldBoss(); });
            printDay(number);
            for (const auto& [currency, name] : currencies)
                currencyHistory_[name].push_back({player_.amountOf(currency), today_.money[name].first,
                    today_.money[name].second});
            clock_.advance(server::Clock::midnight(realm_.clock.day() + 1) - realm_.clock.now());
        }
    }

    // Prints for each currency: the daily income and expenses in the last week, the amount that the player had after
    // each third day, and the largest sources and uses.
    void printBalance() const
    {
        constexpr std::size_t week = 7, dayStep = 3;
        std::printf("%16s %9s %9s | amount after every third day\n", "a day", "in", "out");
        for (const auto& [currency, name] : currencies) {
            const auto& days = currencyHistory_.at(name);
            const std::size_t lastDays = std::min(week, days.size());
            double in = 0, out = 0;
            for (std::size_t at = days.size() - lastDays; at < days.size(); ++at)
                in += days[at].in, out += days[at].out;
            std::printf("%16s %9.0f %9.0f |", name, in / static_cast<double>(lastDays),
                out / static_cast<double>(lastDays));
            for (std::size_t at = dayStep - 1; at < days.size(); at += dayStep)
                std::printf(" %.0f", days[at].amount);
            if (sources_.contains(name))
                printLargest("; from", sources_.at(name));
            if (uses_.contains(name))
                printLargest("; for", uses_.at(name));
            std::printf("\n");
        }
        if (!options_.more)
            return;
        constexpr double minCount = 30;
        std::printf("in the bag:");
        for (const Value& entry : player_.role()["PropData"].items())
            if (entry["count"].number() >= minCount)
                std::printf(" %.0f %s (%lld),", entry["count"].number(),
                    std::string(cfg("object", entry["id"])["name"].view()).c_str(),
                    static_cast<long long>(entry["id"].id()));
        std::printf("\n");
    }

    FirstTryCounts tries;

private:
    struct CurrencyDay {
        double amount, in, out;
    };
    std::map<std::string_view, std::vector<CurrencyDay>> currencyHistory_; // for each currency, one entry a day
    // For each currency: total income from each activity, and total expenses for each command.
    std::map<std::string_view, std::map<std::string, double>> sources_, uses_;

    static void printLargest(const char* heading, const std::map<std::string, double>& sums)
    {
        constexpr std::size_t maxShown = 4;
        std::vector<std::pair<double, std::string_view>> all;
        for (const auto& [name, sum] : sums)
            all.emplace_back(-sum, name);
        std::ranges::sort(all);
        for (std::size_t at = 0; at < std::min(maxShown, all.size()); ++at)
            std::printf("%s %s %.0f", at ? "," : heading, std::string(all[at].second).c_str(), -all[at].first);
    }

    // --- requests to the server, including those that battles send themselves ---
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
    std::vector<Value> getSimData(const Value& request) override
    {
        if (usesOldGrowth_)
            return {};
        if (request.has("collectItems"))
            request.set("collectItems", chestItems_); // reports that the player has opened all chests on the map
        const Value reply = sendWithoutDelay(request);
        if (std::ranges::find(endCommands, request["cmd"].integer()) != std::end(endCommands))
            endReply_ = reply.clone();
        return {reply};
    }

    Value sendWithoutDelay(const Value& request)
    {
        const Value sent = request.clone();
        sent.set("serialNum", ++serial_);
        std::map<std::string, double> before;
        for (const auto& [currency, name] : currencies)
            before[name] = player_.record.isRecord() ? player_.amountOf(currency) : 0;
        const double experienceBefore = player_.role()["Exp"].number();
        const Value reply = realm_.handleRequest(player_, sent);
        today_.experienceGained[activity_] += player_.role()["Exp"].number() - experienceBefore;
        for (const auto& [currency, name] : currencies)
            if (const double change = player_.amountOf(currency) - before[name]; change != 0 && activity_ == "gifts")
                today_.gifts[name] += change;
        if (const double paid = before["gold"] - player_.amountOf(Currency::Gold); paid > 0)
            today_.paid[commandName(static_cast<Command>(request["cmd"].integer()))] += paid;
        for (const auto& [currency, name] : currencies)
            if (const double change = player_.amountOf(currency) - before[name]; change != 0) {
                double& sum = change > 0
                    ? sources_[name][activity_.empty() ? "chests" : activity_]
                    : uses_[name][commandName(static_cast<Command>(request["cmd"].integer()))];
                sum += std::abs(change);
            }
        for (const auto& [currency, name] : currencies)
            if (const double change = player_.amountOf(currency) - before[name]; change != 0)
                (change > 0 ? today_.money[name].first : today_.money[name].second) += std::abs(change);
        roleChanged_ = roleChanged_ || isSuccess(reply); // a refused request changes nothing
        return reply;
    }
    Value send(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        const Value reply = sendWithoutDelay(request);
        // Refused requests take no time, because a real player sees a disabled button and does not tap it.
        if (isSuccess(reply))
            clock_.advance(secondsPerRequest);
        return reply;
    }

    // Copies the role's data from the server to the client if they have changed, because the client's functions read
    // the client's copy.
    void copyRoleToClient()
    {
        if (!std::exchange(roleChanged_, false))
            return;
        gPLAYER.setRoleData(player_.record.clone());
        dungeon::tryOpenDungeons();
        gTask.updateCurTask();
    }

    void signIn()
    {
        const Value reply = send(CLI_SELECT_USER, {{"playerId", player_.record["UserID"]}});
        AccountData = Value::record({{"AccountID", player_.account["id"]}, {"IP", "127.0.0.1"}, {"Port", 1}});
        gLocal.readRole(AccountData, player_.record["UserID"]);
        gTime.setOpenServerTime(reply["OpenServer"].number());
        copyRoleToClient();
    }

    struct SideMode {
        const char* name;
        bool (PlayerSimulation::*play)();
    };
    static const SideMode sideModes[5];
    void playSideMode(std::size_t number)
    {
        const SideMode& mode = sideModes[number % std::size(sideModes)];
        timed(mode.name, [this, &mode] { return (this->*mode.play)(); });
    }

    void session()
    {
        if (options_.minutes > 0)
            sessionEnd_ -= errandSeconds;
        const double sessionEnd = sessionEnd_;
        // With little time, the player first improves the heroes and does the day's quests. Then comes one other
        // activity, a different one each day.
        if (options_.minutes > 0) {
            timed("growing", [this] { return grow(); });
            timed("quests", [this] { return doQuests(); });
            sessionEnd_ = std::min(sessionEnd, playerTime() + options_.minutes * 15);
            playSideMode(static_cast<std::size_t>(realm_.clock.day()));
            sessionEnd_ = sessionEnd - sweepSeconds; // keeps enough time to use up the dungeon runs at the end
        }
        for (bool didSomething = true; didSomething;) {
            didSomething = timed("tasks", [this] { return doTasks(); });
            didSomething = timed("growing", [this] { return grow(); }) || didSomething;
            didSomething = didSomething || timed("stages", [this] { return fightNewStage(); });
            openChests();
            // If none of this was possible, repeats earlier stages, does quests or fights in trials.
            didSomething = didSomething || timed("again", [this] { return repeatStages(); })
                || timed("quests", [this] { return doQuests(); }) || timed("trials", [this] { return tryTrials(); });
        }
        sessionEnd_ = sessionEnd;
        while (timed("again", [this] { return repeatStages(); }))
            continue;
        // Starts a harvest, which continues while the player is offline.
        timed("trials", [this] { return tryTrials(); });
        explore();
        for (std::size_t next = 0; next < std::size(sideModes); ++next)
            playSideMode(next);
        timed("forge", [this] { return forge(); });
        timed("gods", [this] { return feedGods(); });
        timed("mall", [this] { return goShopping(); });
        timed("gifts", [this] { return takeGifts(); });
    }
    template <class F> bool timed(const char* activity, F play)
    {
        const std::string before = std::exchange(activity_, activity);
        const double began = clock::wall();
        const bool result = play();
        today_.minutes[activity] += (clock::wall() - began) / 60;
        activity_ = before;
        return result;
    }
    // Returns the current time, without the time that battles for the option behind= took.
    double playerTime() const { return clock::wall() - skippedSeconds_; }
    bool isSessionOver() const { return playerTime() >= sessionEnd_; }

    // --- daily gifts ---

    // Claims a reward, and then claims it once more to check that the server gives it only once.
    void claimReward(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        if (countIfSuccessful("gifts", send(command, fields)) && isSuccess(send(command, fields)))
            today_.claimedTwice += base::format(" %s", commandName(command));
    }
    bool takeGifts()
    {
        claimReward(CLI_GET_SAVENDAY_AWARD);
        claimReward(CLI_GET_SECONDDAY_REWARD);
        for (int meal = 1; meal <= meals::count; ++meal)
            claimReward(CLI_TILI_LINGQU, {{"id", meal}, {"cost", 0}});
        claimReward(CLI_TILI_LINGQU_EXT);
        for (int award = 1; award <= signIn::days; ++award)
            claimReward(CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", award}});
        for (int week = 1; week <= signIn::weeks; ++week)
            claimReward(CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", signIn::bonusOffset + week}});
        for (int chest = 1; chest <= activeness::chestCount; ++chest)
            claimReward(CLI_GET_EVERYDAY_ACTIVE_REWARD, {{"id", chest}});
        for (const Value& goal : cfg("target").items())
            if (goal["target_type"].integer() != growthBook::Purchase && checkState(goal).reached)
                claimReward(CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, {{"id", goal["id"]}});
        for (const activities::GoalSet& set : activities::goalSets) {
            // In the insurance activity, most rewards cost money. The free ones are claimed below.
            const bool insurance = set.load == CLI_QUAN_MING_KUANG_HUAN;
            Value goals = Value::record();
            if (set.key == activities::planKey)
                goals = cfg(base::format("plan%d", player_.buff()["MeiRiJiHua"]["LastId"].integer()));
            else if (!insurance)
                goals = cfg("activity" + std::string(set.key));
            for (const Value& goal : goals.items())
                claimReward(set.claim, {{"id", goal["id"].toText()}, {"type", set.kind}, {"objId", goal["reid1"]}});
        }
        for (int tier = 1; tier <= 11; ++tier)
            claimReward(CLI_BAOXIAN_FULI, {{"id", 5000 + tier}});
        return true;
    }

    // --- tasks ---

    bool doTasks()
    {
        bool any = false;
        for (const int clue : {gCon.TaskClueType_Trunk, gCon.TaskClueType_Branch}) {
            copyRoleToClient();
            const char* const list = clue == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask";
            for (const Value& id : gTask.getCurLogicTaskInfo()[list].clone().keysById())
                any = doTask(clue, id.id()) || any;
        }
        return any;
    }

    bool doTask(int clue, std::int64_t id)
    {
        const Value row = gTask.getCurrentStaticTaskInfo(clue, id);
        const auto type = static_cast<int>(clue);
        if (row["type"].integer() == gCon.TaskType_plot)
            send(CLI_TASK_JUQING_OK, {{"taskType", type}, {"taskId", id}});
        copyRoleToClient();
        const Value stage = row["shiJianDiTu"].id() != 0 ? row["shiJianDiTu"] : row["xiaoGuan"];
        if (!gTask.IsTaskFinish(clue, id)
            && (stage.id() == row["shiJianDiTu"].id() || !player_.role()["MissionData"][stage].missing()))
            // Fights in the task's stage, because the items that the task needs may be found only there.
            fight(stage.id(), {{"taskType", type}, {"taskId", id}});
        copyRoleToClient();
        if (!gTask.IsTaskFinish(clue, id))
            return false;
        Value chosenItem;
        for (const auto& [item, number] : row["jiangLiItems"].fields())
            if (row["keXuan"].integer() == 1)
                chosenItem = item;
        if (!isSuccess(send(CLI_TASK_FINISH, {{"taskType", type}, {"taskId", id}, {"itemId", chosenItem}})))
            return false;
        ++today_.finished;
        return true;
    }

    bool doQuests()
    {
        bool any = false;
        while (isSuccess(send(CLI_GET_NEW_DALIY_TASK)) || player_.buff()["NewDaliyTask"]["id"].id() != 0) {
            const Value quest = player_.buff()["NewDaliyTask"]["id"].clone();
            if (!fight(cfg("newDaliyTask", quest)["missionId"].id(),
                    {{"taskType", gCon.TaskClueType_Daliy}, {"taskId", quest}})
                || !isSuccess(send(CLI_NEW_DALIY_TASK_LINGQU, {{"taskId", quest}})))
                return any;
            ++today_.finished;
            any = true;
        }
        return any;
    }

    // --- improving the line-up ---

    bool grow()
    {
        copyRoleToClient();
        const std::pair growthState(player_.level(), today_.lost);
        if (std::exchange(lastGrowthState_, growthState) == growthState)
            return false; // heroes are only improved after a new level or a defeat
        growthByLevel_.try_emplace(player_.level(), player_.role().clone());
        bool any = usePotions();
        std::vector<Value> team{""};
        for (const Value& uid : lineUp().items())
            team.push_back(uid);
        reservedGold_ = 0;
        for (const Value& uid : team) {
            // Tries a breakthrough (from silver to gold rarity) before the hero gets the next grade, because each grade
            // makes the breakthrough more expensive.
            any = breakThrough(uid) || any;
            while (isDue(player_.hero(uid))
                && countIfSuccessful("advances", send(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}})))
                any = true;
            if (const Value role = player_.hero(uid); isDue(role)) {
                const Value row = server::gradeRow(player_, role);
                const std::string grade = server::gradeName(server::gradeOf(role));
                const Value materials = cfg("propsSet", row["propSet_" + grade])["props"];
                addNeededItems(materials);
                bool hasMaterials = true;
                for (const Value& material : materials.items())
                    hasMaterials = hasMaterials && player_.amountOf(material[0]) >= material[1].number();
                reservedGold_ += hasMaterials ? row["resourceNum_" + grade].number() : 0;
            }
        }
        for (const Value& uid : team) {
            const Value role = player_.hero(uid);
            const Value row = server::roleRowOf(player_, role);
            wearGear(uid, role, row);
            while (raiseStar(uid))
                any = true;
            const bool isMainRole = uid.view().empty();
            const Command learnSkill = isMainRole ? CLI_MAINROLE_UPLEVEL_SKILL : CLI_MERCENARY_UPLEVEL_SKILL;
            const Command learnTalent = isMainRole ? CLI_MAINROLE_STUDY_TALENT : CLI_MERCENARY_STUDY_TALENT;
            for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4", "skill5"})
                while (row[slot].id() != 0 && !(isMainRole && slot == std::string_view("coreskill"))
                    && countIfSuccessful("skills", send(learnSkill, {{"mercenaryUID", uid}, {"skillId", row[slot]}})))
                    any = true;
            for (int tier = 1; tier <= 6; ++tier) {
                const Value talent = row[base::format("talent%d", tier)][0];
                if (countIfSuccessful("talents",
                        send(learnTalent, {{"mercenaryUID", uid}, {"idx", tier}, {"skillId", talent}})))
                    any = true;
            }
        }
        for (const Value& uid : team) {
            for (int slot = 1; slot <= glyphs::slotCount; ++slot)
                while (isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_UP_STAGE)
                    && countIfSuccessful("glyph stages", send(CLI_DIAOWEN_JINJIE, {{"uid", uid}, {"pos", slot}})))
                    continue;
            strengthenGlyphs(uid);
        }
        carveGlyphs(team);
        return any;
    }

    void addNeededItems(const Value& items)
    {
        for (const Value& item : items.items())
            neededItems_[item[0].id()] = item[1].number();
    }

    bool breakThrough(const Value& uid)
    {
        const Value role = player_.hero(uid), row = cfg("tupo", server::roleRowOf(player_, role)["id"]);
        const auto [quality, stage] = server::gradeOf(role);
        if (row.isRecord() && role["Rarity"].integer() == 2 && row["tupolevel"].integer() <= player_.level()) {
            const Value price = cfg("tupocailiao", gCon.qualityStageOfLevel(quality, stage));
            neededItems_[row["tuposuipianid"].id()] = price["suipianxiaohao"].number();
        }
        return countIfSuccessful("breakthroughs", send(CLI_TU_PO, {{"uid", uid}}));
    }

    static bool isDue(const Value& role)
    {
        const server::Grade grade = server::gradeOf(role);
        return grade.quality <= static_cast<int>(server::qualityNames.size())
            && cfg("newstagegrow", 1)["level_" + server::gradeName(grade)].integer() <= role["Lev"].integer();
    }

    // Takes a hero one step closer to the next star. Crafts and puts on the equipment that this needs.
    bool raiseStar(const Value& uid)
    {
        const Value role = player_.hero(uid);
        const Value stars = cfg("newstargrow",
            cfg("roleattribute", server::roleRowOf(player_, role)["attribute"])["newStarGrowId"]);
        const Value step = cfg("newstargrowset", stars[base::format("star%dIdSet", role["Star"].integer())]);
        const auto starStage = role["StarStage"].integer();
        if (player_.level() < cfg("systemFunction", 24)["clickLevel"].integer())
            return false;
        if (const double price = step[base::format("resourceNum_%d", starStage)].number();
            price > player_.amountOf(Currency::EvolveStones))
            return neededItems_[Currency::EvolveStones] = price, false;
        if (!canSpare(step[base::format("gold_%d", starStage)].number()))
            return false;
        send(CLI_MERCENARY_ADD_EQUIPSET, {{"mercenaryUID", uid}, {"equipType", 0}});
        for (int slot = 1; slot <= 8; ++slot) {
            const Value pieces = cfg("suitEquip", step[base::format("equip_%d", starStage)]);
            const Value piece = pieces[base::format("equip%d", slot)];
            if (role["UpStageEquip"][slot - 1].id() == 0
                && (!isSuccess(send(CLI_COMPOSITION_ITEM, {{"id", piece}}))
                    || !isSuccess(send(CLI_MERCENARY_ADD_EQUIPSET, {{"mercenaryUID", uid}, {"equipType", slot}})))) {
                neededItems_[121000 + cfg("object", piece)["quality"].integer()] = 8;
                today_.missingPiece = base::format("%s lacks piece %d of star %d.%d", uid, slot,
                    role["Star"].integer(), starStage);
                return false;
            }
        }
        return countIfSuccessful("stars", send(CLI_MERCENARY_UPSTAR, {{"mercenaryUID", uid}}));
    }

    // Puts on the best enchanting gear that fits, and upgrades each worn piece of gear by one level.
    void wearGear(const Value& uid, const Value& role, const Value& row)
    {
        constexpr int fragments = 63, enough = 10;
        for (const auto& [bag, entry] : player_.role()["PropData"].clone().fields())
            if (cfg("object", entry["id"])["type"].integer() == fragments && entry["count"].number() >= enough)
                countIfSuccessful("pieces", send(CLI_COMPOSITION_ITEM, {{"id", entry["id"].id() + 1}}));
        const Value wanted = role["FuMo"].clone();
        for (int slot = 0; slot < enchanting::slotCount; ++slot)
            for (const Value& entry : player_.role()["PropData"].items())
                if (const Value piece = cfg("object", entry["id"]);
                    enchanting::canWear(row, piece, ENCHANT_POS_TYPE[slot])
                    && enchanting::isBetter(piece, cfg("object", wanted[slot])) && wanted.indexOf(entry["id"]) < 0)
                    wanted.set(slot, entry["id"]);
        for (int slot = 0; slot < enchanting::slotCount; ++slot)
            if (wanted[slot].id() != role["FuMo"][slot].id()) {
                const Value gear = role["FuMo"].clone();
                gear.set(slot, wanted[slot]);
                countIfSuccessful("gear", send(CLI_FUMO_INSTALL, {{"uid", uid}, {"pos", gear}}));
            }
        for (int slot = 1; slot <= enchanting::slotCount; ++slot)
            if (const Value price = cfg("EnchantMaterial", role["FuMo"][slot - 1]);
                price.isRecord() && canSpare(price["Gold"].number())) {
                countIfSuccessful("enchantments", send(CLI_FUMO_FUNCITON, {{"uid", uid}, {"pos", slot}}));
                addNeededItems(Value::list({price["EnchantMaterial2"]}));
            }
    }

    // Returns whether this amount can be spent. Gold that is reserved for the next grades of heroes must not be spent,
    // but up to a fifth of all gold always can.
    bool canSpare(double gold) const
    {
        return gold <= std::max(player_.amountOf(Currency::Gold) - reservedGold_, player_.amountOf(Currency::Gold) / 5);
    }
    bool isSmallExpense(double gold) const { return gold <= player_.amountOf(Currency::Gold) / 10; }

    // Carves the glyphs of the whole team evenly, because a hero gets an additional bonus that depends on the lowest of
    // the hero's glyphs.
    void carveGlyphs(const std::vector<Value>& team)
    {
        for (const std::int64_t ink : glyphs::inkItems)
            while (isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_CARVED) && player_.amountOf(ink) > 0) {
                Value lowest, owner;
                int place = 0;
                for (const Value& uid : team)
                    for (int slot = 0; slot < glyphs::slotCount; ++slot)
                        if (const Value glyph = player_.hero(uid)["glyphsGroup"][slot];
                            glyph["Carvedlevel"].integer() < glyphs::maxCarved
                            && (lowest.missing() || glyph["CarvedExp"].number() < lowest["CarvedExp"].number()))
                            lowest = glyph, owner = uid, place = slot + 1;
                if (lowest.missing())
                    return;
                const auto glyphCount = static_cast<double>(glyphs::slotCount * team.size());
                const Value request = Value::record({{"cmd", CLI_JING_DIAO_UP}, {"uid", owner}, {"pos", place},
                    {"id", ink}, {"num", std::ceil(player_.amountOf(ink) / glyphCount)}});
                if (!countIfSuccessful("carvings", sendWithoutDelay(request)))
                    return;
            }
    }

    void strengthenGlyphs(const Value& uid)
    {
        const Value role = player_.hero(uid), glyphs = role["glyphsGroup"];
        bool any = player_.level() >= cfg("systemFunction", 31)["clickLevel"].integer();
        const std::int64_t steps = player_.level() < cfg("commondata", "glyphsEnhancing")["value"].integer() ? 1 : 5;
        while (std::exchange(any, false))
            for (int slot = 0; slot < glyphs::slotCount; ++slot) {
                const Value glyph = glyphs[slot];
                const auto level = glyph["Attributelevel"].integer();
                const double price = glyphs::nextLevelPrice(cfg("StrengthenConsume"), level, glyph["Stage"]);
                if (level + steps > 2 * role["Lev"].integer()
                    || !isSmallExpense(10.0 * static_cast<double>(steps) * price))
                    continue;
                const Value levels = Value::list({0, 0, 0, 0, 0, 0});
                levels.set(slot, level + steps);
                const Value request = Value::record({{"cmd", CLI_DIAO_WEN_UP}, {"uid", uid}, {"up", levels}});
                if (countIfSuccessful("glyphs", sendWithoutDelay(request)))
                    any = true;
            }
    }

    // --- rewards that can be claimed ---

    void openChests()
    {
        for (const Value& mission : player_.role()["MissionData"].clone().items())
            if (mission["getStarNum"].integer() > 0 && mission["baoXiang"].integer() != 1
                && cfg("mission", mission["id"]).has("mapchest"))
                countIfSuccessful("chests", send(CLI_FUBEN_BAOXIANG_LINGQU, {{"id", mission["id"]}}));
        for (const auto& [map, progress] : player_.role()["MissionMapData"].clone().fields())
            if (progress["tongGuan"].integer() == 1 && progress["isGetRewards"].integer() != 1)
                countIfSuccessful("chests", send(CLI_PVEDUNGEON_GETREWARD, {{"missionMapId", map}}));
        for (const auto& [id, state] : send(CLI_CHENGJIU_LOAD)["chengjiu1"].clone().fields())
            if (state["Finish"].integer() == 1 && state["LingQu"].integer() != 1)
                countIfSuccessful("achievements", send(CLI_CHENGJIU_LINGQU, {{"id", id}}));
        for (const Value& letter : player_.record["Mails"]["list"].clone().items())
            if (!letter["attach"].text().empty())
                countIfSuccessful("letters", send(CLI_PICK_UP_FUJIAN, {{"id", letter["id"]}}));
    }

    // Takes everything that is free, and buys what the heroes need as long as plenty of money is left.
    bool goShopping()
    {
        if (options_.pays && player_.buff()["MonthCard"].number() < realm_.clock.now()) {
            constexpr int monthCard = 201001;
            const Value order = send(CLI_REQUEST_TRADE_NO, {{"id", monthCard}}).clone();
            countIfSuccessful("payments", send(CLI_CHONG_ZHI, {{"intradeno", order["outtradeno"]}}));
            send(CLI_GET_FIRST_CHARGE_REWARD, {{"id", 1}});
        }
        for (const int card : {1, 2})
            send(CLI_CARD_LINGQU, {{"type", card}});
        send(CLI_VIP_MEI_RI);
        send(CLI_VIP_LI_BAO, {{"Lev", 0}});
        for (const int pack : {1, 2})
            countIfSuccessful("free packs", send(CLI_TUIJIAN_BUY, {{"id", pack}, {"buyType", 0}}));
        while (countIfSuccessful("ticket packs", send(CLI_TUIJIAN_BUY, {{"id", 4}, {"buyType", 1}})))
            continue;
        buy("packs", CLI_TUIJIAN_BUY, {{"id", 2}, {"buyType", 1}}, 1000);
        // Buys ten packs at once, but only while plenty of gold is left.
        while (canSpare(3e6) && countIfSuccessful("ten packs", send(CLI_TUIJIAN_BUY, {{"id", 7}, {"buyType", 1}})))
            continue;
        for (const Value& item : cfg("stagemarket").keysById())
            countIfSuccessful("goods for tiers", send(CLI_JIEWEI_SHOP, {{"id", item}}));
        copyRoleToClient();
        for (const Value& hero : cfg("newsummonbook").items())
            if (canSummon(hero))
                countIfSuccessful("summoned heroes", send(CLI_TUJIAN_CALL_ROLE, {{"id", hero["heroid"]}}));
        for (const Value& life : player_.role()["LifeList"].clone().items())
            if (!creatures::isActive(life))
                countIfSuccessful("activated creatures", send(CLI_TUJIAN_ACTIVE_LIFE, {{"uid", life["uid"]}}));
        while (buy("ten silver packs", CLI_TUIJIAN_BUY, {{"id", 5}, {"buyType", 1}}, 3500))
            continue;
        const Value sale = send(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].clone();
        for (const auto& [id, entry] : sale.fields()) {
            const Value row = cfg("library", entry["id"]);
            const double reserve = 800 + row["present"].number();
            while (needsItem(row["item1id"])
                && buy("offers", CLI_MEIRI_XIANSHI_BUY, {{"id", id}, {"itemId", row["item1id"]}}, reserve))
                continue;
        }
        for (const Value& shop : cfg("goblin_mall").items())
            for (const Value& goods : shop["sale_goods_set"].items()) {
                const Value row = cfg("goblin_goods", goods[0]);
                while (needsItem(row["prop_id"])
                    && player_.amountOf(Currency::EvolveStones) > 2 * neededItems_[Currency::EvolveStones] + 1000
                    && countIfSuccessful("goblin's goods",
                        send(CLI_BUY_DIJING, {{"shopid", shop["id"]}, {"propid", row["id"]}, {"num", 1}})))
                    continue;
            }
        sellSurplus();
        buyFromShop(CLI_GET_HEISHI_LIST, CLI_HEISHI_BUY, CLI_HEISHI_SHUAXIN, "heiShi");
        buyFromShop(CLI_GET_JUNXU_LIST, CLI_JUNXU_BUY, CLI_JUNXU_SHUAXIN, "JunXu");
        buyFromShop(CLI_GET_LMSDSHOP_LIST, CLI_LMSDSHOP_BUY, CLI_LMSDSHOP_SHUAXIN, "LMSDShop");
        buyFromShop(CLI_GET_KAOGU_LIST, CLI_KAOGU_BUY, CLI_KAOGU_SHUAXIN, "WuQiShop");
        // Buys the dwarfs' treasure hunt again and again, because its rewards are worth more than the diamonds it
        // costs.
        while (player_.amountOf(Currency::Diamonds) > 600
            && countIfSuccessful("treasure hunts", send(CLI_AI_REN_XUN_BAO)))
            continue;
        return true;
    }

    // Returns how many of an item the player should keep. Some items are found all the time, but only a limited number
    // is needed.
    double countToKeep(std::int64_t item)
    {
        constexpr std::int64_t breakingStone = 70;
        constexpr std::pair<std::int64_t, double> limits[] = {{54, 300}, {55, 300}, {56, 300}, {57, 300},
            {58, 100}, {59, 800}, {60, 100}, {121001, 100}, {121002, 100}, {121003, 100}, {121004, 100},
            {121005, 100}, {173, 500}};
        if (const auto found = std::ranges::find(limits, item, &std::pair<std::int64_t, double>::first);
            found != std::end(limits))
            return found->second;
        bool keepsAll = item != breakingStone || mayBreakThrough(player_.role());
        for (const Value& hero : player_.role()["MercenaryData"].items())
            keepsAll = keepsAll || mayBreakThrough(hero);
        return keepsAll ? 1e9 : 0;
    }
    bool mayBreakThrough(const Value& role) // whether the hero can rise from silver to gold rarity, now or later
    {
        constexpr int silver = 2;
        return role["Rarity"].integer() == silver && cfg("tupo", server::roleRowOf(player_, role)["id"]).isRecord();
    }

    // Turns shards of heroes that the player already has into dust, and sells items of which there are too many. Also
    // crafts shovels from shovel parts, and uses them.
    void sellSurplus()
    {
        constexpr int shards = 30, pieces = 14, maxPieces = 20, parts = 96, shovel = 1350010;
        for (const auto& [uid, entry] : player_.role()["PropData"].clone().fields()) {
            const Value item = cfg("object", entry["id"]);
            if (item["type"].integer() == shards) {
                const Value request = Value::record({{"cmd", CLI_RESOLVE_SINGLE_CALL_STONE}, {"uid", uid},
                    {"count", entry["count"]}});
                for (const Value& book : cfg("newsummonbook").items())
                    if (const Value hero = player_.findHero(book["heroid"].id());
                        book["herofragment"].id() == item["id"].id() && hero.isRecord() && !mayBreakThrough(hero))
                        countIfSuccessful("kinds of shards dissolved", sendWithoutDelay(request));
                continue;
            }
            const bool isUsedPiece = item["type"].integer() == pieces && isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE);
            const double surplus = entry["count"].number() - (isUsedPiece ? maxPieces : countToKeep(item["id"].id()));
            if (surplus > 0)
                countIfSuccessful("kinds of items sold",
                    sendWithoutDelay(Value::record({{"cmd", CLI_SALE_PROPS}, {"uid", uid}, {"count", surplus}})));
        }
        while (isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::KAOGU) && player_.amountOf(parts) >= 100
            && isSuccess(sendWithoutDelay(Value::record({{"cmd", CLI_COMPOSITION_ITEM}, {"id", shovel}}))))
            continue;
        for (const auto& [uid, entry] : player_.role()["PropData"].clone().fields()) {
            const double count = entry["id"].id() == shovel ? entry["count"].number() : 0;
            for (double remaining = count; remaining > 0; --remaining)
                countIfSuccessful("shovels",
                    sendWithoutDelay(Value::record({{"cmd", CLI_USE_ITEM}, {"uid", uid}, {"count", 1}})));
        }
    }

    bool needsItem(const Value& item)
    {
        if (const auto wanted = neededItems_.find(item.id()); wanted != neededItems_.end())
            return player_.amountOf(item) < wanted->second;
        for (const Value& book : cfg("newsummonbook").items())
            if (book["herofragment"].id() == item.id())
                return player_.findHero(book["heroid"].id()).missing();
        return !getHeroListCanUseEqu(item).empty();
    }

    // Buys the goods that the heroes need, and then other goods if they are sold for the shop's own currency. Uses
    // tickets, each of which replaces the shop's goods by new ones.
    void buyFromShop(Command listCommand, Command buyCommand, Command refreshCommand, const char* record)
    {
        constexpr int ticketsToKeep = 10;
        for (int times = 3; times > 0; --times) {
            buyFromShop(listCommand, buyCommand, record);
            if (player_.amountOf(ItemId::RefreshCard) <= ticketsToKeep
                || !countIfSuccessful("shop refreshes", send(refreshCommand)))
                return;
        }
    }
    void buyFromShop(Command listCommand, Command buyCommand, const char* record)
    {
        copyRoleToClient();
        const Value offers = send(listCommand)[record]["propGroup"].clone();
        const bool hasPages = offers[0].isList();
        const auto isShopCurrency = [](const Value& currency) {
            return currency.id() != Currency::Gold && currency.id() != Currency::Diamonds
                && currency.id() != Currency::EvolveStones;
        };
        const auto isWorthBuying = [&](const Value& item, bool needed) {
            const Value currency = item["costType"];
            const bool isForSale = item["count"].number() > 0;
            if (!isForSale || !(needed ? needsItem(item["id"]) : isShopCurrency(currency)))
                return false;
            // Buys the item only if the player owns this many times its price.
            const int priceFactor = !isShopCurrency(currency) ? 10 : needed ? 1 : 3;
            return player_.amountOf(currency) >= item["cost"].number() * priceFactor;
        };
        for (const bool needed : {true, false})
            for (std::size_t page = 0; page < (hasPages ? offers.size() : 1); ++page) {
                const Value goods = hasPages ? offers[page] : offers;
                for (std::size_t place = 0; place < goods.size(); ++place) {
                    const Value item = goods[place];
                    if (!isWorthBuying(item, needed))
                        continue;
                    const Value reply
                        = send(buyCommand, {{"type", page + 1}, {"idx", place + 1}, {"id", item["id"]}});
                    if (countIfSuccessful(record, reply))
                        item.set("count", 0);
                }
            }
    }

    // --- other modes ---

    bool isUnlocked(int system) const { return player_.level() >= cfg("systemFunction", system)["clickLevel"].integer(); }

    // Plays a battle that is not part of the story, such as one in the dragon temple. The battle itself reports its
    // result to the server. `place` is its name in the output.
    bool fightInMode(const char* place, const char* mode, const Value& setUp)
    {
        copyRoleToClient();
        for (int steps = 30; steps > 0; --steps)
            director().step();
        const Outcome outcome = mode == std::string_view(battleMode::stage)
            ? playStage(setUp["missionId"].id(), mode, setUp)
            : playBattle(mode, setUp);
        today_.seconds += outcome.seconds;
        ++(outcome.won ? today_.won : today_.lost);
        today_.health += outcome.health;
        if (options_.fights)
            std::printf("    %s %lld: %s, level %lld, %.0f s, %.0f %% health\n", place,
                static_cast<long long>(setUp["missionId"].id()), outcome.won ? "won" : "LOST",
                static_cast<long long>(player_.level()), outcome.seconds, outcome.health * 100);
        return outcome.won;
    }
    Value setUpFor(const Value& stage)
    {
        sPVEEmbattle = lineUp();
        return Value::record({{"missionId", stage}, {"carry", Value::list()}, {"mercenaryList", sPVEEmbattle.clone()},
            {"dropList", Value::list()}});
    }

    // Fights from floor to floor in the dragon temple. Then resets the temple and starts to sweep it: floors that the
    // player has won before are won again without battles, while the player does something else.
    bool fightInTemple()
    {
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::DRAGON_TOWER))
            return false;
        const auto state = [this](const char* field) { return player_.buff()["LongMianShenDian"][field].integer(); };
        countIfSuccessful("sweeps", send(CLI_LMSD_SAODANG_END));
        while (!isSessionOver()) {
            const std::int64_t floor = state("CurrLayer") + 1;
            const std::int64_t first = cfg("dragonTemple", floor)["baseFloor"].integer();
            const Value buffs = Value::list();
            for (std::int64_t at = first; at < floor; ++at)
                buffs.push(cfg("dragonTemple", at)["buff1"]);
            if (winsWithoutFighting_ && floor > player_.level())
                break;
            const Value start = send(CLI_LMSD_START, {{"SkillBuff", buffs}, {"money", 0}});
            if (!isSuccess(start))
                break;
            if (winsWithoutFighting_) {
                countIfSuccessful("floors", send(CLI_LMSD_END, {{"win", 1}, {"flag", start["flag"]}}));
                continue;
            }
            const Value setUp = setUpFor(cfg("dragonTemple", floor)["missionID"]);
            sDTEmbattle = sPVEEmbattle.clone();
            setUp.set("dragonTemple", true);
            today_.improvements["floors"] += fightInMode("temple", battleMode::stage, setUp);
        }
        if (state("ChongZhiCount") > 0 && isSuccess(send(CLI_LMSD_CHONG_ZHI)))
            send(CLI_LMSD_SAODANG_START);
        return true;
    }

    // Digs at the last dig site that the player has unlocked. Then deals with everything that was found: opens chests,
    // buys from merchants and fights bosses.
    bool dig()
    {
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::KAOGU))
            return false;
        const auto state = [this] { return player_.buff()["KaoGu"]; };
        const Value sites = Value::list();
        for (const Value& id : cfg("archaeology").keysById())
            sites.insert(0, id);
        for (const Value& site : sites.items())
            while (!isSessionOver() && countIfSuccessful("digs", send(CLI_KAOGU_ENTER, {{"id", site}})))
                countIfSuccessful("chests for digging",
                    send(CLI_KAOGU_BAOXIANG, {{"id", digging::nextChest(cfg("archaeologySurprise"), state())["id"]}}));
        for (const Value& key : state()["QiYu"].clone().keysById()) {
            const Value event = cfg("archaeologyEvent", state()["QiYu"][key.view()]["id"]);
            switch (event["eventClass"].integer()) {
            case digging::Chest:
                countIfSuccessful("chests from the ground", send(CLI_QIYU_BAOXIANG1, {{"key", key}}));
                break;
            case digging::ThreeChests:
                countIfSuccessful("chests from the ground", send(CLI_QIYU_BAOXIANG2, {{"key", key}, {"idx", 1}}));
                break;
            case digging::Merchant:
                if (needsItem(cfg("archaeologyMarketEvent", event["eventClassID"])["field1"]))
                    buy("goods of merchants", CLI_QIYU_BUY_ITEM, {{"key", key}}, 1500);
                break;
            case digging::Boss:
                if (!isSessionOver() && !winsWithoutFighting_ && foughtDigBosses_.insert(key.id()).second
                    && isSuccess(send(CLI_QIYU_ZHANDOU_START, {{"key", key}}))) {
                    const Value setUp = setUpFor(cfg("archaeologyBattleEvent", event["eventClassID"])["missionId"]);
                    setUp.set("eventUid", key);
                    fightInMode("dig site", battleMode::stage, setUp);
                }
            }
        }
        return true;
    }

    // Does everything in the guild: donates, collects the gifts and the winnings at dice, signs up for the war, fights
    // in a raid and bids in the auctions.
    bool helpGuild()
    {
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::UNION))
            return false;
        if (player_.buff()["GongHui"]["id"].id() == 0)
            for (const Value& guild : send(CLI_GONGHUI_LIST)["data"].clone().items())
                if (guild["shenHe"].integer() == 0 && isSuccess(send(CLI_GONGHUI_REQUEST, {{"id", guild["id"]}})))
                    break;
        raided_ = false;
        countIfSuccessful("guild's gifts", send(CLI_GONGHUI_JUANZENG, {{"type", 1}}));
        countIfSuccessful("guild's gifts", send(CLI_GONGHUI_MEIRI));
        send(CLI_GONGHUI_SHAIZI_LINGQU);
        countIfSuccessful("rewards of guild wars", send(CLI_UNION_BATTLE_GET_REWARD));
        countIfSuccessful("sign-ups for guild wars",
            send(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", lineUp()}}));
        for (const Value& map : cfg("guilddungeonsmap").items())
            for (int at = 1; !isSessionOver() && !winsWithoutFighting_ && !raided_
                && map.has(base::format("guildmissionId%d", at));) {
                const Value mission = map[base::format("guildmissionId%d", at)];
                const Value start = send(CLI_GONGHUI_MISSION_START, {{"missionId", mission}, {"mapId", map["id"]}});
                if (!isSuccess(start)) {
                    ++at;
                    continue;
                }
                const Value setUp = setUpFor(mission);
                for (const char* field : {"hash", "zdInfo", "Hp"})
                    setUp.set(field, start[field]);
                fightInMode("raid", battleMode::guildRaid, setUp);
                // One raid in each session is enough, because raids take long.
                raided_ = countIfSuccessful("raids", endReply_);
            }
        const Value sale = send(CLI_GONGHUI_DKP_SHOP).clone();
        points_ = sale["DKP"].number();
        for (const Value& lot : sale["DKPShop"].items())
            if (needsItem(lot["id"]) || points_ > 2 * lot["yikou"].number())
                if (const Value sold = send(CLI_GONGHUI_DKP_JINGPAI, {{"Flag", lot["Flag"]}, {"DKP", lot["yikou"]}});
                    countIfSuccessful("auctions", sold))
                    points_ = sold["DKP"].number();
        return true;
    }

    bool forge()
    {
        constexpr int plainFire = 1, maxBlows = 5;
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::PRODUCE))
            return false;
        while (countIfSuccessful("items forged", send(CLI_DAZAO_FUNCTION, {{"type", plainFire}, {"num", maxBlows}})))
            countIfSuccessful("jewels", send(CLI_DAZAO_ZHIZUO));
        for (const bool needed : {true, false}) // needed jewels first; others are used to improve the worn ones
            for (const Value& row : cfg("CloakExchange").items())
                if ((needed ? needsItem(row["CloakID"]) : row["ID"].integer() > 1)
                    && countIfSuccessful("jewels for craftsman points",
                        send(CLI_DAZAO_PIFENG, {{"id", row["ID"]}, {"count", 1}})))
                    return true;
        return false;
    }

    // Wakes all old gods that can be woken, and improves them one after the other.
    bool feedGods()
    {
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD))
            return false;
        const double goldToKeep = 0.7 * player_.amountOf(Currency::Gold); // gold that is kept for heroes
        for (const Value& god : cfg("godmain").keysById()) {
            countIfSuccessful("woken gods", send(CLI_GUSHEN_WAKEUP, {{"id", god}}));
            while (player_.amountOf(Currency::Gold) > goldToKeep && canSpare(0)
                && (countIfSuccessful("gods' runes", send(CLI_GUSHEN_JINJIE, {{"id", god}}))
                    || countIfSuccessful("gods' stars", send(CLI_GUSHEN_SHENGXING, {{"id", god}}))))
                continue;
            for (int slot = 1; slot <= oldgods::gemSlots; ++slot)
                while (countIfSuccessful("gods' gems", send(CLI_GUSHEN_JEWEL_UPGRADE, {{"id", god}, {"pos", slot}})))
                    continue;
        }
        return true;
    }

    // Fights against the world boss, who appears late in the evening. With the option minutes=, the simulated player is
    // offline at this time, so there is no fight.
    bool fightWorldBoss()
    {
        const worldboss::Window window = worldboss::nextWindow(cfg("worldBossTime"), realm_.clock.now());
        const Value boss = cfg("mercenary", window.boss);
        if (!isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS) || options_.minutes > 0 || winsWithoutFighting_
            || server::Clock::dayOf(window.opensAt) != realm_.clock.day())
            return false;
        clock_.advance(std::max(0.0, window.opensAt + 60 - realm_.clock.now()));
        double damageInFirstBattle = 0; // the player's damage to the boss
        for (;;) { // repeats the fight until the boss is dead or disappears
            const Value info = send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}}).clone();
            const Value start = send(CLI_WORLDBOSS_START, {{"id", window.boss}}).clone();
            if (realm_.clock.now() >= window.closesAt || info["Hp"].number() <= 0)
                break;
            if (!isSuccess(start)) {
                constexpr double pauseSeconds = 15;
                clock_.advance(pauseSeconds);
                continue;
            }
            const Value setUp = setUpFor(boss["mission"]);
            setUp.set("idx", window.boss);
            setUp.set("bossId", boss["BossId"]);
            setUp.set("hp", info["Hp"]);
            setUp.set("flag", start["Flag"]);
            setUp.set("bossAttiId", cfg("BOSSlevel", info["Lev"])["BOSSAttribute"]);
            setUp.set("embattle", sPVEEmbattle.clone());
            fightInMode("world boss", battleMode::worldBoss, setUp);
            today_.worldBossFights += countIfSuccessful("world boss battles", endReply_);
            if (damageInFirstBattle == 0)
                damageInFirstBattle = send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}})["ShangHai"].number();
        }
        clock_.advance(std::max(0.0, window.closesAt - realm_.clock.now()));
        today_.worldBossRank = send(CLI_WORLDBOSS_LOAD, {{"id", window.boss}})["MingCi"].integer();
        today_.rankAfterOneFight = 1;
        for (const auto& [playerId, damage] :
            realm_.sharedRecord("worldBoss")[std::to_string(window.boss)]["hurt"].fields())
            today_.rankAfterOneFight += playerId.id() != player_.record["UserID"].id()
                && damage.number() > damageInFirstBattle;
        // Trophies are spent on other things only when the player has all heroes that trophies can buy.
        bool hasAllHeroes = true;
        for (const Value& row : cfg("mercenary").items())
            if (const Value trophies = cfg(row["ExchangeProp"].view()); trophies.isRecord())
                hasAllHeroes = hasAllHeroes
                    && player_.findHero(cfg("object", trophies[1]["ExchangeOutput"])["role_id"].integer()).isRecord();
        for (const Value& trophy : cfg(boss["ExchangeProp"].view()).keysById())
            if (trophy.id() == 1 || hasAllHeroes)
                countIfSuccessful("trophies", send(CLI_WORLDBOSS_DUIHUAN, {{"id", window.boss}, {"itemId", trophy}}));
        return true;
    }

    // Collects the rewards of expeditions, and sends heroes on new expeditions, the most valuable ones first.
    // Expeditions continue while the player does something else.
    void explore()
    {
        for (const Value& id : player_.buff()["RiChang"]["CurrRun"].clone().keysById())
            if (isSuccess(send(CLI_RICHANG_LINGQU, {{"id", id}}))) {
                const auto stars = player_.buff()["RiChang"]["CurrRun"][id.view()]["Star"].integer();
                ++today_.improvements[base::format("expeditions with %d stars", std::max<std::int64_t>(0, stars))];
            }
        Value board = send(CLI_GET_RICHANG_LIST)["RiChang"].clone(), idle = lineUp();
        const auto hasOnlyPoorOnes = [&board] {
            for (const Value& run : board["CurrRun"].items())
                if (run["finish"].integer() != 1)
                    return false;
            for (const Value& id : board["WaitList"].items())
                if (cfg("dailytask", id)["rarity"].integer() >= 4)
                    return false;
            return true;
        };
        // Buys at most two new lists of expeditions a day, because further lists are expensive.
        while (player_.level() >= cfg("systemFunction", 27)["clickLevel"].integer() && hasOnlyPoorOnes()
            && board["Count"].integer() < 2 && buy("expedition lists bought", CLI_SHUAXIN_RICHANG))
            board = player_.buff()["RiChang"].clone();
        const Value tasks = board["WaitList"];
        tasks.sort([](const Value& one, const Value& other) {
            const auto worth = [](const Value& id) {
                return std::pair(cfg("dailytask", id)["rarity"].integer(), cfg("dailytask", id)["lvl"].integer());
            };
            return worth(one) > worth(other);
        });
        for (const Value& id : tasks.items()) {
            const Value team = Value::list(), remaining = Value::list();
            for (const Value& uid : idle.items())
                static_cast<std::int64_t>(team.size()) < cfg("dailytask", id)["heroNum"].integer()
                    ? team.push(Value::record({{"uid", uid}}))
                    : remaining.push(uid);
            const Value forecast = send(CLI_COMPUTER_RICHANG, {{"id", id}, {"list", team}}).clone();
            if (isSuccess(send(CLI_RICHANG_EXEC, {{"id", id}, {"list", team}}))) {
                idle = remaining;
                if (options_.fights) {
                    const Value task = cfg("dailytask", id);
                    std::printf(
                        "    expedition of rarity %lld, level %lld: %lld %% chance of success, %.2f times the required power\n",
                        static_cast<long long>(task["rarity"].integer()), static_cast<long long>(task["lvl"].integer()),
                        static_cast<long long>(forecast["chengGongLv"].integer()),
                        forecast["zhanDouLi"].number() / cfg("enemyset", task["enemySet"])["ability"].number());
                }
            }
        }
    }
    bool countIfSuccessful(const char* label, const Value& reply)
    {
        today_.improvements[label] += isSuccess(reply);
        return isSuccess(reply);
    }

    // Gives each experience potion to the hero with the least experience.
    bool usePotions()
    {
        constexpr int potion = 11;
        bool any = false;
        for (const auto& [uid, entry] : player_.role()["PropData"].clone().fields()) {
            if (cfg("object", entry["id"])["type"].integer() != potion)
                continue;
            for (std::int64_t remaining = entry["count"].integer(); remaining > 0; --remaining) {
                Value weakest;
                for (const Value& hero : lineUp().items())
                    if (const Value record = player_.hero(hero);
                        record["Lev"].integer() < player_.level()
                        && (weakest.missing() || record["Exp"].number() < player_.hero(weakest)["Exp"].number()))
                        weakest = hero;
                if (weakest.missing())
                    return any;
                // No time passes, because a real player uses many potions quickly by holding the button.
                const Value request = Value::record(
                    {{"cmd", CLI_USE_ITEM}, {"uid", uid}, {"count", 1}, {"mercenaryUID", weakest}});
                if (!countIfSuccessful("potions", sendWithoutDelay(request)))
                    return any;
                any = true;
            }
        }
        return any;
    }

    // --- fights ---

    // Returns the uids of the strongest heroes, as many as the line-up has places for.
    Value lineUp()
    {
        copyRoleToClient();
        std::vector<std::pair<double, Value>> heroes;
        for (const Value& hero : sMercenaryData.value().items())
            heroes.emplace_back(-gFun.attributes->force(hero["uid"].view(), gCon.role_attributeCalculate_grow), hero["uid"]);
        std::ranges::stable_sort(heroes, {}, [](const auto& entry) { return entry.first; });
        const Value uids = Value::list();
        for (const auto& [force, uid] : heroes)
            if (static_cast<int>(uids.size()) + 1 < LineUp::unlockedPlaces())
                uids.push(uid);
        return uids;
    }

    // Wins at most one new stage. The caller then continues with the tasks, because one of them may need a fight in
    // the next stage.
    bool fightNewStage()
    {
        for (const int type : {DUNGEON_TYPE::NORMAL, DUNGEON_TYPE::HERO, DUNGEON_TYPE::DIFFCULT}) {
            copyRoleToClient();
            if (const std::int64_t stage = dungeon::getCurrMissionIdByType(type);
                stage != 0 && !dungeon::isMissionComplete(stage) && fight(stage))
                return true;
        }
        return false;
    }

    // Fights in trials that do not have all stars yet, the hardest first, until one is won. If none can be won, sends
    // heroes to harvest in the best trial that has been won.
    bool tryTrials()
    {
        const Value state = player_.buff()["ShiLian"];
        if (state["Type"].integer() != 0 && !countIfSuccessful("harvests", send(CLI_SHILIAN_END, {{"win", 1}})))
            return false; // the heroes are still harvesting
        std::vector<std::pair<std::int64_t, Value>> trials;
        Value best;
        for (const Value& row : cfg("Trial").items())
            for (int difficulty = 1; difficulty <= 5; ++difficulty) {
                const auto stars = state["MissionData"][row["ID"].toText()]["Star"][difficulty - 1].integer();
                if (stars > 0)
                    best = Value::record({{"id", row["ID"]}, {"nandu", difficulty}});
                if (stars < 3 && row[base::format("mission%dLevel", difficulty)].integer() <= player_.level())
                    trials.emplace_back(row[base::format("mission%d", difficulty)].id(), row["ID"]);
            }
        std::ranges::sort(trials, std::greater(), [](const auto& trial) { return trial.first; });
        if ((trials.empty() && best.missing())
            || (player_.amountOf(Currency::Stamina) < 30 && !buy("stamina", CLI_SHILIAN_BUY)))
            return false;
        if (std::ranges::any_of(trials,
                [this](const auto& trial) { return fight(trial.first, {{"shiLian", trial.second}}); }))
            return true;
        if (!best.missing())
            send(CLI_SHILIAN_START,
                {{"id", best["id"]}, {"nandu", best["nandu"]},
                    {"type", std::floor(player_.amountOf(Currency::Stamina) / rule("expedition_cost"))}});
        return false;
    }

    // Fights in both parts of the dreamland, until the attempts of the day are used up or a battle is lost.
    bool fightInDreamland()
    {
        for (const Value& level : player_.buff()["HuanJing"]["id"].clone().items())
            while (fight(cfg("dreamland_level", level)["enemyid"].id(), {{"huanJing", level}}))
                countIfSuccessful("dreamland battles won", Value::record({{"result", 0}}));
        return true;
    }

    // Repeats a stage that can be won several times a day. Stages with items that the heroes need come first, then
    // those with the most experience. If possible, the stage is swept (won without a battle). If it has shards of
    // heroes, buys more attempts.
    bool repeatStages()
    {
        if (isSessionOver())
            return false;
        if (player_.amountOf(Currency::DungeonRuns) < 1)
            return buy("dungeon runs bought", CLI_BUY_SHUABEN);
        std::vector<std::int64_t> won;
        for (const Value& mission : player_.role()["MissionData"].items())
            if (const auto stage = mission["id"].id();
                mission["getStarNum"].integer() > 0 && !dungeon::isOnlyOneTime(stage))
                won.push_back(stage);
        const auto drops = [](std::int64_t stage, auto matches) {
            for (int at = 1; at <= 12; ++at)
                if (const Value item = cfg("mission", stage)[base::format("dropPropsId%d", at)];
                    item.id() != 0 && matches(item))
                    return true;
            return false;
        };
        const auto isShard = [](const Value& item) { return cfg("object", item)["type"].integer() == 30; };
        const auto isNeeded = [this](const Value& item) {
            return neededItems_.contains(item.id()) && player_.amountOf(item) < neededItems_[item.id()];
        };
        std::ranges::sort(won, std::greater(), [&](std::int64_t stage) {
            const double experience = cfg("mission", stage)["mainroleExp"].number();
            return std::tuple(drops(stage, isNeeded), experience * (drops(stage, isShard) ? 1.5 : 1), stage);
        });
        return std::ranges::any_of(won, [&](std::int64_t stage) {
            if (player_.role()["MissionData"][stage]["count"].number() >= cfg("mission", stage)["performNumMax"].number()
                && !(drops(stage, isShard) && buy("stage attempts bought", CLI_BUY_BOSS_COUNT, {{"missionId", stage}})))
                return false;
            const bool swept = isSuccess(send(CLI_SHUA_BEN_START, {{"id", stage}, {"count", 1}}));
            today_.swept += swept;
            return swept || (dungeon::getTypeByMissionId(stage) == DUNGEON_TYPE::DIFFCULT && fight(stage));
        });
    }

    // Buys something for diamonds, unless the player has fewer than `reserve`.
    bool buy(const char* label, Command command, std::initializer_list<Value::Entry> fields = {}, double reserve = 300)
    {
        return player_.amountOf(Currency::Diamonds) >= reserve && countIfSuccessful(label, send(command, fields));
    }

    // Fights in a stage and returns whether the battle was won. Does not fight and returns false if the server refuses,
    // or if the stage was lost twice and the team has hardly become stronger since.
    bool fight(std::int64_t stage, std::initializer_list<Value::Entry> purpose = {})
    {
        const Value heroes = lineUp();
        sPVEEmbattle = heroes.clone();
        const double force = gPLAYER.getPveZhandouli();
        if (isSessionOver())
            return false;
        if (const auto& [lastForce, times] = defeats_[stage]; times > 1 && force < lastForce * 1.03)
            return today_.stuckAt = base::format("stage %d needs more power than %d", stage, std::floor(force)), false;
        const Value request = Value::record(purpose);
        request.set("cmd", CLI_MISSION_START);
        request.set("missionId", stage);
        request.set("mercenaryList", heroes);
        const Value start = sendWithoutDelay(request);
        if (!isSuccess(start))
            return false;
        chestItems_ = chestItems(request);
        if (winsWithoutFighting_) {
            clock_.advance(50);
            ++today_.won;
            return isSuccess(send(CLI_MISSION_END,
                {{"hash", start["hash"]}, {"win", 1}, {"collectItems", chestItems_}}));
        }
        const Value setUp = Value::record({{"hash", start["hash"]}, {"zdInfo", start["zdInfo"]}, {"missionId", stage},
            {"carry", Value::list()}, {"mercenaryList", heroes}, {"dropList", start["dropList"].clone()}});
        for (const auto& [field, name] : {std::pair("taskType", "taskType"), std::pair("taskId", "taskId"),
                 std::pair("shiLian", "shiLianId"), std::pair("huanJing", "huanjingId")})
            if (request.has(field))
                setUp.set(name, request[field]);
        copyRoleToClient();
        for (int steps = 30; steps > 0; --steps)
            director().step(); // lets the client handle the server's last packets before the battle begins
        const Outcome outcome = playStage(stage, setUp.has("huanjingId") ? battleMode::dreamland : battleMode::stage, setUp);
        const bool won = outcome.won && isSuccess(endReply_);
        if (constexpr double reserve = 1000; won)
            buy("last chests", CLI_MISSION_BAOXIANG,
                {{"id", endReply_["baoXiang"][endReply_["Star"].integer()]["id"]}}, reserve);
        ++(won ? today_.won : today_.lost);
        today_.seconds += outcome.seconds;
        today_.health += won ? outcome.health : 0;
        defeats_[stage] = {force, won ? 0 : defeats_[stage].second + 1};
        if (options_.fights)
            std::printf("    %lld %s, level %lld, force %.0f, %zu heroes, %.0f s, %.0f %% health\n",
                static_cast<long long>(stage), won ? "won" : "LOST", static_cast<long long>(player_.level()), force,
                heroes.size(), outcome.seconds, outcome.health * 100);
        return won;
    }

    // Fights all arena battles that are allowed on one day, against the opponents that the server chooses.
    bool fightInArena()
    {
        while (!isSessionOver()) {
            const Value drawn = send(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}});
            const Value id = drawn["data"][drawn["rand"].integer() - 1]["UserID"];
            if (!isSuccess(send(CLI_JINGJICHANG_PIPEI, {{"id", id}, {"hash", drawn["hash"]}})))
                return false;
            const Value opponent = send(CLI_GET_PLAYER_INFO, {{"dstId", id}}).clone(), heroes = lineUp();
            const Value start = send(CLI_JINGJICHANG_START, {{"data", opponent}, {"PVPEmabattleData", heroes}});
            if (!isSuccess(start))
                return false;
            copyRoleToClient();
            const bool won = winsWithoutFighting_ ? player_.random.chance(0.5) : duel(heroes, opponent);
            send(CLI_JINGJICHANG_END, {{"win", won ? 1 : 0}, {"hash", start["hash"]}});
            ++(won ? today_.arenaWon : today_.arenaLost);
            if (options_.fights)
                std::printf("    arena: %s, %.0f against %.0f\n", won ? "won" : "LOST", gPLAYER.getPVPForceValue(),
                    opponent["ZhanDouLi"].number());
        }
        return true;
    }
    bool duel(const Value& heroes, const Value& opponent)
    {
        constexpr int none = 2, won = 0;
        const Ref<Scene> scene = screens::scene(battleMode::arena,
            Value::record({{"missionId", 4}, {"redList", heroes}, {"blueData", opponent},
                {"type", BATTLE_TYPE::JINGJICHANG}}));
        setAutoFight(dynamic_cast<modeBattle&>(*scene), 3);
        gPvpResult = none;
        sceneFun.pushScene(scene);
        for (const double began = clock::wall(); gPvpResult == none && clock::wall() - began < 900;) {
            clock_.advance(stepTime);
            director().step();
        }
        director().step(); // the battle closes its scene itself
        director().step();
        return std::exchange(gPvpResult, none) == won;
    }

    struct Outcome {
        bool won;
        double seconds, health;
    };
    Outcome playBattle(const char* mode, const Value& setUp)
    {
        const Ref<Scene> scene = screens::scene(mode, setUp);
        modeBattle& battle = dynamic_cast<modeBattle&>(*scene);
        setAutoFight(battle, usesOldGrowth_ && !options_.taps ? 1 : 3);
        sceneFun.pushScene(scene);
        const double began = clock::wall();
        double health = 0, fullHealth = 0;
        endReply_ = {};
        while (endReply_.missing() && clock::wall() - began < 900 && !(usesOldGrowth_ && battle.battleResult != 0)) {
            if (battle.battleResult == 0)
                health = remainingHealth(battle, fullHealth);
            clock_.advance(stepTime);
            director().step();
        }
        const Outcome outcome{battle.battleResult == BATTLE_RESULT::VICTORY, clock::wall() - began, health};
        sceneFun.popScene();
        director().step();
        return outcome;
    }

    // Sets the grade, stars, skills and equipment of a hero or the main role back to those of an older record. The
    // level stays.
    static void restoreGrowth(const Value& role, const Value& before)
    {
        if (before.isRecord())
            for (const char* field : {"QualityLv", "Stage", "Star", "StarStage", "Rarity", "StudiedSkill",
                     "StudiedTalent", "glyphsGroup", "FuMo", "UpStageEquip"})
                role.set(field, before[field]);
    }

    // Plays a battle. Only the first battle in each stage is counted in `tries`, because it shows how hard the stage
    // is.
    Outcome playStage(std::int64_t stage, const char* mode, const Value& setUp)
    {
        if (!foughtStages_.insert(stage).second)
            return playBattle(mode, setUp);
        if (options_.behind > 0)
            tryWithOldGrowth(stage, mode, setUp);
        const Outcome outcome = playBattle(mode, setUp);
        tries.count(stage, true, outcome.won);
        return outcome;
    }

    // Plays the battle with a weaker team: the heroes have the grades, stars, skills and equipment that they had
    // `behind` levels ago. Only the client plays it, and sends nothing to the server.
    void tryWithOldGrowth(std::int64_t stage, const char* mode, const Value& setUp)
    {
        const Value record = player_.record.clone();
        const auto past = growthByLevel_.upper_bound(std::max<std::int64_t>(1, player_.level() - options_.behind));
        const Value before = std::prev(past)->second;
        restoreGrowth(record["RoleData"], before);
        for (const Value& hero : record["RoleData"]["MercenaryData"].items())
            restoreGrowth(hero, before["MercenaryData"][hero["uid"]]);
        if (options_.keeps)
            triesFile_ << FirstTryCounts::write({stage, mode, setUp, player_.record, record});
        gPLAYER.setRoleData(record);
        usesOldGrowth_ = true;
        const Outcome outcome = playBattle(mode, setUp.clone());
        tries.count(stage, false, outcome.won);
        usesOldGrowth_ = false;
        skippedSeconds_ += outcome.seconds;
        roleChanged_ = true;
        copyRoleToClient();
        ++today_.fightsWhenBehind;
        if (options_.fights)
            std::printf("    %lld behind: %s, %.0f s, %.0f %% health\n", static_cast<long long>(stage),
                outcome.won ? "won" : "LOST", outcome.seconds, outcome.health * 100);
        if (!outcome.won)
            today_.lostWhenBehind += base::format(" %d", stage);
    }

    static Value chestItems(const Value& request)
    {
        const Value items = Value::list();
        const bool isMainTask = request["taskType"].integer() == gCon.TaskClueType_Trunk;
        const Value task = cfg(isMainTask ? "zhuxiantask" : "zhixiantask", request["taskId"]);
        for (const auto& [id, count] : task["caiJiItems"].fields())
            items.push(Value::record({{"id", id}, {"count", count}}));
        return items;
    }

    // Returns the part of the party's health that is left. `fullHealth` must be the same variable in the whole battle:
    // it keeps the full health of all members, because those who have fallen are no longer in the list.
    static double remainingHealth(const BattleBase& battle, double& fullHealth)
    {
        double left = 0, full = 0;
        for (const Ref<roleBase>& role : battle.redTeamList)
            if (!role->isSummon()) {
                left += role->hp;
                full += role->fullhp;
            }
        fullHealth = std::max(fullHealth, full);
        return fullHealth > 0 ? left / fullHealth : 0;
    }

    // --- the report of a day ---

    static std::string growthText(const Value& role)
    {
        return base::format("level %d %s star %d.%d", role["Lev"].integer(), server::gradeName(server::gradeOf(role)),
            role["Star"].integer(), role["StarStage"].integer());
    }

    // Returns everything that has become available since the last call: features, trials, maps, heroes, gods and stars.
    std::string newUnlocks()
    {
        std::string all;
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
        reportedUnlocks_.level = player_.level();
        for (const Value& map : player_.role()["MissionMapData"].keysById())
            if (reportedUnlocks_.maps.insert(map.id()).second)
                all += base::format(" %s (%s),", cfg("chapterMap", map)["name"],
                    dungeon::getDungeionTypeNameByMapId(map.id()));
        for (const Value& hero : player_.role()["MercenaryData"].items())
            if (reportedUnlocks_.heroes.insert(hero["id"].id()).second)
                all += base::format(" %s,", cfg("rolelist", hero["id"])["name"]);
        for (const Value& god : player_.role()["GuShen"].keysById())
            if (reportedUnlocks_.gods.insert(god.id()).second)
                all += base::format(" %s,", cfg("godmain", god)["godname"]);
        for (const Value& hero : player_.role()["MercenaryData"].items())
            if (int& stars = reportedUnlocks_.stars[hero["id"].id()]; hero["Star"].integer() > stars)
                all += base::format(" star %d of %s,", stars = static_cast<int>(hero["Star"].integer()),
                    cfg("rolelist", hero["id"])["name"]);
        if (player_.role()["Star"].integer() > reportedUnlocks_.stars[0])
            all += base::format(" star %d of the main role,",
                reportedUnlocks_.stars[0] = static_cast<int>(player_.role()["Star"].integer()));
        return all;
    }

    std::string tasksLeft()
    {
        copyRoleToClient();
        std::string all;
        for (const Value& clue : gTask.getCurLogicTaskInfo().items())
            for (const Value& id : clue.keysById())
                all += " " + id.text();
        return all;
    }

    // The growth book has a page with goals for each day. Returns the goals of all pages up to this day that the player
    // has not reached, with the progress of each goal.
    std::string goalsMissed(int day)
    {
        std::string all;
        for (const Value& goal : cfg("target").items()) {
            const auto type = goal["target_type"].integer();
            if (goal["stageid"].integer() > day || day > growthBook::days || type == growthBook::Purchase
                || type == growthBook::Payments || checkState(goal).reached)
                continue;
            const char* const column = goal.has("target_num") ? "target_num" : "target_condition1";
            const Value easier = goal.clone();
            const double step = std::max(1.0, std::floor(goal[column].number() / 50));
            while (easier[column].number() > 0 && !checkState(easier).reached)
                easier.set(column, easier[column].number() - step);
            all += base::format(" %s (%d of %s),", goal["id"], std::floor(easier[column].number()), goal["prompt"]);
        }
        return all;
    }
    // Returns the goals of the growth book that have been reached since the last call. Goals of features that this
    // program does not play are never reached.
    std::string goalsReached()
    {
        copyRoleToClient();
        std::string all;
        for (const Value& goal : cfg("target").items())
            if (checkState(goal).reached && reportedGoals_.insert(goal["id"].id()).second)
                all += base::format(" %s (day %s),", goal["id"], goal["stageid"]);
        return all;
    }

    void printDay(int number)
    {
        sPVEEmbattle = lineUp();
        int stages = 0;
        std::int64_t stars = 0;
        for (const Value& mission : player_.role()["MissionData"].items())
            if (const auto won = mission["getStarNum"].integer(); won > 0)
                ++stages, stars += won;
        const int fights = today_.won + today_.lost;
        const auto changeOf = [this](const char* what) {
            return base::format("+%.0f -%.0f", today_.money[what].first, today_.money[what].second);
        };
        std::printf("%3d %5lld %6d %5lld %7.0f %6zu | %3d %4d %5d %7.0f %5.0f%% | %5d | %21s %11s\n", number,
            static_cast<long long>(player_.level()), stages, static_cast<long long>(stars), gPLAYER.getPveZhandouli(),
            sMercenaryData.value().size(), today_.won, today_.lost, today_.swept, today_.seconds / std::max(1, fights),
            100 * today_.health / std::max(1, today_.won), today_.finished, changeOf("gold").c_str(),
            changeOf("diamonds").c_str());
        if (const int all = today_.arenaWon + today_.arenaLost; all > 0)
            std::printf("    arena: won %d of %d, season %lld, tier %lld with %lld stars, honour %.0f\n",
                today_.arenaWon, all, static_cast<long long>(send(CLI_JINGJICHANG_OPEN)["SaiJiId"].integer()),
                static_cast<long long>(arena::legendTier - player_.role()["JieWei"].integer()),
                static_cast<long long>(player_.role()["JieWeiExp"].integer()), player_.amountOf(Currency::Honour));
        if (today_.worldBossRank > 0)
            std::printf("    world boss: rank %lld after %d battles, rank %d after one\n",
                static_cast<long long>(today_.worldBossRank), today_.worldBossFights, today_.rankAfterOneFight);
        if (today_.fightsWhenBehind > 0)
            std::printf("    %lld levels behind: lost %d of %d stages:%s\n", static_cast<long long>(options_.behind),
                static_cast<int>(std::ranges::count(today_.lostWhenBehind, ' ')), today_.fightsWhenBehind,
                today_.lostWhenBehind.c_str());
        if (options_.more) {
            std::printf("    improvements and rewards:");
            for (const auto& [what, times] : today_.improvements)
                std::printf(" %d %s,", times, what.c_str());
            std::printf(
                "\n    unlocked:%s\n    goals reached:%s\n    goals missed:%s\n    tasks left:%s\n    experience:",
                newUnlocks().c_str(), goalsReached().c_str(), goalsMissed(number).c_str(), tasksLeft().c_str());
            for (const auto& [what, amount] : today_.experienceGained)
                std::printf(" %.0f %s,", amount, what.c_str());
            std::printf("\n    minutes:");
            for (const auto& [what, amount] : today_.minutes)
                std::printf(" %.0f %s,", amount, what.c_str());
            std::printf("\n    currencies:");
            for (const auto& [what, name] : currencies)
                std::printf(" %.0f %s (+%.0f -%.0f),", player_.amountOf(what), name, today_.money[name].first,
                    today_.money[name].second);
            std::printf(" %.0f guild points", points_);
            std::printf("\n    gold spent on:");
            for (const auto& [what, amount] : today_.paid)
                std::printf(" %.0f %s,", amount, what.c_str());
            std::printf("\n    received as gifts:");
            for (const auto& [what, amount] : today_.gifts)
                std::printf(" %.0f %s,", amount, what.c_str());
            std::printf("%s%s\n    heroes:", today_.claimedTwice.empty() ? "" : " CLAIMED TWICE:",
                today_.claimedTwice.c_str());
            for (const Value& uid : sPVEEmbattle.items())
                std::printf(" %s,", growthText(player_.hero(uid)).c_str());
            std::printf(" main %s\n", growthText(player_.role()).c_str());
            const RoleAttributeCalc main = RoleAttribute({}, gCon.role_attributeCalculate_mainRole);
            const RoleAttributeCalc alone = withoutCreatures(main);
            const auto gainPercent = [](const RoleAttributeCalc::Total& now, const RoleAttributeCalc::Total& before) {
                return 100 * (now.value / std::max(1.0, before.value) - 1);
            };
            std::printf("    creatures: %zu, add %.1f %% health and %.1f %% attack\n    %s; %s\n",
                player_.role()["LifeList"].size(), gainPercent(main.life, alone.life),
                alone.attack.value > alone.spell.value ? gainPercent(main.attack, alone.attack)
                                                       : gainPercent(main.spell, alone.spell),
                today_.stuckAt.c_str(), today_.missingPiece.c_str());
        }
        std::fflush(stdout);
    }

    Options options_;
    clock::ManualClock clock_{1'766'361'600}; // the simulation begins on a Monday at 8:00 in the game's time zone
    server::Realm realm_;
    server::Player player_{realm_, realm_.accounts.create("month", "secret")};
    // The file `tries`. With the option behind=, the first battle in each stage is written to it. The tool `fight` can
    // then play these battles again.
    std::ofstream triesFile_;
    bool roleChanged_ = true, usesOldGrowth_ = false, winsWithoutFighting_ = false;
    double sessionEnd_ = 0, skippedSeconds_ = 0;
    std::string activity_;
    // Items that the heroes need for their next improvements: item id -> count.
    std::map<std::int64_t, double> neededItems_;
    std::pair<std::int64_t, int> lastGrowthState_;
    double reservedGold_ = 0; // gold that must not be spent, because heroes need it to reach their next grade
    std::map<std::int64_t, Value> growthByLevel_; // copies of the role's record, made when it reached each level
    // Bosses that were found while digging, and that the player has already fought.
    std::set<std::int64_t> foughtDigBosses_;
    double points_ = 0; // the player's points in the guild
    bool raided_ = false;
    int serial_ = 0;
    // `chestItems_`: items that a task has put on the battle's map. `endReply_`: the server's reply to the end of the
    // last battle.
    Value chestItems_, endReply_;
    DayResults today_;
    struct {
        std::int64_t level = 0;
        std::set<std::int64_t> maps, heroes, gods;
        std::map<std::int64_t, int> stars;
    } reportedUnlocks_; // what newUnlocks() has reported already
    std::set<std::int64_t> reportedGoals_, foughtStages_; // goals that have been reported; stages that have been fought
    // For each stage: the team's power in the last battle there, and the number of defeats in a row.
    std::map<std::int64_t, std::pair<double, int>> defeats_;
};

const PlayerSimulation::SideMode PlayerSimulation::sideModes[] = {{"arena", &PlayerSimulation::fightInArena},
    {"dreams", &PlayerSimulation::fightInDreamland}, {"temple", &PlayerSimulation::fightInTemple},
    {"digging", &PlayerSimulation::dig}, {"guild", &PlayerSimulation::helpGuild}};

} // namespace

int main(int count, char** words)
{
    std::map<std::string, std::int64_t, std::less<>> options{{"days", 30}, {"minutes", 0}, {"role", 400}, {"seed", 1},
        {"more", 0}, {"fights", 0}, {"won", 0}, {"behind", 0}, {"taps", 1}, {"pays", 0}, {"keeps", 0}};
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto option = options.find(word.substr(0, word.find('=')));
        const auto number = word.find('=') == word.npos ? std::nullopt : parseInteger(word.substr(word.find('=') + 1));
        if (option == options.end() || !number) {
            std::fprintf(stderr,
                "unknown option, or not a number: %s\n"
                "usage: month [days=30] [minutes=0] [role=400] [seed=1] [more=1] [fights=1] [won=days] [behind=0] "
                "[taps=0] [pays=1] [keeps=1]\n"
                "The top of src/main_month.cpp explains the options.\n",
                words[i]);
            return 2;
        }
        option->second = *number;
    }
    useShippedResources();
    const std::string folder
        = (std::filesystem::temp_directory_path() / ("month" + std::to_string(::getpid()))).string() + "/";
    files::setWritableFolder(folder + "client/");
    sound::setSilent(true);
    setUpGame();
    battle::pictures = false;
    battle::random.reseed(static_cast<std::uint64_t>(options["seed"]));
    auto simulation = std::make_unique<PlayerSimulation>(folder,
        PlayerSimulation::Options{options["role"], options["seed"], static_cast<double>(options["minutes"]),
            options["more"] != 0, options["fights"] != 0, options["won"], options["behind"], options["taps"] != 0,
            options["pays"] != 0, options["keeps"] != 0});
    simulation->play(static_cast<int>(options["days"]));
    simulation->printBalance();
    simulation->tries.print();
    const double endTime = clock::wall();
    director().clear();
    simulation.reset(); // saves the world to the disk
    if (options["keeps"] != 0 && writeFile(folder + "time", format("%.0f", endTime)))
        std::printf("%s\n", folder.c_str());
    else
        std::filesystem::remove_all(folder);
}
