// The screen of the world bosses. It shows either a page with two doors, one for each boss, or the page of one boss.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include "rules/worldboss.h"

#include <map>

struct bossPage : baseUI { // base class of the screen's pages; only one page is open at a time
    using baseUI::baseUI;
    virtual void refresh() = 0; // called when new data has arrived from the server
};

class worldBossScene : public baseScene {
public:
    worldBossScene();
    void dispatchEvent(std::string_view name, const Value& data) override;

    void showDoors();
    void showBoss(int boss);

    // --- bosses, by their number (1 or 2) ---
    // Returns the number of today's boss. Both bosses come on Sundays: then this is the boss of the fight at noon, and
    // from a minute after this fight on the boss of the evening.
    static int BossIndex();
    static worldboss::Window window(int boss); // the time in which the boss can be fought today
    static Value rowOf(int boss); // the boss's row in the table `mercenary`
    static std::int64_t heroId(int boss); // the boss's id as a hero, in the table `rolelist`
    static Value playerRecord(int boss); // the player's purchases and hired hero for today's fights against this boss

    // Returns the boss's state that the server has sent last, or a missing value if it has not sent any yet.
    const Value& bossInfo(int boss) { return bossInfo_[boss]; }
    bool boss_killed(int boss);
    bool activity_open(int boss); // whether the boss can be fought now
    // Every 2 seconds, requests the state of the boss whose number `boss` returns, as long as the page is visible.
    void pollBoss(bossPage& page, std::function<int()> boss);

private:
    void show(const Ref<bossPage>& page);
    std::map<int, Value> bossInfo_;
    Weak<bossPage> page_;
    bool lastRequestFailed_ = false;
};

class SP;
SP& addBossFigure(Node& place, int boss); // adds a large figure of the boss
