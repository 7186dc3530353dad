#include "server/commands.h"
#include "server/features/stages.h"

#include "rules/commands.h"
#include "rules/dream.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// The dreamland has two doors. Behind each is a dream (a special battle), and each weekday has other dreams. A player
// can fight in a dream, or sleep through it, which gives the rewards of the day's remaining fights at once.

namespace server {

namespace {

Value dreamland(Player& player) { return player.buff().ensureRecord("HuanJing"); }

// Returns the id of the row in `dreamland_level` that fits the role. The dream's level is at most four fifths of the
// role's level, because fights in dreams are harder than the level suggests. At four fifths, players win more often
// than they lose.
Value levelRowIdFor(Player& player, const Value& dream)
{
    constexpr double levelShare = 0.8;
    const double maxLevel = std::floor(static_cast<double>(player.level()) * levelShare);
    Value found;
    for (const Value& row : player.tables("dreamland_level").items())
        if (row["dreamlandid"].id() == dream.id()
            && (found.missing()
                || (row["level"].number() <= maxLevel && row["level"].number() > found["level"].number())))
            found = row;
    return found["id"];
}

void setDreams(Player& player, const Value& left, const Value& right)
{
    dreamland(player).set("id", Value::list({levelRowIdFor(player, left), levelRowIdFor(player, right)}));
}

bool isOpen(Player& player)
{
    return player.level()
        >= player.tables("systemFunction", static_cast<int>(OPEN_SYSTEM_LEVEL_TYPE::HUAN_JING))["clickLevel"].integer();
}

// Sets the two dreams (special battles) of the day. Their strength fits the role's current level, and stays the same
// for the day even if the level rises.
void setDreamsOfToday(Player& player)
{
    const Value today = player.tables("default_dreamland_refresh", TimeUtil::dateOf(player.clock.now()).wday);
    if (isOpen(player))
        setDreams(player, today["dreamlandid1"], today["dreamlandid2"]);
}

int doorOf(Player& player, const Value& level)
{
    const Value dreamsOfToday = dreamland(player)["id"];
    for (int door = 0; door < dream::dreamsPerDay; ++door)
        if (level.id() != 0 && dreamsOfToday[door].id() == level.id())
            return door;
    return -1;
}

double attemptsLeft(Player& player, int door)
{
    return player.vip("dreamlandcount") - dreamland(player)["TiaoZhanCount"][door].number();
}

void useAttempts(Player& player, int door, double times)
{
    const Value used = dreamland(player).ensureList("TiaoZhanCount");
    while (static_cast<int>(used.size()) < dream::dreamsPerDay)
        used.push(0);
    used.set(door, used[door].number() + times);
}

// Returns a random amount of a reward. Its limits are in two columns of the dream's row, whose names begin with
// `columnPrefix`. Victories without a fallen hero give the higher amounts of the `perfect` columns. At some VIP levels,
// players always get these.
double amountOf(Player& player, const Value& level, std::string columnPrefix, bool isPerfect = false)
{
    if (isPerfect || player.vip("dreamlandperfecton") == 1)
        columnPrefix = "perfect" + columnPrefix;
    const auto min = level[columnPrefix + "num"].integer();
    return static_cast<double>(player.random.integer(min, std::max(min, level[columnPrefix + "numfloatmax"].integer())));
}

void skipFights(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::HUAN_JING);
    const int door = doorOf(player, request["id"]);
    if (player.vip("dreamlandsweepon") != 1 || door < 0 || attemptsLeft(player, door) < 1)
        refuse();
    const double times = std::min(attemptsLeft(player, door), dream::maxSkippedFights);
    const Value level = player.row("dreamland_level", request["id"]), counts = Value::list();
    double total = 0;
    for (int fight = 0; fight < times; ++fight) {
        counts.push(amountOf(player, level, "drop"));
        total += counts[fight].number();
    }
    useAttempts(player, door, times);
    player.give(level["rewardid"], total);
    player.reportDeed(Deed::EnterDreamland, times);
    reply.set("TiaoZhanCount", dreamland(player)["TiaoZhanCount"]);
    reply.set("SDCount", times);
    reply.set("rewardid", level["rewardid"]);
    reply.set("count", counts);
}

void refreshDreams(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::HUAN_JING);
    const Value before = dreamland(player)["id"].clone();
    player.pay(Diamonds,
        prices::dreamRefreshPrice(player.tables("dreamland_refresh"), dreamland(player)["ShuaXinCount"].number()));
    dreamland(player).add("ShuaXinCount", 1);
    std::vector<Value> dreams;
    for (const Value& row : player.tables("dreamland").items())
        dreams.push_back(row);
    const Value first = drawRow(player.random, dreams, "weight")["id"];
    std::erase_if(dreams, [&first](const Value& row) { return row["id"].id() == first.id(); });
    setDreams(player, first, drawRow(player.random, dreams, "weight")["id"]);
    reply.set("HuanJing", dreamland(player));
}

} // namespace

void beginDream(Player& player, const Value& fight)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::HUAN_JING);
    const Value level = player.row("dreamland_level", fight["dream"]);
    const int door = doorOf(player, fight["dream"]);
    if (level["enemyid"].id() != fight["missionId"].id() || door < 0 || attemptsLeft(player, door) < 1)
        refuse();
}

void winDream(Player& player, const Value& fight, const Value& reply)
{
    const Value level = player.tables("dreamland_level", fight["dream"]);
    if (const int door = doorOf(player, fight["dream"]);
        door >= 0 && TimeUtil::isSameDay(fight["began"].number(), player.clock.now())) {
        if (attemptsLeft(player, door) < 1)
            refuse();
        useAttempts(player, door, 1);
    }
    const auto setReward = [&](const Value& item, const char* columnPrefix) {
        item.set("id", level["rewardid"]);
        item.set("count", amountOf(player, level, columnPrefix, reply["Star"].integer() == maxStars));
    };
    const Value dropped = Value::record();
    setReward(dropped, "drop");
    reply["dropPropList"].push(dropped);
    for (const Value& chest : reply["baoXiang"].items())
        setReward(chest, "chest");
    reply.set("HuanJingData", dreamland(player));
}

const Feature dreams([] {
    onCommand(CLI_HUANJING_ZHANDOU, skipFights);
    onCommand(CLI_HUANJING_SHUAXIN, refreshDreams);
    resetDaily("DataBuff.HuanJing.TiaoZhanCount", Value::list({0, 0}));
    resetDaily("DataBuff.HuanJing.ShuaXinCount", 0);
    onNewDay(setDreamsOfToday);
    onRoleSelected([](Player& player) {
        if (dreamland(player)["id"].empty())
            setDreamsOfToday(player);
    });
    onDeed([](Player& player, Deed deed, double, const Value&) {
        if (deed != Deed::ReachLevel || !dreamland(player)["id"].empty() || !isOpen(player))
            return;
        setDreamsOfToday(player);
        player.push(CLI_HUANJING_SHUAXIN, Value::record({{"result", DONE}, {"HuanJing", dreamland(player)}}));
    });
});

} // namespace server
