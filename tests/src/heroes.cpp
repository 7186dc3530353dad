#include "tests/src/seentext.h"
#include "tests/src/world.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "init.h"
#include "scene/base/basescene.h"
#include "scene/common/roleheadicon.h"
#include "scene/common/skillicon.h"

namespace {

constexpr int shieldBearer = 31001, warrior = 400, fireball = 3100402;

struct Heroes : World {
    Heroes()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
    }
    template <class T> T& one(Vec2 place = {640, 360})
    {
        T& widget = createWidget<T>(*director().top());
        widget.node().setPosition(place);
        step();
        return widget;
    }
    static void pointer(Director::Pointer what, const Node& node) { director().pointer(what, node.centreOnScreen()); }
    static int stars(const Node& head)
    {
        int seen = 0;
        for (int star = 1; star <= 7; ++star)
            seen += child(head, format("Star%d", star)).visible();
        return seen;
    }
};

TEST_F(Heroes, aHeadShowsWhatIsKnown)
{
    roleHeadIcon& icon = one<roleHeadIcon>();
    const Node& base = icon.base();
    icon.setInfo(shieldBearer);
    EXPECT_TRUE(child(base, "Frame_QualityStage").visible());
    EXPECT_TRUE(child(base, "Frame_Rarity").visible()) << "the row's";
    EXPECT_FALSE(child(base, "SpriteLevelBg").visible());
    EXPECT_EQ(stars(base), 0);

    icon.setInfo(shieldBearer, 12, 5, 1, 9);
    EXPECT_EQ(child<Label>(base, "TextLevel").text(), "12");
    EXPECT_EQ(stars(base), 7);
    EXPECT_TRUE(base.find("ui_0267"));
    icon.setQualityStage(4, 1);
    icon.setLevel({});
    icon.setStarLv(0);
    steps(2);
    EXPECT_FALSE(base.find("ui_0267"));
    EXPECT_FALSE(child(base, "TextLevel").visible());
    EXPECT_EQ(stars(base), 0);
}

TEST_F(Heroes, aTappedHeadOpensTheCardWhenAsked)
{
    static Value asked;
    screens::addPanel("tujian_role_showUI", [](const Value& with) -> Ref<Node> {
        asked = with;
        return make<Node>();
    });
    roleHeadIcon& icon = one<roleHeadIcon>();
    icon.setInfo(shieldBearer);
    std::string heard;
    icon.addClickCallFun([&heard](roleHeadIcon& tapped, TouchPhase phase) { heard += tapped.roleId().shown() + (phase == TouchPhase::Ended ? "! " : " "); });
    const auto tap = [&] {
        pointer(Director::Pointer::Down, icon.base());
        step();
        EXPECT_EQ(child(icon.base(), "SpriteSelect").visible(), icon.base().touchable());
        pointer(Director::Pointer::Up, icon.base());
        steps(2);
        EXPECT_FALSE(child(icon.base(), "SpriteSelect").visible());
    };
    tap();
    EXPECT_EQ(heard, "31001 31001! ");
    EXPECT_TRUE(asked.missing());
    icon.showRoleInfo();
    icon.clickEnable(false);
    tap();
    EXPECT_TRUE(asked.missing());
    icon.clickEnable(true);
    tap();
    EXPECT_EQ(asked["card"]["jsonData"]["id"].integer(), shieldBearer);
    EXPECT_EQ(asked["calltype"].integer(), 2) << "to look at";
}

TEST_F(Heroes, aReusedHeadForgetsTheOutfitBefore)
{
    mainRoleHeadIcon& icon = one<mainRoleHeadIcon>();
    icon.setRoleId(warrior);
    const Node &base = child(icon.node(), "Base"), &plain = child(base, "Icon"), &outfit = child(base, "NodeOutfit");
    for (const int worn : {2, 3, 0}) {
        icon.setHuanHua(warrior, worn);
        step();
        EXPECT_EQ(outfit.children().size(), worn ? 1u : 0u) << worn;
        EXPECT_EQ(plain.visible(), worn == 0) << worn;
    }
}

TEST_F(Heroes, aSkillIconHidesWithoutASkill)
{
    skillIcon& icon = one<skillIcon>();
    const Node& picture = child(icon.item(), "skill_img");
    icon.initSkillInfo(0);
    EXPECT_FALSE(icon.node().visible());
    icon.initSkillInfo(fireball);
    EXPECT_TRUE(icon.node().visible() && picture.visible());
    icon.initSkillInfo(99999999);
    EXPECT_TRUE(icon.node().visible());
    EXPECT_FALSE(picture.visible());
    icon.initMonsterSkillInfo(92002);
    EXPECT_TRUE(picture.visible());
    icon.initFriendSkillInfo(23, 300);
    EXPECT_EQ(icon.id().integer(), cfg("leaderrandomskill", 2)["300skill"].integer()) << "11 rows";
}

} // namespace
