/*
 * Runs the client against a local peer that plays the server. Texts travel as packets with a
 * length of 4 bytes in front, and the client is polled for them, because transfers go on in the
 * background. A test either polls with pop() or calls finishTransfers() first and then reads at
 * once.
 */
#include "native/client.h"
#include "native/packet.h"
#include "native/transfers.h"

#include "base/json.h"

#include <stdexcept>

#include <gtest/gtest.h>

#include "peer.h"

using native::CClient;
using native::toPacket;

namespace {

class ClientTest : public testing::Test {
protected:
    void connect()
    {
        EXPECT_EQ(client.ConnectToS("127.0.0.1", peer.port), -1); // the first call only starts to connect
        peer.accept();
        ASSERT_TRUE(waitFor([&] { return client.ConnectToS("127.0.0.1", peer.port) == 0; }));
    }
    // Polls until a text arrives. An empty string means that there was none, so the caller's
    // comparison fails.
    std::string pop()
    {
        std::string text;
        waitFor([&] { return !(text = client.PopPackS()).empty(); });
        return text;
    }

    // Declared before the client, so the peer is destroyed after it.
    Peer peer;
    CClient client;
};

} // namespace

TEST_F(ClientTest, SendsAndReceivesWholeTexts)
{
    connect();
    client.SendJsonS("{\"cmd\":1}");
    // 4 bytes of length and 9 of text.
    EXPECT_EQ(peer.receive(13), toPacket("{\"cmd\":1}"));
    const std::string two = toPacket("one") + toPacket("two"), third = toPacket("three");
    // The first 6 bytes of the third packet are its length and "th", so nothing can be popped
    // until "ree" follows.
    peer.send(two + third.substr(0, 6));
    EXPECT_EQ(pop(), "one");
    EXPECT_EQ(pop(), "two");
    EXPECT_EQ(client.PopPackS(), "");
    peer.send(third.substr(6));
    EXPECT_EQ(pop(), "three");
}

TEST_F(ClientTest, FinishTransfersWaitsUntilAllPacketsHaveArrived)
{
    connect();
    // Repeated because a missing wait would show up only in some of the rounds.
    for (int times = 0; times < 20; ++times) {
        peer.send(toPacket("one") + toPacket("two"));
        native::finishTransfers();
        EXPECT_EQ(client.PopPackS(), "one");
        EXPECT_EQ(client.PopPackS(), "two");
    }
    client.Disconnect();
    native::finishTransfers(); // must not wait for a connection that has ended
}

TEST_F(ClientTest, ReportsThatTheServerHasClosedTheConnection)
{
    connect();
    peer.send(toPacket("last") + std::string(2, '\0')); // then half of the next packet's length (4 bytes)
    peer.disconnect();
    EXPECT_EQ(pop(), "last");
    EXPECT_LE(base::readJson(pop()).value["_sys_recvsize"].integer(1), 0);
    EXPECT_FALSE(client.IsConnect());
    connect();
    EXPECT_TRUE(client.IsConnect());
}

TEST_F(ClientTest, AnImpossiblePacketLengthEndsTheConnection)
{
    connect();
    peer.send("\xff\xff\xff\xff garbage");
    // The bad length is reported to the game in the same way as a closed connection.
    EXPECT_EQ(base::readJson(pop()).value["_sys_recvsize"].integer(1), 0);
    EXPECT_FALSE(client.IsConnect());
}

TEST_F(ClientTest, PacketsOfAnOldConnectionAreDropped)
{
    connect();
    peer.send(toPacket("old"));
    // Makes sure that "old" has arrived but is still unread when the connection ends.
    native::finishTransfers();
    client.Disconnect();
    peer.send(toPacket("late"));
    peer.disconnect();
    connect();
    peer.send(toPacket("new"));
    EXPECT_EQ(pop(), "new");
}

TEST_F(ClientTest, KeepsTryingToConnectWithoutAServer)
{
    Peer* gone = new Peer;
    const int port = gone->port;
    // Frees the port, so that nothing listens there.
    delete gone;
    for (int tries = 0; tries < 20; ++tries) {
        EXPECT_EQ(client.ConnectToS("127.0.0.1", port), -1);
        native::finishTransfers();
    }
    client.SendJsonS("lost");
    client.Destory();
    // A second call must do no harm.
    client.Destory();
    EXPECT_EQ(client.PopPackS(), "");
}
