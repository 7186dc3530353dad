/*
 * Shows the player's profile and opens two further panels from it: the settings and the box for
 * gift codes. The profile fills its fixed parts once in its constructor, while showState refreshes
 * level, experience, power and cards whenever keepUpToDate calls it. A timer also checks the cards
 * each second. Settings are written to local storage as soon as a box is ticked; a gift code goes
 * to the server, and the reply leads to an error text or to the window with the rewards.
 */
#include "scene/playerinfo/playerinfoscene.h"

#include "common/glocal.h"
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "extra/gameversion.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "sdkplatform/simulatedsdk.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/soundfunc.h"
#include "tools/soundtools.h"

#include "native/device.h"

#include <cctype>
#include <cmath>

namespace {


// The key is used twice: "music_bg" belongs to the node "Panel_music_bg" and to the stored value
// "config_music_bg". A new entry needs such a panel in the layout, with the same spelling.
struct Switch {
    const char *record, *key;
};
constexpr Switch switches[] = {{"SystemBaseConfig", "music_bg"}, {"SystemBaseConfig", "sound_effect"},
    {"SystemBaseConfig", "fight_damage"}, {"SystemBaseConfig", "skill_tips"},
    {"SystemBaseConfig", "skill_sound_effect"}, {"SystemPushMessageConfig", "kaogu_notity"},
    {"SystemPushMessageConfig", "jingjichang_notity"}, {"SystemPushMessageConfig", "power_notify"},
    {"SystemPushMessageConfig", "store_flush_notify"}, {"SystemPushMessageConfig", "restaurant_notify"}};

} // namespace

const screens::Registered<playerInfoScene> registered("playerinfoscene");

playerInfoScene::playerInfoScene() : baseScene("ui_playerinfo/s_playerinfoscene")
{
    setName("playerinfoscene");
    showCampBg();
    showPlayerInfoUI();
}

void playerInfoScene::showPlayerInfoUI()
{
    // The profile is built once and kept; after the settings close, the same panel is shown again.
    if (!info_)
        info_ = &add(make<playerInfoUI>(*this));
    info_->showScaleEffect(&info_->panel());
}

void playerInfoScene::hidePlayerInfoUI()
{
    // The panel turns invisible only when its closing effect has ended.
    info_->hideScaleEffect(&info_->panel(), [this] { info_->setVisible(false); }, 0.1);
}

void playerInfoScene::showSystemSettingUI()
{
    hidePlayerInfoUI();
    settings_ = &add(make<systemSettingUI>(*this));
    settings_->showScaleEffect(&settings_->panel());
}

void playerInfoScene::hideSystemSettingLayer()
{
    if (!settings_)
        return;
    // The pointer is cleared before the panel closes, so a second tap during the closing finds no
    // settings and returns above.
    std::exchange(settings_, nullptr)->close();
    showPlayerInfoUI();
}

// The scene keeps no pointer to the box, which removes itself after a successful exchange.
void playerInfoScene::showExchange() { add(make<exchange>(this), LOCAL_ZORDER_SCENE_UI_TOP); }

// --- the player's profile ---

playerInfoUI::playerInfoUI(playerInfoScene& scene) : baseUI("ui_playerinfo/l_playerinfoui", &scene)
{
    const auto tap = [&](std::string_view name, std::function<void()> tapped) {
        onTapWithSound(part<Widget>(name), std::move(tapped));
    };
    const Value role = gROLEDATA["RoleData"];
    part<Widget>("Button_close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    binding<roleModel>(childNode(part("stage"), "Node_model_role")).setModelInfo(role);
    part<Label>("Text_name").setText(role["RoleName"].toText());
    part<Label>("Text_id").setText("ID " + gROLEDATA["UserID"].toText());
    binding<baseNode>(part("vip")).autoJump();
    for (const char* boards : {"Button_fame", "Button_rank"})
        part(boards).setDimmed(!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST));
    tap("Button_fame", [] { gotoReputation(); });
    tap("Button_rank", [] { gotoRankList(); });
    tap("Button_code", [&scene] { scene.showExchange(); });
    tap("Button_setting", [&scene] { scene.showSystemSettingUI(); });
    tap("Button_account", [] {
        if (!gSimulatedSdk.openAccountPage())
            sceneFun.toast(gCon.MesNoOPenPT);
    });
    if (native::platform() == "windows") { // only app stores on phones have an account centre
        part("Button_account").setVisible(false);
        // The distance is measured before anything moves. With the two buttons at 100 and 220,
        // each remaining button moves 60 to the right to make up for the hidden one.
        const double half = (part("Button_rank").x() - part("Button_fame").x()) / 2;
        for (const char* other : {"Button_fame", "Button_rank", "Button_code", "Button_setting"})
            part(other).shift({half, 0});
    }
    fillBadges();
    keepUpToDate(*this, [this] { showState(); });
    every(1, [this] { fillCards(); }); // the monthly card may expire
}

void playerInfoUI::showState()
{
    part<Label>("Text_name").setColour(gCon.Role_qualityColor(gROLEDATA["RoleData"]["QualityLv"].integer(1)));
    child<Label>(part("stage"), "Text_force")
        .setText(format("%d", static_cast<std::int64_t>(std::floor(getPvezhanli()))));
    // Relies on the constructor having bound a baseNode to "vip" before the first refresh.
    part("vip").findAttachment<baseNode>()->setLevel(gROLEDATA["DataBuff"]["Vip"]["Lev"].integer());
    fillBar();
    fillCards();
}

// Experience is a running total, and each level has a threshold. If level 10 starts at 1000 and
// level 11 at 1500, a total of 1200 gives 200 gained, 500 needed and 300 missing. The clamp keeps
// the gained part between 0 and the needed part.
playerInfoUI::Progress playerInfoUI::progress(std::int64_t level, double exp)
{
    const double base = getExpByLevel(level), next = getExpByLevel(level + 1);
    if (next <= base) // there is no next level, so the bar is full
        return {std::max(0.0, exp - base), std::max(0.0, exp - base), 0};
    return {std::clamp(exp - base, 0.0, next - base), next - base, std::max(0.0, next - exp)};
}

void playerInfoUI::fillBar()
{
    constexpr double fillSeconds = 2;
    const std::int64_t level = gPLAYER.getRoleLevel();
    const Progress now = progress(level, gROLEDATA["RoleData"]["Exp"].number());
    part<Label>("Text_level").setText(format("LV:%d", level));
    const bool last = now.missing <= 0;
    part<Label>("Text_need")
        .setText(last ? "已经是最高等级了" : format("距下次升级还需%d经验值", static_cast<std::int64_t>(now.missing)));
    Node& bar = part("Panel_exp");
    child<Label>(bar, "Text")
        .setText(last ? ""
                      : format("%d/%d", static_cast<std::int64_t>(now.gained), static_cast<std::int64_t>(now.needed)));
    // After a change of level the bar fills from the left again. Otherwise it moves on from the
    // percentage it shows now, which is read when the action below is built, so this reset has to
    // come first.
    if (std::exchange(barLevel_, level) != level)
        setBarPercent(0);
    // Without this, an earlier run could still be writing its own percentages beside the new one.
    bar.stopActions();
    bar.run(sequence({delay(UI_SCALE_TIME),
        engine::animateValue(fillSeconds, child<LoadingBar>(bar, "fill").percent(), now.percent(),
            [this](double percent) { setBarPercent(std::floor(percent)); })}));
}

void playerInfoUI::setBarPercent(double percent)
{
    LoadingBar& fill = child<LoadingBar>(part("Panel_exp"), "fill");
    fill.setPercent(percent);
    Node& shine = childNode(part("Panel_exp"), "Panel_shine");
    // The panel with the lights is kept as wide as the filled part: a fill 400 wide at 25 percent
    // makes it 100 wide.
    shine.setSize({fill.width() * percent / 100, shine.height()});
}

// Moves three lights along the experience bar, again and again.
void playerInfoUI::update(double dt)
{
    constexpr double speed = 20;
    constexpr int count = 3;
    for (int at = 1; at <= count; ++at) {
        Node& light = childNode(childNode(part("Panel_exp"), "Panel_shine"), format("Image_shine_%d", at));
        light.setX(light.x() + speed * dt);
        // A light that passes the end of the whole bar goes back by three light widths. If the
        // lights stand one width apart, their spacing stays the same: with a width of 100 and a
        // bar of 300, a light at 301 returns to 1.
        if (light.x() > part("Panel_exp").width())
            light.setX(light.x() - count * light.width());
    }
}

void playerInfoUI::fillBadges()
{
    const Value row = cfg("rolelist", gPLAYER.getRoleID()), job = cfg("job", row["job"]);
    const Value race = cfg("race", row["race"]);
    const auto fill = [this](std::string_view which, const std::string& icon, const std::string& kind,
                          const std::string& name) {
        const std::string text = kind + "：" + name;
        Node& badge = part(which);
        child<Label>(badge, "name").setText(name);
        // A badge without an icon keeps its text but hides the picture, as happens for a player
        // without a camp.
        childNode(badge, "icon").setVisible(!icon.empty());
        if (!icon.empty())
            child<Sprite>(badge, "icon").setPicture(icon);
        Node& tip = childNode(badge, "tip");
        Label& words = child<Label>(tip, "Text");
        words.setText(text);
        // The tip is sized after its text is set, because its width depends on the words.
        tip.setSize({words.width() + 30, tip.height()});
        Widget& touched = dynamic_cast<Widget&>(badge);
        touched.onTouch([&icon = childNode(badge, "icon"), &tip](Widget&, TouchPhase phase) {
            // The tip is visible while the finger is down. Any other phase hides it, but the sound
            // belongs only to a touch that ends normally.
            const bool pressed = phase == TouchPhase::Began || phase == TouchPhase::Moved;
            tip.setVisible(pressed);
            icon.setPressScale(pressed ? 1.2 : 1);
            if (phase == TouchPhase::Ended)
                BUTTON_SOUND();
        });
    };
    fill("job", "job/" + job["job_icon"].toText(), "职业", job["name"].toText());
    fill("race", "race/" + race["race_icon"].toText(), "种族", race["name"].toText());
    switch (row["camp"].integer()) {
    case CAMP_TYPE::HORDE: return fill("camp", "ui/playerinfo/icon_buluo.png", "阵营", "部落");
    case CAMP_TYPE::ALIANCE: return fill("camp", "ui/playerinfo/icon_lianmeng.png", "阵营", "联盟");
    default: return fill("camp", "", "阵营", "无");
    }
}

void playerInfoUI::fillCards()
{
    constexpr double warningSeconds = 3 * 86400;
    Node& cards = part("Panel_card");
    cards.setVisible(isOpenBySystemType(OPEN_SYSTEM_LEVEL_TYPE::MONTH_WEEK_CARD));
    const Value buff = gROLEDATA["DataBuff"];
    // The value -1 marks a card that does not expire.
    const bool forever = buff["ZhongShenCard"].integer() == -1;
    // The month card is stored as its end in server time, so a result of zero or less means that
    // it has run out.
    const double left = buff["MonthCard"].number() - gTime.getServerTime();
    Widget &month = child<Widget>(cards, "Button_month"), &lifelong = child<Widget>(cards, "Button_forever");
    // With a lifelong card, only that button is shown, and with a running month card only the
    // month button. With neither, both are shown unlit. The notice about the end appears during
    // the last three days of a month card.
    month.setVisible(!forever);
    lifelong.setVisible(forever || left <= 0);
    month.setBright(left > 0);
    lifelong.setBright(forever);
    childNode(cards, "Text_ends").setVisible(!forever && left > 0 && left <= warningSeconds);
    for (Widget* card : {&month, &lifelong})
        card->onTap([] {
            BUTTON_SOUND();
            gotoMallByType(MALL_PAGE_TYPE::WMCARDS);
        });
}

// --- settings ---

systemSettingUI::systemSettingUI(playerInfoScene& scene) : baseUI("ui_playerinfo/l_system_setting_ui", &scene)
{
    const auto close = [&scene] {
        BUTTON_SOUND();
        scene.hideSystemSettingLayer();
    };
    getChildByName<Widget>("mask").onTap(close);
    child<Widget>(panel(), "Button_close").onTap(close);
    for (const auto& [record, key] : switches) {
        CheckBox& box = child<CheckBox>(childNode(panel(), format("Panel_%s", key)), "CheckBox");
        const std::string name = format("config_%s", key);
        const Value stored = gLocal.getCommParam({record, name});
        // A setting that was never stored counts as on. For one stored as a number, 0 is off and
        // anything else is on. The box is set before its handler is attached, so this first state
        // is not written back.
        box.setChecked(stored.isNull() || stored.boolean(stored.integer() != 0));
        // The handler runs long after the loop has ended, so it holds its own copies of the names.
        // Only the music reacts here at once; the other switches are just stored.
        box.onChange([record = record, name, music = std::string_view(key) == "music_bg"](bool on) {
            gLocal.setCommParam(on, {record, name});
            if (music)
                gSound.switchMusic(on);
            BUTTON_SOUND();
        });
    }
    child<Label>(panel(), "version").setText(format("系统版本：%d", SVN_CLIENT_VERSION));
}

// --- gift codes ---

exchange::exchange(Node* scene) : baseUI("ui_playerinfo/presentExchange", scene)
{
    closedBy(getChildByName("bg"), {"mask"});
    child<Widget>(getChildByName("bg"), "ok").onTap([this] {
        BUTTON_SOUND();
        send();
    });
}

void exchange::onEnter()
{
    baseUI::onEnter();
    showScaleEffect(&getChildByName("bg"));
}

void exchange::send()
{
    constexpr std::size_t maxLength = 32;
    std::string code = child<TextField>(childNode(getChildByName("bg"), "input"), "field").text();
    if (code.empty())
        return showError("未输入兑换码");
    // A code of 32 bytes is accepted and one of 33 is refused before anything is sent.
    if (code.size() > maxLength)
        return showError("激活码长度有误");
    for (char& letter : code)
        letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    gNet.request(*this, Value::record({{"cmd", CLI_CARD_DUI_HUAN}, {"card", code}}),
        [this](const Value& reply) { exchangeBack(reply); });
    // Clears the message of an earlier attempt.
    showError("");
}

// An empty text stands for success, and exchangeBack relies on this. A result not listed here is
// shown with its number.
std::string exchange::errorText(std::int64_t result)
{
    switch (result) {
    case 0: return "";
    case 4: return "兑换码无效";
    case 5: return "该兑换码已被使用";
    case 9: return "兑换码已过期";
    case 12: return "已使用过相同类型的兑换码";
    default: return format("未知错误, error=%d", result);
    }
}

void exchange::exchangeBack(const Value& reply)
{
    const std::string message = errorText(resultOf(reply));
    if (!message.empty())
        return showError(message);
    const Value received = Value::list();
    // The reply lists pairs, while the reward window gets records: [1001, 5] becomes id 1001 with
    // count 5.
    for (const Value& pair : reply["props"].items())
        received.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
    // The rewards are in a local list by now, so nothing of this box is used after its removal.
    remove();
    NewGetPropsUI::open(received);
}

void exchange::showError(std::string_view text)
{
    Label& error = child<Label>(getChildByName("bg"), "error");
    error.setVisible(!text.empty());
    error.setText(text);
    // The three moves of -8, 16 and -8 add up to zero, so the text ends where it began.
    if (!text.empty()) // the text shakes, even if the same error is shown again
        error.run(sequence({moveBy(0.05, {-8, 0}), moveBy(0.1, {16, 0}), moveBy(0.05, {-8, 0})}));
}
