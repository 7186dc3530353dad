// The list on the friends screen. It has tabs for friends, friends in the player's guild, players who want to become
// friends, and strangers who have written.
#pragma once

#include "scene/friends/friendsscene.h"

class friendItem;

class friendList : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendList", *_bindRes = "ui_friends/n_friendslist";

    explicit friendList(friendsScene& scene) : scene_(scene) {}
    void onAttach() override;
    void refresh();
    void choose(std::string_view tab);
    void select(const Value& userId); // marks this player's row; if `userId` is missing, no row is marked
    // Names the buttons that open the panel for new friends. While it is open, they close it.
    void nameAddButtons(bool isPanelOpen);

private:
    void tapTab(std::string_view tab);
    Value rowsOf(std::string_view tab) const;
    std::string_view panelOf(std::string_view tab) const;
    void claimAll();
    Node& base() const { return getChildByName("PanelBase"); }

    friendsScene& scene_;
    std::string tab_ = "Friend";
    Value rows_ = Value::list(), selected_;
};

// A row of the list on the friends screen, with one player.
class friendItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "friendItem", *_bindRes = "ui_friends/n_frienditem";

    friendItem(friendsScene& scene, std::function<void(const Value& record)> tapped)
        : scene_(scene), tapped_(std::move(tapped))
    {
    }
    void onAttach() override;
    void setInfo(const Value& record, FriendRow kind, bool selected);

private:
    void showState();
    void showButtons();
    void glow(std::string_view place, const char* animation, bool shown);

    friendsScene& scene_;
    std::function<void(const Value&)> tapped_;
    Value record_;
    FriendRow kind_{};
};
