/*
 * Looks up, adds, changes and removes entries in a container of the role's record, and counts
 * items in the bag. The container is a shared handle, so even the const methods change the
 * record's data.
 */
#include "common/listoperation.h"

Value ServerList::getItemByMember(std::string_view field, const Value& value) const
{
    if (value.isText() && container_.isRecord())
        if (const Value entry = container_[value]; !entry.missing())
            return entry;
    // Without the check for a missing value, an entry that lacks the field could count as a match.
    for (const Value& entry : container_.items())
        if (entry[field] == value && !value.missing())
            return entry;
    return {};
}

void ServerList::insertItem(const Value& entry, std::size_t position)
{
    if (ownsContainer_ && container_.isRecord() && container_.empty()) // an own list starts as an empty record
        container_ = Value::list();
    container_.insert(position, entry);
}

void ServerList::cleanList() const
{
    // A record is left as it is.
    if (container_.isList())
        container_.clear();
}

Value ServerList::setItemMembersByMember(std::string_view field, const Value& value,
    std::initializer_list<Value::Entry> fields) const
{
    const Value entry = getItemByMember(field, value);
    if (entry.isRecord())
        for (const auto& [name, newValue] : fields)
            entry.set(name, newValue);
    return entry;
}

void ServerList::AddPropsByUid(const Value& uid, const Value& id, double count) const
{
    // For a known uid only the count grows; `id` is used just for a new entry.
    if (const Value entry = container_[uid]; entry.isRecord())
        entry.add("count", count);
    else
        container_.set(uid, Value::record({{"uid", uid}, {"id", id}, {"count", count}}));
}

bool ServerList::SubPropsByUid(const Value& uid, double count) const
{
    const Value entry = container_[uid];
    const double owned = entry["count"].number();
    if (!entry.isRecord() || owned < count) {
        logWarning("SubPropsByUid sub prop error");
        return false;
    }
    // With 5 owned, taking 5 removes the entry, taking 2 leaves 3, and taking 6 has already failed
    // above without a change.
    if (owned == count)
        container_.set(uid, {});
    else
        entry.set("count", owned - count);
    return true;
}
