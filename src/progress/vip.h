// The player's VIP level and its privileges.
#pragma once

#include "common/gfun.h"

// Answers questions about the player's VIP level from values that refresh() has stored. Numbers
// and privileges come from one table row, read through count() and may(). Call refresh() again
// after the user data has changed, because the getters do not look there themselves; before the
// first call, the level is 0 and the row is empty.
class Vip : public VipFunctions {
public:
    void refresh() override;
    std::int64_t getVipLevel() const { return level_; }
    double getVipExp() const { return exp_; }
    double getMoneyExp() const { return moneyExp_; } // points for all payments that the player has ever made
    bool isHaveNextVipLevel() const;
    std::string getName() const { return row_["name"].text(); }
    std::string getDesc() const { return row_["desc"].text(); }
    double getNeedKezuan() const { return row_["needKezuan"].number(); }
    Value getRewardPropSetId() const { return row_["getProp"]; }
    Value getDailyRewardGoldenCoin() const { return row_["dailyEXP"]; } // returns [item id, count]
    int getDailyPvpCount() const { return count("dailypvpcount"); }
    int getDailyTaskFreeCount() const { return count("dailytaskfreecount"); }
    bool isCanMissionAcceleration() const { return may("missionAcceleration"); }
    bool isCanFreeMissionAcceleration() const { return may("missionAccelerationFree"); }
    int getDailyHeroBossBuyCount() const { return count("dailyHeromissionbuycount"); }
    bool isCanBuyArenaCount() const { return may("PvpFunction"); }
    int getBuyArenaCount() const { return count("BuydailypvpNumber"); }
    std::string getVipLevelBuyArenaCout() const; // returns the name of the first VIP level that can buy arena fights
    bool isCanAutoEquit() const { return may("AllEquipment"); }
    int getBuyPowerTimes() const { return count("dailytrailbuycount"); }
    int getMobai() const { return count("woshiptime"); }
    bool isCanSweeponDrealand() const { return may("dreamlandsweepon"); }

private:
    int count(const char* column) const { return static_cast<int>(row_[column].integer()); }
    // A privilege is refused by a 0 in its column. A missing column grants it.
    bool may(const char* column) const { return row_[column].missing() || row_[column].number() != 0; }
    // The row always belongs to `level_`, once refresh() has set both together.
    Value row_ = Value::record();
    std::int64_t level_ = 0;
    double exp_ = 0, moneyExp_ = 0;
};

// Being `inline`, this is one object shared by all source files that include the header.
inline Vip gVip;
