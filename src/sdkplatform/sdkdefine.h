// The distribution channels that a build can be made for.
#pragma once

#include <optional>
#include <string>
#include <string_view>

enum PlatformId : int {
    PLATFORM_DEFAULT = 0,
    PLATFORM_ANDROID_YJ_QRBGAME = 1,
    PLATFORM_ANDROID_YJ_UCGAME = 2,
    PLATFORM_ANDROID_ASK_PLAVORN = 3,
    PLATFORM_ANDROID_ASK_UCGAME = 4,
    PLATFORM_ANDROID_ASK_ALL = 5,
    PLATFORM_ANDROID_ASK_ALL_LOCAL_TEST = 5,
    PLATFORM_ANDROID_ASK_UCGAME_TEST = 6,
    PLATFORM_ANDROID_VERIFY_CHANEL = 98,
    PLATFORM_ANDROID_QRBGAME = 99,
    PLATFORM_IOS_DEFAULT = 101,
    PLATFORM_IOS_ASK_ALL = 102,
    PLATFORM_IOS_ASK_ALL_COPIES = 103,
    PLATFORM_IOS_ASK_ALL_COPIES_CHENXING = 104,
    PLATFORM_IOS_ASK_ALL_COPIES_ZUV = 105,
    PLATFORM_IOS_ASK_ALL_COPIES_YANXING = 106,
    PLATFORM_ANDROID_ASK_ALL_517 = 517,
    PLATFORM_ANDROID_ASK_PRE_CHECK = 522,
    PLATFORM_ANDROID_ASK_ALL_705 = 705,
    PLATFORM_GOVE_VERIFY = 9527,
    PLATFORM_ERR = 9999,
};

int CURRENT_SDK(); // the setting, or what is usual on this platform

std::string_view SDKIDMapping(int id);      // the class that speaks to the channel; "platformBase" for an unknown one
std::string_view KEY_OF_PLATFORM(int id);   // "" where there is none
int KEY_OF_SERVERLIST(int id);              // by which the servers are listed: the id itself for most
std::optional<int> LOGIN_VERIFY_MODE(std::string_view key); // how the server tests a sign-in

bool isIOSJailbreak(std::string_view channelId); // a store beside the official one
std::string encodeURI(std::string_view text);    // for queries: blanks become "+"
