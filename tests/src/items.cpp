/*
 * Checks the item icons, tooltips, info panels, source lists and reward boxes by feeding them ids
 * and counts and reading what they show. Many widgets take their data from the game's globals: the
 * bag in `sProps`, the role in `gROLEDATA`, the chosen hero in `SelectRoleInfo` and the missions
 * in `sMission`. A test therefore fills these before it calls the setter that reads them, and
 * calls the setter again after a change. Touches and timed effects advance only as the test runs
 * frames, so the numbers of steps are part of what is checked.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/spine.h"
#include "init.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propgetway.h"
#include "scene/common/items/propicon.h"
#include "scene/common/items/propinfoui.h"
#include "scene/common/items/rewardlistnode.h"

#include "base/json.h"
#include "engine/scroll.h"

namespace {

// Ids of rows in the item tables. The descriptions, bonuses and qualities expected below depend on
// these rows.
constexpr int greyCloth = 2, bluestone = 101, purpleRing = 15130101, orangeCloak = 111408, gold = 48;
constexpr int heroShard = 1210401, evolveStone = 53, jewel = 1250101;

// Empties the role data and the bag, which are globals and would otherwise carry over from test to
// test. `SelectRoleInfo` and `sMission` are not touched here, so a test that needs them sets them
// itself.
struct Items : GameTest {
    Items()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
        gROLEDATA = Value::record();
        sProps = ServerList(Value::record());
    }
    template <class T> T& createOnTop(Vec2 place = {640, 480})
    {
        T& widget = createWidget<T>(*director().top());
        widget.node().setPosition(place);
        step();
        return widget;
    }
    // The uid is the key and the id names the kind, so two uids with the same id are two separate
    // entries in the bag.
    void addItem(const char* uid, int id, int count)
    {
        sProps.insertItemForKey(uid, Value::record({{"uid", uid}, {"id", id}, {"count", count}}));
    }
    static void pointer(Director::Pointer what, Vec2 place) { director().sendPointer(what, place); }
    // Presses the node for this time, moves the finger by `drag`, and lifts it. If `list` is not null, first scrolls it
    // by `scrolled` while the finger is pressed.
    void press(const Node& node, double seconds, Vec2 drag = {}, Node* list = nullptr, Vec2 scrolled = {})
    {
        // The place is worked out once, before any scrolling, so the finger stays where it is
        // while the node moves away beneath it.
        const Vec2 place = node.centreInScreenSpace();
        pointer(Director::Pointer::Down, place);
        // At least one frame runs even for 0 seconds, so the press is handled before the list or
        // the finger moves.
        steps(1 + static_cast<int>(seconds / stepTime));
        if (list)
            list->shift(scrolled);
        pointer(Director::Pointer::Move, place + drag);
        pointer(Director::Pointer::Up, place + drag);
        step();
    }
    // The counts run 1, 2, 3 and so on, so entries of the same item can be told apart. A count of
    // 0 gives an empty list.
    static Value rewardList(int count)
    {
        const Value list = Value::list();
        for (int at = 0; at < count; ++at)
            list.push(Value::record({{"id", gold}, {"count", at + 1}}));
        return list;
    }
};

TEST_F(Items, EachKindOfIconShowsItsCountInItsOwnWay)
{
    propIcon& framed = createOnTop<propIcon>({200, 480});
    Prop_icon_x& plain = createOnTop<Prop_icon_x>({400, 480});
    propClone& goods = createOnTop<propClone>({600, 480});
    const Label& inFrame = child<Label>(framed.Base(), "Text_Count");
    const Label& inPlain = child<Label>(plain.panel_main(), "Text_count");
    const Label& ofGoods = child<Label>(child(goods.node(), "Base"), "txt");
    // Seven digits are scaled down to 0.85, and six still fit at full size. A count of 1 is hidden
    // on icons without a frame, but 0 is shown on all three.
    const struct {
        Value count;
        const char* text;
        double scale;
        bool framed, plain; // whether icons with a frame (`framed`) and without one (`plain`) show the count
    } cases[] = {{1'000'000, "1000000", 0.85, true, true}, {999'999, "999999", 1, true, true}, {1, "1", 1, true, false},
        {0, "0", 1, true, true}};
    for (const auto& [count, text, scale, seenInFrame, seenInPlain] : cases) {
        framed.setPropInfo(gold, count), plain.setIcon(gold, count), goods.setInfo(gold, count);
        for (const auto& [label, visible] :
            {std::pair{&inFrame, seenInFrame}, {&inPlain, seenInPlain}, {&ofGoods, seenInPlain}}) {
            // `goods` follows the rule of the icons without a frame. The text is checked even
            // where the label is hidden, because it is set in any case.
            EXPECT_EQ(label->visible(), visible) << text;
            EXPECT_EQ(label->text(), text);
            EXPECT_EQ(label->scale(), scale) << text;
        }
    }
    // Without a count the framed icon hides its label, while `goods` still shows the 0 of the last
    // row.
    framed.setPropInfo(gold), goods.setInfo(bluestone);
    EXPECT_FALSE(inFrame.visible());
    EXPECT_TRUE(ofGoods.visible()) << "this icon keeps the last count";
}

TEST_F(Items, IconsShowQualityAndKind)
{
    Prop_icon_x& icon = createOnTop<Prop_icon_x>();
    const Node& panel = icon.panel_main();
    // The shard gets a mask and a smaller picture. A plain item follows it, so the mask and the
    // size of 86 must also be undone when the icon is reused.
    const struct {
        int id;
        bool glows, shard;
        double size;
    } cases[] = {{orangeCloak, true, false, 100}, {purpleRing, false, false, 100}, {heroShard, false, true, 86},
        {greyCloth, false, false, 100}};
    for (const auto& [id, glows, shard, size] : cases) {
        icon.setIcon(id);
        steps(2);
        EXPECT_EQ(panel.find("ui_0158") != nullptr, glows) << id;
        EXPECT_EQ(child(panel, "Image_mask").visible(), shard) << id;
        EXPECT_EQ(child(panel, "Image_icon").width(), size) << id;
    }
}

TEST_F(Items, DragsAreNoTaps)
{
    Prop_icon_x& icon = createOnTop<Prop_icon_x>();
    icon.setIcon(gold);
    icon.setShowPropInfoBox(true);
    int ended = 0;
    icon.setCallBackFun([&](Prop_icon_x&, TouchPhase phase) { ended += phase == TouchPhase::Ended; });
    // The finger and the list have separate limits. A finger that moves 21 spoils the tap, while
    // (12, 12) does not; a list that scrolls 45 leaves it a tap, while 51 spoils it.
    press(icon.node(), 0, {21, 0});
    press(icon.node(), 0, {}, &icon.node(), {0, 45});
    EXPECT_EQ(ended, 1) << "a slight movement of the list is still a tap";
    // The tap just counted has opened the info box. It must be closed first, or the check after
    // the next press would see the old one.
    icon.HidePropInfoUI();
    step();
    // The finger moves only 12, which is allowed, so it is the scrolling by 51 that prevents the
    // tap.
    press(icon.node(), 0, {0, 12}, &icon.node(), {0, 51});
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(icon.isShowPropInfoBox());
    steps(10); // the icon has just moved to this place, and ignores touches for a moment
    press(icon.node(), 0, {12, 12});
    EXPECT_EQ(ended, 2);
    EXPECT_TRUE(icon.isShowPropInfoBox());
    EXPECT_TRUE(isTextShown("各处通行的钱币"));
}

TEST_F(Items, ATouchIsEitherATapOrAHold)
{
    propIcon& icon = createOnTop<propIcon>();
    icon.setPropInfo(gold, 5);
    std::string events;
    // Makes a callback that writes its name and the number of the phase, such as "tap0 " for the
    // start and "tap2 " for the end. `name` is captured by value because the callback outlives
    // this call.
    const auto record = [&events](const char* name) {
        return [&events, name](propIcon&, TouchPhase phase) {
            events += name + std::to_string(static_cast<int>(phase)) + " ";
        };
    };
    icon.addClickCallFun(record("tap"));
    icon.addPressOnCallFun(record("hold"));
    // The limit for a hold lies between 0.4 and 0.6 seconds. Both touches start with "tap0", but
    // once the hold has begun, the end goes to the hold callback and "tap2" is left out.
    press(icon.node(), 0.4);
    EXPECT_EQ(std::exchange(events, ""), "tap0 tap2 ");
    press(icon.node(), 0.6);
    EXPECT_EQ(std::exchange(events, ""), "tap0 hold0 hold2 ");
    pointer(Director::Pointer::Down, icon.node().centreInScreenSpace());
    steps(20);
    pointer(Director::Pointer::Cancel, icon.node().centreInScreenSpace());
    step();
    EXPECT_EQ(std::exchange(events, ""), "tap0 hold0 hold2 ") << "a cancelled touch ends the hold";
    // With this switched off, a vertical movement of just 6 spoils the tap, while the same
    // distance sideways does not.
    icon.setMoveClickEnable(false);
    press(icon.node(), 0, {}, &icon.node(), {0, 6});
    EXPECT_EQ(std::exchange(events, ""), "tap0 ");
    press(icon.node(), 0, {}, &icon.node(), {6, 0});
    EXPECT_EQ(events, "tap0 tap2 ");
}

TEST_F(Items, MaterialsShowWhatIsMissing)
{
    NeedIcon& icon = createOnTop<NeedIcon>();
    const Node& text = child(child(icon.node(), "Panel_main"), "Panel_text");
    const Label &have = child<Label>(text, "Text_have"), &need = child<Label>(text, "Text_need");
    // Having exactly as many as needed is enough, so 5 of 5 gets the colour for enough and 4 of 5
    // the other one. Equal y values mean that both numbers share a line.
    icon.setIcon(bluestone, 5, 5);
    EXPECT_EQ(have.colour(), Colour(143, 195, 33));
    EXPECT_EQ(have.y(), need.y());
    EXPECT_EQ(need.text(), "/5");
    icon.setIcon(bluestone, 5678, 100);
    EXPECT_EQ(have.y(), need.y()) << "both numbers fit into one line";
    // One digit more than 5678 makes the pair too wide, so the count in hand moves up to a line of
    // its own.
    icon.setIcon(bluestone, 56789, 100);
    EXPECT_GT(have.y(), need.y()) << "the numbers need two lines";
    icon.setIcon(bluestone, 56789, 100, true);
    EXPECT_EQ(have.y(), need.y()) << "small numbers always stay in one line";
    icon.setIcon(bluestone, 4, 5, true);
    EXPECT_EQ(have.colour(), Colour(254, 90, 89));
    EXPECT_EQ(have.y(), need.y());
}

TEST_F(Items, TooltipsShowHowManyThePlayerHas)
{
    // Two entries of the same ring, so that the sum 8, the last count 5 and the first count 3 give
    // different texts.
    addItem("7", purpleRing, 3);
    addItem("9", purpleRing, 5);
    addItem("10", gold, 2);
    Prop_tips_info_box& box = createOnTop<Prop_tips_info_box>();
    box.setInfoByPropId(purpleRing);
    const Node& info = child(box.panel(), "Panel_main_info");
    EXPECT_EQ(child<Label>(info, "Text_have_num").text(), "3") << "only the count of the first entry must be shown";
    for (const char* line : {"+60 耐力", "+60 攻击强度", "+60 法术强度", "+48 暴击"})
        EXPECT_TRUE(isTextShown(line));
    const double height = box.panel().height();
    box.setInfoByPropId(gold);
    EXPECT_FALSE(isTextShown("暴击") || isTextShown("耐力"));
    // The bag holds 2 gold, and still no number is shown for it.
    EXPECT_FALSE(child(info, "Text_have_num").visible());
    EXPECT_LT(box.panel().height(), height);
    // Going back to the ring must give exactly the first height, so the lines are built anew and
    // do not pile up.
    box.setInfoByPropId(purpleRing);
    EXPECT_EQ(box.panel().height(), height);

    constexpr int wisdom = 71; // an item that is not in the bag, but a value of the role
    // The role data is replaced after the box was made, so the box has to look up the 500 when it
    // is given the id.
    gROLEDATA = readJson(R"({"RoleData": {"ZhiHuiJingHua": 500}, "DataBuff": {}})", "");
    addItem("11", jewel, 2);
    for (const auto& [id, count] : {std::pair{wisdom, "500"}, {jewel, "2"}}) {
        box.setInfoByPropId(id);
        EXPECT_TRUE(child(info, "Text_have_num").visible());
        EXPECT_EQ(child<Label>(info, "Text_have_num").text(), count);
    }
}

TEST_F(Items, PanelsShowLevelAmountAndTheBonusesOfAJewel)
{
    // The amounts come from three places: a field of RoleData for gold and item 17, a field of
    // DataBuff for item 53, and the bag for the cloak.
    gROLEDATA = readJson(R"({"RoleData": {"Gold": 4800, "FenChen": 17}, "DataBuff": {"JinHuaShi": 53}})", "");
    addItem("7", orangeCloak, 2);
    propInfoUI& panel = createOnTop<propInfoUI>();
    const Node& bg = child(panel.node(), "bg");
    const Label& amount = child<Label>(child(bg, "txt_node"), "have_txt");
    const Node& level = child(bg, "Panel_level");
    // An empty `level` means that the row with the required level must be hidden. The cloak needs
    // level 45, so a hero of 44 gets the colour for too low and one of 45 the colour for reached.
    const struct {
        int id, hero;
        const char* amount;
        std::optional<Colour> level;
    } cases[] = {{gold, 1, "4800", {}}, {17, 1, "17", {}}, {53, 1, "53", {}},
        {orangeCloak, 44, "2", Colour(254, 90, 89)}, {orangeCloak, 45, "2", Colour(143, 195, 33)}};
    for (const auto& [id, hero, expected, colour] : cases) {
        // Must be set before showInfoFunc(), which compares the hero's level with the one the item
        // needs.
        SelectRoleInfo = Value::record({{"roledata", Value::record({{"Lev", hero}})}});
        panel.showInfoFunc(id);
        EXPECT_EQ(amount.text(), expected) << id;
        ASSERT_EQ(level.visible(), colour.has_value()) << id;
        // The test for an empty colour comes first, so `*colour` is read only when there is one.
        EXPECT_TRUE(!colour || child<Label>(level, "Text_2").colour() == *colour) << hero;
    }
    EXPECT_TRUE(isTextShown("需求等级 45")
        && isTextShown(format("+%d 法术强度", cfg("attribultSet", orangeCloak)["attribute102"])));
    panel.HideLevel();
    // The bonus row is given before the jewel is shown. The table holds a fraction, which the
    // panel shows as a percentage, so 0.05 would read as +5%.
    panel.setPropertiesID(3102004);
    panel.showInfoFunc(jewel);
    EXPECT_TRUE(isTextShown(format("生命加成:+%d%%", cfg("attribultSet", 3102004)["attribute110"].number() * 100)));
    EXPECT_FALSE(isTextShown("法术强度")) << "these lines belong to another item";
    // The cloak showed its level row before, so this proves that HideLevel() also holds for items
    // shown later.
    panel.showInfoFunc(orangeCloak);
    EXPECT_FALSE(level.visible());
    SelectRoleInfo = Value();
}

TEST_F(Items, SourcesLeadOnlyToOpenStages)
{
    // An empty mission list means that no stage is open yet, so the stage in the first row appears
    // with a lock.
    sMission = ServerList(Value::record());
    propGetWay& sources = createOnTop<propGetWay>();
    const ListView& list = child<ListView>(child(sources.node(), "bg_img"), "listView");
    const Node& none = child(child(sources.node(), "bg_img"), "Panel_no_way_tips");
    sources.showEffect(evolveStone);
    step();
    ASSERT_EQ(list.items().size(), 2u);
    EXPECT_FALSE(none.visible());
    EXPECT_TRUE(isTextShown("污染之地") && isTextShown("第1关") && isTextShown("(英雄)") && isTextShown("龙眠神殿"));
    Widget* stage = static_cast<Widget*>(list.item(0));
    const SP* lock = dynamic_cast<SP*>(stage->find("ui_0373"));
    ASSERT_TRUE(lock);
    // The lock must have settled in "1_4" before the tap, so that "1_3" afterwards can only come
    // from the tap.
    ASSERT_TRUE(until([&] { return lock->getCurAnimationName() == "1_4"; }, 2));
    stage->tap();
    steps(2);
    EXPECT_EQ(lock->getCurAnimationName(), "1_3") << "the lock shakes, and nothing else happens";
    EXPECT_FALSE(isTextShown(gCon.MesNoOPenPT));
    // Entering the stage's mission opens it. The list is filled anew by showEffect(), so `stage`
    // and `lock` are not used after that call.
    sMission.insertItemForKey("510601", Value::record({{"id", 510601}}));
    sources.showEffect(evolveStone);
    EXPECT_FALSE(list.item(0)->find("ui_0373"));
    sources.showEffect(0);
    EXPECT_TRUE(none.visible());

    constexpr int hood = 111001; // dropped in one stage that can be won again, and in two that can be won only once
    sources.showEffect(hood);
    EXPECT_EQ(list.items().size(), 3u);
    // The stage now has a star and so has been won. As it can be won only once, it leaves the
    // list, and 3 rows become 2.
    sMission.insertItemForKey("10101", Value::record({{"id", 10101}, {"getStarNum", 1}}));
    sources.showEffect(hood);
    EXPECT_EQ(list.items().size(), 2u);
}

TEST_F(Items, RewardsInARowMoveApart)
{
    rewardListNode& row = createOnTop<rewardListNode>();
    row.setInfo(readJson("[[48, 5], [17, 1]]", ""));
    const Node& panel = child(row.node(), "Panel_mian");
    // Collects only the cells, as the panel may have other children, and rounds because the cells
    // stop at fractions while they move.
    const auto places = [&] {
        std::vector<double> x;
        for (const auto& cell : panel.children())
            if (cell->name() == "Panel_item")
                x.push_back(std::round(cell->x()));
        return x;
    };
    // The cells move away from a common middle at 450: at first they are 144 apart, and after 17
    // frames 166. Seven cells end closer together, at 154.
    EXPECT_EQ(places(), (std::vector<double>{378, 522}));
    steps(17);
    EXPECT_EQ(places(), (std::vector<double>{367, 533}));
    EXPECT_EQ(rewardListNode::spacingOf(7).to, 154);
}

TEST_F(Items, RewardsAreShownInCentredRows)
{
    NewGetPropsUI& box = NewGetPropsUI::open(rewardList(7));
    EXPECT_EQ(box.ImageBg().height(), 340);
    std::vector<Vec2> places;
    // Subtracts half the width of the background, so x is 0 in the middle and a centred row is
    // symmetrical about it.
    for (const propIconName* icon : box.GetPropIconList())
        places.push_back(icon->node().position() - Vec2{box.ImageBg().width() / 2, 0});
    // Five icons fill a row at a distance of 150, from -300 to 300. The two that remain are
    // centred at -75 and 75, in a row 140 lower.
    EXPECT_EQ(places,
        (std::vector<Vec2>{{-300, 240}, {-150, 240}, {0, 240}, {150, 240}, {300, 240}, {-75, 100}, {75, 100}}));
    // An empty list is allowed, and the background then shrinks to 90.
    EXPECT_EQ(make<gotPropsUI>(nullptr, Value::list())->ImageBg().height(), 90);
}

TEST_F(Items, ARewardBoxClosesOnlyOnce)
{
    std::string events;
    // The return type is spelled out because a plain lambda would return the box by value. The
    // callback notes whether the time ran out or the player closed the box.
    const auto open = [&]() -> NewGetPropsUI& {
        NewGetPropsUI& box = NewGetPropsUI::open(rewardList(2));
        box.setCloseCallBack([&](bool byItself) { events += byItself ? "itself " : "player "; });
        box.autoClose(0.8);
        return box;
    };
    open();
    steps(15);
    ASSERT_TRUE(tapOn("PropIcon"));
    steps(2);
    EXPECT_TRUE(isTextShown("各处通行的钱币")) << "a tap on an item must show its description";
    steps(12);
    // The tap on the item neither closes the box nor stops its timer, so it still closes by
    // itself, and reports that once.
    EXPECT_EQ(std::exchange(events, ""), "itself ");
    director().replace(make<baseScene>());
    steps(2);
    NewGetPropsUI& box = open();
    // No frame runs between the two taps, so the second one meets a box that is already closing.
    // The 30 frames after them are more than the 29 in which the first box closed by itself, so a
    // timer still running would add "itself ".
    box.ButtonSure().tap();
    box.ButtonSure().tap();
    steps(30);
    EXPECT_EQ(events, "player ");
    EXPECT_FALSE(visibleNode("ButtonSure"));
}

TEST_F(Items, QuickTapsOnlySkipTheEffectOfANewHero)
{
    const Value card = cfg("LuxuryGifts", 1)["prop1"];
    screens::show("get_reward_effect", Value::record({{"list", Value::list({Value::list({card, 1})})}}));
    steps(5);
    const auto tapBesideTheCard = [&] {
        for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up})
            director().sendPointer(phase, {60, 480});
        steps(5);
    };
    // Four taps in quick succession must not close the view, so the hero is still there
    // afterwards. Only the separate tap after a pause closes it.
    for (int taps = 0; taps < 4; ++taps)
        tapBesideTheCard();
    steps(10);
    EXPECT_TRUE(visibleNode("hero_item"));
    tapBesideTheCard();
    steps(10);
    EXPECT_FALSE(visibleNode("hero_item"));
}

TEST_F(Items, ItemsFromAChestSparkleBeforeTheBoxCloses)
{
    bool closed = false;
    // The last argument marks the items as coming from a chest, which puts the sparkling between
    // the tap on the button and the closing.
    const auto box = make<gotPropsUI>(director().top(), rewardList(2), true);
    box->setCloseCallBack([&] { closed = true; });
    director().top()->add(box);
    steps(12);
    box->ButtonSure().tap();
    steps(11);
    EXPECT_TRUE(visibleNode("ui_0371"));
    EXPECT_TRUE(visibleNode("PropIcon"));
    // This wait is meant to run out: the box must stay open for the whole 2.2 and then close
    // within another 0.5.
    EXPECT_FALSE(until([&] { return closed; }, 2.2)) << "the box must not close so early";
    EXPECT_TRUE(until([&] { return closed; }, 0.5));
}

} // namespace
