/*
 * Exercises the native helpers one by one: web requests, forbidden words, dates, stored
 * credentials and notifications. The web tests run against a Peer on this machine: replyTo() posts
 * a request, lets a second thread answer it, and calls deliver() until the callback has run. The
 * other tests need no partner and use a temporary file, a manual clock or a captured log instead.
 */
#include "native/credentials.h"
#include "native/device.h"
#include "native/notifications.h"
#include "native/web.h"
#include "native/forbiddenwords.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/log.h"

#include <filesystem>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

#include "peer.h"

using namespace native;

namespace {

// Sends one POST to the peer and returns what the callback received. The request can start before
// the server thread exists, because the peer already listens and the system queues the connection
// until accept(). The first bytes of the request go to `request` if it is given.
WebReply replyTo(Peer& peer, std::string_view responseText, Web::Limits limits, std::string* request = nullptr)
{
    Web web;
    WebReply reply;
    bool done = false;
    web.post(
        "http://127.0.0.1:" + std::to_string(peer.port) + "/x?a=1", "data={}",
        [&](const WebReply& received) {
            reply = received;
            done = true;
        },
        limits);
    std::thread server([&] {
        peer.accept();
        // Any POST from the client is longer than 60 bytes with its headers, so this returns
        // without the minute of waiting that receive() allows for missing bytes.
        const std::string requestText = peer.receive(60);
        if (request)
            *request = requestText;
        peer.send(responseText);
        // Without a response the connection stays open and silent, so only the time limit can end
        // the request. After a response the disconnect matters too: a reply without Content-Length
        // ends where the connection ends.
        if (!responseText.empty())
            peer.disconnect();
    });
    EXPECT_TRUE(waitFor([&] { web.deliver(); return done; }));
    // The thread writes to `request` and uses local variables by reference, so it must have ended
    // before the function returns.
    server.join();
    return reply;
}

} // namespace

TEST(Web, SendsARequestAndLimitsTheReply)
{
    Peer peer;
    std::string request;
    const WebReply good = replyTo(peer, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}", {}, &request);
    EXPECT_TRUE(good.good());
    EXPECT_EQ(good.body, "{}");
    // The 13 characters end with the H of the protocol version, which shows that the path and its
    // query arrived complete and unchanged.
    EXPECT_EQ(request.substr(0, 13), "POST /x?a=1 H");
    // This reply does not announce its length, so the limit of 1000 bytes must act while the 5000
    // bytes arrive.
    const WebReply large = replyTo(peer, "HTTP/1.1 200 OK\r\n\r\n" + std::string(5000, 'x'), {.bytes = 1000});
    EXPECT_FALSE(large.good());
    const WebReply late = replyTo(peer, "", {.seconds = 0.05});
    EXPECT_FALSE(late.error.empty());
    // A redirect must not lead the client to a local file and come back as a good reply.
    const WebReply refused = replyTo(peer,
        "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n", {});
    EXPECT_FALSE(refused.good());
}

TEST(Web, RequestsToThisComputerDoNotUseAProxy)
{
    Peer peer; // is both the server and the proxy
    ::setenv("http_proxy", ("http://127.0.0.1:" + std::to_string(peer.port)).c_str(), 1);
    std::string request;
    replyTo(peer, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}", {}, &request);
    ::unsetenv("http_proxy");
    EXPECT_EQ(request.substr(0, 13), "POST /x?a=1 H"); // proxies receive the whole address instead of the path
}

TEST(Words, MasksTheLongestForbiddenWord)
{
    WordMatcher words;
    for (const char* word : {"坏", "坏蛋", "Bad", ""})
        words.dict_pushback(word);
    EXPECT_EQ(words.size(), 3u);
    EXPECT_TRUE(words.dict_isMatch("你是bAd人"));
    EXPECT_FALSE(words.dict_isMatch("好人ba d"));
    // Each character gets one asterisk, not each byte: two for 坏蛋, three for BAD and one for the
    // single 坏 make six. If the shorter 坏 won at the second character, 蛋 would stay readable.
    EXPECT_EQ(words.dict_isReplace("大坏蛋BAD坏x"), "大*****" "*x");
}

TEST(Device, ReadsDatesInATimeZone)
{
    // One second past eight in the zone UTC+8 is one second past midnight in UTC, hence 1.
    EXPECT_EQ(convert_string_to_time_t("1970/01/01 08:00:01", 8), 1);
    EXPECT_EQ(convert_string_to_time_t("2026-12-22", 0), 1797897600);
    for (const char* bad : {"", "yesterday", "2026/13/01", "2026"})
        EXPECT_EQ(convert_string_to_time_t(bad, 8), 0) << bad;
}

TEST(Credentials, OnlyTheOwnerCanReadTheFile)
{
    const std::string file = std::filesystem::temp_directory_path() / ("credentials-" + std::to_string(::getpid()));
    {
        CredentialStore store(file);
        EXPECT_TRUE(store.set("player", "secret"));
        EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    }
    // A second store on the same file has to read what the first one wrote, so this checks the
    // file and not just the memory of one object.
    CredentialStore store(file);
    EXPECT_EQ(store.get("player"), "secret");
    EXPECT_EQ(store.get("other"), "");
    store.set("player", "");
    EXPECT_EQ(CredentialStore(file).get("player"), "");
    std::filesystem::remove(file);
}

TEST(Notifications, AreShownWhenTheyAreDue)
{
    base::clock::ManualClock time;
    base::LogCapture log;
    Notifications notifications;
    // Of these three tasks only two are scheduled: one due in 600 seconds and one for noon. The
    // task with the negative time is dropped.
    notifications.PushTimeTask(R"([{"time": 600, "onlytime": 600, "title": "体力", "text": "满"}, {"time": -5, "title": "x", "text": "y"}, {"time": 0, "hour": 12, "minute": 0, "title": "日", "text": "常"}])");
    EXPECT_EQ(notifications.scheduledCount(), 2u);
    time.advance(601);
    notifications.update();
    EXPECT_TRUE(log.contains("体力: 满"));
    // Wherever the clock started, a full day contains a noon, so the daily task is due. It stays
    // scheduled afterwards, while the first task is gone, which leaves one.
    time.advance(24 * 3600);
    notifications.update();
    EXPECT_EQ(notifications.scheduledCount(), 1u);
    EXPECT_TRUE(log.contains("日: 常"));
    // A new list replaces the old one even if it cannot be read, so the daily task disappears as
    // well.
    notifications.PushTimeTask("nonsense");
    EXPECT_EQ(notifications.scheduledCount(), 0u);
}
