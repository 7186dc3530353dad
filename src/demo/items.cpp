// Demo pages with all widgets for items, filled with rows of the game's tables. To draw one:
//   build/preview demo/widgets-items a.png

#include "demo/page.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "core/corebasescene.h"
#include "progress/stars.h"
#include "scene/base/basescene.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propgetway.h"
#include "scene/common/items/propicon.h"
#include "scene/common/items/propinfoui.h"
#include "scene/common/items/rewardlistnode.h"
#include "scene/common/items/sale_prop.h"
#include "scene/common/shops/buy_more_than_one.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/buytimes.h"
#include "scene/common/shops/shopbottom.h"
#include "timeupdate/timeupdate.h"

#include "base/json.h"
#include "engine/screen.h"

namespace {

constexpr int qualities[] = {2, 11, 101, 49, 1510003}; // ids of items, one of each quality

// The four rows take 112 + 112 + 146 + 320 = 690 points downwards from the top of the visible
// band. beginRow() moves down by half of a row's height and endRow() by the other half, so without
// an endRow() the next row would overlap this one.
Ref<Scene> icons()
{
    const auto page = make<Page>();
    page->beginRow("propIcon", 112);
    // The caption leaves 108 points free, so the middle of the first icon is at x = 108 + 54 =
    // 162, and the next ones follow every 108 points.
    for (const int item : qualities)
        page->addWidget<propIcon>(108).setPropInfo(item, item);
    page->addWidget<propIcon>(108).setPropInfo(48, 2500000);
    page->addWidget<propIcon>(108).setPropInfo(1210401, 10);
    page->addWidget<propIcon>(108).setPropGray(111408);
    page->addWidget<propIcon>(108).setPropInfoTTF(121003, "3/10");
    // The width is the slot on the page and isn't multiplied by the scale, so a smaller widget
    // needs a narrower slot too: 108 * 0.6 is about 65, which fits into 70.
    page->addWidget<propIcon>(70, 0.6).setPropInfo(1510003, 2);
    page->addWidget<propIcon>(70, 0.6).setPropInfo(15100100, 12);
    page->endRow();

    page->beginRow("Prop_icon_x", 112);
    for (const int item : qualities)
        page->addWidget<Prop_icon_x>(108).setIcon(item, 12);
    page->addWidget<Prop_icon_x>(108).setIcon(1316004);
    // The pointers allow two passes: the loop gives all four icons the same item, and the calls
    // after it add the state in which each one differs.
    Prop_icon_x* ticked = &page->addWidget<Prop_icon_x>(108);
    Prop_icon_x* chosen = &page->addWidget<Prop_icon_x>(116);
    Prop_icon_x* grey = &page->addWidget<Prop_icon_x>(108);
    Prop_icon_x* dark = &page->addWidget<Prop_icon_x>(108);
    for (Prop_icon_x* icon : {ticked, chosen, grey, dark})
        icon->setIcon(15130101, 3);
    ticked->setDark(true), ticked->setGouIsVisible(true);
    chosen->showSelectFrame(true);
    grey->setGray(true);
    dark->setDark(true);
    page->endRow();

    page->beginRow("NeedIcon", 146);
    // Pairs of have and need: more than needed, too few, exactly enough, and a number with five
    // digits.
    const int needs[][2] = {{12, 10}, {3, 10}, {5, 5}, {56789, 100}};
    for (const auto& [have, need] : needs)
        page->addWidget<NeedIcon>(112).setIcon(101, have, need);
    page->addWidget<propIconName>(150).setPropInfo(1311003, 5);
    page->addWidget<propIconName>(150).setPropInfo(111408, 1);
    page->addWidget<propIconName>(150).setPropInfo(310, 1);
    propClone& done = page->addWidget<propClone>(108);
    done.setInfo(15130101, 4), done.showdui(), done.setLevel(12);
    propClone& sold = page->addWidget<propClone>(108);
    sold.setInfo(1510003, 20), sold.gray(true);
    page->endRow();

    // Without a caption a row begins at x = 20 instead of 108, so three widgets of 380 points end
    // at x = 1160.
    page->beginRow("", 320);
    for (const int item : {15130101, 48, 1210401})
        page->addWidget<Prop_tips_info_box>(380).setInfoByPropId(item);
    page->endRow();
    return page;
}

// Returns a page with only a background, on which `open` shows a window later. The timer of 0
// seconds lets this function return the page first. That matters for openers such as
// NewGetPropsUI::open(), which aren't told on which scene to appear. The callback captures the
// page as a plain reference, not as a Ref, so it takes no share in the page's ownership.
Ref<Scene> withBackground(std::function<void(Node&)> open)
{
    const auto page = make<Page>();
    page->create<Sprite>("theme/scene-vault.png").setPosition(screen::visibleBand().centre());
    page->after(0, [&page = *page, open = std::move(open)] { open(page); });
    return page;
}

// Makes a list of any length from twelve ids, which repeat from the 13th entry on. Every third
// entry has the count 1, and the others grow with the cube of their position: 5, 6, 1, 32, 69, 1
// and so on, up to 5 + 27 * 27 * 27 = 19688 in a list of 28.
Value sampleItems(int count)
{
    constexpr int items[] = {1311003, 53, 111408, 1510002, 1210401, 48, 1316004, 15130101, 121003, 11, 17, 102};
    const Value list = Value::list();
    for (int at = 0; at < count; ++at)
        list.push(Value::record({{"id", items[at % 12]}, {"count", at % 3 == 2 ? 1 : 5 + at * at * at}}));
    return list;
}

// Sets the data of a player who is a mage and has two heroes without equipment.
void signInHeroes()
{
    // Replaces the role's data as a whole, so whatever else a page needs in it has to be set after
    // this call.
    gROLEDATA = readJson(R"({"RoleData": {"RoleType": 200, "Lev": 20, "KeJin": 500, "SelectSpecializationIndex": 1},
        "DataBuff": {"Vip": {"Lev": 12}}})", "");
    // One number serves as the key, the uid and the id of a hero, so a page can name a hero by
    // 31001 alone.
    for (const int hero : {31001, 31005})
        sMercenaryData.insertItemForKey(Value(hero).toText(),
            Value::record({{"uid", hero}, {"id", hero}, {"Lev", 20}, {"QualityLv", 3}, {"Stage", 1}, {"Star", 1},
                {"Rarity", 1}}));
}

// Returns a demo page with panels that show the details of items, and where the player can get them.
Ref<Scene> details()
{
    const auto page = make<Page>();
    page->beginRow("", 520);
    const auto info = [&page](int item) -> propInfoUI& {
        propInfoUI& panel = page->addWidget<propInfoUI>(400, 0.85);
        panel.setPropertiesID(3102004);
        panel.showInfoFunc(item);
        return panel;
    };
    // nextPosition() is called only for its side effect, and its result is dropped. The two panels
    // end at x = 20 + 400 + 400 = 820; a width of -20 moves that back to 800, so the next panel
    // stands closer and has its middle at x = 1000.
    info(15130101), info(1250101), page->nextPosition(-20);
    propGetWay& ways = page->addWidget<propGetWay>(400, 0.9);
    // The mission is stored before showEffect(), so it is already in the player's data when the
    // panel is filled.
    sMission.insertItemForKey("10101", Value::record({{"id", 10101}}));
    ways.showEffect(53);
    page->endRow();
    page->beginRow("", 200);
    page->addWidget<rewardListNode>(900).setInfo(readJson("[[48, 5000], [111408, 1], [1311003, 5], [1210401, 10]]", ""));
    page->endRow();
    return page;
}

Ref<Scene> shop()
{
    signInHeroes();
    const auto page = make<Page>();
    page->beginRow("", 280);
    // The tag runs from 1 to 4 and gives each item another combination of arguments. Tags 1 and 3
    // pass 49 and tags 2 and 4 pass 48; only tag 3 passes 0 in place of itself, and only tag 4
    // passes a value at the end instead of null.
    for (int tag = 1; const int item : {111408, 1210401, 1311002, 101}) {
        page->addWidget<mallObj>(204).setInfo(item, 300, tag % 2 ? 49 : 48, tag, tag == 3 ? 0 : tag,
            tag == 4 ? Value(1) : Value());
        ++tag;
    }
    page->endRow();
    sProps.insertItemForKey("68", Value::record({{"uid", "68"}, {"id", 68}, {"count", 2}}));
    for (const int used : {0, 1, 5, 6}) {
        page->beginRow("", 90);
        // The first three bars are set up while the player has two of item 68. It is removed
        // before the last bar is created, so that this one is set up without the item.
        if (used == 6)
            sProps.removeItemForKey("68");
        shopbottom& bar = page->addWidget<shopbottom>(1064);
        // addWidget() puts the node at the middle of its slot. Moving it left by 532, half of
        // 1064, brings its origin to the left edge of the slot, x = 20.
        bar.node().shift({-532, -38});
        bar.setInfo(used, gTime.getServerTime() - 600, 20, 18);
        page->endRow();
    }
    return page;
}

// The constant exists only for its initializer, which registers the screens when the program
// starts, without a call from elsewhere. It registers functions instead of finished scenes, so the
// player's data is changed only when a page is built.
const bool registered = [] {
    screens::addScene("demo/widgets-items", [](const Value&) { return icons(); });
    // The lambdas copy `count`, because the loop variable is gone when they run.
    for (const int count : {1, 7, 15, 28})
        screens::addScene(format("demo/reward-%d", count), [count](const Value&) {
            return withBackground([count](Node&) { NewGetPropsUI::open(sampleItems(count)); });
        });
    screens::addScene("demo/widgets-details", [](const Value&) { return details(); });
    screens::addScene("demo/iteminfo",
        [](const Value&) { return withBackground([](Node&) { equipInfoUI::open(111408); }); });
    screens::addScene("demo/rewardwithok", [](const Value&) { return withBackground([](Node& scene) {
        const Ref<Widget> list = makeWidget<rewardwithok>();
        list->findAttachment<rewardwithok>()->setData(
            readJson(R"([{"id": 48, "num": 5000}, {"id": 111408, "num": 1}, {"id": 1311003, "num": 5}])", ""));
        resizeToVisibleBand(*list);
        scene.add(list);
    }); });
    screens::addScene("demo/widgets-shop", [](const Value&) { return shop(); });
    // The outer lambda keeps `open` and copies it for each page, so the same screen can be built
    // more than once.
    const auto box = [](std::string_view name, std::function<void()> open) {
        screens::addScene(name,
            [open = std::move(open)](const Value&) { return withBackground([open](Node&) { open(); }); });
    };
    box("demo/buy", [] {
        // The heroes have to exist before the next line, which takes the id of the item for sale
        // from the equipment set of hero 31001.
        signInHeroes();
        buyObjNode::open(Value::record({{"id", getEquipset(31001, {1, 0})["equip1"]}, {"cost", 300}, {"costType", 49}}));
    });
    box("demo/buymore", [] { buy_goblin_goods_box::open(15130101, 91, 120); });
    box("demo/stamina", buy_power_box);
    box("demo/raids", buy_raid_times_box);
    box("demo/runs", promptBoxBuyTimeUI);
    screens::addScene("demo/sell", [](const Value&) { return withBackground([](Node& scene) {
        // The sale window is about item 1311002, so the player gets five of it before setUIInfo()
        // runs.
        sProps.insertItemForKey("7", Value::record({{"uid", "7"}, {"id", 1311002}, {"count", 5}}));
        const auto sale = make<Sale_prop>(&scene);
        sale->setUIInfo(1311002);
        scene.add(sale).showScaleEffect(&sale->Panel_main());
    }); });
    screens::addScene("demo/chest", [](const Value&) {
        return withBackground([](Node& scene) { scene.add(make<gotPropsUI>(&scene, sampleItems(3), true)); });
    });
    screens::addScene("demo/tooltip", [](const Value&) { return withBackground([](Node&) {
        Prop_tips_UI::open(15130101).setOtherTisp("连续签到七天后领取");
    }); });
    screens::addScene("demo/held", [](const Value&) { return withBackground([](Node& scene) {
        for (const Vec2 place : {Vec2{60, 480}, {640, 700}, {1220, 300}}) {
            propIcon& icon = createWidget<propIcon>(scene);
            icon.setPropInfo(111408);
            icon.node().setPosition(place);
            // Only the icon at x = 60 gets item 48; 640 is not less than 640, so the other two get
            // 111408.
            propSimpleInfo::at(icon.node(), place.x < 640 ? 48 : 111408);
        }
    }); });
    return true;
}();

} // namespace
