/*
 * Checks the mailbox from letters on the test server to the rows and the reader that the player
 * sees. The tests post letters, open an emailUI over the top scene and drive it by calls, taps and
 * steps. Then they compare the titles in the list, gMailList on the client and the mail record on
 * the server. begin has to run before post, because it empties the server's list.
 */
#include "tests/src/gametest.h"

#include "common/savedmail.h"
#include "init.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/email/emailui.h"
#include "server/features/mail.h"

namespace {

// Tests name a letter by its place in the list, where the newest comes first. Letters whose order
// matters are therefore posted with clock.advance(60) between them.
struct Mailbox : GameTest {
    Mailbox() { setUpGame(); }
    // Each gift is a pair of item and amount: {48, 500} is 500 gold. A letter without gifts opens
    // in Panel_plain, one with gifts in Panel_attach.
    void post(const char* title, const Value& gifts = {})
    {
        changeRole([&](server::Player& player) { server::sendMail(player, title, "你好", gifts); });
    }
    void begin()
    {
        signIn();
        // Removes the letter that greets new players.
        changeRole([](server::Player& player) { player.record["Mails"]["list"].clear(); });
        savedMail::load();
        sceneFun.setJoinedMainScene();
    }
    emailUI& open() { return director().top()->add(make<emailUI>(director().top())); }
    // Puts a space after each title, so one comparison checks both the number and the order of the
    // rows. An empty list gives an empty string.
    static std::string titles(const emailUI& box)
    {
        std::string all;
        for (const Node* row : list(box).items())
            all += child<Label>(*row, "Text_title").text() + " ";
        return all;
    }
    static ListView& list(const emailUI& box)
    {
        return box.getChildByName<ListView>("ListView", &box.getChildByName("Panel_list"));
    }
    // Both panels of the reader have a Button_close, so the name of the button alone would not be
    // enough.
    static Widget& button(const emailUI& box, const char* panel, const char* name)
    {
        return child<Widget>(childNode(*box.findDeep("reader"), panel), name);
    }
    static NewGetPropsUI* rewardBox()
    {
        return dynamic_cast<NewGetPropsUI*>(director().top()->children().back().get());
    }
    // Opens the row by a direct call, not by a tap. The row must exist already, since its pointers
    // are used unchecked.
    void read(emailUI& box, std::size_t place)
    {
        box.open(*list(box).item(place)->findAttachment<emailItem>());
        steps(15);
    }
    emailUI& readLetterWithGold()
    {
        begin();
        post("gift", Value::list({Value::list({48, 500})}));
        emailUI& box = open();
        steps(2);
        read(box, 0);
        return box;
    }
};

TEST_F(Mailbox, AGiftIsTakenOnceAndWaitsUntilThen)
{
    begin();
    post("gift", Value::list({Value::list({48, 500})}));
    emailUI& box = open();
    // The later letter goes to the top of the list, which moves the gift from place 0 to place 1.
    clock.advance(60);
    post("greeting"); // comes while the mailbox is open
    steps(2);
    ASSERT_EQ(titles(box), "greeting gift ");
    read(box, 1);
    button(box, "Panel_attach", "Button_close").tap();
    steps(60);
    EXPECT_EQ(titles(box), "greeting gift ") << "the letter stays, because its gift was not taken";

    // Read before the two quick taps: together they must add 500, not 1000.
    const double gold = gPLAYER.getGold();
    read(box, 1);
    button(box, "Panel_attach", "Button_get").tap();
    button(box, "Panel_attach", "Button_get").tap();
    steps(60);
    EXPECT_EQ(gPLAYER.getGold(), gold + 500);
    EXPECT_EQ(gMailList.size(), 1u);
    dynamic_cast<NewGetPropsUI&>(*director().top()->children().back()).closeUI();
    EXPECT_TRUE(until([&] { return titles(box) == "greeting "; }));
}

TEST_F(Mailbox, ALetterDisappearsIfItsGiftWasAlreadyTaken)
{
    emailUI& box = readLetterWithGold();
    // The server has given the gift, but the device has not received the reply.
    changeRole([](server::Player& player) { player.record["Mails"]["list"].clear(); });
    button(box, "Panel_attach", "Button_get").tap();
    steps(60);
    EXPECT_EQ(titles(box), "");
    EXPECT_EQ(gMailList.size(), 0u);
}

TEST_F(Mailbox, ALetterStaysIfItsGiftCouldNotBeTaken)
{
    emailUI& box = readLetterWithGold();
    gameServer->simulatedFaults.changePacket = [](const Value& packet) {
        if (packet["cmd"].integer() == CLI_PICK_UP_FUJIAN)
            packet.set("result", notSaved);
        return true;
    };
    button(box, "Panel_attach", "Button_get").tap();
    steps(60);
    EXPECT_EQ(titles(box), "gift ");
    EXPECT_EQ(gMailList.size(), 1u);
}

TEST_F(Mailbox, GiftsThatTheBagAlreadyHasFitIntoAFullBag)
{
    constexpr int potion = 1311001, otherPotion = 1311002;
    begin();
    // Places in the list: 0 is "greeting" without a gift, 1 is "known" with one potion, 2 is "new"
    // with both potions.
    post("new", Value::list({Value::list({potion, 1}), Value::list({otherPotion, 1})}));
    clock.advance(60);
    post("known", Value::list({Value::list({potion, 1})}));
    clock.advance(60);
    post("greeting");
    emailUI& box = open();
    // Each potion gets a uid of its own and so takes another place, until the bag is full. The bag
    // then holds potion but not otherPotion, which is why only letter 2 does not fit.
    for (int entry = 1; static_cast<int>(sProps.getItemsNum()) < gCon.BagGridMax; ++entry)
        sProps.AddPropsByUid(format("test%d", entry), potion, 1);
    const auto fits = [&](std::size_t letter) {
        read(box, letter);
        return box.findDeep("reader")->findAttachment<emailInfoUI>()->testIsCanGetAttach();
    };
    EXPECT_TRUE(fits(0));
    EXPECT_TRUE(fits(1));
    EXPECT_FALSE(fits(2));
}

TEST_F(Mailbox, AfterAGiftWasTakenTheOtherLettersStayClosed)
{
    begin();
    for (const char* title : {"last", "greeting", "first"}) {
        post(title, std::string_view(title) == "greeting" ? Value() : Value::list({Value::list({48, 500})}));
        clock.advance(60);
    }
    emailUI& box = open();
    read(box, 0);
    button(box, "Panel_attach", "Button_get").tap();
    ASSERT_TRUE(until([&] { return rewardBox() != nullptr; }));
    steps(60);
    rewardBox()->getChildByName<Widget>("PanelMask").tap();
    steps(2);
    ASSERT_TRUE(rewardBox()) << "only the button closes the box, so that a tap beside it does not hide what came";
    rewardBox()->ButtonSure().tap();
    EXPECT_TRUE(until([&] { return titles(box) == "greeting last "; }));
    steps(60);
    EXPECT_FALSE(box.findDeep("reader")->visible());
}

TEST_F(Mailbox, TheNextLetterCanBeOpenedWhileTheLastOneCloses)
{
    begin();
    post("old");
    clock.advance(60);
    post("new");
    emailUI& box = open();
    read(box, 0);
    button(box, "Panel_plain", "Button_close").tap();
    steps(3);
    // After only three steps the row of the first letter is still there, so "old" is at place 1.
    // The end of the first closing must not hide the reader that opens now.
    read(box, 1);
    steps(30);
    EXPECT_TRUE(box.findDeep("reader")->visible());
}

TEST_F(Mailbox, ALetterThatWasReadCannotBeOpenedAgain)
{
    begin();
    post("greeting");
    emailUI& box = open();
    steps(2);
    read(box, 0);
    button(box, "Panel_plain", "Button_close").tap();
    steps(3);
    read(box, 0);
    steps(30);
    EXPECT_FALSE(box.findDeep("reader")->visible());
}

TEST_F(Mailbox, ReceivedItemsAreShownAlsoIfTheMailboxIsClosedQuickly)
{
    emailUI& box = readLetterWithGold();
    button(box, "Panel_attach", "Button_get").tap();
    // The client's list is already empty, but the reward box may not be there yet. Closing the
    // mailbox at this moment must not lose it.
    ASSERT_TRUE(until([] { return gMailList.empty(); }));
    box.close();
    EXPECT_TRUE(until([&] { return rewardBox() != nullptr; }, 2));
}

TEST_F(Mailbox, ReceivedItemsAreShownAlsoIfTheNextLetterIsOpenedQuickly)
{
    begin();
    post("next", Value::list({Value::list({49, 7})}));
    clock.advance(60);
    post("gift", Value::list({Value::list({48, 500}), Value::list({47, 5})}));
    emailUI& box = open();
    steps(2);
    read(box, 0);
    button(box, "Panel_attach", "Button_get").tap();
    ASSERT_TRUE(until([] { return gMailList.size() == 1; }));
    button(box, "Panel_attach", "Button_close").tap();
    box.open(*list(box).item(1)->findAttachment<emailItem>());
    ASSERT_TRUE(until([&] { return rewardBox() != nullptr; }, 2));
    // Two icons for the two gifts of the first letter; item 49 belongs to the other letter, whose
    // gift was not taken.
    EXPECT_EQ(rewardBox()->GetPropIconList().size(), 2u);
    rewardBox()->closeUI();
    steps(60);
    EXPECT_TRUE(box.findDeep("reader")->visible());
    EXPECT_EQ(titles(box), "next ");
}

TEST_F(Mailbox, OnlyTheLetterThatWasReadIsDeleted)
{
    begin();
    post("old");
    clock.advance(60);
    post("new");
    emailUI& box = open();
    read(box, 0);
    // The reader changes from "new" to "old" without being closed in between. Only "old", which it
    // shows when the button is tapped, may be deleted.
    read(box, 1);
    button(box, "Panel_plain", "Button_close").tap();
    ASSERT_TRUE(until([&] { return titles(box) == "new "; }));
    EXPECT_EQ(gMailList.size(), 1u);
    EXPECT_EQ(player().record["Mails"]["list"].size(), 1u);
}

} // namespace
