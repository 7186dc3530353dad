// The rewards that the simulated player claims.
#include "month/activities.h"

#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/goals.h"
#include "rules/activeness.h"
#include "rules/activities.h"
#include "rules/growthbook.h"
#include "rules/meals.h"
#include "rules/signin.h"

// Claims what has become available during play; the session loop calls it on each pass, while
// takeGifts() runs once at the end of a session. Each loop picks out entries that look claimable
// before it sends a request. The loops run over clones, so records that change after a claim
// cannot disturb the iteration.
void claimRewards(SimulatedPlayer& player)
{
    for (const Value& mission : player.role()["MissionData"].clone().items())
        if (mission["getStarNum"].integer() > 0 && mission["baoXiang"].integer() != 1
            && cfg("mission", mission["id"]).has("mapchest"))
            player.sendAndCount("chests", CLI_FUBEN_BAOXIANG_LINGQU, {{"id", mission["id"]}});
    for (const auto& [map, progress] : player.role()["MissionMapData"].clone().fields())
        if (progress["tongGuan"].integer() == 1 && progress["isGetRewards"].integer() != 1)
            player.sendAndCount("chests", CLI_PVEDUNGEON_GETREWARD, {{"missionMapId", map}});
    // Unlike the other three loops, this one takes its states from a fresh reply of the server,
    // not from records that the player already holds.
    for (const auto& [id, state] : player.send(CLI_CHENGJIU_LOAD)["chengjiu1"].clone().fields())
        if (state["Finish"].integer() == 1 && state["LingQu"].integer() != 1)
            player.sendAndCount("achievements", CLI_CHENGJIU_LINGQU, {{"id", id}});
    for (const Value& letter : player.onServer.record["Mails"]["list"].clone().items())
        if (!letter["attach"].text().empty())
            player.sendAndCount("letters", CLI_PICK_UP_FUJIAN, {{"id", letter["id"]}});
}

namespace {

// Claims a reward, and then claims it once more to check that the server gives it only once.
void claimReward(SimulatedPlayer& player, Command command, SimulatedPlayer::Fields fields = {})
{
    // The second request is sent only if the first succeeded. It goes through send(), so it does
    // not add to the count of gifts.
    if (player.sendAndCount("gifts", command, fields) && isSuccess(player.send(command, fields)))
        player.today.claimedTwice += base::format(" %s", commandName(command));
}

// Claims the rewards of all pages of the activity screen.
void claimActivityRewards(SimulatedPlayer& player)
{
    for (const activities::GoalSet& set : activities::goalSets) {
        // In the insurance activity, most rewards cost money. The free ones are claimed below.
        const bool insurance = set.load == CLI_QUAN_MING_KUANG_HUAN;
        // Stays empty for the insurance activity, so the loop over the goals below does nothing
        // there.
        Value goals = Value::record();
        // The number of the current plan selects the table: a LastId of 3 reads "plan3".
        if (set.key == activities::planKey)
            goals = cfg(base::format("plan%d", player.buff()["MeiRiJiHua"]["LastId"].integer()));
        else if (!insurance)
            goals = cfg("activity" + std::string(set.key));
        // Requests every goal without checking whether it is reached; a refused claim is simply
        // not counted.
        for (const Value& goal : goals.items())
            claimReward(player, set.claim, {{"id", goal["id"].toText()}, {"type", set.kind}, {"objId", goal["reid1"]}});
    }
    // The ids run from 5001 to 5011.
    for (int tier = 1; tier <= 11; ++tier)
        claimReward(player, CLI_BAOXIAN_FULI, {{"id", 5000 + tier}});
}

} // namespace

void takeGifts(SimulatedPlayer& player)
{
    const Activity activity(player, "gifts");
    claimReward(player, CLI_GET_SAVENDAY_AWARD);
    claimReward(player, CLI_GET_SECONDDAY_REWARD);
    for (int meal = 1; meal <= meals::count; ++meal)
        claimReward(player, CLI_TILI_LINGQU, {{"id", meal}, {"cost", 0}});
    claimReward(player, CLI_TILI_LINGQU_EXT);
    for (int award = 1; award <= signIn::days; ++award)
        claimReward(player, CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", award}});
    // Weekly bonuses use the same command as the daily awards. The offset gives them their own
    // range of indices, starting at bonusOffset + 1.
    for (int week = 1; week <= signIn::weeks; ++week)
        claimReward(player, CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", signIn::bonusOffset + week}});
    for (int chest = 1; chest <= activeness::chestCount; ++chest)
        claimReward(player, CLI_GET_EVERYDAY_ACTIVE_REWARD, {{"id", chest}});
    // Here the goals are checked first, and those of the type Purchase are left out.
    for (const Value& goal : cfg("target").items())
        if (goal["target_type"].integer() != growthBook::Purchase && checkState(goal).reached)
            claimReward(player, CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, {{"id", goal["id"]}});
    claimActivityRewards(player);
}
