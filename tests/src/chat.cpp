/*
 * Feeds chat packets straight into the handlers behind gFun.chat and checks what becomes of them
 * as unread messages, saved conversations and public channels. A private message is first unread,
 * addMessToMessData then takes it into the conversation, and saveMess writes that to the file. The
 * unread messages live in the global gNewChatData, so the fixture signs in and loads them for this
 * role before a test receives anything. Private messages are kept with the newest first.
 */
#include "tests/src/gametest.h"

#include "init.h"
#include "progress/friends.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "scene/chat/chat_data_process.h"

namespace {

struct Chat : GameTest {
    Chat()
    {
        setUpGame();
        signIn();
        chat_data_process.readNewMess();
    }
    static void receiveMessage(int sender, const char* text, std::initializer_list<Value::Entry> more = {})
    {
        const Value packet = Value::record({{"playerId", sender}, {"mess", text}, {"name", "阿柴"}});
        for (const Value::Entry& field : more)
            packet.set(field.key, field.value);
        gFun.chat->processPrivateMess(packet);
    }
    static std::string texts(const Value& messages)
    {
        std::string all;
        for (const Value& message : messages.items())
            all += message["content"].text();
        return all;
    }
};

TEST_F(Chat, TextsArePairsOfKindAndValue)
{
    // A slash closes each field, so a slash inside the text becomes an asterisk. Otherwise the "b"
    // of "a/b" would be read back as a new kind.
    EXPECT_EQ(chatText(ChatPartKind::Words, "a/b"), "6/a*b/");
    const auto read = [](std::string_view text) {
        std::string all;
        for (const ChatPart& part : chatParts(text))
            all += std::to_string(part.kind) + "=" + std::string(part.value) + ";";
        return all;
    };
    // A part counts only when both fields are closed by a slash: "rest" is dropped, but "6//" is a
    // complete part with an empty value. A kind that is no number is read as 0.
    const std::pair<const char*, const char*> cases[] = {{"6/hi/5/48/", "6=hi;5=48;"}, {"6/hi/rest", "6=hi;"},
        {"6//", "6=;"}, {"6/hi/5/", "6=hi;"}, {"x/1/", "0=1;"}, {"", ""}, {"/", ""}};
    for (const auto& [text, parts] : cases)
        EXPECT_EQ(read(text), parts) << text;
}

TEST_F(Chat, AConversationKeepsItsOrderWhenItIsSaved)
{
    receiveMessage(7, "a"), receiveMessage(7, "b");
    EXPECT_EQ(texts(chat_data_process.getNewMessDataById(7)), "ba");
    chat_data_process.addMessToMessData(7);
    EXPECT_TRUE(chat_data_process.getNewMessDataById(7).missing());
    chat_data_process.saveMess();
    receiveMessage(7, "c");
    // The conversation has not been opened since it was saved, so this must read its older messages from the file.
    chat_data_process.addMessToMessData(7);
    chat_data_process.saveMess();
    EXPECT_EQ(texts(chat_data_process.readMessById(7)), "cba");
    receiveMessage(7, "d");
    chat_data_process.addMessToMessData(7);
    EXPECT_EQ(texts(chat_data_process.readMessById(7)), "dcba")
        << "messages that are not saved yet are newer than those in the file";
    chat_data_process.removeRecondById(7);
    EXPECT_TRUE(chat_data_process.readMessById(7).empty());
}

TEST_F(Chat, KeepsEachMessageOnceIfTheGameEndsDuringAChat)
{
    receiveMessage(7, "a");
    chat_data_process.addMessToMessData(7);
    receiveMessage(7, "b");
    // Empties the memory and starts with a new ChatData, as a restart would. Both messages must
    // have been stored by now, although saveMess was never called.
    gNewChatData = gChatData = Value::record();
    ChatData restarted;
    restarted.readNewMess();
    EXPECT_EQ(texts(restarted.getNewMessDataById(7)), "b");
    EXPECT_EQ(texts(restarted.readMessById(7)), "a");
}

TEST_F(Chat, OnlyMessagesFromOthersAreSaved)
{
    receiveMessage(7, "kept", {{"result", 0}});
    receiveMessage(8, "refused", {{"result", 1}});
    receiveMessage(static_cast<int>(gROLEDATA["UserID"].id()), "own");
    // This is the server's reply to a message that the player has sent. It contains no new message.
    gFun.chat->processPrivateMess(Value::record({{"cmd", CLI_CHAT_PRIVATE}, {"result", 0}}));
    // There is one entry for each sender, so 1 means that only player 7 was accepted.
    EXPECT_EQ(gNewChatData.size(), 1u);
    EXPECT_TRUE(chat_data_process.getStrangerIdFromeNewMess().empty()) << "the list of friends is not loaded yet";
    friends::storeList(Value::list());
    EXPECT_EQ(chat_data_process.getStrangerIdFromeNewMess(), std::vector<std::int64_t>{7});
}

TEST_F(Chat, PublicMessagesKeepTheirOrderAfterAReconnect)
{
    for (const char* text : {"a", "b"})
        gFun.chat->processPublicMessage(Value::record({{"type", 1}, {"playerId", 7}, {"mess", text}}));
    EXPECT_FALSE(gFun.chat->processPublicMessage(Value::record({{"type", 9}, {"playerId", 7}, {"mess", "nowhere"}})));
    gPLAYER.setRoleData(player().record.clone());
    // Each call takes out the oldest message, so the third finds nothing.
    EXPECT_EQ(chat_data_process.getPublicMessByChannelId(1)["mess"].text(), "a");
    EXPECT_EQ(chat_data_process.getPublicMessByChannelId(1)["mess"].text(), "b");
    EXPECT_TRUE(chat_data_process.getPublicMessByChannelId(1).missing());
}

} // namespace
