#include "scene/rolegrow/equipinfo.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/common/items/composition.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/propgetway.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

namespace rolegrow {

namespace {

constexpr std::string_view boxName = "growEquipInfo";
constexpr double opening = 0.1;

} // namespace

equipInfoUI& equipInfoUI::open(Asked asked)
{
    Node* scene = gFun.scene->getCurScene();
    auto* box = dynamic_cast<equipInfoUI*>(scene->find(boxName));
    if (!box)
        box = &scene->add(make<equipInfoUI>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    box->setInfo(std::move(asked));
    box->showScaleEffect(&box->PanelBase());
    return *box;
}

void equipInfoUI::openFrom(NeedIcon& icon, std::function<void()> closed)
{
    icon.prop().onTap([&icon, closed = std::move(closed), alive = Weak<Node>(&icon.node())](const Value&) {
        open({.id = icon.PropId(), .closed = [closed, alive] {
                  if (alive)
                      closed();
              }});
    });
}

equipInfoUI::equipInfoUI(Node* scene) : ::equipInfoUI(scene, "ui_rolegrow/l_equipinfo")
{
    setName(boxName);
    setUpdating(true);
    craft_ = &binding<Composition>(childNode(second(), "node_com"));
    craft_->setCallFunc([this](const Value& id) { made(id); });
    ways_ = &binding<propGetWay>(childNode(second(), "PropGetWay"));
    ways_->addBackCallBack([this] {
        BUTTON_SOUND();
        showGetWay(false);
    });
    getWayPos_ = second().position();
    const auto onTap = [](Node& parent, const char* button, std::function<void()> tapped) {
        tappable(child<Widget>(parent, button), std::move(tapped));
    };
    onTap(PanelBaseInfo(), "ButtonEquip", [this] { touchEventAssembly(); });
    for (const char* opens : {"ButtonComposition", "ButtonGotPath"})
        onTap(PanelBaseInfo(), opens, [this] { showGetWay(true); });
    closedBy(PanelBase(), {"close"});
}

bool equipInfoUI::hasRecipe() const { return asked_.kind != Enchanted && cfg("object", asked_.id)["composition"].id() != 0; }

void equipInfoUI::setInfo(Asked asked)
{
    asked_ = std::move(asked);
    onClosed(asked_.closed);
    isGetWayShow_ = false;
    second().setVisible(false);
    ::equipInfoUI::setInfo(asked_.id);
    updateButtonStuts();
    if (asked_.tellsWays)
        showGetWay(true);
}

void equipInfoUI::updateButtonStuts()
{
    const bool held = getHavePropNum(asked_.id) > 0;
    const char* shown = asked_.kind == Worn ? "ButtonSure"
        : asked_.kind == SetPiece && (held || isGetWayShow_) ? (held ? "ButtonEquip" : "SpriteDisableEquip")
        : isGetWayShow_ ? (asked_.kind == Material ? "ButtonSure" : "")
        : hasRecipe() ? "ButtonComposition" : "ButtonGotPath";
    for (const char* button : {"ButtonSure", "ButtonEquip", "ButtonComposition", "ButtonGotPath", "SpriteDisableEquip"})
        childNode(PanelBaseInfo(), button).setVisible(button == std::string_view(shown));
    constexpr Vec2 corner{204, 244};
    childNode(PanelBase(), "close").setPosition((isGetWayShow_ ? getWayPos_ : middle()) + corner);
}

void equipInfoUI::showGetWay(bool shown)
{
    isGetWayShow_ = shown;
    updateButtonStuts();
    second().setVisible(shown);
    if (!shown)
        return hideGetWayUI();
    craft_->node().setVisible(hasRecipe());
    ways_->node().setVisible(!hasRecipe());
    hasRecipe() ? craft_->resetList(asked_.id) : ways_->showEffect(asked_.id);
    showGetWayUI();
    second().setPosition(middle());
    second().run(moveTo(opening, getWayPos_));
}

void equipInfoUI::touchEventAssembly()
{
    const auto needed = cfg("object", asked_.id)["Equipment_level"].integer();
    if (SelectRoleInfo["roledata"]["Lev"].integer() < needed)
        return gFun.scene->toast(format("需求角色等级:%d", needed));
    if (asked_.equip)
        asked_.equip();
}

// Called when an item has been crafted. A piece for a role's star is put on at once.
void equipInfoUI::made(const Value& id)
{
    if (id.id() != asked_.id.id())
        return;
    ::equipInfoUI::setInfo(id);
    showGetWay(false);
    if (asked_.kind == SetPiece)
        touchEventAssembly();
}

void equipInfoUI::update(double)
{
    const Value reply = gNet.pdata;
    if (reply["cmd"].integer() == CLI_COMPOSITION_ITEM && isGetWayShow_)
        isSuccess(reply) ? craft_->compositonListener(reply["id"]) : gFun.scene->toast("合成失败，请再试一次");
    if (reply["cmd"].integer() == CLI_MERCENARY_ADD_EQUIPSET && isSuccess(reply) && asked_.kind == SetPiece)
        close();
}

// Updates the counts, because this is also called when the player comes back from a place where the item is found.
void equipInfoUI::onEnter()
{
    baseUI::onEnter();
    if (asked_.id.isNull())
        return;
    ::equipInfoUI::setInfo(asked_.id);
    updateButtonStuts();
    if (!isGetWayShow_)
        return;
    showGetWayUI();
    craft_->updateCurrPanel();
}

void equipInfoUI::close()
{
    if (!craft_->playing()) // not while an item is being crafted
        baseUI::close();
}

} // namespace rolegrow
