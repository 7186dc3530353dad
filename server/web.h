// The web services that a client uses before it connects to the game server: sign-in, registration, the list of
// servers, the operator's announcement, and updates. They also receive the payment notices of app stores.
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
    // `updates` is the folder with the updates for clients (see offer.h). It ends with "/".
    WebServices(int port, Accounts& accounts, const Clock& clock, std::string updates);

    Wire wire;
    Offer offer;
    Value servers = Value::list(); // the list of servers, in the form that clients receive
    std::string notice;            // the operator's announcement, or ""
    std::string quickPassword = "9075"; // the password of accounts from quick registration; clients know it, too

    // Checking a password takes a while. If `triesAside` is true, a thread checks the passwords, one after the other,
    // and settle() sends the replies that are ready.
    bool triesAside = false;
    bool tries() const { return !tries_.empty(); } // whether passwords are being checked
    void settle();

    // For tests: returns the reply to a request at once, without a connection. Missing if the path doesn't exist.
    Value answer(std::string_view path, std::string_view query, std::string_view body);

private:
    // Either a reply that is ready (`now`), or two functions that make it. `tries` does the slow work with a password, and
    // can run in another thread. `then` makes the reply from its result.
    struct Answer {
        Answer(Value answer, bool isNews = false) : now(std::move(answer)), waits(isNews) {}
        Answer(std::function<std::string()> first, std::function<Value(const std::string&)> second) : tries(std::move(first)), then(std::move(second)) {}
        Value now;
        std::function<std::string()> tries;
        std::function<Value(const std::string&)> then;
        bool waits = true; // whether the reply is only sent when all changes so far have been saved
    };
    Answer beginAnswer(std::string_view path, std::string_view query, std::string_view body);
    struct Try {
        Wire::Number connection; // 0 if it has been closed meanwhile
        Answer answer;
    };
    void take(Wire::Number connection, std::string_view bytes);
    void send(Wire::Number connection, std::optional<std::string> found, bool waits);
    Answer passport(std::string_view path, std::string_view query, std::string_view body);
    Value storeNotice(const std::string& tradeNumber, const std::string& storeNumber, const std::string& sign);
    Answer channelSignIn(std::string_view user);
    Answer signIn(std::string_view query, std::string_view body);

    std::map<std::string, std::string, std::less<>> devices_; // saved account names, by the device's id
    Accounts& accounts_;
    const Clock& clock_;
    std::map<Wire::Number, std::string> waiting_;
    std::deque<Try> tries_;
    std::future<std::string> trying_; // the result for the first of `tries_`
};

} // namespace server
