// Guilds. Their simulated members are active even when nobody is online: whenever code requests a guild, everything
// that has happened since the last time is simulated first. So callers always get the guild's current state. Members
// earn points, called DKP, with which they bid in the guild's auctions.
//
//   Guild guild = ownGuild(player);              // refuses if the player is in no guild
//   guild.addDkp(player.record["UserID"].id(), 50); // DKP
//   guild.pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", 4}, {"id", guild.leader()}}));
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// A handle: copies refer to the same guild.
struct Guild {
    Realm& realm;
    Value record; // its fields are described in guild.cpp; missing if there is no such guild

    std::int64_t id() const { return record["id"].id(); }
    std::string name() const { return record["GongHuiName"].text(); }
    std::int64_t level() const { return record["Lev"].integer(); } // grows with the guild's activity
    double maxMembers() const;                                           // the maximum number of members

    std::vector<std::int64_t> members() const; // including simulated players
    Value member(std::int64_t userId) const;   // {DKP, GongXianDu, ...}; missing if the player is no member
    std::int64_t leader() const { return record["HuiZhangId"].id(); }
    bool isVice(std::int64_t userId) const;
    bool hasRealPlayers() const; // whether real players are members

    void addDkp(std::int64_t userId, double dkp) const;
    void addActivity(double amount) const;
    // Sends a packet to all members who are online.
    void pushToMembers(Command command, const Value& fields, std::int64_t except = 0) const;
    void reloadForMembers(std::int64_t except) const; // makes the members' clients load the guild again
    // Lets simulated members comment on an event of the table `comment`. `about` is the member whom the event is about,
    // and who therefore stays silent. Events that are simulated long after they happened get no comment.
    void comment(std::string_view event, const Value& what = {}, std::int64_t about = 0) const;
    void commentAs(std::int64_t speaker, std::string_view event, const Value& what = {}) const;
    void answerMessage(std::int64_t from, std::string_view text) const; // lets simulated members answer a chat message
    void addMember(std::int64_t userId) const;
    void setLeader(std::int64_t userId) const;
    void removeVice(std::int64_t userId) const; // takes the rank of vice-leader from a member
    // Removes a member from the guild. If it was the leader, another member takes over. A guild without members is
    // dissolved.
    void removeMember(std::int64_t userId) const;
    void eraseMember(std::int64_t userId) const; // like removeMember(), but doesn't change the player's own record
};

std::int64_t guildIdOf(Realm& realm, std::int64_t userId); // 0 for none
std::int64_t guildIdOf(const Player& player);
// Restores a membership that a damaged disk has removed from the player's record.
void restoreMembership(const Player& player);
std::string guildNameOf(const Player& player); // "" for none
Guild ownGuild(const Player& player);
Guild findGuild(Realm& realm, const Value& id);
Guild createGuild(Player& leader, std::string_view name); // creates a guild; refuses a name that another guild has
std::vector<Guild> allGuilds(Realm& realm); // the most active first

double guildRule(Realm& realm, std::string_view name); // a value of the table `gilde`

} // namespace server
