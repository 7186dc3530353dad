/*
 * Spends the simulated player's belongings on a stronger team and remembers which items are still
 * lacking. grow() runs the steps in a fixed order: potions, grades for the whole team, then gear,
 * stars and skills hero by hero, and finally glyphs. Grades come early because advance() fills
 * `reservedGold_`, which canSpare() then holds back from stars and enchantments. Many steps simply
 * repeat a command until the server refuses it, so the server decides what is possible. Unmet
 * needs go to `neededItems_`, from which lacksMaterial() and needsItem() answer the questions of
 * other activities.
 */
#include "month/growth.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/stars.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/systems.h"
#include "server/features/growth.h"

namespace {

// Returns whether the hero's level is high enough for the next grade.
bool isDue(const Value& hero)
{
    const server::Grade grade = server::gradeOf(hero);
    // The first test also protects the second one: a quality beyond the last name has no further
    // grade, so no column is looked up for it.
    return grade.quality <= static_cast<int>(server::qualityNames.size())
        && cfg("newstagegrow", 1)["level_" + server::gradeName(grade)].integer() <= hero["Lev"].integer();
}

} // namespace

// The entry for level 1 guarantees that recordAtLevel() finds a record for any level. It is a
// clone, so that later growth does not change it.
HeroGrowth::HeroGrowth(SimulatedPlayer& player) : player_(player) { recordsByLevel_.emplace(1, player.role().clone()); }

// Returns whether potions, grades, stars or skills made progress. Changes to gear and glyphs alone
// do not count.
bool HeroGrowth::grow()
{
    const Activity activity(player_, "growing");
    player_.copyRoleToClient();
    // The work is repeated only after the level or `today.lost` has changed. A second call in the
    // same state returns false at once and sends nothing.
    const std::pair state(player_.level(), player_.today.lost);
    if (std::exchange(lastState_, state) == state)
        return false;
    // This must happen before anything is spent, so that the record shows the role as it was
    // before growing. try_emplace() keeps the first record of a level if grow() runs there again.
    recordsByLevel_.try_emplace(player_.level(), player_.role().clone());
    bool any = usePotions();
    std::vector<Value> team{""};
    for (const Value& uid : player_.lineUp().items())
        team.push_back(uid);
    // advance() adds to this sum for each hero, so it starts from zero. The loop must finish for
    // the whole team before stars are raised, or the first hero could spend gold that a later hero
    // needs for a grade.
    reservedGold_ = 0;
    for (const Value& uid : team)
        any = advance(uid) || any;
    for (const Value& uid : team) {
        wearGear(uid);
        while (raiseStar(uid))
            any = true;
        any = learnSkills(uid) || any;
    }
    for (const Value& uid : team)
        improveGlyphs(uid);
    carveGlyphs(team);
    return any;
}

// --- the needs of heroes, for other activities ---

const Value& HeroGrowth::recordAtLevel(std::int64_t level) const
{
    // upper_bound() finds the first record above the level, and the one before it is the latest
    // that is not above. With records for 1, 5 and 9, level 7 gives the record of 5. Levels below
    // 1 count as 1, because there is no earlier record.
    return std::prev(recordsByLevel_.upper_bound(std::max<std::int64_t>(1, level)))->second;
}

double HeroGrowth::neededCount(std::int64_t item) const
{
    const auto found = neededItems_.find(item);
    return found != neededItems_.end() ? found->second : 0;
}

bool HeroGrowth::lacksMaterial(const Value& item) const
{
    // Entries stay in `neededItems_` after the need is met, so the amount owned has to be compared
    // each time.
    return neededItems_.contains(item.id()) && player_.amountOf(item) < neededCount(item.id());
}

// The first case that applies decides: a recorded material is needed while too few are owned, a
// hero's fragment while the player does not have that hero, and anything else if some hero can use
// it as equipment.
bool HeroGrowth::needsItem(const Value& item) const
{
    if (neededItems_.contains(item.id()))
        return lacksMaterial(item);
    for (const Value& book : cfg("newsummonbook").items())
        if (book["herofragment"].id() == item.id())
            return player_.onServer.findHero(book["heroid"].id()).missing();
    return !getHeroListCanUseEqu(item).empty();
}

bool HeroGrowth::mayBreakThrough(const Value& hero) const
{
    constexpr int silver = 2;
    return hero["Rarity"].integer() == silver
        && cfg("tupo", server::roleRowOf(player_.onServer, hero)["id"]).isRecord();
}

// A fifth of the gold can be spent whatever is reserved, so that a large reserve does not stop
// growth entirely. With 1000 gold and 900 reserved, the limit is 200 and not 100.
bool HeroGrowth::canSpare(double gold) const
{
    const double owned = player_.amountOf(ItemId::Gold);
    return gold <= std::max(owned - reservedGold_, owned / 5);
}

void HeroGrowth::addNeededItems(const Value& items)
{
    // Each entry is a pair of item id and count. A new count replaces the old one and is not added
    // to it, so the hero handled last determines the number.
    for (const Value& item : items.items())
        neededItems_[item[0].id()] = item[1].number();
}

// --- levels and grades ---

// Gives each experience potion to the hero with the least experience.
bool HeroGrowth::usePotions()
{
    constexpr int potion = 11;
    bool any = false;
    // Iterates over a clone, because using potions changes the bag.
    for (const auto& [uid, entry] : player_.role()["PropData"].clone().fields()) {
        if (cfg("object", entry["id"])["type"].integer() != potion)
            continue;
        for (std::int64_t remaining = entry["count"].integer(); remaining > 0; --remaining) {
            // The hero is chosen anew for each potion, which spreads the experience evenly. Heroes
            // who have reached the player's level are passed over, and if none remains, the other
            // potions are kept.
            Value weakest;
            for (const Value& hero : player_.lineUp().items())
                if (const Value record = player_.hero(hero); record["Lev"].integer() < player_.level()
                    && (weakest.missing() || record["Exp"].number() < player_.hero(weakest)["Exp"].number()))
                    weakest = hero;
            if (weakest.missing())
                return any;
            // No time passes, because a real player uses many potions quickly by holding the button.
            if (!player_.countIfSuccessful("potions",
                    player_.sendWithoutDelay(CLI_USE_ITEM, {{"uid", uid}, {"count", 1}, {"mercenaryUID", weakest}})))
                return any;
            any = true;
        }
    }
    return any;
}

// Raises the hero's grade. If the player cannot afford the next grade yet, stores which materials it needs. If only
// gold is lacking, reserves it.
bool HeroGrowth::advance(const Value& uid)
{
    // Tries a breakthrough (from silver to golden rarity) before the hero gets the next grade, because each grade makes
    // the breakthrough more expensive.
    bool any = breakThrough(uid);
    // The hero is read again in each round, since every advance changes the grade that isDue()
    // looks at.
    while (isDue(player_.hero(uid)) && player_.sendAndCount("advances", CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}}))
        any = true;
    // A hero who is still due here was refused by the server, so the needs of that grade are
    // recorded.
    if (const Value hero = player_.hero(uid); isDue(hero)) {
        const Value row = server::gradeRow(player_.onServer, hero);
        const std::string grade = server::gradeName(server::gradeOf(hero));
        const Value materials = cfg("propsSet", row["propSet_" + grade])["props"];
        addNeededItems(materials);
        bool hasMaterials = true;
        for (const Value& material : materials.items())
            hasMaterials = hasMaterials && player_.amountOf(material[0]) >= material[1].number();
        // Gold is reserved only when the materials are complete, because otherwise it would lie
        // idle for a grade that cannot be bought yet. Two such heroes with prices of 3000 and 5000
        // reserve 8000 together.
        reservedGold_ += hasMaterials ? row["resourceNum_" + grade].number() : 0;
    }
    return any;
}

bool HeroGrowth::breakThrough(const Value& uid)
{
    const Value hero = player_.hero(uid), row = cfg("tupo", server::roleRowOf(player_.onServer, hero)["id"]);
    const auto [quality, stage] = server::gradeOf(hero);
    // Records the fragments needed at the hero's present grade before trying, so that the need is
    // known even if the attempt fails. The request itself is sent in any case, and the server
    // decides.
    if (mayBreakThrough(hero) && row["tupolevel"].integer() <= player_.level()) {
        const Value price = cfg("tupocailiao", gCon.qualityStageOfLevel(quality, stage));
        neededItems_[row["tuposuipianid"].id()] = price["suipianxiaohao"].number();
    }
    return player_.sendAndCount("breakthroughs", CLI_TU_PO, {{"uid", uid}});
}

// --- stars, skills and gear ---

// Takes a hero one step closer to the next star. Crafts and puts on the equipment that this needs.
bool HeroGrowth::raiseStar(const Value& uid)
{
    const Value hero = player_.hero(uid);
    const StarStage starStage{static_cast<int>(hero["Star"].integer()), static_cast<int>(hero["StarStage"].integer())};
    const Value roleId = server::roleRowOf(player_.onServer, hero)["id"], step = getUpStarDataBy(roleId, starStage);
    if (!player_.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE))
        return false;
    // Lacking stones are recorded as a need. The comma operator makes the statement store the
    // price and then return false.
    if (const double price = step["resourceNum"].number(); price > player_.amountOf(ItemId::EvolveStones))
        return neededItems_[ItemId::EvolveStones] = price, false;
    // Stars have to respect the gold reserved for grades, unlike advance(), which does not ask
    // canSpare().
    if (!canSpare(step["resourceGold"].number()))
        return false;
    player_.send(CLI_MERCENARY_ADD_EQUIPSET, {{"mercenaryUID", uid}, {"equipType", 0}});
    for (int slot = 1; slot <= 8; ++slot) {
        const Value piece = getEquipset(roleId, starStage)[base::format("equip%d", slot)];
        // An empty slot needs two successful requests, first crafting the piece and then putting
        // it on. If either fails, the star is not attempted, which also ends the loop in grow().
        if (hero["UpStageEquip"][slot - 1].id() == 0
            && (!isSuccess(player_.send(CLI_COMPOSITION_ITEM, {{"id", piece}}))
                || !isSuccess(player_.send(CLI_MERCENARY_ADD_EQUIPSET,
                    {{"mercenaryUID", uid}, {"equipType", slot}})))) {
            // The item id is derived from the quality: a piece of quality 3 records a need for 8
            // of item 121003.
            neededItems_[121000 + cfg("object", piece)["quality"].integer()] = 8; // ore for a piece of this quality
            player_.today.missingPiece = base::format("%s lacks piece %d of star %d.%d", uid, slot, starStage.star,
                starStage.stage);
            return false;
        }
    }
    return player_.sendAndCount("stars", CLI_MERCENARY_UPSTAR, {{"mercenaryUID", uid}});
}

bool HeroGrowth::learnSkills(const Value& uid)
{
    // The main role is the team member with an empty uid. It has its own commands, and its core
    // skill is skipped below.
    const bool isMainRole = uid.view().empty();
    const Command learnSkill = isMainRole ? CLI_MAINROLE_UPLEVEL_SKILL : CLI_MERCENARY_UPLEVEL_SKILL;
    const Command learnTalent = isMainRole ? CLI_MAINROLE_STUDY_TALENT : CLI_MERCENARY_STUDY_TALENT;
    const Value row = server::roleRowOf(player_.onServer, player_.hero(uid));
    bool any = false;
    // Each skill is raised until the server refuses, so skills earlier in the list get the first
    // claim on the resources.
    for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4", "skill5"})
        while (row[slot].id() != 0 && !(isMainRole && slot == std::string_view("coreskill"))
            && player_.sendAndCount("skills", learnSkill, {{"mercenaryUID", uid}, {"skillId", row[slot]}}))
            any = true;
    // Tries one talent per tier, the first of those listed. The server counts tiers from 1, as the
    // column names do.
    for (int tier = 1; tier <= 6; ++tier) {
        const Value talent = row[base::format("talent%d", tier)][0];
        if (player_.sendAndCount("talents", learnTalent, {{"mercenaryUID", uid}, {"idx", tier}, {"skillId", talent}}))
            any = true;
    }
    return any;
}

// Puts on the best enchanting gear that fits, and upgrades each worn piece of gear by one level.
void HeroGrowth::wearGear(const Value& uid)
{
    const Value hero = player_.hero(uid), row = server::roleRowOf(player_.onServer, hero);
    constexpr int fragments = 63, enough = 10;
    // Crafts at most one piece per bag entry and call. The finished piece has the id that follows
    // that of its fragments.
    for (const auto& [bag, entry] : player_.role()["PropData"].clone().fields())
        if (cfg("object", entry["id"])["type"].integer() == fragments && entry["count"].number() >= enough)
            player_.sendAndCount("pieces", CLI_COMPOSITION_ITEM, {{"id", entry["id"].id() + 1}});
    // Starts from the worn gear, so that a piece from the bag is chosen only if it beats what is
    // there. The indexOf() test keeps the same item from being planned for two slots.
    const Value wanted = hero["FuMo"].clone();
    for (int slot = 0; slot < enchanting::slotCount; ++slot)
        for (const Value& entry : player_.role()["PropData"].items())
            if (const Value piece = cfg("object", entry["id"]); enchanting::canWear(row, piece, ENCHANT_POS_TYPE[slot])
                && enchanting::isBetter(piece, cfg("object", wanted[slot])) && wanted.indexOf(entry["id"]) < 0)
                wanted.set(slot, entry["id"]);
    for (int slot = 0; slot < enchanting::slotCount; ++slot)
        if (wanted[slot].id() != hero["FuMo"][slot].id()) {
            // The request contains the complete set of gear, so a copy is changed in a single
            // slot. Each slot has its own request, and a refusal does not hold up the others.
            const Value gear = hero["FuMo"].clone();
            gear.set(slot, wanted[slot]);
            player_.sendAndCount("gear", CLI_FUMO_INSTALL, {{"uid", uid}, {"pos", gear}});
        }
    // The command counts slots from 1, the list of gear from 0. A slot without a row in the price
    // table is skipped.
    for (int slot = 1; slot <= enchanting::slotCount; ++slot)
        if (const Value price = cfg("EnchantMaterial", hero["FuMo"][slot - 1]);
            price.isRecord() && canSpare(price["Gold"].number())) {
            player_.sendAndCount("enchantments", CLI_FUMO_FUNCITON, {{"uid", uid}, {"pos", slot}});
            // The material is recorded even after a successful upgrade. The outer list is needed
            // because addNeededItems() expects a list of pairs.
            addNeededItems(Value::list({price["EnchantMaterial2"]}));
        }
}

// --- glyphs ---

void HeroGrowth::improveGlyphs(const Value& uid)
{
    // Stages are raised before strengthening, since the price in strengthenGlyphs() depends on the
    // stage.
    for (int slot = 1; slot <= glyphs::slotCount; ++slot)
        while (player_.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_UP_STAGE)
            && player_.sendAndCount("glyph stages", CLI_DIAOWEN_JINJIE, {{"uid", uid}, {"pos", slot}}))
            continue;
    strengthenGlyphs(uid);
}

void HeroGrowth::strengthenGlyphs(const Value& uid)
{
    const Value hero = player_.hero(uid), glyphs = hero["glyphsGroup"];
    bool any = player_.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::R0LE_GLYPHS);
    const std::int64_t steps = player_.level() < cfg("commondata", "glyphsEnhancing")["value"].integer() ? 1 : 5;
    // Each round gives every affordable glyph one step, so they grow evenly. exchange() clears the
    // flag, and a round without any success ends the loop.
    while (std::exchange(any, false))
        for (int slot = 0; slot < glyphs::slotCount; ++slot) {
            const Value glyph = glyphs[slot];
            const auto level = glyph["Attributelevel"].integer();
            // The target level may be at most twice the hero's level: for a hero of level 30, a
            // glyph at 56 cannot take five steps, because 61 exceeds 60. With five steps at a
            // price of 20, the player must own at least 10000 gold.
            const double price = glyphs::nextLevelPrice(cfg("StrengthenConsume"), level, glyph["Stage"]);
            // Strengthens a glyph only while the player could afford this a hundred times.
            if (level + steps > 2 * hero["Lev"].integer()
                || 10.0 * static_cast<double>(steps) * price > player_.amountOf(ItemId::Gold) / 10)
                continue;
            // The server receives the level to reach, not the number of steps. The other slots
            // stay 0.
            const Value levels = Value::list({0, 0, 0, 0, 0, 0});
            levels.set(slot, level + steps);
            if (player_.countIfSuccessful("glyphs",
                    player_.sendWithoutDelay(CLI_DIAO_WEN_UP, {{"uid", uid}, {"up", levels}})))
                any = true;
        }
}

// Carves the glyphs of the whole team evenly, because a hero gets an additional bonus that depends on the lowest of
// the hero's glyphs.
void HeroGrowth::carveGlyphs(const std::vector<Value>& team)
{
    for (const std::int64_t ink : glyphs::inkItems)
        while (player_.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_CARVED) && player_.amountOf(ink) > 0) {
            // Searches the whole team again before each carving, because the previous one may have
            // changed which glyph is lowest. Fully carved glyphs are left out, and if no other
            // remains, further inks are useless too.
            Value lowest, owner;
            int place = 0;
            for (const Value& uid : team)
                for (int slot = 0; slot < glyphs::slotCount; ++slot)
                    if (const Value glyph = player_.hero(uid)["glyphsGroup"][slot];
                        glyph["Carvedlevel"].integer() < glyphs::maxCarved
                        && (lowest.missing() || glyph["CarvedExp"].number() < lowest["CarvedExp"].number()))
                        lowest = glyph, owner = uid, place = slot + 1;
            if (lowest.missing())
                return;
            // Spends only one glyph's share of the ink at a time: with 30 glyphs and 100 ink, 4
            // are used, and the next share is computed from the remaining 96. Rounding up makes
            // the share at least 1. A refusal has to end the method, because the same request
            // would otherwise be repeated forever.
            const auto glyphCount = static_cast<double>(glyphs::slotCount * team.size());
            if (!player_.countIfSuccessful("carvings",
                    player_.sendWithoutDelay(CLI_JING_DIAO_UP,
                        {{"uid", owner}, {"pos", place}, {"id", ink},
                            {"num", std::ceil(player_.amountOf(ink) / glyphCount)}})))
                return;
        }
}
