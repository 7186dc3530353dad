// The rankings: boards on which players see each other, and bow to who stands there. What others think of the player
// himself is a page of its own.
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
    void onEnter() override;
    void dispatchEvent(std::string_view name, const Value& data) override;

    // Asks for a board, and keeps it; `done` is called when it is there.
    void getTypeRankData(int type, std::function<void()> done);
    Value rankData(int type) const { return boards_[std::to_string(type)]; }

    static Value record(); // of the player's bows: MoBaiList, MeiRiMoBai, MeiRiShengWang, LeiJiShengWang
    static bool isMobai(const Value& userId);
    static int bowsLeft();
    double bowsOf(const Value& userId) const { return today_[userId.shown()].number(); }
    void bowed(const Value& userId); // the player has

    void openMyShengwang();
    void backmainUI();

private:
    void askForReputation();

    Value boards_ = Value::record(), today_ = Value::record();
    Weak<rankMainUI> main_;
    Weak<Node> own_; // the player's own reputation, while it is shown
};

// The boards' screen: one at a time is chosen at the left.
class rankMainUI : public baseUI {
public:
    explicit rankMainUI(Node* scene);
    void refresh(); // who has been bowed to, and whether something waits to be taken
    void show();    // the chosen board

private:
    static constexpr int boards = 7;
    Node& part(std::string_view name) const { return child(getChildByName("bg"), name); }
    rankScene& ranking() const;
    void choose(int tab);
    void showPage();

    std::array<rankPage*, boards> pages_{};
    int tab_ = 0;
};

// Whether a gift for reputation or for bows waits.
bool reputationWaits(const Value& own);
