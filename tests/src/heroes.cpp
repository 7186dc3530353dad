/*
 * Drives the hero widgets through their setters and through simulated touches, and reads the
 * outcome from the nodes they show. The `Heroes` fixture builds the game and puts a bare scene in
 * front, a test adds its widget to that scene, and frames are run where a change or a touch needs
 * them before the checks. Parts are looked up by the names they have in the layouts, so renaming a
 * node there breaks the test that reads it. Several tests reuse one widget for a series of inputs,
 * which also proves that nothing is left over from the input before.
 */
#include "tests/src/temporaryscreen.h"
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "init.h"
#include "rules/gameconfigdata.h"
#include "scene/base/basescene.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/bubblingdialogue.h"
#include "scene/common/heroes/bufficon.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/skillinfo.h"
#include "scene/common/heroes/tujianrole.h"

#include "base/json.h"

namespace {

// Rows of the game's tables, so the expected names and frames below depend on that data. `warrior`
// is also the RoleType in the role data of the card test, where the card must show the player's
// own name instead of the one in the table.
constexpr int shieldBearer = 31001, warrior = 400, fireball = 3100402;

struct Heroes : GameTest {
    Heroes()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
    }
    // The position is set before the frame runs, so the widget has already been through one frame
    // at its final place when the caller gets it.
    template <class T> T& createOnTop(Vec2 place = {640, 360})
    {
        T& widget = createWidget<T>(*director().top());
        widget.node().setPosition(place);
        step();
        return widget;
    }
    // The centre is worked out anew at each call, so a node that moves between Down and Up is also
    // released at its new centre. Callers run a frame afterwards before they read the result.
    static void pointer(Director::Pointer what, const Node& node)
    {
        director().sendPointer(what, node.centreInScreenSpace());
    }
    // Looks at Star1 to Star7 and adds up the visible ones, so the result ranges from 0 to 7.
    static int stars(const Node& head)
    {
        int visible = 0;
        for (int star = 1; star <= 7; ++star)
            visible += child(head, format("Star%d", star)).visible();
        return visible;
    }
};

TEST_F(Heroes, AHeadShowsOnlyWhatIsKnown)
{
    roleHeadIcon& icon = createOnTop<roleHeadIcon>();
    const Node& base = icon.base();
    // With the id alone, the level and the stars count as unknown and stay hidden, while the
    // frames that the table can fill are shown.
    icon.setInfo(shieldBearer);
    EXPECT_TRUE(child(base, "Frame_QualityStage").visible());
    EXPECT_TRUE(child(base, "Frame_Rarity").visible()) << "without a given rarity, the one in the table must be shown";
    EXPECT_FALSE(child(base, "SpriteLevelBg").visible());
    EXPECT_EQ(stars(base), 0);

    // The last argument asks for 9 stars, but a head has only seven, so all seven light up and the
    // rest is dropped.
    icon.setInfo(shieldBearer, 12, 5, 1, 9);
    EXPECT_EQ(child<Label>(base, "TextLevel").text(), "12");
    EXPECT_EQ(stars(base), 7);
    EXPECT_TRUE(base.find("ui_0267"));
    // Each value is now changed by its own setter on the same head. An empty level must hide the
    // label instead of leaving 12 there, and the effect that came with 5, 1 must be gone with 4,
    // 1.
    icon.setQualityStage(4, 1);
    icon.setLevel({});
    icon.setStarLv(0);
    steps(2);
    EXPECT_FALSE(base.find("ui_0267"));
    EXPECT_FALSE(child(base, "TextLevel").visible());
    EXPECT_EQ(stars(base), 0);
}

TEST_F(Heroes, ATappedHeadOpensTheCardIfThatIsSwitchedOn)
{
    Value shownCard;
    const TemporaryScreen card("tujian_role_showUI", screens::MakeNode([&shownCard](const Value& with) {
        shownCard = with;
        return make<Node>();
    }));
    roleHeadIcon& icon = createOnTop<roleHeadIcon>();
    icon.setInfo(shieldBearer);
    std::string events;
    // Writes the id with "! " for Ended and with a plain space for every other phase, so a full
    // tap on this head gives "31001 31001! ".
    icon.addClickCallFun([&events](roleHeadIcon& tapped, TouchPhase phase) {
        events += tapped.roleId().toText() + (phase == TouchPhase::Ended ? "! " : " ");
    });
    // The highlight is compared with touchable(), so the same steps serve for an enabled and a
    // disabled head. After the finger is lifted the highlight must be off in both cases.
    const auto tap = [&] {
        pointer(Director::Pointer::Down, icon.base());
        step();
        EXPECT_EQ(child(icon.base(), "SpriteSelect").visible(), icon.base().touchable());
        pointer(Director::Pointer::Up, icon.base());
        steps(2);
        EXPECT_FALSE(child(icon.base(), "SpriteSelect").visible());
    };
    tap();
    EXPECT_EQ(events, "31001 31001! ");
    EXPECT_TRUE(shownCard.missing());
    // Neither condition is enough alone: the first tap had touches but no showRoleInfo(), this one
    // has showRoleInfo() but no touches, and only the third has both.
    icon.showRoleInfo();
    icon.clickEnable(false);
    tap();
    EXPECT_TRUE(shownCard.missing());
    icon.clickEnable(true);
    tap();
    EXPECT_EQ(shownCard["card"].integer(), shieldBearer);
    EXPECT_EQ(shownCard["calltype"].integer(), 2) << "2 means that the card is only shown";
}

TEST_F(Heroes, AReusedHeadDoesNotShowTheLastOutfit)
{
    mainRoleHeadIcon& icon = createOnTop<mainRoleHeadIcon>();
    icon.setRoleId(warrior);
    const Node &base = child(icon.node(), "Base"), &plain = child(base, "Icon"), &outfit = child(base, "NodeOutfit");
    // The order matters: 3 after 2 must replace the outfit, not add a second child, and 0 must
    // empty the holder and bring the plain icon back.
    for (const int worn : {2, 3, 0}) {
        icon.setHuanHua(warrior, worn);
        step();
        EXPECT_EQ(outfit.children().size(), worn ? 1u : 0u) << worn;
        EXPECT_EQ(plain.visible(), worn == 0) << worn;
    }
}

TEST_F(Heroes, ASkillIconHidesWithoutASkill)
{
    skillIcon& icon = createOnTop<skillIcon>();
    const Node& picture = child(icon.item(), "skill_img");
    // Id 0 means no skill and hides the whole icon. An id that the table lacks, as further below,
    // keeps the icon and hides only its picture.
    icon.initSkillInfo(0);
    EXPECT_FALSE(icon.node().visible());
    icon.initSkillInfo(fireball);
    EXPECT_TRUE(icon.node().visible() && picture.visible());
    icon.initSkillInfo(99999999);
    EXPECT_TRUE(icon.node().visible());
    EXPECT_FALSE(picture.visible());
    // Comes right after the unknown id, so it also checks that a hidden picture returns.
    icon.initMonsterSkillInfo(92002);
    EXPECT_TRUE(picture.visible());
    // Numbers wrap round the table: 23 % 11 is 1, counted from zero, which is row 2. The second
    // argument picks the column, here "300skill".
    icon.initFriendSkillInfo(23, 300);
    EXPECT_EQ(icon.id().integer(), cfg("leaderrandomskill", 2)["300skill"].integer())
        << "the table has 11 rows, so number 23 is its second one";
}

TEST_F(Heroes, ATipIsAsHighAsItsText)
{
    skillInfo& info = createOnTop<skillInfo>();
    const Node& text = child(info.panel(), "PanelCon");
    info.setInfo(20001, 1, 200); // shows a text of three lines
    const double three = info.panel().height();
    // The panel is the text plus a fixed 70, so its height follows the text. `three` is a copy
    // that the shorter talent text is compared with.
    EXPECT_EQ(three, text.children().front()->height() + 70);
    info.settalentInfo(4011, 5, 3);
    step();
    EXPECT_TRUE(isTextShown("(未解锁)"));
    EXPECT_LT(info.panel().height(), three);
    // The new text must replace the old one in the container, not stack up beside it.
    EXPECT_EQ(text.children().size(), 1u);
    info.settalentInfo(4011, 5, 0);
    step();
    EXPECT_FALSE(isTextShown("(未解锁)"));
}

TEST_F(Heroes, ABuffIconShrinksWhileItIsPressed)
{
    buffIcon& icon = createOnTop<buffIcon>();
    icon.setInfo(1);
    const Node& picture = child(child(icon.node(), "Base"), "Icon");
    // Multiplies size by scale, so the check holds whichever of the two the icon changes. Pressed,
    // it is 45, which is 90% of 50.
    const auto shownWidth = [&picture] { return picture.width() * picture.scaleX(); };
    std::string events;
    icon.addClickCallFun([&events](buffIcon& pressed, TouchPhase phase) {
        events += pressed.buffId().toText() + (phase == TouchPhase::Began ? "down " : "up ");
    });
    EXPECT_DOUBLE_EQ(shownWidth(), 50);
    pointer(Director::Pointer::Down, icon.node());
    step();
    EXPECT_DOUBLE_EQ(shownWidth(), 45);
    // The callback would write "up " for a Move too, so the single "up " expected below shows that
    // moves are not reported.
    pointer(Director::Pointer::Move, icon.node());
    pointer(Director::Pointer::Up, icon.node());
    step();
    EXPECT_DOUBLE_EQ(shownWidth(), 50);
    EXPECT_EQ(events, "1down 1up ");
}

TEST_F(Heroes, ACardShowsTheNameAndStateOfItsHero)
{
    gROLEDATA = readJson(R"({"RoleData": {"RoleName": "晨曦", "RoleType": 400, "HuanHua": {"Select": 2}}})", "");
    tuJianRole& card = createOnTop<tuJianRole>();
    // Rows 1 and 2 have the same QualityLv and IsNew, but at Stage 1 the "+2" goes away, and a
    // hero in the fight shows that mark instead of the new one. A hero of null is not owned and
    // turns the card grey, while one with Lev 0 hides only the level.
    const struct {
        int id;
        const char *hero, *name;
        bool level, isNew, grey;
        int fights;
    } cases[] = {
        {shieldBearer, R"({"Lev": 12, "Stage": 3, "QualityLv": 2, "IsNew": 1})", "阿岚 +2", true, true, false, 0},
        {shieldBearer, R"({"Lev": 12, "Stage": 1, "QualityLv": 2, "IsNew": 1})", "阿岚", true, false, false, 1},
        {shieldBearer, "null", "阿岚", false, false, true, 0},
        {shieldBearer, R"({"Lev": 0})", "阿岚", false, false, false, 0},
        {warrior, R"({"Lev": 9, "Stage": 1})", "晨曦", true, false, false, 0},
    };
    for (const auto& [id, hero, name, level, isNew, grey, fights] : cases) {
        card.showBaseByGRAY(Value::record({{"jsonData", cfg("rolelist", id)}, {"data", readJson(hero, "")},
            {"isGoBattble", fights}}));
        EXPECT_EQ(child<Label>(child(card.item(), "bottom_img"), "name_txt").text(), name) << hero;
        EXPECT_EQ(child(card.item(), "frame_lv").visible(), level) << hero;
        EXPECT_EQ(child(card.item(), "new_frame_img").visible(), isNew) << hero;
        EXPECT_EQ(child(card.item(), "go_battle").visible(), fights == 1) << hero;
        EXPECT_EQ(card.item().descendantsGrey(), grey) << hero;
    }
}

TEST_F(Heroes, ANameStaysCentredWithAndWithoutAStage)
{
    roleName& name = createOnTop<roleName>({0, 0});
    const auto middle = [&name] { return name.node().x() + name.node().width() / 2; };
    // Stage 4 is set twice because a layout that starts from its last position would drift on the
    // second call. The middle must stay at 36 for the short and the long form.
    for (const int stage : {1, 4, 4}) {
        name.setInfo("塔莎", 3, stage, 30);
        EXPECT_DOUBLE_EQ(middle(), 36) << stage;
        EXPECT_EQ(child(child(name.node(), "ListView"), "Text_Stage").visible(), stage > 1);
    }
}

TEST_F(Heroes, AModelShowsItsFactionAndReactsToTaps)
{
    Panel& place = director().top()->create<Panel>(Size{300, 400});
    place.setPosition(400, 300);
    const auto part = [&place](const Ref<Node>& node, const char* name) {
        node->setName(name);
        place.add(node);
    };
    const auto area = make<Panel>(Size{300, 400});
    area->setTouchable(true);
    part(area, "Panel"), part(make<Sprite>(), "Image_Tribe"), part(make<Sprite>(), "Image_Alliance");
    part(make<Node>(), "ModelPos"), part(make<Label>(), "RoleRace");
    // The binding works on a panel that already exists, so all the named parts are added before
    // it.
    roleModel& shown = binding<roleModel>(place);
    const Value role = Value::record({{"RoleType", warrior}});
    shown.setModelInfo(role);
    const auto* model = dynamic_cast<const roleBase*>(shown.model());
    ASSERT_TRUE(model);
    EXPECT_TRUE(child(place, "Image_Alliance").visible());
    EXPECT_FALSE(child(place, "Image_Tribe").visible());
    // Waits until the model is at rest in "daiji". Otherwise the check after the tap could pass
    // because of some earlier animation.
    ASSERT_TRUE(until([&] { return model->getCurAnimationName() == "daiji"; }, 10));
    pointer(Director::Pointer::Down, *area);
    pointer(Director::Pointer::Up, *area);
    steps(2);
    EXPECT_NE(model->getCurAnimationName(), "daiji");
    EXPECT_TRUE(until([&] { return model->getCurAnimationName() == "daiji"; }, 10));
    shown.setModelInfo(role);
    EXPECT_EQ(shown.model(), model) << "the model must not be created again";
}

TEST_F(Heroes, AnEnemysIconReplacesItsPlaceholder)
{
    const auto placed = make<Panel>(Size{100, 100});
    // The four named parts exist before create() is called, and the ones to be shown are chosen by
    // the type passed to it.
    for (const char* part : {"Image_Normal", "Image_Boss", "Image_BossIcon", "Node_Head"})
        placed->create<Node>().setName(part);
    placed->setPosition(300, 200);
    Node& top = *director().top();
    top.add(placed);
    const Value enemy = 10019;
    const enemyIconUI& icon = enemyIconUI::create(*placed, top, enemy, gCon.EnemyIconType_Boss);
    // The position moves from the placeholder to the icon, and the placeholder itself goes back to
    // the origin.
    EXPECT_EQ(icon.position(), Vec2(300, 200));
    EXPECT_EQ(placed->position(), Vec2(0, 0));
    EXPECT_FALSE(child(*placed, "Image_Normal").visible());
    EXPECT_TRUE(child(*placed, "Image_Boss").visible() && child(*placed, "Image_BossIcon").visible());
    EXPECT_EQ(child(*placed, "Node_Head").children().size(), 1u);
}

TEST_F(Heroes, ASpeechBubbleGrowsWithItsText)
{
    // The widget is in no screen and no frame is run, so setText() has to work out the sizes at
    // once.
    const Ref<Widget> node = makeWidget<bubblingDialogue>(bubbling_type::LM);
    bubblingDialogue& bubble = *node->findAttachment<bubblingDialogue>();
    const Node& body = child(*node, "lm_n");
    const Label& text = child<Label>(body, "Text");
    const Size minimumSize = body.size();
    bubble.setText("好");
    EXPECT_EQ(body.size(), minimumSize);
    // One line's height serves as the unit of the margin: the bubble is two lines wider and one
    // line higher than its text, but no smaller than its first size.
    const double line = text.height();
    bubble.setText("第一行说得很长，比气泡原来的样子要长得多，\n第二行说得短，\n第三行也短。");
    EXPECT_DOUBLE_EQ(body.width(), text.width() + 2 * line);
    EXPECT_DOUBLE_EQ(body.height(), text.height() + line);
    bubble.setText("好");
    EXPECT_EQ(body.size(), minimumSize);
}

} // namespace
