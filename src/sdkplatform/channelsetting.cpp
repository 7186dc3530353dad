/*
 * Holds a fixed table of store settings and finds an entry by the store's id. Entries name only
 * what differs from the defaults in ChannelSetting, and two helper functions fill in what groups
 * of stores have in common.
 */
#include "sdkplatform/channelsetting.h"

#include <algorithm>

namespace {

constexpr ChannelSetting publisherStore(std::string_view name, std::string_view id, std::string_view displayName,
    std::string_view productPrefix)
{
    // Designated initialisers must follow the order of the members in ChannelSetting, and members
    // left out keep their defaults, such as a coin rate of "100".
    return {.name = name, .id = id, .SDK_MAPPING_PFNAME = displayName, .SDK_MAPPING_DIRECTPAY = true,
        .SDK_MAPPING_PAY_PREFIXID = productPrefix, .SDK_MAPPING_FUN_GETLOCK = true};
}

constexpr ChannelSetting unofficialStore(std::string_view name, std::string_view id, std::string_view displayName)
{
    // Unlike publisherStore(), this leaves the product prefix empty and SDK_MAPPING_FUN_GETLOCK
    // off.
    return {.name = name, .id = id, .SDK_MAPPING_PFNAME = displayName, .SDK_MAPPING_DIRECTPAY = true};
}

constexpr std::string_view iosProducts = "com.quelm.pryxApp.pryxA.rmb";

// Three stores share the id 160140, so they have only one entry.
constexpr ChannelSetting settings[] = {{"BAIDU", "110000", "百度", "10087"}, {"WDJ", "000116", "豌豆荚", "10247"},
    {"MI", "000066", "小米", "10262"}, {"QIHU360", "000023", "360", "10001"}, {"ANZHI", "000005", "安智", "10082"},
    {"AM", "001145", "金立游戏大厅", "10150"}, {"HUAWEI", "000054", "华为", "10143"},
    {"PLAVORN_ANDROID", "160100", "澄岳星图"}, {"UC", "000255", "UC", "10057"},
    {.name = "TENCENT", .id = "000550", .SDK_MAPPING_PFNAME = "腾讯应用宝", .SDK_MAPPING_PFID = "",
        .SDK_MAPPING_COIN_RATE = "10", .SDK_MAPPING_FUN_SERVERID = "1"},
    publisherStore("PLAVORN_IOS", "160101", "澄岳星图IOS", iosProducts),
    publisherStore("PLAVORN_IOS_COPIES", "800006", "澄岳星图IOS副本", iosProducts),
    publisherStore("PLAVORN_IOS_COPIES_CHENXING", "800012", "澄岳星图IOS副本_晨星远航", iosProducts),
    publisherStore("PLAVORN_IOS_COPIES_ZUV", "800013", "澄岳星图IOS副本_ZUV", iosProducts),
    publisherStore("PLAVORN_IOS_COPIES_YANXING", "800038", "澄岳星图IOS副本_雁行手记", ""),
    {"DONWJOY", "000003", "当乐"}, {"OPPO", "0000020", "OPPO"}, {"GUOPAN", "001201", "果盘"},
    {"ZERO_07073", "160097", "07073"}, {"LESHI", "000965", "乐视手机"}, {"MZ", "000014", "魅族应用商店"},
    {"VIVO", "000368", "步步高应用商店"},
    {.name = "SHUNWANG", .id = "160070", .SDK_MAPPING_PFNAME = "顺网", .SDK_MAPPING_COIN_RATE = "10"},
    {.name = "TTYUYIN", .id = "160140", .SDK_MAPPING_PFNAME = "TT语音",
        .SDK_MAPPING_PAY_PREFIXID = "com.fandol.pryxapp.pryx.rmb"},
    {"CCZHUSHOU", "111226", "虫虫助手"}, unofficialStore("IOS_XX", "500035", "IOS果盘（叉叉）越狱"),
    unofficialStore("IOS_HAIMA", "500017", "海马越狱"), unofficialStore("IOS_TONGBU", "500002", "同步越狱")};

} // namespace

const ChannelSetting& channelSetting(std::string_view channelId)
{
    // Static, because a reference to it is returned. Its name and id are empty, and its display
    // name is "hasErr".
    static constexpr ChannelSetting unknown;
    // Ids are compared as text, so leading zeros count: "000054" is found, "54" is not. If an id
    // stood in the table twice, the first entry would win.
    const auto found = std::ranges::find(settings, channelId, &ChannelSetting::id);
    return found == std::end(settings) ? unknown : *found;
}
