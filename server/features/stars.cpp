#include "server/features/growth.h"
#include "server/features/news.h"

#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"

// Stars and break-throughs of heroes and of the main role (uid ""). Each step to a new star needs eight pieces of
// equipment. A break-through changes the rarity from silver to gold.

namespace server {

namespace {

constexpr int slots = 8;

// --- stars: nine small ones, followed by a large one ---

constexpr int lastSmallStar = 9;

struct Step {
    Value row;
    std::int64_t small;
    Value operator[](std::string_view column) const { return row[base::format("%s_%d", column, small)]; }
};

Step stepOf(Player& player, const Value& who)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE);
    const Value stars = player.row("newstargrow", player.row("roleattribute", roleRowOf(player, who)["attribute"])["newStarGrowId"]);
    return {player.row("newstargrowset", stars[base::format("star%dIdSet", who["Star"].integer())]), who["StarStage"].integer()};
}

// Puts on equipment for the next star: the piece for the slot `equipType`, or all pieces that the player has if
// `equipType` is 0.
void wear(Player& player, const Value& request, const Value& reply)
{
    const Value who = player.hero(request["mercenaryUID"]), set = player.row("suitEquip", stepOf(player, who)["equip"]), worn = who["UpStageEquip"];
    const auto asked = request["equipType"].integer(-1);
    bool any = false;
    for (int slot = 1; slot <= slots; ++slot) {
        const Value piece = set[base::format("equip%d", slot)];
        if ((asked != 0 && asked != slot) || worn[slot - 1].id() != 0 || player.row("object", piece)["Equipment_level"].integer() > who["Lev"].integer()
            || !player.tryPay(piece, 1))
            continue;
        worn.set(slot - 1, piece);
        any = true;
    }
    if (!any)
        refuse();
    reply.set("mercenaryUID", request["mercenaryUID"].text());
    reply.set("UpStageEquip", worn);
}

void lightStar(Player& player, const Value& request, const Value& reply)
{
    const Value who = player.hero(request["mercenaryUID"]);
    const Step step = stepOf(player, who);
    const double stones = step["resourceNum"].number();
    if (stones == 0) // there is no further star
        refuse();
    for (int slot = 0; slot < slots; ++slot)
        if (who["UpStageEquip"][slot].id() == 0)
            refuse();
    payForGrowth(player, who, EvolveStones, stones);
    payForGrowth(player, who, Gold, step["gold"].number());
    const bool large = step.small == lastSmallStar;
    who.set("Star", who["Star"].integer() + (large ? 1 : 0));
    who.set("StarStage", large ? 0 : step.small + 1);
    for (int slot = 0; slot < slots; ++slot)
        who["UpStageEquip"].set(slot, 0);
    reply.set("mercenaryUID", request["mercenaryUID"].text());
    reply.set("JinHuaShi", player.amountOf(EvolveStones));
    for (const char* field : {"Star", "StarStage"})
        reply.set(field, who[field]);
}

// --- from silver to gold ---

void breakThrough(Player& player, const Value& request, const Value& reply)
{
    constexpr int silver = 2;
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TU_PO);
    const Value who = player.hero(request["uid"]), row = player.row("tupo", roleRowOf(player, who)["id"]);
    const auto [quality, stage] = gradeOf(who);
    const Value price = player.row(who.isSameObject(player.role()) ? "zjtupocailiao" : "tupocailiao", gCon.qualityStageOfLevel(quality, stage));
    if (who["Rarity"].integer() != silver || row["tupolevel"].integer() > who["Lev"].integer())
        refuse();
    player.pay(row["tuposuipianid"], price["suipianxiaohao"].number());
    player.pay(price["tuposhiid"], price["tuposhixiaohao"].number());
    player.pay(Gold, price["jinbixiaohao"].number());
    who.set("Rarity", silver + 1);
    reply.set("uid", request["uid"].text());
    reply.set("Rarity", who["Rarity"]);
    const bool main = who.isSameObject(player.role());
    sendNews(player, main ? "breakthrough" : "breakthrough.hero", Value::record({{"hero", roleRowOf(player, who)["name"]}}));
}

} // namespace

const Feature stars([] {
    onCommand(CLI_MERCENARY_ADD_EQUIPSET, wear);
    onCommand(CLI_MERCENARY_UPSTAR, lightStar);
    onCommand(CLI_TU_PO, breakThrough);
});

} // namespace server
