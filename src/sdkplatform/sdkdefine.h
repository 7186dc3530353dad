// The distribution channels (app stores and publishers) that a build can be made for.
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

// In the names of these functions, "SDK" and "platform" mean the distribution channel. `id` is one of PlatformId.
int CURRENT_SDK(); // returns the id of this build's channel: from the settings, or the default for the operating system
std::string_view SDKIDMapping(int id); // returns the name of the channel's C++ class; "platformBase" for an unknown id
std::string_view KEY_OF_PLATFORM(int id); // returns the channel's short name, such as "ask"; "" if it has none
int KEY_OF_SERVERLIST(int id); // returns the number of the channel's server list; usually the channel's id
// Returns the number that tells the server how to check a sign-in. `key`: the channel's short name and the platform,
// such as "ask_ios".
std::optional<int> LOGIN_VERIFY_MODE(std::string_view key);

bool isIOSJailbreak(std::string_view channelId); // returns whether this is an unofficial store for jailbroken iPhones
std::string encodeURI(std::string_view text);    // encodes a text for the query of a URL; spaces become "+"
