// Guilds. A guild lives on while nobody looks: whoever asks for it gets it as of now, with all that its made-up members
// have done meanwhile.
//
//   Guild guild = ownGuild(player);              // refuses who is in none
//   guild.earn(player.record["UserID"].id(), 50); // DKP
//   guild.tell(CLI_GONGHUI_CHANGE, Value::record({{"state", 4}, {"id", guild.leader()}}));
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// A handle: copies are the same guild.
struct Guild {
    Realm& realm;
    Value record; // as guild.cpp tells; missing where there is no such guild

    std::int64_t id() const { return record["id"].id(); }
    std::string name() const { return record["GongHuiName"].text(); }
    std::int64_t level() const { return record["Lev"].integer(); } // grows with the guild's activity
    double room() const;                                           // how many members it may have

    std::vector<std::int64_t> members() const; // real and made-up ones
    Value member(std::int64_t userId) const;   // {DKP, GongXianDu, ...}; missing for others
    std::int64_t leader() const { return record["HuiZhangId"].id(); }
    bool isVice(std::int64_t userId) const;
    bool hasPlayers() const; // real ones

    void earn(std::int64_t userId, double dkp) const;
    void addActivity(double amount) const;
    void tell(Command command, const Value& fields, std::int64_t except = 0) const; // members who are there
    void renewed(std::int64_t except) const; // those who look at the guild read it again
    // Made-up members say something about it: an event of the table `talk`. Nobody speaks of himself, or of what has
    // happened while nobody looked.
    void talk(std::string_view event, const Value& what = {}, std::int64_t about = 0) const;
    void says(std::int64_t speaker, std::string_view event, const Value& what = {}) const;
    void hears(std::int64_t from, std::string_view text) const; // somebody answers
    void join(std::int64_t userId) const;
    void lead(std::int64_t userId) const;
    void dismiss(std::int64_t userId) const; // he was a vice-leader
    void leave(std::int64_t userId) const; // who leads is followed by somebody; without members it is no more
    void lose(std::int64_t userId) const;  // the same for one whose own record does not speak of it
};

std::int64_t guildIdOf(Realm& realm, std::int64_t userId); // 0 for none
std::int64_t guildIdOf(const Player& player);
void returnToGuild(const Player& player); // which still lists him, when a damaged disk has taken it from his record
std::string guildNameOf(const Player& player); // "" for none
Guild ownGuild(const Player& player);
Guild findGuild(Realm& realm, const Value& id);
Guild foundGuild(Player& leader, std::string_view name); // refuses a name that another one has
std::vector<Guild> allGuilds(Realm& realm); // the most active first

double guildRule(Realm& realm, std::string_view name); // of the table `gilde`

} // namespace server
