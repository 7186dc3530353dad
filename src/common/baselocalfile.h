// One small JSON file on the device, held whole in memory. Values come out and go in by reference:
// what a caller changes in them reaches the disk with the next save. A second game on this device may use the same
// file: a save takes in what that one has changed, and writes only what has changed here.
#pragma once

#include "house.h"

#include <functional>

class baseLocalFile {
public:
    // A way into the file: {"SystemBaseConfig", "config_music_bg"}.
    using Keys = std::initializer_list<std::string_view>;

    explicit baseLocalFile(std::string_view label = {}) : optName(label) {}

    void setDefaultData(const Value& data);
    void setDefaultRequire(std::string_view module); // the name of the data that holds the defaults
    void setFileName(std::string_view name) { fileName = name; } // "" unbinds it
    const std::string& getFileName() const { return fileName; }

    // With a missing value, the error is logged and the file unbound: one role must never write
    // into another's file.
    void setupFileNameByAccount(std::string_view format, const Value& serverKey, const Value& account);
    void setupFileNameByID(std::string_view format, const Value& serverKey, const Value& account, const Value& roleId);
    const std::string& getRoleID() const { return ID; }
    const std::string& getAccount() const { return account; }

    void read(); // a stored file is taken whole; a missing or empty one begins with the defaults
    void save();
    void clean();
    void del();

    void setParam(Value value, Keys keys); // makes the levels that are missing
    bool insertTo(Value value, Keys keys); // appends to a list that is there
    Value getParam(Keys keys = {}) const;
    const Value& getData() const { return localInfoData; }
    void setData(const Value& data);
    bool isInit() const;

private:
    std::string fullName() const;
    void mend(const Value& data) const;
    void takeInOthers();

    bool isInitStatus = false;
    std::string fileName, defaultRequireStr, optName, ID, account, serverKey;
    Value defaultData = Value::record(), localInfoData;
    Value saved; // a copy of what the file held when it was last read or written here
};

// Saved files whose form has changed since, by their label: "common", "account", "role" or "activity". Each mend runs
// once for a file, when it is read, in the order of their numbers; take the next free one of this label. Give it to a
// static of the feature's own file:
//
//   const LocalMend lineUps("role", 1, [](const Value& data) { ... });
struct LocalMend {
    LocalMend(std::string_view label, int version, std::function<void(const Value& data)> mend);
};
