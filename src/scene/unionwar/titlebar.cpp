/*
 * Runs the bar above the war pages, which shows the current stage and opens the rules, the
 * bracket, the history and the settings for automatic joining. The automatic button leads to the
 * player's settings or to the guild's, and one test decides both its caption and what it opens.
 * The settings dialog serves both owners: it reads the server's values through settings(), sends
 * changes on confirmation and writes the reply back into the same record.
 */
#include "scene/unionwar/titlebar.h"

#include "common/glocal.h"
#include "common/richtext.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/controls.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/guildwar.h"
#include "scene/scenefun.h"
#include "scene/task/taskfacts.h"
#include "scene/unionwar/banners.h"
#include "scene/unionwar/history.h"
#include "tools/soundtools.h"

namespace {

constexpr int signingUp = 2, joining = 3, preparing = 4, stages = 6;

// Returns the weekdays on which guild wars take place, such as 周二四六日.
std::string warDays()
{
    constexpr const char* names[] = {"一", "二", "三", "四", "五", "六", "日"};
    std::string days = "周";
    for (int day = 1; day <= 7; ++day)
        if (cfg("gildewardate", day)["open"].integer() == 1)
            days += names[day - 1];
    return days;
}

} // namespace

void union_battle_jieduan::onAttach()
{
    const auto stage = static_cast<int>(record_["stage"].integer());
    node().setZ(1);
    for (int at = 1; at <= stages; ++at)
        part(format("stage_%d", at)).setVisible(at == stage - signingUp + 1);
    part("Button_bracket").setVisible(stage >= preparing);
    auto& automatic = dynamic_cast<Button&>(part("Button_auto"));
    automatic.setCaption(opensOwnSettings() ? "自动参战" : "自动报名");
    const Value period = cfg("gildewarperiod", joining);
    // The hint about the joining time is for players who have not taken part, and it is hidden
    // while they can still join.
    part("Text_joining")
        .setVisible(stage != joining
            && static_cast<guildwar::Reward>(record_["reward"].integer()) == guildwar::Reward::NotParticipating);
    setLabelText("Text_joining", warDays() + period["starttime"].text() + "-" + period["endtime"].text() + "可参战");
    onButton("Button_auto", [this] { openAutomatic(); });
    onButton("Button_rules", [this] { war.open<union_war_rules>(war); });
    onButton("Button_bracket", [this] { war.openBracket(false); });
    onButton("Button_history", [this] {
        // The history is loaded before the box opens. If the request fails, nothing opens.
        gNet.request(node(), Value::record({{"cmd", CLI_UNION_BATTLE_HISTORY}}), [this](const Value& reply) {
            if (isSuccess(reply))
                war.open<union_battle_three_zhankuang>(war, reply["data"]);
        });
    });
}

// The auto-join button opens either the player's own auto-join settings or the guild's. While members can join the war,
// it opens the player's own settings. At other times, it does so only for members whose VIP level allows them to join
// automatically, but not for the leader.
bool union_battle_jieduan::opensOwnSettings() const
{
    const bool leads = war.guild()["HuiZhangId"].id() == gROLEDATA["UserID"].id();
    return record_["stage"].integer() == joining || (!leads && gPLAYER.getVipValue()["AutoSign"].integer() == 1);
}

void union_battle_jieduan::openAutomatic()
{
    // The leader gets the player's settings in stage 3 and the guild's in other stages. A member
    // without the VIP level also gets the player's settings in stage 3, but a message in other
    // stages.
    if (opensOwnSettings())
        war.open<auto_baoming_dialog>(war, auto_baoming_dialog::SettingsOwner::Member);
    else if (war.guild()["HuiZhangId"].id() == gROLEDATA["UserID"].id())
        war.open<auto_baoming_dialog>(war, auto_baoming_dialog::SettingsOwner::Guild);
    else
        // For this player, the button would open the guild's settings, but only the leader can change them.
        sceneFun.toast("只有会长有权限使用此功能！");
}

// --- the rules ---

union_war_rules::union_war_rules(unionbattle& war) : baseUI("ui_union/l_union_battle_info", &war.guildScene())
{
    closedBy(bg(), {"Button_close"});
    Node& overview = child(bg(), "Panel_overview");
    // The text is anchored at its top left corner, so this position puts it at the top of the
    // panel and lets it grow downwards.
    overview.add(introductionText(cfg("gildewarintroduction", 1))).setPosition(0, overview.height());
    for (int tab = 1; tab <= stages; ++tab)
        child<Widget>(child(bg(), format("tab_%d", tab)), "panel").onTap([this, tab] {
            BUTTON_SOUND();
            showTab(tab);
        });
    showTab(1);
    showScaleEffect(&bg());
}

Ref<richText> union_war_rules::introductionText(const Value& row) const
{
    constexpr double font = 24, width = 800;
    // The last argument is 24 * 0.3 = 7.2, rounded down to 7. The height starts at 0 and is set by
    // adaptHeight(), which therefore has to follow the text.
    const Ref<richText> text = richText::create(font, Colour(255, 255, 255), {width, 0}, std::floor(font * 0.3));
    text->enableOutline(Colour(0, 0, 0), 2);
    richText::Keywords keywords;
    // `keyword` and `keycolor` run in parallel: the colour at an index belongs to the word at the
    // same index. A missing channel counts as 255.
    for (std::size_t at = 0; at < row["keyword"].size(); ++at) {
        const Value colour = row["keycolor"][at];
        const auto part = [&colour](int which) { return static_cast<int>(colour[which].integer(255)); };
        keywords.emplace_back(row["keyword"][at].text(), Colour(part(0), part(1), part(2)));
    }
    text->setStringWithKeyword(row["introduction"].text(), keywords);
    text->adaptHeight();
    text->setAnchor(0, 1);
    return text;
}

void union_war_rules::showTab(int chosen)
{
    constexpr int rowsBefore = 2; // the first two rows of the table `gildewarintroduction` have no tab
    // Going through all tabs also resets the one chosen before to its normal size.
    for (int tab = 1; tab <= stages; ++tab) {
        Node& tabNode = child(bg(), format("tab_%d", tab));
        child(tabNode, "select").setVisible(tab == chosen);
        tabNode.setScale(tab == chosen ? 1.1 : 1);
    }
    Node& stage = child(bg(), "Panel_stage");
    // The previous text has to go first, or the new one would be drawn over it.
    stage.removeChildren();
    // Tab 1 reads row 3 of the table and tab 6 reads row 8.
    stage.add(introductionText(cfg("gildewarintroduction", chosen + rowsBefore))).setPosition(0, stage.height());
}

// --- automatic joining ---

auto_baoming_dialog::auto_baoming_dialog(unionbattle& war, SettingsOwner settingsOwner)
    : baseUI("ui_union/l_auto_baoming_dialog", &war.guildScene()), war_(war), settingsOwner_(settingsOwner)
{
    const bool member = settingsOwner == SettingsOwner::Member;
    Node& bg = getChildByName("Image_Bg");
    const std::int64_t level = lowestVipWith(member ? "AutoSign" : "AutoParticipate");
    const bool on = settings()["autosign"].integer() == 1, mail = settings()["autosendmail"].integer() == 1;
    // A player exactly at the required level is not locked out. The check boxes and their handlers
    // below depend on this value.
    isLocked_ = gPLAYER.getVipValue()["ID"].integer() < level;
    storeLocally(on, mail);
    child<Label>(bg, "Text_title").setText(member ? "自动参加下一届公会战" : "自动报名下一届公会战");
    child<Label>(bg, "Text_auto").setText(member ? "每届都替我参战" : "每届都替公会报名");
    child<Label>(bg, "Text_vip").setText(format("VIP%d解锁", level) + (member ? "自动参加公会战" : "自动报名公会战"));
    // A locked box looks unchecked even if the server has the setting switched on. Code that
    // stores or sends the setting must therefore not read the box while it is locked.
    checkBox("CheckBox_auto").setChecked(on && !isLocked_);
    checkBox("CheckBox_auto").setTouchable(!isLocked_);
    checkBox("CheckBox_auto").setBright(!isLocked_);
    checkBox("CheckBox_mail").setChecked(mail);
    for (const char* name : {"CheckBox_auto", "CheckBox_mail"})
        checkBox(name).onChange([this](bool) {
            BUTTON_SOUND();
            // Both settings are stored together, whichever box has changed. While locked, the
            // automatic setting comes from the server's record.
            storeLocally(isLocked_ ? settings()["autosign"].integer() == 1 : checkBox("CheckBox_auto").checked(),
                checkBox("CheckBox_mail").checked());
        });
    child<Widget>(bg, "Button_ok").onTap([this] {
        BUTTON_SOUND();
        confirm();
    });
    closedBy(*rootLayout(), {"Panel_bg"});
    showScaleEffect(&bg);
}

// Returns the current record each time, because the guild's record is replaced when it is loaded again.
Value auto_baoming_dialog::settings() const
{
    return settingsOwner_ == SettingsOwner::Member ? war_.guildScene().getMemDataById(gROLEDATA["UserID"])
                                                   : war_.guild();
}

// Stores a copy of the settings on this device. The box never reads this copy: it always shows the server's settings.
void auto_baoming_dialog::storeLocally(bool automatic, bool mail)
{
    // The ending keeps the two owners apart: the player's setting is stored as
    // config_auto_baoming_player and the guild's as config_auto_baoming.
    const std::string ending = settingsOwner_ == SettingsOwner::Member ? "_player" : "";
    gLocal.setCommParam(automatic, {"SystemPushMessageConfig", "config_auto_baoming" + ending});
    gLocal.setCommParam(mail, {"SystemPushMessageConfig", "config_send_email" + ending});
}

// Sends the settings. A guild without a banner has to choose one first, because it needs a banner to sign up.
void auto_baoming_dialog::confirm()
{
    // Without automatic sign-up no banner is needed, so that choice is sent at once. Otherwise
    // send() is handed to the banner dialog as its callback.
    if (settingsOwner_ == SettingsOwner::Guild && war_.guild()["flag"].id() == 0 && checkBox("CheckBox_auto").checked())
        union_battle_choose_sign::open(*this, war_, [this] { send(); });
    else
        send();
}

void auto_baoming_dialog::send()
{
    // With the server's value at 1 and a VIP level that is too low, the box is unchecked but 1 is
    // sent. Reading the box would switch the setting off when the player just changes the mail
    // option.
    const bool automatic = isLocked_ ? settings()["autosign"].integer() == 1 : checkBox("CheckBox_auto").checked();
    const bool isForMember = settingsOwner_ == SettingsOwner::Member;
    gNet.request(*this,
        Value::record({{"cmd", isForMember ? CLI_UNION_BATTLE_MEMBER_SIGN_UP_AUTO : CLI_UNION_BATTLE_AUTO},
            {"autosign", automatic ? 1 : 0}, {"autosendmail", checkBox("CheckBox_mail").checked() ? 1 : 0}}),
        [this](const Value& reply) {
            // After a failure the dialog stays open with the player's choices, and the record is
            // not changed.
            if (!isSuccess(reply))
                return sceneFun.toast("设置没有保存，请重试！");
            // The values come from the reply, not from the boxes, so the record holds what the
            // server answered.
            for (const char* field : {"autosign", "autosendmail"})
                settings().set(field, reply[field]);
            sceneFun.toast("设置已保存！");
            close();
        });
}
