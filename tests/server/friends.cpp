/*
 * Tests friendships, gifts and chat between two players who are connected to the same server.
 * `act` sends a request as either of them; pushes to the second player are collected in
 * `pushesToOther`, where `lastPushToOther` finds them. Friendship is kept in the records of both
 * players, so many tests change one side and look at the other.
 */
#include "server/features/friends.h"
#include "tests/server/servertest.h"

#include "base/json.h"
#include "rules/commands.h"

namespace server {

// Fixture with a second player, `other`, who can also send requests.
struct Friends : ServerTest {
    // The second player needs a role of his own before he can act. Both then get the experience of
    // level 30.
    Friends()
    {
        // A push is copied when it arrives, so later changes to its data do not alter what the
        // tests find.
        other.send = [this](const Value& push) { pushesToOther.push(push.clone()); };
        act(other, CLI_CREATE_USER, {{"RoleName", "另一个"}, {"RoleType", 200}});
        for (Player* each : {&player, &other})
            each->addExp(player.tables("roleLevel", 30)["exp"].number());
        saveChanges();
    }
    // Both players draw from one serial number, which rises with each request, whoever sends it.
    Value act(Player& sender, Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        return realm.handleRequest(sender, request);
    }
    Value id(const Player& owner) const { return owner.record["UserID"]; }
    // Goes through the request and the answer of the other player. A failed ASSERT ends only this
    // function, and the calling test continues.
    void befriend()
    {
        act(player, CLI_REQUEST_FRIEND, {{"dstId", id(other)}});
        ASSERT_EQ(act(other, CLI_REPLY_FRIEND, {{"dstId", id(player)}, {"allow", 1}})["result"].integer(), DONE);
    }
    // Later matches replace earlier ones, so the newest push is returned, or an empty Value if
    // there is none. The list is never cleared here: a push from an earlier step is found too.
    Value lastPushToOther(Command command) const
    {
        Value last;
        for (const Value& push : pushesToOther.items())
            if (push["cmd"].integer() == command)
                last = push;
        return last;
    }

    Player other{realm, realm.accounts.create("other", "secret")};
    Value pushesToOther = Value::list();
};

TEST_F(Friends, PlayersBecomeFriendsWhenTheOtherAccepts)
{
    const Value reply = act(player, CLI_REQUEST_FRIEND, {{"dstId", id(other)}});
    EXPECT_EQ(reply["data"]["RoleName"].text(), "另一个");
    EXPECT_EQ(lastPushToOther(CLI_REQUEST_FRIEND)["data"]["Sponsor"], id(player));
    EXPECT_EQ(act(player, CLI_REQUEST_FRIEND, {{"dstId", id(other)}})["result"].integer(), 1)
        << "the request was already sent";
    EXPECT_NE(act(player, CLI_REPLY_FRIEND, {{"dstId", id(other)}, {"allow", 1}})["result"].integer(), DONE)
        << "players can't accept their own requests";
    EXPECT_EQ(act(other, CLI_REPLY_FRIEND, {{"dstId", id(player)}, {"allow", 1}})["result"].integer(), DONE);
    EXPECT_EQ(lastPush(CLI_REPLY_FRIEND)["srcPlayerId"], id(other));
    for (Player* each : {&player, &other})
        EXPECT_EQ(act(*each, CLI_LOAD_FRIEND_LIST)["data"][0]["State"].integer(), 1);
    // None of these can become a friend: an unknown id, the player himself, his id as text instead
    // of a number, and no id at all. They share the result 2, while a repeated request gives 1.
    for (const Value& nobody : {Value(999999), id(player), Value(id(player).toText()), Value()})
        EXPECT_EQ(act(player, CLI_REQUEST_FRIEND, {{"dstId", nobody}})["result"].integer(), 2) << nobody.toText();
}

// The second request serves as the acceptance of the first. State 1, which marks friends, appears
// both in its reply and in the push to the first player.
TEST_F(Friends, TwoRequestsToEachOtherMakeFriendsAtOnce)
{
    act(player, CLI_REQUEST_FRIEND, {{"dstId", id(other)}});
    EXPECT_EQ(act(other, CLI_REQUEST_FRIEND, {{"dstId", id(player)}})["data"]["State"].integer(), 1);
    EXPECT_EQ(lastPush(CLI_REQUEST_FRIEND)["data"]["State"].integer(), 1);
}

TEST_F(Friends, GiftsRaiseTheAffinityOfBothAndAreTakenOnce)
{
    constexpr int flowers = 1326001;
    befriend();
    give(flowers, 5);
    Value uid;
    // Gifts are named by the key of their entry in the bag and not by the item's id, so the key
    // has to be looked up.
    for (const auto& [key, entry] : player.role()["PropData"].fields())
        if (entry["id"].id() == flowers)
            uid = key;
    const auto sendFlowers = [&](int count) {
        return act(player, CLI_SEND_FRIEND_LIWU,
            {{"dstId", id(other)}, {"data", Value::list({Value::list({uid, count})})}});
    };
    // Six flowers are more than the five he has, so nothing is sent. Three are accepted afterwards
    // and leave two.
    EXPECT_NE(sendFlowers(6)["result"].integer(), DONE);
    const Value reply = sendFlowers(3);
    const double affinity = 3 * player.tables("object", flowers)["addAttri"].number();
    EXPECT_EQ(reply["addHaoGanDu"].number(), affinity);
    EXPECT_EQ(player.amountOf(flowers), 2);
    EXPECT_EQ(friendshipWith(other, id(player))["HaoGanDu"].number(), affinity);

    const Value gifts = act(other, CLI_LOAD_LIWU_LIST)["data"];
    ASSERT_EQ(gifts.size(), 1u);
    const double gold = other.amountOf(Gold);
    // The same gift is named twice in one request. It must be taken once, which brings 3 * 4000 =
    // 12000 gold and not 24000, and a further request gets nothing.
    const Value twice = Value::list({gifts[0], gifts[0]});
    EXPECT_EQ(act(other, CLI_TQ_LIWU, {{"data", twice}})["data"].size(), 1u);
    EXPECT_EQ(other.amountOf(Gold), gold + 3 * 4000);
    EXPECT_NE(act(other, CLI_TQ_LIWU, {{"data", twice}})["result"].integer(), DONE);
}

TEST_F(Friends, AFriendWhoWasLostFromADamagedRecordIsRestored)
{
    befriend();
    other.buff().remove("Friends");
    saveChanges();
    // The player's own list still has the friend, and loading it restores the missing entry on the
    // other side. It must therefore come before the other player's request.
    act(player, CLI_LOAD_FRIEND_LIST);
    EXPECT_EQ(act(other, CLI_LOAD_FRIEND_LIST)["data"][0]["UserID"], id(player));
}

TEST_F(Friends, AFriendWhoHasDeletedTheRoleTakesNoPlace)
{
    befriend();
    // Counting starts at 1 because the real friend already takes one place. With a limit of 20,
    // nineteen simulated players fill the list.
    for (std::size_t at = 1; at < static_cast<std::size_t>(player.vip("friendsNumMax")); ++at) {
        const Value simulated = realm.population.all()[at];
        player.buff()["Friends"].set(simulated.toText(), Value::record({{"UserID", simulated}, {"State", 1}}));
    }
    saveChanges();
    EXPECT_FALSE(hasRoomForFriends(player));
    other.role().set("Lev", 1); // roles of higher levels can't be deleted
    ASSERT_EQ(act(other, CLI_REMOVE_USER, {{"playerId", id(other)}})["result"].integer(), DONE);
    EXPECT_TRUE(hasRoomForFriends(player));
}

TEST_F(Friends, EndingACloseFriendshipCostsABook)
{
    constexpr int book = 94;
    befriend();
    // The affinity is set on both sides, since each player has his own entry for the friendship.
    for (Player* each : {&player, &other})
        friendshipWith(*each, id(each == &player ? other : player)).set("HaoGanDu", 500);
    saveChanges();
    const auto endFriendship = [&] { return act(player, CLI_REMOVE_FRIEND, {{"dstId", id(other)}})["result"].integer(); };
    EXPECT_NE(endFriendship(), DONE);
    give(book, 1);
    EXPECT_EQ(endFriendship(), DONE);
    EXPECT_EQ(player.amountOf(book), 0);
    EXPECT_TRUE(act(other, CLI_LOAD_FRIEND_LIST)["data"].empty());
    // A renewed friendship begins without the old affinity, so it can end although the only book
    // is used up.
    befriend();
    EXPECT_EQ(endFriendship(), DONE) << "without affinity, ending a friendship is free";
}

using Chat = Friends;

TEST_F(Chat, PrivateMessagesWaitForAbsentPlayers)
{
    const auto say = [&](const char* text) {
        return act(player, CLI_CHAT_PRIVATE, {{"playerId", id(other)}, {"mess", text}})["result"].integer();
    };
    EXPECT_EQ(say("6/在吗/"), DONE);
    EXPECT_EQ(lastPushToOther(CLI_CHAT_PRIVATE)["mess"].text(), "6/在吗/");
    EXPECT_EQ(lastPushToOther(CLI_CHAT_PUBLIC)["type"].integer(), 4);
    // Without a `send` function the player counts as absent, and the message waits until he asks
    // for his list.
    other.send = nullptr;
    EXPECT_EQ(say("6/明天见/"), DONE);
    EXPECT_EQ(act(other, CLI_CHAT_PRIVATE_LIST)["data"][0]["content"].text(), "6/明天见/");
    EXPECT_TRUE(act(other, CLI_CHAT_PRIVATE_LIST)["data"].empty()) << "the message is delivered only once";
    other.send = [](const Value&) {}; // the connection is broken, but the server has not noticed it yet
    // The message is sent into a connection that loses it, and the sender is still told DONE. It
    // must be kept, so that it can be delivered once the session is in doubt.
    EXPECT_EQ(say("6/还在吗/"), DONE);
    // Simulates that the server has noticed the broken connection.
    other.account.ensureRecord("session").set("doubts", true);
    EXPECT_EQ(act(other, CLI_CHAT_PRIVATE_LIST)["data"][0]["content"].text(), "6/还在吗/");
    for (const char* bad : {"", "在吗", "6//", "5/48/", "6/a/6/b/", "10/999/"})
        EXPECT_NE(say(bad), DONE) << bad;
    // Three messages were accepted above; the malformed ones do not count. The clock stands still
    // during the test, so the loop can send 17 more before the limit refuses the next.
    int sent = 3;
    while (say("10/4/") == DONE)
        ++sent;
    EXPECT_EQ(sent, 20) << "only twenty messages a minute are allowed";
}

TEST_F(Chat, MessagesToTheWorldCostGoldAndNeedAPause)
{
    give(Gold, 100);
    const auto say = [&](int channel) { return act(player, CLI_CHAT_PUBLIC, {{"type", channel}, {"mess", "6/有人吗/"}}); };
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(say(1)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold - 5);
    EXPECT_EQ(lastPushToOther(CLI_CHAT_PUBLIC)["RoleName"].text(), "测试勇者");
    time.advance(10);
    // The pause between two messages is 30 seconds: after 10 of them 20 remain, and the refused
    // message costs no gold. After 20 more the channel is open again.
    EXPECT_EQ(say(1)["rest"].integer(), 20);
    EXPECT_EQ(player.amountOf(Gold), gold - 5);
    time.advance(20);
    EXPECT_EQ(say(1)["result"].integer(), DONE);
    for (const int closed : {0, 2, 3, 4, 5})
        EXPECT_NE(say(closed)["result"].integer(), DONE)
            << closed << ": the player is in no guild, and only the server writes into the other channels";
}

} // namespace server
