#include "scene/uplevel/uplevelui.h"

#include "common/drawncards.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/systems.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace {

constexpr int icons = 4;

void flash(Node& place, std::string_view animation) { SP::playOnce(place, "ui_0336", animation, {}, 10); }

} // namespace

const screens::Registered<upLevelUI> registered("upLevelUI");

upLevelUI::upLevelUI(Node* scene, const Value& reached) : baseUI("ui_uplevel/l_uplevelui", scene)
{
    const std::int64_t level = reached.integer(gPLAYER.getRoleLevel());
    const Value row = cfg("roleLevel", level);
    getChildByName<AtlasLabel>("AtlasLabelLevel").setText(std::to_string(level));
    getChildByName<Sprite>("role").setPicture(format("story/hero-%s-cheer.png", gPLAYER.playerPictureName()));
    for (int place = 1; place <= icons; ++place)
        addIcon(place, row[format("showSysFun%d", place)], level);
    centreIcons();
    fillGains(row);
    getChildByName<Widget>("ButtonClose").onTap([this] { close(); });
}

void upLevelUI::addIcon(int place, const Value& id, std::int64_t level)
{
    Node& icon = childNode(getChildByName("PanelIconList"), format("SysFunIcon_%d", place));
    Node& base = childNode(icon, "PanelBase");
    const Value system = cfg("systemFunction", id);
    icon.setVisible(system.isRecord());
    if (id.id() == 0)
        return;
    if (system.missing())
        return logWarning("invalid sys id=%s", id.toText());
    const std::int64_t opens = system["unLockLevel"].integer();
    child<Sprite>(base, "Icon").setPicture("ui/mainUI/" + system["icon"].toText());
    child<Label>(base, "TextName").setText(system["name"].toText());
    child<Label>(base, "TextOpenLevel").setText(system["openDesc"].toText());
    childNode(base, "TextOpenLevel").setVisible(opens >= level);
    childNode(base, "TextHaveIcon").setVisible(opens < level);
    childNode(base, "Icon").setGrey(opens >= level);
    icons_.push_back({&icon, place - 1, opens == level});
}

// Centres the icons of the features that the new level unlocks. If there are none, the gains of the level are shown in
// their place.
void upLevelUI::centreIcons()
{
    Node &list = getChildByName("PanelIconList"), &strip = getChildByName("PanelBottomBase");
    list.setVisible(!icons_.empty());
    if (icons_.empty())
        return strip.setPosition(strip.x(), list.y() + (list.height() - strip.height()) / 2);
    for (std::size_t at = 0; at < icons_.size(); ++at)
        icons_[at].node->setX(childNode(list, format("SysFunIcon_%d", at + 1)).x());
    const double left = icons_.front().node->x(), right = icons_.back().node->x() + icons_.back().node->width();
    for (const Icon& icon : icons_)
        icon.node->shift({(list.width() - left - right) / 2, 0});
}

// Shows what the player gains with the new level: dungeon runs, digs at the archaeological site, and stamina. Each has
// two numbers, the amount before and the amount after the new level. Digs are left out if the player has none, and
// stamina if the level gives none.
void upLevelUI::fillGains(const Value& row)
{
    const Value buff = gROLEDATA["DataBuff"];
    struct Gain {
        const char *node, *before, *arrow, *after, *column;
        double now;
        bool shown;
    };
    const double digs = buff["KaoGu"]["Count"].number();
    Node& strip = childNode(getChildByName("PanelBottomBase"), "DiXiaCheng");
    std::vector<Node*> shown;
    for (const Gain& gain : {Gain{"dixiacheng_node", "num1", "arrow1", "num2", "gainFubenCount",
                                 buff["ShuaBen"]["ShuaXinCount"].number(), true},
             {"kaogu_node", "num3", "arrow2", "num4", "gainKaoguCount", digs,
                 digs != 0 && isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::KAOGU)},
             {"tili_node", "num5", "arrow3", "num6", "gainTiLi", gPLAYER.getPowerPoint(),
                 row["gainTiLi"].number() != 0}}) {
        Node& node = childNode(strip, gain.node);
        node.setVisible(gain.shown);
        const double gained = row[gain.column].number();
        child<Label>(node, gain.before).setText(Value(gain.now - gained).toText());
        child<Label>(node, gain.after).setText(Value(gain.now).toText());
        // Shows only the current amount if the level adds nothing, or if the player has already used the added amount.
        // The latter happens if the level was reached in a stage and the player has continued to play there.
        if (gained == 0 || gain.now < gained) {
            for (const char* name : {gain.before, gain.arrow})
                childNode(node, name).setVisible(false);
            childNode(node, gain.after).setX(node.width() / 2);
        }
        if (gain.shown)
            shown.push_back(&node);
    }
    const double step = strip.width() / static_cast<double>(shown.size());
    for (std::size_t at = 0; at < shown.size(); ++at)
        shown[at]->setX(step * (static_cast<double>(at) + 0.5) - shown[at]->width() / 2);
}

// --- opening ---

void upLevelUI::onEnter()
{
    constexpr double number = 0.84, list = 1.4, strip = 2, lights = 2.6, secondsBetween = 0.3;
    baseUI::onEnter();
    setVisible(true);
    getChildByName("rays").setMotion(forever(rotateBy(30, 360)));
    const auto appear = [this](std::string_view name, double delaySeconds, double fadeSeconds, const Action& growth) {
        Node& part = getChildByName(name);
        part.setOpacity(0);
        part.run(sequence({delay(delaySeconds), together({fadeIn(fadeSeconds), growth})}));
    };
    // Makes a node grow from `from` to `maxScale` times its normal size, and then shrink to its normal size.
    const auto landAction = [](double from, double maxScale, double up, double down) {
        return sequence({pressScaleTo(up, from, maxScale).ease(exponentialOut),
            pressScaleTo(down, maxScale, 1).ease(elasticOut)});
    };
    appear("role", 0, 0.12, pressScaleTo(0.35, 0.7, 1).ease(backOut));
    flash(getChildByName("NodeEffect2"), "1_2");
    appear("SpriteTopBg", number, 0.05, pressScaleTo(0.3, 0.7, 1).ease(backOut));
    appear("AtlasLabelLevel", number, 0.5, landAction(0.2, 2.5, 0.5, 0.54));
    appear("PanelIconList", list, 0.4, landAction(0.5, 1.2, 0.4, 0.4));
    appear("PanelBottomBase", strip, 0.34, delay(0));
    appear("ButtonClose", lights, 0.12, pressScaleTo(0.25, 0.8, 1).ease(backOut));
    after(number, [this] {
        SP& shine = getChildByName("NodeEffect1").add(SP::create("ui_0336"));
        shine.setAnimation(0, "1_1");
        shine.addAnimation(0, "1_6", true);
        flash(getChildByName("NodeEffect2"), "1_5");
    });
    for (const Icon& icon : icons_)
        if (icon.opensNow)
            after(lights + secondsBetween * icon.place, [this, icon] { showAsOpen(icon); });
    after(lights, [this] {
        gFun.plotEvent->runUICallbackFun();
        canClose_ = true;
    });
}

void upLevelUI::showAsOpen(const Icon& icon)
{
    Node& base = childNode(*icon.node, "PanelBase");
    childNode(base, "Icon").setGrey(false);
    childNode(base, "TextOpenLevel").setVisible(false);
    childNode(base, "TextHaveIcon").setVisible(true);
    childNode(base, "Icon").run(pressScaleTo(0.35, 1.4, 1).ease(backOut));
    flash(childNode(base, "NodeEffect"), "1_3");
    UI_OPEN_SYS_ICON();
}

void upLevelUI::close()
{
    if (!canClose_)
        return;
    BUTTON_SOUND();
    sceneFun.isShilianUpLevel = false;
    gTime.registerEvent("updateAllButton", "mainScene");
    const Ref<Node> self(this);
    remove();
    if (hasUnopenedNewbiePack())
        screens::show("tuijiangoumaiUI"); // tutorials start only when this box has closed
    else
        gFun.taskPanel->guideTaskPlot();
}
