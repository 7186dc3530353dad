// The world's bosses: two doors, and behind each all that is done about its boss.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include "rules/worldboss.h"

#include <map>

struct bossPage : baseUI { // one of them is open
    using baseUI::baseUI;
    virtual void refresh() = 0; // something is known that was not
};

class worldBossScene : public baseScene {
public:
    worldBossScene();
    void dispatchEvent(std::string_view name, const Value& data) override;

    void showDoors();
    void enter(int boss);

    // --- bosses, by their number ---
    static int BossIndex(); // whose day it is
    static worldboss::Window window(int boss); // today's
    static Value about(int boss); // his row
    static std::int64_t hero(int boss); // whom he becomes once he is won
    static Value record(int boss); // what the player has bought and hired against him today

    const Value& bossInfo(int boss) { return bossInfo_[boss]; } // the newest good answer; missing until there is one
    bool boss_killed(int boss);
    bool activity_open(int boss); // he can be fought now
    void watch(bossPage& page, std::function<int()> boss); // asks for him for as long as the page is seen

private:
    void show(const Ref<bossPage>& page);
    std::map<int, Value> bossInfo_;
    Weak<bossPage> page_;
    bool failed_ = false;
};

class SP;
SP& standingBoss(Node& place, int boss); // larger than life
