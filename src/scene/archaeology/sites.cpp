/*
 * Shows the map of digging sites, and a preview box from which an open site is entered. The
 * scene's constructor sets what stays the same, such as names and tap handlers, while showSites()
 * sets what depends on progress: locks, the pin and the red mark. A tap on a site goes through
 * preview() to SitePreview, which closes itself and pushes the dig scene.
 */
#include "common/screens.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "scene/archaeology/archaeology.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"
#include "scene/base/press.h"
#include "scene/base/promptbox.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "base/random.h"

// The map with all sites where the player can dig.

namespace {

// An upper limit, not the real number. The loops stop at the first missing site, so sites must be
// numbered from 1 without gaps.
constexpr int maxSites = 20;

// Box that shows what can be found at a site, with a button that opens the site.
class SitePreview : public baseUI {
public:
    SitePreview(Node* map, const Value& site) : baseUI("ui_archeaology/l_site_preview", map)
    {
        constexpr int places = 8;
        Node& box = getChildByName("dlg");
        child<Sprite>(box, "pit").setPicture(format("images/ui/archeaology/pit-%d.png", site["id"].integer()));
        child<Label>(child(box, "ribbon"), "name").setText(site["name"].text());
        const Value hints = site["hints"];
        std::string hint;
        // An empty list would ask for a random number from 0 to -1, so it is skipped and the label
        // is cleared. Three hints give an index from 0 to 2.
        if (const auto count = static_cast<std::int64_t>(hints.size()); count > 0)
            hint = hints[base::visualRandom().integer(0, count - 1)].text();
        child<Label>(box, "hint").setText(hint);
        bool more = true;
        for (int at = 1; at <= places; ++at) {
            Node& place = child(box, format("prop%d", at));
            const Value id = site[format("prop%d", at)];
            // Once an id is 0, all later places are hidden too. With prop1 and prop2 filled, prop3
            // at 0 and prop4 filled, just two items appear, so the table must fill these columns
            // from the left.
            more = more && id.id() != 0;
            place.setVisible(more);
            if (!more)
                continue;
            propIcon& icon = binding<propIcon>(place);
            icon.setPropInfo(id, {}); // shows no number, because each dig brings a different amount
            icon.onTap([](const Value& tapped) { Prop_tips_UI::open(tapped); });
        }
        Widget& go = child<Widget>(box, "ok");
        const bool open = archaeology::isOpen(site);
        // The grey button still takes taps, because its handler tells the player which chapter
        // must be completed first.
        go.setGrey(!open);
        // Takes copies of what it needs from the site, whose reference is valid only during the
        // constructor. Whether the site is open is also fixed here, for as long as the box is
        // shown.
        go.onTap([this, open, id = site["id"], mapId = site["passMapID"]] {
            BUTTON_SOUND();
            if (!open)
                return sceneFun.toast(format("通关%s后可以来挖", cfg("chapterMap", mapId)["name"].text()));
            close();
            sceneFun.pushScene(screens::scene("digScene", id), 1);
        });
        closedBy(*rootLayout(), {"mask", "close"});
    }
};

} // namespace

class archeaScene : public baseScene {
public:
    archeaScene();
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    Node& map() const { return getChildByName("map"); }
    void showSites(); // shows which sites are open
    void setTapHandler(std::string_view name, std::function<void()> handler);
    void preview(const Value& site);
    // Points to a part of this scene's own layout. It is set in the constructor before anything
    // reads it.
    goldAndToken* money_ = nullptr;
};
const screens::Registered<archeaScene> registered("archeaScene");

archeaScene::archeaScene() : baseScene("ui_archeaology/s_archea_scene")
{
    setName("archeaScene");
    money_ = &binding<goldAndToken>(getChildByName("money"));
    money_->showKaogu();
    for (int number = 1; number <= maxSites; ++number) {
        Node* place = map().find(format("site_%d", number));
        const Value site = cfg("archaeology", number);
        // A site needs both a node on the map and a row in the table, and the first number that
        // lacks either ends the loop.
        if (!place || !site.isRecord())
            break;
        child<Label>(*place, "name").setText(site["name"].text());
        // The site is captured by value, because the loop variable is gone by the time of the tap.
        dynamic_cast<Widget*>(place)->onTap([this, site] {
            BUTTON_SOUND();
            preview(site);
        });
    }
    child<Sprite>(map(), "here").setPicture(format("images/stage/pin-%s.png", gPLAYER.playerPictureName()));
    slideIn(map(), {0, -120});
    slideIn(getChildByName("money"), {0, 60});
    setTapHandler("back", [] { sceneFun.popScene(); });
    setTapHandler("rules", [this] {
        const auto box = promptBoxS1("每挖一次用一把铲子，铲子会慢慢回来。越远的地方，埋的东西越老。");
        // Uses a plain pointer, because the prompt stores this callback and would keep itself
        // alive through a Ref.
        box->setSureCallback([box = box.get()] { box->remove(); });
        add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
    });
    setTapHandler("shop", [] { screens::show("digShop"); });
    setTapHandler("events", [] {
        // This is also true for an empty list, so the message appears both when there are no
        // encounters and when all of them have expired.
        if (std::ranges::all_of(archaeology::encounters(),
                [](const archaeology::Encounter& encounter) { return archaeology::hasExpired(encounter.record); }))
            return sceneFun.toast("还没有遇到谁，去挖几铲吧");
        gTime.registerEvent("battleEvent", "digScene");
        screens::push("digScene", archaeology::highestOpenSite());
    });
    // The constructor leaves locks, pin and red mark to showSites(), which is reached only through
    // this call.
    keepUpToDate(*this, [this] { showSites(); });
}

void archeaScene::setTapHandler(std::string_view name, std::function<void()> handler)
{
    onTapWithSound(getChildByName<Widget>(name), std::move(handler));
}

// Can run any number of times: it sets both the open and the locked look, so nothing from an
// earlier run remains. It needs no table row to go on, just the node on the map.
void archeaScene::showSites()
{
    const int highest = archaeology::highestOpenSite();
    for (int number = 1; number <= maxSites; ++number) {
        Node* place = map().find(format("site_%d", number));
        if (!place)
            break;
        const bool open = archaeology::isOpen(cfg("archaeology", number));
        child(*place, "icon").setGrey(!open);
        child(*place, "lock").setVisible(!open);
        if (number == highest) {
            // The pin marks the newest open site, and must not cover the name of the site above.
            constexpr double pinOffset = 20;
            // For a site at height 300 the pin stands at 320. If the highest open site has no node
            // on the map, the pin stays where it was.
            child(map(), "here").setPosition({place->x(), place->y() + pinOffset});
        }
    }
    child(getChildByName("events"), "red").setVisible(archaeology::hasFreeChest());
}

// Updates the amounts at the top when something was bought in the shop, which opens in front of this screen.
void archeaScene::update(double dt)
{
    baseScene::update(dt);
    // The amounts are read again on each update, so the shop does not have to report a purchase to
    // this scene.
    if (gNet.pdata.isRecord())
        money_->updateInfo();
}

void archeaScene::preview(const Value& site)
{
    SitePreview& box = add(make<SitePreview>(this, site), LOCAL_ZORDER_SCENE_UI_TOP);
    box.showScaleEffect(&box.getChildByName("dlg"));
}

// Lets another part of the game open the shop on this screen by sending an event. Other events are
// ignored here and are not passed on to the base class.
void archeaScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "comeForShop")
        screens::show("digShop");
}
