// The client's copy of the signed-in account and of the selected role, as the server sends them.
// server/saved-data.md explains the fields of the role's record.
// Every screen reads it; reply handlers and screens change it in place.
#pragma once

#include "common/listoperation.h"
#include "rules/temporaryrole.h" // gROLEDATA, the selected role

inline Value AccountData = Value::record(); // the account and the chosen server

// Lists within the role's record: heroes, items, stages, maps, chapters, creatures, summoning books and the sign-in
// calendar. Changes to these lists change the record.
inline ServerList sMercenaryData, sProps, sMission, sMissionMap, sChapter, LifeList, ZhaohuanshuList, sMonthSign;
// Line-ups for stages (PVE), the dragon temple (DT), the arena (PVP) and guild wars: lists of hero uids. The main role
// is never in them.
inline Value sPVEEmbattle = Value::list(), sDTEmbattle = Value::list(), sPVPEmbattle = Value::list();
inline Value sUnionBattle = Value::list();

inline Value gMailList = Value::list();
inline Value gChatData = Value::record(), gNewChatData = Value::record(); // private messages, by the other player's id
inline Value gGuangBoList = Value::list(); // broadcasts that have not been shown yet
inline Value gChengJiuFinshList = Value::list(); // achievements that have not been announced yet
inline Value gActivityDataList = Value::record(), gLoopActivityMainData = Value::record();
inline Value gLogicData = Value::record(); // data that isn't part of the role's record, such as friends
inline Value DailyTaskDataList; // expeditions; a missing value until they are loaded
inline Value SelectRoleInfo; // the hero on the growth screen: {roledata}
inline int gPvpResult = 2; // arena result that is still to be shown; 0: won, 1: lost, 2: none
void clearRoleData(); // clears the variables above when the role signs out, so that the next role doesn't get its data

// Returns the name of a player's picture, such as "500_3": the class and the outfit.
std::string playerPictureName(const Value& roleType, const Value& outfit);

class Player {
public:
    Value RoleList = Value::list(); // the account's roles

    // Makes `record` the current role's record, and adds missing fields to it. The role's local file must already be
    // open. If the same role is already signed in, its records are updated in place, because open screens refer to
    // them.
    void setRoleData(const Value& record);
    // Replaces the role's record with reply["data"], but keeps the PvE line-up.
    void setTaskResetData(const Value& reply);
    bool isInit() const { return init_; } // whether a role is signed in
    int timesLoaded() const { return timesLoaded_; }
    void markSignedOut() { init_ = false; }
    void DeletePlayer(const Value& userId);
    void SelectRole(const Value& userId);

    std::int64_t getRoleID() const { return role("RoleType").integer(); }
    std::string playerPictureName() const { return ::playerPictureName(role("RoleType"), role("HuanHua")["Select"]); }
    std::int64_t getRoleLevel() const { return role("Lev").integer(); }
    bool isHorde() const; // whether the main role's class belongs to the horde, one of the two factions
    // Sets the level of the hero with this uid or, if `uid` is missing, of the main role.
    void setRoleLev(const Value& level, const Value& exp, const Value& uid = {});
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

    Value getVipValue() const; // the row for the current level in the table VIP
    void setVipLevel(const Value& level);
    Value getFinishTaskInfo(int taskClueType) const;
    bool isNewBie() const; // whether the player has not finished the first tasks yet
    bool isMissionFinished(const Value& missionId) const;

    std::int64_t getAutoFightStage() const; // 1: no skills are automatic, 2: those of the main role, 3: all
    void setAutoFightState(int mode);
    std::int64_t getFaterOpen() const; // the speed of battles, from 1
    void setFasterState(int level);

    Value getPVEEmbattle() const; // a copy of the saved line-up; a missing value if there is none
    void setPVEEmbattle(const Value& uids);
    void clearPVEEmbattle() { sPVEEmbattle = Value::list(); }
    void addHeroToPVEEmbattle(const Value& heroId);
    void checkPVEEmbattle(); // removes heroes that the player doesn't have any more
    Value getDTEmbattle() const; // the line-up for the dragon temple; until it is set, the PvE line-up
    void setDTEmbattle(const Value& uids);
    Value getDTEmbattleBuff() const;
    void setDTEmbattleBuff(const Value& buff);

    void rechargeEffect(const Value& amount);
    // Records that premium currency was spent: `change` is negative; other values are ignored.
    void consumeEffect(const Value& change);
    // Subtracts an amount of premium currency. Needed after purchases for which the server doesn't send the new amount.
    void spendKeJin(double amount);

    // Logs for what premium currency was spent. There is no statistics service to which this could be sent.
    void dataEyeKejinStatistics(std::string_view source, const Value& amount, const Value& items = {});

    double getPveZhandouli() const { return forceOf(sPVEEmbattle); }
    double getPVPForceValue() const { return forceOf(sPVPEmbattle); }
    double getDragtempForceValue() const { return forceOf(sDTEmbattle); }

private:
    Value role(std::string_view field) const { return gROLEDATA["RoleData"][field]; }
    void setRole(std::string_view field, const Value& value) { gROLEDATA.ensureRecord("RoleData").set(field, value); }
    Value buff(std::string_view field) const { return gROLEDATA["DataBuff"][field]; }
    void setBuff(std::string_view field, const Value& value) { gROLEDATA.ensureRecord("DataBuff").set(field, value); }
    double forceOf(const Value& lineUp) const;

    int timesLoaded_ = 0;
    bool init_ = false;
    std::string recordKey_; // the server and the user id of the current record
    std::int64_t maxLevel_ = 0, oldLevel_ = 0;
    double oldExp_ = 0;
};

inline Player gPLAYER;
