/*
 * Tests of what is drawn around fighters: texts for hits and healing, the bars for health and
 * chants, the names of skills and the texts of buffs. Texts for hits are separate nodes on the
 * map's layout, so visibleTexts searches for them there, while looksOf gives access to what
 * belongs to one fighter's visuals. Time passes only through steps, so a text's life is measured
 * in them.
 */
#include "scene/battle/fontmanager.h"
#include "scene/battle/role/drawnvisuals.h"
#include "tests/src/battle/duel.h"

#include "engine/label.h"

namespace {

// Tests of the texts that appear above fighters.
struct Texts : Duel {
    // This must be set before a test creates its fighters, because looksOf needs them to have
    // DrawnVisuals.
    Texts() { battle::pictures = true; }

    // The cast to a reference throws std::bad_cast if the fighter has other visuals, so a wrong
    // setup ends the test at once.
    static const DrawnVisuals& looksOf(const roleBase& role) { return dynamic_cast<const DrawnVisuals&>(*role.visuals); }

    // Joins the pieces of a text in the order of its children. A piece can be one of three kinds
    // of label, and other nodes are skipped.
    static std::string read(const Node& text)
    {
        std::string all;
        for (const Ref<Node>& piece : text.children())
            if (const auto digits = dynamic_cast<const AtlasLabel*>(piece.get()))
                all += digits->text();
            else if (const auto word = dynamic_cast<const BitmapLabel*>(piece.get()))
                all += word->text();
            else if (const auto label = dynamic_cast<const Label*>(piece.get()))
                all += label->text();
        return all;
    }
    // The pointers do not keep the texts alive. Call this again after each steps(), as texts may
    // have been removed by then.
    std::vector<fontManager*> visibleTexts()
    {
        std::vector<fontManager*> all;
        for (const Ref<Node>& node : battle().pMap->layout->children())
            if (auto* text = dynamic_cast<fontManager*>(node.get()))
                all.push_back(text);
        return all;
    }
};

TEST_F(Texts, ShowTheResultOfABlow)
{
    roleBase& main = fighter(RED, 400);
    roleBase& victim = fighter(BLUE, 900);
    battle().mainRole = &main;
    // Fills a new HitRecord for each text, so nothing is left over from the one before. No time
    // passes between the calls and the older texts are still there, which is why the last one in
    // the list is read.
    const auto textFor = [&](const std::function<void(HitRecord&)>& change, bool damage = true) {
        HitRecord hit;
        hit.src = &main;
        change(hit);
        victim.visuals->createFont(hit, damage);
        return read(*visibleTexts().back());
    };
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.num = 865; }), "865");
    // The words mean dodged (闪避), absorbed (吸收) and blocked (格挡). If some damage is left, its
    // number comes first and the part that was held off follows in brackets.
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.shanbi = true; }), "(闪避)");
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.absorb = 900; }), "(吸收)");
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.num = 700, hit.absorb = 300; }), "700(300被吸收)");
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.num = 70, hit.dang = true, hit.dangnum = 30; }), "70(30被格挡)");
    EXPECT_EQ(textFor([](HitRecord& hit) { hit.num = 50; }, false), "+50");
}

TEST_F(Texts, LookDifferentForEachSide)
{
    roleBase& main = fighter(RED, 400);
    // Skill 1 is now the normal strike, and the 7 used below is some other skill.
    main.normalATKInfo->id = 1;
    HitRecord hit;
    hit.src = &main;
    hit.isDamage = true;
    const auto look = [&hit](std::int64_t skill, bool critical, bool byMain, bool byOwn) {
        hit.id = skill;
        hit.isbaoji = critical;
        const auto style = fontManager::styleOf(hit, byMain, byOwn);
        return std::pair(style.size, style.colour);
    };
    EXPECT_EQ(look(1, false, true, true), std::pair(int(FONT_ZISE::MIN), FONT_COLOR::BAI));
    EXPECT_EQ(look(7, true, true, true), std::pair(int(FONT_ZISE::MAX), FONT_COLOR::HUANG));
    // A critical strike by an ally stays small, while the same strike by an enemy gets the largest
    // size.
    EXPECT_EQ(look(1, true, false, true), std::pair(int(FONT_ZISE::MIN), FONT_COLOR::CHENG));
    EXPECT_EQ(look(1, true, false, false), std::pair(int(FONT_ZISE::MAX), FONT_COLOR::HONG));
    EXPECT_EQ(look(7, false, false, false), std::pair(int(FONT_ZISE::MID), FONT_COLOR::ZI));
}

TEST_F(Texts, MakeRoomForEachOtherAndDisappear)
{
    roleBase& main = fighter(RED, 400);
    roleBase& ally = fighter(RED, 300);
    roleBase& victim = fighter(BLUE, 900);
    battle().mainRole = &main;
    HitRecord hit;
    hit.src = &main;
    hit.num = 100;
    for (int i = 0; i < 4; ++i)
        victim.visuals->createFont(hit, true);
    // All four texts were created in the same moment at the same fighter. These steps give them
    // time to move apart, but are too few for any to disappear.
    steps(8);
    std::vector<double> heights;
    for (const fontManager* text : visibleTexts())
        heights.push_back(text->y());
    ASSERT_EQ(heights.size(), 4);
    // The list runs from the oldest to the newest text, and greater heights are further up. Each
    // text must therefore be more than 25 above the one that follows it.
    for (std::size_t i = 1; i < heights.size(); ++i)
        EXPECT_GT(heights[i - 1] - heights[i], 25) << "the newest text must be the lowest";
    // After 8 + 26 = 34 steps, all texts are gone. The end of this test waits just as long.
    steps(26);
    EXPECT_TRUE(visibleTexts().empty());

    // The switch hides damage done by allies other than the main role.
    battle().showFriendFont = false;
    hit.src = &ally;
    victim.visuals->createFont(hit, true);
    EXPECT_TRUE(visibleTexts().empty());
    victim.visuals->createFont(hit, false);
    EXPECT_EQ(visibleTexts().size(), 1) << "healing must always be shown";
    victim.deadreset();
    // The reference to the victim must not be used from here on.
    victim.remove(); // the text must also work after its fighter was deleted
    steps(34);
    EXPECT_TRUE(visibleTexts().empty());
}

TEST_F(Texts, AnUnhurtCasterShowsTheProgressOfItsChant)
{
    roleBase& caster = fighter(BLUE, 500);
    fighter(RED, 100);
    // The next line would follow a null pointer if there were no bar.
    ASSERT_TRUE(looksOf(caster).hpbarBG);
    EXPECT_FALSE(looksOf(caster).hpbarBG->visible());
    // The test starts the bar directly instead of through roleAction, so it must set the length of
    // the chant itself.
    caster.chantTime = 3;
    caster.visuals->yinchangBegin(giveSkill(caster, skill("")));
    // visibleInTree also asks the parents. The chant's bar would fail this check if it were part
    // of the health bar, which is hidden at full health.
    EXPECT_TRUE(looksOf(caster).yinchangbg->visibleInTree());
}

TEST_F(Texts, AChantIsNoLongerShownWhenAScriptOrdersASkillThatIsNotReady)
{
    roleBase& caster = fighter(BLUE, 500);
    caster.target = &fighter(RED, 100);
    const SlotRef chant = giveSkill(caster, skill(R"("chanttime":1)"));
    ASSERT_TRUE(caster.roleAction(chant->id));
    // Without this check, the last one would also pass if the bar had never appeared.
    ASSERT_TRUE(looksOf(caster).yinchangbg->visibleInTree());
    // The order fails, yet it still ends the running chant, so the bar must go as well.
    EXPECT_FALSE(caster.roleAction(2, true)) << "the caster does not know this skill";
    EXPECT_FALSE(looksOf(caster).yinchangbg->visibleInTree());
}

TEST_F(Texts, NamesOfSkillsDisappearWhenTheirCasterFalls)
{
    roleBase& caster = fighter(BLUE, 500);
    fighter(RED, 100);
    // The first name is shown at once, the second has to wait for its turn.
    for (int name = 0; name < 2; ++name)
        caster.visuals->addShowSkillNameToList(skill(""));
    EXPECT_TRUE(looksOf(caster).hasSkillBanner());
    caster.deadCheck(true);
    EXPECT_FALSE(looksOf(caster).hasSkillBanner());
    steps(70);
    EXPECT_FALSE(looksOf(caster).hasSkillBanner()) << "the name that was waiting must not appear, either";
}

TEST_F(Texts, TextsOfBuffsAppearOneAfterTheOther)
{
    // The name in "txt" comes first, then one text for each entry of propertyDesc. An entry can
    // hold a format, a field and a factor: aprate 0.25 * 100 gives 25, and "%%" prints a percent
    // sign. An entry without a field is shown as it is.
    replaceTable("buff",
        R"({"5": {"id": 5, "txt": "灼烧", "txtnum": 26, "aprate": 0.25, "propertyDesc": [["攻击强度+%.0f%%", "aprate", 100], ["中毒"]]},
        "6": {"id": 6, "propertyDesc": [["眩晕"]]}})");
    roleBase& bearer = fighter(RED, 400);
    fighter(BLUE, 5000);
    const std::vector<std::string> expected{"灼烧", "攻击强度+25%", "中毒"};
    bearer.visuals->addBuffEffectList(&bearer, *battle::buffRow(5));
    for (const std::string& text : expected) {
        EXPECT_EQ(looksOf(bearer).buffFont->text(), text);
        EXPECT_TRUE(looksOf(bearer).buffFont->visible());
        // This is long enough for one text to give way to the next, or to vanish if it was the
        // last.
        steps(34);
    }
    EXPECT_FALSE(looksOf(bearer).buffFont->visible());
    bearer.visuals->addBuffEffectList(&bearer, *battle::buffRow(6));
    EXPECT_EQ(looksOf(bearer).buffFont->text(), "眩晕");
    EXPECT_TRUE(looksOf(bearer).buffFont->visible()) << "a buff without a name must also show its text";
}

} // namespace
