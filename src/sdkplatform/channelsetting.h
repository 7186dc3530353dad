// What differs from one store to the next.
#pragma once

#include <string>
#include <string_view>

struct ChannelSetting {
    std::string_view name, id;
    std::string_view SDK_MAPPING_PFNAME = "hasErr", SDK_MAPPING_PFID = "hasErr";
    bool SDK_MAPPING_DIRECTPAY = false;         // the server learns of payments without the client
    bool SDK_MAPPING_LOGIN_AFTERCANCEL = false; // a cancelled sign-in starts again
    std::string_view SDK_MAPPING_PAY_PREFIXID = "", SDK_MAPPING_COIN_RATE = "100";
    std::string_view SDK_MAPPING_FUN_SERVERID = {}; // for purchases; none: the server that is played on
    bool SDK_MAPPING_FUN_GETLOCK = false;
};

const ChannelSetting& channelSetting(std::string_view channelId); // with what is usual, for a store that is not known

namespace CHID_LIST {
constexpr std::string_view SHUNWANG = "160070", PLAVORN_IOS_COPIES_CHENXING = "800012";
}
