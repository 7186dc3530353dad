// The chosen server, and the button into the game.
#pragma once

#include "scene/base/baseui.h"

struct SdkAnswer;

namespace login {

class loginScene;

class logindUI : public baseUI {
public:
    explicit logindUI(loginScene& scene);

    void open(); // shows itself and fetches the list
    void getServerListData();
    void onBegin();
    void showConnecting(bool connecting);
    void choose(const Value& server);
    void update(double dt) override;

private:
    void takeNotice(const Value& reply);
    void takeList(const Value& list);
    void retry(std::string_view why);
    void preselect(const Value& usual);
    void onGm();

    loginScene& login_;
    double gmTap_ = 0;
    int gmTaps_ = 0, fetches_ = 0;
    bool fetching_ = false;
};

// What may be chosen on this device, by number, and the usual one of them. Rules apart from pixels.
struct ServerChoice {
    Value servers, usual;
};
ServerChoice serversFor(const Value& list, std::string_view platform, std::string_view channelId);

// What a channel says of signing out waits for the next step.
void logoutCallback(const SdkAnswer& answer);

// Number, name and tags of a server, in its box or in a row.
void showServer(Node& box, const Value& server);

} // namespace login
