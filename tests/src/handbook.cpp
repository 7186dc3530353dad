/*
 * Checks the handbook of heroes and creatures, together with the screens that bring new ones:
 * reward boxes, packs, the mall, summoning books and cooking. The fixture starts each case with
 * empty client lists and a blank scene. Simple cases fill those lists directly and look at what is
 * sorted, shown or marked. Cases that call signIn() also have a server, so they change the role
 * there, tap a button and wait for the answer. Data put only into the client's lists is unknown to
 * that server, which some cases use to provoke a refusal.
 */
#include "tests/src/drags.h"

#include "common/drawncards.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "progress/summoning.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/first_charge/get_reward_effect.h"
#include "scene/mall/tuijianui.h"
#include "scene/mastery/cookingui.h"
#include "scene/openpack/open_callbook.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/tujian/top_bar.h"
#include "scene/tujian/tujian_life_showui.h"
#include "scene/tujian/tujian_role_card.h"
#include "scene/tujian/tujian_role_showui.h"
#include "scene/tujian/tujianscene.h"
#include "scene/tujian/tujianui.h"
#include "tools/records.h"

namespace {

// The first three are hero ids. goldenCard is the id of an object, the card that brings a hero,
// and must not be mixed up with them.
constexpr int golden = 31021, silver = 31007, common = 31004, goldenCard = 1316021;

struct Handbook : GameTest {
    Handbook()
    {
        setUpGame();
        // These lists are global and would otherwise carry heroes and shards from one case into
        // the next.
        sMercenaryData = LifeList = sProps = ServerList();
        director().replace(make<baseScene>());
        step();
    }
    // Adds the hero to the client's list only, marked as new. The server does not learn of it.
    static void addHero(int id, const char* uid, int level = 5)
    {
        sMercenaryData.insertItemForKey(uid,
            Value::record({{"uid", uid}, {"id", id}, {"Lev", level}, {"QualityLv", 1}, {"IsNew", 1}}));
    }
    // Searches only the direct children of the top scene and returns the first of the type, or
    // null. The pointer does not keep the node alive.
    template <class T> T* onTop() const
    {
        for (const Ref<Node>& node : director().top()->children())
            if (T* found = dynamic_cast<T*>(node.get()))
                return found;
        return nullptr;
    }
};

TEST_F(Handbook, ListsOwnHeroesFirstThenSummonableAndRareOnes)
{
    addHero(common, "7");
    const Value rows = cfg("newsummonbook");
    // Gives exactly the number of shards that silver costs, so it can be summoned but is not
    // owned.
    for (const Value& row : rows.items())
        if (row["heroid"].integer() == silver)
            sProps.AddPropsByUid("9", row["herofragment"], row["herofragmentnum"].number());
    const auto heroes = loadRoleData();
    // Each row of the book gives one entry, whether the hero is owned or not.
    ASSERT_EQ(heroes.size(), rows.size());
    EXPECT_EQ(heroes[0].roleId.integer(), common);
    EXPECT_EQ(heroes[1].roleId.integer(), silver);
    EXPECT_TRUE(heroes[1].isCanCall);
    // After the owned and the summonable hero, the rest follow from the highest rarity, 3, down to
    // 1.
    EXPECT_EQ(heroes[2].rarity, 3);
    EXPECT_EQ(heroes.back().rarity, 1);
}

TEST_F(Handbook, TheArrowToAHeroWhoCanBeSummonedIsMarked)
{
    int others = 0;
    // Owned heroes come first, so 2 * perPage of them keep silver out of the opening view and
    // bring it into view after one tap on the next arrow. From then on neither arrow has anything
    // to announce.
    for (const Value& row : cfg("newsummonbook").items())
        if (row["heroid"].integer() == silver)
            sProps.AddPropsByUid("9", row["herofragment"], row["herofragmentnum"].number());
        else if (++others <= 2 * tujianScene::perPage)
            addHero(static_cast<int>(row["heroid"].integer()), std::to_string(others).c_str());
    ASSERT_TRUE(screens::push("tujianScene"));
    steps(20);
    Node &previous = *director().top()->findDeep("arrow_l"), &next = *director().top()->findDeep("arrow_r");
    EXPECT_TRUE(childNode(next, "red").visible() && !childNode(previous, "red").visible());
    dynamic_cast<Widget&>(childNode(next, "arrow")).tap();
    EXPECT_FALSE(childNode(next, "red").visible() || childNode(previous, "red").visible());
}

TEST_F(Handbook, SwipesTurnThePagesInBothDirections)
{
    const auto cards = [] {
        std::string names;
        // The callback never accepts a node, so the search goes through all visible ones and
        // collects their texts. The result serves as a fingerprint of the page.
        firstVisible(director().top(), [&names](const Node& node) {
            names += labelText(node) + " ";
            return false;
        });
        return names;
    };
    for (const char* const name : {"tujianScene", "tujianCabinet"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(screens::push(name));
        steps(20);
        const Scene* const screen = director().top();
        const auto swipe = [&](double distance) {
            Drags([this] { step(); }).swipe({640, 360}, {distance, 0});
            return cards();
        };
        // The three are evaluated from left to right, so each swipe starts from the page that the
        // one before it has reached.
        const std::string first = cards(), second = swipe(-60), third = swipe(-60);
        EXPECT_TRUE(second != first && third != second && third != first);
        EXPECT_EQ(swipe(60), second);
        EXPECT_EQ(swipe(60), first);
        EXPECT_EQ(director().top(), screen) << "a swipe that begins on a card does not open the card";
    }
}

TEST_F(Handbook, TheCabinetShowsAnExistingPageWhenItsListBecomesShorter)
{
    int summonable = 0;
    // One summonable hero more than fits on a page, so the filtered list has a second page with a
    // single entry. Each stack of shards needs its own uid.
    for (const Value& row : cfg("newsummonbook").items())
        if (++summonable <= TujianUI::perPage + 1)
            sProps.AddPropsByUid(std::to_string(summonable), row["herofragment"], row["herofragmentnum"].number());
    ASSERT_TRUE(screens::push("tujianCabinet"));
    steps(5);
    TujianUI& cabinet = dynamic_cast<TujianUI&>(*director().top());
    cabinet.printBtnClick(TujianUI::Recruitable);
    ASSERT_EQ(cabinet.shownRecords().size(), TujianUI::perPage + 1U);
    // Goes to that second page before the list changes underneath it.
    dynamic_cast<Widget&>(childNode(*cabinet.findDeep("down_btn"), "arrow")).tap();
    sProps = ServerList();
    cabinet.dispatchEvent("refreshUI", {});
    EXPECT_GT(cabinet.shownRecords().size(), TujianUI::perPage + 1U) << "all heroes are listed if none can be summoned";
    // A hidden up button shows that the cabinet has gone back to the first page.
    EXPECT_FALSE(cabinet.findDeep("up_btn")->visible());
}

TEST_F(Handbook, HeroesOfTheLineUpAreNotNew)
{
    signIn();
    addHero(golden, "7");
    // The line-up names heroes by uid, so this must match the uid given above.
    sPVEEmbattle = Value::list({"7"});
    // This Value shares its data with the list, so the loop can both mark the hero as new again
    // and see the screens remove the mark.
    const Value hero = sMercenaryData.getItemByMember("id", golden);
    for (const char* scene : {"tujianScene", "tujianCabinet"}) {
        hero.set("IsNew", 1);
        ASSERT_TRUE(screens::push(scene));
        steps(20);
        EXPECT_EQ(hero["IsNew"].integer(), 0) << scene;
    }
    // The mark is removed on the client alone.
    EXPECT_EQ(requestCount(CLI_TUJIAN_CANCEL_NEW_FLAG), 0) << "the player has not looked at the hero yet";
    hero.set("IsNew", 1); // the server's record has been loaded again, for example after the connection was lost
    static_cast<baseScene&>(*director().top()).dispatchEvent("refreshUI", {});
    EXPECT_FALSE(find("have_node")->visible()) << "the tab must not count this hero as new";
}

TEST_F(Handbook, TheSummoningEffectEndsByItselfOrWithATap)
{
    for (const int role : {common, silver, golden}) {
        for (const bool taps : {false, true}) {
            Tujian_role_card& card = createWidget<Tujian_role_card>(*director().top());
            card.initRoleItemUI(GET_CALL_ROLE_DATA(role));
            // A hero who is not yet summoned is shown in grey, and the effect has to bring the
            // colours back in full.
            EXPECT_TRUE(card.item().descendantsGrey()) << role;
            int calls = 0;
            card.zhaohuanEffect([&] { ++calls; });
            steps(10);
            EXPECT_EQ(calls, 0) << role;
            // finishEffect() tells whether there was an effect to end. After that, or once the
            // effect has run out, it must return false.
            if (taps)
                EXPECT_TRUE(card.finishEffect());
            else
                EXPECT_TRUE(until([&] { return calls > 0; }, 6)) << role;
            EXPECT_FALSE(card.finishEffect());
            for (const Ref<Node>& part : card.item().children())
                EXPECT_FALSE(part->grey() || part->descendantsGrey()) << role << part->name();
            EXPECT_EQ(card.item().scaleX(), 1);
            // Waits long enough for a late second call: ending the effect by a tap must not let
            // the callback run again.
            steps(60);
            EXPECT_EQ(calls, 1) << role;
            card.node().remove();
        }
    }
}

TEST_F(Handbook, ATrophyCardLeadsToTheWorldBoss)
{
    signIn();
    // The boss is opened by level, so the role gets the experience that the table lists for level
    // 45.
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 45)["exp"].number()); });
    director().push(make<tujianScene>());
    steps(10);
    screens::show("tujian_role_showUI", Value::record({{"card", 31020}}));
    steps(15);
    EXPECT_FALSE(isTextShown("999"));
    // The button that summons other heroes takes the player to the boss for this one.
    tapOn("zhaohuan_btn");
    steps(5);
    EXPECT_EQ(director().top()->name(), "worldBossScene");
}

TEST_F(Handbook, ShardsSummonAHeroAndARefusalDoesNot)
{
    signIn();
    const Value row = cfg("newsummonbook", 5), uid = "7";
    // Looks up the hero afresh on each call, because the list changes while the case runs.
    const auto owned = [&] { return sMercenaryData.getItemByMember("id", row["heroid"].id()).isRecord(); };
    director().push(make<tujianScene>());
    steps(10);
    const auto open = [&] {
        screens::show("tujian_role_showUI", Value::record({{"card", row["heroid"]}}));
        steps(15);
        return onTop<tujian_role_showUI>();
    };
    tujian_role_showUI* popup = open();
    ASSERT_TRUE(popup && popup->isOpen());
    Widget& call = dynamic_cast<Widget&>(*popup->findDeep("zhaohuan_btn"));
    // The player has no shards yet, so this tap must be answered on the client without a request.
    call.tap();
    EXPECT_TRUE(onTop<rolegrow::equipInfoUI>() && gNet.queuedRequests() == 0)
        << "without shards, a window must show where to find them";
    onTop<rolegrow::equipInfoUI>()->remove();
    // Adds the shards only to the client's data, so the server will refuse to summon the hero.
    sProps.AddPropsByUid(uid, row["herofragment"], row["herofragmentnum"].number());
    call.tap();
    // The button is locked while the request is under way and must be released by a refusal too,
    // or the player could not try again.
    EXPECT_FALSE(call.touchable());
    EXPECT_TRUE(until([&] { return call.touchable(); }, 3));
    EXPECT_FALSE(owned());
    EXPECT_FALSE(popup->card().finishEffect()) << "no hero is summoned";

    // Now the server has the shards as well, so the same tap succeeds.
    changeRole([&](server::Player& role) { role.give(row["herofragment"], row["herofragmentnum"].number()); });
    call.tap();
    // The first part of the card turns grey when the effect has begun. By then the hero must
    // already be in the client's list.
    EXPECT_TRUE(until([&] { return popup->card().item().children().front()->grey(); }, 3));
    EXPECT_TRUE(owned());
    // Reloads all user data in the middle of the effect, which would normally refresh the open
    // window.
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}})); // as at midnight
    steps(30);
    EXPECT_TRUE(onTop<tujian_role_showUI>()) << "the new hero's effect must not be cut short";
    EXPECT_TRUE(until([&] { return !onTop<tujian_role_showUI>(); }, 6)) << "the window must close by itself";
    steps(3);
    // The scene below must have sorted its list again: the hero just summoned is the only owned
    // one and so comes first.
    const auto& heroes = static_cast<tujianScene&>(*director().top()).roleBriefData();
    EXPECT_EQ(heroes.front().roleId.integer(), row["heroid"].integer());
}

TEST_F(Handbook, APopupCountsWhatThePlayerHasGotOnAnotherScreen)
{
    signIn();
    const Value hero = cfg("newsummonbook", 5), creature = 10109;
    for (const bool isHero : {true, false}) {
        director().replace(make<baseScene>());
        steps(5);
        isHero ? screens::show("tujian_role_showUI", Value::record({{"card", hero["heroid"]}}))
               : screens::show("tujian_life_showUI", Value::record({{"id", creature}}));
        steps(30);
        // The popup stays in its scene while another one covers it, so this reference remains
        // valid until the check at the end.
        const auto& summon = dynamic_cast<const Widget&>(*visibleNode("zhaohuan_btn"));
        ASSERT_FALSE(summon.bright());
        sceneFun.pushScene(make<baseScene>());
        steps(5);
        // Gives exactly the price while the popup is covered. It has to count again when its scene
        // returns.
        changeRole([&](server::Player& role) {
            isHero ? role.give(hero["herofragment"], hero["herofragmentnum"].number())
                   : role.give(server::Dust, cfg("hLife", creature)["cost_stive"].number());
        });
        sceneFun.popScene();
        steps(15);
        EXPECT_TRUE(summon.bright()) << (isHero ? "hero" : "creature");
    }
}

TEST_F(Handbook, ARewardShowsWhetherItsHeroIsNew)
{
    addHero(golden, "7");
    // The panel is added to the scene by hand and held by a Ref, so it can still be examined after
    // it has taken itself off.
    const auto open = [&](const Value& argument) {
        const Ref<Node> box = screens::panel("get_reward_effect", argument);
        director().top()->add(box);
        steps(2);
        return box;
    };
    const Value pairs = Value::list({Value::list({48, 500}), Value::list({goldenCard, 1})});
    // The hero is in the client's list in both rounds. Only RoleNum differs, so the box must go by
    // that number.
    for (const bool isOwned : {true, false}) {
        const Ref<Node> box = open(Value::record({{"list", pairs}, {"RoleNum", isOwned ? 1 : 0}}));
        Node& sure = *box->findDeep("Button_Sure");
        EXPECT_TRUE(until([&] { return sure.visible(); }, 6));
        EXPECT_EQ(box->findDeep("Image_yifenjie") != nullptr, isOwned);
        box->remove();
        step();
    }
    const Ref<Node> box = open(Value::record({{"list", Value::list({Value::list({48, 500})})}}));
    // The panel has no parent any more, as it gave way to the normal box, whose button is named
    // ButtonSure without the underscore.
    EXPECT_FALSE(box->parent()) << "without a hero, the normal reward box opens";
    EXPECT_TRUE(director().top()->findDeep("ButtonSure"));
}

// The pack contains a hero that the player has, a new one, and the new one again. The first and the last card turn to
// dust.
TEST_F(Handbook, APackShowsNewHeroesAndTurnsKnownOnesToDust)
{
    const auto card = [](int id, int count = 1) { return Value::record({{"id", id}, {"count", count}}); };
    const auto reveal = [&](const Value& argument) {
        screens::show("open_callbook", argument);
        return onTop<openCallBookUI>();
    };
    addHero(silver, "7");
    gROLEDATA.ensureRecord("RoleData").set("FenChen", 1000);
    // Has to follow addHero(): it notes which heroes are known before the pack is opened. Golden
    // is not among them, so its first card is new, and the screen itself must remember it for the
    // second.
    storeOwnedCards();
    const int silverCard = static_cast<int>(cfg("rolelist", silver)["stone_id"].integer());
    // One silver card and one golden card turn to dust, each for the quantity in its object row.
    const double dust = cfg("object", silverCard)["quantity"].number() + cfg("object", goldenCard)["quantity"].number();
    gPLAYER.getFinishTaskInfo(1).set(cfg("commondata")["NewbieEndTask"]["value"].toText(), 1);
    // Carries the time of one round into the next. Without taps the cards must be done within 40
    // seconds, and with taps strictly sooner than that.
    int longest = 40;
    for (const bool taps : {false, true}) {
        gChengJiuFinshList = Value::list({NEWBIE_END_CHENGJIU});
        openCallBookUI* cards = reveal(Value::record({{"look", packs::Violet},
            {"list", Value::list({card(silverCard), card(goldenCard), card(goldenCard)})}}));
        int seconds = 0;
        // Thirty steps count as one second.
        for (; !cards->canBeClosed() && seconds < longest; ++seconds) {
            steps(30);
            // Tries each second to show the waiting announcement. It must stay in the list until
            // the screen is closed.
            sceneFun.current()->UpdateChengJiu();
            if (taps)
                cards->skipEffects();
        }
        EXPECT_EQ(gChengJiuFinshList.size(), 1u) << "no announcement may cover the cards";
        EXPECT_TRUE(cards->canBeClosed());
        EXPECT_LT(seconds, longest);
        longest = seconds;
        steps(30);
        // Both rounds expect the same sum, so showing the cards must not add the dust to the
        // stored 1000.
        EXPECT_EQ(dynamic_cast<Label&>(*cards->findDeep("fenchen_txt")).text(), Value(1000 + dust).toText());
        dynamic_cast<Widget&>(*cards->findDeep("finish_btn")).tap();
        steps(60);
        EXPECT_FALSE(onTop<openCallBookUI>());
        EXPECT_TRUE(gChengJiuFinshList.empty());
    }

    const Value thirty = Value::list();
    // Thirty cards, with the hero at index 12 and the unknown card at index 20. The others are the
    // same object in amounts from 10 to 39.
    for (int at = 0; at < 30; ++at)
        // 99999999 is an unknown card.
        thirty.push(at == 12 ? card(goldenCard) : at == 20 ? card(99999999) : card(48, 10 + at));
    longest = 40;
    for (const bool taps : {false, true}) {
        // Starts each round without any hero, so the golden card is new both times.
        sMercenaryData = ServerList();
        storeOwnedCards();
        openCallBookUI* cards = reveal(Value::record({{"look", packs::TenViolet}, {"list", thirty}}));
        int seconds = 0;
        for (; !cards->canBeClosed() && seconds < longest; ++seconds) {
            steps(30);
            if (taps)
                tapOn("listview"); // taps on the cards must speed up their animation
        }
        EXPECT_LT(seconds, longest);
        longest = seconds;
        EXPECT_TRUE(cards->findDeep("ok")->visible());
        cards->remove();
        step();
    }
}

TEST_F(Handbook, ThePackThatWasBoughtIsOpened)
{
    signIn();
    changeRole([](server::Player& role) { role.give(server::Diamonds, 5000); });
    // Chooses the page on which the mall opens, so it must be set before the scene is made.
    QUICK_VIP = MALL_PAGE_TYPE::ADVICE;
    director().push(make<mallScene>());
    steps(3);
    const auto& page = *static_cast<mallScene&>(*director().top()).pageAs<tuijianUI>(MALL_PAGE_TYPE::ADVICE);
    const auto buy = [&](const char* face) {
        dynamic_cast<Widget&>(*page.findDeep("ban2")->findDeep(face)->find("buy")).tap();
    };
    // Returns null if no pack opens in time, which the caller has to check.
    const auto cards = [&] {
        return until([&] { return onTop<openCallBookUI>() != nullptr; }, 10) ? onTop<openCallBookUI>() : nullptr;
    };
    const double diamonds = gPLAYER.getKeJin();
    const double one = cfg("recommend", 2)["cost"].number(), ten = cfg("recommend", 5)["cost"].number();
    // The first single pack is free and the second costs its price, although both are bought with
    // the same button. The pack of ten ends with another button, "ok".
    for (const auto& [face, price, end] :
        {std::tuple{"one", 0.0, "finish_btn"}, {"one", one, "finish_btn"}, {"three", ten, "ok"}}) {
        const double before = gPLAYER.getKeJin();
        const auto heroes = sMercenaryData.getItemsNum();
        buy(face);
        openCallBookUI* opened = cards();
        ASSERT_TRUE(opened) << price;
        EXPECT_EQ(gPLAYER.getKeJin(), before - price);
        // Only the paid single pack may come without a new hero.
        EXPECT_TRUE(price == one || sMercenaryData.getItemsNum() > heroes) << "this pack must contain a new hero";
        Widget& button = dynamic_cast<Widget&>(*opened->findDeep(end));
        // Quick taps where the button will appear skip the effects, but must not close the screen.
        const auto tapUntilShown = [&] {
            if (opened->canBeClosed())
                return true;
            // Sends a real press and release to the place of the button instead of calling tap(),
            // so whatever lies on top there receives them.
            for (const Director::Pointer pointer : {Director::Pointer::Down, Director::Pointer::Up})
                director().sendPointer(pointer, button.centreInScreenSpace());
            return false;
        };
        EXPECT_TRUE(until(tapUntilShown, 60)) << price;
        button.tap();
        steps(40);
    }
    buy("three"); // the player has too few diamonds now
    steps(30);
    EXPECT_FALSE(onTop<openCallBookUI>());
    // The refused purchase must not have cost anything.
    EXPECT_EQ(gPLAYER.getKeJin(), diamonds - one - ten);
}

TEST_F(Handbook, EachOrangeBookBringsTheSureHeroOneBookCloser)
{
    signIn();
    // Sets the first number of each book to 5 in both records. The Values share their data with
    // the originals, so the changes reach them.
    for (const Value& books : {player().buff()["ZhaoHuanShu"], ZhaohuanshuList.value()})
        for (const Value& book : books.items())
            book.set(0, 5);
    const auto openBook = [this](packs::Kind kind) {
        gNet.SendPack(Value::record({{"cmd", CLI_ZHAOHUANSHU_CHOUQU}, {"id", kind}}));
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    };
    // Opens the window anew for each reading, because the number has to come from the current
    // data.
    const auto shownDistance = [this] {
        Node* const box = screens::show("tujianZhaohuanshuUI");
        steps(2);
        const std::string text = dynamic_cast<const AtlasLabel&>(*box->findDeep("num__")).text();
        box->remove();
        return std::stoi(text);
    };
    openBook(packs::Orange); // the first one always has a hero
    const int distance = shownDistance();
    // Only orange books count towards the sure hero, so a violet one leaves the distance as it
    // was.
    openBook(packs::Violet);
    EXPECT_EQ(shownDistance(), distance);
    openBook(packs::Orange);
    EXPECT_EQ(shownDistance(), distance - 1);
}

TEST_F(Handbook, TheGiftOfTheFirstEveningWaitsUntilItIsTaken)
{
    signIn();
    EXPECT_FALSE(hasUnopenedNewbiePack());
    // An entry of 0 means that the gift is waiting, while no entry at all means that there is
    // none. The server and the client must both have it.
    changeRole([](server::Player& role) { role.role().ensureRecord("TrunkTaskFinished").set("130", 0); });
    gPLAYER.getFinishTaskInfo(1).set("130", 0);
    ASSERT_TRUE(hasUnopenedNewbiePack());
    screens::show("tuijiangoumaiUI");
    EXPECT_TRUE(until([&] { return onTop<openCallBookUI>() != nullptr; }, 10));
    EXPECT_FALSE(hasUnopenedNewbiePack());
    // A weak reference becomes empty when the window is gone, and does not itself keep the window
    // alive.
    const Weak<Node> second(screens::show("tuijiangoumaiUI"));
    EXPECT_TRUE(until([&] { return !second; }, 10)) << "a refused gift must not cover the screen forever";
}

TEST_F(Handbook, ACreatureCostsDustAndGivesStrengthWhileItIsActive)
{
    constexpr int dragon = 10109;
    signIn();
    // The player has just enough dust to summon the creature, and just enough insight to activate it. Players get more
    // insight at higher levels.
    const Value price = cfg("hLife", dragon);
    int level = 1;
    // Finds the lowest level whose insight covers the cost of activating the creature.
    while (cfg("roleLevel", level)["yueLi"].number() < price["cost_yueli"].number())
        ++level;
    changeRole([&](server::Player& role) {
        role.give(server::Dust, price["cost_stive"].number());
        role.addExp(role.tables("roleLevel", level)["exp"].number());
    });
    // Calculates the strength from the current data on each call. The same input gives exactly the
    // same number, so it can be compared for equality later.
    const auto strength = [] { return RoleAttribute({}, gCon.role_attributeCalculate_mainRole).getForceValue(); };
    const double before = strength();
    director().push(make<TujianUI>(TujianUI::Creatures));
    steps(3);
    TujianUI& cabinet = static_cast<TujianUI&>(*director().top());
    ASSERT_EQ(cabinet.shownRecords().size(), cfg("hLife").size());
    EXPECT_EQ(cabinet.shownRecords()[0]["jsonData"]["rarity"].integer(), 3);
    // Returns the health that creatures give to the main role, as the cabinet shows it.
    const auto shownBonus = [&cabinet] {
        cabinet.changeTab(TujianUI::Bonuses);
        dynamic_cast<Widget&>(*cabinet.findDeep("tisheng_1")).tap();
        const Node* health = cabinet.findDeep("base_node")->findPath("ProjectNode_1/panel/ListView");
        const std::string text = child<Label>(*health, "Text_6").text();
        // Goes back to the creatures, as the checks on shownRecords() need that tab.
        cabinet.changeTab(TujianUI::Creatures);
        return text;
    };
    // The closing bracket belongs to the text of the label.
    EXPECT_EQ(shownBonus(), "+0)");
    screens::show("tujian_life_showUI", Value::record({{"id", dragon}}));
    steps(15);
    // Waits until the button can really be tapped, because a running effect may hide or lock it.
    const auto press = [&](const char* group, const char* button) {
        Widget& pressed = dynamic_cast<Widget&>(*onTop<tujian_life_showUI>()->findDeep(group)->find(button));
        EXPECT_TRUE(until([&] { return pressed.visibleInTree() && pressed.touchable(); }, 6)) << button;
        pressed.tap();
    };
    press("zhaohuan_node", "zhaohuan_btn");
    EXPECT_TRUE(until([] { return canActivate(ownedCreature(dragon)); }, 6))
        << "the creature must be ready to be activated";
    // Reloads the user data during the summoning effect. The node for activating must stay hidden
    // until the effect is over.
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}})); // as at midnight
    steps(15);
    EXPECT_FALSE(visibleNode("jihuo_node")) << "the new creature's effect must not be cut short";
    press("jihuo_node", "active_btn");
    // Summoning alone gives no strength. It rises when the creature is activated and must return
    // to the exact old value when that is cancelled.
    EXPECT_TRUE(until([&] { return strength() > before; }, 3));
    EXPECT_FALSE(canActivate(ownedCreature(dragon)));
    EXPECT_NE(shownBonus(), "+0)");
    press("jihuo_node", "cancle_btn");
    EXPECT_TRUE(until([&] { return strength() == before; }, 3));
    steps(90);
    onTop<tujian_life_showUI>()->close();
    steps(30);
    // With no creature owned, the list began with the highest rarity. Now the owned one leads.
    EXPECT_EQ(cabinet.shownRecords()[0]["jsonData"]["id"].integer(), dragon)
        << "creatures that the player has come first";
}

TEST_F(Handbook, TheTopBarExplainsDustButNotReputation)
{
    const Value role = gROLEDATA.ensureRecord("RoleData");
    role.set("FenChen", 5280);
    role.set("ShengWang", 3420);
    TopBar& bar = createWidget<TopBar>(*director().top());
    bar.node().setPosition(400, 480);
    bar.updateInfo();
    EXPECT_TRUE(isTextShown("5280") && isTextShown("3420"));
    tapOn("Panel_shengwang");
    steps(20);
    // A tap on the reputation must open nothing. This is checked first, while no panel from the
    // dust is open.
    EXPECT_FALSE(visibleNode("PanelBase"));
    tapOn("Panel_FenChen");
    steps(20);
    EXPECT_TRUE(visibleNode("PanelBase"));
}

TEST_F(Handbook, ADishIsLimitedByItsScarcestMaterial)
{
    // Nine pieces of each would be enough for 4, 3, 2 and 1 dishes, so the fourth material limits
    // the result to 1.
    const Value recipe = cfg("cooking", 1); // needs 2, 3, 4 and 5 pieces of its four materials
    EXPECT_EQ(CookingSum(recipe), 0);
    for (int at = 1; at <= 4; ++at)
        sProps.AddPropsByUid(at, recipe[format("material%d_id", at)], 9);
    EXPECT_EQ(CookingSum(recipe), 1);
    ASSERT_EQ(processData().size(), 3u);
    EXPECT_TRUE(processData()[0].locked);
    // Recipe 2 is now known, so it moves to the front of the list and is unlocked.
    CookingData.set("2", Value::record({{"type", 1}, {"IsNew", 1}, {"skill_exp", 40}}));
    EXPECT_EQ(processData()[0].row["id"].integer(), 2);
    EXPECT_FALSE(processData()[0].locked);
    // The fixture does not reset this global list, so the case has to empty it itself.
    CookingData.clear();
}

} // namespace
