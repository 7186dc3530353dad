/*
 * Shows one item in a box whose button depends on the kind of box, on whether the player owns the
 * item and on whether the second panel is open. open() finds or makes the box and setInfo() fills
 * it; from then on updateButtonStuts() recomputes the button after each change. Crafting goes
 * through the second panel: update() passes the server's reply to the craft panel, whose callback
 * leads to handleCrafted(). For a SetPiece this calls the `equip` callback, and the successful
 * reply to that request closes the box.
 */
#include "scene/rolegrow/equipinfo.h"

#include "common/gfun.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/common/items/composition.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/propgetway.h"
#include "scene/common/keepuptodate.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

namespace rolegrow {

namespace {

constexpr std::string_view boxName = "growEquipInfo";
constexpr double openSeconds = 0.1;

} // namespace

equipInfoUI& equipInfoUI::open(Options options)
{
    Node* scene = gFun.scene->getCurScene();
    // The box is found by the name that the constructor gives it, so one box is reused per scene.
    auto* box = dynamic_cast<equipInfoUI*>(scene->find(boxName));
    if (!box)
        box = &scene->add(make<equipInfoUI>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    box->setInfo(std::move(options));
    box->showScaleEffect(&box->PanelBase());
    return *box;
}

void equipInfoUI::openFrom(NeedIcon& icon, std::function<void()> closed)
{
    // The id is read at the tap, so the box shows what the icon holds by then. The weak pointer
    // keeps `closed` from running when the icon's page has gone before the box.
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
    craft_ = &binding<Composition>(childNode(secondPanel(), "node_com"));
    craft_->setCallFunc([this](const Value& id) { handleCrafted(id); });
    sources_ = &binding<propGetWay>(childNode(secondPanel(), "PropGetWay"));
    sources_->addBackCallBack([this] {
        BUTTON_SOUND();
        showGetWay(false);
    });
    // Must be stored before showGetWay() first moves the panel, as it is the end point of the
    // slide.
    getWayPos_ = secondPanel().position();
    const auto onTap = [](Node& parent, const char* button, std::function<void()> tapped) {
        onTapWithSound(child<Widget>(parent, button), std::move(tapped));
    };
    onTap(PanelBaseInfo(), "ButtonEquip", [this] { touchEventAssembly(); });
    for (const char* name : {"ButtonComposition", "ButtonGotPath"})
        onTap(PanelBaseInfo(), name, [this] { showGetWay(true); });
    closedBy(PanelBase(), {"close"});
    getChildByName<Widget>("PanelMask").onTap([this] {
        if (craft_->playing()) // a stray tap must not hide what is being crafted
            return;
        BUTTON_SOUND();
        close();
    });
    keepUpToDate(*this, [this] { showAmounts(); });
}

bool equipInfoUI::hasRecipe() const
{
    // Enchanted gear counts as having no recipe whatever the table says, so it gets the button for
    // its sources.
    return options_.kind != Enchanted && cfg("object", options_.id)["composition"].id() != 0;
}

void equipInfoUI::setInfo(Options options)
{
    // The options are stored first because the calls below read them. The second panel is reset
    // too, since a reused box may still have it open from the previous item.
    options_ = std::move(options);
    onClosed(options_.closed);
    isGetWayShow_ = false;
    secondPanel().setVisible(false);
    ::equipInfoUI::setInfo(options_.id);
    updateButtonStuts();
    if (options_.showsSources)
        showGetWay(true);
}

void equipInfoUI::updateButtonStuts()
{
    // The first match wins. A SetPiece that is not owned offers crafting or its sources while the
    // second panel is closed, and the disabled equip sign while it is open. An Item with the panel
    // open gets the empty name, which matches no button, so all five are hidden.
    const bool owned = getHavePropNum(options_.id) > 0;
    const char* shown = options_.kind == Worn ? "ButtonSure"
        : options_.kind == SetPiece && (owned || isGetWayShow_) ? (owned ? "ButtonEquip" : "SpriteDisableEquip")
        : isGetWayShow_ ? (options_.kind == Material ? "ButtonSure" : "")
        : hasRecipe() ? "ButtonComposition" : "ButtonGotPath";
    for (const char* button : {"ButtonSure", "ButtonEquip", "ButtonComposition", "ButtonGotPath", "SpriteDisableEquip"})
        childNode(PanelBaseInfo(), button).setVisible(button == std::string_view(shown));
    // The close button sits at this offset from the centre of the second panel's place if that is
    // open, else from the middle of the box.
    constexpr Vec2 corner{204, 244};
    childNode(PanelBase(), "close").setPosition((isGetWayShow_ ? getWayPos_ : middle()) + corner);
}

void equipInfoUI::showGetWay(bool shown)
{
    // updateButtonStuts() reads this flag, so it has to be set first.
    isGetWayShow_ = shown;
    updateButtonStuts();
    secondPanel().setVisible(shown);
    if (!shown)
        return hideGetWayUI();
    craft_->node().setVisible(hasRecipe());
    sources_->node().setVisible(!hasRecipe());
    hasRecipe() ? craft_->resetList(options_.id) : sources_->showEffect(options_.id);
    showGetWayUI();
    // The panel starts in the middle of the box and slides out to its own place in 0.1 seconds.
    secondPanel().setPosition(middle());
    secondPanel().run(moveTo(openSeconds, getWayPos_));
}

void equipInfoUI::touchEventAssembly()
{
    if (options_.equip)
        options_.equip();
}

// Called when the player has crafted an item. If this box shows equipment for the role's next star, the role puts the
// crafted piece on immediately.
void equipInfoUI::handleCrafted(const Value& id)
{
    // The craft panel can report another item than the one in the box; that one must not be put
    // on.
    if (id.id() != options_.id.id())
        return;
    info().showInfoFunc(id);
    updateButtonStuts();
    if (options_.kind == SetPiece)
        touchEventAssembly();
}

void equipInfoUI::update(double)
{
    const Value reply = gNet.pdata;
    // A craft reply matters only while the second panel is open; otherwise it is ignored here.
    if (reply["cmd"].integer() == CLI_COMPOSITION_ITEM && isGetWayShow_)
        isSuccess(reply) ? craft_->compositonListener(reply["id"]) : gFun.scene->toast("合成失败，请再试一次");
    if (reply["cmd"].integer() == CLI_MERCENARY_ADD_EQUIPSET && isSuccess(reply) && options_.kind == SetPiece)
        close();
}

void equipInfoUI::showAmounts()
{
    // The constructor registers this method before setInfo() has supplied an item, so there may be
    // nothing to show yet.
    if (options_.id.isNull())
        return;
    info().showInfoFunc(options_.id);
    updateButtonStuts();
    if (isGetWayShow_)
        craft_->updateCurrPanel();
}

void equipInfoUI::close()
{
    craft_->finish(); // puts the piece on even if the player closes the box during the crafting animation
    baseUI::close();
}

} // namespace rolegrow
