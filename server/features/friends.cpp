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

enum { Known = 1, Missing = 2, Full = 3, LevelTooLow = 4 };
constexpr std::int64_t giftKind = 26; // the `type` of gifts in the table `object`
constexpr int friendDeletionItem = 94;

std::int64_t minLevel(Player& player) { return player.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::FRIEND)["clickLevel"].integer(); }

Value friendsOf(Player& player) { return player.buff().ensureRecord("Friends"); }

bool isFriend(const Value& relation) { return relation["State"].integer() == 1; }

std::int64_t friendCount(Player& player)
{
    std::int64_t many = 0;
    for (const Value& one : friendsOf(player).items())
        many += isFriend(one);
    return many;
}

// Returns a friend's entry in the form that clients receive, with the friend's current name, level and so on. Missing
// if the friend's role no longer exists.
Value friendRecord(Player& player, const Value& relation)
{
    Player* const other = player.realm.find(relation["UserID"].id());
    if (!other)
        return {};
    const Value about = briefRecord(*other), record = relation.clone();
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "VipLev", "HuanHua", "GongHuiId", "LastTime"})
        record.set(field, about[field]);
    record.set("AccountID", 0);
    record.set("hash", "");
    return record;
}

// Restores a friendship that is missing in the player's record because of a damaged disk. `relation` is the entry in
// the record of the other player, whose id is `of`.
void restoreFriendship(Player& player, const Value& of, const Value& relation)
{
    if (friendshipWith(player, of).isRecord())
        return;
    const Value same = relation.clone();
    same.set("UserID", of.id());
    friendsOf(player).set(of.toText(), same);
}

void list(Player& player, const Value&, const Value& reply)
{
    const Value all = Value::list();
    for (const Value& one : friendsOf(player).items()) {
        if (Player* const other = player.realm.find(one["UserID"].id()); other && other != &player)
            restoreFriendship(*other, player.record["UserID"], one);
        if (const Value record = friendRecord(player, one); record.isRecord())
            all.push(record);
    }
    reply.set("data", all);
}

// --- becoming friends ---

void setFriendship(Player& player, const Value& other, const Value& sponsor, int state)
{
    friendsOf(player).set(other.toText(),
        Value::record({{"UserID", other.id()}, {"State", state}, {"HaoGanDu", 0}, {"Sponsor", sponsor.id()}, {"RequestTime", player.clock.now()}}));
}

void endFriendship(Player& player, const Value& asked, const Value& reply)
{
    const Value id = asked["dstId"], own = player.record["UserID"], relation = friendshipWith(player, id), record = friendRecord(player, relation);
    if (!isFriend(relation))
        refuse();
    if (record.isRecord() && !friendship::canDeleteForFree(record, player.tables.rule("friendDeleteFreeHaoGanDu"), player.tables("friendFreeDelete"), player.clock.now()))
        player.pay(friendDeletionItem, 1);
    friendsOf(player).set(id.toText(), {});
    reply.set("srcPlayerId", own);
    reply.set("dstPlayerId", id);
    if (Player* const other = player.realm.find(id.id())) {
        friendsOf(*other).set(own.toText(), {});
        other->push(CLI_REMOVE_FRIEND, Value::record({{"srcPlayerId", own}, {"dstPlayerId", id}}));
        reactToFriendshipChange(player.realm, id.id(), own.id(), "removed");
    }
}

// --- gifts ---

Value parcels(Player& player, Parcel kind) { return player.buff().ensureRecord("Parcels").ensureRecord(kind == Parcel::Gift ? "Gifts" : "Helps"); }

void listParcels(Player& player, Parcel kind, const Value& reply)
{
    const Value all = Value::list();
    for (const Value& one : parcels(player, kind).items())
        all.insert(0, one); // the newest first
    reply.set("data", all);
}

// Gives the player the contents of the requested parcels. The contents are read from the server's own record and not
// from the request, which could be forged. Each parcel can be taken once.
void takeParcels(Player& player, Parcel kind, const Value& asked, const Value& reply)
{
    const Value waiting = parcels(player, kind), taken = Value::list();
    for (const Value& one : asked["data"].items()) {
        const Value parcel = waiting[one["id"].toText()];
        if (!parcel.isRecord())
            continue;
        waiting.set(one["id"].toText(), {});
        taken.push(Value::record({{"id", parcel["id"]}, {"attach", parcel["attach"]}}));
        for (const Value& thing : base::readJson(parcel["attach"].text()).value.items()) {
            if (kind == Parcel::Help)
                player.give(thing["id"], thing["count"].number());
            else
                for (const Value& part : player.tables("propsSet", player.tables("object", thing["id"])["addBuff"])["props"].items())
                    player.give(part[0], part[1].number() * thing["count"].number());
        }
    }
    if (taken.empty())
        refuse();
    reply.set("data", taken);
}

void sendGift(Player& player, const Value& asked, const Value& reply)
{
    const Value id = asked["dstId"], own = player.record["UserID"], pair = asked["data"][0];
    const Value entry = player.role()["PropData"][pair[0].toText()], item = player.row("object", entry["id"]);
    const auto many = player.count(pair[1]);
    if (!isFriend(friendshipWith(player, id)) || item["type"].integer() != giftKind)
        refuse();
    player.pay(item["id"], many);
    const double affinity = item["addAttri"].number() * static_cast<double>(many);
    friendsOf(player)[id.toText()].add("HaoGanDu", affinity);
    player.reportDeed(Deed::SendGift, static_cast<double>(many), item["id"]);
    const Value news = Value::record({{"srcPlayerId", own}, {"dstPlayerId", id}, {"addHaoGanDu", affinity}});
    for (const auto& [field, value] : news.fields())
        reply.set(field, value);
    if (Player* const other = player.realm.find(id.id()); other && isFriend(friendshipWith(*other, own))) {
        friendsOf(*other)[own.toText()].add("HaoGanDu", affinity);
        leaveParcel(*other, Parcel::Gift, own, Value::list({Value::record({{"id", item["id"]}, {"count", many}})}));
        other->push(CLI_SEND_FRIEND_LIWU, news.clone());
        reactToGift(player.realm, id.id(), own.id(), item["id"]);
    }
}

// --- online players and suggestions ---

bool isPlayerOnline(Realm& realm, std::int64_t id)
{
    if (Population::isSimulated(id))
        return realm.population.isOnline(id);
    const Player* const other = realm.find(id);
    return other && isOnline(*other);
}

void checkOnline(Player& player, const Value& asked, const Value& reply)
{
    constexpr std::size_t most = 500;
    const Value players = Value::record();
    for (const Value& id : asked["players"].keysById())
        if (players.size() < most)
            players.set(id, isPlayerOnline(player.realm, id.id()) ? 1 : 0);
    reply.set("players", players);
}

// Suggests players who are not friends yet: online players first, then those of a similar level. Nobody is suggested a
// second time until everybody has been suggested once.
void suggest(Player& player, const Value&, const Value& reply)
{
    constexpr std::size_t many = 6;
    constexpr double near = 5;
    std::vector<std::pair<std::array<double, 3>, std::int64_t>> all;
    const auto consider = [&, least = minLevel(player)](std::int64_t id, std::int64_t level) {
        if (id != player.record["UserID"].id() && level >= least && friendshipWith(player, id).missing())
            all.push_back({{isPlayerOnline(player.realm, id) ? 0.0 : 1.0, std::floor(std::abs(static_cast<double>(level - player.level())) / near), player.random.between(0, 1)}, id});
    };
    for (const Value& role : player.accounts.roles())
        consider(role["UserID"].id(), role["RoleData"]["Lev"].integer());
    for (const std::int64_t id : player.realm.population.all())
        consider(id, player.realm.population.levelOf(id));
    const Value named = player.record.ensureList("Suggested");
    const auto isNew = [&named](const auto& one) { return named.indexOf(one.second) < 0; };
    if (static_cast<std::size_t>(std::ranges::count_if(all, isNew)) >= many)
        std::erase_if(all, std::not_fn(isNew));
    else
        named.clear();
    std::ranges::sort(all);
    const Value list = Value::list();
    for (std::size_t at = 0; at < std::min(many, all.size()); ++at) {
        named.push(all[at].second);
        list.push(friendRecord(player, Value::record({{"UserID", all[at].second}, {"State", 0}, {"HaoGanDu", 0}})));
    }
    reply.set("data", list);
}

} // namespace

Value friendshipWith(Player& player, const Value& other) { return player.buff()["Friends"][other.toText()]; }

void restoreFriendships(Player& player)
{
    for (const std::int64_t person : player.realm.population.all())
        if (const Value relation = player.accounts.byId(person)["roles"][0]["DataBuff"]["Friends"][player.record["UserID"].toText()]; relation.isRecord())
            restoreFriendship(player, person, relation);
}

bool hasRoomForFriends(Player& player) { return friendCount(player) < static_cast<std::int64_t>(player.vip("friendsNumMax")); }

void sendFriendRequest(Player& player, const Value& asked)
{
    constexpr std::size_t mostRequests = 100;
    Player* const other = player.realm.find(asked.id());
    if (!other || other == &player)
        refuse(Missing);
    // Takes the id from the player's record, because the request may have it as a string.
    const Value own = player.record["UserID"], id = other->record["UserID"];
    if (other->level() < minLevel(player))
        refuse(LevelTooLow);
    const Value before = friendshipWith(player, id);
    const bool wasAsked = before.isRecord() && !isFriend(before) && before["Sponsor"] == id;
    if (before.isRecord() && !wasAsked)
        refuse(Known);
    if (!hasRoomForFriends(player) || !hasRoomForFriends(*other) || friendsOf(*other).size() > mostRequests + static_cast<std::size_t>(other->vip("friendsNumMax")))
        refuse(Full);
    for (const auto& [one, theOther] : {std::pair{&player, id}, {other, own}})
        setFriendship(*one, theOther, wasAsked ? id : own, wasAsked ? 1 : 0);
    other->push(CLI_REQUEST_FRIEND, Value::record({{"data", friendRecord(*other, friendshipWith(*other, own))}}));
    wasAsked ? reactToFriendshipChange(player.realm, id.id(), own.id(), "theyAsked") : reactToFriendRequest(player.realm, id.id(), own.id());
}

void answerFriendRequest(Player& player, const Value& id, bool accepts)
{
    const Value own = player.record["UserID"], relation = friendshipWith(player, id);
    Player* const other = player.realm.find(id.id());
    if (!relation.isRecord() || isFriend(relation) || !(relation["Sponsor"] == id) || (accepts && (!other || !hasRoomForFriends(player) || !hasRoomForFriends(*other))))
        refuse();
    const auto settle = [accepts](Player& one, const Value& theOther) {
        accepts ? friendsOf(one)[theOther.toText()].set("State", 1) : friendsOf(one).set(theOther.toText(), {});
    };
    settle(player, id);
    if (!other || !friendshipWith(*other, own).isRecord())
        return;
    settle(*other, own);
    other->push(CLI_REPLY_FRIEND, Value::record({{"srcPlayerId", own}, {"dstPlayerId", id}, {"allow", accepts ? 1 : 0}}));
    if (accepts)
        reactToFriendshipChange(player.realm, id.id(), own.id(), "theyAsked");
}

void addAffinity(Player& player, const Value& other, double affinity)
{
    const Value own = player.record["UserID"];
    if (!isFriend(friendshipWith(player, other)))
        return;
    friendsOf(player)[other.toText()].add("HaoGanDu", affinity);
    player.push(CLI_SEND_FRIEND_LIWU, Value::record({{"srcPlayerId", other}, {"dstPlayerId", own}, {"addHaoGanDu", affinity}}));
    if (Player* const friendly = player.realm.find(other.id()); friendly && isFriend(friendshipWith(*friendly, own))) {
        friendsOf(*friendly)[own.toText()].add("HaoGanDu", affinity);
        friendly->push(CLI_SEND_FRIEND_LIWU, Value::record({{"srcPlayerId", own}, {"dstPlayerId", other}, {"addHaoGanDu", affinity}}));
    }
}

void leaveParcel(Player& player, Parcel kind, const Value& from, const Value& things)
{
    constexpr std::size_t most = 100;
    const Value waiting = parcels(player, kind);
    const double id = player.buff().ensureRecord("Parcels").add("last", 1);
    waiting.set(Value(id).toText(), Value::record({{"id", id}, {"from", from.id()}, {"attach", base::writeJson(things)}, {"hash", ""}, {"recvtime", player.clock.now()}}));
    while (waiting.size() > most)
        waiting.set(waiting.keysById().front(), {});
}

const Feature friends([] {
    onCommand(CLI_LOAD_FRIEND_LIST, list);
    onCommand(CLI_REQUEST_FRIEND, [](Player& player, const Value& asked, const Value& reply) {
        sendFriendRequest(player, asked["dstId"]);
        reply.set("data", friendRecord(player, friendshipWith(player, asked["dstId"])));
    });
    onCommand(CLI_REPLY_FRIEND, [](Player& player, const Value& asked, const Value& reply) {
        const bool accepts = asked["allow"].integer() == 1;
        answerFriendRequest(player, asked["dstId"], accepts);
        reply.set("srcPlayerId", player.record["UserID"]);
        reply.set("dstPlayerId", asked["dstId"]);
        reply.set("allow", accepts ? 1 : 0);
    });
    onCommand(CLI_REMOVE_FRIEND, endFriendship);
    onCommand(CLI_SEND_FRIEND_LIWU, sendGift);
    onCommand(CLI_CHECK_ONLINE, checkOnline);
    onCommand(CLI_GET_TUIJIAN_FRIEND, suggest);
    onCommand(CLI_LOAD_LIWU_LIST, [](Player& player, const Value&, const Value& reply) { listParcels(player, Parcel::Gift, reply); });
    onCommand(CLI_LOAD_RICHANG_JL_LIST, [](Player& player, const Value&, const Value& reply) { listParcels(player, Parcel::Help, reply); });
    onCommand(CLI_TQ_LIWU, [](Player& player, const Value& asked, const Value& reply) { takeParcels(player, Parcel::Gift, asked, reply); });
    onCommand(CLI_TQ_RICHANG_JL, [](Player& player, const Value& asked, const Value& reply) { takeParcels(player, Parcel::Help, asked, reply); });
});

} // namespace server
