// Makes simulated players talk, and react to what others do. Their lines are in the table `talk`, which has different
// lines for each temper (the character of a player).
//
//   commentInWorld(realm, "boss.fell", Value::record({{"boss", "沉渊巫王"}, {"name", "阿柴"}}));   a few players comment on it
//
// A player doesn't repeat a line within a week, and nobody uses a line that another player has used in the last 20
// hours. Answers to private messages can be repeated sooner.
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

// Makes a few simulated players comment on an event of the table `talk`. The fields of `details` fill the placeholders
// of their lines. `subject` is the player whom the event is about, and who therefore stays silent.
void commentInWorld(Realm& realm, std::string_view event, const Value& details = {}, std::int64_t subject = 0);
// Makes a few simulated members of a guild comment on an event. `guild` is the guild's id, and `members` has the ids of
// all members. With commentAsMember(), only the member `speaker` comments.
void commentInGuild(Realm& realm, const Value& guild, const Value& members, std::string_view event,
    const Value& details = {}, std::int64_t subject = 0);
void commentAsMember(Realm& realm, const Value& guild, std::int64_t speaker, std::string_view event,
    const Value& details = {});

// Makes simulated players answer a message.
void answerInWorld(Realm& realm, std::int64_t sender, std::string_view text);
void answerInGuild(Realm& realm, const Value& guild, const Value& members, std::int64_t sender, std::string_view text);

// --- reactions of a simulated player to another player ---
// These functions do nothing if `simulatedId` is a real player.
void reactToMessage(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, std::string_view text);
void reactToFriendRequest(Realm& realm, std::int64_t simulatedId, std::int64_t playerId);
// Sends a private message from the simulated player to the player. `event` is "theyAsked" if the player has accepted
// the simulated player's friend request, and "removed" if the player has ended the friendship.
void reactToFriendshipChange(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, std::string_view event);
void reactToGift(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, const Value& item);

} // namespace server
