#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

// Rebirth: a hero starts again from the beginning, and the player gets back what the hero has cost. The hero keeps its
// bonds (bonuses for owning certain other heroes) and its breakthroughs. Enchanted gear can be turned back into the
// materials from which it was made.

namespace server {

namespace {

// The growth of a hero's stars is counted in steps. Each step is a small star, and this number of them makes a star.
constexpr int smallStarsPerStar = 10;

std::int64_t starStep(const Value& star, const Value& smallStars)
{
    return star.integer() * smallStarsPerStar + smallStars.integer();
}
std::int64_t firstStep(Player& player, const Value& hero) { return starStep(roleRowOf(player, hero)["initStar"], 0); }
// Returns where the prices of a star step are: the row, and the number at the end of the names of its columns, such as
// 3 in `gold_3`.
std::pair<Value, std::int64_t> pricesOf(Player& player, const Value& hero, std::int64_t step)
{
    const Value sets = player.tables("newstargrow",
        player.tables("roleattribute", roleRowOf(player, hero)["attribute"])["newStarGrowId"]);
    return {player.tables("newstargrowset", sets[base::format("star%dIdSet", step / smallStarsPerStar)]),
        step % smallStarsPerStar};
}

// The items that the player gets back when a hero starts again from the beginning.
class Refund {
public:
    Refund(Player& player, const Value& hero) : player_(player), hero_(hero)
    {
        addPotions();
        for (const auto& [item, count] : hero["Paid"].fields())
            add(item, count.number());
        addStarEquipment();
        addSkillCosts();
        addGlyphCosts();
        for (const char* field : {"UpStageEquip", "FuMo"})
            for (const Value& item : hero[field].items())
                add(item, 1);
    }

    Value props() const // in the form that clients receive
    {
        const Value list = Value::list();
        for (const auto& [id, count] : items_)
            if (count > 0)
                list.push(Value::record({{"id", id}, {"count", count}}));
        return list;
    }
    void give() const
    {
        for (const auto& [id, count] : items_)
            player_.give(id, count);
    }

private:
    void add(const Value& id, double count)
    {
        if (id.id() != 0 && count > 0)
            items_[id.id()] += count;
    }

    // Adds potions to the refund, the largest first. Together they give as much experience as the hero has. If less
    // experience remains than the smallest potion gives, it is lost.
    void addPotions()
    {
        constexpr int potionType = 11;
        std::vector<Value> potions;
        for (const Value& row : player_.tables("object").items())
            if (row["type"].integer() == potionType && row["quantity"].number() > 0)
                potions.push_back(row);
        std::ranges::sort(potions, std::greater(), [](const Value& row) { return row["quantity"].number(); });
        double expLeft = hero_["Exp"].number();
        for (const Value& row : potions) {
            const double count = std::floor(expLeft / row["quantity"].number());
            add(row["id"], count);
            expLeft -= count * row["quantity"].number();
        }
    }

    void addStarEquipment()
    {
        for (auto step = firstStep(player_, hero_); step < starStep(hero_["Star"], hero_["StarStage"]); ++step) {
            const auto [prices, column] = pricesOf(player_, hero_, step);
            const Value set = player_.tables("suitEquip", prices[base::format("equip_%d", column)]);
            for (int piece = 1; piece <= 8; ++piece)
                add(set[base::format("equip%d", piece)], 1);
        }
    }

    void addSkillCosts()
    {
        for (const Value& skillLevel : hero_["StudiedSkill"].items())
            for (std::int64_t level = 2; level <= skillLevel.integer(); ++level) {
                const Value price = player_.tables("skillLevel", level);
                add(Essence, price["skillcost"].number());
                add(Gold, price["skillgold"].number());
            }
    }

    // Adds the costs of all glyphs to the refund: the stones of all their stages, and the gold and ink that were spent
    // on their current stage. The player already got back the gold and ink of earlier stages.
    void addGlyphCosts()
    {
        for (const Value& glyph : hero_["glyphsGroup"].items()) {
            if (!glyph.has("Attributelevel")) // this entry is a master level (a bonus for all glyphs), not a glyph
                continue;
            for (std::int64_t stage = 0; stage < glyph["Stage"].integer(); ++stage)
                if (const Value row = glyphRow(player_, glyph, stage); row.isRecord())
                    add(row["propID"], row["propNum"].number());
            for (const Value& item : glyphCost(player_, glyph).items())
                add(item["id"], item["count"].number());
        }
    }

    Player& player_;
    Value hero_;
    std::map<std::int64_t, double> items_;
};

Value requestedHero(Player& player, const Value& request)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::REBIRTH);
    const Value hero = player.hero(request["uid"]);
    if (hero.isSameObject(player.role()))
        refuse();
    return hero;
}

void preview(Player& player, const Value& request, const Value& reply)
{
    reply.set("Props", Refund(player, requestedHero(player, request)).props());
}

void restartHero(Player& player, const Value& request, const Value& reply)
{
    const Value hero = requestedHero(player, request), row = roleRowOf(player, hero);
    Refund(player, hero).give();
    const Value newHero = player.newHero(row);
    for (const char* keptField : {"Rarity", "StudiedPassiveSkill"})
        newHero.remove(keptField);
    hero.remove("Paid");
    newHero.set("glyphsGroup", newGlyphs(player, hero));
    for (const auto& field : newHero.fields())
        hero.set(field.key, field.value);
    reply.set("uid", request["uid"]);
    reply.set("Data", hero);
}

// Migration: computes `Paid` for heroes that were saved before this field existed. Advances have become more expensive
// since then, so this assumes the lowest prices that the player can have paid.
void computePaid(Player& player)
{
    // The old, lower prices of all grades, beginning with the lowest grade.
    constexpr struct {
        double gold, stones;
    } firstPrices[] = {{10000, 5}, {15000, 10}, {25000, 20}, {40000, 30}, {60000, 50}, {90000, 80}, {150000, 120},
        {250000, 180}, {400000, 260}, {650000, 360}, {1000000, 500}, {1800000, 700}, {3200000, 900}, {5500000, 1200},
        {9000000, 1500}};
    for (const Value& hero : player.role()["MercenaryData"].items()) {
        const Value paid = Value::record(), prices = gradeRow(player, hero);
        const auto add = [&paid](const Value& item, double count) {
            if (count > 0)
                paid.add(item.toText(), count);
        };
        const Grade heroGrade = gradeOf(hero);
        const auto firstQuality = player.newHero(roleRowOf(player, hero))["QualityLv"].integer();
        for (Grade grade{static_cast<int>(firstQuality), 1};
            grade.quality <= heroGrade.quality && !(grade == heroGrade); grade = nextGrade(grade)) {
            const auto& firstPrice = firstPrices[gCon.qualityStageOfLevel(grade.quality, grade.stage) - 1];
            const Value materials = player.tables("propsSet", prices["propSet_" + gradeName(grade)])["props"];
            for (const Value& item : materials.items()) {
                const double count = item[1].number();
                add(item[0], item[0].id() == ItemId::AdvanceStone ? std::min(firstPrice.stones, count) : count);
            }
            add(Gold, std::min(firstPrice.gold, prices["resourceNum_" + gradeName(grade)].number()));
        }
        for (auto step = firstStep(player, hero); step < starStep(hero["Star"], hero["StarStage"]); ++step) {
            const auto [row, column] = pricesOf(player, hero, step);
            add(EvolveStones, row[base::format("resourceNum_%d", column)].number());
            add(Gold, row[base::format("gold_%d", column)].number());
        }
        hero.set("Paid", paid);
    }
}

// --- enchanted gear: each level is an item of its own ---

// Returns the items that the player gets when an enchanted piece of gear is turned back into materials. For a piece of
// a higher level, these are the same piece at the first level, and all materials that its upgrades have cost. For a
// piece of the first level, these are the materials of its recipe.
Value materialsFor(Player& player, const Value& gear)
{
    std::map<std::int64_t, double> items;
    const auto firstLevel = gear["equip_type"].integer() * 100 + 1;
    if (gear["id"].integer() == firstLevel)
        for (const Value& recipe : player.tables("composition").items())
            if (recipe["propid"].integer() == firstLevel)
                for (int at = 1; recipe[base::format("materialID%d", at)].id() != 0; ++at)
                    items[recipe[base::format("materialID%d", at)].id()]
                        += recipe[base::format("material_num%d", at)].number(1);
    if (gear["id"].integer() != firstLevel)
        ++items[firstLevel];
    for (auto level = firstLevel; level < gear["id"].integer(); ++level)
        for (const Value& item : raisingPrice(player, player.row("object", level)).items())
            items[item[0].id()] += item[1].number();
    const Value list = Value::list();
    for (const auto& [id, count] : items)
        if (id != 0 && count > 0)
            list.push(Value::record({{"id", id}, {"count", count}}));
    return list;
}

void takeApart(Player& player, const Value& request, const Value& reply)
{
    const Value gear = player.row("object", request["itemid"]);
    const Value prices = player.tables("commondata", "RebirthGold")["value"];
    if (gear["porp_place"].integer() == 0 || gear["Enchantlevel"].integer() < 1)
        refuse();
    player.pay(gear["id"], 1);
    player.pay(Gold, prices[gear["quality"].integer(1) - 1].number());
    const Value items = materialsFor(player, gear);
    player.give(items);
    reply.set("props", items);
}

} // namespace

const Feature rebirth([] {
    addRoleMigration(9, computePaid);
    onCommand(CLI_MERCENARY_CHONGSHENG_COMPUTER, preview);
    onCommand(CLI_MERCENARY_CHONGSHENG_ENTER, restartHero);
    onCommand(CLI_FUMO_CHONGSHENG, takeApart);
});

} // namespace server
