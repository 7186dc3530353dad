/*
 * Runs the friends screen: a list of players and at most one panel beside it, for details, for
 * finding friends or for a chat. The list and the panels call the actions here, which send
 * requests; replies and packets from other players mostly end in refresh(), which updates the list
 * and the open panel. sidePanel_ tells which panel is open, and callbacks check it because the
 * user may have moved on before a reply arrives. While sliding_ is set, talk(), showInfo() and
 * toggleAdd() ignore taps. load() fetches the friends, and update() then polls every ten seconds
 * and handles packets.
 */
#include "scene/friends/friendsscene.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/friendship.h"
#include "scene/base/promptbox.h"
#include "scene/chat/chat_data_process.h"
#include "scene/chat/chat_ui.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/otherplayinfo.h"
#include "scene/friends/friendpanels.h"
#include "scene/friends/friendsgiftgivingui.h"
#include "scene/friends/friendslist.h"
#include "scene/getawardwithgoup/getawardsource.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

using friends::Parcel;

namespace {

// Seconds in which a panel slides, and seconds between two panels.
constexpr double slideSeconds = 0.3, pauseSeconds = 0.1;

const screens::Registered<friendsScene> registered("friendsScene");

// Records of players who have sent messages to the player, but are not the player's friends. The keys are their ids.
Value& strangerRecords()
{
    // Lives outside the scene, so the records survive when the screen is closed and need not be
    // requested anew at the next visit.
    static Value all = Value::record();
    return all;
}
// Without this, the next account to sign in would still have the strangers of the previous one.
const ClearedAtSignOut clearedAtSignOut([] { strangerRecords() = Value::record(); });

Value requestWith(Command command, const Value& playerId = {})
{
    return Value::record({{"cmd", command}, {"dstId", playerId}});
}

Node& findIn(const Node& scene, std::string_view path)
{
    Node* const found = scene.findPath(path);
    return found ? *found : childNode(scene, path);
}

} // namespace

friendsScene::friendsScene()
    : baseScene("ui_friends/l_friendsmainui"), list_(binding<friendList>(content("FriendsList"), *this)),
      info_(binding<friendInfoInfo>(findIn(content("PanelClip"), "info"), *this)),
      add_(binding<friendsAdd>(findIn(content("PanelClip"), "add"), *this)),
      chat_(binding<chatUI>(findIn(content("PanelClip"), "chat"))), card_(binding<otherPlayInfo>(content("card"))),
      receivedItems_(create<getAwardSource>())
{
    setName("friendsScene");
    receivedItems_.setPosition(canvasSize.width / 2, canvasSize.height / 2);
    receivedItems_.setZ(LOCAL_ZORDER_SCENE_UI_TOP);
    getChildByName<Widget>("ButtonClose").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popToTheSceneByName("mainScene");
    });
    keepUpToDate(*this, [this] { load(); }); // requests and gifts may have been missed while the connection was lost
}

void friendsScene::onEnter()
{
    baseScene::onEnter();
    list_.choose("Friend");
    hasJustEntered_ = true;
}

void friendsScene::load()
{
    constexpr int fewFriends = 3;
    gNet.request(*this, requestWith(CLI_LOAD_FRIEND_LIST), [this](const Value&) {
        refresh();
        // The exchange comes first, so the first answer after entering clears the flag whatever
        // the other tests say, and later reloads do not open the panel. With 2 friends and no open
        // panel it opens; with 3 it stays closed.
        if (std::exchange(hasJustEntered_, false) && friends::count() < fewFriends && !sidePanel_)
            toggleAdd();
        // Must wait for this answer, because poll() takes the ids to check from the loaded
        // friends.
        poll();
    });
    // These are sent without a callback; receive() refreshes the screen when their packets arrive.
    for (const Command parcels : {CLI_LOAD_LIWU_LIST, CLI_LOAD_RICHANG_JL_LIST})
        gNet.SendPack(requestWith(parcels), GameConnection::withoutLock);
}

const Value& friendsScene::strangers() const { return strangerRecords(); }

void friendsScene::refresh()
{
    for (const Value& id : strangerRecords().keysById())
        if (!friends::isStranger(friends::find(id.id())))
            strangerRecords().remove(id.view());
    list_.refresh();
    add_.refresh();
    if (isShown(info_.node()))
        info_.refresh();
    if (isShown(chat_.node()))
        card_.setHaoGaoDu(friends::find(chat_.palayerid())["HaoGanDu"].number());
}

// --- changes while the screen is open ---

void friendsScene::update(double dt)
{
    constexpr double pollSeconds = 10;
    baseScene::update(dt);
    // poll() sets the counter back to zero, so the poll at the end of load() also postpones the
    // next one by ten seconds.
    if ((secondsSincePoll_ += dt) >= pollSeconds)
        poll();
    if (gNet.pdata.isRecord())
        receive(gNet.pdata);
}

void friendsScene::poll()
{
    secondsSincePoll_ = 0;
    const Value players = Value::record();
    for (const Value& player : friends::all().items())
        if (friends::isFriend(player))
            players.set(player["UserID"].toText(), 0);
    if (!players.empty())
        gNet.request(*this, Value::record({{"cmd", CLI_CHECK_ONLINE}, {"players", players}}), [this](const Value& reply) {
            // An unchanged answer ends here, so the list is not rebuilt every ten seconds for
            // nothing.
            if (!isSuccess(reply) || reply["players"] == online_)
                return;
            online_ = reply["players"];
            refresh();
        }, GameConnection::withoutLock);
    loadStrangers();
}

void friendsScene::loadStrangers()
{
    for (const std::int64_t id : chat_data_process.getStrangerIdFromeNewMess())
        if (!strangerRecords().has(std::to_string(id)))
            gNet.request(*this, requestWith(CLI_GET_PLAYER_INFO, id), [this, id](const Value& reply) {
                if (!isSuccess(reply))
                    return;
                // State and HaoGanDu are not taken from the answer but fixed at 0, so that the
                // record of a stranger has these fields of a friend's record too.
                const Value record = Value::record({{"UserID", id}, {"State", 0}, {"HaoGanDu", 0}});
                for (const char* field :
                    {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "VipLev", "HuanHua", "LastTime"})
                    record.set(field, reply[field]);
                strangerRecords().set(std::to_string(id), record);
                refresh();
            }, GameConnection::withoutLock);
}

// Updates the screen after a packet from the server. The role's record has already been updated by the packet's
// handler.
void friendsScene::receive(const Value& packet)
{
    // The player's own actions need only a refresh here, since the callbacks in answerRequest()
    // and endFriendship() close the panel. An action by another player may also need a message.
    const bool byOther = !(packet["srcPlayerId"] == gROLEDATA["UserID"]);
    switch (packet["cmd"].integer()) {
    case CLI_LOAD_FRIEND_LIST:
    case CLI_LOAD_LIWU_LIST:
    case CLI_LOAD_RICHANG_JL_LIST:
    case CLI_SEND_FRIEND_LIWU:
    case CLI_REQUEST_FRIEND: return refresh();
    case CLI_REPLY_FRIEND: return isSuccess(packet) && byOther ? handleRequestAnswer(packet) : refresh();
    case CLI_REMOVE_FRIEND: return isSuccess(packet) && byOther ? handleFriendshipEnd(packet) : refresh();
    case CLI_CHAT_PRIVATE:
    case CLI_CHAT_PRIVATE_LIST:
        loadStrangers();
        // Waits a moment, so that an open chat can mark the message as read. Otherwise, the list would show it as
        // unread.
        return void(after(0.15, [this] { refresh(); }));
    case CLI_BUY_SPECIAL_GOODS: return gift_ ? gift_->updateUI() : void();
    default: return;
    }
}

// After an acceptance the information panel stays open and refresh() brings it up to date; after a
// refusal it closes. If the panel does not show that player, there is no message.
void friendsScene::handleRequestAnswer(const Value& packet)
{
    const bool accepts = packet["allow"].integer() == 1;
    if (isShown(info_.node()) && info_.record()["UserID"] == packet["srcPlayerId"]) {
        showMessage(format(accepts ? "%s 已经成为了你的好友" : "%s 拒绝了你的好友申请", info_.record()["RoleName"].toText()));
        if (!accepts)
            hideSide();
    }
    refresh();
}

void friendsScene::handleFriendshipEnd(const Value& packet)
{
    const Value playerId = packet["srcPlayerId"];
    // Stays empty unless a panel or the gift box shows this player, and so also decides whether a
    // message appears.
    std::string name;
    if (isShown(info_.node()) && info_.record()["UserID"] == playerId)
        name = info_.record()["RoleName"].text();
    if (isShown(chat_.node()) && chat_.palayerid() == playerId)
        name = card_.PlayInfo()["RoleName"].text();
    // Tested before the gift box sets `name`: if only the gift box shows this player, a side panel
    // about someone else must stay open.
    if (!name.empty())
        hideSide();
    if (gift_ && gift_->record()["UserID"] == playerId) {
        name = gift_->record()["RoleName"].text();
        gift_->close();
    }
    if (!name.empty())
        showMessage(format("%s 解除了跟你的好友关系！！！", name));
    refresh();
}

void friendsScene::showMessage(const std::string& text)
{
    add(promptBoxS1(text), LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

// --- panels that slide out ---

void friendsScene::showSide(Node& side)
{
    const Vec2 left = content("NodeLeftPos").position(), right = content("NodeRightPos").position();
    const Vec2 middle = content("NodeMidPos").position();
    Node *const before = sidePanel_.get(), &list = list_.node();
    // If the panel is already open, nothing moves. talk() relies on this when an open chat changes
    // to another player.
    if (before == &side)
        return;
    if (before == &chat_.node())
        chat_data_process.saveMess();
    sidePanel_ = &side;
    list_.nameAddButtons(isShown(add_.node()));
    sliding_ = true;
    // Covers the whole movement: 0.3 s for a first panel, or 2 * 0.3 + 0.1 = 0.7 s when one panel
    // replaces another.
    after(before ? 2 * slideSeconds + pauseSeconds : slideSeconds, [this] { sliding_ = false; });
    const bool isChat = &side == &chat_.node();
    content("card").setVisible(false); // until the information about the player has arrived
    content("guest").setVisible(!isChat);
    // An unfinished slide from hideSide() would otherwise go on and hide the panel at its end.
    side.stopActions();
    side.setVisible(true);
    // The first panel starts in the middle, where the list stands, and the two move apart: the
    // panel to the left, the list to the right.
    if (!before) {
        side.setPosition(middle);
        side.setOpacity(0);
        side.run(together({moveTo(slideSeconds, left).ease(sineOut), fadeIn(pauseSeconds)}));
        list.run(moveTo(slideSeconds, right).ease(sineOut));
        return;
    }
    // The list already stands on the right, so only the panels move. The old one slides behind it,
    // and the new one waits 0.3 + 0.1 = 0.4 s before it appears and slides out.
    before->run(sequence({moveTo(slideSeconds, right).ease(sineIn), hide()}));
    side.setPosition(right);
    side.setVisible(false);
    side.run(sequence({delay(slideSeconds + pauseSeconds), engine::show(), moveTo(slideSeconds, left).ease(sineOut)}));
}

void friendsScene::hideSide()
{
    Node* const side = sidePanel_.get();
    if (!side)
        return;
    if (side == &chat_.node())
        chat_data_process.saveMess();
    // Cleared before the slide starts, so that isShown() treats the panel as closed and late
    // replies leave it alone.
    sidePanel_ = nullptr;
    list_.nameAddButtons(false);
    content("card").setVisible(false);
    content("guest").setVisible(true);
    side->stopActions();
    side->run(sequence({moveTo(slideSeconds, content("NodeRightPos").position()).ease(sineIn), hide()}));
    // The list waits until the panel has gone and then returns to the middle. Together this takes
    // 0.6 s, the time for which sliding_ is set below.
    list_.node().run(sequence({delay(slideSeconds), moveTo(slideSeconds, content("NodeMidPos").position()).ease(sineOut)}));
    sliding_ = true;
    after(2 * slideSeconds, [this] { sliding_ = false; });
    list_.select({});
}

void friendsScene::talk(const Value& userId)
{
    if (sliding_)
        return;
    chat_.setPlayerId(userId);
    showSide(chat_.node());
    list_.select(userId);
    gNet.request(*this, requestWith(CLI_GET_PLAYER_INFO, userId), [this, userId](const Value& reply) {
        // The answer may arrive after the chat has closed or changed to another player, and the
        // card would then show the wrong one.
        if (!isSuccess(reply) || !isShown(chat_.node()) || !(chat_.palayerid() == userId))
            return;
        card_.setPlayInfo(reply);
        card_.setHaoGaoDu(friends::find(userId)["HaoGanDu"].number());
        content("card").setVisible(true);
        content("card").setOpacity(0);
        content("card").run(fadeIn(slideSeconds));
        content("guest").setVisible(false);
    }, GameConnection::withoutLock);
}

void friendsScene::showInfo(const Value& record, FriendRow kind)
{
    if (sliding_)
        return;
    gNet.request(*this, requestWith(CLI_GET_PLAYER_INFO, record["UserID"]), [this, record, kind](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("该玩家不存在");
        if (kind == FriendRow::Received && !friends::hasSentRequest(friends::find(record["UserID"])))
            // The player has declined all friend requests in the meantime, so there is nothing to answer.
            return hideSide();
        info_.setPlayInfo(reply, record, kind);
        showSide(info_.node());
    });
}

void friendsScene::toggleAdd()
{
    if (sliding_)
        return;
    if (isShown(add_.node()))
        return hideSide();
    requestSuggestions();
    showSide(add_.node());
}

void friendsScene::requestSuggestions()
{
    gNet.request(*this, requestWith(CLI_GET_TUIJIAN_FRIEND), [this](const Value& reply) {
        if (isSuccess(reply))
            add_.setFriendList(reply["data"]);
    }, GameConnection::withoutLock);
}

void friendsScene::showLimits() { add(make<friendsCountInfoUI>(this), LOCAL_ZORDER_SCENE_UI_TOP); }

// --- actions ---

void friendsScene::request(const Value& userId)
{
    friends::request(*this, userId, [this, userId] {
        if (isShown(info_.node()) && info_.record()["UserID"] == userId)
            hideSide();
        refresh();
    });
}

void friendsScene::confirmFriendRequest(const Value& userId, const Value& name)
{
    const Ref<PromptBox> box = promptBoxSC(format("是否确定申请加 [%s] 为好友？", name.toText()));
    // The callback holds a plain pointer, because a Ref to the box inside the box's own callback
    // would keep it alive for ever. The removal comes last, as it may destroy the callback too.
    box->setSureCallback([this, userId, box = box.get()] {
        request(userId);
        box->remove();
    });
    add(box, LOCAL_ZORDER_SCENE_UI_TOP).showScaleEffect();
}

void friendsScene::answerRequest(const Value& userId, bool allow)
{
    if (!friends::hasSentRequest(friends::find(userId)))
        return; // a double tap: the request has been answered
    // canAddFriend() matters only for accepting; a refusal is sent even if it returns false.
    if (allow && !friends::canAddFriend())
        return;
    gNet.request(*this, Value::record({{"cmd", CLI_REPLY_FRIEND}, {"dstId", userId}, {"allow", allow ? 1 : 0}}),
        [this, userId](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("对方的好友已经满了");
            if (isShown(info_.node()) && info_.record()["UserID"] == userId)
                hideSide();
            refresh();
        });
}

void friendsScene::openGiftBox(const Value& record)
{
    // gift_ is weak and becomes null once the box is gone. While a box is open, further calls add
    // no second one, even for another player.
    if (!gift_)
        gift_ = &add(make<friendsGiftGivePackUI>(*this, record), LOCAL_ZORDER_SCENE_UI_TOP);
}

void friendsScene::claimParcels(Parcel kind, const Value& entries)
{
    if (entries.empty())
        return;
    // The server gets only these three fields of a parcel. The items announced afterwards come
    // from the data in its answer, not from `entries`.
    const Value data = Value::list();
    for (const Value& parcel : entries.items())
        data.push(Value::record({{"id", parcel["id"]}, {"attach", parcel["attach"]}, {"hash", parcel["hash"]}}));
    gNet.request(*this,
        Value::record({{"cmd", kind == Parcel::Gift ? CLI_TQ_LIWU : CLI_TQ_RICHANG_JL}, {"data", data}}),
        [this, kind](const Value& reply) {
            if (!isSuccess(reply))
                return;
            receivedItems_.pushElementDataList(friends::contentsOf(kind, reply["data"]));
            refresh();
        });
}

void friendsScene::removeStranger(const Value& userId)
{
    // The messages must go along with the record. If the chat data still named this id,
    // loadStrangers() would request the player again and the row would return.
    chat_data_process.removeRecondById(userId);
    strangerRecords().remove(userId.toText());
    if ((isShown(info_.node()) && info_.record()["UserID"] == userId)
        || (isShown(chat_.node()) && chat_.palayerid() == userId))
        hideSide();
    refresh();
}

// --- ending a friendship ---

void friendsScene::confirmFriendshipEnd(const Value& record)
{
    askToConfirm(*this, "删除好友后好感度清空！确定删除吗？", "删除", [this, record] { endFriendship(record); });
}

void friendsScene::endFriendship(const Value& record)
{
    constexpr int deletionItem = 94;
    const double freeAffinity = cfg("commondata", "friendDeleteFreeHaoGanDu")["value"].number();
    // Uses the server's time, so a wrong clock on the device does not change the result.
    const bool isFree = friendship::canDeleteForFree(
        record, freeAffinity, cfg("friendFreeDelete"), gTime.getServerTime());
    // Checks only that the player has the item; nothing is subtracted here. If the deletion is
    // free, the item is not needed.
    if (!isFree && getHavePropNum(deletionItem) < 1) {
        const std::string item = cfg("object", deletionItem)["name"].toText();
        const std::string text = format("缺少删除好友道具  [%s],请前往商城购买。", item);
        add(promptBoxGoShop(text, MALL_PAGE_TYPE::REXIAO), LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
        return;
    }
    gNet.request(*this, requestWith(CLI_REMOVE_FRIEND, record["UserID"]), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("删除失败!");
        if (isShown(info_.node()))
            hideSide();
        refresh();
    });
}
