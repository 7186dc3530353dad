// JSON files that the game saves on the device: one for all accounts, one for each account, one for each role, and one
// for the activities that the server has sent. Setters save their file at once, except those for activities.
#pragma once

#include "common/baselocalfile.h"

#include "native/credentials.h"

class LocalFiles {
public:
    using Keys = baseLocalFile::Keys;

    // Reads the settings that all accounts share, and the data of activities. The files of an account and of a role are
    // read after the login, with readAccount() and readRole().
    void open();

    void setCommParam(Value value, Keys keys);
    void insertToComm(Value value, Keys keys);
    Value getCommParam(Keys keys) const { return common.getParam(keys); }
    void setCommData(const Value& data);
    void saveComm() { common.save(); }
    void readCommon() { common.read(); }

    void setAccountParam(Value value, Keys keys);
    void insertToAccount(Value value, Keys keys);
    Value getAccountParam(Keys keys) const { return account.getParam(keys); }
    void setAccountData(const Value& data);
    void saveAccount() { account.save(); }
    void readAccount(const Value& accountData); // `accountData`: a record with AccountID, IP and Port

    void setRoleParam(Value value, Keys keys);
    void insertToRole(Value value, Keys keys);
    Value getRoleParam(Keys keys) const { return role.getParam(keys); }
    void setRoleData(const Value& data);
    void saveRole() { role.save(); }
    void readRole(const Value& accountData, const Value& roleId);

    // Changes only the memory; saveActivity() writes the file.
    void setActivityConfigDataByKey(std::string_view key, Value value);
    void setActivityHashTab(Value table);
    Value getActivvityConfigData() const { return activity.getParam({"activityConfigData"}); }
    Value getActivityHashTable() const { return activity.getParam({"activityHashTab"}); }
    void saveActivity() { activity.save(); }

    void saveAll();
    void delAll();
    void delRole() { role.del(); }
    std::string getLastAccount() const { return getCommParam({"lastAccount"}).text(); }
    Value getSystemConfigParam(std::string_view name) const { return getCommParam({"SystemBaseConfig", name}); }
    void setSystemConfigParam(std::string_view name, Value value)
    {
        setCommParam(std::move(value), {"SystemBaseConfig", name});
    }

    // --- the accounts that were used on this device ---
    void setUncompressStatus(bool done) { setCommParam(done, {"uncompress"}); }
    bool getUncompressStatus() const { return getCommParam({"uncompress"}).boolean(); }
    // Returns a copy of the account's entry, or a missing value if there is no entry. The copy also has the password,
    // which is not in the file, but in the device's credential store.
    Value getLocalInfoByAccount(std::string_view account);
    // If an argument is a missing value, the stored value does not change.
    void addLocalInfoOfAccount(std::string_view account, const Value& id, const Value& password,
        const Value& lastServerId);
    // Does not save the change. It is written to disk when the file for all accounts is saved the next time.
    void setIdOfAccount(std::string_view account, const Value& id);

private:
    native::CredentialStore& passwords();
    Value entryOf(std::string_view account) const;

    baseLocalFile common{"common"}, account{"account"}, role{"role"}, activity{"activity"};
    std::unique_ptr<native::CredentialStore> passwords_;
};

extern LocalFiles gLocal;

// Returns the server's address and port without their dots: 10.0.0.5 and 8001 give 100058001.
std::string getServerKey(const Value& accountData);
