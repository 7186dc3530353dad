#include "scene/uplevel/uplevelui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/commontools.h"
#include "tools/soundtools.h"

namespace {

constexpr int icons = 4;

void flash(Node& place, std::string_view animation) { SP::once(place, "ui_0336", animation, {}, 10); }

} // namespace

upLevelUI::upLevelUI(Node* scene, const Value& reached) : baseUI("ui_uplevel/l_uplevelui", scene)
{
    const std::int64_t level = reached.integer(gPLAYER.getRoleLevel());
    const Value row = cfg("roleLevel", level);
    getChildByName<AtlasLabel>("AtlasLabelLevel").setText(std::to_string(level));
    getChildByName<Sprite>("role").setPicture(format("story/hero-%d-cheer.png", gPLAYER.getRoleID()));
    for (int place = 1; place <= icons; ++place)
        addIcon(place, row[format("showSysFun%d", place)], level);
    fillGains(row);
    getChildByName<Widget>("ButtonClose").onTap([this] { close(); });
}

void upLevelUI::addIcon(int place, const Value& id, std::int64_t level)
{
    Node &icon = childNode(getChildByName("PanelIconList"), format("SysFunIcon_%d", place)), &base = childNode(icon, "PanelBase");
    icon.setVisible(id.id() != 0);
    if (id.id() == 0)
        return;
    const Value system = cfg("systemFunction", id);
    if (system.missing())
        return logWarning("invalid sys id=%s", id.shown());
    const std::int64_t opens = system["unLockLevel"].integer();
    child<Sprite>(base, "Icon").setPicture("ui/mainUI/" + system["icon"].shown());
    child<Label>(base, "TextName").setText(system["name"].shown());
    child<Label>(base, "TextOpenLevel").setText(system["openDesc"].shown());
    childNode(base, "TextOpenLevel").setVisible(opens >= level);
    childNode(base, "TextHaveIcon").setVisible(opens < level);
    childNode(base, "Icon").setGrey(opens >= level);
    icons_.push_back({&icon, opens == level});
}

// Each as it was and as it is; what this level gives nothing of is left out.
void upLevelUI::fillGains(const Value& row)
{
    const Value buff = gROLEDATA["DataBuff"];
    struct Gain {
        const char *node, *before, *after, *column;
        double now;
        bool shown;
    };
    const double digs = buff["KaoGu"]["Count"].number();
    Node& strip = childNode(getChildByName("PanelBottomBase"), "DiXiaCheng");
    std::vector<Node*> shown;
    for (const Gain& gain : {Gain{"dixiacheng_node", "num1", "num2", "gainFubenCount", buff["ShuaBen"]["ShuaXinCount"].number(), true},
             {"kaogu_node", "num3", "num4", "gainKaoguCount", digs, digs != 0 && isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::KAOGU)},
             {"tili_node", "num5", "num6", "gainTiLi", gPLAYER.getPowerPoint(), row["gainTiLi"].number() != 0}}) {
        Node& node = childNode(strip, gain.node);
        node.setVisible(gain.shown);
        child<Label>(node, gain.before).setText(Value(gain.now - row[gain.column].number()).shown());
        child<Label>(node, gain.after).setText(Value(gain.now).shown());
        if (gain.shown)
            shown.push_back(&node);
    }
    const double step = strip.width() / static_cast<double>(shown.size());
    for (std::size_t at = 0; at < shown.size(); ++at)
        shown[at]->setX(step * (static_cast<double>(at) + 0.5) - shown[at]->width() / 2);
}

// --- how it appears ---

void upLevelUI::onEnter()
{
    constexpr double crest = 0.35, number = 0.55, list = 0.95, strip = 1.35, lights = 1.7, apart = 0.3;
    baseUI::onEnter();
    setVisible(true);
    LEVEL_UP_SOUND();
    getChildByName("rays").setMotion(forever(rotateBy(30, 360)));
    const auto appear = [this](std::string_view name, double late, double from, double seconds) {
        Node& one = getChildByName(name);
        one.setOpacity(0);
        one.run(sequence({delay(late), together({fadeIn(0.12), squeezeTo(seconds, from, 1).ease(backOut)})}));
    };
    appear("role", 0, 0.7, 0.35);
    appear("SpriteTopBg", crest, 0.5, 0.3);
    appear("AtlasLabelLevel", number, 3, 0.4);
    appear("PanelIconList", list, 0.7, 0.3);
    appear("PanelBottomBase", strip, 0.9, 0.25);
    appear("ButtonClose", lights, 0.8, 0.25);
    after(number, [this] { flash(getChildByName("NodeEffect2"), "1_1"); });
    double late = lights;
    for (const Icon& icon : icons_)
        if (icon.opensNow) {
            after(late, [this, icon] { light(icon); });
            late += apart;
        }
    after(lights, [this] {
        gFun.plotEvent->runUICallbackFun();
        done_ = true;
    });
}

void upLevelUI::light(const Icon& icon)
{
    Node& base = childNode(*icon.node, "PanelBase");
    childNode(base, "Icon").setGrey(false);
    childNode(base, "TextOpenLevel").setVisible(false);
    childNode(base, "TextHaveIcon").setVisible(true);
    childNode(base, "Icon").run(squeezeTo(0.35, 1.4, 1).ease(backOut));
    flash(childNode(base, "NodeEffect"), "1_3");
    UI_OPEN_SYS_ICON();
}

void upLevelUI::close()
{
    if (!done_)
        return;
    BUTTON_SOUND();
    if (sceneFun.isNewbieEnd() && screens::has("tuijiangoumaiUI"))
        screens::show("tuijiangoumaiUI", 6);
    sceneFun.isShilianUpLevel = false;
    gTime.registerEvent("updateAllButton", "mainScene");
    const Ref<Node> kept(this);
    remove();
    gFun.taskPanel->guideTaskPlot();
}
