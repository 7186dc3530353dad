/*
 * Fills a panel with up to eight shops from the table shopSystem and takes the player to the one
 * that is tapped. open() picks the rows once, when the panel is constructed; entries, marks and
 * taps then work from that stored list. A tap ends in enter(), which opens the shop's screen and,
 * for most types, registers an event for it.
 */
#include "scene/maincity/shopui.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/cells.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/common/keepuptodate.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"

namespace {

// The values are compared with the column `type` of shopSystem, so the order here must match the
// table.
enum ShopType { ArenaTiers = 1, Forge, Dig, ArenaHonour, Temple, Goblin, BlackMarket };
constexpr std::size_t places = 8, shortList = 4;

// Returns whether the arena's tier shop still has goods that the role has not bought. It sells each item only once.
bool stageShopHasGoods()
{
    const Value bought = gROLEDATA["DataBuff"]["JieWeiShop"];
    // Without a record of purchases the shop counts as sold out, and open() leaves it out. An
    // empty record is different: nothing is bought yet, so the first row of stagemarket already
    // gives true.
    if (!bought.isRecord())
        return false;
    for (const auto& [goods, row] : cfg("stagemarket").fields())
        if (bought[goods].missing())
            return true;
    return false;
}

// Returns whether the shop's goods can be refreshed for free. Of the arena's two shops, only `junxuUI` can be
// refreshed.
bool canRefreshForFree(const Value& shop)
{
    switch (shop["type"].integer()) {
    case Dig: return hasFreeRefresh("WuQiShop");
    case Temple: return hasFreeRefresh("LMSDShop");
    case BlackMarket: return hasFreeRefresh("heiShi");
    case ArenaHonour: return hasFreeRefresh("JunXu");
    default: return false;
    }
}

} // namespace

std::vector<Value> shopUI::open()
{
    std::vector<Value> all;
    const Value shops = cfg("shopSystem");
    // Ids must run from 1 without a gap: if row 4 is absent, rows 5 and up are not read.
    for (int id = 1; shops[std::to_string(id)].isRecord(); ++id) {
        const Value shop = shops[std::to_string(id)];
        const std::int64_t type = shop["type"].integer();
        if (isCanClickSystemByType(static_cast<int>(shop["sysFunList"].integer()))
            && (type != ArenaTiers || stageShopHasGoods()))
            all.push_back(shop);
    }
    return all;
}

const screens::Registered<shopUI> registered("shopUI");

shopUI::shopUI(Node* scene) : baseUI("ui_main/shopList", scene), shops_(open())
{
    // With four shops or fewer, the panel changes its background and moves down.
    const bool few = shops_.size() <= shortList;
    childNode(bg(), "4bg").setVisible(!few);
    childNode(bg(), "8bg").setVisible(few);
    if (few)
        bg().addOffset({0, -134});
    closedBy(bg(), {"mask", "close"});
    for (std::size_t at = 0; at < places; ++at) {
        Widget& entry = child<Widget>(bg(), format("item_%d", at + 1));
        entry.setVisible(at < shops_.size());
        if (at >= shops_.size())
            continue;
        const Value shop = shops_[at];
        child<Sprite>(entry, "img").setPicture("shopIcon/" + shop["icon"].toText());
        child<Label>(entry, "Text").setText(shop["name"].toText());
        // The highlight follows the finger and goes out in every phase other than Began and Moved,
        // so a cancelled touch leaves no entry selected.
        entry.onTouch([this, shop](Widget& touched, TouchPhase phase) {
            childNode(touched, "select").setVisible(phase == TouchPhase::Began || phase == TouchPhase::Moved);
            if (phase == TouchPhase::Ended)
                enter(shop);
        });
    }
    keepUpToDate(*this, [this] { showMarks(); });
}

void shopUI::onEnter()
{
    baseUI::onEnter();
    showScaleEffect(&bg());
}

void shopUI::showMarks()
{
    // A ninth shop would have no entry in the layout, hence the limit.
    for (std::size_t at = 0; at < std::min(shops_.size(), places); ++at)
        childNode(childNode(bg(), format("item_%d", at + 1)), "red").setVisible(canRefreshForFree(shops_[at]));
}

void shopUI::enter(const Value& shop)
{
    BUTTON_SOUND();
    // Registers the event only if the screen was opened, so that no event is left for a scene the
    // player did not reach.
    const auto sendEventIf = [](bool opened, std::string_view event, std::string_view scene) {
        if (opened)
            gTime.registerEvent(event, scene);
    };
    switch (shop["type"].integer()) {
    // Both arena shops open the same screen with goArena(1). Only the event's name, comeForShop1
    // or comeForShop, tells them apart.
    case ArenaTiers: return sendEventIf(goArena(1), "comeForShop1", "pvpScene");
    case Forge: return sendEventIf(gotoShouShiZhiZao(), "comeForShop", "jewelScene");
    case Dig: return sendEventIf(screens::push("digScene", 1), "comeForShop", "digScene");
    case ArenaHonour: return sendEventIf(goArena(1), "comeForShop", "pvpScene");
    case Temple: return sendEventIf(gotodragonTower(), "comeForShop", "dragonTemple");
    case Goblin: return sendEventIf(gotGoblinMallByid(1), "comeForShop", "goblin_mall_scene");
    case BlackMarket: gotoMallByType(MALL_PAGE_TYPE::BLACK_MARKET); return;
    default: return;
    }
}
