/*
 * Carries out the commands that raise a grade, raise a skill or buy skill points. The first two
 * look up the hero or main role and check its level and other conditions before they charge
 * anything, then change the record and copy the new values into the reply. Costs of grades go
 * through payForGrowth, which also records them on the hero, while skills and skill points are
 * paid for directly and leave no such record.
 */
#include "server/features/growth.h"

#include "server/features/news.h"

#include "rules/commands.h"
#include "rules/gameconfigdata.h"

// Growth of heroes and of the main role (uid ""): grades and skills.

namespace server {

namespace {

bool isMainRole(Player& player, const Value& hero) { return hero.isSameObject(player.role()); }

// Reports in the news that a hero or the main role has become violet or orange. The stages between them, such as
// violet+1, and the earlier qualities are not reported, because each player reaches many of them.
void reportNewQuality(Player& player, const Value& hero)
{
    constexpr int violet = 4;
    const auto [quality, stage] = gradeOf(hero);
    const Value row = roleRowOf(player, hero);
    // Only stage 1 of quality 4 or 5 passes: purple4 to golden1 is reported, golden1 to golden2 is
    // not. The mark comes last, so that a grade that fails the other tests is not marked.
    if (quality < violet || stage > 1
        || !markAsReported(player, base::format("quality %d %d", row["id"].id(), quality)))
        return;
    sendNews(player, isMainRole(player, hero) ? "advance" : "advance.hero",
        Value::record({{"hero", row["name"]}, {"quality", gCon.qualityStageOfName(quality, stage)},
            {"newQuality", quality}}));
}

void upStage(Player& player, const Value& request, const Value& reply)
{
    const Value hero = player.hero(request["mercenaryUID"]);
    const Grade grade = gradeOf(hero), next = nextGrade(grade);
    // A quality has as many stages as its number, so after golden5 comes quality 6, stage 1, which
    // has no name and is refused.
    if (next.quality > static_cast<int>(qualityNames.size()))
        refuse();
    const Value growth = gradeRow(player, hero);
    // The required level is read from row 1 whatever the hero is, whereas the prices in `growth`
    // depend on its attributes and rarity. Both use the column of the grade that the hero leaves.
    if (player.row("newstagegrow", 1)["level_" + gradeName(grade)].integer() > hero["Lev"].integer())
        refuse();
    if (const Value materials = growth["propSet_" + gradeName(grade)]; materials.id())
        for (const Value& item : player.row("propsSet", materials)["props"].items())
            payForGrowth(player, hero, item[0], item[1].number());
    payForGrowth(player, hero, Gold, growth["resourceNum_" + gradeName(grade)].number());
    hero.set("QualityLv", next.quality);
    hero.set("Stage", next.stage);
    player.reportDeed(Deed::Advance);
    // This has to follow the two changes above, because it reads the grade from the hero's record.
    reportNewQuality(player, hero);
    reply.set("mercenaryUID", request["mercenaryUID"]);
    for (const char* field : {"QualityLv", "Stage"})
        reply.set(field, hero[field]);
}

// --- skills ---

bool hasSkill(Player& player, const Value& hero, const Value& skillId)
{
    const Value row = roleRowOf(player, hero);
    for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
        if (row[slot].id() == skillId.id())
            return skillId.id() != 0;
    return false;
}

void upSkill(Player& player, const Value& request, const Value& reply)
{
    constexpr int maxLevel = 60;
    const Value hero = player.hero(request["mercenaryUID"]), skill = player.row("skill", request["skillId"]);
    const bool mainRole = isMainRole(player, hero);
    if (!hasSkill(player, hero, request["skillId"]))
        refuse();
    const bool unlocked = mainRole
        ? skill["unlockLevel"].integer() <= hero["Lev"].integer()
        : skill["unlockQuality"].integer() <= hero["QualityLv"].integer()
            && skill["unlockRarity"].integer() <= hero["Rarity"].integer();
    const Value skills = hero.ensureRecord("StudiedSkill");
    // An unlocked skill without an entry counts as level 1, so its first raise uses price row 2
    // and stores 2. A locked one gets 0 and is refused below.
    const auto level = skills[request["skillId"].toText()].integer(unlocked ? 1 : 0);
    const Value price = player.row("skillLevel", level + 1);
    // The maximum applies to the hero level that the current row needs, not to the skill's own
    // level.
    if (level == 0 || player.row("skillLevel", level)["needlevel"].integer() >= maxLevel
        || price["needlevel"].integer() > hero["Lev"].integer())
        refuse();
    player.pay(Essence, price[mainRole ? "leaderskillcost" : "skillcost"].number());
    player.pay(Gold, price[mainRole ? "leaderskillgold" : "skillgold"].number());
    skills.set(request["skillId"].toText(), level + 1);
    reply.set("uid", request["mercenaryUID"]);
    reply.set("StudiedSkill", skills);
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

void payForGrowth(Player& player, const Value& hero, const Value& item, double count)
{
    player.pay(item, count);
    // Costs of the same item add up: 500 and later 800 gold are stored as 1300.
    hero.ensureRecord("Paid").add(item.toText(), count);
}

const Feature growth([] {
    // Without this reset, the VIP limit in buySkillPoints would apply once and for all instead of
    // per day.
    resetDaily("RoleData.SkillPointBuyCount", 0);
    onCommand(CLI_BUY_SKILLPOINTS, buySkillPoints);
    onCommand(CLI_MERCENARY_UPSTAGE, upStage);
    onCommand(CLI_MAINROLE_UPLEVEL_SKILL, upSkill);
    onCommand(CLI_MERCENARY_UPLEVEL_SKILL, upSkill);
});

} // namespace server
