/*
 * Presents a hero as an animated figure, a still picture, a name or a card, mostly from the hero's
 * row in "rolelist". roleModel builds on addHeroFigure() and replaces the figure when the hero
 * changes. roleName and roleInfo measure their layout in onAttach(), before setInfo() alters it,
 * so that repeated calls start from the same values. dailyRoleInfo fills the common part of its
 * card through roleInfo::setInfo() and then adds its own labels.
 */
#include "scene/common/heroes/heroshow.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/role/rolebase.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

// --- the figure ---

Node& addHeroFigure(Node& place, const Value& roleId, const Value& data, Widget& touched)
{
    roleBase& figure = place.add(roleBase::create(roleId.id(), data));
    figure.notForBattle();
    // The handler belongs to `touched`, which may outlive the figure. It therefore holds the
    // figure weakly and checks it at each tap. The row is looked up once, here, and kept in the
    // handler.
    touched.onTap([row = cfg("rolelist", roleId), weakFigure = Weak<roleBase>(&figure)] {
        BUTTON_SOUND();
        if (weakFigure && weakFigure->spine)
            weakFigure->spine->reactToTap(row["clickAction"], row["daijiName"].view());
    });
    return figure;
}

void showHeroPicture(Sprite& picture, const Value& roleId)
{
    const Value row = cfg("rolelist", roleId);
    picture.setPicture("standing/" + row["res"][0].text() + ".png");
    picture.setHue(row["hue"][0].number());
}

void roleModel::onAttach() { hideDizuo(); }

void roleModel::hideDizuo()
{
    for (const char* stand : {"Image_Tribe", "Image_Alliance"})
        getChildByName(stand).setVisible(false);
}

void roleModel::setModelInfo(const Value& roleData)
{
    if (roleData["RoleType"].id() == roleId_)
        return;
    // The id is stored before the row is checked. An unknown id thus removes the old figure and
    // logs one error, and further calls with the same id return early.
    roleId_ = roleData["RoleType"].id();
    const Value row = cfg("rolelist", roleId_);
    if (model_)
        model_->remove();
    // Cleared here so that model() gives null if the new id has no row.
    model_ = nullptr;
    hideDizuo();
    if (!row.isRecord())
        return logError("%d error: can not find role config", roleId_);
    Widget& panel = getChildByName<Widget>("Panel");
    Node& model = addHeroFigure(panel, roleId_, roleData, panel);
    model.setZ(100);
    model.setPosition(getChildByName("ModelPos").position());
    model.setScale(0.8);
    model_ = &model;
    Label& race = getChildByName<Label>("RoleRace");
    race.setText(gCon.RoleSpeciesName(row["race"].integer()));
    race.setShadow({2, -2});
    // A camp that is neither of the two leaves both stands hidden.
    getChildByName("Image_Tribe").setVisible(row["camp"].integer() == gCon.RoleCamp_Tribe);
    getChildByName("Image_Alliance").setVisible(row["camp"].integer() == gCon.RoleCamp_Alliance);
}

// --- the name ---

void roleName::onAttach()
{
    // setInfo() moves the node and changes the font sizes, so the layout's own values are kept
    // here. Without them, each further call would shift the name again.
    originalPosition_ = node().position();
    const Node& row = getChildByName("ListView");
    const double size = child<Label>(row, "Text_Name").fontSize();
    plusRatio_ = child<Label>(row, "Text_Add").fontSize() / size;
    stageRatio_ = child<Label>(row, "Text_Stage").fontSize() / size;
}

void roleName::setInfo(std::string_view name, const Value& quality, const Value& stage, double fontSize)
{
    constexpr Size box{72, 24};
    Node& row = getChildByName("ListView");
    Label &text = child<Label>(row, "Text_Name"), &add = child<Label>(row, "Text_Add");
    Label& steps = child<Label>(row, "Text_Stage");
    const double size = fontSize > 0 ? fontSize : text.fontSize();
    // Stages count from 1: stage 1 shows the name alone, and stage 2 shows "+1".
    const bool advanced = stage.integer() > 1;
    text.setText(name);
    steps.setText(Value(stage.integer() - 1).toText());
    double width = 0;
    // Lays the labels out from left to right. `width` is the sum of the visible widths so far, and
    // so the left edge of the next label. The name must come first, because its height, which is
    // valid only after its font size is set, centres all three labels vertically.
    for (const auto& [label, ratio] : {std::pair{&text, 1.0}, {&add, plusRatio_}, {&steps, stageRatio_}}) {
        label->setVisible(label == &text || advanced);
        label->setFontSize(size * ratio);
        label->setColour(gCon.Role_qualityColor(quality.integer(1)));
        label->setAnchor(0, 0.5);
        label->setPosition(width, text.height() / 2);
        width += label->visible() ? label->width() : 0;
    }
    row.setSize(width, text.height());
    node().setSize(width, text.height());
    // A name 100 wide and 30 high moves by (72 - 100) / 2 = -14 and (24 - 30) / 2 = -3, so it
    // sticks out of the box equally on opposite sides.
    node().setPosition(originalPosition_.x + (box.width - width) / 2,
        originalPosition_.y + (box.height - text.height()) / 2);
}

// --- the card ---

void roleInfo::onAttach() { viewSize_ = child(getChildByName("ImageBg"), "ScrollView").size(); }

void roleInfo::setInfo(const Value& roleId)
{
    const Value row = cfg("rolelist", roleId);
    const Node& card = getChildByName("ImageBg");
    child<Label>(card, "TextName").setText(row["name"].view());
    child<Label>(card, "TextRarity").setText(gCon.RoleRarityName(row["rarity"].integer()));
    ScrollView& view = child<ScrollView>(card, "ScrollView");
    Label& story = child<Label>(view, "TextDesc");
    story.setText(row["role_desc"].view());
    // The inner area is at least as high as the view, so that a short story starts at the top. In
    // a view 300 high, a story of 120 gives an inner height of 300, and one of 500 gives 500 and
    // can be scrolled.
    view.setInnerSize({viewSize_.width, std::max(story.height(), viewSize_.height)});
    story.setY(view.inner().height());
    view.jumpToTop();
}

void dailyRoleInfo::setInfo(const Value& roleId, const Value& skillId)
{
    roleInfo::setInfo(roleId);
    const Value row = cfg("rolelist", roleId);
    const Node& card = getChildByName("ImageBg");
    Label& job = child<Label>(card, "TextRarity_0");
    job.setText(cfg("job", row["job"])["name"].view());
    job.setColour(gCon.ColorTabByJob(row["job"].integer()));
    child<Label>(card, "TextRarity_1").setText(gCon.RolePosTypeName(row["printType"].integer()));
    child<Label>(card, "TextRarity_2").setText("必杀技:" + cfg("skill", skillId)["name"].text());
}

// --- the background ---

void roleListBg::setCamp(const Value& camp)
{
    constexpr double fadeTime = 0.2;
    const bool horde = camp.integer() == gCon.RoleCamp_Tribe;
    const Node& ground = getChildByName("bg");
    // Each camp other than the horde counts as the alliance. Both pairs are set on every call, so
    // one background fades in while the other fades out.
    for (const auto& [mark, back, shown] : {std::tuple{"lm", "lm_bg", !horde}, {"bl", "bl_bg", horde}}) {
        child(ground, mark).setVisible(shown);
        // Ends a fade that is still running after a quick change of camp; otherwise two fades
        // would set the opacity at the same time.
        child(ground, back).stopActions();
        child(ground, back).run(fadeTo(fadeTime, shown ? 255 : 0));
    }
}
