#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

// Rebirth: a hero starts from the beginning again, and the player gets back what the hero has cost. The hero keeps
// bonds and break-throughs. Enchanted gear can be turned back into the materials from which it was made.

namespace server {

namespace {

constexpr int smallStars = 10;

std::int64_t starStep(const Value& star, const Value& small) { return star.integer() * smallStars + small.integer(); }
std::int64_t firstStep(Player& player, const Value& hero) { return starStep(roleRowOf(player, hero)["initStar"], 0); }
std::pair<Value, std::int64_t> pricesOf(Player& player, const Value& hero, std::int64_t step)
{
    const Value sets = player.tables("newstargrow", player.tables("roleattribute", roleRowOf(player, hero)["attribute"])["newStarGrowId"]);
    return {player.tables("newstargrowset", sets[base::format("star%dIdSet", step / smallStars)]), step % smallStars};
}

class Refund {
public:
    Refund(Player& player, const Value& hero) : player_(player), hero_(hero)
    {
        potions();
        for (const auto& [item, count] : hero["Paid"].fields())
            add(item, count.number());
        pieces();
        skills();
        glyphs();
        for (const char* worn : {"UpStageEquip", "FuMo"})
            for (const Value& item : hero[worn].items())
                add(item, 1);
    }

    Value props() const // in the form that clients receive
    {
        const Value list = Value::list();
        for (const auto& [id, count] : things_)
            if (count > 0)
                list.push(Value::record({{"id", id}, {"count", count}}));
        return list;
    }
    void give() const
    {
        for (const auto& [id, count] : things_)
            player_.give(id, count);
    }

private:
    void add(const Value& id, double count)
    {
        if (id.id() != 0 && count > 0)
            things_[id.id()] += count;
    }

    // Adds potions that are worth the hero's experience, the largest first. If less experience remains than the
    // smallest potion gives, it is lost.
    void potions()
    {
        constexpr int potion = 11;
        std::vector<Value> kinds;
        for (const Value& row : player_.tables("object").items())
            if (row["type"].integer() == potion && row["quantity"].number() > 0)
                kinds.push_back(row);
        std::ranges::sort(kinds, std::greater(), [](const Value& row) { return row["quantity"].number(); });
        double left = hero_["Exp"].number();
        for (const Value& row : kinds) {
            const double count = std::floor(left / row["quantity"].number());
            add(row["id"], count);
            left -= count * row["quantity"].number();
        }
    }

    void pieces()
    {
        for (auto at = firstStep(player_, hero_); at < starStep(hero_["Star"], hero_["StarStage"]); ++at) {
            const auto [prices, small] = pricesOf(player_, hero_, at);
            const Value set = player_.tables("suitEquip", prices[base::format("equip_%d", small)]);
            for (int piece = 1; piece <= 8; ++piece)
                add(set[base::format("equip%d", piece)], 1);
        }
    }

    void skills()
    {
        for (const Value& learnt : hero_["StudiedSkill"].items())
            for (std::int64_t level = 2; level <= learnt.integer(); ++level) {
                const Value price = player_.tables("skillLevel", level);
                add(Essence, price["skillcost"].number());
                add(Gold, price["skillgold"].number());
            }
    }

    // For each glyph, adds the stones of all its stages, and the other costs since its last stage. Earlier costs were
    // returned when the glyph advanced.
    void glyphs()
    {
        for (const Value& glyph : hero_["glyphsGroup"].items()) {
            if (!glyph.has("Attributelevel")) // a master level, not a glyph
                continue;
            for (std::int64_t stage = 0; stage < glyph["Stage"].integer(); ++stage)
                if (const Value row = glyphRow(player_, glyph, stage); row.isRecord())
                    add(row["propID"], row["propNum"].number());
            for (const Value& thing : glyphCost(player_, glyph).items())
                add(thing["id"], thing["count"].number());
        }
    }

    Player& player_;
    Value hero_;
    std::map<std::int64_t, double> things_;
};

Value requestedHero(Player& player, const Value& request)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::REBIRTH);
    const Value hero = player.hero(request["uid"]);
    if (hero.isSameObject(player.role()))
        refuse();
    return hero;
}

void preview(Player& player, const Value& request, const Value& reply) { reply.set("Props", Refund(player, requestedHero(player, request)).props()); }

void restartHero(Player& player, const Value& request, const Value& reply)
{
    const Value hero = requestedHero(player, request), row = roleRowOf(player, hero);
    Refund(player, hero).give();
    const Value fresh = player.newHero(row);
    for (const char* kept : {"Rarity", "StudiedPassiveSkill"})
        fresh.remove(kept);
    hero.remove("Paid");
    fresh.set("glyphsGroup", newGlyphs(player, hero));
    for (const auto& field : fresh.fields())
        hero.set(field.key, field.value);
    reply.set("uid", request["uid"]);
    reply.set("Data", hero);
}

// Migration: computes `Paid` for heroes that were saved before this field existed. Advances have become more expensive
// since then, so this assumes the lowest prices that the player can have paid.
void computePaid(Player& player)
{
    constexpr struct {
        double gold, stones;
    } first[] = {{10000, 5}, {15000, 10}, {25000, 20}, {40000, 30}, {60000, 50}, {90000, 80}, {150000, 120}, {250000, 180}, {400000, 260}, {650000, 360}, {1000000, 500}, {1800000, 700},
        {3200000, 900}, {5500000, 1200}, {9000000, 1500}};
    for (const Value& hero : player.role()["MercenaryData"].items()) {
        const Value paid = Value::record(), prices = gradeRow(player, hero);
        const auto add = [&paid](const Value& item, double count) {
            if (count > 0)
                paid.add(item.toText(), count);
        };
        const Grade reached = gradeOf(hero);
        for (Grade at{static_cast<int>(player.newHero(roleRowOf(player, hero))["QualityLv"].integer()), 1}; at.quality <= reached.quality && !(at == reached); at = nextGrade(at)) {
            const auto& then = first[gCon.qualityStageOfLevel(at.quality, at.stage) - 1];
            for (const Value& thing : player.tables("propsSet", prices["propSet_" + gradeName(at)])["props"].items())
                add(thing[0], thing[0].id() == ItemId::AdvanceStone ? std::min(then.stones, thing[1].number()) : thing[1].number());
            add(Gold, std::min(then.gold, prices["resourceNum_" + gradeName(at)].number()));
        }
        for (auto at = firstStep(player, hero); at < starStep(hero["Star"], hero["StarStage"]); ++at) {
            const auto [row, small] = pricesOf(player, hero, at);
            add(EvolveStones, row[base::format("resourceNum_%d", small)].number());
            add(Gold, row[base::format("gold_%d", small)].number());
        }
        hero.set("Paid", paid);
    }
}

// --- enchanted gear: each level is an item of its own ---

// Returns the items that the player gets back for a piece of gear. For a raised piece, these are the piece of the first
// level and all materials that have raised it. For a piece of the first level, these are the materials of its recipe.
Value materialsFor(Player& player, const Value& gear)
{
    std::map<std::int64_t, double> things;
    const auto first = gear["equip_type"].integer() * 100 + 1;
    if (gear["id"].integer() == first)
        for (const Value& recipe : player.tables("composition").items())
            if (recipe["propid"].integer() == first)
                for (int at = 1; recipe[base::format("materialID%d", at)].id() != 0; ++at)
                    things[recipe[base::format("materialID%d", at)].id()] += recipe[base::format("material_num%d", at)].number(1);
    if (gear["id"].integer() != first)
        ++things[first];
    for (auto level = first; level < gear["id"].integer(); ++level)
        for (const Value& thing : raisingPrice(player, player.row("object", level)).items())
            things[thing[0].id()] += thing[1].number();
    const Value list = Value::list();
    for (const auto& [id, count] : things)
        if (id != 0 && count > 0)
            list.push(Value::record({{"id", id}, {"count", count}}));
    return list;
}

void takeApart(Player& player, const Value& request, const Value& reply)
{
    const Value gear = player.row("object", request["itemid"]), prices = player.tables("commondata", "RebirthGold")["value"];
    if (gear["porp_place"].integer() == 0 || gear["Enchantlevel"].integer() < 1)
        refuse();
    player.pay(gear["id"], 1);
    player.pay(Gold, prices[gear["quality"].integer(1) - 1].number());
    const Value things = materialsFor(player, gear);
    player.give(things);
    reply.set("props", things);
}

} // namespace

const Feature rebirth([] {
    addRoleMigration(9, computePaid);
    onCommand(CLI_MERCENARY_CHONGSHENG_COMPUTER, preview);
    onCommand(CLI_MERCENARY_CHONGSHENG_ENTER, restartHero);
    onCommand(CLI_FUMO_CHONGSHENG, takeApart);
});

} // namespace server
