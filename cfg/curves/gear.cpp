// What heroes wear: the pieces that their stars ask for, and the gear that is enchanted level by level.
#include "cfg/curves/made.h"

#include "base/format.h"

#include <cmath>

namespace tables {

namespace {

using base::Value;

// --- pieces for the stars: four lines of heroes, fourteen tiers, eight slots ---

struct Tier {
    int code, level;
    const char* name;
};
constexpr Tier tiers[] = {{0, 1, "旅人"}, {1, 4, "信仰"}, {10, 8, "火怒"}, {11, 12, "林语"}, {20, 18, "夜行"}, {21, 23, "霜誓"}, {22, 28, "烈阳"},
    {30, 32, "铁血"}, {31, 36, "雷鸣"}, {32, 40, "龙脊"}, {40, 45, "星落"}, {41, 50, "冥火"}, {42, 55, "王庭"}, {43, 60, "不灭"}};

struct Slot {
    int digit;
    const char *icon, *names[4];
    double share; // of a piece's usual bonus
};
constexpr Slot slots[] = {{1, "helmet", {"风帽", "皮盔", "头盔", "法冠"}, 1}, {8, "shoulders", {"披肩", "肩甲", "肩铠", "肩饰"}, 0.9},
    {4, "armour", {"外衣", "胸甲", "胸铠", "法袍"}, 1.3}, {6, "bracer", {"护腕", "腕甲", "腕铠", "腕带"}, 0.7}, {2, "gloves", {"手套", "护手", "手铠", "丝手套"}, 0.9},
    {7, "belt", {"腰带", "腰甲", "腰带", "束腰"}, 0.7}, {5, "trousers", {"长裤", "腿甲", "腿铠", "裙袍"}, 1.1}, {3, "boots", {"布靴", "轻靴", "战靴", "软鞋"}, 0.9}};

int qualityOf(const Tier& tier) { return tier.code / 10 + 1; }

std::string pieceName(int line, int tier, int slot)
{
    return std::string(tiers[tier].name) + (line == 1 && slot == 7 && tier < 2 ? "胫甲" : slots[slot].names[line]);
}

struct Bonus {
    int attribute;
    const char* name;
    double amount;
};

std::vector<Bonus> pieceBonuses(int line, int tier, int slot)
{
    const double power = (2 + 0.35 * std::pow(tiers[tier].level, 1.15)) * slots[slot].share;
    std::vector<Bonus> all = {{5, "耐力", std::ceil(power * (line == 2 ? 1.5 : 1))}};
    if (line != 3)
        all.push_back({101, "攻击强度", std::ceil(power * (line == 2 ? 0.6 : 1))});
    if (line == 0 || line == 3)
        all.push_back({102, "法术强度", std::ceil(power)});
    if (line == 2)
        all.push_back({40, "护甲", std::ceil(power * 2)});
    return all;
}

// --- gear that is enchanted: necklaces, rings, weapons, second hands, trinkets and cloaks ---

enum Use { Any, Strike, Cast, Guard };
struct Line {
    int code; // 15, the place, the quality less one, a number
    const char* name;
    Use use;
    int fits = 9; // the code that a hero's list must hold: 9 everybody, 1 plate, 2 leather, 3 cloth, else one hero
};
constexpr Line lines[] = {
    {151001, "铜扣项链", Any}, {151101, "银叶项链", Any}, {151201, "月石项链", Any}, {151301, "誓言项链", Any},
    {151401, "猎日项链", Strike}, {151402, "群星项链", Cast}, {151403, "磐石项链", Guard}, {151404, "晨露项链", Cast},
    {152001, "铜戒指", Any}, {152101, "藤纹戒指", Any}, {152201, "灯芯戒指", Any}, {152301, "赤誓戒指", Strike}, {152302, "蓝誓戒指", Cast},
    {152401, "断罪之戒", Strike}, {152402, "长夜之戒", Cast}, {152403, "不动之戒", Guard}, {152404, "回声之戒", Cast},
    {153001, "旧铁剑", Strike, 1}, {153002, "旧短刀", Strike, 2}, {153003, "旧木杖", Cast, 3}, {153101, "精钢剑", Strike, 1}, {153102, "精钢短刀", Strike, 2},
    {153103, "橡木杖", Cast, 3}, {153201, "守夜人之剑", Strike, 1}, {153202, "守夜人之弓", Strike, 2}, {153203, "守夜人之杖", Cast, 3},
    {153301, "碎星剑", Strike, 1}, {153302, "碎星弓", Strike, 2}, {153303, "碎星杖", Cast, 3},
    {153405, "初火法杖", Cast, 200}, {153406, "裂地战斧", Strike, 400}, {153407, "无声双刃", Strike, 500},
    {153411, "鸦羽短刃", Strike, 31007}, {153412, "竹节长杖", Cast, 31008}, {153413, "霜语法杖", Cast, 31009}, {153414, "雷蹄图腾", Cast, 31010},
    {153415, "花楹之枝", Cast, 31011}, {153416, "冥河巨剑", Guard, 31012}, {153417, "引魂铃", Cast, 31013}, {153418, "灰鬃猎弓", Strike, 31014},
    {153419, "暗月经卷", Cast, 31015}, {153420, "赤羽圣锤", Strike, 31016}, {153421, "破浪重斧", Guard, 31017}, {153422, "星弦长弓", Strike, 31018},
    {153423, "巫王之冠杖", Cast, 31019}, {153424, "铁岩城锤", Guard, 31020}, {153425, "凤栖法杖", Cast, 31021}, {153426, "拂晓之枝", Cast, 31022},
    {153427, "阿岚的旧剑", Guard, 31001}, {153428, "老灯的提灯", Cast, 31002}, {153429, "夜隼长弓", Strike, 31003}, {153430, "塔莎的火杖", Cast, 31004},
    {153431, "布洛的炉锤", Guard, 31005}, {153432, "裂牙双斧", Strike, 31006}, {153433, "月刃", Strike, 32016},
    {154001, "木盾", Any}, {154101, "铁盾", Any}, {154201, "守夜人之盾", Any}, {154301, "碎星之盾", Any},
    {154401, "狮心壁垒", Guard}, {154402, "旧王法典", Cast}, {154403, "双生匕首", Strike}, {154404, "治愈之书", Cast},
    {154405, "余烬宝珠", Cast, 200}, {154406, "裂地战盾", Strike, 400}, {154407, "无声飞刀", Strike, 500},
    {154419, "巫王宝珠", Cast}, {154420, "铁岩塔盾", Guard}, {154424, "长明灯盏", Cast},
    {155001, "旧怀表", Any}, {155101, "幸运骰子", Any}, {155201, "沉船罗盘", Any}, {155301, "星图碎片", Any},
    {155401, "狂战之牙", Strike}, {155402, "永燃之心", Cast}, {155403, "巨人指骨", Guard}, {155404, "第二次呼吸", Cast},
    {156001, "粗布披风", Any}, {156101, "旅人披风", Any}, {156201, "夜巡披风", Any}, {156301, "雾行披风", Any}, {156307, "竞技披风", Any},
    {156401, "赤焰披风", Strike}, {156402, "星夜披风", Cast}, {156403, "城墙披风", Guard}, {156404, "金线披风", Any},
};
constexpr int levels = 20;

int placeOf(const Line& line) { return line.code / 1000 % 10; }
int qualityOf(const Line& line) { return line.code / 100 % 10 + 1; }

// Its name says what it is; without a word of these it is what is usual at its place.
const char* iconOf(const Line& line)
{
    constexpr std::pair<std::string_view, const char*> words[] = {{"弓", "bow"}, {"斧", "axe"}, {"锤", "hammer"}, {"刀", "dagger"}, {"刃", "dagger"}, {"匕首", "dagger"}, {"铃", "bell"},
        {"灯", "lantern"}, {"经卷", "scroll"}, {"法典", "book"}, {"书", "book"}, {"宝珠", "orb"}, {"怀表", "watch"}, {"骰子", "die"}, {"罗盘", "compass"}, {"星图", "scroll"}, {"牙", "tooth"},
        {"之心", "heart"}, {"指骨", "bone"}, {"呼吸", "feather"}};
    constexpr const char* usual[] = {"", "necklace", "ring", "sword", "shield", "gem", "cloak"};
    if (placeOf(line) >= 3 && placeOf(line) <= 5)
        for (const auto& [word, icon] : words)
            if (std::string_view(line.name).find(word) != std::string_view::npos)
                return icon;
    return placeOf(line) == 3 && line.use == Cast ? "staff" : usual[placeOf(line)];
}

std::vector<Bonus> gearBonuses(const Line& line, int level)
{
    constexpr double worth[] = {0, 8, 20, 36, 60, 100};
    const double share = placeOf(line) == 3 ? 1.6 : 1, power = worth[qualityOf(line)] * share * (1 + 0.15 * (level - 1));
    std::vector<Bonus> all = {{5, "耐力", std::round(power * (line.use == Guard ? 1.6 : 1))}};
    if (line.use != Cast)
        all.push_back({101, "攻击强度", std::round(power * (line.use == Guard ? 0.6 : 1))});
    if (line.use == Any || line.use == Cast)
        all.push_back({102, "法术强度", std::round(power)});
    if (line.use == Guard)
        all.push_back({40, "护甲", std::round(power * 2)});
    else
        all.push_back(placeOf(line) % 2 ? Bonus{10, "暴击", std::round(power * 0.8)} : Bonus{20, "急速", std::round(power * 0.8)});
    return all;
}

// Purple and orange gear gains a rate once it has been enchanted to level 8.
void addLateBonus(const Value& item, const Line& line, int level)
{
    if (qualityOf(line) < 4)
        return;
    const int attribute = line.use == Guard ? 110 : line.use == Cast ? 130 : 120, percent = qualityOf(line) == 5 ? 10 : 5;
    item.set("active_ID", attribute);
    item.set("active_quantity", level >= 8 ? percent / 100.0 : 0);
    item.set("active_desc", std::string("附魔Lv.8级激活：") + (attribute == 110 ? "生命" : attribute == 130 ? "法强" : "攻强") + "加成增加%d%%");
    item.set("activeshow_quantity", percent);
}

std::string shown(const std::vector<Bonus>& bonuses)
{
    std::string text;
    for (const auto& bonus : bonuses)
        text += base::format("%d/+%d %s/", bonus.attribute, static_cast<int>(bonus.amount), bonus.name);
    return text;
}

void addBonuses(const Value& sets, int id, const std::vector<Bonus>& bonuses)
{
    const auto columns = Value::record();
    for (const auto& bonus : bonuses)
        columns.set("attribute" + std::to_string(bonus.attribute), bonus.amount);
    put(sets, id, columns);
}

// --- the gems of the old gods ---

constexpr const char* gemNames[] = {"攻强", "法强", "生命", "护甲", "法抗", "暴击"};

void addPaths(const Value& item, const std::vector<int>& paths)
{
    for (std::size_t at = 0; at < paths.size(); ++at)
        item.set(base::format("get_path_%d", at + 1), paths[at]);
}

void addPieces(const Value& rows)
{
    for (int line = 0; line < 4; ++line)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot) {
                const int id = gearPiece(line, tier, slot), digit = slots[slot].digit;
                const auto item = Value::record({{"name", pieceName(line, tier, slot)}, {"desc", "升星时需要集齐的装备。"},
                    {"icon", base::format("prop/%s_%d.png", slots[slot].icon, id)}, {"type", 14}, {"quality", qualityOf(tiers[tier])}, {"rarity", 1},
                    {"pack_type", 3}, {"pileNum", 999}, {"sell_price", 50 * (tier + 1)}, {"deal", 1}, {"attribute_desc", shown(pieceBonuses(line, tier, slot))},
                    {"addAttri", id}, {"Equipment_level", tiers[tier].level}});
                // The stages that drop it: a tier is at home in one normal and one hero map, a slot in two stages of each.
                std::vector<int> paths;
                if (tier < 10)
                    paths = {10000 + 100 * (tier + 1) + digit, digit + 8 <= 15 ? 10000 + 100 * (tier + 1) + digit + 8 : 0};
                if (tier >= 4)
                    paths.push_back(510000 + 100 * (tier - 3) + digit);
                std::erase(paths, 0);
                addPaths(item, paths);
                item.set("composition", 1);
                put(rows, id, item);
            }
}

void addGear(const Value& rows)
{
    for (const auto& line : lines) {
        const std::string icon = base::format("prop/%s_%d01.png", iconOf(line), line.code);
        const auto common = [&](const std::string& name, int type, int stage) {
            const Value item = Value::record({{"name", name}, {"icon", icon}, {"type", type}, {"quality", qualityOf(line)}, {"rarity", 1}, {"pileNum", 999}, {"deal", 1}});
            std::vector<int> paths = {stage, placeOf(line) == 3 || placeOf(line) == 4 ? 0 : 11, 3, 4};
            std::erase(paths, 0);
            addPaths(item, paths);
            return item;
        };
        const int fragments = line.code * 100, whole = stageWith({fragments, fragments + 1});
        const auto piece = common(std::string(line.name) + "碎片", 63, stageWith({fragments}));
        piece.set("desc", "十片碎片可以合成一件完整的装备。");
        piece.set("pack_type", 3);
        piece.set("sell_price", 20 * qualityOf(line));
        put(rows, fragments, piece);
        for (int level = 1; level <= levels; ++level) {
            const int id = line.code * 100 + level;
            const auto item = common(line.name, 15, whole);
            item.set("desc", "可以附魔的装备。");
            item.set("pack_type", 3);
            item.set("sell_price", 200 * qualityOf(line));
            item.set("attribute_desc", shown(gearBonuses(line, level)));
            item.set("addAttri", id);
            item.set("porp_place", placeOf(line));
            item.set("Screening", line.fits);
            item.set("equip_type", line.code);
            item.set("Enchantlevel", level);
            item.set("EnchantOutputId", level < levels ? id + 1 : 0);
            item.set("EnchantMaterialId", id);
            addLateBonus(item, line, level);
            item.set("composition", level == 1 ? 1 : 0);
            put(rows, id, item);
        }
    }
}

void addGems(const Value& rows)
{
    for (int slot = 0; slot < 6; ++slot)
        for (int level = 1; level <= 10; ++level)
            put(rows, godGem(slot, level), Value::record({{"name", base::format("%d级%s宝石", level, gemNames[slot])},
                {"desc", "镶嵌在古神身上的宝石，三颗可以合成更高的一级。"}, {"icon", base::format("prop/gem_%d.png", slot + 1)}, {"type", 71},
                {"quality", std::min(5, (level + 1) / 2)}, {"rarity", 1}, {"pack_type", 3}, {"pileNum", 999}, {"sell_price", 100 * level}, {"deal", 1},
                {"quantity", std::pow(3, level - 1)}, {"composition", level > 1 ? 1 : 0}, {"get_path_1", 10}, {"get_path_2", 3}}));
}

} // namespace

int gearPiece(int line, int tier, int slot, bool byDigit)
{
    return 110000 + 1000 * (line + 1) + 10 * tiers[tier].code + (byDigit ? slot + 1 : slots[slot].digit);
}

std::vector<int> weaponFragments(int quality)
{
    std::vector<int> ids;
    for (const auto& line : lines)
        if ((placeOf(line) == 3 || placeOf(line) == 4) && qualityOf(line) == quality)
            ids.push_back(line.code * 100);
    return ids;
}

int usualGear(int place, int quality) { return 100 * (150000 + 1000 * place + 100 * (quality - 1) + 1) + 1; }

int godGem(int slot, int level) { return 1250000 + 100 * (slot + 1) + level; }

Value gearItems()
{
    const auto rows = Value::record();
    addPieces(rows);
    addGear(rows);
    addGems(rows);
    return rows;
}

void addGearAttributes(const Value& sets)
{
    for (int line = 0; line < 4; ++line)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot)
                addBonuses(sets, gearPiece(line, tier, slot), pieceBonuses(line, tier, slot));
    for (const auto& line : lines)
        for (int level = 1; level <= levels; ++level)
            addBonuses(sets, line.code * 100 + level, gearBonuses(line, level));
}

Value enchantPrices()
{
    const auto rows = Value::record();
    for (const auto& line : lines) {
        const auto higher = Value::list();
        for (int level = 2; level <= levels; ++level)
            higher.push(line.code * 100 + level);
        for (int level = 1; level <= levels; ++level) {
            const int gold = 13000 * std::max(1, qualityOf(line) - 1) * level, relics = 5 * qualityOf(line) * level;
            put(rows, line.code * 100 + level, Value::record({{"spec", line.name}, {"Gold", gold}, {"GoldSpec", gold}, {"EnchantMaterial1", line.code * 100 + 1},
                {"EnchantMaterial1Num", level}, {"EnchantMaterial1Standby", higher}, {"EnchantMaterial2", Value::list({72, relics})}, {"MaterialCount", relics},
                {"MaterialCountSpec", relics}}));
        }
    }
    return rows;
}

// A piece from the one before it, gear from its fragments, a gem from three smaller ones, and what some finds are good for.
Value recipes()
{
    const auto rows = Value::record();
    int id = 0;
    for (int line = 0; line < 4; ++line)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot) {
                const Value recipe = Value::record({{"propid", gearPiece(line, tier, slot)}, {"name", pieceName(line, tier, slot)}, {"cost", 1200 * std::max(1, tier)}});
                int material = 0;
                const auto add = [&](int item, int count) {
                    recipe.set(base::format("materialID%d", ++material), item);
                    recipe.set(base::format("material_num%d", material), count);
                };
                if (tier > 0) // the plainest are found on stages that are won once, so they must be made of nothing but ore
                    add(gearPiece(line, tier - 1, slot), 1);
                add(121000 + qualityOf(tiers[tier]), 1);
                add(59, 20 * std::max(1, tier));
                put(rows, ++id, recipe);
            }
    id = 450;
    for (const auto& line : lines)
        put(rows, id++, Value::record({{"propid", line.code * 100 + 1}, {"name", line.name}, {"materialID1", line.code * 100}, {"material_num1", 10},
            {"cost", 1000 * qualityOf(line)}}));
    id = 1200;
    for (int slot = 0; slot < 6; ++slot)
        for (int level = 1; level < 10; ++level)
            put(rows, id++, Value::record({{"propid", godGem(slot, level + 1)}, {"name", base::format("%d级%s宝石", level + 1, gemNames[slot])},
                {"materialID1", godGem(slot, level)}, {"material_num1", 3}}));
    constexpr struct {
        int from, count, to;
        const char* name;
    } finds[] = {{1417043, 1, 1417006, "四阶雕纹石"}, {1417044, 1, 1417007, "五阶雕纹石"}, {1416180, 1, 1416139, "橙色墨水"}, {96, 100, 1350010, "考古铲"}};
    for (const auto& [from, count, to, name] : finds)
        put(rows, id++, Value::record({{"propid", to}, {"name", name}, {"materialID1", from}, {"material_num1", count}, {"cost", 500}}));
    return rows;
}

} // namespace tables
