/*
 * Lists the maps of one dungeon type on pages of three-column rows and lets the player enter a map
 * or claim its star chest. The constructor picks and sorts the chapters, `buildPage` binds a
 * `chapterItem` to each slot, and `setInfo` gives that item its table row. Later refreshes go
 * through `chapterMainUI::updateUI`, which passes them on to the items that still exist. A tap
 * runs through `handleTouch` to the chest or to `open`, which swaps the list for another screen of
 * the scene.
 */
#include "scene/pvedungeon/chapterlist.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/dungeon.h"
#include "scene/common/keepuptodate.h"
#include "scene/pvedungeon/mapchest.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace {

constexpr int mapsPerRow = 3, maxMaps = 16;
// A touch that ends more than `minDragLength` from its start is a drag, not a tap. `cornerChestX`
// and `chestXBesidePin` are the two places of the star chest, without and with the pin of the
// current map.
constexpr double minDragLength = 20, markDistance = 50, cornerChestX = 268, chestXBesidePin = 175;

// A single count that all elite maps share. It is read from the role data on every call, so the
// label and the check in `open` use the same number.
double eliteRunsLeft() { return gROLEDATA["DataBuff"]["ShuaBen"]["JingYingCount"].number(); }

// Adds a looping effect at the node's centre, shifted by `up`; a negative value shifts it the
// other way. The place comes from the node's size at the time of the call.
SP& addLight(Node& node, std::string_view effect, double up = 0)
{
    SP& light = node.add(SP::create(effect));
    light.setPosition(node.width() / 2, node.height() / 2 + up);
    light.setAnimation(0, "1", true);
    return light;
}

} // namespace

// --- a map in the list ---

void chapterItem::setInfo(const Value& mapId)
{
    // An id of 0 marks an unused slot. A chapter with five maps has two rows, and the sixth slot
    // is hidden here.
    node().setVisible(mapId.id() != 0);
    map_ = cfg("chapterMap", mapId);
    // An id without a row in `chapterMap` hides the item too. `currentMapLight_` then stays null,
    // which is harmless to `updateUI` because it returns early for the same reason.
    if (!map_.isRecord())
        return node().setVisible(false);
    getChildByName<Label>("FontLabelName").setText(map_["name"].text());
    getChildByName<Sprite>("NodeMapIcon").setPicture("images/dungeon/" + map_["iconImage"].text());
    getChildByName<Widget>("PanelBase").onTouch([this](Widget&, TouchPhase phase) { handleTouch(phase); });
    // Lets the touch through to the list and the pages below, so that the player can start to
    // scroll on an item. `handleTouch` therefore has to tell taps from drags.
    getChildByName<Widget>("PanelBase").setSwallows(false);
    getChildByName<Sprite>("here").setPicture(format("stage/pin-%s.png", gPLAYER.playerPictureName()));
    addLight(childNode(getChildByName("NodeChest"), "SpriteBox"), "ui_0378");
    // Kept in a member because `updateUI` switches this light on and off. It must exist before the
    // call of `updateUI` below.
    currentMapLight_ = &addLight(getChildByName("NodeMapIcon"), "ui_0368", -10);
    updateUI();
}

// Sets every changing part of the item from the player's current data, so it can run any number of
// times and in any state of the map.
void chapterItem::updateUI()
{
    if (!map_.isRecord())
        return;
    const dungeon::Id id = map_["id"].id();
    const Value record = sMissionMap.getItemByKey(map_["id"].toText());
    // The player has a record only for maps that are open; `open` uses the same test.
    const bool open = record.isRecord();
    const int type = dungeon::getTypeByMapId(id), progress = dungeon::getDungeonProgress(id);
    const int length = dungeon::getDungeonLength(id);
    const bool elite = type == DUNGEON_TYPE::DIFFCULT;
    const int stars = dungeon::getMissionMapStarNum(id), maxStars = dungeon::getMissionMapStarMax(id);
    // Without the test of `open`, a locked map with a maximum of 0 stars would count as complete.
    const bool allStars = open && stars >= maxStars;
    const bool isCurrentMap = dungeon::getCurrMapIdByType(type) == id;

    getChildByName("NodeMapIcon").setTint(open ? Colour{255, 255, 255} : Colour{100, 100, 100});
    Sprite& frame = getChildByName<Sprite>("SpriteBg");
    frame.setVisible(type == DUNGEON_TYPE::NORMAL);
    // The lock is tested first, so a locked map has the dark frame even if it is the current one.
    frame.setPicture(!open ? "stage/frame-off.png" : isCurrentMap ? "stage/frame-on.png" : "stage/frame.png");
    getChildByName("Image_hero").setVisible(type == DUNGEON_TYPE::HERO);
    getChildByName("Image_diffcult").setVisible(elite);
    getChildByName("glow").setVisible(isCurrentMap);
    getChildByName("here").setVisible(isCurrentMap);
    currentMapLight_->setVisible(isCurrentMap);
    getChildByName("SpriteComplete").setVisible(allStars);
    getChildByName("SpriteLock").setVisible(!open);
    Label& level = getChildByName<Label>("TextUnlockLevel");
    level.setVisible(!open);
    const auto unlockLevel = map_["unLockLevel"].integer();
    // A missing level is named before any other condition. With role level 12 and unlock level 20
    // the text is "解锁等级:Lv.20"; from level 20 on, `mapUnlockText` supplies it.
    level.setText(gPLAYER.getRoleLevel() < unlockLevel ? format("解锁等级:Lv.%d", unlockLevel) : mapUnlockText(map_));
    Node& chest = getChildByName("NodeChest");
    // The chest is visible only while it can be claimed. `handleTouch` relies on this when it
    // decides whether a tap was meant for the chest.
    chest.setVisible(starChestState(map_) == Claimable);
    chest.setX(isCurrentMap ? chestXBesidePin : cornerChestX);
    Node& stages = getChildByName("StarInfo");
    stages.setVisible(open);
    // An elite map is finished when it has all stars, any other map when the progress reaches its
    // length. The mark replaces the count, such as "7/10", so exactly one of them is visible.
    childNode(stages, "Sprite_3").setVisible(elite ? allStars : progress >= length);
    childNode(stages, "TextStarNum").setVisible(!childNode(stages, "Sprite_3").visible());
    child<Label>(stages, "TextStarNum")
        .setText(elite ? format("%d/%d星", stars, maxStars) : format("%d/%d", progress, length));
}

void chapterItem::handleTouch(TouchPhase phase)
{
    // Every phase other than a press or a move restores the full size, so a cancelled touch
    // doesn't leave the item shrunk.
    node().setPressScale(phase == TouchPhase::Began || phase == TouchPhase::Moved ? 0.95 : 1);
    const Touch touch = getChildByName<Widget>("PanelBase").lastTouch();
    // A move of (15, 10) has a length of about 18 and is still a tap; (20, 10) has about 22 and is
    // a drag. While scrolling is locked, the length doesn't matter.
    if (phase != TouchPhase::Ended
        || (!ScrollView::scrollingLocked() && (touch.position - touch.start).length() > minDragLength))
        return;
    BUTTON_SOUND();
    const Node& chest = getChildByName("NodeChest");
    const Vec2 inChest = chest.fromScreen(touch.position);
    // Visibility is tested as well, because the rectangle of a hidden chest would still catch the
    // tap. The chest goes before the map that it lies on.
    if (chest.visible() && Rect{0, 0, chest.width(), chest.height()}.contains(inChest))
        return showStarChest(map_, node(), [this] { updateUI(); });
    open();
}

// Enters the map, or tells the player why that isn't possible. Each refusal returns early and
// leaves the list on the screen.
void chapterItem::open()
{
    const dungeon::Id id = map_["id"].id();
    if (!sMissionMap.getItemByKey(map_["id"].toText()).isRecord())
        return sceneFun.toast(mapUnlockText(map_));
    // Normal and hero maps show their stages. An elite map skips that screen and goes straight to
    // the dialog of `MissionId1`, if an elite run is left.
    if (dungeon::getTypeByMapId(id) != DUNGEON_TYPE::DIFFCULT)
        scene_->showMissionMapUI(map_["id"]);
    else if (eliteRunsLeft() <= 0)
        return sceneFun.toast("精英副本挑战次数不足");
    else
        scene_->showMissionInfoUI(map_["MissionId1"]);
    scene_->hideChapterListUI();
}

// --- the list ---

chapterMainUI::chapterMainUI(pveDungeonScene& scene, int dungeonType)
    : baseUI("ui_pvedungeon/l_chapterlistui", &scene), type_(dungeonType), scene_(&scene)
{
    for (const Value& row : cfg("chapter").items())
        if (row["type"].integer() == dungeonType)
            chapters_.push_back(row);
    // The position in `chapters_` is also the page number, for the title and for the dots, so the
    // order must be final before the pages are built.
    std::ranges::sort(chapters_, {}, [](const Value& row) { return row["index"].integer(); });
    Node& base = childNode(*rootLayout(), "PanelBase");
    childNode(*rootLayout(), "SpriteHero").setVisible(type_ == DUNGEON_TYPE::HERO);
    childNode(*rootLayout(), "SpriteDiffcult").setVisible(type_ == DUNGEON_TYPE::DIFFCULT);
    childNode(base, "Panel_count").setVisible(type_ == DUNGEON_TYPE::DIFFCULT);
    for (const Value& chapter : chapters_)
        buildPage(chapter);
    const Node& mark = childNode(base, "Image_PageTagBg");
    // One dot for each page, cloned from the mark in the layout. `pageMarkX` needs the complete
    // `chapters_` to centre them.
    for (std::size_t page = 0; page < chapters_.size(); ++page) {
        Node& copy = base.add(mark.clone());
        copy.setX(pageMarkX(page));
        copy.setVisible(true);
    }
    PageView& pages = child<PageView>(base, "PageView_List");
    pages.onTurn([this] { updateUI(); });
    closedBy(base, {"Button_Close"});
    onClosed([] { sceneFun.popScene(); });
    // Comes last, when the pages, items and dots that `updateUI` uses exist.
    keepUpToDate(*this, [this] { updateUI(); });
}

void chapterMainUI::buildPage(const Value& chapter)
{
    PageView& pages = child<PageView>(childNode(*rootLayout(), "PanelBase"), "PageView_List");
    const Ref<Widget> page = widgetLayout("ui_pvedungeon/n_chapterpage");
    page->setSize(pages.size());
    ListView& list = child<ListView>(*page, "ListView");
    list.setSize(pages.size());
    // The first row in the layout is the model for all rows. The `Ref` keeps it alive when
    // `removeItems` empties the list.
    const Ref<Node> model = list.item(0);
    list.removeItems();
    // Stops at the first row whose first slot is empty: with five maps, rows begin at 1 and 4, and
    // 7 ends the loop. Maps after such a gap would not be shown.
    for (int first = 1; first <= maxMaps && chapter[format("mapId%d", first)].id(); first += mapsPerRow) {
        const Ref<Node> line = model->clone();
        for (int slot = 0; slot < mapsPerRow; ++slot) {
            chapterItem& item = binding<chapterItem>(
                childNode(childNode(*line, "PanelBg"), format("ProjectNode_%d", slot + 1)), *scene_);
            item.setInfo(chapter[format("mapId%d", first + slot)]);
            // Weak, so that the list of items doesn't keep an item alive; `updateUI` skips those
            // that are gone.
            items_.emplace_back(&item);
        }
        list.push(line);
    }
    pages.push(page);
    scrollToCurrentMap(list, chapter);
}

// Scrolls the list so that the player's current map is in the middle, as far as possible.
void chapterMainUI::scrollToCurrentMap(ListView& list, const Value& chapter)
{
    const dungeon::Id currentMap = dungeon::getCurrMapIdByType(type_);
    // The rows must be in place before the heights below are read.
    list.placeItems();
    const double hidden = list.inner().height() - list.height();
    for (int slot = 1; slot <= maxMaps; ++slot)
        if (currentMap != 0 && chapter[format("mapId%d", slot)].id() == currentMap && hidden > 0) {
            // The integer division gives the row: slot 8 is in row 2, whose middle is at 2.5 row
            // distances. With a distance of 200, a list height of 600 and an inner height of 1000,
            // `hidden` is 400 and the list jumps to (500 - 300) / 400 = 50%. Slot 2 would give
            // -50%, which is clamped to 0.
            const double rowMiddle = list.rowDistance() * ((slot - 1) / mapsPerRow + 0.5);
            list.jumpTo(0, std::clamp((rowMiddle - list.height() / 2) / hidden * 100, 0.0, 100.0));
        }
}

// Returns the x position of the dot that stands for a page of the list. The dots are below the pages, side by side and
// centred.
double chapterMainUI::pageMarkX(std::size_t page) const
{
    const Node& pages = childNode(childNode(*rootLayout(), "PanelBase"), "PageView_List");
    // Four pages give -1.5, -0.5, 0.5 and 1.5 steps, which is -75 to 75 around the middle. The
    // casts come before the subtractions because unsigned numbers would wrap below zero.
    const double stepsFromMiddle = static_cast<double>(page) - (static_cast<double>(chapters_.size()) - 1) / 2;
    return pages.x() + pages.width() / 2 + markDistance * stepsFromMiddle;
}

void chapterMainUI::updateUI()
{
    // Goes first, so that maps opened by this call already appear open in this refresh.
    dungeon::tryOpenDungeons();
    Node& base = childNode(*rootLayout(), "PanelBase");
    const std::size_t shown = child<PageView>(base, "PageView_List").current();
    // Guards against a dungeon type without chapters, for which there is no title to show.
    if (shown < chapters_.size())
        child<Sprite>(base, "NodeTitlePos").setPicture("images/dungeon/" + chapters_[shown]["nameImage"].text());
    childNode(base, "Image_PageTag").setX(pageMarkX(shown));
    for (const Weak<chapterItem>& item : items_)
        if (item)
            item->updateUI();
    const int runsPerDay = static_cast<int>(rule("superdungeonsdailybuycount"));
    child<Label>(childNode(base, "Panel_count"), "Text_count")
        .setText(format("%d/%d", static_cast<int>(eliteRunsLeft()), runsPerDay));
}
