#include "progress/friends.h"

#include "common/copyfields.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/cells.h"

namespace {

const char* listOf(friends::Parcel kind) { return kind == friends::Parcel::Gift ? "GiftListData" : "DailyListData"; }

} // namespace

Value friends::all() { return gLogicData["FriendListData"]; }

Value friends::find(const Value& userId)
{
    for (const Value& one : all().items())
        if (one["UserID"] == userId)
            return one;
    return {};
}

bool friends::isFriend(const Value& record) { return record["State"].integer() == 1; }
bool friends::asksMe(const Value& record) { return record["State"].integer(1) == 0 && !(record["Sponsor"] == gROLEDATA["UserID"]); }

std::int64_t friends::count()
{
    std::int64_t many = 0;
    for (const Value& one : all().items())
        many += isFriend(one);
    return many;
}

std::int64_t friends::most() { return cfg("VIP", gROLEDATA["DataBuff"]["Vip"]["Lev"].integer())["friendsNumMax"].integer(); }

void friends::take(const Value& list)
{
    const Value fresh = Value::list();
    for (const Value& one : list.items()) {
        const Value known = find(one["UserID"]);
        for (const auto& [field, value] : one.fields())
            if (known.isRecord())
                known.set(field, value);
        fresh.push(known.isRecord() ? known : one);
    }
    gLogicData.set("FriendListData", fresh);
}

void friends::add(const Value& record)
{
    if (!all().isList() || !record["UserID"].id())
        return; // they will be loaded
    if (const Value known = find(record["UserID"]); known.isRecord())
        for (const auto& [field, value] : record.fields())
            known.set(field, value);
    else
        all().push(record);
}

void friends::remove(const Value& userId)
{
    const Value list = all();
    for (std::size_t at = 0; at < list.size(); ++at)
        if (list[at]["UserID"] == userId)
            return list.removeAt(at);
}

Value friends::parcels(Parcel kind)
{
    const Value list = gLogicData[listOf(kind)];
    return list.isList() ? list : Value::list();
}

void friends::takeParcels(Parcel kind, const Value& list)
{
    if (list.empty())
        return;
    gLogicData.set(kind == Parcel::Gift ? "GiftMaxId" : "DailyMaxId", list[0]["id"]);
    gLogicData.set(listOf(kind), list);
}

void friends::parcelsTaken(Parcel kind, const Value& entries)
{
    const Value left = Value::list();
    for (const Value& one : parcels(kind).items())
        if (!anyOf(entries, [&](const Value& taken) { return taken["id"] == one["id"]; }))
            left.push(one);
    gLogicData.set(listOf(kind), left);
}
