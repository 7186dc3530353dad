// Boxes that sell one more portion of what a day allows. They send the purchase and are gone;
// whoever opened one sees the reply.
//
//   promptBoxBuyTimeUI();     opens above the current screen
#pragma once

#include "scene/base/baseui.h"

// How often it was bought today and may be, and what the next time costs and gives.
struct DailyOffer {
    enum Kind { Stamina, Raids, Runs, GuildDungeon, SuperDungeon, StagePlays, ArenaFights };
    double bought = 0, most = 0, cost = 0, gives = 0;

    enum Answer { UsedUp, TooFewDiamonds, Buy };
    Answer ask(double diamonds) const { return bought >= most ? UsedUp : diamonds < cost ? TooFewDiamonds : Buy; }
    bool unlimited() const { return most >= 99999; }
};
DailyOffer dailyOffer(DailyOffer::Kind kind, const Value& missionId = {});

void buy_power_box();                      // stamina
void buy_raid_times_box();                 // raids of the guild
void promptBoxBuyTimeUI();                 // dungeon runs
void buyHeroBossTimes(const Value& missionId); // plays of one stage that has its own
void NopvpTimes();                              // fights in the arena
void unionfubenbuytimes(int dungeonType);  // 1 the guild's dungeon, 2 the super dungeon

struct DailyBox; // what they differ in

class BuyTimesBox : public baseUI {
public:
    explicit BuyTimesBox(DailyOffer::Kind kind, const Value& missionId = {});
    static void open(const Ref<BuyTimesBox>& box);

protected:
    Widget& panel() const;
    Label& text(std::string_view name) const; // anywhere in the panel

private:
    void write();
    void showUsedUp(DailyOffer::Kind kind); // nothing is left to buy today
    void buy();
    const DailyBox& box_;
    Value missionId_;
    DailyOffer offer_;
};

// Tells besides when it will have grown back, and shows the way to the trials when it is full.
class StaminaBox : public BuyTimesBox {
public:
    StaminaBox();
    void update(double) override;
    static double secondsToFull(double missing, double step, double period, double next);

private:
    void goToTrials();
};
