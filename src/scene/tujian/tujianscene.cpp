/*
 * Keeps a sorted list of heroes and shows two neighbouring pages of it at a time. The constructor
 * collects the places for cards in slots_ once; after that they are only refilled. reLoadData()
 * rebuilds and sorts heroes_, then updateRolePanel() picks the heroes for the open pages from
 * pageNum_ and has fillSlot() write each card. Turning pages or receiving a recruited hero takes
 * only the second step, so the order stays put until the next full load.
 */
#include "scene/tujian/tujianscene.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "rules/commands.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_role_card.h"
#include "scene/tujian/tujian_role_showui.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include <algorithm>

const screens::Registered<tujianScene> registered("tujianScene");

std::vector<HeroBrief> loadRoleData()
{
    std::vector<HeroBrief> heroes;
    for (const Value& row : cfg("newsummonbook").items())
        heroes.push_back({row["id"].toText(), row["heroid"], isOwned(row["heroid"]), canSummon(row),
            cfg("rolelist", row["heroid"])["rarity"].integer()});
    // Descending order puts true before false and high rarity before low. The row id comes last,
    // so that equal heroes keep the same order on each load; it is compared as text, so "9" comes
    // before "10".
    std::ranges::sort(heroes, std::greater<>(),
        [](const HeroBrief& hero) { return std::tuple(hero.isHave, hero.isCanCall, hero.rarity, hero.row); });
    return heroes;
}

tujianScene::tujianScene() : baseScene("ui_tujian/S_TujianScene")
{
    constexpr double riseSeconds = 0.27;
    setName("tujianScene");
    showCampBg();
    getChildByName<Widget>("Button_back").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    getChildByName<Widget>("Button_cabinet").onTap([] {
        // Reaches changeTab() of the cabinet as the tab to open, so it must equal the number of
        // the creatures' tab there.
        enum { Creatures = 2 };
        BUTTON_SOUND();
        screens::push("tujianCabinet", Creatures);
    });
    for (const auto& [name, direction] : {std::pair{"arrow_l", -1}, {"arrow_r", 1}})
        child<Widget>(child(book(), name), "arrow").onTap([this, direction] { turnPages(direction); });
    // The left page is collected first, so slots 0 to 3 are on the left and 4 to 7 on the right.
    // updateRolePanel() relies on this order.
    for (const char* page : {"role_panel_l", "role_panel_r"})
        for (int at = 1; at <= perPage; ++at) {
            Node& place = child(child(child(book(), page), "Panel_main"), format("role_card_%d", at));
            Widget& main = child<Widget>(place, "Panel_main");
            slots_.push_back({&place, &binding<Tujian_role_card>(child(main, "role_card"))});
            slots_.back().card->setPanelTouchEnable(false);
            // Captures the index, not the address, because slots_ may move its elements while it
            // is still growing.
            main.onTap([this, slot = slots_.size() - 1] { handleTap(slot); });
        }
    // The book starts lower by its own height and rises by the same amount, so it ends where the
    // layout put it.
    book().addOffset({0, -book().height()});
    book().run(moveBy(riseSeconds, {0, book().height()}).ease(sineOut));
    keepUpToDate(*this, [this] { reLoadData(); });
}

void tujianScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "refreshUI")
        reLoadData();
}

void tujianScene::update(double dt)
{
    baseScene::update(dt);
    if (const Value packet = gNet.pdata; packet["cmd"].integer() == CLI_TUJIAN_CALL_ROLE && isSuccess(packet))
        updateRolePanel(); // updates the list of heroes, which is visible behind the popup with the new hero
}

void tujianScene::reLoadData()
{
    heroes_ = loadRoleData();
    updateRolePanel();
    bool hasNews = false;
    for (const Value& life : LifeList.value().items())
        hasNews |= life["IsNew"].integer() == 1 || canActivate(life);
    child(getChildByName("Button_cabinet"), "dot").setVisible(hasNews);
}

void tujianScene::updateRolePanel()
{
    for (std::size_t at = 0; at < slots_.size(); ++at) {
        // The two open pages are consecutive: on page 3, slot 5 shows hero 2 * 4 + 5 = 13. Places
        // past the end of the list are hidden.
        const std::size_t hero = static_cast<std::size_t>(pageNum_ - 1) * perPage + at;
        slots_[at].place->setVisible(hero < heroes_.size());
        if (hero < heroes_.size())
            fillSlot(slots_[at], heroes_[hero]);
    }
    updateArrows();
}

void tujianScene::fillSlot(Slot& slot, const HeroBrief& brief)
{
    const Value record = GET_CALL_ROLE_DATA(brief.roleId, true), hero = record["data"];
    // A hero in the current line-up is flagged as such and no longer counts as new.
    if (hero.has("uid") && isCurrPveEmbattle(hero["uid"])) {
        record.set("isGoBattble", 1);
        hero.set("IsNew", 0);
    }
    slot.card->initRoleItemUI(record);
    if (!hero.has("uid"))
        slot.card->setImageColor();
    // isCanCall dates from the last load, but the uid is read afresh, so a hero who was just
    // recruited loses the red point before the list is sorted again.
    slot.card->setRedPoint(brief.isCanCall && !hero.has("uid"));
}

// --- pages ---

void tujianScene::updateArrows()
{
    Node &back = child(book(), "arrow_l"), &forward = child(book(), "arrow_r");
    back.setVisible(pageNum_ > 1);
    // The right page is pageNum_ + 1. With 20 heroes there are 5 pages, so the arrow shows on page
    // 3, as 4 < 5, but not on page 5.
    forward.setVisible(pageNum_ + 1 < pageCount());
    const auto first = heroes_.begin() + (pageNum_ - 1) * perPage, end = heroes_.end();
    const auto canRecruit = [](const HeroBrief& hero) { return hero.isCanCall; };
    // The red points tell of recruitable heroes outside the open pages: before the left page, or
    // after the right one. The minimum keeps the iterator from running past the end on the last
    // pages.
    child(back, "red").setVisible(std::any_of(heroes_.begin(), first, canRecruit));
    child(forward, "red")
        .setVisible(std::any_of(first + std::min<std::ptrdiff_t>(2 * perPage, end - first), end, canRecruit));
}

void tujianScene::turnPages(int direction)
{
    // Swipes get here without an arrow, so the limits of updateArrows() are checked again. Steps
    // of two keep pageNum_ odd.
    if (direction < 0 ? pageNum_ == 1 : pageNum_ + 1 >= pageCount())
        return;
    UI_PAGECHANGE_SOUND();
    pageNum_ += 2 * direction;
    updateRolePanel();
    for (const Slot& slot : slots_) {
        slot.place->setOpacity(0);
        slot.place->run(fadeIn(0.2));
    }
}

void tujianScene::DirectionChange(int direction)
{
    enum { Across = 1 };
    // Ignores swipes while another scene is in front.
    if (direction == Across && sceneFun.getCurScene() == this)
        turnPages(directionX() ? -1 : 1);
}

void tujianScene::handleTap(std::size_t slot)
{
    // The end of a drag across a card must not count as a tap.
    if (dragged())
        return;
    BUTTON_SOUND();
    const Tujian_role_card& card = *slots_[slot].card;
    const Value hero = card.record()["data"];
    if (!hero.has("uid")) {
        screens::show("tujian_role_showUI",
            Value::record({{"card", card.record()}, {"calltype", 1}, {"from", screenCentreOf(card.node())}}));
        return;
    }
    markAsSeen(hero, HeroKind);
    // The card is not refilled here, so its flag is removed by hand.
    slots_[slot].card->setNewFlag(false);
    gotoRoleGrowByUidAndType(hero["uid"]);
}
