#include "tests/src/seentext.h"
#include "tests/src/world.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "init.h"
#include "scene/first_charge/get_reward_effect.h"
#include "scene/tujian/tujian_role_card.h"
#include "scene/tujian/tujian_role_showui.h"
#include "scene/tujian/tujianscene.h"
#include "tools/commontools.h"

namespace {

constexpr int golden = 31021, silver = 31007, common = 31004, goldenCard = 1316021;

struct Handbook : World {
    Handbook()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
    }
    static void own(int id, const char* uid, int level = 5)
    {
        sMercenaryData.insertItemForKey(uid, Value::record({{"uid", uid}, {"id", id}, {"Lev", level}, {"QualityLv", 1}, {"IsNew", 1}}));
    }
    template <class T> T* onTop() const
    {
        for (const Ref<Node>& node : director().top()->children())
            if (T* found = dynamic_cast<T*>(node.get()))
                return found;
        return nullptr;
    }
};

TEST_F(Handbook, ListsWhoIsThereThenWhoCanComeTheRarerFirst)
{
    own(common, "7");
    const Value rows = cfg("newsummonbook");
    for (const Value& row : rows.items())
        if (row["heroid"].integer() == silver)
            sProps.AddPropsByUid("9", row["herofragment"], row["herofragmentnum"].number());
    const auto heroes = loadRoleData();
    ASSERT_EQ(heroes.size(), rows.size());
    EXPECT_EQ(heroes[0].roleId.integer(), common);
    EXPECT_EQ(heroes[1].roleId.integer(), silver);
    EXPECT_TRUE(heroes[1].isCanCall);
    EXPECT_EQ(heroes[2].rarity, 3);
    EXPECT_EQ(heroes.back().rarity, 1);
}

TEST_F(Handbook, ACardWakesByItsRarityOrAtOnceForWhoTaps)
{
    for (const int role : {common, silver, golden}) {
        for (const bool taps : {false, true}) {
            Tujian_role_card& card = createWidget<Tujian_role_card>(*director().top());
            card.initRoleItemUI(GET_CALL_ROLE_DATA(role));
            EXPECT_TRUE(card.item().greyBelow()) << role;
            int done = 0;
            card.zhaohuanEffect([&] { ++done; });
            steps(10);
            EXPECT_EQ(done, 0) << role;
            if (taps)
                EXPECT_TRUE(card.finishEffect());
            else
                EXPECT_TRUE(until([&] { return done > 0; }, 6)) << role;
            EXPECT_FALSE(card.finishEffect());
            for (const Ref<Node>& part : card.item().children())
                EXPECT_FALSE(part->grey() || part->greyBelow()) << role << part->name();
            EXPECT_EQ(card.item().scaleX(), 1);
            steps(60);
            EXPECT_EQ(done, 1) << role;
            card.node().remove();
        }
    }
}

TEST_F(Handbook, CallsAHeroFromHisShardsAndTakesNoRefusalForAHero)
{
    signIn();
    const Value row = cfg("newsummonbook", 5), uid = "7";
    const auto owned = [&] { return sMercenaryData.getItemByMember("id", row["heroid"].id()).isRecord(); };
    sProps.AddPropsByUid(uid, row["herofragment"], row["herofragmentnum"].number()); // the server knows nothing of them
    director().push(make<tujianScene>());
    steps(10);
    const auto open = [&] {
        screens::show("tujian_role_showUI", Value::record({{"card", row["heroid"]}}));
        steps(15);
        return onTop<tujian_role_showUI>();
    };
    tujian_role_showUI* popup = open();
    ASSERT_TRUE(popup && popup->opened());
    Widget& call = dynamic_cast<Widget&>(*popup->findDeep("zhaohuan_btn"));
    call.tap();
    EXPECT_FALSE(call.touchable());
    EXPECT_TRUE(until([&] { return call.touchable(); }, 3));
    EXPECT_FALSE(owned());
    EXPECT_FALSE(popup->card().finishEffect()) << "nobody wakes";

    change([&](server::Player& role) { role.give(row["herofragment"], row["herofragmentnum"].number()); });
    call.tap();
    EXPECT_TRUE(until([&] { return popup->card().item().children().front()->grey(); }, 3));
    EXPECT_TRUE(owned());
    EXPECT_TRUE(until([&] { return !onTop<tujian_role_showUI>(); }, 6)) << "he goes to the others by himself";
    steps(3);
    const auto& heroes = static_cast<tujianScene&>(*director().top()).roleBriefData();
    EXPECT_EQ(heroes.front().roleId.integer(), row["heroid"].integer());
}

TEST_F(Handbook, ARewardKnowsWhetherItsHeroIsNew)
{
    own(golden, "7");
    const auto open = [&](const Value& with) {
        const Ref<Node> box = screens::panel("get_reward_effect", with);
        director().top()->add(box);
        steps(2);
        return box;
    };
    const Value pairs = Value::list({Value::list({48, 500}), Value::list({goldenCard, 1})});
    for (const bool known : {true, false}) {
        const Ref<Node> box = open(Value::record({{"list", pairs}, {"RoleNum", sMercenaryData.getItemsNum() - !known}}));
        Node& sure = *box->findDeep("Button_Sure");
        EXPECT_TRUE(until([&] { return sure.visible(); }, 6));
        EXPECT_EQ(box->findDeep("Image_yifenjie") != nullptr, known);
        box->remove();
        step();
    }
    const Ref<Node> box = open(Value::record({{"list", Value::list({Value::list({48, 500})})}}));
    EXPECT_FALSE(box->parent()) << "nobody came: the common box";
    EXPECT_TRUE(director().top()->findDeep("ButtonSure"));
}

} // namespace
