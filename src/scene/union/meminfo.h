// Two boxes for a guild's members: the profile of another member, with the actions that the viewer's rank allows, and
// the list of players who have applied to join.
#pragma once

#include "scene/union/unionlobby.h"

class memInfo : public baseUI {
public:
    // Requests the player's data, and then opens the profile. `member` is the player's entry in the guild's record.
    // `expelled` is called when the viewer has expelled the player.
    static void open(Node& requester, unionScene& guildScene, const Value& member, std::function<void()> expelled = {});
    memInfo(unionScene& guildScene, const Value& player, const Value& member, std::function<void()> expelled);

    struct Permissions {
        bool lead = false; // make the member the guild's leader
        // Make the member a vice leader, or make a vice leader an ordinary member.
        bool appoint = false, dismiss = false;
        bool expel = false;
    };
    // Returns the actions that the viewer can take on the member `target`. Everybody can send friend requests, so these
    // are not included.
    static Permissions allowed(const Value& guild, const Value& viewer, const Value& target);

private:
    void showLineUp(const Value& heroes);
    void sendChange(const Value& request, std::string_view failed);
    Value id() const { return member_["id"]; }
    unionScene& guildScene_;
    Value member_;
    std::function<void()> expelled_;
};

std::string memberCountText(const Value& guild); // returns "(12/30)": the number of members, and how many there can be
std::string lastLoginText(double secondsAgo);

class unionRequest : public baseUI {
public:
    explicit unionRequest(unionLobby& lobby);
    void refresh();

private:
    void showTab(bool requests);
    void setIsOpen(int value); // 1: the leader must accept new members; 0: everybody can join
    void save();
    void sendDecisions(const Value& decisions);
    Value guild() const { return lobby_.guildScene().unionData; }
    Node& page(std::string_view name) const { return child(getChildByName("bg"), name); }

    unionLobby& lobby_;
    listViewEx* list_ = nullptr;
    int needsApproval_ = 0;
    bool hasAnswered_ = false; // an answer was sent, and the list still has to be loaded again
};
