// Lets simulated players talk, and react to what others do. Their lines are in the table `talk`, with different ones
// for each temper.
//
//   commentInWorld(realm, "boss.fell", Value::record({{"boss", "沉渊巫王"}, {"name", "阿柴"}}));   a few players comment on it
//
// A player doesn't repeat a line within a week, and nobody uses a line that another player has used in the last 20
// hours. Answers to private messages are an exception.
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// Lets a few simulated players comment on an event of the table `talk`. The fields of `what` fill the placeholders of
// their lines. `about` is the player whom the event is about, and who therefore stays silent.
void commentInWorld(Realm& realm, std::string_view event, const Value& what = {}, std::int64_t about = 0);
// Lets a few simulated members of a guild comment on an event. `guild` is the guild's id, and `members` has the ids of
// all members. commentAsMember() lets only the member `speaker` comment.
void commentInGuild(Realm& realm, const Value& guild, const Value& members, std::string_view event, const Value& what = {}, std::int64_t about = 0);
void commentAsMember(Realm& realm, const Value& guild, std::int64_t speaker, std::string_view event, const Value& what = {});

void answerInWorld(Realm& realm, std::int64_t from, std::string_view text); // lets simulated players answer a message
void answerInGuild(Realm& realm, const Value& guild, const Value& members, std::int64_t from, std::string_view text);

// --- reactions to one player; all of these do nothing if `who` is a real player ---
void reactToMessage(Realm& realm, std::int64_t who, std::int64_t from, std::string_view text);
void reactToFriendRequest(Realm& realm, std::int64_t who, std::int64_t by);
// Lets `who` react to an event of the table `talk`: "theyAsked" or "removed".
void reactToFriendshipChange(Realm& realm, std::int64_t who, std::int64_t by, std::string_view event);
void reactToGift(Realm& realm, std::int64_t who, std::int64_t from, const Value& item);

} // namespace server
