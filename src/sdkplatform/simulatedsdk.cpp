/*
 * Plays the part of a store's SDK. Starting, signing in and paying all go through answer(), which
 * calls back after `delay` seconds, or not at all for Never. Only a sign-in or payment set to Yes
 * goes on to the game's server; the other answers are made up locally. Delayed callbacks and
 * replies use `this`, so the object has to outlive them, and `storeKey` must be set before the
 * first payment is signed.
 */
#include "sdkplatform/simulatedsdk.h"

#include "common/glocal.h"
#include "core/config.h"
#include "net/gnet.h"
#include "sdkplatform/sdkdefine.h"
#include "tools/commontools.h"
#include "tools/texts.h"

#include "base/number.h"
#include "native/updates.h"

#include <sodium.h>

SimulatedChannelSdk gSimulatedSdk;

namespace {

std::string randomDigits()
{
    // 16 random bytes become 32 hexadecimal digits, because %02x keeps the leading zero of small
    // bytes.
    std::uint8_t bytes[16];
    randombytes_buf(bytes, sizeof bytes);
    std::string text;
    for (const std::uint8_t byte : bytes)
        text += format("%02x", byte);
    return text;
}

} // namespace

bool SimulatedChannelSdk::configure(std::string_view words)
{
    // The order must match the enum Answer, because the index found here is cast to it: "cancel"
    // is at index 2, which is Cancel. Offline has no word, since it only arises when the server
    // does not reply.
    constexpr std::string_view answers[] = {"yes", "no", "cancel", "never"};
    bool known = true;
    for (const std::string& word : split(words, " ")) {
        const auto equals = word.find('=');
        const std::string_view name = std::string_view(word).substr(0, equals);
        // A word without "=" gets an empty value, so "login" alone matches no answer and counts as
        // unknown.
        const std::string_view value = equals == word.npos ? "" : std::string_view(word).substr(equals + 1);
        const auto answer = std::ranges::find(answers, value);
        if (name == "delay")
            delay = base::parseNumber(value).value_or(delay);
        else if (name == "channel")
            channel = value;
        else if (answer == std::end(answers) || (name != "start" && name != "login" && name != "pay"))
            known = false;
        else
            (name == "start" ? start : name == "login" ? login : pay) = static_cast<Answer>(answer - answers);
    }
    // An unknown word does not undo or stop the others: "login=no foo=1 pay=no" changes both
    // answers and still returns false.
    return known;
}

void SimulatedChannelSdk::answer(Answer result, std::function<void()> done) const
{
    if (result != Never)
        performWithDelayGlobal(std::move(done), delay);
}

void SimulatedChannelSdk::begin(std::function<void(Answer)> done)
{
    // The answer is copied now, so a change to `start` during the delay does not affect a call
    // that is already waiting.
    answer(start, [result = start, done = std::move(done)] { done(result); });
}

// Returns the user name with which this device signs in. It is random, so that other devices cannot sign in to the same
// account.
std::string SimulatedChannelSdk::deviceUser() const
{
    std::string user = gLocal.getCommParam({"channelUser"}).text();
    // The name is made at the first sign-in and then stored, so that later sign-ins reach the same
    // account.
    if (user.empty()) {
        user = randomDigits();
        gLocal.setCommParam(user, {"channelUser"});
    }
    return user;
}

void SimulatedChannelSdk::signIn(std::function<void(Answer, const Value&)> done)
{
    recordCall("login");
    if (login != Yes)
        return answer(login, [result = login, done = std::move(done)] { done(result, {}); });
    answer(login, [this, done = std::move(done)] {
        gNet.PostToCurl(gConfig.SERVICE_URL + "/api/User/LoginOauth/?uid=" + encodeURI(deviceUser()), Value::record(),
            [this, done](const Value& session) {
                // The server accepts a sign-in by sending a text in "sign". A reply without it
                // gives No, and no reply at all gives Offline.
                signedIn_ = session["sign"].isText();
                done(signedIn_ ? Yes : session.missing() ? Offline : No, session);
            });
    });
}

void SimulatedChannelSdk::signOut()
{
    recordCall("logout");
    signedIn_ = false;
}

bool SimulatedChannelSdk::openAccountPage()
{
    recordCall("centre");
    return false;
}

void SimulatedChannelSdk::simulatePayment(const Value& tradeNumber, const Value& product,
    std::function<void(Answer, const std::string&)> done)
{
    recordCall("pay", Value::record({{"trade_no", tradeNumber}, {"product", product}}));
    answer(pay, [this, result = pay, tradeNumber, done = std::move(done)] {
        const std::string order = result == Yes ? "store-" + randomDigits().substr(0, 12) : "";
        if (result != Yes)
            return done(result, order);
        // The signature covers the trade number before it is encoded for the URL, such as
        // "77/store-0123456789ab" for trade number 77.
        const std::string sign = native::hmacOf(tradeNumber.toText() + "/" + order, storeKey);
        const std::string query = "?trade_no=" + encodeURI(tradeNumber.toText()) + "&order=" + order + "&sign=" + sign;
        notify("/pay/pay_notify_receiver.php" + query, [done, order] { done(Yes, order); });
    });
}

// Notifies the game's server of a payment, and repeats this until the server answers. `done` is called after the first
// attempt in any case, so that the player does not have to wait.
void SimulatedChannelSdk::notify(const std::string& address, std::function<void()> done)
{
    constexpr double retrySeconds = 3;
    gNet.PostToCurl(gConfig.SERVICE_URL + address, Value::record(),
        [this, address, done = std::move(done)](const Value& reply) {
            // Repeated attempts pass an empty function, so `done` runs only once. Yes therefore
            // means that the store took the payment, not that the game's server has confirmed it.
            if (done)
                done();
            // Any reply ends the repetition, even a refusal. Each attempt sends the same order and
            // signature, so the server can get one payment twice if its reply was lost.
            if (reply.missing())
                performWithDelayGlobal([this, address] { notify(address, {}); }, retrySeconds);
        });
}

void SimulatedChannelSdk::recordCall(std::string_view what, const Value& arguments)
{
    calls.emplace_back(what, arguments);
    if (calls.size() > 100)
        calls.erase(calls.begin());
}
