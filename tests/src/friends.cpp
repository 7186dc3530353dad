/*
 * Lets a second, simulated player act on the server and checks what the real client shows of it.
 * The commands of that player go straight to the realm, while the client learns of them over its
 * connection as the steps run. So a test acts, runs steps until the client's data or a visible
 * text has changed, and only then taps. Where a friendship is just a precondition, it is written
 * into the player's record on the server before the client loads its list of friends. The tests
 * cover requests, chats, parcels, shared items and notices, and a last one checks the comparison
 * of messages without any server.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "engine/rich_text.h"
#include "init.h"
#include "progress/friends.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "scene/chat/chat_data_process.h"
#include "scene/chat/chat_ui.h"
#include "scene/friends/friendslist.h"
#include "scene/getawardwithgoup/getawardsource.h"
#include "scene/message/messageui.h"
#include "server/features/friends.h"
#include "server/player.h"
#include "timeupdate/message_timer_module.h"

namespace {

Value item(int id, int count) { return Value::record({{"id", id}, {"count", count}}); }

// Tests of the client with another player on the same server.
struct Friends : GameTest {
    Friends()
    {
        setUpGame();
        signIn();
        chat_data_process.readNewMess();
        sceneFun.setJoinedMainScene();
        // The new account has no role yet. CLI_CREATE_USER creates it, so the experience can be
        // added only after that.
        other = std::make_unique<server::Player>(gameServer->realm, gameServer->accounts().create("other", "secret"));
        act(CLI_CREATE_USER, {{"RoleName", "老朋友"}, {"RoleType", 200}});
        for (server::Player* each : {&player(), other.get()})
            each->addExp(each->tables("roleLevel", 20)["exp"].number());
        gameServer->realm.saveChanges();
    }
    // This player was built on the server's realm, so it must be gone before the base class
    // destroys the server.
    ~Friends() override { other.reset(); }
    Value act(Command command, std::initializer_list<Value::Entry> fields = {}) { return actAs(*other, command, fields); }
    // Hands the request to the realm without a connection, so the reply is there at once and no
    // step is needed. The serial number rises across all simulated players: the first request gets
    // 1, and no number is used twice in a test.
    Value actAs(server::Player& sender, Command command, std::initializer_list<Value::Entry> fields)
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        return gameServer->realm.handleRequest(sender, request);
    }
    void enter()
    {
        director().replace(make<friendsScene>());
        // The friends are a list only after the client has loaded them. A failed assertion here
        // leaves only enter(), not the test that called it.
        ASSERT_TRUE(until([] { return friends::all().isList() && gNet.queuedRequests() == 0; }));
        steps(30);
    }
    // Taps the widget directly, without a pointer and without running steps, so callers must wait
    // for the effect themselves. Returns false if no visible widget has this name.
    static bool press(std::string_view name)
    {
        const auto widget = dynamic_cast<Widget*>(visibleNode(name));
        if (widget)
            widget->tap();
        return widget;
    }
    // Recognises a row by its attached `friendItem`, not by its name, and taps the first one that
    // is visible.
    static bool pressRow()
    {
        const engine::Node* const row = firstVisible(director().top(),
            [](const engine::Node& node) { return node.findAttachment<friendItem>() != nullptr; });
        if (row)
            child<Widget>(*row, "Image_bg").tap();
        return row;
    }
    // Opens the list of friend requests, waits until a request from this player is shown, and taps the first request.
    bool openFirstRequest(std::string_view sender)
    {
        // The chain stops at the first part that fails. Waiting for the sender's name matters,
        // because before that the rows may still belong to the list shown earlier.
        const bool opened = press("Image_Request_Unselect") && until([&] { return isTextShown(sender); }) && pressRow()
            && until([] { return visibleNode("ButtonAgree"); });
        steps(40); // waits until the panel has slid in
        return opened;
    }
    Value ownId() const { return gROLEDATA["UserID"]; }
    Value friendId() const { return other->record["UserID"]; }

    std::unique_ptr<server::Player> other;
    int serial = 0;
};

TEST_F(Friends, AFriendRequestIsShownAcceptedAndEnded)
{
    enter();
    // Without this check, a mark that was on from the start would pass as the effect of the
    // request.
    EXPECT_FALSE(gFun.refreshNodes->isOn(MOD_FRIENDS));
    act(CLI_REQUEST_FRIEND, {{"dstId", ownId()}});
    ASSERT_TRUE(until([&] { return friends::hasSentRequest(friends::find(friendId())); }));
    EXPECT_TRUE(gFun.refreshNodes->isOn(MOD_FRIENDS));
    ASSERT_TRUE(openFirstRequest("老朋友"));
    ASSERT_TRUE(press("ButtonAgree"));
    ASSERT_TRUE(until([&] { return friends::isFriend(friends::find(friendId())); }));
    // The server must agree with the client. State 1 is also what the other tests write to set up
    // a friendship.
    EXPECT_EQ(server::friendshipWith(*other, ownId())["State"].integer(), 1);
    steps(60);

    ASSERT_TRUE(press("Image_Friend_Unselect"));
    ASSERT_TRUE(pressRow());
    ASSERT_TRUE(until([] { return visibleNode("ButtonDelete"); }));
    steps(40);
    // The other player ends the friendship while this player has the panel of that friend open.
    act(CLI_REMOVE_FRIEND, {{"dstId", ownId()}});
    EXPECT_TRUE(until([] { return isTextShown("老朋友 解除了跟你的好友关系！！！"); }));
    EXPECT_TRUE(friends::find(friendId()).missing());
}

TEST_F(Friends, AnAnsweredRequestClosesItsPanelEvenIfOthersWait)
{
    // As a local variable, this player is destroyed at the end of the test, before the fixture
    // closes the server.
    server::Player third(gameServer->realm, gameServer->accounts().create("third", "secret"));
    actAs(third, CLI_CREATE_USER, {{"RoleName", "新朋友"}, {"RoleType", 200}});
    third.addExp(third.tables("roleLevel", 20)["exp"].number());
    enter();
    for (server::Player* sender : {other.get(), &third})
        actAs(*sender, CLI_REQUEST_FRIEND, {{"dstId", ownId()}});
    ASSERT_TRUE(until([&] { return friends::hasSentRequest(friends::find(third.record["UserID"])); }));
    ASSERT_TRUE(openFirstRequest("新朋友"));
    ASSERT_TRUE(press("ButtonAgree"));
    EXPECT_TRUE(until([] { return !visibleNode("ButtonAgree"); }));
    steps(60);
    // The second look, 60 steps later, notices a panel that closes and then opens again for the
    // request that still waits.
    EXPECT_FALSE(visibleNode("ButtonAgree"));
    // Proves that a request was really left. Otherwise, the panel might have closed only because
    // the list was empty.
    EXPECT_TRUE(anyOf(friends::all(), friends::hasSentRequest));
}

TEST_F(Friends, MessagesAppearInTheOpenChatAndAreSaved)
{
    // Must come before enter(), which loads the friends from the server. The key is the id as
    // text.
    player().buff().ensureRecord("Friends").set(friendId().toText(),
        Value::record({{"UserID", friendId()}, {"State", 1}}));
    enter();
    ASSERT_TRUE(press("ButtonChat"));
    steps(30);
    act(CLI_CHAT_PRIVATE, {{"playerId", ownId()}, {"mess", "6/在吗/"}});
    ASSERT_TRUE(until([] { return isTextShown("在吗"); }));
    // A message that appears in the open chat must not also be kept as a new one.
    EXPECT_TRUE(chat_data_process.getNewMessDataById(friendId()).missing());
    // Slashes enclose the text of a message, as in the one above, so a slash typed by the player
    // is replaced: 在/不在 is shown as 在*不在.
    dynamic_cast<TextField&>(*visibleNode("TextField")).setText("在/不在");
    ASSERT_TRUE(press("Button_send"));
    ASSERT_TRUE(until([] { return isTextShown("在*不在"); }));
    // Leaves the chat first, so the messages below are read back from what was saved and not from
    // the open window.
    director().replace(make<baseScene>());
    steps(3);
    const Value saved = chat_data_process.readMessById(friendId());
    ASSERT_EQ(saved.size(), 2u);
    // One message was received and one sent. The player's own answer came last but stands first,
    // so the saved messages run from the newest to the oldest.
    EXPECT_EQ(saved[0]["isMe"].integer(), 1);
}

TEST_F(Friends, WhatOthersSendWhileTheConnectionIsLostAppearsInTheOpenScreen)
{
    player().buff().ensureRecord("Friends").set(friendId().toText(),
        Value::record({{"UserID", friendId()}, {"State", 1}}));
    enter();
    ASSERT_TRUE(press("ButtonChat"));
    steps(30);
    server::Player third(gameServer->realm, gameServer->accounts().create("third", "secret"));
    actAs(third, CLI_CREATE_USER, {{"RoleName", "新朋友"}, {"RoleType", 200}});
    third.addExp(third.tables("roleLevel", 20)["exp"].number());
    // No step runs between this line and the two commands below, so the client cannot reconnect
    // before they are handled. It must get both after the new connection, without the screen being
    // opened again.
    gNet.Disconnect();
    act(CLI_CHAT_PRIVATE, {{"playerId", ownId()}, {"mess", "6/在吗/"}});
    actAs(third, CLI_REQUEST_FRIEND, {{"dstId", ownId()}});
    EXPECT_TRUE(until([] { return isTextShown("在吗"); }));
    EXPECT_TRUE(until([&] { return friends::hasSentRequest(friends::find(third.record["UserID"])); }));
}

TEST_F(Friends, AStrangerWithAnOpenRequestCannotBeAddedAgain)
{
    enter();
    act(CLI_CHAT_PRIVATE, {{"playerId", ownId()}, {"mess", "6/你好/"}});
    ASSERT_TRUE(until([] { return visibleNode("Image_Stranger_Unselect"); }));
    ASSERT_TRUE(press("Image_Stranger_Unselect"));
    ASSERT_TRUE(press("ButtonAdd"));
    ASSERT_TRUE(until([&] { return friends::find(friendId()).isRecord(); }));
    // The data changes first, and the screen needs a moment to replace the button with the text.
    steps(2);
    EXPECT_TRUE(isTextShown("等回音"));
    EXPECT_FALSE(visibleNode("ButtonAdd"));
}

TEST_F(Friends, QuickTapsThatTakeParcelsDoNotOpenTheGiftBox)
{
    player().buff().ensureRecord("Friends").set(friendId().toText(),
        Value::record({{"UserID", friendId()}, {"State", 1}}));
    changeRole([&](server::Player& role) {
        server::leaveParcel(role, server::Parcel::Help, friendId(), Value::list({item(48, 5)}));
    });
    enter();
    ASSERT_TRUE(visibleNode("ButtonTake"));
    // Kept from the start, because the taps must go on at this place after the button has changed
    // or gone.
    const Vec2 place = visibleNode("ButtonTake")->centreInScreenSpace();
    for (int taps = 0; taps < 4; ++taps) {
        // One tap and then 4 steps, so the next tap comes 5 steps later, as quickly as in a double
        // tap.
        tapRepeatedly(place, 1, 4);
        EXPECT_FALSE(visibleNode("Button_give")); // checked after each tap, because the next one would close the box
    }
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_TRUE(friends::parcels(friends::Parcel::Help).empty());
    // After a short rest, a tap on the button for gifts must work again. The protection against
    // quick taps may not last.
    steps(15);
    ASSERT_TRUE(press("ButtonGive"));
    EXPECT_TRUE(visibleNode("Button_give"));
}

TEST_F(Friends, ADoubleTapSharesAnItemOnce)
{
    changeRole([](server::Player& role) {
        role.give(11, 5);
        role.give(server::Currency::Gold, 100000);
    });
    // A pause left over from an earlier message would prevent the sharing.
    gMessageTimer.setCoolTime(0);
    director().replace(screens::scene("bagScene"));
    steps(30);
    ASSERT_TRUE(tapOn("prop1"));
    steps(30);
    ASSERT_TRUE(tapOn("share_btn"));
    steps(30);
    ASSERT_TRUE(visibleNode("prompt_img"));
    tap(child(*visibleNode("prompt_img"), "Panel_1"));
    EXPECT_EQ(toastText(), "您还未加入公会哦！") << "this button must not share with the world, which costs gold";
    tapRepeatedly(child(*visibleNode("prompt_img"), "Panel_2").centreInScreenSpace(), 2, 7);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    EXPECT_EQ(toastText(), "分享成功") << "the server would refuse a second message";
    gMessageTimer.setCoolTime(0); // because the timer is shared by all tests
}

TEST_F(Friends, NoticesLeaveOutItemsWithACountOfZeroOnlyInLists)
{
    getAwardUI& panel = director().top()->add(make<getAwardUI>(director().top()));
    panel.pushElementDataList(Value::list({item(48, 0), item(49, 5)}));
    steps(2);
    EXPECT_TRUE(isTextShown("+5"));
    EXPECT_FALSE(isTextShown("+0"));
    // The same item with a count of 0 that the list left out above must be shown when it is added
    // alone.
    getAwardSource::flash(*panel.pushElementData(item(48, 0)));
    EXPECT_TRUE(until([] { return isTextShown("+0"); }));
}

TEST_F(Friends, BlockedPlayersAreHiddenInTheWorldChat)
{
    messageUI& window = director().top()->add(make<messageUI>(director().top()));
    const auto write = [&](const char* text) {
        other->record.ensureRecord("Said").set("world", 0); // removes the pause between two messages
        // Pays for the message, because writing to the world costs gold.
        other->give(server::Gold, 10);
        ASSERT_EQ(act(CLI_CHAT_PUBLIC, {{"type", 1}, {"mess", text}})["result"].integer(), 0);
        changeRole([](server::Player&) {}); // changes nothing, but waits until the client has received the message
        steps(20);
    };
    const auto lines = [&] { // counts only the other player's lines, because simulated players write, too
        int count = 0;
        for (const Node* line : window.getChildByName<ListView>("list_view_5").items()) {
            const auto& text = dynamic_cast<const RichText&>(*line->children().front());
            count += text.plainText().find("老朋友") != std::string::npos;
        }
        return count;
    };
    write("6/一/");
    EXPECT_EQ(lines(), 1);
    blockPlayer(friendId(), "老朋友");
    write("6/二/");
    EXPECT_EQ(lines(), 1);
    unblockPlayer(friendId());
    write("6/三/");
    // The count goes 1, 1, 2 and not 3: the message written during the block stays hidden after
    // the block has ended.
    EXPECT_EQ(lines(), 2);
}

TEST_F(Friends, TheFieldKeepsWhatThePlayerTypesWhileAMessageIsSent)
{
    const auto typeWhileSending = [this](TextField& field, Widget& button) {
        field.setText("有人吗");
        button.tap();
        // No step has run since the tap, so the reply cannot have come yet. When it comes, only
        // the sent part may be removed: 有人吗一起打首领 becomes 一起打首领.
        field.setText("有人吗一起打首领");
        until([] { return gNet.queuedRequests() == 0; });
        return field.text();
    };
    const messageUI& window = director().top()->add(make<messageUI>(director().top()));
    Widget& sendButton = window.getChildByName<Widget>("send_btn");
    EXPECT_EQ(typeWhileSending(window.getChildByName<TextField>("input_txt"), sendButton), "一起打首领");
    chatUI& chat = createWidget<chatUI>(*director().top());
    chat.setPlayerId(friendId());
    const Node& panel = chat.getChildByName("Panel_main");
    TextField& field = child<TextField>(panel, "TextField");
    EXPECT_EQ(typeWhileSending(field, child<Widget>(panel, "Button_send")), "一起打首领");
    chat.setPlayerId(7);
    EXPECT_EQ(field.text(), "") << "this text was meant for another player";
}

struct FriendsMessages : Friends {
    // Opens the window for messages and chooses the other player as the recipient.
    FriendsMessages()
    {
        director().replace(make<baseScene>());
        steps(3);
        window = &director().top()->add(make<messageUI>(director().top()));
        player().buff().ensureRecord("Friends").set(friendId().toText(),
            Value::record({{"UserID", friendId()}, {"State", 1}}));
        // The friendship was written only on the server. The client must load the list again
        // before the contacts are opened, or the other player would not be among them.
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_FRIEND_LIST}}));
        until([&] { return friends::isFriend(friends::find(friendId())); });
        press("at_btn");
        ListView& contacts = window->getChildByName<ListView>("list_view", &window->getChildByName("contact_info"));
        EXPECT_EQ(child<Label>(*contacts.item(0), "name_txt").text(), "老朋友");
        dynamic_cast<Widget&>(*contacts.item(0)).tap();
    }
    ~FriendsMessages() override { gMessageTimer.setCoolTime(0); } // because the timer is shared by all tests
    TextField& field() const { return window->getChildByName<TextField>("input_txt"); }
    // Belongs to the scene that the constructor has shown, so it can be used only while that scene
    // exists.
    messageUI* window = nullptr;
};

TEST_F(FriendsMessages, ToChosenPlayersStayInTheFieldAndBlockTheWorldChatForAWhile)
{
    field().setText("集合");
    ASSERT_TRUE(press("send_btn"));
    // The other player has no connection, so the server keeps the message in this list until it
    // can be delivered.
    ASSERT_TRUE(until([&] { return other->record["Missed"].size() == 1; }));
    EXPECT_EQ(other->record["Missed"][0]["content"].text(), "6/集合/");
    EXPECT_EQ(field().text(), "集合");
    EXPECT_TRUE(window->getChildByName("Panel_time").visible());

    // Without any friends in the client's data, the name can come only from the earlier message.
    // The two presses close and reopen the contacts, so that they are filled again.
    gLogicData.set("FriendListData", Value::list());
    press("at_btn");
    press("at_btn");
    EXPECT_TRUE(firstVisible(&window->getChildByName("contact_info"),
        [](const Node& node) { return labelText(node) == "老朋友"; }))
        << "the list must also offer players to whom the player has written before";
}

TEST_F(FriendsMessages, ToChosenPlayersAreNotSentToTheGuildByADoubleTap)
{
    gROLEDATA["DataBuff"].ensureRecord("GongHui").set("id", 1); // only members can choose the guild's channel
    child<Widget>(window->getChildByName("channel_list"), "btn").tap();
    steps(20);
    field().setText("好");
    tapRepeatedly(visibleNode("send_btn")->centreInScreenSpace());
    until([] { return gNet.queuedRequests() == 0; });
    // Counts what the server has received, so a second message is noticed even if the server
    // refused it.
    EXPECT_EQ(requestCount(CLI_CHAT_PRIVATE), 1);
    EXPECT_EQ(requestCount(CLI_CHAT_PUBLIC), 0);
}

TEST(SimilarMessages, RejectsMessagesThatAreRepeatedOrNearlyRepeated)
{
    // The order of the two texts matters. A repetition with one more character, 6 instead of 5, is
    // still too similar, and so is a text that only repeats the beginning of a longer one. The
    // reverse, growing from 5 to 15 characters, is allowed.
    const struct {
        const char *text, *earlierText;
        bool isTooSimilar;
    } cases[] = {
        {"有人一起吗", "有人一起吗", true},
        {"有人一起吗！", "有人一起吗", true},
        {"有人一起吗", "有人一起吗？我在打第三关的首领", true},
        {"有人一起吗？我在打第三关的首领", "有人一起吗", false}, // begins like an earlier message, but says more
        {"今天打首领", "有人一起吗", false},
        {"好", "好", false}, // a single character is no repetition
    };
    for (const auto& [text, earlierText, expected] : cases)
        EXPECT_EQ(isTooSimilar(text, earlierText), expected) << text << " after " << earlierText;
}

} // namespace
