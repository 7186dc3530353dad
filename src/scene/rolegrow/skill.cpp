/*
 * Shows the skills of a role as a row of icons, together with the description and the price of the
 * selected one. updateUI() rebuilds skills_ and corrects selected_ before it draws, and the
 * drawing methods rely on that order because they index skills_ with selected_. An upgrade is a
 * round trip: requestUpgrade() sends the skill's id along as tempData, and receive() takes the new
 * amount of essence and that id from the reply. It then has the whole screen updated and shows the
 * gain last.
 */
#include "scene/rolegrow/skill.h"

#include "common/ploteventfunc.h"
#include "common/richtext.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "progress/skilltexts.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/skills.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/helptips.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

// Number of skill icons; all six are needed only by some heroes after their breakthrough to golden rarity.
constexpr std::size_t iconCount = 6;
constexpr Colour enoughColour{0, 255, 0}, enoughGoldColour{255, 255, 0}, tooFewColour{255, 0, 0};
constexpr Colour lockedColour{153, 153, 153};

} // namespace

// The order of the result is the order of the icons: a hero's core skill first, then the slots 1
// to 5, so at most six entries. Empty slots are left out, and so are skills whose unlockRarity is
// above the role's Rarity: with 3 against 2, the skill does not appear at all, not even as locked.
std::vector<SkillEntry> skillsOf(const GrowRole& role)
{
    const Value row = role.row();
    std::vector<SkillEntry> found;
    if (!role.isMain() && row["coreskill"].id())
        found.push_back({row["coreskill"], 5, true});
    // The slot number is also stored as colourTag, which showPrices() later uses as the quality at
    // which a hero learns the skill.
    for (int slot = 1; slot <= 5; ++slot)
        if (const Value id = row[format("skill%d", slot)];
            id.id() && cfg("skill", id)["unlockRarity"].integer() <= role.data["Rarity"].integer())
            found.push_back({id, slot, false});
    return found;
}

SkillState skillState(const GrowRole& role, const Value& skillId)
{
    // A skill that is not learnt keeps zero prices and a neededLevel of 0, so callers have to look
    // at `level` before they trust the other fields.
    SkillState state{learntLevel(role.data, skillId)};
    if (state.level == 0)
        return state;
    // The price stands in the row of the level to be reached: a skill at level 4 reads row 5. The
    // main role and the heroes pay from different columns.
    const Value next = cfg("skillLevel", state.level + 1);
    state.essence = next[role.isMain() ? "leaderskillcost" : "skillcost"].number();
    state.gold = next[role.isMain() ? "leaderskillgold" : "skillgold"].number();
    state.neededLevel = next["needlevel"].number();
    // The end is reached when there is no next row, or when the current row already needs the
    // highest role level. With a highest level of 100, a skill level whose row needs 100 is the
    // last one, even if further rows follow.
    state.isMaxLevel = !next.isRecord() || cfg("skillLevel", state.level)["needlevel"].integer() >= gCon.Role_Level_Max;
    return state;
}

bool canUpgrade(const GrowRole& role, const Value& skillId)
{
    // The test for level > 0 comes first because the zero prices of an unlearnt skill would pass
    // all the others. Having exactly the price is enough.
    const SkillState state = skillState(role, skillId);
    return state.level > 0 && !state.isMaxLevel && state.neededLevel <= role.data["Lev"].number()
        && state.essence <= gPLAYER.getJingHua() && state.gold <= gPLAYER.getGold();
}

skillNode::skillNode(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_skill", screen)
{
    for (std::size_t at = 0; at < iconCount; ++at) {
        Node& item = childNode(part("ListView"), format("Skill_%d", at + 1));
        skillIcon& icon = binding<skillIcon>(childNode(item, "SKillIcon"));
        // The item around the icon takes the tap instead.
        icon.setClickEnable(false);
        Widget& place = dynamic_cast<Widget&>(item);
        place.onTap([this, at, &place] {
            constexpr double maxMovement = 20;
            BUTTON_SOUND();
            // A finger that has moved 20 or more, for example from x = 100 to x = 125, was
            // scrolling the list and selects nothing. For a newbie each tap counts, however far
            // the finger moved.
            if (plotEventFunc.isNewBie()
                || (place.lastTouch().position - place.lastTouch().start).length() < maxMovement)
                select(at);
        });
    }
    Node& panel = part("PanelUpLevel");
    child<Widget>(panel, "ButtonUplevel").onTap([this] {
        BUTTON_SOUND();
        requestUpgrade();
    });
    child<Widget>(childNode(panel, "costs"), "Panel_touch").onTap([] {
        BUTTON_SOUND();
        openJinghuaTips();
    });
    gainNotices_ = &createWidget<catapult>(part("NodeGain"));
    setUpdating(true);
}

// Shows a shadow at the top or bottom of the description if more text is hidden there.
void skillNode::update(double)
{
    constexpr double tolerance = 1;
    Node& sheet = part("desc");
    const ScrollView& list = child<ScrollView>(sheet, "ListView_des");
    // With a list 300 high and 500 of content, inner().y() runs from -200 at the top to 0 at the
    // bottom. The upper shadow thus appears above -199 and the lower one below -1; the tolerance
    // keeps tiny deviations at either end from showing a shadow.
    childNode(sheet, "mask_up").setVisible(list.inner().y() > list.height() - list.inner().height() + tolerance);
    childNode(sheet, "mask_down").setVisible(list.inner().y() < -tolerance);
}

void skillNode::updateUI()
{
    skills_ = skillsOf(role());
    // The key contains the role id besides the uid, so the selection also returns to the first
    // skill when the same role changes its id. The size check covers a list that has become
    // shorter.
    const std::string roleKey = role().uid() + role().roleId().toText();
    if (std::exchange(shownRole_, roleKey) != roleKey || selected_ >= skills_.size())
        selected_ = 0;
    // Runs over all six icons, not just the used ones, so that those left over from a role with
    // more skills are hidden.
    for (std::size_t at = 0; at < iconCount; ++at)
        showItem(at);
    // The methods below read skills_[selected_], which does not exist in an empty list.
    if (skills_.empty())
        return;
    showDescription();
    showPrices();
}

void skillNode::select(std::size_t index)
{
    selected_ = index;
    updateUI();
}

void skillNode::showItem(std::size_t index)
{
    Node& item = childNode(part("ListView"), format("Skill_%d", index + 1));
    item.setVisible(index < skills_.size());
    if (index >= skills_.size())
        return;
    constexpr double usual = 121, narrow = 100, unselected = 0.9;
    // Six icons fit only with a smaller step. The selected icon fills its step and the others get
    // 0.9 of that size: with five skills the scales are 1 and 0.9, with six about 0.83 and 0.74.
    const double step = skills_.size() == iconCount ? narrow : usual;
    const double scale = step / usual * (index == selected_ ? 1 : unselected);
    // The second summand centres a reduced icon within its step. For a width of 121 and five
    // skills, an unselected icon moves by 121 * (1 - 0.9) / 2, about 6, while the selected one
    // does not move.
    item.setPosition(step * static_cast<double>(index) + item.width() * (step / usual - scale) / 2,
        item.height() * (step / usual - scale) / 2);
    item.setScale(scale);
    const SkillEntry& entry = skills_[index];
    const Value skill = cfg("skill", entry.id);
    const int level = skillState(role(), entry.id).level;
    // The constructor has attached this icon to the node, so the search finds it.
    skillIcon& icon = *childNode(item, "SKillIcon").findAttachment<skillIcon>();
    icon.initSkillInfo(entry.id);
    icon.setGrayEnable(level == 0);
    for (const char* mark : {"Image_core", "Text_core_skill"})
        childNode(item, mark).setVisible(entry.isCore);
    for (const char* chain : {"SpriteChain1", "SpriteChain2", "Text_UnlockQuality", "TextUnlockQuality"})
        childNode(item, chain).setVisible(level == 0);
    childNode(item, "ImageSelect").setVisible(index == selected_);
    childNode(item, "red").setVisible(canUpgrade(role(), entry.id));
    childNode(item, "TextLevel").setVisible(level > 0);
    child<Label>(item, "TextLevel").setText(format("LV.%d", level));
    // The main role learns skills by level and heroes by quality, so the same label shows either
    // of them. A skill without an unlockQuality counts as quality 1.
    Label& unlockText = child<Label>(item, "TextUnlockQuality");
    const std::int64_t quality = skill["unlockQuality"].integer(1);
    unlockText.setText(role().isMain() ? format("Lv.%d", skill["unlockLevel"].integer())
                                       : std::string(gCon.Role_qualityName(quality)));
    unlockText.setColour(role().isMain() ? Colour() : gCon.Role_qualityColor(quality));
}

void skillNode::showDescription()
{
    constexpr double font = 22, indent = 36, spacing = 8;
    const SkillEntry& entry = skills_[selected_];
    const Value skill = cfg("skill", entry.id);
    // A skill that is not learnt is described with the numbers of level 1, although the label
    // beside its name shows level 0.
    const double level = std::max(1, skillState(role(), entry.id).level), attack = screen().attributes().value(101);
    const double spell = screen().attributes().value(102);
    Node& sheet = part("desc");
    Label &name = child<Label>(sheet, "TextName"), &learnt = child<Label>(sheet, "Text_level");
    const Colour colour = gCon.Role_qualityColor(role().isMain() ? 5 : entry.colourTag);
    name.setText(skill["name"].toText());
    learnt.setText(format("(Lv.%d)", skillState(role(), entry.id).level));
    // Depends on the width of the name, so the name's text has to be set before.
    learnt.setX(name.x() + name.width() + 8);
    name.setColour(colour);
    learnt.setColour(colour);

    ScrollView& list = child<ScrollView>(sheet, "ListView_des");
    Node& box = childNode(list, "TextDesc");
    box.removeChildren();
    // The lines are collected first and placed afterwards, because the position of the first line
    // depends on the height of all.
    std::vector<Ref<Node>> lines;
    const auto add = [&](const std::string& text, double left, const richText::Keywords& words, Colour plain,
                         double share = 1) {
        const Ref<richText> line = richText::create(font, plain, {box.width() - left, 0}, std::floor(font * 0.3));
        line->setStringWithKeyword(text, words);
        for (const std::string& number : learntSkillNumbers(skill, text, level, attack, spell, share))
            line->replace("@", number);
        line->replace("#", skillCoolDown(skill, level));
        // Has to follow the replacements: the inserted numbers can change where the text wraps,
        // and with it the height.
        line->adaptHeight();
        line->setX(left);
        lines.push_back(line);
    };
    add(skill["desc"].text(), 0, colouredWords("skilldesccolor"), {});
    for (const Value& addition : cfg("Additiona").items()) {
        if (addition["SkillId"].id() != entry.id.id())
            continue;
        for (int at = 1; at <= 3; ++at) {
            constexpr int gold = 3;
            const Value text = addition[format("Additiona%dlSkill", at)];
            const double neededLevel = addition[format("Unlock%dLv", at)].number();
            const std::int64_t rarity = addition[format("Unlock%dRarity", at)].integer();
            const std::int64_t roleRarity = role().data["Rarity"].integer();
            // Additions for golden rarity stay hidden until the role has reached it; other locked
            // additions are shown in grey.
            if (!text.isText() || (rarity == gold && roleRarity < gold))
                continue;
            // Both conditions must hold: an addition for skill level 10 and rarity 2 stays grey
            // for a role of rarity 3 whose skill is at level 9.
            const bool isActive = level >= neededLevel && roleRarity >= rarity;
            const double damageShare = skill["damageby"].number();
            // Scales the numbers of an addition relative to the skill's main damage: damageby 200
            // and dotdamageby 50 give 0.25. Without a dotdamageby the share is 1, as it is for a
            // damageby of 0, which could not be a divisor.
            const double share = damageShare > 0 ? skill["dotdamageby"].number(damageShare) / damageShare : 1;
            add(text.text(), indent, isActive ? colouredWords("skilldesccolor") : richText::Keywords(),
                isActive ? Colour() : lockedColour, share);
            // The flag belongs to the line just added, so it must be created before the hint below
            // becomes lines.back(). Its x of -18 lies in the middle of the indent of 36, left of
            // the text.
            Sprite& flag = lines.back()->create<Sprite>("images/ui/common/flagItem.png");
            flag.setSize(26, 26);
            flag.setPosition(-indent / 2, lines.back()->height() - font * 0.6);
            flag.setGrey(!isActive);
            if (!isActive)
                add(format("(技能等级%d级开启技能附加属性)", static_cast<int>(neededLevel)), indent, {}, enoughColour);
        }
    }
    double height = 0;
    for (const Ref<Node>& line : lines)
        height += line->height() + spacing;
    // The content is at least as high as the list, so that a short text starts at the top. With a
    // list 300 high and lines of 40 and 60, the height is 116, inner is 300, and the lines get y =
    // 260 and y = 192.
    const double inner = std::max(height, list.height());
    list.setInnerSize({list.width(), inner});
    box.setSize(box.width(), inner);
    box.setY(0);
    double y = inner;
    for (const Ref<Node>& line : lines) {
        y -= line->height();
        line->setAnchor(0, 0);
        line->setY(y);
        y -= spacing;
        box.add(line);
    }
    list.jumpToTop();
}

void skillNode::showPrices()
{
    const SkillEntry& entry = skills_[selected_];
    const SkillState state = skillState(role(), entry.id);
    Node &panel = part("PanelUpLevel"), &costs = childNode(panel, "costs");
    // For an unlearnt skill neededLevel is 0 and `reached` is true, but then the whole panel is
    // hidden and the unlock hints take its place.
    const bool learnt = state.level > 0, reached = state.neededLevel <= role().data["Lev"].number();
    panel.setVisible(learnt);
    for (const char* name : {"TextUnlockTips", "TextUnlockTips_"})
        part(name).setVisible(!learnt);
    const bool byLevel = role().isMain();
    part<Label>("TextUnlockTips").setText(byLevel ? "主角达到以下等级时学会" : "英雄达到以下品质时学会");
    part<Label>("TextUnlockTips_")
        .setText(byLevel ? format("%d级", cfg("skill", entry.id)["unlockLevel"].integer())
                         : format("%s品质", gCon.Role_qualityName(entry.colourTag)));
    part<Label>("TextUnlockTips_").setColour(byLevel ? Colour() : gCon.Role_qualityColor(entry.colourTag));
    part("SpriteLevelMax").setVisible(learnt && state.isMaxLevel);
    // The button and its disabled picture exclude each other, so exactly one of them is set
    // visible.
    childNode(panel, "ButtonUplevel").setVisible(!state.isMaxLevel && reached);
    childNode(panel, "DisableButtonUpLevelSprite").setVisible(state.isMaxLevel || !reached);
    for (const char* name : {"Text_next_level_tips", "Text_next_level_tips_"})
        childNode(panel, name).setVisible(!state.isMaxLevel);
    Label& needed = child<Label>(panel, "Text_next_level_tips_");
    needed.setText(format("%d级", static_cast<int>(state.neededLevel)));
    needed.setColour(reached ? enoughColour : tooFewColour);
    Label &essence = child<Label>(costs, "TextCostNum"), &gold = child<Label>(costs, "TextCostGold");
    essence.setText(state.isMaxLevel ? "—" : format("%d", static_cast<int>(state.essence)));
    gold.setText(state.isMaxLevel ? "—" : format("%d", static_cast<int>(state.gold)));
    essence.setColour(state.essence <= gPLAYER.getJingHua() ? enoughColour : tooFewColour);
    gold.setColour(state.gold <= gPLAYER.getGold() ? enoughGoldColour : tooFewColour);
}

void skillNode::requestUpgrade()
{
    // Only the prices are tested here. The learnt level, the needed role level and the maximum are
    // covered by showPrices(), which hides the button or its panel in those cases.
    const SkillEntry& entry = skills_[selected_];
    const SkillState state = skillState(role(), entry.id);
    if (gPLAYER.getJingHua() < state.essence)
        return sceneFun.toast("智慧能量不足！");
    if (gPLAYER.getGold() < state.gold)
        return sceneFun.toast("金币不足");
    sendRequest(role().isMain() ? CLI_MAINROLE_UPLEVEL_SKILL : CLI_MERCENARY_UPLEVEL_SKILL, "mercenaryUID",
        {{"skillId", entry.id}, {"tempData", entry.id}});
}

void skillNode::receive(const Value& reply)
{
    // A change of gold affects what the player can pay, so the prices are redrawn without
    // rebuilding the page. Without skills there is no selected entry to show a price for.
    if (reply["cmd"].integer() == CLI_CHANGE_GOLD && !skills_.empty())
        showPrices();
    if (!hasSucceeded(reply, CLI_MAINROLE_UPLEVEL_SKILL) && !hasSucceeded(reply, CLI_MERCENARY_UPLEVEL_SKILL))
        return;
    // Stored before the screen is updated, so that the colours of the prices and the red marks are
    // worked out with the essence that is left.
    gPLAYER.setJingHua(reply["ZhiHuiJingHua"]);
    Node& place = childNode(childNode(part("ListView"), format("Skill_%d", selected_ + 1)), "NodeEffectPos");
    SP::playOnce(place, "ui_0289", "1_1", {}, 10);
    // The icon's place is known in the coordinates of its own parent and has to be converted to
    // those of the page's root.
    part("NodeGain").setPosition(place.parent()->toNode(root(), place.position()));
    screen().updateAfterGrowth();
    showGain(cfg("skill", reply["tempData"]));
}

// Shows what the raised skill has gained, for example "数值提高25点".
void skillNode::showGain(const Value& skill)
{
    // The two cells run in parallel: text 2 takes its amounts from the second group of add_num1,
    // one amount for each number format in the text.
    const Value texts = skill["add_text"], numbers = skill["add_num1"];
    for (int at = 1; at <= valueCount(texts); ++at) {
        std::string text = cell(texts, at).toText();
        const double channel = skill["ydtime"].number(), interval = skill["interval"].number();
        const bool hitsOnce = channel == 0 || interval <= 0;
        // Counts the hits during a channelled skill, including the first: ydtime 3, firstefttime
        // 0.5 and interval 0.5 give floor(2.5 / 0.5) + 1 = 6. A missing interval counts as one
        // hit, which also avoids a division by zero.
        const double ticks = hitsOnce ? 1 : std::floor((channel - skill["firstefttime"].number()) / interval) + 1;
        const Value amounts = cell(numbers, at);
        for (int place = 1; place <= valueCount(amounts); ++place) {
            const double amount = cell(amounts, place).number();
            // Cuts out a format from '%' to the next 'f'. In "数值提高%.0f点" this is "%.0f", which the
            // amount 25 turns into "25". The replaced part has no '%' any more, so the next amount
            // finds the next format; an amount without a format ends the whole display with a
            // message.
            const std::size_t from = text.find('%'), to = from == text.npos ? from : text.find('f', from);
            if (to == text.npos)
                return sceneFun.toast("@@@@@可能数据配置有误！@@@@@");
            // An amount of -1 means that the gain is calculated: two entries in delaytime, 6 ticks
            // and an add_step of 10 give 2 * 6 * 10 = 120.
            const std::string shown = format(text.substr(from, to - from + 1),
                amount == -1 ? std::max(1, valueCount(skill["delaytime"])) * ticks * skill["add_step"].number()
                             : amount);
            text.replace(from, to - from + 1, shown);
        }
        if (!text.empty())
            gainNotices_->pushElementText2(risingText(text));
    }
}
