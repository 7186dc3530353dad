/*
 * Answers the HTTP requests for registration, sign-in, payments, notices and update files.
 * receive() collects the bytes of a connection until its request is whole, and beginAnswer()
 * chooses the answer by the path. An answer is either ready or consists of a slow password
 * function and a function that makes the reply from its result. The slow ones queue in
 * `passwordChecks_`, and sendReadyReplies() works on them one by one without waiting, so it must
 * be called again until the queue is empty. All replies leave through send(), which closes the
 * connection afterwards.
 */
#include "server/web.h"

#include "server/accounts.h"
#include "server/clock.h"

#include "base/format.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "base/url.h"
#include "native/sha1.h"
#include "native/updates.h"

#include <algorithm>
#include <cctype>

namespace server {

namespace {

// Counts the head and body together: 65536 bytes. receive() closes a connection that sends more,
// without a reply.
constexpr std::size_t maxRequestSize = 64 << 10;

// Returns the decoded value of the first pair with exactly this name, or "" if there is none, so a
// missing parameter looks like an empty one. For "uid=7&key=abc" and `key`, the first round
// removes "uid=7&", and the second returns "abc".
std::string parameter(std::string_view query, std::string_view name)
{
    while (!query.empty()) {
        const std::string_view pair = query.substr(0, query.find('&'));
        // The last pair has no '&' behind it, so its size plus 1 would be more than is left, which
        // remove_prefix() doesn't allow.
        query.remove_prefix(std::min(query.size(), pair.size() + 1));
        if (pair.starts_with(name) && pair.size() > name.size() && pair[name.size()] == '=')
            return base::urlDecoded(pair.substr(name.size() + 1));
    }
    return "";
}

// Returns a function that checks the password. That function returns "" if the password is wrong, and otherwise its
// hash.
std::function<std::string()> makePasswordCheck(const Value& account, std::string password)
{
    // Holds copies of both texts, because it may run later and in another thread, where the shared
    // account record must not be touched.
    return [hash = account["password"].text(), password = std::move(password)] {
        return Accounts::passwordMatches(hash, password) ? hash : "";
    };
}

Value failureReply() { return Value::record({{"QRB_status", false}}); }

} // namespace

WebServices::WebServices(int port, Accounts& accounts, const Clock& clock, std::string updates)
    : tcpServer(port), clientUpdates(std::move(updates)), accounts_(accounts), clock_(clock)
{
    // The handlers keep `this`, so the object must stay at its place in memory.
    tcpServer.onBytes = [this](TcpServer::ConnectionId connection, std::string_view bytes) { receive(connection, bytes); };
    tcpServer.onClose = [this](TcpServer::ConnectionId connection) {
        partialRequests_.erase(connection);
        // The entry stays in the queue with connection 0, because the front one may belong to the
        // check that is running. sendReadyReplies() removes it.
        for (PasswordCheck& check : passwordChecks_)
            check.connection = check.connection == connection ? 0 : check.connection;
    };
}

// Gives the whole answer at once, without a connection: the slow password function runs here, and
// `waitsForSave` is ignored. The result is missing for an unknown path.
Value WebServices::answer(std::string_view path, std::string_view query, std::string_view body)
{
    const Answer reply = beginAnswer(path, query, body);
    return reply.checkPassword ? reply.makeReply(reply.checkPassword()) : reply.readyReply;
}

// Does no password hashing itself, but returns it as a function. What these functions need must be
// copied into them, since the views of the request are no longer valid when they run. A missing
// value becomes a 404 reply.
WebServices::Answer WebServices::beginAnswer(std::string_view path, std::string_view query, std::string_view body)
{
    if (path.ends_with("/login.php"))
        return signIn(query, body);
    if (path.ends_with("/userinsert.php"))
        return {[password = quickRegistrationPassword] { return Accounts::hashOf(password); },
            [this](const std::string& hash) {
                // The name is chosen only now, together with creating the account. If it were
                // chosen before the hashing, two registrations in the queue could get the same
                // name.
                const Value account = accounts_.createWithHash(accounts_.unusedName(), hash);
                if (account.missing())
                    return Value::record({{"QRB_status", false},
                        {"QRB_message", "服务器现在存不下新帐号,请稍后再试!"}});
                return Value::record({{"QRB_status", true},
                    {"QRB_result", Value::record({{"acct_name", account["name"]}})}});
            }};
    if (path.starts_with("/mobile/user/") || path.starts_with("/hw/"))
        return handlePassportRequest(path, query, body);
    if (path.ends_with("/LoginOauth/"))
        return channelSignIn(parameter(query, "uid"));
    if (path.ends_with("/pay_notify_receiver.php"))
        return {handlePaymentNotice(parameter(query, "trade_no"), parameter(query, "order"), parameter(query, "sign")), true};
    if (path.ends_with("/server_list.php"))
        return servers;
    // The client gets the text "false" here, not a JSON boolean.
    if (path.ends_with("/gonggao/android/load.php"))
        return Value::record({{"result", notice.empty() ? "false" : notice.c_str()}});
    return Value();
}

Value WebServices::handlePaymentNotice(const std::string& tradeNumber, const std::string& storeNumber,
    const std::string& sign)
{
    // The signature covers both numbers, joined like "T1/S9", and is checked before any order is
    // touched.
    if (!native::hmacMatches(tradeNumber + "/" + storeNumber, accounts_.appStoreKey(), sign)) {
        base::logWarning("ignored a payment notice, because its signature is wrong");
        return Value::record({{"result", false}});
    }
    // The result is optional: true and false are both sent to the sender of the notice, but no
    // value becomes a 404 reply.
    const auto isPaid = accounts_.markOrderPaid(tradeNumber, storeNumber);
    return isPaid ? Value::record({{"result", *isPaid}}) : Value();
}

// Signs in a player who has the game from a distribution channel, such as an app store. The first sign-in creates the
// account. There is no password: `user` is a long name that only the player's device knows.
WebServices::Answer WebServices::channelSignIn(std::string_view user)
{
    // The long name takes the place of a password, so a short one that others could guess is
    // refused. A missing `uid` is "" and fails here, too.
    if (user.size() < 16)
        return failureReply();
    // The account is named after a digest, so its name doesn't reveal the long name that gives
    // access. It has at most 8 + 24 = 32 characters.
    const std::string name = "channel-" + native::digestOf(user).substr(0, 24);
    Value account = accounts_.byName(name);
    if (account.missing()) {
        account = accounts_.createWithHash(name, Accounts::noPassword);
        if (account.missing())
            return failureReply();
        accounts_.markChanged(account);
        account.set("channel", true);
    }
    // The signature covers the id and the time, so the reply must contain the same time that was
    // signed.
    const auto id = account["id"].integer(), time = static_cast<std::int64_t>(clock_.now());
    // If the account has no role, it may be new and not yet saved. The reply then waits until it has been saved.
    return {Value::record({{"id", id}, {"time", time}, {"sign", accounts_.sign(id, time)}}), account["roles"].empty()};
}

// The overseas edition of the game has its own accounts, called passports. This handles their registration and sign-in.
// A device can save the name of its account here, and load it again with the device's id.
WebServices::Answer WebServices::handlePassportRequest(std::string_view path, std::string_view query, std::string_view body)
{
    constexpr int success = 1001, failure = 1002;
    // The account's name and password come in the body, but the device's id, `key` and `type` come
    // in the query.
    const std::string name = parameter(body, "passport"), password = parameter(body, "password");
    const std::string device = parameter(query, "uid");
    if (path.ends_with("/passport.register.action.php")) {
        if (password.size() < 6 || !accounts_.byName(name).missing())
            return {Value::record({{"result", failure}, {"msg", "帳號已存在或密碼太短"}}), true};
        // The hash is made from the SHA-1 of the password, unlike in the quick registration.
        // createWithHash() decides the reply, because the name was checked before the hashing and
        // may have been taken since.
        return {[password] { return Accounts::hashOf(native::sha1(password)); }, [this, name](const std::string& hash) {
                    const bool isCreated = !accounts_.createWithHash(name, hash).missing();
                    return Value::record({{"result", isCreated ? success : failure},
                        {"msg", isCreated ? "" : "帳號無法使用"}});
                }};
    }
    if (path.ends_with("/passport.login.action.php")) {
        // An unknown name is not reported here. It goes through the same check and gets the same
        // message as a wrong password.
        const Value account = accounts_.byName(name);
        return {makePasswordCheck(account, password),
            [this, id = account["id"].integer()](const std::string& matchingHash) {
                if (matchingHash.empty())
                    return Value::record({{"result", failure}, {"msg", "帳號或密碼錯誤"}});
                // Taken after the check, so that time spent in the queue doesn't make the sign-in
                // older.
                const auto time = static_cast<std::int64_t>(clock_.now());
                return Value::record({{"result", success}, {"guid", id}, {"token", accounts_.sign(id, time)},
                    {"Time", time}, {"Sign", accounts_.sign(id, time)}, {"Persisted", 1}});
            }};
    }
    if (path.ends_with("/save.php"))
        devices_[device] = parameter(query, "key");
    else if (path.ends_with("/load.php")) {
        const bool wantsNewName = parameter(query, "type") == "2";
        if (wantsNewName)
            return Value::record({{"result", accounts_.unusedName()}});
        // Looks with count() first, because devices_[] alone would add an entry for each unknown
        // device.
        return Value::record({{"result", devices_.count(device) ? devices_[device] : "false"}});
    }
    // Reached after saving, but also for other paths below the two folders, which therefore get a
    // success reply instead of a 404.
    return Value::record({{"result", success}});
}

// The name comes from the query and the password from the JSON text in the body, which may have
// "data=" (5 characters) before it.
WebServices::Answer WebServices::signIn(std::string_view query, std::string_view body)
{
    body.remove_prefix(body.starts_with("data=") ? 5 : 0);
    const Value account = accounts_.byName(parameter(query, "user")), credentials = base::readJson(body).value;
    return {makePasswordCheck(account, credentials["password"].text()),
        [this, id = account["id"].integer()](const std::string& matchingHash) {
            if (matchingHash.empty())
                return failureReply();
            const auto time = static_cast<std::int64_t>(clock_.now());
            // The token is itself a list of parameters. For account 7 at time 1000 it begins
            // "acct_game_user_id=7&acct_is_persisted=1&acct_login_time=1000", and the signature
            // over these two numbers follows.
            const std::string token = "acct_game_user_id=" + std::to_string(id)
                + "&acct_is_persisted=1&acct_login_time=" + std::to_string(time) + "&sign=" + accounts_.sign(id, time);
            return Value::record({{"QRB_status", true}, {"QRB_result", Value::record({{"sdk_token", token}})}});
        }};
}

// Sends replies in the order of the requests. As long as `currentCheck_` is valid, it belongs to
// the front of the queue, so nothing else may remove that entry. Only the password function can
// run in another thread; makeReply() runs here, where it may use the accounts.
void WebServices::sendReadyReplies()
{
    while (!passwordChecks_.empty()) {
        // Only a check that hasn't begun is skipped. One that is running is finished, its
        // makeReply() still takes effect, and the reply to connection 0 goes nowhere.
        if (passwordChecks_.front().connection == 0 && !currentCheck_.valid()) { // the client has closed the connection
            passwordChecks_.pop_front();
            continue;
        }
        if (!currentCheck_.valid()) {
            // With both flags, the library may run the check later in this thread if it can't
            // start another one. With `async` alone, it would throw.
            const auto policy = checksInThread ? std::launch::async | std::launch::deferred : std::launch::deferred;
            currentCheck_ = std::async(policy, passwordChecks_.front().answer.checkPassword);
        }
        // A deferred check reports `deferred` here, not `timeout`, so it goes on to get(), which
        // runs it on the spot.
        if (currentCheck_.wait_for(std::chrono::seconds(0)) == std::future_status::timeout)
            return;
        // get() also makes `currentCheck_` invalid, so the next round can start the next check.
        const std::string result = currentCheck_.get();
        const PasswordCheck check = std::move(passwordChecks_.front());
        passwordChecks_.pop_front();
        send(check.connection, base::writeJson(check.answer.makeReply(result)), check.answer.waitsForSave);
    }
}

void WebServices::receive(TcpServer::ConnectionId connection, std::string_view bytes)
{
    if (std::ranges::any_of(passwordChecks_,
            [connection](const PasswordCheck& check) { return check.connection == connection; }))
        return; // each connection has only one request; the rest is ignored
    // A request can arrive in several pieces, and each call continues with what is there so far.
    std::string& request = partialRequests_[connection];
    request.append(bytes);
    const std::size_t headEnd = request.find("\r\n\r\n");
    if (request.size() > maxRequestSize)
        return tcpServer.close(connection);
    if (headEnd == std::string::npos)
        return;
    // A lowercase copy, because header names may be written in any case. The request itself stays
    // as it is, since upper and lower case matter in the path and the parameters.
    std::string head = request.substr(0, headEnd);
    std::ranges::transform(head, head.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    std::size_t length = 0;
    if (const std::size_t at = head.find("\r\ncontent-length:"); at != std::string::npos) {
        // The searched text has 17 characters, and the number goes from there to the end of the
        // line. The search for this end starts at `at + 2` to skip the line break in front of the
        // name. If this is the last header, no end is found and substr() takes the rest. A
        // negative or unreadable number counts as 0.
        const std::string_view number = std::string_view(head).substr(at + 17, head.find("\r\n", at + 2) - at - 17);
        length = static_cast<std::size_t>(std::max<std::int64_t>(0, base::parseInteger(number).value_or(0)));
    }
    // The 4 is the empty line after the head. With the head ending at 100 and a length of 20, the
    // request is whole at 124 bytes.
    if (request.size() < headEnd + 4 + length) {
        // Such a client holds the body back until it gets this reply. It is sent only while no
        // byte of the body has arrived.
        if (head.find("100-continue") != std::string::npos && request.size() == headEnd + 4)
            tcpServer.send(connection, "HTTP/1.1 100 Continue\r\n\r\n");
        return;
    }
    // The first line is like "POST /path?query HTTP/1.1".
    const std::string_view line = std::string_view(request).substr(0, request.find("\r\n"));
    // For "GET /a?b=1 HTTP/1.1", `begin` is 4 and `end` is 10, so the target is "/a?b=1", the path
    // "/a" and the query "b=1". Without a space, npos + 1 gives 0, and the whole line is the
    // target.
    const std::size_t begin = line.find(' ') + 1, end = line.find(' ', begin);
    const std::string_view target = line.substr(begin, end - begin), path = target.substr(0, target.find('?'));
    const std::string_view query = path.size() < target.size() ? target.substr(path.size() + 1) : "";
    std::optional<std::string> content;
    // Only replies that report a change wait until the change has been saved. All others are sent even if the disk is
    // full. So players can get as far as the sign-in, where the client tells them that the disk is full.
    bool waitsForSave = false;
    if (path.starts_with("/updates/"))
        content = clientUpdates.contentOf(base::urlDecoded(path.substr(9)));
    else if (Answer reply = beginAnswer(path, query, std::string_view(request).substr(headEnd + 4, length));
        reply.checkPassword) {
        // From now on, further bytes of this connection are ignored. The call below starts the
        // check at once if no other is running.
        passwordChecks_.push_back({connection, std::move(reply)});
        partialRequests_.erase(connection);
        return sendReadyReplies();
    } else if (!reply.readyReply.missing()) {
        content = base::writeJson(reply.readyReply);
        waitsForSave = reply.waitsForSave;
    }
    // `path` points into the request, so it must be logged before the request is erased.
    base::logInfo("web", "%s: %s", path, content ? "answered" : "not found");
    partialRequests_.erase(connection);
    send(connection, std::move(content), waitsForSave);
}

void WebServices::send(TcpServer::ConnectionId connection, std::optional<std::string> content, bool waitsForSave)
{
    // After this, the connection is no longer closed for being idle while its reply waits for the
    // save.
    tcpServer.trust(connection);
    // May run after send() has returned, so it owns the content. If the client has left by then,
    // nothing is sent, and as ids are not used again, no other client can get the reply.
    const auto sendReply = [this, connection, content = std::move(content)](bool isSaved) {
        // If saving failed, the client gets a 503 without the content, so it isn't told of a
        // change that may be lost. Empty content is still a 200; only missing content is a 404.
        const std::string_view status = !isSaved ? "503 Service Unavailable" : !content ? "404 Not Found" : "200 OK";
        const std::string_view body = isSaved && content ? std::string_view(*content) : "";
        tcpServer.send(connection,
            base::format(
                "HTTP/1.1 %s\r\nContent-Type: application/json\r\nConnection: close\r\nContent-Length: %d\r\n\r\n",
                std::string(status), body.size()));
        tcpServer.send(connection, body);
        // Must come last, because send() ignores a connection that is closing.
        tcpServer.closeWhenSent(connection);
    };
    waitsForSave ? accounts_.store.whenSaved(sendReply) : sendReply(true);
}

} // namespace server
