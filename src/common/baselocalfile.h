// One small JSON file on the device, held whole in memory. Values come out and go in by reference:
// what a caller changes in them reaches the disk with the next save.
#pragma once

#include "house.h"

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
    void save() const;
    void clean();
    void del();

    void setParam(Value value, Keys keys); // makes the levels that are missing
    bool insertTo(Value value, Keys keys); // appends to a list that is there
    Value getParam(Keys keys = {}) const;
    const Value& getData() const { return localInfoData; }
    void setData(const Value& data);
    bool isInit() const;

private:
    Value levelOf(Keys keys) const; // the one above the last key
    std::string fullName() const;

    bool isInitStatus = false;
    std::string fileName, defaultRequireStr, optName, ID, account, serverKey;
    Value defaultData = Value::record(), localInfoData;
};
