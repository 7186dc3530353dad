// The panels that slide out beside the list of friends, and a box that shows how many friends each VIP level allows.
#pragma once

#include "scene/friends/friendsscene.h"

// Panel for finding new friends, by a player's id or among six players that the server suggests.
class friendsAdd : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendsAdd", *_bindRes = "ui_friends/n_friendsadd";

    explicit friendsAdd(friendsScene& scene) : scene_(scene) {}
    void onAttach() override;
    void setFriendList(const Value& players);
    void refresh(); // marks the players who have already received a request

private:
    void addTyped();
    friendsScene& scene_;
    Value players_;
};

// Panel with information about one player. Its buttons depend on whether the player is a friend, wants to be one, or is
// a stranger.
class friendInfoInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendInfoInfo", *_bindRes = "ui_friends/n_friendsinfo";

    explicit friendInfoInfo(friendsScene& scene) : scene_(scene) {}
    void onAttach() override;
    void setPlayInfo(const Value& player, const Value& record, FriendRow kind);
    void refresh(); // called when the friend record of the shown player may have changed
    const Value& record() const { return record_; }

private:
    friendsScene& scene_;
    Value record_;
    FriendRow kind_{};
};

class friendsCountInfoUI : public baseUI {
public:
    explicit friendsCountInfoUI(Node* scene);
};
