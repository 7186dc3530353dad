// A small JSON file on the device that is kept in memory. Values are returned by reference, so a change in a returned
// record is written with the next save(). If a second instance of the game has changed the same file, save() first
// reads these changes, so that they are not lost.
#pragma once

#include "enginenames.h"

#include <functional>

class baseLocalFile {
public:
    // The path to a value, such as {"SystemBaseConfig", "config_music_bg"}.
    using Keys = std::initializer_list<std::string_view>;

    explicit baseLocalFile(std::string_view label = {}) : optName(label) {}

    void setDefaultData(const Value& data);
    void setDefaultRequire(std::string_view module); // loads the defaults by this name with modules::load()
    void setFileName(std::string_view name) { fileName = name; } // "": the data are not saved to a file
    const std::string& getFileName() const { return fileName; }

    // If one of the values is missing, logs an error and uses no file, so that no role writes into another role's file.
    void setupFileNameByAccount(std::string_view format, const Value& serverKey, const Value& account);
    void setupFileNameByID(std::string_view format, const Value& serverKey, const Value& account, const Value& roleId);
    const std::string& getRoleID() const { return ID; }
    const std::string& getAccount() const { return account; }

    void read(); // reads the file, or creates it with the defaults if it is missing, empty or damaged
    void save();
    void clean();
    void del();

    void setParam(Value value, Keys keys); // creates records that are missing on the path
    bool insertTo(Value value, Keys keys); // appends to an existing list; false if there is none
    Value getParam(Keys keys = {}) const;
    const Value& getData() const { return localInfoData; }
    void setData(const Value& data);
    bool isInit() const;

private:
    std::string fullName() const;
    void migrate(const Value& data) const;
    void mergeOtherInstance();

    bool isInitStatus = false;
    std::string fileName, defaultRequireStr, optName, ID, account, serverKey;
    Value defaultData = Value::record(), localInfoData;
    Value contentOnDisk; // the file's content when this object last read or wrote the file
};

// A migration of saved files whose format has changed. `label` is "common", "account", "role" or "activity". Each
// migration runs once for a file, when it is read, in the order of the versions. Use the next free version of this
// label, and declare the migration as a static variable in the feature's own file:
//
//   const LocalMigration lineUps("role", 1, [](const Value& data) { ... });
struct LocalMigration {
    LocalMigration(std::string_view label, int version, std::function<void(const Value& data)> migrate);
};
