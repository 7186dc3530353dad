#include "tests/src/seentext.h"
#include "tests/src/world.h"

#include "data/cfgloader.h"
#include "init.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/topbuttonbar.h"
#include "server/player.h"

#include "engine/controls.h"

namespace {

struct SideModes : World {
    SideModes()
    {
        setUpGame();
        signIn();
        change([](server::Player& who) {
            who.addExp(who.tables("roleLevel", 30)["exp"].number());
            for (const Value& buff : {who.buff(), gROLEDATA["DataBuff"]})
                buff.needRecord("Vip").set("Lev", 5);
        });
    }
    static bool press(std::string_view name)
    {
        const auto widget = dynamic_cast<Widget*>(shown(name));
        if (widget)
            widget->tap();
        return widget;
    }
    static std::string text(std::string_view below, std::string_view name)
    {
        const Node* parent = shown(below);
        const auto label = parent ? dynamic_cast<Label*>(parent->findDeep(name)) : nullptr;
        return label ? label->text() : "";
    }
};

TEST_F(SideModes, ADoorOpensOnceAndTheNightShowsWhatItBrought)
{
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::HUAN_JING);
    ASSERT_TRUE(until([] { return shown("huanjing1"); }));
    EXPECT_EQ(text("huanjing1", "num"), "5");
    press("huanjing1");
    press("huanjing2");
    ASSERT_TRUE(until([] { return shown("saodang10"); }));
    steps(60);
    const double gold = gPLAYER.getGold();
    ASSERT_TRUE(press("saodang10"));
    ASSERT_TRUE(until([] { return text("huanjing1", "num") == "0"; }));
    EXPECT_EQ(shown("saodang10"), nullptr) << "the second door was tapped while the first one opened";
    EXPECT_TRUE(says("梦里所得"));
    EXPECT_EQ(text("huanjing2", "num"), "5");
    EXPECT_GT(gPLAYER.getGold(), gold);
    press("huanjing1");
    steps(60);
    EXPECT_EQ(shown("saodang10"), nullptr) << "nothing is left there";
}

} // namespace
