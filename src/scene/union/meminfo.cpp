/*
 * Fills and controls two boxes about people in a guild: the profile of one member with the actions
 * open to the viewer, and the applications to join together with the setting for admission. Each
 * action goes to the server through gNet, and the reply decides what the player is told. The
 * guild's record in the guild scene is the shared state: ranks, applicants and the setting are
 * read from it. After a change of rank or an answer to an applicant, the scene is asked to load
 * that record again.
 */
#include "scene/union/meminfo.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/friends.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/press.h"
#include "scene/base/promptbox.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/tapguard.h"

std::string memberCountText(const Value& guild)
{
    return "(" + std::to_string(guild["Members"].size()) + "/"
        + Value(guild::maxMembers(guild["Lev"].number(1))).toText() + ")";
}

// Turns an age into a coarse text. Up to 36000 seconds (10 hours) counts as just now, which also
// covers a negative age, and up to 86400 as within a day. After that, whole days count, rounded
// down: 200000 seconds are 2.3 days and give "2天前". Exact numbers end at 100 days; 101 to 365 days
// share one text, and everything older shares another.
std::string lastLoginText(double secondsAgo)
{
    const int days = static_cast<int>(secondsAgo / 86400);
    if (secondsAgo <= 36000)
        return "刚刚";
    if (secondsAgo <= 86400)
        return "1天内";
    if (days > 365)
        return "很久很久以前";
    return days > 100 ? "1年内" : std::to_string(days) + "天前";
}

// --- a member's profile ---

memInfo::Permissions memInfo::allowed(const Value& guild, const Value& viewer, const Value& target)
{
    // A negative index means that the id is not in the list of vice leaders.
    const auto isVice = [&guild](const Value& id) { return guild["voiceChairman"].indexOf(id.id()) >= 0; };
    const bool leads = guild["HuiZhangId"].id() == viewer.id(), ofLeader = guild["HuiZhangId"].id() == target.id();
    const bool ofVice = isVice(target), plain = !ofLeader && !ofVice;
    // The leader can hand over the guild only to a vice leader, and must dismiss a vice leader
    // before expelling them. A vice leader can expel ordinary members and do nothing else here. If
    // the target is the leader, every field is false, so leaders get no actions on their own
    // profile either.
    return {.lead = leads && ofVice,
        .appoint = leads && plain,
        .dismiss = leads && ofVice,
        .expel = plain && (leads || isVice(viewer))};
}

void memInfo::open(Node& requester, unionScene& guildScene, const Value& member, std::function<void()> expelled)
{
    // The reply arrives after open() has returned, so the callback keeps its own `member` and
    // `expelled`. The guild scene is captured by reference and must still exist at that time.
    gNet.request(requester, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", member["id"]}}),
        [&guildScene, member, expelled = std::move(expelled)](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("获取队友信息失败,请重试。");
            guildScene.add(make<memInfo>(guildScene, reply, member, expelled), LOCAL_ZORDER_SCENE_UI_TOP);
        });
}

// `player` is the server's reply about the player, and `member` the entry in the guild's record.
// Donation, fighting power and last login come from the entry, the rest of the card from the
// reply. The actions use the id from the entry.
memInfo::memInfo(unionScene& guildScene, const Value& player, const Value& member, std::function<void()> expelled)
    : baseUI("ui_union/memInfo", &guildScene), guildScene_(guildScene), member_(member), expelled_(std::move(expelled))
{
    Node& card = getChildByName("bg");
    const auto write = [&card](std::string_view name, const std::string& text) -> Label& {
        Label& label = child<Label>(card, name);
        label.setText(text);
        return label;
    };
    closedBy(*rootLayout(), {"mask"});
    const auto quality = player["QualityLv"].integer(1);
    write("lev", player["Lev"].toText());
    write("name", player["RoleName"].text()).setColour(qualityColour(quality));
    write("id", player["playerId"].toText());
    write("donate", Value(member["GongXianDu"].number()).toText());
    const auto job = cfg("rolelist", player["RoleType"])["job"].integer();
    write("job", std::string(gCon.RoleJobName(job))).setColour(gCon.RoleJobColor(job));
    Node& score = child(card, "scorebg");
    child<Label>(score, "num").setText(Value(member["ZhanDouLi"].number()).toText());
    baseNode& vip = binding<baseNode>(child(score, "ProjectNode"));
    vip.autoJump();
    vip.setLevel(player["VipLev"]);
    // The age is measured against the server's clock, because the login time comes from the
    // server's data as well.
    child<Label>(child(card, "loginbg"), "txt")
        .setText(lastLoginText(gTime.getServerTime() - member["LastLoginTime"].number()));
    mainRoleHeadIcon& head = binding<mainRoleHeadIcon>(child(card, "head"));
    head.setRoleId(player["RoleType"]);
    head.setLevel(player["Lev"]);
    head.setQuality(quality);
    head.setHuanHua(player["RoleType"], player["HuanHua"]["Select"]);
    showLineUp(player["PVEEmabattleData"]);

    // The ranks are evaluated once, when the box opens. The buttons do not follow later changes to
    // the guild's record while it stays open.
    const Permissions permissions = allowed(guildScene.unionData, gROLEDATA["UserID"], member["id"]);
    for (const auto& [button, shown] : {std::pair{"b1", permissions.lead}, {"b2", true}, {"b3", permissions.expel},
             {"b4", permissions.appoint}, {"b5", permissions.dismiss}})
        child(card, button).setVisible(shown);
    // An entry in the friend list is not enough to make somebody a friend. If hasSentRequest()
    // holds for the entry, it does not count as pending, so a tap on the button still goes on to
    // friends::request().
    const auto hasPendingRequest = [this] { // a friend request has been sent, but not answered yet
        const Value known = friends::find(id());
        return known.isRecord() && !friends::isFriend(known) && !friends::hasSentRequest(known);
    };
    child(card, "b2").setDimmed(hasPendingRequest() || friends::isFriend(friends::find(id())));
    // The dimmed look is set only on opening and after a request. The handler therefore looks up
    // the friend list again at each tap, and explains why nothing is sent.
    onTapWithSound(card, "b2", [this, hasPendingRequest] {
        if (friends::isFriend(friends::find(id())))
            return sceneFun.toast("对方和你已是好友关系！");
        if (hasPendingRequest())
            return sceneFun.toast("好友申请已经发出，等对方回应");
        friends::request(*this, id(), [this] { child(getChildByName("bg"), "b2").setDimmed(true); },
            "申请加对方好友成功！");
    });
    // The handlers below run long after the constructor, when the reference `player` may no longer
    // be valid, so they capture a copy of the name.
    const std::string name = player["RoleName"].text();
    onTapWithSound(card, "b1", [this, name] {
        askToConfirm(*this, format("把会长之位让给%s？\n让出以后，只有新会长才能还给你。", name), "转让",
            [this] { sendChange(Value::record({{"cmd", CLI_GONGHUI_ZHUANRANG}, {"id", id()}}), "转让会长失败,请重试!"); });
    });
    onTapWithSound(card, "b3", [this, name] {
        askToConfirm(*this, format("真的要把%s开除出公会吗？", name), "开除",
            [this] { sendChange(Value::record({{"cmd", CLI_GONGHUI_KILL}, {"id", id()}}), "开除会员失败,请重试!"); });
    });
    // Both buttons send the same command; `type` 1 appoints a vice leader and 0 dismisses one.
    // allowed() never permits both for the same member, so at most one of the two buttons is
    // visible.
    for (const auto& [button, type] : {std::pair{"b4", 1}, {"b5", 0}})
        onTapWithSound(card, button, [this, type] {
            sendChange(Value::record({{"cmd", CLI_UNION_APPOINT_VICE_CHAIRMAN}, {"type", type}, {"playerId", id()}}),
                "副会长数量已达上限！");
        });
    showScaleEffect(&card);
}

void memInfo::showLineUp(const Value& heroes)
{
    Node& places = child(getChildByName("bg"), "membg");
    // The places are named from "1" to "4", while the list of heroes starts at 0. A place without
    // a hero is hidden.
    for (int at = 1; at <= 4; ++at) {
        Node& place = child(places, std::to_string(at));
        const Value hero = heroes[at - 1];
        place.setVisible(hero.isRecord());
        if (hero.isRecord())
            binding<roleHeadIcon>(place).showHero(hero);
    }
}

void memInfo::sendChange(const Value& request, std::string_view errorText)
{
    // The text is copied into a string, because the view passed by the caller need not last until
    // the reply. After a failure the box stays open, so the player can try again.
    gNet.request(*this, request, [this, errorText = std::string(errorText)](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast(errorText);
        const auto command = reply["cmd"].integer();
        if (command == CLI_GONGHUI_ZHUANRANG)
            sceneFun.toast("转让会长成功！");
        // A caller that has passed `expelled` takes over the update after an expulsion. In all
        // other cases the scene loads the guild's data again, so that the new ranks or the shorter
        // list of members show up.
        if (command == CLI_GONGHUI_KILL && expelled_)
            expelled_();
        else
            guildScene_.loadGongHuiData();
        close();
    });
}

// --- applications ---

unionRequest::unionRequest(unionLobby& lobby) : baseUI("ui_union/unionRequest", lobby.owner()), lobby_(lobby)
{
    closedBy(*rootLayout(), {"mask"});
    Node& bg = getChildByName("bg");
    onTapWithSound(bg, "request", [this] { showTab(true); });
    onTapWithSound(bg, "setting", [this] { showTab(false); });
    showTab(true);

    // list_ has to be set before the call of refresh() at the end of the constructor, which uses
    // it.
    list_ = &binding<listViewEx>(child(page("base1"), "list"));
    for (Node* row : list_->list().items()) {
        binding<mainRoleHeadIcon>(child(*row, "head"));
        for (const auto& [button, accepts] : {std::pair{"yes", 1}, {"no", 0}})
            onTapWithSound(*row, button, [this, row, accepts] {
                // The rows are reused while the list scrolls, so the handler finds the applicant
                // through the row's tag at the time of the tap. The tag counts from 1: a row with
                // tag 3 answers for entry 2 of `RelayList`.
                sendDecisions(Value::record({{guild()["RelayList"][row->tag() - 1]["id"].toText(), accepts}}));
            });
    }
    list_->setDataChangeCallback([this](Node& row, int entry) {
        const Value applicant = guild()["RelayList"][entry - 1];
        row.setTag(entry);
        child<Label>(child(row, "vip_bg"), "vip_txt").setText(std::to_string(applicant["VipLev"].integer()));
        child<Label>(row, "name").setText(applicant["Name"].text());
        child<Label>(row, "name").setColour(qualityColour(applicant["QualityLv"].integer(1)));
        child<Label>(row, "score").setText(Value(applicant["ZhanDouLi"].number()).toText());
        mainRoleHeadIcon& head = *child(row, "head").findAttachment<mainRoleHeadIcon>();
        head.setRoleId(applicant["RoleType"]);
        head.setLevel(applicant["Lev"]);
        head.setQuality(applicant["QualityLv"].integer(1));
    });
    onTapWithSound(page("base1"), "refuse", [this] {
        // Refuses everybody with a single request. For applicants 17 and 42, the record is {"17":
        // 0, "42": 0}.
        const Value all = Value::record();
        for (const Value& applicant : guild()["RelayList"].items())
            all.set(applicant["id"].toText(), 0);
        sendDecisions(all);
    });

    Node& doors = child(page("base2"), "bg");
    onTapWithSound(doors, "open", [this] { setIsOpen(1); });
    onTapWithSound(doors, "open_0", [this] { setIsOpen(0); });
    onTapWithSound(doors, "savesetting", [this] { save(); });
    setIsOpen(static_cast<int>(guild()["ShenHe"].integer()));
    refresh();
    showScaleEffect(&bg);
}

void unionRequest::showTab(bool requests)
{
    // The chosen tab is disabled, so only the other one can be tapped.
    for (const auto& [tab, chosen] : {std::pair{"request", requests}, {"setting", !requests}}) {
        child<Widget>(getChildByName("bg"), tab).setBright(chosen);
        child<Widget>(getChildByName("bg"), tab).setEnabled(!chosen);
    }
    page("base1").setVisible(requests);
    page("base2").setVisible(!requests);
}

void unionRequest::refresh()
{
    child<Label>(page("base1"), "desc").setText("公会人数" + memberCountText(guild()));
    const bool nobody = guild()["RelayList"].empty();
    child(page("base1"), "nobody").setVisible(nobody);
    setButtonEnable(child<Widget>(page("base1"), "refuse"), !nobody);
    // The list needs the new length before it is redrawn, because an answer may have removed
    // entries.
    list_->setTotalNum(guild()["RelayList"].size());
    list_->refresh();
    if (std::exchange(hasAnswered_, false))
        tapGuard().ignoreQuickTaps(); // otherwise, a double tap would also answer the next player, who has moved up
}

// `decisions` maps the id of each applicant, as text, to 1 (accept) or 0 (refuse).
void unionRequest::sendDecisions(const Value& decisions)
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_RELAY}, {"RelayList", decisions}}),
        [this](const Value& reply) {
            enum { Elsewhere = 3 };
            // This is set before the result is checked, because the data is loaded again after a
            // failure too. If an applicant has joined another guild, for example, the rows may
            // move up just as they do after a success.
            hasAnswered_ = true;
            if (!isSuccess(reply))
                sceneFun.toast(resultOf(reply) == Elsewhere ? "玩家已加入其他公会。" : "同意加入公会失败。");
            lobby_.guildScene().loadGongHuiData();
        });
}

// Changes only the choice in this box. Nothing reaches the server until save() is called.
void unionRequest::setIsOpen(int value)
{
    needsApproval_ = value;
    for (const auto& [door, chosen] : {std::pair{"open", value == 1}, {"open_0", value == 0}}) {
        Node& option = child(child(page("base2"), "bg"), door);
        child(option, "light").setVisible(chosen);
        child(option, "gray").setVisible(!chosen);
    }
}

void unionRequest::save()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_CFG}, {"ShenHe", needsApproval_}}),
        [this](const Value& reply) {
            sceneFun.toast(isSuccess(reply) ? "保存设置成功!" : "保存设置失败,请重试。");
            if (!isSuccess(reply))
                return;
            // Save does not load the guild's data again, so the new value is entered here. The
            // constructor reads it when the box is next opened.
            guild().set("ShenHe", needsApproval_);
            close();
        });
}
