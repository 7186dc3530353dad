/*
 * Takes the player's VIP level and points from the user data and looks up the level's table row,
 * which the getters in the header then read.
 */
#include "progress/vip.h"

#include "common/userdata.h"
#include "data/cfgloader.h"

void Vip::refresh()
{
    const Value vip = gROLEDATA["DataBuff"]["Vip"];
    level_ = vip["Lev"].integer();
    exp_ = vip["Exp"].number();
    moneyExp_ = vip["MoneyExp"].number();
    row_ = cfg("VIP", level_);
}

bool Vip::isHaveNextVipLevel() const { return cfg("VIP", level_ + 1).isRecord(); }

std::string Vip::getVipLevelBuyArenaCout() const
{
    // Goes upwards from level 0, so the lowest matching level is returned.
    for (int level = 0; level <= 15; ++level)
        if (const Value row = cfg("VIP", level); row["PvpFunction"].integer() == 1)
            return row["name"].text();
    return "";
}
