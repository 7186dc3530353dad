// Boxes in which the player buys stamina or more attempts, up to a daily limit. They send the purchase to the server
// and close. The current screen handles the reply.
//
//   promptBoxBuyTimeUI();     // opens the box on the current screen
#pragma once

#include "scene/base/baseui.h"

// Something that the player can buy several times a day. `bought` counts the purchases of today. The next purchase
// costs `cost` diamonds and gives `amount`.
struct DailyOffer {
    enum Kind { Stamina, Raids, Runs, GuildDungeon, SuperDungeon, StagePlays, ArenaFights };
    double bought = 0, dailyLimit = 0, cost = 0, amount = 0;

    enum Answer { UsedUp, TooFewDiamonds, Buy };
    Answer check(double diamonds) const { return bought >= dailyLimit ? UsedUp : diamonds < cost ? TooFewDiamonds : Buy; }
    bool isUnlimited() const { return dailyLimit >= 99999; }
};
DailyOffer dailyOffer(DailyOffer::Kind kind, const Value& missionId = {});

void buy_power_box();                          // opens the box that sells stamina
void buy_raid_times_box();                     // opens the box that sells attempts at guild raids
void promptBoxBuyTimeUI();                     // opens the box that sells dungeon runs
void buyHeroBossTimes(const Value& missionId); // opens the box that sells attempts at this stage
void NopvpTimes();                             // opens the box that sells fights in the arena
void unionfubenbuytimes(int dungeonType);      // opens the box that sells runs; 1: guild's dungeon, 2: super dungeon

struct DailyBox; // describes a kind of box: its layout, its texts, and the command that it sends

class BuyTimesBox : public baseUI {
public:
    explicit BuyTimesBox(DailyOffer::Kind kind, const Value& missionId = {});
    static void open(const Ref<BuyTimesBox>& box);

protected:
    Widget& panel() const;
    Label& text(std::string_view name) const; // returns the label with this name, anywhere in the panel

private:
    void updateOffer();
    void updateTexts();
    void showUsedUp(bool isUsedUp);
    void updateRecoveryText();
    void buy();
    const DailyBox& box_;
    DailyOffer::Kind kind_;
    Value missionId_;
    DailyOffer offer_;
};

// The box that sells stamina. It also shows when the stamina will be full again. If the stamina is already full, the
// box offers a link to the trials instead.
class StaminaBox : public BuyTimesBox {
public:
    StaminaBox();
    void update(double) override;
    // Returns the seconds until the stamina is full. `missing` is the number of points that it still lacks. `step`
    // points are added in `next` seconds, and then again every `period` seconds.
    static double secondsToFull(double missing, double step, double period, double next);

private:
    void goToTrials();
};
