/*
 * Answers questions about distribution channels from two constant tables, one with the channels
 * and one with the sign-in modes. An id that is not in the channel table causes no error, because
 * each lookup by id has a fallback. A short name from the first table, in most cases with a suffix
 * for the platform, is the key to the second, so a renamed channel has to be changed in both. The
 * functions for store ids and for URL text do not use these tables.
 */
#include "sdkplatform/sdkdefine.h"

#include "core/config.h"

#include "native/device.h"

#include <algorithm>
#include <cctype>

namespace {

struct Channel {
    int id;
    std::string_view type, key;
    // -1 means that the channel's own id is also the number of its server list. 0 cannot serve for
    // this, because PLATFORM_ANDROID_ASK_PRE_CHECK uses list 0.
    int listKey = -1;
};

constexpr Channel channels[] = {{PLATFORM_DEFAULT, "platformWin", "windows"},
    {PLATFORM_ANDROID_YJ_QRBGAME, "platformYjQRB", "yj_qrb"}, {PLATFORM_ANDROID_YJ_UCGAME, "platformYjUC", "yj_uc"},
    {PLATFORM_ANDROID_ASK_PLAVORN, "platformASKBase", ""}, {PLATFORM_ANDROID_ASK_UCGAME, "platformASKBase", "ask_uc"},
    {PLATFORM_ANDROID_ASK_ALL, "platformASKBase", "ask"},
    {PLATFORM_ANDROID_ASK_UCGAME_TEST, "platformBase", "yj_uc_test"},
    {PLATFORM_ANDROID_VERIFY_CHANEL, "platformWin", "verify_channel", 1024},
    {PLATFORM_ANDROID_QRBGAME, "platformQRB", ""}, {PLATFORM_IOS_DEFAULT, "platformIOS", "ask_plavorn"},
    {PLATFORM_IOS_ASK_ALL, "platformASKBase", "ask", 517}, {PLATFORM_IOS_ASK_ALL_COPIES, "platformASKBase", "ask", 517},
    {PLATFORM_IOS_ASK_ALL_COPIES_CHENXING, "platformASKBase", "ask", 517},
    {PLATFORM_IOS_ASK_ALL_COPIES_ZUV, "platformASKBase", "ask", 517},
    {PLATFORM_IOS_ASK_ALL_COPIES_YANXING, "platformASKBase", "ask"},
    {PLATFORM_ANDROID_ASK_ALL_517, "platformASKBase", "ask"},
    {PLATFORM_ANDROID_ASK_PRE_CHECK, "platformASKBase", "ask", 0},
    {PLATFORM_ANDROID_ASK_ALL_705, "platformASKBase", "ask"}, {PLATFORM_GOVE_VERIFY, "platformWin", "gove_verify"},
    {PLATFORM_ERR, "platformBase", ""}};

const Channel* channel(int id)
{
    const auto found = std::ranges::find(channels, id, &Channel::id);
    return found == std::end(channels) ? nullptr : found;
}

struct VerifyMode {
    std::string_view key;
    int mode;
};
constexpr VerifyMode verifyModes[] = {{"windows", 200}, {"windows_android", 200}, {"verify_channel_android", 200},
    {"gove_verify", 200}, {"yj_qrb_android", 1}, {"yj_uc_android", 2}, {"yj_uc_test_android", 2},
    {"ask_uc_android", 100}, {"ask_android", 100}, {"ask_plavorn_ios", 100}, {"ask_uc_ios", 101}, {"ask_ios", 101}};

} // namespace

int CURRENT_SDK()
{
    // 0 is a valid setting, namely PLATFORM_DEFAULT. Only a negative one leaves the choice to the
    // operating system.
    if (gConfig.CURRENT_SDK >= 0)
        return gConfig.CURRENT_SDK;
    return native::platform() == "windows" ? PLATFORM_DEFAULT : PLATFORM_ANDROID_ASK_ALL_517;
}

std::string_view SDKIDMapping(int id) { return channel(id) ? channel(id)->type : "platformBase"; }
std::string_view KEY_OF_PLATFORM(int id) { return channel(id) ? channel(id)->key : ""; }
// For example, 103 gives 517 and 522 gives 0, while 106 and unknown ids are returned unchanged.
int KEY_OF_SERVERLIST(int id) { return channel(id) && channel(id)->listKey >= 0 ? channel(id)->listKey : id; }

std::optional<int> LOGIN_VERIFY_MODE(std::string_view key)
{
    const auto found = std::ranges::find(verifyModes, key, &VerifyMode::key);
    return found == std::end(verifyModes) ? std::nullopt : std::optional(found->mode);
}

bool isIOSJailbreak(std::string_view channelId)
{
    constexpr std::string_view stores[] = {"500020", "500017", "500004", "500015", "500002", "500035", "500030"};
    return std::ranges::find(stores, channelId) != std::end(stores);
}

std::string encodeURI(std::string_view text)
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string made;
    // The bytes must be unsigned. A signed byte above 127 would be negative, and `c >> 4` would
    // then point before the start of `digits`. Example: "a b/é" in UTF-8 becomes "a+b%2F%C3%A9".
    for (const unsigned char c : text)
        if (c < 128 && (std::isalnum(c) || c == '.' || c == '-'))
            made += static_cast<char>(c);
        else if (c == ' ')
            made += '+';
        else
            (made += '%', made += digits[c >> 4], made += digits[c & 15]);
    return made;
}
