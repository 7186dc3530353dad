/*
 * Shows one VIP level at a time, together with the player's own daily gift. `level_` is the level
 * on show, which can differ from the player's level; turn() and onEnter() change it through
 * showLevel(), which fills the gift, the arrows and the list of privileges. The list calls back
 * into fillPrivilege(), which reads `level_` again. Both claims send a request and, if the reply
 * reports success, build the rewards to show from the configuration tables.
 */
#include "scene/mall/fanliui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/stringdefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/listviewex.h"
#include "scene/mall/vipinfo.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

constexpr const char* unlimited = "无限次";

// Says which column of the table `VIP` holds a privilege's number and which unit follows it. With
// 20 in `BuyMaxCount`, GREED gives "20次". Where the column is empty, amount() returns the unit
// alone.
constexpr struct {
    std::string_view code, column, unit = "次";
} amounts[] = {{"DJS", "MidasMax"}, {"GONGHUI", "guilddungeonsdailybuycount"}, {"GONGHUIR", "guildcopymax"},
    {"GREED", "BuyMaxCount"}, {"HAOYOU", "friendsNumMax", "个"}, {"HONGBAO", "RedLimit"}, {"HONGBAOWX", "", unlimited},
    {"HUANJING", "dreamlandcount"}, {"JBRED", "JBRedLimit"}, {"JBREDWX", "", unlimited}, {"JINBI", "dailyProp", ""},
    {"JJC", "BuydailypvpNumber"}, {"KG", "archaeologyMaxCount"}, {"KGGM", "archaeologyBuyMaxCount"},
    {"LMSD", "dragonTempleRefreshCount"}, {"MB", "woshiptime"}, {"MFSX", "storeFreeRefresh"},
    {"PVECISHU", "dailymissionbuycount"}, {"PVEGK", "dailyHeromissionbuycount"}, {"PVEWX", "", unlimited},
    {"SLJX", "", unlimited}, {"SLMF", "", unlimited}, {"YUANZHENG", "powerbuynum"}, {"YXPVEWX", "", unlimited},
    {"YXSLHY", "friendsMissonCD", "分钟"}, {"YXSLJX", "dailytaskfreehealcount"}, {"YXSLSX", "dailytaskfreecount"},
    {"ZSX", "storeDailyMaxRefresh"}};

Value vip() { return gROLEDATA["DataBuff"]["Vip"]; }
// An entry under the level's number counts as claimed, whatever its value.
bool isClaimed(int level) { return !vip()["liBaoList"][std::to_string(level)].isNull(); }
// Returns whether the player can take a gift of one of the levels `from` to `to`.
bool hasUnclaimedGift(int from, int to)
{
    // Gifts above the player's level cannot be taken yet. At level 3, the range 5 to 15 shrinks to
    // nothing, and the result is false.
    const int last = std::min(to, static_cast<int>(vip()["Lev"].integer()));
    for (int level = from; level <= last; ++level)
        if (!isClaimed(level))
            return true;
    return false;
}

// Turns [id, count] pairs into {id, count} records. Pairs with a count of zero or less are
// dropped, so that a level without such a reward adds no empty item.
Value itemsOf(const Value& pairs)
{
    const Value all = Value::list();
    for (const Value& pair : pairs.items())
        if (pair[1].number() > 0)
            all.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
    return all;
}

Value giftOf(int level) { return cfg("propsSet", cfg("VIP", level)["getProp"])["props"]; }

} // namespace

const screens::Registered<fanliUI> registered("fanliUI");

std::string fanliUI::amount(std::string_view code, const Value& row)
{
    // This code is not in `amounts`, because its number is the second element of the pair in
    // `dailyEXP` and not a column of its own.
    if (code == "DUIHUANJUAN")
        return row["dailyEXP"][1].toText() + "个";
    const auto found = std::ranges::find(amounts, code, [](const auto& one) { return one.code; });
    if (found == std::end(amounts))
        return "";
    return (found->column.empty() ? "" : row[found->column].toText()) + std::string(found->unit);
}

fanliUI::fanliUI(Node* mall)
    : mallPage("ui_mall/fanliUI", mall), vip_(&binding<vipInfo>(child(part("topbg"), "vip"))),
      list_(&binding<listViewEx>(child(privileges(), "list")))
{
    list_->setDataChangeCallback([this](Node& row, int number) { fillPrivilege(row, number); });
    // updateTopInfo() and showLevel() fetch these badges with findAttachment(), so they must be
    // bound before either method runs.
    for (Node* badge :
        {&child(daily(), "curVIP"), &child(child(gift(), "dlbg"), "vip"), &child(child(privileges(), "tqbg"), "vip")})
        binding<vipNode>(*badge);
    for (int place = 1; place <= places; ++place) {
        icons_.push_back(&binding<Prop_icon_x>(child(gift(), format("obj%d", place))));
        icons_.back()->setShowPropInfoBox(true);
    }
    onTapWithSound(part("left"), [this] { turn(-1); });
    onTapWithSound(part("right"), [this] { turn(1); });
    onTapWithSound(child(daily(), "lingqu"), [this] { claimDaily(); });
    onTapWithSound(child(gift(), "lingqu"), [this] { claimGift(); });
    onTapWithSound(child(gift(), "chongzhi"), [this] { this->mall().changePage(MALL_PAGE_TYPE::CHARGE); });
    // Read before showLevel() first runs, because that method may move the chest to the middle,
    // and its place in the layout would be lost.
    chestPlace_ = child(gift(), "chest").x();
    keepUpToDate(*this, [this] {
        updateTopInfo();
        showLevel(level_);
    });
    every(1, [this] { updateTopInfo(); }); // the daily gift can be taken again after midnight
}

// The mall calls show() on each change to this page, and show() comes through here, so the level
// that the player had turned to is dropped.
void fanliUI::onEnter() { showLevel(static_cast<int>(vip()["Lev"].integer())); }

void fanliUI::show()
{
    onEnter();
    mallPage::show();
}

// `EveryDay` is the time of the last daily claim, or null if there was none. The days are compared
// by the server's time, not the device's.
void fanliUI::updateTopInfo()
{
    const Value now = vip(), row = cfg("VIP", now["Lev"].integer());
    const bool isClaimedToday = !now["EveryDay"].isNull()
        && TimeUtil::isSameDay(now["EveryDay"].number(), gTime.getServerTime());
    vip_->updateInfo();
    child(daily(), "curVIP").findAttachment<vipNode>()->setLevel(now["Lev"].integer());
    child<Label>(daily(), "reward").setText(row["dailyProp"].toText());
    child<Label>(daily(), "reward1").setText(row["dailyEXP"][1].toText());
    for (const char* stones : {"stone", "reward1"})
        child(daily(), stones).setVisible(row["dailyEXP"][1].number() > 0);
    child(daily(), "lingqu").setVisible(!isClaimedToday);
    child(daily(), "yilingqu").setVisible(isClaimedToday);
}

void fanliUI::turn(int by)
{
    constexpr double slideDistance = 60, seconds = 0.2;
    UI_PAGECHANGE_SOUND();
    showLevel(std::clamp(level_ + by, 0, maxLevel));
    Node& sheet = part("vippage");
    // A quick second tap can interrupt a slide, so the remaining offset is cancelled first. If the
    // sheet is still 20 points right of its base and `by` is 1, the offset changes by -20 + 60,
    // and the new slide starts exactly 60 points to the right.
    sheet.stopActions();
    sheet.addOffset(sheet.basePosition() - sheet.position() + Vec2{by * slideDistance, 0});
    sheet.setOpacity(0);
    sheet.run(together({moveBy(seconds, {-by * slideDistance, 0}).ease(sineOut), fadeIn(seconds)}));
}

void fanliUI::showLevel(int level)
{
    // `level_` must be set before the list is refreshed below, because fillPrivilege() reads it.
    // The list is reset only if the level changes, not when the same level is shown again with new
    // data.
    if (std::exchange(level_, level) != level)
        list_->reset();
    for (Node* holder : {&child(gift(), "dlbg"), &child(privileges(), "tqbg")})
        child(*holder, "vip").findAttachment<vipNode>()->setLevel(level);
    const Value pairs = giftOf(level);
    const bool claimed = isClaimed(level), reached = vip()["Lev"].integer() >= level;
    for (std::size_t place = 0; place < places; ++place) {
        icons_[place]->node().setVisible(place < pairs.size());
        if (place >= pairs.size())
            continue;
        icons_[place]->setIcon(pairs[place][0], pairs[place][1]);
        icons_[place]->setGouIsVisible(claimed);
    }
    // The first row has room for three items. The chest is in the second row, where a fourth item can be beside it.
    constexpr std::size_t maxInFirstRow = 3;
    Node& chest = child(gift(), "chest");
    // Up to three items leave the chest centred, a fourth moves it to `chestPlace_`, and with five
    // or six it is hidden.
    chest.setVisible(pairs.size() <= maxInFirstRow + 1);
    chest.setX(pairs.size() <= maxInFirstRow ? gift().width() / 2 : chestPlace_);
    // Exactly one of these three is visible: the way to the recharge page below the required
    // level, otherwise the claim button or the mark for a claimed gift.
    child(gift(), "chongzhi").setVisible(!reached);
    child(gift(), "lingqu").setVisible(reached && !claimed);
    child(gift(), "yilingqu").setVisible(reached && claimed);
    list_->setTotalNum(cfg("VIP", level)["special"].size());
    list_->refresh();
    part("left").setVisible(level > 0);
    part("right").setVisible(level < maxLevel);
    child(part("left"), "red").setVisible(hasUnclaimedGift(0, level - 1));
    child(part("right"), "red").setVisible(hasUnclaimedGift(level + 1, maxLevel));
    // The points are numbered from 1 and the levels from 0, so level 0 lights `point_1` and level
    // 15 lights `point_16`.
    for (int at = 0; at <= maxLevel; ++at)
        child(child(part("points"), format("point_%d", at + 1)), "liang").setVisible(at == level);
}

void fanliUI::fillPrivilege(Node& row, int number)
{
    constexpr Colour vipColour{246, 84, 246}, plain{255, 226, 122};
    const Value level = cfg("VIP", level_);
    // Rows are numbered from 1, the list `special` from 0.
    const std::string code = level["special"][number - 1].text();
    Label &line = child<Label>(row, "line"), &value = child<Label>(row, "value");
    line.setText(STR_VIP(code));
    line.setColour(code.starts_with('V') ? vipColour : plain);
    value.setText(amount(code, level));
    // The name of the privilege ends at this x, and its value begins there, so that both together are centred in the
    // row.
    const double end = (row.width() + line.width() - value.width()) / 2;
    // With a row 400 wide, a name of 120 and a value of 40, `end` is 240. The name covers 120 to
    // 240 and the value 240 to 280, which leaves 120 free on both sides.
    line.setX(end);
    value.setX(end);
}

void fanliUI::claimDaily()
{
    gNet.request(*this, Value::record({{"cmd", CLI_VIP_MEI_RI}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast(format("领取日常礼包失败, error=%d", resultOf(reply)));
        const Value row = cfg("VIP", vip()["Lev"].integer());
        updateTopInfo();
        // `dailyProp` is a plain amount of gold and needs its id added, while `dailyEXP` is
        // already an [id, count] pair.
        NewGetPropsUI::open(itemsOf(Value::list({Value::list({OBJID::GOLD, row["dailyProp"]}), row["dailyEXP"]})));
    });
}

void fanliUI::claimGift()
{
    // The player may turn to another level before the reply comes, so the claimed level is kept
    // here. The heroes are counted now, because the gift may add some.
    const int level = level_;
    const std::size_t heroes = sMercenaryData.getItemsNum();
    gNet.request(*this, Value::record({{"cmd", CLI_VIP_LI_BAO}, {"Lev", level}}),
        [this, level, heroes](const Value& reply) {
            // Redraws the level on show, which need not be the claimed one, and does so after a
            // failure, too.
            showLevel(level_);
            if (isSuccess(reply))
                dropAndOpenBox(itemsOf(giftOf(level)), heroes);
            else
                sceneFun.toast("领取失败");
        });
}
