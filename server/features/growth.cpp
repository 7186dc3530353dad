#include "server/features/growth.h"

#include "rules/commands.h"

// Growth of heroes and of the main role (uid ""): quality stages and skills.

namespace server {

namespace {

bool isMain(Player& player, const Value& who) { return who.isSameObject(player.role()); }

void upStage(Player& player, const Value& request, const Value& reply)
{
    const Value who = player.hero(request["mercenaryUID"]);
    const Grade now = gradeOf(who), then = nextGrade(now);
    if (then.quality > static_cast<int>(qualityNames.size()))
        refuse();
    const Value growth = gradeRow(player, who);
    if (player.row("newstagegrow", 1)["level_" + gradeName(now)].integer() > who["Lev"].integer())
        refuse();
    if (const Value materials = growth["propSet_" + gradeName(now)]; materials.id())
        for (const Value& thing : player.row("propsSet", materials)["props"].items())
            payForGrowth(player, who, thing[0], thing[1].number());
    payForGrowth(player, who, Gold, growth["resourceNum_" + gradeName(now)].number());
    who.set("QualityLv", then.quality);
    who.set("Stage", then.stage);
    player.reportDeed(Deed::Advance);
    reply.set("mercenaryUID", request["mercenaryUID"]);
    for (const char* field : {"QualityLv", "Stage"})
        reply.set(field, who[field]);
}

// --- skills ---

bool hasSkill(Player& player, const Value& who, const Value& skillId)
{
    const Value row = roleRowOf(player, who);
    for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
        if (row[slot].id() == skillId.id())
            return skillId.id() != 0;
    return false;
}

void upSkill(Player& player, const Value& request, const Value& reply)
{
    constexpr int top = 60;
    const Value who = player.hero(request["mercenaryUID"]), skill = player.row("skill", request["skillId"]);
    const bool main = isMain(player, who);
    if (!hasSkill(player, who, request["skillId"]))
        refuse();
    const bool unlocked = main ? skill["unlockLevel"].integer() <= who["Lev"].integer()
                               : skill["unlockQuality"].integer() <= who["QualityLv"].integer() && skill["unlockRarity"].integer() <= who["Rarity"].integer();
    const Value learnt = who.ensureRecord("StudiedSkill");
    const auto level = learnt[request["skillId"].toText()].integer(unlocked ? 1 : 0);
    const Value price = player.row("skillLevel", level + 1);
    if (level == 0 || player.row("skillLevel", level)["needlevel"].integer() >= top || price["needlevel"].integer() > who["Lev"].integer())
        refuse();
    player.pay(Essence, price[main ? "leaderskillcost" : "skillcost"].number());
    player.pay(Gold, price[main ? "leaderskillgold" : "skillgold"].number());
    learnt.set(request["skillId"].toText(), level + 1);
    reply.set("uid", request["mercenaryUID"]);
    reply.set("StudiedSkill", learnt);
    reply.set("ZhiHuiJingHua", player.amountOf(Essence));
}

void buySkillPoints(Player& player, const Value&, const Value& reply)
{
    constexpr int points = 10;
    player.useUp("RoleData.SkillPointBuyCount", player.vip("BuySkillFunction"));
    player.pay(Diamonds, player.tables.rule("skillPointCost"));
    player.role().add("SkillPoints", points);
    player.role().set("SkillPointsTime", player.clock.now());
    for (const char* field : {"SkillPointBuyCount", "SkillPoints"})
        reply.set(field, player.role()[field]);
}

} // namespace

void payForGrowth(Player& player, const Value& who, const Value& item, double count)
{
    player.pay(item, count);
    who.ensureRecord("Paid").add(item.toText(), count);
}

const Feature growth([] {
    resetDaily("RoleData.SkillPointBuyCount", 0);
    onCommand(CLI_BUY_SKILLPOINTS, buySkillPoints);
    onCommand(CLI_MERCENARY_UPSTAGE, upStage);
    onCommand(CLI_MAINROLE_UPLEVEL_SKILL, upSkill);
    onCommand(CLI_MERCENARY_UPLEVEL_SKILL, upSkill);
});

} // namespace server
