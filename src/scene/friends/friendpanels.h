// What slides out beside the friends' list, and the box that tells how many friends one may have.
#pragma once

#include "scene/friends/friendsscene.h"

// By number, or among six whom the town suggests.
class friendsAdd : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendsAdd", *_bindRes = "ui_friends/n_friendsadd";

    explicit friendsAdd(friendsScene& scene) : scene_(scene) {}
    void onAttach() override;
    void setFriendList(const Value& players);
    void refresh(); // who has been asked meanwhile

private:
    void addTyped();
    friendsScene& scene_;
    Value players_;
};

// One of them, and what can be done with him.
class friendInfoInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendInfoInfo", *_bindRes = "ui_friends/n_friendsinfo";

    explicit friendInfoInfo(friendsScene& scene) : scene_(scene) {}
    void onAttach() override;
    void setPlayInfo(const Value& player, const Value& record, FriendRow kind);
    void refresh(); // his record may have changed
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
