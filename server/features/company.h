// What made-up players say and do with others, each in his own temper: lines of the table `talk`.
//
//   worldHears(realm, "boss.fell", Value::record({{"boss", "沉渊巫王"}, {"name", "阿柴"}}));   a few say something about it
//
// Nobody says the same thing twice within a week, and nobody repeats within a day what another has said.
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// An event of the table in its channel; the words that it fills are fields of `what`. Nobody speaks of himself: `about`
// is whom it is about, who stays silent then. With `speaker`, he says it.
void worldHears(Realm& realm, std::string_view event, const Value& what = {}, std::int64_t about = 0);
// The same in a guild, of whose members (ids) some are made up; `guild` is its id.
void guildHears(Realm& realm, const Value& guild, const Value& members, std::string_view event, const Value& what = {}, std::int64_t about = 0);
void guildLine(Realm& realm, const Value& guild, std::int64_t speaker, std::string_view event, const Value& what = {});

void hearsInWorld(Realm& realm, std::int64_t from, std::string_view text); // somebody answers who knows
void hearsInGuild(Realm& realm, const Value& guild, const Value& members, std::int64_t from, std::string_view text);

// --- towards one player; nothing happens when `who` is a real one ---
void hearsPrivately(Realm& realm, std::int64_t who, std::int64_t from, std::string_view text);
void isAskedToBeFriend(Realm& realm, std::int64_t who, std::int64_t by);
void friendshipChanged(Realm& realm, std::int64_t who, std::int64_t by, std::string_view event); // of the table: "theyAsked", "removed"
void getsGift(Realm& realm, std::int64_t who, std::int64_t from, const Value& item);

} // namespace server
