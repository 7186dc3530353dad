/*
 * Works out what a role's next quality stage costs and brings, shows it, requests it and presents
 * the result. nextStage gathers price, bonus and skill from the configuration tables, and updateUI
 * calculates it anew and spreads it over the page. After a successful reply, playing_ holds
 * updateUI back, so that the effect still works with the old materials; its last step clears the
 * flag and draws the next stage. The screen's own effect gets a callback that opens Upa_star_box,
 * which derives the previous stage from the role's record, since that already holds the new one.
 */
#include "scene/rolegrow/upstar.h"

#include "common/spine.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/skilltexts.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "scene/common/helptips.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/rulebox.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr Colour green{0, 255, 0}, red{255, 0, 0};
// The page has three places for materials. canPay and showMaterials both turn down a longer list.
constexpr int maxMaterials = 3;

// Returns the next quality and stage, or quality 0 after the last stage.
std::pair<int, int> stageAfter(std::int64_t quality, std::int64_t stage)
{
    // A level above 0 means that the stage exists. If quality 2 ends with stage 2, (2, 1) leads to
    // (2, 2) and that to (3, 1), provided that quality 3 exists.
    if (gCon.qualityStageOfLevel(quality, stage + 1) > 0)
        return {static_cast<int>(quality), static_cast<int>(stage) + 1};
    if (gCon.qualityStageOfLevel(quality + 1, 1) > 0)
        return {static_cast<int>(quality) + 1, 1};
    return {0, 0};
}

} // namespace

std::string bonusText(const Value& row)
{
    // With textNum 5, "+%d%%" becomes "+5%%" and then "+5%". One occurrence of each mark is
    // replaced, and a text without marks stays as it is.
    std::string text = row["text"].toText();
    if (const auto number = text.find("%d"); number != text.npos)
        text.replace(number, 2, row["textNum"].toText());
    if (const auto doubled = text.find("%%"); doubled != text.npos)
        text.erase(doubled, 1);
    return text;
}

Value skillOfQuality(const GrowRole& role, int quality)
{
    const Value row = role.row();
    // The first slot without a skill ends the search, so skills after a gap are not found. The
    // quality must match exactly, the rarity must be reached, and the first match wins. Without a
    // match the result is empty, which callers test with isRecord().
    for (int slot = 1; row[format("skill%d", slot)].id(); ++slot)
        if (const Value skill = cfg("skill", row[format("skill%d", slot)]);
            skill["unlockQuality"].integer() == quality
            && skill["unlockRarity"].integer() <= role.data["Rarity"].integer())
            return skill;
    return {};
}

NextStage nextStage(const GrowRole& role)
{
    const std::int64_t quality = role.data["QualityLv"].integer(1), stage = role.data["Stage"].integer(1);
    // Price and required level are stored under the stage that the role leaves, the bonus under
    // the stage that it reaches.
    const std::string now = gCon.qualityStageToEquipSet(quality, stage);
    const Value growth = getStageGrowItem(role.roleId(), role.data["Rarity"]);
    NextStage next;
    std::tie(next.quality, next.stage) = stageAfter(quality, stage);
    // Set before the early return, so that showMaterials can ask for the size after the last stage
    // too.
    next.materials = Value::list();
    if (!next.exists())
        return next;
    next.level = cfg("newstagegrow", 1)["level_" + now].number();
    next.gold = growth["resourceNum_" + now].number();
    if (const Value materials = growth["propSet_" + now]; materials.id())
        next.materials = propsetid(materials);
    if (const Value bonus = growth["extraAttri_" + gCon.qualityStageToEquipSet(next.quality, next.stage)]; bonus.id())
        next.bonus = bonusText(cfg("extraattribute", bonus));
    if (next.stage == 1)
        next.skill = skillOfQuality(role, next.quality);
    return next;
}

bool NextStage::canPay() const
{
    // The level is not checked here; updateUI does that. Having exactly the needed amount is
    // enough.
    if (gold > gPLAYER.getGold() || materials.size() > maxMaterials)
        return false;
    for (const Value& material : materials.items())
        if (getHavePropNum(material["id"]) < material["num"].number())
            return false;
    return true;
}

// --- the page ---

upStar::upStar(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_upstar", screen)
{
    part<Widget>("ButtonUpStar").onTap([this] {
        BUTTON_SOUND();
        // Sends without a check of its own, because updateUI hides this button as long as the
        // stage cannot be reached.
        sendRequest(CLI_MERCENARY_UPSTAGE, "mercenaryUID");
    });
    part<Widget>("ButtonInfo").onTap([] {
        BUTTON_SOUND();
        // The text is about quality stages, which this page is for. Stars are on the page upStage.
        constexpr Colour gainColour{106, 248, 42}, stageColour{255, 200, 0}, newColour{47, 233, 255};
        ruleBox::open("ui_rolegrow/l_upstarinfoui",
            "　　英雄进阶后可以提升品质，品质越高每次提升英雄等级时获得的基本属性就会越多，换一种颜色时还会学会新的技能。\n"
            "　　英雄进阶需要消耗进阶材料和金币，进阶材料可以在地下城冒险中获得。",
            {{"英雄进阶", gainColour}, {"基本属性", gainColour}, {"品质", stageColour}, {"进阶材料", stageColour}, {"新的技能", newColour}, {"金币", newColour}, {"地下城", {255, 0, 0}}});
    });
    for (int slot = 1; slot <= maxMaterials; ++slot)
        rolegrow::equipInfoUI::openFrom(binding<NeedIcon>(childNode(part(format("Prop_%d", slot)), "NeedIcon")),
            [this] { updateUI(); });
}

void upStar::updateUI()
{
    // A redraw now would put the next stage's materials into the places while the old ones are
    // still flying.
    if (playing_)
        return;
    const NextStage next = nextStage(role());
    const std::int64_t quality = role().data["QualityLv"].integer(1), stage = role().data["Stage"].integer(1);
    part<Label>("TextNow").setText(gCon.qualityStageOfName(quality, stage));
    part<Label>("TextNow").setColour(gCon.Role_qualityColor(quality));
    part("TextNow").setX(next.exists() ? 170 : 326);
    part<Label>("TextNext").setText(next.exists() ? gCon.qualityStageOfName(next.quality, next.stage) : "");
    part<Label>("TextNext").setColour(gCon.Role_qualityColor(next.quality));
    for (const char* name : {"arrow", "Text_gold", "Image_gold", "Text_after"})
        part(name).setVisible(next.exists());
    for (const char* name : {"Text_level", "Text_level_name"})
        part(name).setVisible(next.exists() && next.level > 0);
    part("Sprite_max").setVisible(!next.exists());
    showAttributes(next);
    showMaterials(next);

    Node& unlock = part("Panel_unlock");
    unlock.setVisible(!next.bonus.empty() || next.skill.isRecord());
    childNode(unlock, "Image_skill").setVisible(next.skill.isRecord());
    child<Label>(unlock, "Text")
        .setText(next.skill.isRecord() ? "学会新技能：" + next.skill["name"].toText() : "解锁：" + next.bonus);

    const double level = role().data["Lev"].number(), gold = gPLAYER.getGold();
    // As long as there is a next stage, one of the two buttons is shown, the grey one if level,
    // gold or materials fall short. After the last stage both are hidden.
    const bool canAdvance = next.exists() && next.canPay() && level >= next.level;
    Label &levels = part<Label>("Text_level"), &price = part<Label>("Text_gold");
    levels.setText(format("%d/%d", static_cast<int>(level), static_cast<int>(next.level)));
    levels.setColour(level >= next.level ? green : red);
    price.setText(format("%d/%d", static_cast<std::int64_t>(gold), static_cast<std::int64_t>(next.gold)));
    price.setColour(gold >= next.gold ? Colour(100, 255, 100) : red);
    part("ButtonUpStar").setVisible(canAdvance);
    part("ButtonGrey").setVisible(!canAdvance && next.exists());
}

void upStar::showMaterials(const NextStage& next)
{
    if (next.materials.size() > maxMaterials)
        sceneFun.toast("进阶材料配置错误！");
    // Two materials leave the third place behind closed doors. A list that is too long counts as
    // 0, which closes all three.
    const std::size_t count = next.materials.size() > maxMaterials ? 0 : next.materials.size();
    for (std::size_t slot = 0; slot < maxMaterials; ++slot) {
        Node &place = part(format("Prop_%d", slot + 1)), &icon = childNode(place, "NeedIcon");
        place.setVisible(next.exists());
        icon.setVisible(slot < count);
        childNode(place, "doors").setVisible(slot >= count);
        if (slot >= count)
            continue;
        const Value need = next.materials[slot];
        NeedIcon& shown = *icon.findAttachment<NeedIcon>();
        shown.setIcon(need["id"], getHavePropNum(need["id"]), need["num"]);
        shown.refreshCanCom();
    }
}

void upStar::showAttributes(const NextStage& next)
{
    constexpr int primaries = 5;
    const auto& now = screen().attributes().getMainAttribute();
    std::array<double, primaries> nextValues{};
    if (next.exists()) {
        const RoleAttributeCalc calc = attributesWith(role(), {{"QualityLv", next.quality}, {"Stage", next.stage}});
        for (std::size_t at = 0; at < primaries; ++at)
            nextValues[at] = calc.getMainAttribute()[at].value;
    }
    const auto fill = [this](const std::string& name, int id, double value, bool grows) {
        Node& row = part(name);
        child<Label>(row, "TextName").setText(gCon.AttriIdForName(id));
        Label& number = child<Label>(row, "TextNum");
        number.setText(format("%d", static_cast<std::int64_t>(std::floor(value))));
        number.setColour(grows ? green : Colour());
        childNode(row, "ImageUp").setVisible(grows);
    };
    for (int id = 1; id <= primaries; ++id) {
        const std::size_t at = static_cast<std::size_t>(id) - 1;
        fill(format("Now_%d", id), id, now[at].value, false);
        part(format("Next_%d", id)).setVisible(next.exists());
        // Compares what is displayed: from 10.2 to 10.8 there is no arrow, from 10.8 to 11.1 there
        // is one.
        fill(format("Next_%d", id), id, nextValues[at], std::floor(nextValues[at]) > std::floor(now[at].value));
    }
}

void upStar::receive(const Value& reply)
{
    const auto command = reply["cmd"].integer();
    // Updates the page when the player's items or gold have changed. While a request is pending, such a change is only
    // the price of the requested upgrade and is ignored, because the page is updated after the reply.
    if ((command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_GOLD) && gNet.queuedRequests() == 0)
        updateUI();
    if (command != CLI_MERCENARY_UPSTAGE)
        return;
    if (!isSuccess(reply))
        return sceneFun.toast("进阶失败，请再试一次");
    // Set before the effects start; from here on, changes of items or gold no longer redraw the
    // page.
    playing_ = true;
    playStageEffect();
    screen().playRoleUpStageEffect([this] {
        const auto box = make<Upa_star_box>(sceneFun.getCurScene(), role(), screen().oldForce(), screen().newForce());
        sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

// Plays the effect of a new quality stage. A picture of two doors closes behind each material, and the materials fly
// together and dissolve in light. Then the doors open and show the materials of the next stage.
void upStar::playStageEffect()
{
    // The four delays count from the start of the effect. The materials arrive at 0.5668 + 0.667 =
    // 1.2338 seconds, just after the light begins at 1.1668.
    constexpr double gatherDelay = 0.3334, flightDelay = 0.5668, flightSeconds = 0.667, lightDelay = 1.1668;
    constexpr double endDelay = 2.2168;
    Node& middle = part("NodeEffect");
    for (int slot = 1; slot <= maxMaterials; ++slot) {
        Node &place = part(format("Prop_%d", slot)), &icon = childNode(place, "NeedIcon");
        if (!icon.visible())
            continue;
        moveDoors(place, false);
        SP::playOnce(place, "ui_0292", "1", icon.position(), 10);
        // The same icon shows a material of the next stage later, so it is put back after the
        // flight, once hide() has made the jump invisible.
        const Vec2 home = icon.position();
        icon.setZ(1); // in front of the picture of the doors
        // The icon is a child of its place, so the target in the middle is converted into the
        // place's coordinates.
        icon.run(sequence({delay(flightDelay),
            together({moveTo(flightSeconds, root().toNode(place, middle.position())).ease(sineIn),
                scaleTo(flightSeconds, 0.1), rotateBy(flightSeconds, -480)}),
            hide(), [&icon, home] {
                icon.setPosition(home);
                icon.setRotation(0);
                icon.setScale(1);
                icon.setZ(0);
            }}));
    }
    SP::playOnce(middle, "ui_0292", "2", {}, 10);
    // This sequence takes the differences of the delays, since its steps follow each other: waits
    // of 0.3334, 0.8334 and 1.05 seconds add up to 2.2168.
    middle.run(sequence({delay(gatherDelay), [&middle] { SP::playOnce(middle, "ui_0298", "1_1"); },
        delay(lightDelay - gatherDelay), [&middle] { SP::playOnce(middle, "ui_0271", "1", {}, 10); },
        delay(endDelay - lightDelay),
        [this, &middle] {
            // The order matters: updateUI returns at once while playing_ is set, and the loop
            // below relies on the icons that updateUI has shown. Places without a new material
            // keep their doors closed.
            playing_ = false;
            updateUI();
            SP::playOnce(middle, "ui_0298", "1_2");
            for (int slot = 1; slot <= maxMaterials; ++slot)
                if (Node& place = part(format("Prop_%d", slot));
                    place.visible() && childNode(place, "NeedIcon").visible())
                    moveDoors(place, true);
        }}));
}

void upStar::moveDoors(Node& place, bool open)
{
    constexpr double distance = 48, closing = 0.2, opening = 0.5;
    // At rest the doors are shut. To close, the left door jumps to -48 and slides back by 48; to
    // open, it slides out to -48.
    Node& doors = childNode(place, "doors");
    doors.setVisible(true);
    for (const auto& [name, offset] : {std::pair{"left", -distance}, {"right", distance}}) {
        Node& door = childNode(doors, name);
        if (!open)
            door.addOffset({offset, 0});
        door.run(moveBy(open ? opening : closing, {open ? offset : -offset, 0}).ease(sineIn));
    }
    // Once hidden, the doors return to their shut position. Otherwise the next closing would start
    // at 96 and stop at 48 instead of 0.
    if (open)
        doors.run(sequence({delay(opening), hide(), [&doors] {
                                for (const auto& door : doors.children())
                                    door->addOffset(door->basePosition() - door->position());
                            }}));
}

// --- the result ---

Upa_star_box::Upa_star_box(Node* scene, const GrowRole& role, double oldForce, double newForce)
    : baseUI("ui_rolegrow/l_evolve_tips_box", scene)
{
    const Value data = role.data;
    const std::int64_t quality = data["QualityLv"].integer(1), stage = data["Stage"].integer(1);
    const std::int64_t oldQuality = stage > 1 ? quality : quality - 1;
    // At stage 3 the previous stage was 2. At stage 1 it was the last stage of the quality below:
    // the count starts at 0 and goes up as long as a further stage exists.
    std::int64_t oldStage = stage - 1;
    if (stage == 1)
        while (gCon.qualityStageOfLevel(oldQuality, oldStage + 1) > 0)
            ++oldStage;
    const std::string name = (role.isMain() ? data["RoleName"] : role.row()["name"]).toText();
    const auto show = [&](int place, std::int64_t ofQuality, std::int64_t ofStage) {
        // A copy, because setting the old stage in data would change the hero's own record.
        const Value record = data.clone();
        record.set("QualityLv", ofQuality);
        record.set("Stage", ofStage);
        roleHeadIcon& head = binding<roleHeadIcon>(childNode(panel(), format("head%d", place)));
        head.showHero(record);
        head.clickEnable(false);
        Label& text = child<Label>(panel(), format("Text_name%d", place));
        // The number after the name is one less than the stage: stage 1 has none, stage 3 shows
        // +2.
        text.setText(name + (ofStage > 1 ? format("+%d", ofStage - 1) : ""));
        text.setColour(gCon.Role_qualityColor(ofQuality));
    };
    show(1, oldQuality, oldStage);
    show(2, quality, stage);
    Node& forces = childNode(panel(), "zhandouli");
    child<Label>(forces, "Text_fight_point1").setText(format("%d", static_cast<std::int64_t>(std::floor(oldForce))));
    child<Label>(forces, "Text_fight_point2").setText(format("%d", static_cast<std::int64_t>(std::floor(newForce))));
    const Value growth = getStageGrowItem(role.roleId(), data["Rarity"]);
    const Value bonus = growth["extraAttri_" + gCon.qualityStageToEquipSet(quality, stage)];
    Label& line = child<Label>(panel(), "shuxing_jiacheng");
    const Value text = cfg("extraattribute", bonus);
    line.setVisible(text.isRecord());
    line.setText(gCon.qualityStageOfName(quality, stage) + "解锁:" + bonusText(text));
    fillSkill(role);
}

void Upa_star_box::fillSkill(const GrowRole& role)
{
    const std::int64_t quality = role.data["QualityLv"].integer(1);
    const Value skill = role.data["Stage"].integer(1) == 1 ? skillOfQuality(role, static_cast<int>(quality)) : Value();
    Node& section = childNode(panel(), "Panel_get_new_skill");
    section.setVisible(skill.isRecord());
    // Without a skill, its section would leave a gap. With a section height of 100, the background
    // loses 140 in height, and it and go_on shift by 140.
    if (!skill.isRecord()) {
        Node& ground = childNode(panel(), "Image_bg");
        const double spare = section.height() + 40;
        ground.setSize(ground.width(), ground.height() - spare);
        childNode(panel(), "go_on").shift({0, spare});
        return ground.shift({0, spare});
    }
    binding<skillIcon>(childNode(section, "skill_icon")).initSkillInfo(skill["id"]);
    Label& name = child<Label>(section, "Text_skill_name");
    name.setText("学会新技能：" + skill["name"].toText());
    name.setColour(gCon.Role_qualityColor(quality));
    const RoleAttributeCalc calc = attributesWith(role);
    // The label is a template: the rich text takes over its font size, width and position. The
    // height is passed as 0 and set by adaptHeight.
    const Label& like = child<Label>(section, "Text_content");
    const Ref<richText> text = getSkillDescById(skill["id"], calc.value(101), calc.value(102), like.fontSize(),
        {like.box().width, 0}, colouredWords("skilldesccolor"));
    text->adaptHeight();
    text->setAnchor(0, 1);
    text->setPosition(like.position());
    section.add(text);
}

void Upa_star_box::onEnter()
{
    baseUI::onEnter();
    setVisible(true);
    GET_REWARD_SOUND();
    childNode(panel(), "light").setMotion(forever(rotateBy(12, 360)));
    // The eleven parts start 0.03 seconds apart, the last at 0.33. Opacity 0 keeps each one unseen
    // until its turn.
    double startDelay = 0;
    for (const char* name : {"title", "Image_bg", "head1", "Text_name1", "head_mid", "head2", "Text_name2", "zhandouli",
             "shuxing_jiacheng", "Panel_get_new_skill", "go_on"}) {
        Node& node = childNode(panel(), name);
        node.setOpacity(0);
        node.run(sequence({delay(startDelay += 0.03), together({fadeIn(0.08), pressScaleTo(0.22, 1.5, 1).ease(backOut)})}));
    }
    // Taps on the mask close the box from 0.45 seconds on, when the last part has faded in (0.41)
    // but is still settling to its size (until 0.55).
    after(startDelay + 0.12, [this] {
        closedBy(panel(), {"Panel_mask"});
        gFun.plotEvent->runUICallbackFun();
    });
}
