#include "server/strength.h"

#include "server/commands.h"

// What players may know of each other.

namespace server {

namespace {

void tellAbout(Player& player, const Value& request, const Value& reply)
{
    const Player* const other = player.realm.find(request["dstId"].id());
    if (!other)
        refuse();
    const Value role = other->role(), buff = other->buff(), lineUp = Value::list();
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "Rarity", "HuanHua", "SelectSpecializationIndex", "JieWei", "JieWeiExp", "JiFen"})
        reply.set(field, role[field]);
    reply.set("playerId", other->record["UserID"]);
    reply.set("VipLev", buff["Vip"]["Lev"]);
    double force = strengthOf(*other, "");
    reply.set("mainRoleForce", force);
    for (const Value& uid : role["PVPEmabattleData"].items())
        if (const Value hero = role["MercenaryData"][uid.shown()]; hero.isRecord()) {
            force += strengthOf(*other, uid);
            lineUp.push(hero);
        }
    reply.set("ZhanDouLi", force);
    reply.set("GongHuiName", "");
    reply.set("PaiMing", buff["LastResult"]["PaiMing"]);
    if (request["noHero"].integer() != 1)
        reply.set("PVPEmabattleData", lineUp);
}

const Feature players([] { answer(CLI_GET_PLAYER_INFO, tellAbout); });

} // namespace

} // namespace server
