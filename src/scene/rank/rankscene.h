// The screen of the rankings. Players can bow to others in a ranking: the player who bows receives a reward, the other
// player gains reputation. The player's own reputation has a page of its own.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class rankPage;
class rankMainUI;

struct RANK_TYPE {
    enum : int { LEVEL, FROCEVALUE, UNION, DRAGONTEMP, SHENGWANG, RED, GOLD, HISTORY = 100, MYSHENGWANG };
};
constexpr int MOBAI_LEVEL_LIMIT = 15;

class rankScene : public baseScene {
public:
    rankScene();
    void dispatchEvent(std::string_view name, const Value& data) override;

    // Requests a ranking from the server and stores it. Calls `done` when the ranking has arrived.
    void getTypeRankData(int type, std::function<void()> done);
    Value rankData(int type) const { return rankings_[std::to_string(type)]; }

    // Returns the player's record of bowing to others in the rankings. MoBaiList: the players to whom they have bowed
    // today. The other fields say which rewards they have taken: MeiRiMoBai for today's bows, MeiRiShengWang for
    // today's reputation, LeiJiShengWang for their total reputation.
    static Value bowRecord();
    static bool isMobai(const Value& userId);
    static int bowsLeft();
    static double bowsReceived(const Value& userId); // how often others have bowed to the player today
    // Called after the player has bowed to another player; updates the number of bows and the rankings.
    void handleBow(const Value& userId);

    void openMyShengwang();
    void backmainUI();

private:
    void requestReputation();

    Value rankings_ = Value::record();
    Weak<rankMainUI> main_;
    Weak<Node> reputationPage_; // the page with the player's own reputation, while it is open
};

// The page with the rankings. The player chooses one of them at the left.
class rankMainUI : public baseUI {
public:
    explicit rankMainUI(Node* scene);
    void refresh(); // updates how often the player can still bow to others today, the red dots, and the rows in view
    void show();    // shows the chosen ranking

private:
    static constexpr int rankingCount = 7;
    Node& part(std::string_view name) const { return child(getChildByName("bg"), name); }
    rankScene& rankingScene() const;
    void chooseTab(int tab);
    void showPage();

    std::array<rankPage*, rankingCount> pages_{};
    int tab_ = 0;
};

// Returns whether the button for the player's reputation has a red dot, because a reward for reputation or for bowing
// to others can be claimed. `own` is the server's data of the type MYSHENGWANG, about the player's own reputation.
bool showsReputationDot(const Value& own);
