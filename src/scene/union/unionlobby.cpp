/*
 * Binds the guild scene's lobby panel to the record in unionData, which it also changes when a
 * notice is saved or a member removed. The constructor connects the buttons and leaves the list
 * empty. updateRecord() then sorts the members, adapts the page to whether the player leads the
 * guild, and calls refresh(), after which the list has fill() write the rows. A tap finds its
 * member through the row's tag, the place in the sorted list counted from 1. The notice goes from
 * the record to the text field, and update() copies it from there to the paper.
 */
#include "scene/union/unionlobby.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/layout.h"
#include "native/forbiddenwords.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "scene/base/press.h"
#include "scene/base/promptbox.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/union/dice.h"
#include "scene/union/meminfo.h"
#include "tools/soundtools.h"

#include "base/utf8.h"
#include "rules/commands.h"

namespace {

const screens::Registered<unionLobby> registered("unionLobby");

constexpr std::size_t maxNoticeLength = 100;

bool isOwn(const Value& member) { return member["id"].id() == gROLEDATA["UserID"].id(-1); }

// The result stops at 0: with a daily limit of 5 and 7 counted throws it is 0, not -2.
double throwsLeft(const Value& me) { return std::max(0.0, guild::rule("daily_roll") - me["Roll"]["Count"].number()); }

// The page uses a panel that the scene's layout already contains instead of loading one. The cast
// throws std::bad_cast if the scene is not a unionScene.
Widget& lobbyPanel(Node& scene)
{
    return child<Widget>(dynamic_cast<unionScene&>(scene).getChildByName("scenebg"), "lobby");
}

} // namespace

unionLobby::unionLobby(Node* scene) : unionPage(Ref<Widget>(&lobbyPanel(*scene)), scene)
{
    rootLayout()->setVisible(true); // the lobby is a part of the scene's layout, which hides it until it is opened
    onTapWithSound(memberPanel(), "ask", [] { screens::show("unionDesc"); });
    onTapWithSound(getChildByName("memlist"), "bottom",
        [this] { owner()->add(make<diceReward>(*this), LOCAL_ZORDER_SCENE_UI_TOP); });
    onTapWithSound(board(), "manage", [this] {
        applicationsBox_ = Weak<unionRequest>(&owner()->add(make<unionRequest>(*this), LOCAL_ZORDER_SCENE_UI_TOP));
    });
    onTapWithSound(board(), "quit", [this] {
        const bool isLastMember = members().size() == 1; // a guild without members is dissolved
        askToConfirm(*this,
            isLastMember ? "公会只剩你一人，退出后就会解散，\n还要等24小时才能加入别的公会。\n真的要走吗？"
                         : "退出公会以后，DKP会清零，\n还要等24小时才能再加入。\n真的要走吗？",
            "退出", [this] { quit(); });
    });

    list_ = &binding<listViewEx>(child(memberPanel(), "list"));
    // These handlers are set once, while fill() may later put another member into the same row.
    // They therefore read the tag at the moment of the tap: tag 1 means members()[0].
    for (Node* row : list_->list().items()) {
        binding<diceResult>(child(*row, "dice"));
        binding<roleHeadIcon>(child(*row, "head"));
        onTapWithSound(*row, "diceButton", [this, row] { throwDice(members()[row->tag() - 1]); });
        onTapWithSound(*row, "headtouch", [this, row] { showMember(members()[row->tag() - 1]); });
        child<Widget>(*row, "headtouch").setSwallows(false);
    }
    list_->setMask(&child(memberPanel(), "up"), &child(memberPanel(), "down"));
    list_->setDataChangeCallback([this](Node& row, int entry) { fill(row, entry); });
    list_->setTotalNum(0);
    list_->refresh();

    input_ = &child<TextField>(board(), "input");
    input_->onEvent([this](TextField::Event event) {
        if (event == TextField::Event::Close)
            saveNotice();
    });
    onTapWithSound(board(), "change", [this] { input_->open(); });
    for (const char* part : {"change", "input", "manage"})
        child(board(), part).setVisible(false);
    // The layout contains example texts. They are cleared, so that players do not see them before the guild is loaded.
    for (Label* example : {&child<Label>(child(board(), "board"), "txt"), &child<Label>(memberPanel(), "num"),
             &child<Label>(memberPanel(), "count"), &child<Label>(child(getChildByName("memlist"), "bottom"), "num")})
        example->setText("");
}

void unionLobby::updateRecord()
{
    const Value record = guildScene().unionData, leader = record["HuiZhangId"];
    // The leader comes first, then the others by falling ZhanDouLi. If exactly one of the two is
    // the leader, that alone decides; members with equal values give false both ways, as a sort
    // needs.
    record["Members"].sort([&leader](const Value& a, const Value& b) {
        const bool first = a["id"].id() == leader.id();
        return first != (b["id"].id() == leader.id()) ? first : a["ZhanDouLi"].number() > b["ZhanDouLi"].number();
    });
    // A record can arrive while the leader is typing. Setting the text then would overwrite the
    // unsaved notice.
    if (!input_->isOpen())
        input_->setText(record["GongGao"].view());
    child<Label>(memberPanel(), "num").setText(memberCountText(record));
    const bool leads = leader.id() == gROLEDATA["UserID"].id(-1);
    for (const char* part : {"change", "input", "manage"})
        child(board(), part).setVisible(leads);
    child(child(board(), "manage"), "red").setVisible(!record["RelayList"].empty());
    Node& quit = child(board(), "quit");
    // The layout's position is stored before the button is first moved. While the player has led
    // from the start, nothing is stored and the button stays put. Otherwise it goes to the middle,
    // x = 200 on a board 400 wide, and returns if the player becomes leader.
    if (!leads && !quitPosition_)
        quitPosition_ = quit.position();
    if (quitPosition_)
        quit.setPosition(leads ? *quitPosition_ : Vec2{board().width() / 2, quitPosition_->y});
    // The new number must be set first, because refresh() redraws the list with it.
    list_->setTotalNum(members().size());
    refresh();
    if (applicationsBox_)
        applicationsBox_->refresh();
}

void unionLobby::refresh()
{
    const Value me = guildScene().unionData["myData"], dice = me["Roll"];
    child<Label>(memberPanel(), "count").setText("x" + Value(throwsLeft(me)).toText());
    const double gold = diceReward::goldOf(dice);
    Node& bottom = child(getChildByName("memlist"), "bottom");
    child<Label>(bottom, "num").setText(Value(gold).toText());
    child<Widget>(bottom, "take").setBright(gold > 0);
    list_->refresh();
}

void unionLobby::fill(Node& row, int entry)
{
    const Value member = members()[entry - 1];
    // The tag is set even if the entry has no member, so it does not keep the place of an earlier
    // one.
    row.setTag(entry);
    if (!member.isRecord())
        return;
    const bool own = isOwn(member), leads = member["id"].id() == guildScene().unionData["HuiZhangId"].id();
    const bool vice = guildScene().unionData["voiceChairman"].indexOf(member["id"].id()) >= 0;
    child(row, "diceButton").setVisible(!own);
    child(row, "own").setVisible(own);
    child(row, "ground").setVisible(!own);
    Label& name = child<Label>(row, "name");
    name.setText(member["Name"].text());
    name.setColour(qualityColour(member["QualityLv"].integer(1)));
    child<Label>(row, "num").setText(Value(member["ZhanDouLi"].number()).toText());
    child(row, "head")
        .findAttachment<roleHeadIcon>()
        ->setInfo(member["RoleType"], member["Lev"], member["QualityLv"].integer(1), 1, {},
            member["HuanHua"]["Select"]);
    child<Label>(child(row, "vip_bg"), "vip_txt").setText(std::to_string(member["VipLev"].integer()));
    // At most one of these three marks is visible: the leader's comes before the vice chairman's,
    // and that before the player's own.
    child(row, "img").setVisible(leads);
    child(row, "img_0_0").setVisible(!leads && vice);
    child(row, "img_0").setVisible(!leads && !vice && own);
    child(row, "dice").findAttachment<diceResult>()->setResult(member["RollResult"]);
}

// --- the notice, which the leader edits on the page itself ---

void unionLobby::update(double)
{
    Node& paper = child(board(), "board");
    Label& notice = child<Label>(paper, "txt");
    // Runs on every update, so the label is changed only when the text differs. A text of 75
    // characters keeps size 18; one of 76 gets size 16.
    if (const std::string text = input_->textWithComposition(input_->isOpen() ? "|" : ""); notice.text() != text) {
        constexpr std::size_t fiveLines = 75; // characters that fit on the paper at the normal size
        notice.setFontSize(utf8::length(text) > fiveLines ? 16 : 18);
        notice.setText(text);
    }
    child(paper, "selection").setVisible(input_->isSelected());
}

void unionLobby::saveNotice()
{
    const std::string text = input_->text();
    if (text == guildScene().unionData["GongGao"].view())
        return;
    // Counts characters, not bytes: 100 Chinese characters pass, although they usually take 300
    // bytes in UTF-8.
    if (utf8::length(text) > maxNoticeLength)
        return sceneFun.toast(format("公告字数不能超过%d!", maxNoticeLength));
    if (native::forbiddenWords(cfg("forbidden")).dict_isMatch(text))
        return sceneFun.toast("内容包含非法字符!");
    BUTTON_SOUND();
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_GONGGAO}, {"mess", text}}),
        [this, text](const Value& reply) {
            // Without this, the next updateRecord() would put the old notice back into the field,
            // and closing the field again would send the same text once more.
            if (isSuccess(reply))
                guildScene().unionData.set("GongGao", text);
            sceneFun.toast(isSuccess(reply) ? "公告修改成功!" : "公告修改失败了..");
        });
}

// --- members ---

void unionLobby::showMember(const Value& member)
{
    // The callback keeps only the id, because the list may have been sorted anew by the time the
    // member is removed.
    if (!isOwn(member))
        memInfo::open(*this, guildScene(), member, [this, id = member["id"]] { removeMember(id); });
}

void unionLobby::throwDice(const Value& member)
{
    if (throwsLeft(guildScene().unionData["myData"]) <= 0)
        return sceneFun.toast("今日次数已用完。");
    owner()->add(make<diceUI>(*this, member), LOCAL_ZORDER_SCENE_UI_TOP);
}

void unionLobby::removeMember(const Value& id)
{
    // Searches by id and does nothing if the member is already gone. The member leaves the record
    // before the count is written, so the count is right. List entries start at 1, hence the + 1.
    const Value all = members();
    for (std::size_t at = 0; at < all.size(); ++at)
        if (all[at]["id"].id() == id.id()) {
            all.removeAt(at);
            child<Label>(memberPanel(), "num").setText(memberCountText(guildScene().unionData));
            return list_->autoRemoveItem(static_cast<int>(at) + 1, "ui_0311", "1_1", 0.75);
        }
}

void unionLobby::quit()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_QUIT}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("退出公会失败!");
        guildScene().leaveGuildScene("退出公会成功!");
    });
}
