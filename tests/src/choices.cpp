// Checks that what the player has chosen stays chosen.
#include "tests/src/taps.h"

#include <set>

namespace {

struct Choices : TapTest {
    // Restarts the client, and signs in at this time, such as "5/21:01" (Friday).
    void signInAt(const std::string& time)
    {
        clock.advance(secondsUntil(time, gameServer->realm.clock.now()).value());
        restartClient();
        signIn();
        skipDailyGift();
    }
    // Returns the levels of the heroes in the line-up on the screen.
    static std::set<std::string> lineUp()
    {
        std::set<std::string> levels;
        Node* const arena = visibleNode("Panel_formation2");
        firstVisible(arena ? arena : visibleNode("PanelRoleList"), [&levels](const Node& node) {
            if (node.name() == "TextLevel" && node.parent()->name() == "PanelBase")
                levels.insert(labelText(node));
            return false;
        });
        return levels;
    }
};

TEST_F(Choices, EachModeKeepsItsLineUp)
{
    const struct {
        const char* mode;
        const char* page;    // the buttons that lead from the city to the line-up
        const char* heroes;  // the buttons of heroes
        const char* confirm; // the button that confirms the line-up
    } modes[] = {
        {"stages", "地下城 PanelHeroDungeon 亡魂矿洞 Node_1 ButtonGo", "choose_31001", "Button_Go"},
        {"the dragon temple", "更多 龙眠神殿 lineup", "choose_31002", "Button_Save"},
        {"world bosses", "bossNode enter challange_btn", "choose_31003", "Button_Go"},
        {"the arena", "竞技场 start", "list_view/46 list_view/40", "开始战斗"},
    };
    const auto openLineUp = [this](const char* page) {
        open(page);
        if (placeToTap("匹配")) // the arena needs an opponent first
            tapAll("匹配");
        until([] { return !lineUp().empty(); });
        return lineUp();
    };
    createPlayer(60);
    give("hero=31002x46,31003x40 give=98x200 won=510101");
    signInAt("3/21:01"); // there is a world boss at this time
    std::set<std::set<std::string>> chosen;
    std::vector<std::set<std::string>> expected;
    for (const auto& [mode, page, heroes, confirm] : modes) {
        openLineUp(page);
        tapAll(heroes);
        expected.push_back(lineUp());
        EXPECT_TRUE(chosen.insert(lineUp()).second) << mode << " should have another line-up than the modes before";
        tapAll(confirm);
    }
    signInAt("5/21:01");
    for (const char* event : {"the next sign-in", "a visit to the other modes"})
        for (std::size_t mode = 0; mode < expected.size(); ++mode)
            EXPECT_EQ(openLineUp(modes[mode].page), expected[mode]) << modes[mode].mode << " after " << event;
}

} // namespace
