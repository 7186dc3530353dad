// The friends screen. It shows a list of players and, beside the list, one panel that slides out. The list and the
// panels call the screen's functions, which send the requests to the server.
#pragma once

#include "progress/friends.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class chatUI;
class friendInfoInfo;
class friendList;
class friendsAdd;
class friendsGiftGivePackUI;
class getAwardSource;
class otherPlayInfo;

// The kinds of rows in the lists of players. The information panel beside the list uses the same kinds.
enum class FriendRow {
    Friend = 1,
    Sent,     // has written to the user, but has not answered the user's friend request yet
    Received, // waits for an answer to a friend request
    Other,    // any other player; no list shows them
    Stranger  // is not a friend, but has written to the user
};

class friendsScene : public baseScene {
public:
    friendsScene();
    void onEnter() override;
    void update(double dt) override;

    void talk(const Value& userId);
    void showInfo(const Value& record, FriendRow kind);
    void toggleAdd();
    void showLimits();
    void openGiftBox(const Value& record);
    void request(const Value& userId);
    void confirmFriendRequest(const Value& userId, const Value& name);
    void answerRequest(const Value& userId, bool allow);
    void confirmFriendshipEnd(const Value& record); // ends a friendship after the player has confirmed it
    void claimParcels(friends::Parcel kind, const Value& entries);
    void removeStranger(const Value& userId);
    void requestSuggestions(); // requests new suggestions for the panel that finds friends

    bool isOnline(const Value& userId) const { return online_[userId.toText()].integer() == 1; }
    // Returns players who have sent messages to the player, but are not the player's friends. Their records have the
    // same fields as those of friends.
    const Value& strangers() const;
    void refresh();

private:
    void showSide(Node& side);
    void hideSide();
    bool isShown(const Node& side) const { return sidePanel_.get() == &side; }
    void load(); // requests the friends, and the gifts and payments that they have sent
    void poll();
    void loadStrangers();
    void receive(const Value& packet);
    void handleRequestAnswer(const Value& packet);
    void handleFriendshipEnd(const Value& packet);
    void endFriendship(const Value& record);
    void showMessage(const std::string& text);
    Node& content(std::string_view name) const { return child(getChildByName("content"), name); }

    friendList& list_;
    friendInfoInfo& info_;
    friendsAdd& add_;
    chatUI& chat_;
    otherPlayInfo& card_;
    getAwardSource& receivedItems_;
    Weak<friendsGiftGivePackUI> gift_;
    Weak<Node> sidePanel_; // the open panel beside the list, or null
    bool sliding_ = false, hasJustEntered_ = false;
    double secondsSincePoll_ = 0;
    Value online_ = Value::record();
};
