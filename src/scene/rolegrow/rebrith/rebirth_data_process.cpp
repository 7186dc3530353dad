#include "scene/rolegrow/rebrith/rebirth_data_process.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/cells.h"

#include <algorithm>

namespace rebirth {

namespace {

bool isHadGlyphs(const Value& glyphs)
{
    return anyOf(glyphs, [](const Value& slot) {
        for (const char* field : {"CarvedExp", "StageLevel", "Attributelevel", "Stage"})
            if (slot[field].number() > 0)
                return true;
        return false;
    });
}

// Returns whether any slot has an item. `slots` is one of two lists of item ids: the equipment that a hero must wear to
// gain its next star (`UpStageEquip`), or the hero's enchanted gear (`FuMo`).
bool isHadItem(const Value& slots)
{
    return anyOf(slots, [](const Value& item) { return item.id() != 0; });
}

bool isHadSkill(const Value& skills)
{
    return anyOf(skills, [](const Value& level) { return level.number() > 1; });
}

std::vector<Value> findInBag(bool (*fits)(const Value& row), std::initializer_list<const char*> order)
{
    std::vector<Value> found;
    for (const Value& entry : sProps.value().items())
        if (entry["count"].number() > 0 && fits(cfg("object", entry["id"])))
            found.push_back(entry);
    std::ranges::sort(found, [order](const Value& one, const Value& other) {
        const Value a = cfg("object", one["id"]), b = cfg("object", other["id"]);
        for (const char* column : order)
            if (a[column].number() != b[column].number())
                return a[column].number() > b[column].number();
        return one["id"].id() < other["id"].id();
    });
    return found;
}

} // namespace

// Returns whether a hero has been improved since it was recruited. A new hero has the quality of the item that the
// column `stone_id` of its `rolelist` row names.
bool hasGrown(const Value& hero)
{
    const Value stone = cfg("object", cfg("rolelist", hero["id"])["stone_id"]);
    const double firstQuality = std::max(1.0, stone["quality"].number());
    return hero["QualityLv"].number() > firstQuality || hero["Exp"].number() > 0 || hero["StarStage"].number() > 0
        || hero["Star"].number() > 0 || hero["Stage"].number() > 1 || isHadGlyphs(hero["glyphsGroup"])
        || isHadItem(hero["UpStageEquip"]) || isHadItem(hero["FuMo"]) || isHadSkill(hero["StudiedSkill"]);
}

std::vector<Value> getAllCanRebirthData()
{
    std::vector<Value> uids;
    for (const Value& hero : sMercenaryData.value().items())
        if (hasGrown(hero))
            uids.push_back(hero["uid"]);
    return uids;
}

std::vector<Value> shardsInBag()
{
    return findInBag([](const Value& row) { constexpr int shard = 30; return row["type"].integer() == shard; }, {"quality"});
}

std::vector<Value> gearInBag()
{
    return findInBag(
        [](const Value& row) { return row["porp_place"].integer() != 0 && row["Enchantlevel"].integer() >= 1; },
        {"quality", "Enchantlevel"});
}

double dismantlePrice(const Value& itemId)
{
    const auto quality = static_cast<int>(cfg("object", itemId)["quality"].integer());
    return cell(cfg("commondata", "RebirthGold")["value"], quality).number();
}

} // namespace rebirth
