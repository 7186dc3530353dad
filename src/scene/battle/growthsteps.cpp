/*
 * Builds a fighter's upgrade list by pairing the fighter's record with a copy in which one thing
 * has changed. Steps::all() runs the methods for the different kinds of upgrade one after another,
 * and their order is the order of the result. They read the configuration tables and pass a small
 * function to add(), which applies it to a clone and appends the pair with its price to `steps_`.
 * A Value shares its data with its copies, so changes are written to clones and the caller's
 * record stays as it was.
 */
#include "scene/battle/growthsteps.h"

#include "data/cfgloader.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/skills.h"

#include <set>

namespace {

class Steps {
public:
    explicit Steps(const Value& fighter)
        : fighter_(fighter), row_(cfg("rolelist", fighter["id"])), profile_(cfg("roleattribute", row_["attribute"]))
    {
    }

    std::vector<GrowthStep> all()
    {
        add(GrowthStep::Level, "", [this](const Value& after) { after.set("Lev", fighter_["Lev"].integer() + 1); });
        stage();
        star();
        skills();
        talents();
        glyphs();
        gear();
        for (const Value& outfit : cfg("huanhua").items())
            if (outfit["occupationid"].id() == row_["id"].id())
                add(GrowthStep::Outfit, outfit["name"].text(),
                    [&](const Value& after) { after.set("HuanHua", Value::record({{"Select", outfit["rarity"]}})); });
        // Moves the list out and leaves `steps_` spent, so a Steps object can deliver its list
        // only once. growthSteps() therefore uses a temporary.
        return std::move(steps_);
    }

private:
    template <class F>
    void add(GrowthStep::Kind kind, const std::string& name, F grow, double gold = 0, const Value& id = {})
    {
        add(kind, name, fighter_, grow, gold, id);
    }
    template <class F>
    void add(GrowthStep::Kind kind, const std::string& name, const Value& before, F grow, double gold, const Value& id)
    {
        // `const` does not protect the contents of a Value, so `grow` needs a clone. Some of these
        // functions also write into nested records such as `StudiedSkill`, so the clone must not
        // share those with `before`.
        const Value after = before.clone();
        grow(after);
        steps_.push_back({kind, name, before, after, gold, id.id()});
    }

    void stage()
    {
        const auto quality = fighter_["QualityLv"].integer(), stage = fighter_["Stage"].integer();
        const auto rarity = fighter_["Rarity"].integer();
        const Value stages = cfg("newstagegrow", profile_[format("newStageGrowId%d", rarity)]);
        // Quality and stage are turned into one running grade, so that adding 1 also works where
        // the next stage belongs to a higher quality. From grade 15 on there is no further step.
        // The price is looked up with the current quality and stage, not with the next ones.
        if (const int grade = gCon.qualityStageOfLevel(quality, stage); grade < 15) {
            const auto [nextQuality, nextStage] = gCon.levelOfQualityStage(grade + 1);
            const auto advance = [&](const Value& after) {
                after.set("QualityLv", nextQuality);
                after.set("Stage", nextStage);
            };
            const Value price = stages["resourceNum_" + std::string(gCon.qualityStageToEquipSet(quality, stage))];
            add(GrowthStep::Stage, "", advance, price.number());
        }
        // This step exists only for rarity 2, which becomes 3, and only if the fighter has a row
        // in `tupo`.
        const auto breakThrough = [](const Value& after) { after.set("Rarity", 3); };
        if (rarity == 2 && cfg("tupo", row_["id"]).isRecord())
            add(GrowthStep::Breakthrough, "", breakThrough, cfg("tupocailiao", 10)["jinbixiaohao"].number());
    }

    void star()
    {
        const auto star = fighter_["Star"].integer(), small = fighter_["StarStage"].integer();
        const Value steps = cfg("newstargrowset",
            cfg("newstargrow", profile_["newStarGrowId"])[format("star%dIdSet", star)]);
        const Value pieces = cfg("suitEquip", steps[format("equip_%d", small)]), worn = Value::list();
        // Each of the eight pieces becomes a step of its own, in which the fighter wears only that
        // piece. `worn` collects all eight for the star step below.
        for (int slot = 1; slot <= 8; ++slot) {
            const Value piece = pieces[format("equip%d", slot)];
            worn.push(piece);
            add(GrowthStep::Piece, cfg("object", piece)["name"].text(),
                [&](const Value& after) { after.set("UpStageEquip", Value::list({piece})); });
        }
        // Without a resource amount there is no star step, but the steps for the pieces have
        // already been added.
        if (steps[format("resourceNum_%d", small)].number() == 0)
            return;
        const auto light = [&](const Value& after) {
            // Each star has the small stages 0 to 9. From 3.4 the fighter goes to 3.5; from 3.9
            // the star becomes 4 and (9 + 1) % 10 resets the small stage to 0. The name of the
            // step shows the position before the upgrade.
            after.set("Star", small == 9 ? star + 1 : star);
            after.set("StarStage", (small + 1) % 10);
        };
        add(GrowthStep::Star, format("%d.%d", star, small), light, steps[format("gold_%d", small)].number());
        // The upgrade consumes all eight pieces of equipment, so it is compared with a fighter who wears them.
        steps_.back().before = fighter_.clone();
        // This must go into a separate clone. The `before` that add() stored shares its data with
        // `fighter_` and with other steps, so writing there would dress the fighter in all of
        // them.
        steps_.back().before.set("UpStageEquip", worn);
    }

    void skills()
    {
        const Value learnt = learntSkills(fighter_, row_);
        for (const char* slot : {"skill1", "skill2", "skill3", "skill4", "skill5", "coreskill"})
            if (const Value skill = row_[slot]; skill.id() != 0) {
                // A skill at level 3 gets level 4 in `after`, and its price comes from row 4 of
                // `skillLevel`.
                const auto level = learnt[skill.toText()].integer();
                const auto learn = [&](const Value& after) { after["StudiedSkill"].set(skill.toText(), level + 1); };
                const char* const priceColumn = row_["createValue"].integer() == 3 ? "skillgold" : "leaderskillgold";
                const double price = cfg("skillLevel", level + 1)[priceColumn].number();
                add(GrowthStep::Skill, cfg("skill", skill)["name"].text(), learn, price, skill);
            }
    }

    void talents()
    {
        // All talent steps share this one record as `before`, which is why they use the longer
        // form of add().
        const Value untaught = fighter_.clone();
        untaught.set("StudiedTalent", Value::list());
        for (int tier = 1; tier <= 6; ++tier)
            for (const Value& talent : row_[format("talent%d", tier)].items()) {
                const auto learn = [&](const Value& after) { after.set("StudiedTalent", Value::list({talent})); };
                add(GrowthStep::Talent, cfg("talent", talent)["name"].text(), untaught, learn, 0, talent);
            }
        for (const Value& bond : row_["passiveSkills"].items()) {
            const auto learn = [&](const Value& after) {
                // Replaces the whole record of passive skills with this one at level 1. Unlike a
                // talent, it is compared with the unchanged `fighter_`.
                after.set("StudiedPassiveSkill", Value::record({{bond.toText(), 1}}));
            };
            const Value row = cfg("talent", bond);
            add(GrowthStep::Bond, row["name"].text(), learn, row["gold"].number(), bond);
        }
    }

    void glyphs()
    {
        constexpr int strengthening = 5, carving = 5;
        for (int slot = 0; slot < glyphs::slotCount && fighter_["glyphsGroup"].size() > 0; ++slot) {
            const Value glyph = fighter_["glyphsGroup"][slot], row = rowOf(glyph);
            // Returns a function that raises one field of the glyph in this slot. The inner
            // function captures by value, because `field` and `by` no longer exist when add()
            // calls it.
            const auto grown = [&](const char* field, int by) {
                return [=](const Value& after) {
                    const Value one = after["glyphsGroup"][slot];
                    one.set(field, one[field].integer() + by);
                };
            };
            // Sums the prices of five single levels. For a glyph at level 10, these are the prices
            // for going on from levels 10, 11, 12, 13 and 14. The carving and stage steps below
            // keep the default price of 0.
            double gold = 0;
            for (int step = 0; step < strengthening; ++step)
                gold += glyphs::nextLevelPrice(cfg("StrengthenConsume"), glyph["Attributelevel"].integer() + step,
                    glyph["Stage"]);
            add(GrowthStep::Glyph, row["Attributename"].text(), grown("Attributelevel", strengthening), gold);
            add(GrowthStep::Carving, row["Attributename"].text(), grown("Carvedlevel", carving));
            add(GrowthStep::GlyphStage, row["Attributename"].text(), grown("Stage", 1));
        }
    }
    // Finds the row that matches both the id and the current stage of the glyph, or returns an
    // empty Value if there is none.
    static Value rowOf(const Value& glyph)
    {
        for (const Value& row : cfg("glyphs").items())
            if (row["idNum"].id() == glyph["id"].id() && row["stage"].integer() == glyph["Stage"].integer())
                return row;
        return {};
    }

    // Adds one upgrade for each kind of enchanted gear, such as necklaces. In this upgrade, the fighter puts on a piece
    // of this kind. It is the first one in the table `EnchantMaterial` that the fighter can wear.
    void gear()
    {
        std::set<std::int64_t> places;
        for (const Value& prices : cfg("EnchantMaterial").items())
            if (const Value piece = cfg("object", prices["id"]); piece["porp_place"].integer() > 0
                && !places.contains(piece["porp_place"].integer())
                && enchanting::canWear(row_, piece, static_cast<int>(piece["porp_place"].integer()))) {
                // The place is marked only after a wearable piece was found, so an unsuitable
                // piece does not block a later one for the same place.
                places.insert(piece["porp_place"].integer());
                add(GrowthStep::Gear, piece["name"].text(),
                    [&](const Value& after) { after.set("FuMo", Value::list({piece["id"]})); });
            }
    }

    // The order matters: members are initialised in this order, and `profile_` is looked up with
    // `row_`.
    Value fighter_, row_, profile_;
    std::vector<GrowthStep> steps_;
};

} // namespace

std::vector<GrowthStep> growthSteps(const Value& fighter) { return Steps(fighter).all(); }

const char* nameOf(GrowthStep::Kind kind)
{
    // Indexed by the value of `Kind`, so the order must match the enum: `Glyph` is 8 and gives
    // "glyph +5". The two "+5" must also match the constants in glyphs().
    constexpr const char* names[] = {"level", "advance", "breakthrough", "star", "piece", "skill", "talent", "bond",
        "glyph +5", "carving +5", "glyph stage", "gear", "outfit"};
    return names[kind];
}
