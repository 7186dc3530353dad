// The web services that a player meets before the game server: sign-in, quick registration, the
// list of servers and the notice.
#pragma once

#include "server/offer.h"
#include "server/wire.h"

#include "base/value.h"

#include <map>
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

    // The answer to one request; missing for a path that is not served.
    Value answer(std::string_view path, std::string_view query, std::string_view body);

private:
    void take(Wire::Number connection, std::string_view bytes);
    Value passport(std::string_view path, std::string_view query, std::string_view body);
    Value storeNotice(const std::string& tradeNumber, const std::string& storeNumber, const std::string& sign);
    Value channelSignIn(std::string_view user);
    Value signIn(std::string_view query, std::string_view body);

    std::map<std::string, std::string, std::less<>> devices_; // the account that each saved, while the server runs
    Accounts& accounts_;
    const Clock& clock_;
    std::map<Wire::Number, std::string> waiting_;
};

} // namespace server
