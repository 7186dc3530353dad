// The client's copy of the signed-in account and of the selected role, as the server sends them.
// Every screen reads it; reply handlers and screens change it in place.
#pragma once

#include "common/listoperation.h"
#include "rules/lenttables.h" // gROLEDATA, the selected role

inline Value AccountData = Value::record(); // the account and the chosen server

// Views over parts of the role's record.
inline ServerList sMercenaryData, sProps, sMission, sMissionMap, sChapter, LifeList, ZhaohuanshuList, sMonthSign;
// Line-ups: lists of hero uids; the main role is never in them.
inline Value sPVEEmbattle = Value::list(), sDTEmbattle = Value::list(), sPVPEmbattle = Value::list(), sUnionBattle = Value::list();

inline Value gMailList = Value::list();
inline Value gChatData = Value::record(), gNewChatData = Value::record(); // by peer
inline Value gGuangBoList = Value::list();       // broadcasts that wait
inline Value gChengJiuFinshList = Value::list(); // achievements that wait to be announced
inline Value gActivityDataList = Value::record(), gLoopActivityMainData = Value::record();
inline Value gLogicData = Value::record();       // friends and the like, outside the role's record
void forgetRole(); // empties these: the next role has its own
inline Value DailyTaskDataList;                  // expeditions, once they have been loaded
inline Value SelectRoleInfo;      // whom the growth screen shows: {roledata}
inline int gPvpResult = 2;                       // of an arena battle still to be told: 0 won, 1 lost, 2 none

// "500_3", as pictures of players are named: his class, and the outfit that he wears.
std::string dressed(const Value& roleType, const Value& outfit);

class Player {
public:
    Value RoleList = Value::list(); // the account's roles

    // Makes a record current and completes what it lacks. The role's local file must be open. When
    // this role plays already, its records stay, and take over what is new.
    void setRoleData(const Value& record);
    void setTaskResetData(const Value& reply); // a whole new record; the PvE line-up goes along
    bool isInit() const { return init_; } // a role plays
    int timesLoaded() const { return loads_; }
    void leave() { init_ = false; }
    void DeletePlayer(const Value& userId);
    void SelectRole(const Value& userId);

    std::int64_t getRoleID() const { return role("RoleType").integer(); }
    std::string dressed() const { return ::dressed(role("RoleType"), role("HuanHua")["Select"]); }
    std::int64_t getRoleLevel() const { return role("Lev").integer(); }
    bool isHorde() const; // by his class
    void setRoleLev(const Value& level, const Value& exp, const Value& uid = {}); // of a hero, with a uid
    void setMaxLevel(const Value& level) { maxLevel_ = level.integer(); }
    std::int64_t getMaxLevel() const { return maxLevel_; }
    std::int64_t getMainRoleOldLevel() const { return oldLevel_; }
    void setMainRoleOldLevel(std::int64_t level) { oldLevel_ = level; }
    double getMainRoleOldExp() const { return oldExp_; }
    void setMainRoleOldExp(double exp) { oldExp_ = exp; }

    double getGold() const { return role("Gold").number(); }
    void setGold(const Value& amount) { setRole("Gold", amount); }
    double getKeJin() const { return role("KeJin").number(); }
    void setKeJin(const Value& amount) { setRole("KeJin", amount); }
    double getJingHua() const { return role("ZhiHuiJingHua").number(); }
    void setJingHua(const Value& amount) { setRole("ZhiHuiJingHua", amount); }
    double getArcaneStive() const { return role("FenChen").number(); }
    void setArcaneStive(const Value& amount) { setRole("FenChen", amount); }
    double getShengWang() const { return role("ShengWang").number(); }
    double getGqScore() const { return role("GQJiFen").number(); }
    void setGqScore(const Value& amount) { setRole("GQJiFen", amount); }
    double getPaiMaiFlag() const { return role("Flag").number(); }
    void setPaiMaiFlag(const Value& value) { setRole("Flag", value); }
    double getLongBi() const { return buff("LongBi").number(); }
    void setLongBi(const Value& amount) { setBuff("LongBi", amount); }
    double getEvolveStoneCount() const { return buff("JinHuaShi").number(); }
    void setEvolveStoneCount(const Value& amount) { setBuff("JinHuaShi", amount); }
    double getSuiPian() const { return buff("KaoGuSuiPian").number(); }
    double getPowerPoint() const { return buff("ShiLian")["TiaoZhanCount"].number(); }
    void setPowerPoint(const Value& amount);

    Value getVipValue() const; // the VIP table's row
    void setVipLevel(const Value& level);
    Value getFinishTaskInfo(int taskClueType) const;
    bool isNewBie() const; // the first tasks are not done yet
    bool isMissionFinished(const Value& missionId) const;

    std::int64_t getAutoFightStage() const; // 1 by hand, 2 automatic, 3 fully automatic
    void setAutoFightState(int mode);
    std::int64_t getFaterOpen() const; // the battle's speed, from 1
    void setFasterState(int level);

    Value getPVEEmbattle() const; // a copy of what the role's file holds; missing for nothing
    void setPVEEmbattle(const Value& uids);
    void clearPVEEmbattle() { sPVEEmbattle = Value::list(); }
    void addHeroToPVEEmbattle(const Value& heroId);
    void checkPVEEmbattle(); // drops heroes that are gone
    Value getDTEmbattle() const; // the PvE line-up where there is none of its own
    void setDTEmbattle(const Value& uids);
    Value getDTEmbattleBuff() const;
    void setDTEmbattleBuff(const Value& buff);

    void rechargeEffect(const Value& amount);
    void consumeEffect(const Value& change); // of premium currency, less than 0 for a spend
    void spendKeJin(double amount);          // where no push of the server tells of it

    // What premium currency was spent on. No service of statistics is attached: it goes to the log.
    void dataEyeKejinStatistics(std::string_view source, const Value& amount, const Value& items = {});

    double getPveZhandouli() const { return forceOf(sPVEEmbattle); }
    double getPVPForceValue() const { return forceOf(sPVPEmbattle); }
    double getDragtempForceValue() const { return forceOf(sDTEmbattle); }

private:
    Value role(std::string_view field) const { return gROLEDATA["RoleData"][field]; }
    void setRole(std::string_view field, const Value& value) { gROLEDATA.needRecord("RoleData").set(field, value); }
    Value buff(std::string_view field) const { return gROLEDATA["DataBuff"][field]; }
    void setBuff(std::string_view field, const Value& value) { gROLEDATA.needRecord("DataBuff").set(field, value); }
    double forceOf(const Value& lineUp) const;

    int loads_ = 0;
    bool init_ = false;
    std::string whose_; // the current record's server and role
    std::int64_t maxLevel_ = 0, oldLevel_ = 0;
    double oldExp_ = 0;
};

inline Player gPLAYER;
