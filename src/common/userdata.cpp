/*
 * Turns a role's record from the server into the state that screens read. setRoleData adds missing
 * fields, stores the record in gROLEDATA and then points the global lists at parts of it, so these
 * lists are set again on each load. The line-ups for stages and the dragon temple are read from
 * the role's local file first, those for the arena and guild wars from the record. The setters for
 * currencies and levels write into the stored records themselves, so the getters see a change at
 * once.
 */
#include "common/userdata.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/glocal.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include "base/json.h"

namespace {

// Sets a field that is missing or null. With `nullCounts`, null is a valid value and stays.
void setIfMissing(const Value& record, std::string_view field, const Value& value, bool nullCounts = false)
{
    const Value current = record[field];
    if (nullCounts ? current.missing() : current.isNull())
        record.set(field, value);
}

void completeRole(const Value& role)
{
    for (const char* list : {"PVPEmabattleData", "glyphsGroup"})
        role.ensureList(list);
    setIfMissing(role, "activedGuShen", 0);
    for (const char* map : {"MissionData", "MercenaryData", "LifeList", "GuShen"})
        role.ensureRecord(map);
    // These fields must be records or missing. If one of them is a list, an empty record replaces it.
    for (const char* map : {"PropData", "ChapterData", "MissionMapData"})
        if (role[map].isList())
            role.ensureRecord(map);
}

void completeBuffs(const Value& buff)
{
    const Value guild = buff.ensureRecord("GongHui");
    setIfMissing(guild, "id", 0);
    guild.ensureRecord("RequestList");
    // The counters are added only together with a new DaZao record. An existing one stays as it
    // is.
    if (buff["DaZao"].isNull()) {
        const Value forge = Value::record({{"GongJiang", Value::list({1, 1, 1})}});
        for (const char* counter : {"CurrDZCount", "TotalDZCount", "DZDay", "DZExp", "GJTime", "XinDe"})
            forge.set(counter, 0);
        buff.set("DaZao", forge);
    }
    const Value temple = buff.ensureRecord("LongMianShenDian");
    setIfMissing(temple, "TiaoZhanBuyCount", 0, true);
    temple.ensureList("SkillBuff");
    const Value week = buff.ensureRecord("QiDay");
    // `lastGetTime` decides for both fields: if it is missing, `awardIndex` starts again at 0 too.
    if (week["lastGetTime"].missing()) {
        week.set("awardIndex", 0);
        week.set("lastGetTime", 0);
    }
    const Value insurance = buff.ensureRecord("BaoXian");
    for (const char* map : {"FuLi", "FanLi"})
        insurance.ensureRecord(map);
    for (const char* number : {"ZhongShenCard", "ZhongShenCardLingQuTime", "danbiMax"})
        setIfMissing(buff, number, 0, true);
    setIfMissing(buff, "loginDays", 0);
    setIfMissing(buff, "ShouChong", Value::list({0, 0, 0}), true);
    for (const char* map : {"Activity", "loopActivity"})
        buff.ensureRecord(map);
    for (const char* list : {"meirixiaohao", "dayschongzhi"})
        buff.ensureList(list);
    // Only a number is replaced by an empty record. Other values, and a missing field, stay as
    // they are.
    if (buff["CZBDRecode"].isNumber())
        buff.set("CZBDRecode", Value::record());
}

// Adds the amount to today's entry in `days`, or appends an entry if there is none for today. Entries are [time,
// amount].
void addToDay(const Value& days, double amount)
{
    const double now = gTime.getServerTime();
    // The cast makes the index of an empty list -1 instead of a huge unsigned number. Only the
    // last entry is compared with today, so the entries must be in order of time. If today's entry
    // is [t, 30], adding 20 makes it [t, 50] and keeps its first time.
    const Value last = days[static_cast<std::int64_t>(days.size()) - 1];
    if (last.isList() && TimeUtil::isSameDay(last[0].number(), now))
        last.set(1, last[1].number() + amount);
    else
        days.push(Value::list({now, amount}));
}

Value listOrEmpty(const Value& value) { return value.isList() ? value : Value::list(); }

} // namespace

// The steps depend on their order: fields are added before the record is stored, and the lists are
// set after that. If `record` isn't a record, the previous role stays untouched.
void Player::setRoleData(const Value& record)
{
    if (!record.isRecord())
        return logError("cannot load the role: its record is missing");
    ++timesLoaded_;
    completeRole(record.ensureRecord("RoleData"));
    completeBuffs(record.ensureRecord("DataBuff"));
    // The key contains the server, because the same user id can exist on several servers.
    const std::string key = getServerKey(AccountData) + "/" + record["UserID"].toText();
    // Each exchange stores the new value and returns the old one, so the flags compare this load
    // with the previous one. First load of a role: isOtherRole is true and isReload false. Same
    // role again during the game: false and true. Same role after markSignedOut(): both are false,
    // so the record is replaced, but `oldLevel_` and `oldExp_` stay.
    const bool isOtherRole = std::exchange(recordKey_, key) != key;
    const bool isReload = std::exchange(init_, true) && !isOtherRole; // the role is loaded again during the game
    // Must be read before gROLEDATA changes below. On a reload the current messages move into the
    // new record; otherwise it gets four empty lists. Either way, a `messageData` that arrives in
    // `record` is overwritten.
    const Value messages = gROLEDATA["messageData"];
    const bool keepsMessages = isReload && messages.isList();
    record.set("messageData",
        keepsMessages ? messages : Value::list({Value::list(), Value::list(), Value::list(), Value::list()}));
    // If the same role is loaded again, its record is updated in place, because open screens refer to its heroes and
    // items.
    gROLEDATA = isReload ? updateInPlace(gROLEDATA, record) : record;
    // Taken from gROLEDATA and not from `record`: after a reload the stored record is the one that
    // open screens refer to, and the lists below must belong to it.
    const Value role = gROLEDATA["RoleData"], buff = gROLEDATA["DataBuff"];

    sChapter = ServerList(role["ChapterData"]);
    sMissionMap = ServerList(role["MissionMapData"]);
    sMission = ServerList(role["MissionData"]);
    sMercenaryData = ServerList(role["MercenaryData"]);
    sProps = ServerList(role["PropData"]);
    LifeList = ServerList(role["LifeList"]);
    ZhaohuanshuList = ServerList(buff["ZhaoHuanShu"]);
    sMonthSign = ServerList(buff["QianDao"]);
    // Must be set before sDTEmbattle, because getDTEmbattle() copies sPVEEmbattle if no line-up
    // for the dragon temple is saved.
    sPVEEmbattle = listOrEmpty(getPVEEmbattle());
    sDTEmbattle = listOrEmpty(getDTEmbattle());
    // The server receives the line-ups for the arena and for guild wars only when the player fights or signs up. Until
    // then, an open page shows a line-up that is not in the new record. This line-up must stay.
    if (!isReload) {
        sPVPEmbattle = listOrEmpty(role["PVPEmabattleData"]);
        sUnionBattle = listOrEmpty(role["UBEmabattleData"]);
    }

    // `oldLevel_` and `oldExp_` are the values that the main city has shown last, so they stay as they are if the same
    // role is loaded again.
    if (isOtherRole || oldLevel_ == 0)
        oldLevel_ = role["Lev"].integer();
    if (isOtherRole || oldExp_ == 0)
        oldExp_ = role["Exp"].number();
    gFun.vip->refresh();
}

// Carries the line-up over by the heroes' `id`, so it survives even if the new record gives them
// other uids. If the line-up holds the heroes with ids 7 and 9, `rows` is [7, 9], and after the
// load the uids of these two are looked up again in the same order. Heroes that are gone drop out.
// The ids must be collected first, because setRoleData replaces both sMercenaryData and
// sPVEEmbattle.
void Player::setTaskResetData(const Value& reply)
{
    std::vector<Value> rows;
    for (const Value& uid : sPVEEmbattle.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); !hero.missing())
            rows.push_back(hero["id"]);
    setRoleData(reply["data"]);
    const Value lineUp = Value::list();
    for (const Value& row : rows)
        if (const Value hero = sMercenaryData.getItemByMember("id", row); !hero.missing())
            lineUp.push(hero["uid"]);
    setPVEEmbattle(lineUp);
}

void Player::DeletePlayer(const Value& userId)
{
    // Returns right after the removal, so the loop doesn't go on with shifted indices.
    for (std::size_t at = 0; at < RoleList.size(); ++at)
        if (RoleList[at]["UserID"] == userId)
            return RoleList.removeAt(at);
}

// Loads the role from the account's list without asking the server. An unknown id changes nothing.
void Player::SelectRole(const Value& userId)
{
    for (const Value& role : RoleList.items())
        if (role["UserID"] == userId)
            return setRoleData(role);
}

void Player::setRoleLev(const Value& level, const Value& exp, const Value& uid)
{
    const Value target = uid.isNull() ? gROLEDATA.ensureRecord("RoleData") : sMercenaryData.getItemByKey(uid);
    // Reached with an unknown uid: the call then has no effect.
    if (!target.isRecord())
        return;
    // The highest level only rises here: if it is 40, setting level 38 leaves it at 40. Levels of
    // other heroes don't count.
    if (uid.isNull())
        maxLevel_ = std::max(maxLevel_, level.integer());
    if (!level.isNull())
        target.set("Lev", level);
    if (!exp.isNull())
        target.set("Exp", exp);
}

void Player::setPowerPoint(const Value& amount)
{
    gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShiLian").set("TiaoZhanCount", amount);
}

Value Player::getVipValue() const { return cfg("VIP", buff("Vip")["Lev"].integer()); }

void Player::setVipLevel(const Value& level) { gROLEDATA.ensureRecord("DataBuff").ensureRecord("Vip").set("Lev", level); }

// Adds an empty record to the role if there is none yet, although the method is const. Every type
// other than 1 selects the branch tasks.
Value Player::getFinishTaskInfo(int taskClueType) const
{
    return gROLEDATA.ensureRecord("RoleData")
        .ensureRecord(taskClueType == 1 ? "TrunkTaskFinished" : "BranchTaskFinished");
}

// Only the presence of the task in the record of finished trunk tasks counts, not the value stored
// there.
bool Player::isNewBie() const { return getFinishTaskInfo(1)[cfg("commondata")["NewbieEndTask"]["value"].toText()].missing(); }

// An outfit that is missing or below 1 counts as 1: class 500 with outfit 0 gives "500_1".
std::string playerPictureName(const Value& roleType, const Value& outfit)
{
    return format("%d_%d", roleType.id(), std::max<std::int64_t>(1, outfit.integer(1)));
}

bool Player::isHorde() const { return cfg("rolelist", getRoleID())["camp"].integer() == CAMP_TYPE::HORDE; }
bool Player::isMissionFinished(const Value& missionId) const
{
    return sMission.getItemByKey(missionId.toText())["getStarNum"].number() > 0;
}

std::int64_t Player::getAutoFightStage() const { return gLocal.getRoleParam({"autoStage"}).integer(1); }
void Player::setAutoFightState(int mode) { gLocal.setRoleParam(mode, {"autoStage"}); }
std::int64_t Player::getFaterOpen() const { return gLocal.getRoleParam({"fastLevel"}).integer(1); }
void Player::setFasterState(int level) { gLocal.setRoleParam(level, {"fastLevel"}); }

// --- line-ups ---

Value Player::getPVEEmbattle() const
{
    // Both results are copies, so changes to the line-up in memory don't reach the saved one or
    // the record by themselves.
    const Value saved = gLocal.getRoleParam({"pveembattle"});
    // A new device has no saved line-up. It then uses the line-up of the player's last battle, which the server stores.
    return saved.isNull() ? gROLEDATA["PVEEmabattleData"].clone() : saved.clone();
}

// The local file gets a copy, while sPVEEmbattle keeps the caller's list. Later changes to that
// list are therefore not saved until this is called again.
void Player::setPVEEmbattle(const Value& uids)
{
    gLocal.setRoleParam(uids.clone(), {"pveembattle"});
    sPVEEmbattle = uids;
}

// Changes only the list in memory; setPVEEmbattle() must follow if the change is to be saved. An
// unknown hero id is ignored.
void Player::addHeroToPVEEmbattle(const Value& heroId)
{
    if (const Value hero = sMercenaryData.getItemByMember("id", heroId); !hero.missing())
        sPVEEmbattle.push(hero["uid"]);
}

// Builds a new list in the same order and saves it, even if no hero was removed.
void Player::checkPVEEmbattle()
{
    const Value remaining = Value::list();
    for (const Value& uid : sPVEEmbattle.items())
        if (!sMercenaryData.getItemByKey(uid).missing())
            remaining.push(uid);
    setPVEEmbattle(remaining);
}

Value Player::getDTEmbattle() const
{
    const Value saved = gLocal.getRoleParam({"dtembattle"});
    return saved.isNull() ? sPVEEmbattle.clone() : saved.clone(); // uses the PvE line-up until another one is saved
}

void Player::setDTEmbattle(const Value& uids)
{
    gLocal.setRoleParam(uids.clone(), {"dtembattle"});
    sDTEmbattle = uids;
}

Value Player::getDTEmbattleBuff() const { return gLocal.getRoleParam({"dtembattleBuff"}).clone(); }
void Player::setDTEmbattleBuff(const Value& buff) { gLocal.setRoleParam(buff.clone(), {"dtembattleBuff"}); }

// --- payments and spending ---

void Player::rechargeEffect(const Value& amount)
{
    // Null means that there was no payment to record. Payments of 30 and 98 on one day add up to
    // 128 in the day's entry, while `danbiMax` keeps the largest single one, 98.
    if (amount.isNull())
        return;
    const Value buffs = gROLEDATA.ensureRecord("DataBuff");
    addToDay(buffs.ensureList("dayschongzhi"), amount.number());
    buffs.set("danbiMax", std::max(buffs["danbiMax"].number(), amount.number()));
}

void Player::consumeEffect(const Value& change)
{
    if (change.isNull() || change.number() >= 0)
        return;
    // The sign is turned, so the list holds positive sums: a change of -50 adds 50 to today's
    // entry.
    addToDay(gROLEDATA.ensureRecord("DataBuff").ensureList("meirixiaohao"), -change.number());
}

// Changes the balance and the day's total together. With a balance of 200, spending 50 leaves 150
// and passes -50 to consumeEffect, which ignores positive values.
void Player::spendKeJin(double amount)
{
    setKeJin(getKeJin() - amount);
    consumeEffect(-amount);
}

double Player::forceOf(const Value& lineUp) const
{
    // Starts with the main role, because line-ups don't contain it. An empty line-up therefore
    // still has the main role's force.
    double force = gFun.attributes->force({}, gCon.role_attributeCalculate_mainRole);
    for (const Value& uid : lineUp.items())
        force += gFun.attributes->force(uid.view(), gCon.role_attributeCalculate_grow);
    return force;
}

void Player::dataEyeKejinStatistics(std::string_view source, const Value& amount, const Value& items)
{
    // The two keys mean "source of spending" and "amount spent". Items follow under "name(id)", so
    // different items with the same name keep separate entries.
    const Value spent = Value::record({{"消耗来源", source}, {"消耗数量", amount.number()}});
    for (const Value& item : items.items()) {
        const Value row = cfg("object", item["id"]);
        if (row.missing())
            logWarning("obj id not exit id=%s", item["id"].toText());
        else
            spent.set(format("%s(%s)", row["name"].toText(), item["id"].toText()), item["count"].number());
    }
    logInfo("spent", "%s", writeJson(spent));
}

void clearRoleData()
{
    for (Value* list : {&gMailList, &gChengJiuFinshList})
        *list = Value::list();
    for (Value* record : {&gChatData, &gNewChatData, &gActivityDataList, &gLoopActivityMainData, &gLogicData})
        *record = Value::record();
    DailyTaskDataList = SelectRoleInfo = Value();
    gPvpResult = 2;
    // Makes the next setRoleData() replace the record instead of updating it in place, and start
    // with empty messages, even if the same role signs in again.
    gPLAYER.markSignedOut();
}
