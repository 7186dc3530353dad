// Plays day after day as a sensible player would, without pictures, and tells how each day went:
//
//   month [days=30] [role=400] [seed=1] [fights=1]
//
// He signs in three times a day, does his tasks, fights on as long as he wins, comes back to a lost fight once he
// has grown, and spends what he has on his line-up. A line for each day says how far he has come, with what he
// earned and spent; fights=1 also tells each fight. The tables are judged by this.

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "data/gameconfigdata.h"
#include "init.h"
#include "net/gnet.h"
#include "rules/dungeon.h"
#include "rules/task.h"
#include "scene/base/basescene.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/embattle/lineup.h"
#include "scene/scenefun.h"
#include "server/commands.h"
#include "timeupdate/timeupdate.h"
#include "tools/commontools.h"

#include "base/clock.h"
#include "base/number.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

namespace {

using server::Currency;

constexpr double day = 86400, thinking = 4; // seconds between two taps
constexpr std::pair<Currency, const char*> purse[] = {{Currency::Gold, "gold"}, {Currency::Diamonds, "diamonds"}, {Currency::Essence, "essence"},
    {Currency::EvolveStones, "evolve stones"}, {Currency::Dust, "dust"}, {Currency::Stamina, "stamina"}};

struct Today {
    int won = 0, lost = 0, finished = 0;
    double seconds = 0, life = 0;
    std::map<std::string, std::pair<double, double>> money; // earned and spent
    std::map<std::string, int> grown;
    std::string stuck;
};

class Months : PlotEngine, SimulatedServer {
public:
    Months(const std::string& folder, std::int64_t role, std::int64_t seed, bool tells) : realm_(folder + "server/", shippedFolder() + "cfg/"), tells_(tells)
    {
        gFun.plotEvent = this;
        gFun.simNet = this;
        player_.random.reseed(static_cast<std::uint64_t>(seed));
        player_.send = [](const Value& push) { gNet.SendToThis(push); };
        ask(CLI_CREATE_USER, {{"RoleName", "月光旅人"}, {"RoleType", role}});
        ask(CLI_TASK_JUQING_OK, {{"taskId", 0}, {"TiaoZhanCount", 1}}); // the story's first fight, and who joins after it
        director().replace(make<baseScene>());
        director().step();
    }

    void play(int days)
    {
        for (int number = 1; number <= days; ++number) {
            today_ = {};
            const double morning = server::Clock::midnight(realm_.clock.day()) + 8 * 3600;
            for (const double hour : {0, 5, 12}) {
                clock_.advance(std::max(0.0, morning + hour * 3600 - realm_.clock.now()));
                signIn();
                session();
            }
            tell(number);
            clock_.advance(server::Clock::midnight(realm_.clock.day() + 1) - realm_.clock.now());
        }
    }

private:
    // --- the fights' own messages reach the server, too ---
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
    std::vector<Value> getSimData(const Value& request) override
    {
        const Value reply = answer(request);
        if (request["cmd"].integer() == CLI_MISSION_END)
            end_ = reply.clone();
        return {reply};
    }

    Value answer(const Value& request)
    {
        const Value sent = request.clone();
        sent.set("serialNum", ++serial_);
        std::map<std::string, double> before;
        for (const auto& [what, name] : purse)
            before[name] = player_.record.isRecord() ? player_.has(what) : 0;
        const Value reply = realm_.answer(player_, sent);
        for (const auto& [what, name] : purse)
            if (const double change = player_.has(what) - before[name]; change != 0)
                (change > 0 ? today_.money[name].first : today_.money[name].second) += std::abs(change);
        changed_ = true;
        return reply;
    }
    Value ask(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        clock_.advance(thinking);
        return answer(request);
    }

    // The client's rules look at the client's copy.
    void look()
    {
        if (!std::exchange(changed_, false))
            return;
        gPLAYER.setRoleData(player_.record.clone());
        dungeon::tryOpenFirstDungeon();
        dungeon::tryOpenNeedDungeon();
        gTask.updateCurTask();
    }

    void signIn()
    {
        const Value reply = ask(CLI_SELECT_USER, {{"playerId", player_.record["UserID"]}});
        AccountData = Value::record({{"AccountID", player_.account["id"]}, {"IP", "127.0.0.1"}, {"Port", 1}});
        gLocal.readRole(AccountData, player_.record["UserID"]);
        gTime.setOpenServerTime(reply["OpenServer"].number());
        look();
    }

    void session()
    {
        for (bool went = true; went;) {
            went = doTasks();
            went = grow() || went;
            went = fightOn() || went;
            went = went || doQuests() || tryTrials() || fightAgain(); // with what the way on has left
        }
    }

    // --- tasks ---

    bool doTasks()
    {
        bool any = false;
        for (const int clue : {gCon.TaskClueType_Trunk, gCon.TaskClueType_Branch}) {
            look();
            std::vector<std::int64_t> open;
            for (const TaskChains::Chain& chain : gTask.chains(clue))
                for (const TaskChains::Entry& task : chain)
                    open.push_back(task.id);
            for (const std::int64_t id : open)
                any = doTask(clue, id) || any;
        }
        return any;
    }

    bool doTask(int clue, std::int64_t id)
    {
        const Value row = gTask.getCurrentStaticTaskInfo(clue, id);
        const auto type = static_cast<int>(clue);
        if (row["type"].integer() == gCon.TaskType_plot)
            ask(CLI_TASK_JUQING_OK, {{"taskType", type}, {"taskId", id}});
        look();
        if (const Value stage = row["shiJianDiTu"]; stage.id() != 0 && !gTask.IsTaskFinish(clue, id))
            fight(stage.id(), {{"taskType", type}, {"taskId", id}});
        Value chosen;
        for (const auto& [thing, number] : row["jiangLiItems"].fields())
            if (row["keXuan"].integer() == 1)
                chosen = thing;
        if (!good(ask(CLI_TASK_FINISH, {{"taskType", type}, {"taskId", id}, {"itemId", chosen}})))
            return false;
        ++today_.finished;
        return true;
    }

    bool doQuests()
    {
        bool any = false;
        while (good(ask(CLI_GET_NEW_DALIY_TASK)) || player_.buff()["NewDaliyTask"]["id"].id() != 0) {
            const Value quest = player_.buff()["NewDaliyTask"]["id"].clone();
            if (!fight(cfg("newDaliyTask", quest)["missionId"].id(), {{"taskType", gCon.TaskClueType_Daliy}, {"taskId", quest}})
                || !good(ask(CLI_NEW_DALIY_TASK_LINGQU, {{"taskId", quest}})))
                return any;
            ++today_.finished;
            any = true;
        }
        return any;
    }

    // --- growth: whatever the line-up can afford ---

    bool grow()
    {
        look();
        bool any = drink();
        std::vector<Value> team{""};
        for (const Value& uid : lineUp().items())
            team.push_back(uid);
        for (const Value& uid : team) {
            while (grew("advances", ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}})))
                any = true;
            const Value who = player_.hero(uid);
            const Value row = cfg("rolelist", who.has("RoleType") ? who["RoleType"] : who["id"]);
            for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4"})
                while (row[slot].id() != 0 && grew("skills", ask(uid.view().empty() ? CLI_MAINROLE_UPLEVEL_SKILL : CLI_MERCENARY_UPLEVEL_SKILL, {{"mercenaryUID", uid}, {"skillId", row[slot]}})))
                    any = true;
            for (int tier = 1; tier <= 6; ++tier)
                any = grew("talents", ask(uid.view().empty() ? CLI_MAINROLE_STUDY_TALENT : CLI_MERCENARY_STUDY_TALENT,
                          {{"mercenaryUID", uid}, {"idx", tier}, {"skillId", row[base::format("talent%d", tier)][0]}})) || any;
        }
        return any;
    }
    bool grew(const char* what, const Value& reply)
    {
        today_.grown[what] += good(reply);
        return good(reply);
    }

    // Potions go to whoever is furthest behind.
    bool drink()
    {
        constexpr int potion = 11;
        bool any = false;
        for (const auto& [uid, entry] : player_.role()["PropData"].clone().fields()) {
            if (cfg("object", entry["id"])["type"].integer() != potion)
                continue;
            for (std::int64_t left = entry["count"].integer(); left > 0; --left) {
                Value last;
                for (const Value& hero : lineUp().items())
                    if (const Value who = player_.hero(hero); who["Lev"].integer() < player_.level() && (last.missing() || who["Exp"].number() < player_.hero(last)["Exp"].number()))
                        last = hero;
                if (last.missing() || !grew("potions", ask(CLI_USE_ITEM, {{"uid", uid}, {"count", 1}, {"mercenaryUID", last}})))
                    return any;
                any = true;
            }
        }
        return any;
    }

    // --- fights ---

    // The strongest, as many as may come.
    Value lineUp()
    {
        look();
        std::vector<std::pair<double, Value>> heroes;
        for (const Value& hero : sMercenaryData.value().items())
            heroes.emplace_back(-gFun.attributes->force(hero["uid"].view(), gCon.role_attributeCalculate_grow), hero["uid"]);
        std::ranges::stable_sort(heroes, {}, [](const auto& one) { return one.first; });
        const Value uids = Value::list();
        for (const auto& [force, uid] : heroes)
            if (static_cast<int>(uids.size()) + 1 < LineUp::places())
                uids.push(uid);
        return uids;
    }

    bool fightOn()
    {
        bool any = false;
        for (const int type : {DUNGEON_TYPE::NORMAL, DUNGEON_TYPE::HERO, DUNGEON_TYPE::DIFFCULT})
            for (bool won = true; won;) {
                look();
                const std::int64_t stage = dungeon::getCurrMissionIdByType(type);
                won = stage != 0 && !dungeon::isMissionComplete(stage) && fight(stage);
                any = any || won;
            }
        return any;
    }

    // The hardest that can be won.
    bool tryTrials()
    {
        std::vector<std::pair<std::int64_t, Value>> trials;
        for (const Value& row : cfg("Trial").items())
            for (int difficulty = 1; difficulty <= 5; ++difficulty)
                if (row[base::format("mission%dLevel", difficulty)].integer() <= player_.level())
                    trials.emplace_back(row[base::format("mission%d", difficulty)].id(), row["ID"]);
        std::ranges::sort(trials, std::greater(), [](const auto& trial) { return trial.first; });
        return std::ranges::any_of(trials, [this](const auto& trial) { return fight(trial.first, {{"shiLian", trial.second}}); });
    }

    // Bosses can be fought several times a day: the last ones first.
    bool fightAgain()
    {
        std::vector<std::int64_t> won;
        for (const Value& mission : player_.role()["MissionData"].items())
            if (const auto stage = mission["missionId"].id(); mission["getStarNum"].integer() > 0 && !dungeon::isOnlyOneTime(stage))
                won.push_back(stage);
        std::ranges::sort(won, std::greater());
        return std::ranges::any_of(won, [this](std::int64_t stage) { return fight(stage); });
    }

    // False when it cannot be begun, was lost, or was lost before and nothing has changed since.
    bool fight(std::int64_t stage, std::initializer_list<Value::Entry> purpose = {})
    {
        const Value heroes = lineUp();
        sPVEEmbattle = heroes.clone();
        const double force = gPLAYER.getPveZhandouli();
        if (force < lostWith_[stage] * 1.03)
            return today_.stuck = base::format("%d needs more than %d", stage, std::floor(force)), false;
        const Value request = Value::record(purpose);
        for (const auto& [field, value] : {std::pair("cmd", Value(CLI_MISSION_START)), std::pair("missionId", Value(stage)), std::pair("mercenaryList", heroes)})
            request.set(field, value);
        const Value start = answer(request);
        if (!good(start))
            return false;
        const Value setUp = Value::record({{"hash", start["hash"]}, {"zdInfo", start["zdInfo"]}, {"missionId", stage}, {"carry", Value::list()}, {"mercenaryList", heroes},
            {"dropList", start["dropList"].clone()}});
        for (const auto& [field, name] : {std::pair("taskType", "taskType"), std::pair("taskId", "taskId"), std::pair("shiLian", "shiLianId")})
            if (request.has(field))
                setUp.set(name, request[field]);
        look();
        const Ref<Scene> scene = screens::scene(battleMode::stage, setUp);
        modeBattle& battle = dynamic_cast<modeBattle&>(*scene);
        fightByItself(battle, 3);
        sceneFun.pushScene(scene);
        const double began = clock::wall();
        double life = 0;
        for (end_ = {}; end_.missing() && clock::wall() - began < 900;) {
            if (battle.battleResult == 0)
                life = lifeOf(battle);
            clock_.advance(stepTime);
            director().step();
        }
        const bool won = good(end_) && battle.battleResult == BATTLE_RESULT::VICTORY;
        const double took = clock::wall() - began;
        sceneFun.popScene();
        director().step();
        ++(won ? today_.won : today_.lost);
        today_.seconds += took;
        today_.life += won ? life : 0;
        lostWith_[stage] = won ? 0 : force;
        if (tells_)
            std::printf("    %lld %s, level %lld, force %.0f, %zu heroes, %.0f s, %.0f %% life\n", static_cast<long long>(stage), won ? "won" : "LOST", static_cast<long long>(player_.level()), force,
                heroes.size(), took, life * 100);
        return won;
    }

    static double lifeOf(const BattleBase& battle)
    {
        double left = 0, full = 0;
        for (const Ref<roleBase>& role : battle.redTeamList) {
            left += role->hp;
            full += role->fullhp;
        }
        return full > 0 ? left / full : 0;
    }

    // --- the day's page ---

    void tell(int number)
    {
        sPVEEmbattle = lineUp();
        int stages = 0;
        std::int64_t stars = 0;
        for (const Value& mission : player_.role()["MissionData"].items())
            if (const auto won = mission["getStarNum"].integer(); won > 0)
                ++stages, stars += won;
        const int fights = today_.won + today_.lost;
        std::printf("day %d: level %lld, %d stages, %lld stars, power %.0f, %zu heroes\n", number, static_cast<long long>(player_.level()), stages, static_cast<long long>(stars),
            gPLAYER.getPveZhandouli(), sMercenaryData.value().size());
        std::printf("  fights: %d won, %d lost, %.0f s each, %.0f %% life left; %d tasks\n", today_.won, today_.lost, today_.seconds / std::max(1, fights),
            100 * today_.life / std::max(1, today_.won), today_.finished);
        std::printf("  grown:");
        for (const auto& [what, times] : today_.grown)
            std::printf(" %d %s", times, what.c_str());
        std::printf("\n  money:");
        for (const auto& [what, name] : purse)
            std::printf(" %s +%.0f -%.0f = %.0f;", name, today_.money[name].first, today_.money[name].second, player_.has(what));
        std::printf("\n%s%s%s", today_.stuck.empty() ? "" : "  stuck: ", today_.stuck.c_str(), today_.stuck.empty() ? "" : "\n");
        std::fflush(stdout);
    }

    clock::Held clock_{1'766'361'600}; // midnight in the game's zone
    server::Realm realm_;
    server::Player player_{realm_, realm_.accounts.create("month", "secret")};
    bool tells_, changed_ = true;
    int serial_ = 0;
    Value end_;
    Today today_;
    std::map<std::int64_t, double> lostWith_; // the force that was not enough, by stage
};

} // namespace

int main(int count, char** words)
{
    std::map<std::string, std::int64_t, std::less<>> wish{{"days", 30}, {"role", 400}, {"seed", 1}, {"fights", 0}};
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto known = wish.find(word.substr(0, word.find('=')));
        const auto number = word.find('=') == word.npos ? std::nullopt : parseInteger(word.substr(word.find('=') + 1));
        if (known == wish.end() || !number)
            return std::fprintf(stderr, "usage: month [days=30] [role=400] [seed=1] [fights=1]\n"), 2;
        known->second = *number;
    }
    useShippedResources();
    const std::string folder = (std::filesystem::temp_directory_path() / ("month" + std::to_string(::getpid()))).string() + "/";
    files::setWritableFolder(folder + "client/");
    sound::setSilent(true);
    setUpGame();
    battle::pictures = false;
    battle::random.reseed(static_cast<std::uint64_t>(wish["seed"]));
    Months(folder, wish["role"], wish["seed"], wish["fights"] != 0).play(static_cast<int>(wish["days"]));
    director().clear();
    std::filesystem::remove_all(folder);
}
