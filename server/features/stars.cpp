#include "server/features/growth.h"
#include "server/features/news.h"

#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"

// Stars and breakthroughs of heroes and of the main role (uid ""). Each step to a new star needs eight pieces of
// equipment. A breakthrough changes the rarity from silver to golden.

namespace server {

namespace {

constexpr int slots = 8;

// --- stars: nine small stars, followed by a large one ---

constexpr int lastSmallStar = 9;

// The prices of the next star. Nine small stars come before each large one. `smallStars` is the number of small stars
// that the hero already has.
struct StarStep {
    Value row;
    std::int64_t smallStars;
    Value operator[](std::string_view column) const { return row[base::format("%s_%d", column, smallStars)]; }
};

StarStep stepOf(Player& player, const Value& hero)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE);
    const Value stars = player.row("newstargrow",
        player.row("roleattribute", roleRowOf(player, hero)["attribute"])["newStarGrowId"]);
    return {player.row("newstargrowset", stars[base::format("star%dIdSet", hero["Star"].integer())]),
        hero["StarStage"].integer()};
}

// Puts on equipment for the next star. The request's field `equipType` is the slot, or 0 for all pieces that the player
// has.
void wear(Player& player, const Value& request, const Value& reply)
{
    const Value hero = player.hero(request["mercenaryUID"]), equipment = hero["UpStageEquip"];
    const Value set = player.row("suitEquip", stepOf(player, hero)["equip"]);
    const auto requestedSlot = request["equipType"].integer(-1);
    bool hasChanged = false;
    for (int slot = 1; slot <= slots; ++slot) {
        const Value piece = set[base::format("equip%d", slot)];
        if ((requestedSlot != 0 && requestedSlot != slot) || equipment[slot - 1].id() != 0
            || player.row("object", piece)["Equipment_level"].integer() > hero["Lev"].integer()
            || !player.tryPay(piece, 1))
            continue;
        equipment.set(slot - 1, piece);
        hasChanged = true;
    }
    if (!hasChanged)
        refuse();
    reply.set("mercenaryUID", request["mercenaryUID"].text());
    reply.set("UpStageEquip", equipment);
}

void lightStar(Player& player, const Value& request, const Value& reply)
{
    const Value hero = player.hero(request["mercenaryUID"]);
    const StarStep step = stepOf(player, hero);
    const double stones = step["resourceNum"].number();
    if (stones == 0) // there is no further star
        refuse();
    for (int slot = 0; slot < slots; ++slot)
        if (hero["UpStageEquip"][slot].id() == 0)
            refuse();
    payForGrowth(player, hero, EvolveStones, stones);
    payForGrowth(player, hero, Gold, step["gold"].number());
    const bool isLarge = step.smallStars == lastSmallStar;
    hero.set("Star", hero["Star"].integer() + (isLarge ? 1 : 0));
    hero.set("StarStage", isLarge ? 0 : step.smallStars + 1);
    for (int slot = 0; slot < slots; ++slot)
        hero["UpStageEquip"].set(slot, 0);
    reply.set("mercenaryUID", request["mercenaryUID"].text());
    reply.set("JinHuaShi", player.amountOf(EvolveStones));
    for (const char* field : {"Star", "StarStage"})
        reply.set(field, hero[field]);
}

// --- from silver to gold ---

void breakThrough(Player& player, const Value& request, const Value& reply)
{
    constexpr int silver = 2;
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TU_PO);
    const Value hero = player.hero(request["uid"]), row = player.row("tupo", roleRowOf(player, hero)["id"]);
    const auto [quality, stage] = gradeOf(hero);
    const Value price = player.row(hero.isSameObject(player.role()) ? "zjtupocailiao" : "tupocailiao",
        gCon.qualityStageOfLevel(quality, stage));
    if (hero["Rarity"].integer() != silver || row["tupolevel"].integer() > hero["Lev"].integer())
        refuse();
    player.pay(row["tuposuipianid"], price["suipianxiaohao"].number());
    player.pay(price["tuposhiid"], price["tuposhixiaohao"].number());
    player.pay(Gold, price["jinbixiaohao"].number());
    hero.set("Rarity", silver + 1);
    reply.set("uid", request["uid"].text());
    reply.set("Rarity", hero["Rarity"]);
    const bool isMainRole = hero.isSameObject(player.role());
    sendNews(player, isMainRole ? "breakthrough" : "breakthrough.hero",
        Value::record({{"hero", roleRowOf(player, hero)["name"]}}));
}

} // namespace

const Feature stars([] {
    onCommand(CLI_MERCENARY_ADD_EQUIPSET, wear);
    onCommand(CLI_MERCENARY_UPSTAR, lightStar);
    onCommand(CLI_TU_PO, breakThrough);
});

} // namespace server
