/*
 * Keeps friendships, friend requests, gifts and suggestions, and answers the client's commands for
 * them. A friendship or request is stored twice, in each player's `Friends` record under the
 * other's id, so code that changes one entry also looks up the other player and updates theirs.
 * Gifts and help rewards take a second path: `leaveParcel` stores them with the receiver, and
 * `takeParcels` later turns them into items. The code after a `refuse()` relies on that call not
 * returning.
 */
#include "server/features/friends.h"

#include "server/commands.h"
#include "server/features/simulatedchat.h"
#include "server/features/players.h"

#include "base/json.h"
#include "rules/commands.h"
#include "rules/friendship.h"
#include "rules/systems.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace server {

namespace {

// Results of a friend request that tell the client why it was refused.
enum { AlreadyKnown = 1, Missing = 2, Full = 3, LevelTooLow = 4 };
constexpr std::int64_t giftType = 26; // the `type` of gifts in the table `object`
constexpr int friendDeletionItem = 94; // the item that it usually costs to end a friendship

std::int64_t minLevel(Player& player)
{
    return player.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::FRIEND)["clickLevel"].integer();
}

// Creates the record on first use. The result refers to the stored data, so `set` on it changes
// the player's record.
Value friendsOf(Player& player) { return player.buff().ensureRecord("Friends"); }

// False for pending requests, which have an entry with `State` 0. Callers also pass missing
// entries and expect false.
bool isFriend(const Value& entry) { return entry["State"].integer() == 1; }

// Returns the number of friends whose roles still exist. The player's list shows only these friends.
std::int64_t friendCount(Player& player)
{
    std::int64_t count = 0;
    for (const Value& entry : friendsOf(player).items()) {
        const std::int64_t id = entry["UserID"].id();
        // Pending requests don't count. Simulated players are recognized by their id alone, and
        // other ids need an existing role.
        count += isFriend(entry) && (Population::isSimulated(id) || player.accounts.byRole(id).isRecord());
    }
    return count;
}

// Returns a friend's entry in the form that clients receive, with the friend's current name, level and so on. Returns a
// missing value if the friend's role no longer exists.
Value friendRecord(Player& player, const Value& entry)
{
    Player* const other = player.realm.find(entry["UserID"].id());
    if (!other)
        return {};
    // Cloned, because the display fields set below must not end up in the stored friendship.
    const Value details = briefRecord(*other), record = entry.clone();
    for (const char* field :
        {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "VipLev", "HuanHua", "GongHuiId", "LastTime"})
        record.set(field, details[field]);
    record.set("AccountID", 0);
    record.set("hash", "");
    return record;
}

// Restores a friendship that is missing in the player's record because of a damaged disk. `otherEntry` is the entry in
// the record of the other player, whose id is `otherId`.
void restoreFriendship(Player& player, const Value& otherId, const Value& otherEntry)
{
    // An existing entry is kept, even if it is only a request, so repeated calls change nothing.
    if (friendshipWith(player, otherId).isRecord())
        return;
    const Value entry = otherEntry.clone();
    // Each entry names the other player. The source entry names `player`, so its copy must name
    // `otherId`, while state, affinity and sponsor stay the same.
    entry.set("UserID", otherId.id());
    friendsOf(player).set(otherId.toText(), entry);
}

// Also repairs the other side: an entry that the other player's record lacks is copied there.
// Entries whose role is gone stay stored but are left out of the reply.
void list(Player& player, const Value&, const Value& reply)
{
    const Value friends = Value::list();
    for (const Value& entry : friendsOf(player).items()) {
        if (Player* const other = player.realm.find(entry["UserID"].id()); other && other != &player)
            restoreFriendship(*other, player.record["UserID"], entry);
        if (const Value record = friendRecord(player, entry); record.isRecord())
            friends.push(record);
    }
    reply.set("data", friends);
}

// --- becoming friends ---

void setFriendship(Player& player, const Value& other, const Value& sponsor, int state)
{
    // Writes one side only, so the caller does it for both players. An existing entry is replaced
    // as a whole, with affinity 0 and a new time.
    friendsOf(player).set(other.toText(),
        Value::record({{"UserID", other.id()}, {"State", state}, {"HaoGanDu", 0}, {"Sponsor", sponsor.id()},
            {"RequestTime", player.clock.now()}}));
}

void endFriendship(Player& player, const Value& request, const Value& reply)
{
    const Value id = request["dstId"], ownId = player.record["UserID"], friendship = friendshipWith(player, id);
    const Value record = friendRecord(player, friendship);
    if (!isFriend(friendship))
        refuse();
    // A friend whose role no longer exists has no record here, and ending that friendship costs
    // nothing. Any payment comes before the entries are removed.
    if (record.isRecord()
        && !friendship::canDeleteForFree(record, player.tables.rule("friendDeleteFreeHaoGanDu"),
            player.tables("friendFreeDelete"), player.clock.now()))
        player.pay(friendDeletionItem, 1);
    friendsOf(player).set(id.toText(), {});
    reply.set("srcPlayerId", ownId);
    reply.set("dstPlayerId", id);
    if (Player* const other = player.realm.find(id.id())) {
        friendsOf(*other).set(ownId.toText(), {});
        other->push(CLI_REMOVE_FRIEND, Value::record({{"srcPlayerId", ownId}, {"dstPlayerId", id}}));
        reactToFriendshipChange(player.realm, id.id(), ownId.id(), "removed");
    }
}

// --- gifts ---

Value parcels(Player& player, Parcel kind)
{
    // The kinds are kept apart because `takeParcels` unpacks them differently. The record around
    // them also holds the counter `last` for new ids.
    return player.buff().ensureRecord("Parcels").ensureRecord(kind == Parcel::Gift ? "Gifts" : "Helps");
}

void listParcels(Player& player, Parcel kind, const Value& reply)
{
    const Value parcelList = Value::list();
    for (const Value& parcel : parcels(player, kind).items())
        parcelList.insert(0, parcel); // the newest first
    reply.set("data", parcelList);
}

// Gives the player the contents of the requested parcels. The contents are read from the server's own record and not
// from the request, because a request can be forged. Each parcel can be taken once.
void takeParcels(Player& player, Parcel kind, const Value& request, const Value& reply)
{
    const Value available = parcels(player, kind), takenParcels = Value::list();
    for (const Value& entry : request["data"].items()) {
        const Value parcel = available[entry["id"].toText()];
        // Unknown ids are skipped, and the other requested parcels are still handed out.
        if (!parcel.isRecord())
            continue;
        // Removed before the contents are given, so an id that occurs twice in the request finds
        // nothing the second time.
        available.set(entry["id"].toText(), {});
        takenParcels.push(Value::record({{"id", parcel["id"]}, {"attach", parcel["attach"]}}));
        for (const Value& item : base::readJson(parcel["attach"].text()).value.items()) {
            // Help items are given as they are. A gift item is replaced by the contents of its
            // set, times the gift's count: a set row [7, 10] in a gift of 3 gives 30 of item 7.
            if (kind == Parcel::Help)
                player.give(item["id"], item["count"].number());
            else
                for (const Value& giftItem :
                    player.tables("propsSet", player.tables("object", item["id"])["addBuff"])["props"].items())
                    player.give(giftItem[0], giftItem[1].number() * item["count"].number());
        }
    }
    if (takenParcels.empty())
        refuse();
    reply.set("data", takenParcels);
}

// `data[0]` is a pair of a key in the sender's `PropData` and a count, so the item's id comes from
// the sender's record and not from the request.
void sendGift(Player& player, const Value& request, const Value& reply)
{
    const Value id = request["dstId"], ownId = player.record["UserID"], pair = request["data"][0];
    const Value entry = player.role()["PropData"][pair[0].toText()], item = player.row("object", entry["id"]);
    const auto count = player.count(pair[1]);
    if (!isFriend(friendshipWith(player, id)) || item["type"].integer() != giftType)
        refuse();
    player.pay(item["id"], count);
    // An `addAttri` of 10 and a count of 3 give 30. The same number is added to both entries,
    // which keeps them equal.
    const double affinity = item["addAttri"].number() * static_cast<double>(count);
    friendsOf(player)[id.toText()].add("HaoGanDu", affinity);
    player.reportDeed(Deed::SendGift, static_cast<double>(count), item["id"]);
    const Value change = Value::record({{"srcPlayerId", ownId}, {"dstPlayerId", id}, {"addHaoGanDu", affinity}});
    for (const auto& [field, value] : change.fields())
        reply.set(field, value);
    // The receiver's side changes only if their own record has the friendship too.
    if (Player* const other = player.realm.find(id.id()); other && isFriend(friendshipWith(*other, ownId))) {
        friendsOf(*other)[ownId.toText()].add("HaoGanDu", affinity);
        leaveParcel(*other, Parcel::Gift, ownId, Value::list({Value::record({{"id", item["id"]}, {"count", count}})}));
        other->push(CLI_SEND_FRIEND_LIWU, change.clone());
        reactToGift(player.realm, id.id(), ownId.id(), item["id"]);
    }
}

// --- online players and suggestions ---

bool isPlayerOnline(Realm& realm, std::int64_t id)
{
    // The population decides whether simulated players are online. For other ids, `find` can also
    // return a player who is offline, hence the second check below.
    if (Population::isSimulated(id))
        return realm.population.isOnline(id);
    const Player* const other = realm.find(id);
    return other && isOnline(*other);
}

// The keys of the request's `players` are the ids. Ids beyond the limit are absent from the reply,
// not reported as offline.
void checkOnline(Player& player, const Value& request, const Value& reply)
{
    constexpr std::size_t maxPlayers = 500;
    const Value players = Value::record();
    for (const Value& id : request["players"].keysById())
        if (players.size() < maxPlayers)
            players.set(id, isPlayerOnline(player.realm, id.id()) ? 1 : 0);
    reply.set("players", players);
}

// Suggests players who are not friends yet: online players first, then those of a similar level. No player is suggested
// a second time before all players have been suggested once.
void suggest(Player& player, const Value&, const Value& reply)
{
    constexpr std::size_t maxSuggestions = 6;
    constexpr double similarLevels = 5;
    std::vector<std::pair<std::array<double, 3>, std::int64_t>> candidates;
    // Leaves out the player, roles below the minimum level, and roles with an entry in the
    // player's record, which includes pending requests.
    const auto addCandidate = [&, minimum = minLevel(player)](std::int64_t id, std::int64_t level) {
        if (id != player.record["UserID"].id() && level >= minimum && friendshipWith(player, id).missing()) {
            const double levelDifference = std::abs(static_cast<double>(level - player.level()));
            // Arrays compare element by element. For a player of level 40, an online role of level
            // 36 gets 0 and floor(4 / 5) = 0, an online role of level 47 gets 0 and floor(7 / 5) =
            // 1, and an offline role gets 1 and comes after both. The random value mixes roles
            // that are otherwise equal.
            const std::array<double, 3> order{isPlayerOnline(player.realm, id) ? 0.0 : 1.0,
                std::floor(levelDifference / similarLevels), player.random.between(0, 1)};
            candidates.emplace_back(order, id);
        }
    };
    for (const Value& role : player.accounts.roles())
        addCandidate(role["UserID"].id(), role["RoleData"]["Lev"].integer());
    for (const std::int64_t id : player.realm.population.all())
        addCandidate(id, player.realm.population.levelOf(id));
    const Value suggested = player.record.ensureList("Suggested");
    const auto isNew = [&suggested](const auto& candidate) { return suggested.indexOf(candidate.second) < 0; };
    // With fewer than six new candidates, the history is cleared and all compete again. If 15 of
    // 20 were suggested before, the 5 new ones are not enough, and all 20 stay.
    if (static_cast<std::size_t>(std::ranges::count_if(candidates, isNew)) >= maxSuggestions)
        std::erase_if(candidates, std::not_fn(isNew));
    else
        suggested.clear();
    std::ranges::sort(candidates);
    const Value list = Value::list();
    for (std::size_t at = 0; at < std::min(maxSuggestions, candidates.size()); ++at) {
        suggested.push(candidates[at].second);
        list.push(friendRecord(player,
            Value::record({{"UserID", candidates[at].second}, {"State", 0}, {"HaoGanDu", 0}})));
    }
    reply.set("data", list);
}

} // namespace

// Unlike `friendsOf`, this doesn't create the `Friends` record when it is missing.
Value friendshipWith(Player& player, const Value& other) { return player.buff()["Friends"][other.toText()]; }

void restoreFriendships(Player& player)
{
    // Searches from the other side: an entry about this player in a simulated player's stored role
    // is mirrored into the player's record.
    for (const std::int64_t otherId : player.realm.population.all()) {
        const Value friendships = player.accounts.byId(otherId)["roles"][0]["DataBuff"]["Friends"];
        if (const Value otherEntry = friendships[player.record["UserID"].toText()]; otherEntry.isRecord())
            restoreFriendship(player, otherId, otherEntry);
    }
}

bool hasRoomForFriends(Player& player)
{
    // Pending requests take no room. With a limit of 50, a player with 49 friends has room and one
    // with 50 has none.
    return friendCount(player) < static_cast<std::int64_t>(player.vip("friendsNumMax"));
}

// If the other player has already asked, this request counts as an acceptance and both entries get
// `State` 1, otherwise 0. The checks come before the first change, so a refusal leaves both
// records as they were.
void sendFriendRequest(Player& player, const Value& otherId)
{
    constexpr std::size_t maxRequests = 100;
    Player* const other = player.realm.find(otherId.id());
    if (!other || other == &player)
        refuse(Missing);
    // Takes the id from the player's record, because the request may have it as a string.
    const Value ownId = player.record["UserID"], id = other->record["UserID"];
    if (other->level() < minLevel(player))
        refuse(LevelTooLow);
    const Value friendship = friendshipWith(player, id);
    // `Sponsor` tells who asked. If it is the player's own id, they have already asked, and the
    // request is refused like one to an existing friend.
    const bool hasRequestFromOther = friendship.isRecord() && !isFriend(friendship) && friendship["Sponsor"] == id;
    if (friendship.isRecord() && !hasRequestFromOther)
        refuse(AlreadyKnown);
    // The last condition counts the receiver's entries including requests. With a limit of 50
    // friends, 150 entries still pass and 151 are refused.
    if (!hasRoomForFriends(player) || !hasRoomForFriends(*other)
        || friendsOf(*other).size() > maxRequests + static_cast<std::size_t>(other->vip("friendsNumMax")))
        refuse(Full);
    // Both entries name the same sponsor, because `answerFriendRequest` uses it to tell who may
    // answer.
    for (const auto& [friend_, otherFriend] : {std::pair{&player, id}, {other, ownId}})
        setFriendship(*friend_, otherFriend, hasRequestFromOther ? id : ownId, hasRequestFromOther ? 1 : 0);
    // Built after both entries are written, because it shows the new entry from the receiver's
    // side.
    other->push(CLI_REQUEST_FRIEND, Value::record({{"data", friendRecord(*other, friendshipWith(*other, ownId))}}));
    hasRequestFromOther ? reactToFriendshipChange(player.realm, id.id(), ownId.id(), "theyAsked")
                        : reactToFriendRequest(player.realm, id.id(), ownId.id());
}

void answerFriendRequest(Player& player, const Value& id, bool accepts)
{
    const Value ownId = player.record["UserID"], friendship = friendshipWith(player, id);
    Player* const other = player.realm.find(id.id());
    // Only the receiver of a pending request can answer it. Declining needs neither room nor an
    // existing sender, so requests from deleted roles can still be cleared.
    if (!friendship.isRecord() || isFriend(friendship) || !(friendship["Sponsor"] == id)
        || (accepts && (!other || !hasRoomForFriends(player) || !hasRoomForFriends(*other))))
        refuse();
    const auto applyAnswer = [accepts](Player& receiver, const Value& sender) {
        // Accepting changes only `State`, so the sponsor and request time remain. Declining
        // removes the entry, after which a new request is possible.
        accepts ? friendsOf(receiver)[sender.toText()].set("State", 1) : friendsOf(receiver).set(sender.toText(), {});
    };
    applyAnswer(player, id);
    // The player's own entry is settled by now. Without an entry on the other side, there is
    // nothing to change or report there.
    if (!other || !friendshipWith(*other, ownId).isRecord())
        return;
    applyAnswer(*other, ownId);
    other->push(CLI_REPLY_FRIEND,
        Value::record({{"srcPlayerId", ownId}, {"dstPlayerId", id}, {"allow", accepts ? 1 : 0}}));
    if (accepts)
        reactToFriendshipChange(player.realm, id.id(), ownId.id(), "theyAsked");
}

void addAffinity(Player& player, const Value& other, double affinity)
{
    const Value ownId = player.record["UserID"];
    if (!isFriend(friendshipWith(player, other)))
        return;
    friendsOf(player)[other.toText()].add("HaoGanDu", affinity);
    // The two messages are mirrored: each receiver is the `dstPlayerId` of their own message, with
    // the friend as the source.
    player.push(CLI_SEND_FRIEND_LIWU,
        Value::record({{"srcPlayerId", other}, {"dstPlayerId", ownId}, {"addHaoGanDu", affinity}}));
    if (Player* const otherPlayer = player.realm.find(other.id());
        otherPlayer && isFriend(friendshipWith(*otherPlayer, ownId))) {
        friendsOf(*otherPlayer)[ownId.toText()].add("HaoGanDu", affinity);
        otherPlayer->push(CLI_SEND_FRIEND_LIWU,
            Value::record({{"srcPlayerId", ownId}, {"dstPlayerId", other}, {"addHaoGanDu", affinity}}));
    }
}

void leaveParcel(Player& player, Parcel kind, const Value& from, const Value& items)
{
    constexpr std::size_t maxParcels = 100;
    const Value available = parcels(player, kind);
    // Both kinds share this counter, so an id is unique across them and later parcels have higher
    // ids.
    const double id = player.buff().ensureRecord("Parcels").add("last", 1);
    available.set(Value(id).toText(),
        Value::record({{"id", id}, {"from", from.id()}, {"attach", base::writeJson(items)}, {"hash", ""},
            {"recvtime", player.clock.now()}}));
    // The 101st parcel of a kind pushes out the one with the lowest id, even if it was not taken.
    while (available.size() > maxParcels)
        available.set(available.keysById().front(), {});
}

const Feature friends([] {
    onCommand(CLI_LOAD_FRIEND_LIST, list);
    onCommand(CLI_REQUEST_FRIEND, [](Player& player, const Value& request, const Value& reply) {
        sendFriendRequest(player, request["dstId"]);
        reply.set("data", friendRecord(player, friendshipWith(player, request["dstId"])));
    });
    onCommand(CLI_REPLY_FRIEND, [](Player& player, const Value& request, const Value& reply) {
        // Values other than 1 decline. The reply is filled here because `answerFriendRequest` only
        // notifies the other player.
        const bool accepts = request["allow"].integer() == 1;
        answerFriendRequest(player, request["dstId"], accepts);
        reply.set("srcPlayerId", player.record["UserID"]);
        reply.set("dstPlayerId", request["dstId"]);
        reply.set("allow", accepts ? 1 : 0);
    });
    onCommand(CLI_REMOVE_FRIEND, endFriendship);
    onCommand(CLI_SEND_FRIEND_LIWU, sendGift);
    onCommand(CLI_CHECK_ONLINE, checkOnline);
    onCommand(CLI_GET_TUIJIAN_FRIEND, suggest);
    onCommand(CLI_LOAD_LIWU_LIST,
        [](Player& player, const Value&, const Value& reply) { listParcels(player, Parcel::Gift, reply); });
    onCommand(CLI_LOAD_RICHANG_JL_LIST,
        [](Player& player, const Value&, const Value& reply) { listParcels(player, Parcel::Help, reply); });
    onCommand(CLI_TQ_LIWU, [](Player& player, const Value& request, const Value& reply) {
        takeParcels(player, Parcel::Gift, request, reply);
    });
    onCommand(CLI_TQ_RICHANG_JL, [](Player& player, const Value& request, const Value& reply) {
        takeParcels(player, Parcel::Help, request, reply);
    });
});

} // namespace server
