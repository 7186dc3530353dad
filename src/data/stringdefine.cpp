/*
 * Finds display texts by short codes. STR_VIP() searches the fixed list first and then the
 * generated texts for levels, so a code in the list would win over a generated one. Both functions
 * return views of static storage, so callers may keep them.
 */
#include "data/stringdefine.h"

#include <array>
#include <string>

namespace {

struct Entry {
    std::string_view code, text;
};

constexpr Entry vip[] = {
    {"JINBI", "每日奖励金币数:"},
    {"DUIHUANJUAN", "每日奖励进阶石数:"},
    {"JJC", "每日竞技场购买次数:"},
    {"PVPGM", "开启竞技场购买挑战次数功能"},
    {"PVECISHU", "每日地下城购买次数:"},
    {"PVEWX", "每日地下城购买次数:"},
    {"PVEGK", "每日关卡购买次数:"},
    {"YXPVEWX", "每日关卡购买次数:"},
    {"YUANZHENG", "每日体力购买次数:"},
    {"HUANJING", "每日幻境挑战次数:"},
    {"HUANJINGSAODANG", "解锁幻境自动扫荡功能"},
    {"HUANJINGWANMEI", "解锁幻境挑战双倍收获功能"},
    {"LMSD", "每日龙眠神殿可购买重置次数:"},
    {"MFSX", "每日商店免费刷新次数:"},
    {"ZSX", "每日商店刷新总次数:"},
    {"KG", "考古次数上限:"},
    {"KGGM", "每日考古购买次数:"},
    {"ZDKG", "开启自动考古功能"},
    {"DJS", "每日购买点金手次数"},
    {"GONGHUI", "每日公会RAID购买次数:"},
    {"GONGHUIR", "每日公会RAID挑战次数上限:"},
    {"GHZBM", "开启自动报名公会战功能"},
    {"GHZCJ", "开启自动参加公会战功能"},
    {"HAOYOU", "好友上限增加到:"},
    {"HONGBAO", "每日氪钻红包领取次数："},
    {"HONGBAOWX", "每日氪钻红包领取次数:"},
    {"JBRED", "每日金币红包领取次数:"},
    {"JBREDWX", "每日金币红包领取次数:"},
    {"GREED", "每日可购买金币卡包次数:"},
    {"JINBIMAIBAO", "金币购买经验道具8折优惠"},
    {"KEZUANMAIBAO", "氪钻购买经验道具8折优惠"},
    {"MB", "每日膜拜次数:"},
    {"RD", "开启热点英雄购买功能"},
    {"BOSSFH", "解锁世界BOSS免费复活功能"},
    {"GS", "开启古神自动进阶功能"},
    {"SLJX", "每日英雄试炼免费加血次数:"},
    {"SLMF", "每日英雄试炼免费刷新次数:"},
    {"YXSLJX", "每日英雄试炼免费加血次数:"},
    {"YXSLSX", "每日英雄试炼免费刷新次数:"},
    {"YXSLHY", "英雄试炼雇佣好友冷却时间:"},
};

} // namespace

// The text is a format with three %d, for year, month and day, which the caller has to fill in.
std::string_view STR_MALL(std::string_view code) { return code == "STR1" ? "有效期至%d年%d月%d日" : ""; }

std::string_view STR_VIP(std::string_view code)
{
    for (const Entry& entry : vip)
        if (entry.code == code)
            return entry.text;
    // Texts for the codes V2 to V15. V5, for example, says "includes all privileges of VIP 4".
    static const std::array<std::string, 16> levels = [] {
        // The index is the level, so level 15 needs an array of 16; places 0 and 1 stay empty and
        // are never returned.
        std::array<std::string, 16> made;
        for (int level = 2; level <= 15; ++level)
            made[level] = "包含VIP" + std::to_string(level - 1) + "等级所有特权";
        return made;
    }();
    // The comparison is exact: "V1", "V16" and "V05" all end at the empty string below.
    for (int level = 2; level <= 15; ++level)
        if (code == "V" + std::to_string(level))
            return levels[level];
    return "";
}
