// Equipment of heroes. There are two kinds: "pieces" are used up to raise a hero's stars, and "gear" can be enchanted.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <cmath>

namespace tables {

namespace {

using base::Value;

// --- pieces for raising stars ---
// There is one piece for each combination of hero group, tier and slot. `heroGroup` is the group of heroes that needs
// the piece. 0: main roles, 1: attackers, 2: guards, 3: casters. `tier` and `slot` are indexes in the arrays below.

struct Tier {
    int code, level; // `code`: two digits of the item ids; `level`: required level of the hero
    const char *name, *description;
};
constexpr Tier tiers[] = {
    {0, 1, "旅人", "谁都是从这一身开始的，第一颗星也是。"},
    {1, 4, "信仰", "缝的人每缝一针念一句。进化时穿上，不用跟着念。"},
    {10, 8, "火怒", "刚做好时冒了三天烟。进化时要穿，先晾一晾。"},
    {11, 12, "林语", "用会说话的树皮染的。进化那天，它比你还紧张。"},
    {20, 18, "夜行", "天黑以后比主人先出门。进化前点一点，别少了哪件。"},
    {21, 23, "霜誓", "发过誓不融化，到现在没有食言。进化时也不会化。"},
    {22, 28, "烈阳", "晒了一百个中午才收进来。进化时离星星近，那里冷，用得上。"},
    {30, 32, "铁血", "打过仗，也打过补丁。进化时，星星不看补丁。"},
    {31, 36, "雷鸣", "走在路上，两边的人都忙着收衣服。进化时穿它，云会让一让。"},
    {32, 40, "龙脊", "照着龙的脊背打的，龙不知道。进化时小声一点。"},
    {40, 45, "星落", "用掉下来的星星打的。进化时亮起一颗星，它算是回家。"},
    {41, 50, "冥火", "火是冷的，影子是烫的。进化时别踩着自己的影子。"},
    {42, 55, "王庭", "旧王庭的礼服，进化时穿，见了星星也不失礼。"},
    {43, 60, "不灭", "埋过、烧过、沉过，都自己回来了。最高的那几颗星只认它。"},
};

struct Slot {
    int digit; // last digit of the item ids
    const char *icon, *names[4]; // `names`: one for each `heroGroup`
    double share; // factor for the attributes of the pieces for this slot
};
constexpr Slot slots[] = {{1, "helmet", {"风帽", "皮盔", "头盔", "法冠"}, 1}, {8, "shoulders", {"披肩", "肩甲", "肩铠", "肩饰"}, 0.9},
    {4, "armour", {"外衣", "胸甲", "胸铠", "法袍"}, 1.3}, {6, "bracer", {"护腕", "腕甲", "腕铠", "腕带"}, 0.7}, {2, "gloves", {"手套", "护手", "手铠", "丝手套"}, 0.9},
    {7, "belt", {"布带", "腰甲", "腰带", "束腰"}, 0.7}, {5, "trousers", {"长裤", "腿甲", "腿铠", "裙袍"}, 1.1}, {3, "boots", {"布靴", "轻靴", "战靴", "软鞋"}, 0.9}};

int qualityOf(const Tier& tier) { return tier.code / 10 + 1; }

std::string pieceName(int heroGroup, int tier, int slot)
{
    return std::string(tiers[tier].name)
        + (heroGroup == 1 && slot == 7 && tier < 2 ? "胫甲" : slots[slot].names[heroGroup]);
}

struct Bonus {
    int attribute;
    const char* name;
    double amount;
};

std::vector<Bonus> pieceBonuses(int heroGroup, int tier, int slot)
{
    // The factor 0.4 keeps the attributes of these pieces low, because the stars for which they are used up already
    // make heroes stronger.
    const double power = 0.4 * (2 + 0.35 * std::pow(tiers[tier].level, 1.15)) * slots[slot].share;
    std::vector<Bonus> all = {{5, "耐力", std::ceil(power * (heroGroup == 2 ? 1.5 : 1))}};
    if (heroGroup != 3)
        all.push_back({101, "攻击强度", std::ceil(power * (heroGroup == 2 ? 0.6 : 1))});
    if (heroGroup == 0 || heroGroup == 3)
        all.push_back({102, "法术强度", std::ceil(power)});
    if (heroGroup == 2)
        all.push_back({40, "护甲", std::ceil(power * 2)});
    return all;
}

// --- gear that can be enchanted: necklaces, rings, weapons, off-hand items, trinkets and cloaks ---

enum Use { Any, Strike, Cast, Guard }; // the fighters for whom the attributes are useful
// A piece of gear, which has one item id for each enchant level.
struct Gear {
    // The first six digits of the item ids: 15, the kind (1 necklace, 2 ring, 3 weapon, 4 off-hand item, 5 trinket, 6
    // cloak), the quality minus 1, and a number with two digits.
    int code;
    const char *name, *description;
    Use use;
    // The heroes who can wear the gear. 9: all heroes, 1: heroes who fight with swords, 2: with daggers or bows, 3: with
    // staffs. Any other number is the id of the only hero who can wear it.
    int wearer = 9;
};
constexpr Gear allGear[] = {
    {151001, "铜扣项链", "扣子是从一件旧外套上拆的，外套还在找它。", Any},
    {151101, "银叶项链", "一共七片叶子，第八片说好秋天再来。", Any},
    {151201, "月石项链", "阴天不亮，怪不得它。", Any},
    {151301, "誓言项链", "发誓时握着它，松了手也算数。", Any},
    {151401, "猎日项链", "追了太阳一整天，追上的时候天黑了。", Strike},
    {151402, "群星项链", "十二颗星，夜里数是十三颗。", Cast},
    {151403, "磐石项链", "很重。戴久了，风就不来推你。", Guard},
    {151404, "晨露项链", "每天早上湿一次，从来没有干透过。", Cast},
    {152001, "铜戒指", "手指会变绿，洗洗就好。", Any},
    {152101, "藤纹戒指", "藤纹每年长一圈，记得修剪。", Any},
    {152201, "灯芯戒指", "用一根烧剩的灯芯拧成，还有一点暖。", Any},
    {152301, "赤誓戒指", "戴上它的人不许说谎。目前没有人戴满一天。", Strike},
    {152302, "蓝誓戒指", "和赤誓戒指是一对，它只许说谎。", Cast},
    {152401, "断罪之戒", "判官留下的，敲桌子的那一面磨平了。", Strike},
    {152402, "长夜之戒", "戴着它睡觉，天会亮得晚一点。", Cast},
    {152403, "不动之戒", "戴上很容易，摘下来要三个人。", Guard},
    {152404, "回声之戒", "你说一句，它小声重复一句，语气比你好。", Cast},
    {153001, "旧铁剑", "切过最硬的东西是昨天的面包。", Strike, 1},
    {153002, "旧短刀", "刀柄上刻着别人的名字，划掉了，划得很用力。", Strike, 2},
    {153003, "旧木杖", "原来是根门闩，那扇门后来一直没关上。", Cast, 3},
    {153101, "精钢剑", "铁匠打了三天，第四天睡了一整天。", Strike, 1},
    {153102, "精钢短刀", "亮得照得见牙缝。", Strike, 2},
    {153103, "橡木杖", "松鼠来问过两次。", Cast, 3},
    {153201, "守夜人之剑", "守夜人靠着它打过盹，它自己没有打过。", Strike, 1},
    {153202, "守夜人之弓", "射灭过镇上一盏灯，后来赔了。", Strike, 2},
    {153203, "守夜人之杖", "敲三下是平安，敲四下是手滑。", Cast, 3},
    {153301, "碎星剑", "从缺口看过去，是别处的夜空。", Strike, 1},
    {153302, "碎星弓", "拉满的时候，弓背上会划过一颗流星。", Strike, 2},
    {153303, "碎星杖", "碎过三次，一次比一次亮。", Cast, 3},
    {153405, "初火法杖", "杖头那点火星，是灯塔剩下的。", Cast, 200},
    {153406, "裂地战斧", "劈开过城门口的地，现在那里铺着一块木板。", Strike, 400},
    {153407, "无声双刃", "出鞘没有声音。入鞘有，他还在练。", Strike, 500},
    {153411, "鸦羽短刃", "轻得像掉了一根羽毛，等你听见已经晚了。", Strike, 31007},
    {153412, "竹节长杖", "竹节是空的，一节装茶，一节装酒。", Cast, 31008},
    {153413, "霜语法杖", "杖头的雪花从不落下来，只要她不大声说话。", Cast, 31009},
    {153414, "雷蹄图腾", "祖先说话太响的时候，他就拿布把它包起来。", Cast, 31010},
    {153415, "花楹之枝", "插进土里就开花，所以她从来不放下。", Cast, 31011},
    {153416, "冥河巨剑", "剑上刻了一半的名字，另一半没有回来。", Guard, 31012},
    {153417, "引魂铃", "摇一下，先别回头。", Cast, 31013},
    {153418, "灰鬃猎弓", "弓上有两道牙印，头狼的那道在上面。", Strike, 31014},
    {153419, "暗月经卷", "正面是空白的，字都在背面。", Cast, 31015},
    {153420, "赤羽圣锤", "锤柄上每多一根红羽毛，敌人就少一面旗。", Strike, 31016},
    {153421, "破浪重斧", "原来是半只船锚，另外半只还拴着船。", Guard, 31017},
    {153422, "星弦长弓", "弦是一颗星。松手的时候，它还想回天上去。", Strike, 31018},
    {153423, "巫王之冠杖", "用巫王的王冠改的，他说戴在头上老是掉。", Cast, 31019},
    {153424, "铁岩城锤", "锤头是城门的门环。城没有守住，门环他带走了。", Guard, 31020},
    {153425, "凤栖法杖", "断过九次，接口一处比一处好看。", Cast, 31021},
    {153426, "拂晓之枝", "每天比他早醒一点，轻轻敲他的头。", Cast, 31022},
    {153427, "阿岚的旧剑", "比她的盾新得多，盾总是挡在前面。", Guard, 31001},
    {153428, "老灯的提灯", "灯油加了一辈子，火还是原来那朵。", Cast, 31002},
    {153429, "夜隼长弓", "她三天不说话，都是弓弦替她说的。", Strike, 31003},
    {153430, "塔莎的火杖", "第四座塔的图纸就卷在里面，有点焦。", Cast, 31004},
    {153431, "布洛的炉锤", "一面打铁，一面讲道理。", Guard, 31005},
    {153432, "裂牙双斧", "一把缺了口，另一把是为了陪它。", Strike, 31006},
    {153433, "月刃弯刀", "没有月亮的晚上，它自己弯着发光。", Strike, 32016},
    {154001, "木盾", "翻过来可以切菜。", Any},
    {154101, "铁盾", "坑坑洼洼，下雨天有鸟来喝水。", Any},
    {154201, "守夜人之盾", "背面贴着换班表，后半夜全是同一个名字。", Any},
    {154301, "碎星之盾", "接住过一颗星，窟窿正好用来往外看。", Any},
    {154401, "狮心壁垒", "盾上的狮子闭着眼，听见鼓声才睁开一只。", Guard},
    {154402, "旧王法典", "第一条：王说了算。后面的页都撕了。", Cast},
    {154403, "双生匕首", "两把从不吵架，只是各记各的仇。", Strike},
    {154404, "治愈之书", "翻到哪一页，你就觉得自己得了哪种病。", Cast},
    {154405, "余烬宝珠", "捧着它，像有人刚松开你的手。", Cast, 200},
    {154406, "裂地战盾", "和裂地战斧是同一块铁，分家以后谁也不理谁。", Strike, 400},
    {154407, "无声飞刀", "飞出去没有声音，找回来要半天。", Strike, 500},
    {154419, "巫王宝珠", "里面的巫王年轻得多，也凶得多。", Cast},
    {154420, "铁岩塔盾", "上面开了三扇小窗，第二扇总亮着灯。", Guard},
    {154424, "长明灯盏", "在灯长那里登记过的，灭了要当面说明。", Cast},
    {155001, "旧怀表", "停在七点，一天能准两次。", Any},
    {155101, "幸运骰子", "六个面都是四，够用了。", Any},
    {155201, "沉船罗盘", "永远指着那艘船，船在水底。", Any},
    {155301, "残角星图", "缺的那一角在星象台，星象台也在找这一角。", Any},
    {155401, "狂战之牙", "裂牙说不是他的，他那颗扔了。", Strike},
    {155402, "永燃之心", "揣着它过冬，大衣可以送人。", Cast},
    {155403, "巨人指骨", "是小指。", Guard},
    {155404, "第二次呼吸", "第一次呼吸是你自己的，请收好。", Cast},
    {156001, "粗布披风", "白天是披风，晚上是被子，从来没有休息过。", Any},
    {156101, "旅人披风", "兜帽里总有一颗松果，不知道是谁放的。", Any},
    {156201, "夜巡披风", "里子缝了三个口袋，装的都是蜡烛头。", Any},
    {156301, "雾行披风", "晾出去的时候，要记住晾在了哪里。", Any},
    {156307, "竞技披风", "背后绣着“承让”，只有输的人看得见。", Any},
    {156401, "赤焰披风", "走过草地时，请把它抱在怀里。", Strike},
    {156402, "星夜披风", "上面的星星会跟着季节挪位置。", Cast},
    {156403, "城墙披风", "砖缝是一针一针绣的，鸽子信了。", Guard},
    {156404, "金线披风", "金线一共一里长，线头藏在哪里没人说。", Any},
};
constexpr int maxEnchantLevel = 20;

int kindOf(const Gear& gear) { return gear.code / 1000 % 10; }
int qualityOf(const Gear& gear) { return gear.code / 100 % 10 + 1; }

// Returns the icon for a piece of gear. Some words in a name have their own icon, for example the word for a bow. Gear
// without such a word has the usual icon of its kind.
const char* iconOf(const Gear& gear)
{
    constexpr std::pair<std::string_view, const char*> words[] = {{"弓", "bow"}, {"斧", "axe"}, {"锤", "hammer"},
        {"刀", "dagger"}, {"刃", "dagger"}, {"匕首", "dagger"}, {"铃", "bell"}, {"灯", "lantern"}, {"经卷", "scroll"},
        {"法典", "book"}, {"书", "book"}, {"宝珠", "orb"}, {"怀表", "watch"}, {"骰子", "die"}, {"罗盘", "compass"},
        {"星图", "scroll"}, {"牙", "tooth"}, {"之心", "heart"}, {"指骨", "bone"}, {"呼吸", "feather"}};
    constexpr const char* kindIcons[] = {"", "necklace", "ring", "sword", "shield", "gem", "cloak"};
    if (kindOf(gear) >= 3 && kindOf(gear) <= 5)
        for (const auto& [word, icon] : words)
            if (std::string_view(gear.name).find(word) != std::string_view::npos)
                return icon;
    return kindOf(gear) == 3 && gear.use == Cast ? "staff" : kindIcons[kindOf(gear)];
}

std::vector<Bonus> gearBonuses(const Gear& gear, int level)
{
    constexpr double qualityStrength[] = {0, 8, 20, 36, 60, 100};
    const double share = kindOf(gear) == 3 ? 1.6 : 1;
    const double power = qualityStrength[qualityOf(gear)] * share * (1 + 0.5 * (level - 1));
    std::vector<Bonus> all = {{5, "耐力", std::round(power * (gear.use == Guard ? 1.6 : 1))}};
    if (gear.use != Cast)
        all.push_back({101, "攻击强度", std::round(power * (gear.use == Guard ? 0.6 : 1))});
    if (gear.use == Any || gear.use == Cast)
        all.push_back({102, "法术强度", std::round(power)});
    if (gear.use == Guard)
        all.push_back({40, "护甲", std::round(power * 2)});
    else
        all.push_back(kindOf(gear) % 2 ? Bonus{10, "暴击", std::round(power * 0.8)}
                                       : Bonus{20, "急速", std::round(power * 0.8)});
    return all;
}

// Adds the bonus that violet and orange gear gets at enchant level 8. It raises one attribute by 5 % or 10 %.
void addLateBonus(const Value& item, const Gear& gear, int level)
{
    if (qualityOf(gear) < 4)
        return;
    const int attribute = gear.use == Guard ? 110 : gear.use == Cast ? 130 : 120;
    const int percent = qualityOf(gear) == 5 ? 10 : 5;
    item.set("active_ID", attribute);
    item.set("active_quantity", level >= 8 ? percent / 100.0 : 0);
    const char* attributeName = attribute == 110 ? "生命" : attribute == 130 ? "法强" : "攻强";
    item.set("active_desc", std::string("附魔Lv.8级激活：") + attributeName + "加成增加%d%%");
    item.set("activeshow_quantity", percent);
}

std::string bonusText(const std::vector<Bonus>& bonuses)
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
    addRow(sets, id, columns);
}

// --- the gems of the old gods ---

constexpr const char* gemNames[] = {"攻强", "法强", "生命", "护甲", "法抗", "暴击"};

// Writes into an item's row where players can get the item. `paths` are ids of rows of the table `path`, which has a
// row for each stage or screen that gives items.
void addPaths(const Value& item, const std::vector<int>& paths)
{
    for (std::size_t at = 0; at < paths.size(); ++at)
        item.set(base::format("get_path_%d", at + 1), paths[at]);
}

void addPieces(const Value& rows)
{
    for (int heroGroup = 0; heroGroup < 4; ++heroGroup)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot) {
                const int id = starEquipment(heroGroup, tier, slot);
                const auto item = Value::record({{"name", pieceName(heroGroup, tier, slot)},
                    {"desc", tiers[tier].description}, {"icon", base::format("prop/%s_%d.png", slots[slot].icon, id)},
                    {"type", 14}, {"quality", qualityOf(tiers[tier])}, {"rarity", 1}, {"pack_type", 3},
                    {"pileNum", 999}, {"sell_price", 50 * (tier + 1)}, {"deal", 1},
                    {"attribute_desc", bonusText(pieceBonuses(heroGroup, tier, slot))}, {"addAttri", id},
                    {"Equipment_level", tiers[tier].level}});
                addPaths(item, stagesWith(id));
                item.set("composition", 1);
                addRow(rows, id, item);
            }
}

void addGear(const Value& rows)
{
    for (const auto& gear : allGear) {
        const std::string icon = base::format("prop/%s_%d01.png", iconOf(gear), gear.code);
        const auto common = [&](const std::string& name, int type, int stage) {
            const Value item = Value::record({{"name", name}, {"icon", icon}, {"type", type},
                {"quality", qualityOf(gear)}, {"rarity", 1}, {"pileNum", 999}, {"deal", 1}});
            std::vector<int> paths = {stage, kindOf(gear) == 3 || kindOf(gear) == 4 ? 0 : 11, 3, 4};
            std::erase(paths, 0);
            addPaths(item, paths);
            return item;
        };
        const int fragments = gear.code * 100, firstStage = firstStageWith({fragments, fragments + 1});
        const auto piece = common(std::string(gear.name) + "碎片", 63, firstStageWith({fragments}));
        piece.set("desc", "十片碎片可以合成一件完整的装备。");
        piece.set("pack_type", 3);
        piece.set("sell_price", 20 * qualityOf(gear));
        addRow(rows, fragments, piece);
        for (int level = 1; level <= maxEnchantLevel; ++level) {
            const int id = gear.code * 100 + level;
            const auto item = common(gear.name, 15, firstStage);
            item.set("desc", gear.description);
            item.set("pack_type", 3);
            item.set("sell_price", 200 * qualityOf(gear));
            item.set("attribute_desc", bonusText(gearBonuses(gear, level)));
            item.set("addAttri", id);
            item.set("porp_place", kindOf(gear));
            item.set("Screening", gear.wearer);
            item.set("equip_type", gear.code);
            item.set("Enchantlevel", level);
            item.set("EnchantOutputId", level < maxEnchantLevel ? id + 1 : 0);
            item.set("EnchantMaterialId", id);
            addLateBonus(item, gear, level);
            item.set("composition", level == 1 ? 1 : 0);
            addRow(rows, id, item);
        }
    }
}

void addGems(const Value& rows)
{
    for (int slot = 0; slot < 6; ++slot)
        for (int level = 1; level <= 10; ++level)
            addRow(rows, godGem(slot, level), Value::record({{"name", base::format("%d级%s宝石", level, gemNames[slot])},
                {"desc", "镶嵌在古神身上的宝石，三颗可以合成更高的一级。"}, {"icon", base::format(level % 2 ? "prop/gem_%d.png" : "prop/gempair_%d.png", slot + 1)}, {"type", 71},
                {"quality", std::min(5, (level + 1) / 2)}, {"rarity", 1}, {"pack_type", 3}, {"pileNum", 999}, {"sell_price", 100 * level}, {"deal", 1},
                {"quantity", std::pow(3, level - 1)}, {"composition", level > 1 ? 1 : 0}, {"get_path_1", 10}, {"get_path_2", 3}}));
}

} // namespace

int starEquipment(int heroGroup, int tier, int slot, bool byDigit)
{
    return 110000 + 1000 * (heroGroup + 1) + 10 * tiers[tier].code + (byDigit ? slot + 1 : slots[slot].digit);
}

std::vector<int> weaponFragments(int quality)
{
    std::vector<int> ids;
    for (const auto& gear : allGear)
        if ((kindOf(gear) == 3 || kindOf(gear) == 4) && qualityOf(gear) == quality)
            ids.push_back(gear.code * 100);
    return ids;
}

int firstGear(int kind, int quality) { return 100 * (150000 + 1000 * kind + 100 * (quality - 1) + 1) + 1; }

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
    for (int heroGroup = 0; heroGroup < 4; ++heroGroup)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot)
                addBonuses(sets, starEquipment(heroGroup, tier, slot), pieceBonuses(heroGroup, tier, slot));
    for (const auto& gear : allGear)
        for (int level = 1; level <= maxEnchantLevel; ++level)
            addBonuses(sets, gear.code * 100 + level, gearBonuses(gear, level));
}

Value enchantPrices()
{
    const auto rows = Value::record();
    for (const auto& gear : allGear) {
        const auto higher = Value::list();
        for (int level = 2; level <= maxEnchantLevel; ++level)
            higher.push(gear.code * 100 + level);
        for (int level = 1; level <= maxEnchantLevel; ++level) {
            const int gold = 13000 * std::max(1, qualityOf(gear) - 1) * level, relics = 5 * qualityOf(gear) * level;
            addRow(rows, gear.code * 100 + level,
                Value::record({{"spec", gear.name}, {"Gold", gold}, {"GoldSpec", gold},
                    {"EnchantMaterial1", gear.code * 100 + 1}, {"EnchantMaterial1Num", level},
                    {"EnchantMaterial1Standby", higher}, {"EnchantMaterial2", Value::list({72, relics})},
                    {"MaterialCount", relics}, {"MaterialCountSpec", relics}}));
        }
    }
    return rows;
}

// Calculates the recipes for making items. A piece of equipment that raises stars is made from the piece of the tier
// below. Gear is made from its fragments, and a gem from three smaller gems. A few other items are made from items that
// players find.
Value recipes()
{
    const auto rows = Value::record();
    int id = 0;
    for (int heroGroup = 0; heroGroup < 4; ++heroGroup)
        for (int tier = 0; tier < 14; ++tier)
            for (int slot = 0; slot < 8; ++slot) {
                const Value recipe = Value::record({{"propid", starEquipment(heroGroup, tier, slot)},
                    {"name", pieceName(heroGroup, tier, slot)}, {"cost", 1200 * std::max(1, tier)}});
                int material = 0;
                const auto add = [&](int item, int count) {
                    recipe.set(base::format("materialID%d", ++material), item);
                    recipe.set(base::format("material_num%d", material), count);
                };
                // This piece of equipment is made from the piece of the tier below, ore and motes (item 59). In the
                // first tier, it is made only from ore and motes.
                if (tier > 0)
                    add(starEquipment(heroGroup, tier - 1, slot), 1);
                add(121000 + qualityOf(tiers[tier]), 1);
                add(59, 40 * std::max(1, tier));
                addRow(rows, ++id, recipe);
            }
    id = 450;
    for (const auto& gear : allGear)
        addRow(rows, id++,
            Value::record({{"propid", gear.code * 100 + 1}, {"name", gear.name}, {"materialID1", gear.code * 100},
                {"material_num1", 10}, {"cost", 1000 * qualityOf(gear)}}));
    id = 1200;
    for (int slot = 0; slot < 6; ++slot)
        for (int level = 1; level < 10; ++level)
            addRow(rows, id++,
                Value::record({{"propid", godGem(slot, level + 1)},
                    {"name", base::format("%d级%s宝石", level + 1, gemNames[slot])},
                    {"materialID1", godGem(slot, level)}, {"material_num1", 3}}));
    constexpr struct {
        int source, count, result;
        const char* name;
    } foundItems[] = {{1417043, 1, 1417006, "四阶雕纹石"}, {1417044, 1, 1417007, "五阶雕纹石"},
        {1416180, 1, 1416139, "橙色墨水"}, {96, 100, 1350010, "考古铲"}, {1416170, 1, 1416138, "紫色墨水"}};
    for (const auto& [source, count, result, name] : foundItems)
        addRow(rows, id++,
            Value::record({{"propid", result}, {"name", name}, {"materialID1", source}, {"material_num1", count},
                {"cost", 500}}));
    return rows;
}

} // namespace tables
