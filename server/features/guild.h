// Guilds. Their simulated members are active even when nobody is online: whenever code requests a guild, everything
// that has happened since the last time is simulated first. So callers always get the guild's current state. Members
// earn points, called DKP, with which they bid in the guild's auctions.
//
//   Guild guild = ownGuild(player); // refuses if the player is in no guild
//   guild.addDkp(player.record["UserID"].id(), 50);
//   guild.pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", 4}, {"id", guild.leader()}}));
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// Gives access to a guild. Copies of this object refer to the same guild.
struct Guild {
    Realm& realm;
    Value record; // server/saved-data.md explains its fields; missing if there is no such guild

    std::int64_t id() const { return record["id"].id(); }
    std::string name() const { return record["GongHuiName"].text(); }
    std::int64_t level() const { return record["Lev"].integer(); } // grows with the guild's activity
    double maxMembers() const;

    std::vector<std::int64_t> members() const; // including simulated players
    Value member(std::int64_t userId) const;   // {DKP, GongXianDu (activity), ...}; a missing value for others
    std::int64_t leader() const { return record["HuiZhangId"].id(); }
    bool isVice(std::int64_t userId) const;
    bool hasRealPlayers() const;

    // Returns whether the event that is being carried out or simulated happened in the last ten minutes. Older events
    // are not in the news.
    bool isEventRecent() const;

    void addDkp(std::int64_t userId, double dkp) const;
    void addActivity(double amount) const;
    // Sends a packet to all members who are online. `except` is the id of a member who doesn't get it.
    void pushToMembers(Command command, const Value& fields, std::int64_t except = 0) const;
    void reloadForMembers(std::int64_t except) const; // makes the clients of the members load the guild again
    // Makes simulated members comment on an event of the table `comment`. `details` has the words for the placeholders
    // in the comment. `subject` is the member whom the event is about, and who therefore stays silent. Events that are
    // simulated long after they happened get no comment.
    void comment(std::string_view event, const Value& details = {}, std::int64_t subject = 0) const;
    // Like comment(), but only the simulated member `speaker` comments.
    void commentAs(std::int64_t speaker, std::string_view event, const Value& details = {}) const;
    // Makes simulated members answer a chat message of the member `sender`.
    void answerMessage(std::int64_t sender, std::string_view text) const;
    void addMember(std::int64_t userId) const;
    void setLeader(std::int64_t userId) const;
    // Takes the rank of vice-leader from a member.
    void removeVice(std::int64_t userId) const;
    // Removes a member from the guild. If it was the leader, another member becomes the leader. A guild without members
    // is dissolved.
    void removeMember(std::int64_t userId) const;
    void eraseMember(std::int64_t userId) const; // like removeMember(), but doesn't change the player's own record
};

std::int64_t guildIdOf(Realm& realm, std::int64_t userId); // 0 if the player is in no guild
std::int64_t guildIdOf(const Player& player);
// Adds the player's guild to the player's record if it is missing there, because a damaged disk may have removed it.
void restoreMembership(const Player& player);
std::string guildNameOf(const Player& player); // "" if the player is in no guild
// Returns the player's guild. Refuses if the player is in no guild.
Guild ownGuild(const Player& player);
// Returns the guild with this id. Its `record` is missing if there is no such guild.
Guild findGuild(Realm& realm, const Value& id);
Guild createGuild(Player& leader, std::string_view name); // creates a guild; refuses a name that another guild has
std::vector<Guild> allGuilds(Realm& realm); // the most active first

double guildRule(Realm& realm, std::string_view name); // returns a value of the table `gilde`

} // namespace server
