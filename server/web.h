// The web services that a player meets before the game server: sign-in, quick registration, the
// list of servers and the notice.
#pragma once

#include "server/offer.h"
#include "server/wire.h"

#include "base/value.h"

#include <deque>
#include <functional>
#include <future>
#include <map>
#include <optional>
#include <string>

namespace server {

using base::Value;

class Accounts;
class Clock;

class WebServices {
public:
    // `updates` is a folder of files that players get before the game begins; ends with "/".
    WebServices(int port, Accounts& accounts, const Clock& clock, std::string updates);

    Wire wire;
    Offer offer;
    Value servers = Value::list(); // as the list is sent
    std::string notice;            // "" for none
    std::string quickPassword = "9075"; // of accounts that are made with one tap

    // Passwords take a while: a thread tries one after the other, and settle() answers for those that are done.
    bool triesAside = false;
    bool tries() const { return !tries_.empty(); }
    void settle();

    // The answer to one request, at once; missing for a path that is not served.
    Value answer(std::string_view path, std::string_view query, std::string_view body);

private:
    // An answer, or how to find it: `then` makes it of what `tries` gave, which another thread may call.
    struct Answer {
        Answer(Value answer, bool isNews = false) : now(std::move(answer)), waits(isNews) {}
        Answer(std::function<std::string()> first, std::function<Value(const std::string&)> second) : tries(std::move(first)), then(std::move(second)) {}
        Value now;
        std::function<std::string()> tries;
        std::function<Value(const std::string&)> then;
        bool waits = true; // until what it tells of is kept
    };
    Answer beginAnswer(std::string_view path, std::string_view query, std::string_view body);
    struct Try {
        Wire::Number connection; // 0 once it has ended
        Answer answer;
    };
    void take(Wire::Number connection, std::string_view bytes);
    void send(Wire::Number connection, std::optional<std::string> found, bool waits);
    Answer passport(std::string_view path, std::string_view query, std::string_view body);
    Value storeNotice(const std::string& tradeNumber, const std::string& storeNumber, const std::string& sign);
    Answer channelSignIn(std::string_view user);
    Answer signIn(std::string_view query, std::string_view body);

    std::map<std::string, std::string, std::less<>> devices_; // the account that each saved, while the server runs
    Accounts& accounts_;
    const Clock& clock_;
    std::map<Wire::Number, std::string> waiting_;
    std::deque<Try> tries_;
    std::future<std::string> trying_; // the first of them
};

} // namespace server
