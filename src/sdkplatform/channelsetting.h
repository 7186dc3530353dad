// Settings that differ between app stores.
#pragma once

#include <string>
#include <string_view>

struct ChannelSetting {
    std::string_view name, id;
    std::string_view SDK_MAPPING_PFNAME = "hasErr", SDK_MAPPING_PFID = "hasErr";
    bool SDK_MAPPING_DIRECTPAY = false;         // the store itself reports payments to the game's server
    bool SDK_MAPPING_LOGIN_AFTERCANCEL = false; // after the player has cancelled a sign-in, it starts again
    std::string_view SDK_MAPPING_PAY_PREFIXID = "", SDK_MAPPING_COIN_RATE = "100";
    std::string_view SDK_MAPPING_FUN_SERVERID = {}; // server id for purchases; empty: the player's server
    bool SDK_MAPPING_FUN_GETLOCK = false;
};

const ChannelSetting& channelSetting(std::string_view channelId); // returns default settings if the store is unknown

namespace CHID_LIST {
constexpr std::string_view SHUNWANG = "160070", PLAVORN_IOS_COPIES_CHENXING = "800012";
}
