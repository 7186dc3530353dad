// The server's lists: records keyed by uid or id, and line-ups. They stay where they lie in the
// role's record, so every change through a view is a change of the record.
#pragma once

#include "house.h"

class ServerList {
public:
    ServerList() : ServerList(Value()) {}
    // Missing or null gives a fresh list that belongs to no record.
    explicit ServerList(const Value& container)
        : own_(!container.isRecord() && !container.isList()), container_(own_ ? Value::record() : container)
    {
    }

    const Value& value() const { return container_; }
    std::size_t getItemsNum() const { return container_.size(); }

    Value getItemByKey(const Value& key) const { return container_[key]; }
    // A text is first tried as a key; then the first entry whose field equals the value, kind and all.
    Value getItemByMember(std::string_view field, const Value& value) const;
    void insertItemForKey(const Value& key, const Value& entry) const { container_.set(key, entry); }
    void removeItemForKey(const Value& key) const { container_.set(key, {}); }
    void insertItem(const Value& entry, std::size_t position = std::string::npos);
    void cleanList() const;
    // Sets fields of the entry that getItemByMember finds, and gives it back.
    Value setItemMembersByMember(std::string_view field, const Value& value, std::initializer_list<Value::Entry> fields) const;

    // The bag: entries {uid, id, count}.
    void AddPropsByUid(const Value& uid, const Value& id, double count) const;
    bool SubPropsByUid(const Value& uid, double count) const; // false where there are too few

private:
    bool own_;
    Value container_;
};
