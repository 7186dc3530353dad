/*
 * Keeps the friend list and the two parcel lists in gLogicData, and sends friend requests to the
 * server. Lookups go through find(), which returns the stored record itself. storeList() and add()
 * therefore write new fields into a known record instead of exchanging it, so that a screen
 * holding the record stays up to date. Parcel lists are replaced as a whole when they change.
 */
#include "progress/friends.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/systems.h"

#include "base/json.h"

namespace {

const char* listOf(friends::Parcel kind) { return kind == friends::Parcel::Gift ? "GiftListData" : "DailyListData"; }

} // namespace

Value friends::all() { return gLogicData["FriendListData"]; }

Value friends::find(const Value& userId)
{
    for (const Value& record : all().items())
        if (record["UserID"] == userId)
            return record;
    return {};
}

bool friends::isFriend(const Value& record) { return record["State"].integer() == 1; }
// With State 0, the request is this player's if someone other than the user is the Sponsor. A
// record without State counts as 1 here, so it is not taken for a request.
bool friends::hasSentRequest(const Value& record)
{
    return record["State"].integer(1) == 0 && !(record["Sponsor"] == gROLEDATA["UserID"]);
}

std::int64_t friends::count()
{
    std::int64_t friendCount = 0;
    for (const Value& record : all().items())
        friendCount += isFriend(record);
    return friendCount;
}

std::int64_t friends::maxCount()
{
    return cfg("VIP", gROLEDATA["DataBuff"]["Vip"]["Lev"].integer())["friendsNumMax"].integer();
}

std::int64_t friends::minLevel() { return cfg("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::FRIEND)["clickLevel"].integer(); }

bool friends::canAddFriend()
{
    if (count() < maxCount())
        return true;
    gFun.scene->toast("好友已满，无法添加更多好友！提高VIP等级可扩充好友上限！");
    return false;
}

void friends::request(Node& caller, const Value& userId, std::function<void()> done, std::string_view sentMessage)
{
    if (!canAddFriend())
        return;
    // The reply arrives later, so the callback owns copies of `done` and the message. The stored
    // friend list is not changed here.
    gNet.request(caller, Value::record({{"cmd", CLI_REQUEST_FRIEND}, {"dstId", userId}}),
        [done = std::move(done), sentMessage = std::string(sentMessage)](const Value& reply) {
            enum { Missing = 2, Full = 3, TooNew = 4 };
            const Value other = reply["data"];
            // A successful reply without a user id is treated like the result Missing. Each case
            // returns, so the code after the switch runs only if the request has worked.
            if (!isSuccess(reply) || !other["UserID"].id())
                switch (isSuccess(reply) ? std::int64_t{Missing} : resultOf(reply)) {
                case Missing: return gFun.scene->toast("该玩家不存在");
                case Full: return gFun.scene->toast("对方的好友已经满了");
                case TooNew: return gFun.scene->toast(format("对方到%d级才能加好友", minLevel()));
                default: return gFun.scene->toast("该玩家已经在好友队列");
                }
            gFun.scene->toast(isFriend(other) ? format("%s 已经成为了你的好友", other["RoleName"].toText())
                                              : sentMessage);
            if (done)
                done();
        });
}

// The new list decides which records remain and in what order. If A and B are stored and the
// server sends B and C, the result is the old record of B with its new values, then C. Fields that
// the server leaves out keep their old values.
void friends::storeList(const Value& list)
{
    const Value updated = Value::list();
    for (const Value& record : list.items()) {
        const Value known = find(record["UserID"]);
        for (const auto& [field, value] : record.fields())
            if (known.isRecord())
                known.set(field, value);
        updated.push(known.isRecord() ? known : record);
    }
    // Stored only after the loop, because find() has to search the old list until then.
    gLogicData.set("FriendListData", updated);
}

void friends::add(const Value& record)
{
    if (!all().isList() || !record["UserID"].id())
        return; // the list has not been loaded yet; it will contain the new friend
    if (const Value known = find(record["UserID"]); known.isRecord())
        for (const auto& [field, value] : record.fields())
            known.set(field, value);
    else
        all().push(record);
}

void friends::remove(const Value& userId)
{
    const Value list = all();
    // Returns right after the removal, since the following indexes would have shifted. An unknown
    // user changes nothing.
    for (std::size_t at = 0; at < list.size(); ++at)
        if (list[at]["UserID"] == userId)
            return list.removeAt(at);
}

Value friends::parcels(Parcel kind)
{
    const Value list = gLogicData[listOf(kind)];
    // The empty list is a new one that is not stored, so adding to it would have no effect on
    // gLogicData.
    return list.isList() ? list : Value::list();
}

void friends::storeParcels(Parcel kind, const Value& list)
{
    // An empty list leaves the stored parcels and the highest id as they are.
    if (list.empty())
        return;
    // The newest parcel comes first, so its id is the highest. removeParcels() leaves this value
    // alone, even if it removes that parcel.
    gLogicData.set(kind == Parcel::Gift ? "GiftMaxId" : "DailyMaxId", list[0]["id"]);
    gLogicData.set(listOf(kind), list);
}

// Collects the parcels that stay in a new list. The old list is not touched, so `entries` may be
// the list from parcels() itself; then all are removed.
void friends::removeParcels(Parcel kind, const Value& entries)
{
    const Value remaining = Value::list();
    for (const Value& parcel : parcels(kind).items())
        if (!anyOf(entries, [&](const Value& taken) { return taken["id"] == parcel["id"]; }))
            remaining.push(parcel);
    gLogicData.set(listOf(kind), remaining);
}

// Adds up the contents of the parcels. A gift is stored as one item, for which the player gets a set of other items, so
// these other items are counted. Parcels of the kind Help contain the real items.
Value friends::contentsOf(Parcel kind, const Value& entries)
{
    const Value sums = Value::record(), all = Value::list();
    for (const Value& entry : entries.items())
        for (const Value& item : readJson(entry["attach"].view(), "a parcel").items()) {
            // An item without a count counts once.
            const double count = item["count"].number(1);
            if (kind == Parcel::Help)
                sums.add(item["id"].toText(), count);
            else
                for (const Value& part : cfg("propsSet", cfg("object", item["id"])["addBuff"])["props"].items())
                    sums.add(part[0].toText(), part[1].number() * count);
        }
    // The sums use ids as text keys, so they are turned back into numbers here.
    for (const Value& id : sums.keysById())
        all.push(Value::record({{"id", id.id()}, {"count", sums[id]}}));
    return all;
}
