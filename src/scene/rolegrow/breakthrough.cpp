/*
 * Collects what a breakthrough costs and gives from the tables, and compares the costs with what
 * the player has. whyNotBreak() returns the first obstacle as a message, and isCanBreak() relies
 * on that message being empty.
 */
#include "scene/rolegrow/breakthrough.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "tools/formulatools.h"
#include "tools/records.h"

#include <algorithm>

BreakThrough breakThrough(const GrowRole& role)
{
    const Value row = cfg("tupo", role.roleId());
    // The main role and the other roles have separate price tables, both read by the role's
    // current quality stage.
    const Value price = cfg(isMainRoleById(role.roleId()) ? "zjtupocailiao" : "tupocailiao",
        gCon.qualityStageOfLevel(role.data["QualityLv"].integer(1), role.data["Stage"].integer(1)));
    BreakThrough found;
    if (role.data["Rarity"].integer() != gCon.Role_rarity_Silver || !row.isRecord() || !price.isRecord())
        return found;
    found.costs = {{row["tuposuipianid"], price["suipianxiaohao"].number(), getHavePropNum(row["tuposuipianid"])},
        {price["tuposhiid"], price["tuposhixiaohao"].number(), getHavePropNum(price["tuposhiid"])}};
    found.level = row["tupolevel"].number();
    found.gold = price["jinbixiaohao"].number();
    found.skill = row["newskillname"].text();
    found.skillText = row["newskilldes"].text();
    return found;
}

std::string whyNotBreak(const GrowRole& role)
{
    const BreakThrough requirements = breakThrough(role);
    // Must be tested first. Without costs, gold and level are 0 too, so the later tests would all
    // pass and the role would seem ready.
    if (!requirements.isPossible())
        return "该英雄暂未开放突破！";
    if (requirements.gold > gPLAYER.getGold())
        return "突破所需金币不足！";
    if (std::ranges::any_of(requirements.costs, [](const BreakThrough::Cost& cost) { return cost.have < cost.need; }))
        return "突破材料不足！";
    return requirements.level > role.data["Lev"].number() ? "突破所需等级不足！" : "";
}

bool isCanBreak(const GrowRole& role) { return whyNotBreak(role).empty(); }
