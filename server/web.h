// The web services that a client uses before it connects to the game server: sign-in, registration, the list of
// servers, the operator's announcement, and updates. They also receive the payment notices of app stores.
#pragma once

#include "server/clientupdates.h"
#include "server/tcpserver.h"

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
    // `updates` is the folder with the updates for clients (see clientupdates.h). It ends with "/".
    WebServices(int port, Accounts& accounts, const Clock& clock, std::string updates);

    TcpServer tcpServer;
    ClientUpdates clientUpdates;
    Value servers = Value::list(); // the list of servers, in the form that clients receive
    std::string notice;            // the operator's announcement, or ""
    // The password of accounts that are created by quick registration: the player only taps a button, and chooses
    // neither a name nor a password. Clients use CoreConfig::QUICK_PASSWORD for these accounts, which must be the same.
    // Players who register in the normal way choose their own password.
    std::string quickRegistrationPassword = "9075";

    // Checking a password takes a while. If `checksInThread` is true, a thread checks the passwords one after the
    // other, so that the server can do other work meanwhile. sendReadyReplies() sends the replies that are ready.
    bool checksInThread = false;
    bool isCheckingPasswords() const { return !passwordChecks_.empty(); }
    void sendReadyReplies();

    // For tests: returns the reply to a request at once, without a connection. Returns a missing value if the path
    // doesn't exist.
    Value answer(std::string_view path, std::string_view query, std::string_view body);

private:
    // Either a reply that is ready (`readyReply`), or two functions that make it. `checkPassword` does the slow work
    // with a password, and can run in another thread. `makeReply` makes the reply from its result.
    struct Answer {
        Answer(Value answer, bool isChange = false) : readyReply(std::move(answer)), waitsForSave(isChange) {}
        Answer(std::function<std::string()> first, std::function<Value(const std::string&)> second)
            : checkPassword(std::move(first)), makeReply(std::move(second))
        {
        }
        Value readyReply;
        std::function<std::string()> checkPassword;
        std::function<Value(const std::string&)> makeReply;
        bool waitsForSave = true; // whether the reply is only sent when all changes so far have been saved
    };
    Answer beginAnswer(std::string_view path, std::string_view query, std::string_view body);
    struct PasswordCheck {
        TcpServer::ConnectionId connection; // 0 if it has been closed meanwhile
        Answer answer;
    };
    void receive(TcpServer::ConnectionId connection, std::string_view bytes);
    void send(TcpServer::ConnectionId connection, std::optional<std::string> content, bool waitsForSave);
    Answer handlePassportRequest(std::string_view path, std::string_view query, std::string_view body);
    Value handlePaymentNotice(const std::string& tradeNumber, const std::string& storeNumber, const std::string& sign);
    Answer channelSignIn(std::string_view user);
    Answer signIn(std::string_view query, std::string_view body);

    // The account name that each device has saved here, by the device's id.
    std::map<std::string, std::string, std::less<>> devices_;
    Accounts& accounts_;
    const Clock& clock_;
    std::map<TcpServer::ConnectionId, std::string> partialRequests_;
    std::deque<PasswordCheck> passwordChecks_;
    std::future<std::string> currentCheck_; // the result for the first of `passwordChecks_`
};

} // namespace server
