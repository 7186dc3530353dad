// A view of a list in the role's record, for example of the heroes by their uid. The list isn't copied, so a change
// through a view changes the record.
#pragma once

#include "enginenames.h"

class ServerList {
public:
    ServerList() : ServerList(Value()) {}
    // `container`: the list in the role's record. If it is a missing value, this object gets an empty list of its own.
    explicit ServerList(const Value& container)
        : ownsContainer_(!container.isRecord() && !container.isList()),
          container_(ownsContainer_ ? Value::record() : container)
    {
    }

    const Value& value() const { return container_; }
    std::size_t getItemsNum() const { return container_.size(); }

    Value getItemByKey(const Value& key) const { return container_[key]; }
    // Returns the first entry whose field has exactly this value and type. If `value` is a text that is a key of the
    // list, returns the entry with this key instead.
    Value getItemByMember(std::string_view field, const Value& value) const;
    void insertItemForKey(const Value& key, const Value& entry) const { container_.set(key, entry); }
    void removeItemForKey(const Value& key) const { container_.set(key, {}); }
    void insertItem(const Value& entry, std::size_t position = std::string::npos);
    void cleanList() const;
    // Sets fields of the entry that getItemByMember() finds, and returns the entry.
    Value setItemMembersByMember(std::string_view field, const Value& value,
        std::initializer_list<Value::Entry> fields) const;

    // Only for the bag, whose entries are {uid, id, count}.
    void AddPropsByUid(const Value& uid, const Value& id, double count) const;
    bool SubPropsByUid(const Value& uid, double count) const; // returns false if the bag has too few

private:
    bool ownsContainer_;
    Value container_;
};
