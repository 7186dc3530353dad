// The panel with the selected server and the button that starts the game.
#pragma once

#include "scene/base/baseui.h"

struct SdkAnswer;

namespace login {

class loginScene;

class logindUI : public baseUI {
public:
    explicit logindUI(loginScene& scene);

    void open(); // shows the panel and requests the list of servers
    void getServerListData();
    void onBegin();
    void showConnecting(bool connecting);
    void choose(const Value& server);
    void update(double dt) override;

private:
    void showNotice(const Value& reply);
    void handleServerList(const Value& list);
    void retry(std::string_view message);
    void selectLastServer(const Value& defaultServer);
    void onGm();

    loginScene& login_;
    double lastGmTap_ = 0;
    int gmTapCount_ = 0, lastFetch_ = 0;
    bool isFetching_ = false;
};

// The servers that can be selected on this device, sorted by number, and the one that is selected for a new player.
struct ServerChoice {
    Value servers, defaultServer;
};
ServerChoice serversFor(const Value& list, std::string_view platform, std::string_view channelId);

// Stores the reply of the distribution channel (an app store) to a sign-out. logindUI handles it in its next update.
void logoutCallback(const SdkAnswer& answer);

// Shows the number and the name of a server, and marks it if it is new, recommended or crowded.
void showServer(Node& box, const Value& server);

} // namespace login
