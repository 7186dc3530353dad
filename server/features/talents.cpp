#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/systems.h"

// Talents and bonds of heroes and of the main role (uid ""). Talents are arranged in rows, and a hero can study one of
// each row. A bond needs certain other heroes, which the player must have.

namespace server {

namespace {

constexpr int rows = 6; // the number of rows of talents that a hero has

bool containsId(const Value& ids, const Value& id)
{
    for (const Value& one : ids.items())
        if (one.id() == id.id())
            return id.id() != 0;
    return false;
}

// Returns the list of studied talents. It has an entry for each row of talents up to `row`; 0 means that none is
// studied.
Value studiedTalents(const Value& who, std::int64_t row)
{
    const Value list = who.ensureList("StudiedTalent");
    while (static_cast<std::int64_t>(list.size()) < row)
        list.push(0);
    return list;
}

void study(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROLE_TALENT);
    const Value who = player.hero(request["mercenaryUID"]);
    const auto row = player.count(request["idx"], rows);
    const Value offered = roleRowOf(player, who)[base::format("talent%d", row)];
    if (!containsId(offered, request["skillId"]) || player.row("talent", offered[0])["unlocklev"].integer() > who["Lev"].integer())
        refuse();
    const Value list = studiedTalents(who, row);
    if (list[row - 1].id() != 0)
        refuse();
    list.set(static_cast<std::size_t>(row - 1), request["skillId"].id());
    reply.set("uid", request["mercenaryUID"]);
    reply.set("StudiedTalent", list);
}

// Removes a studied talent. A player's first reset is free. All others cost diamonds, and are limited per day.
void resetTalent(Player& player, const Value& request, const Value& reply)
{
    const Value who = player.hero(request["uid"]), resets = player.buff().ensureRecord("Talent");
    const auto row = player.count(request["idx"], rows);
    const Value list = studiedTalents(who, row);
    if (list[row - 1].id() == 0)
        refuse();
    if (resets["FreeBuyCount"].integer() == 0) {
        resets.set("FreeBuyCount", 1);
    } else {
        player.useUp("DataBuff.Talent.BuyCount", player.vip("dailytalentresetcount"));
        player.pay(Diamonds, player.tables.rule("resetTalentCost"));
    }
    list.set(static_cast<std::size_t>(row - 1), 0);
    reply.set("KeJin", player.amountOf(Diamonds));
    for (const char* field : {"BuyCount", "FreeBuyCount"})
        reply.set(field, resets[field]);
}

void bond(Player& player, const Value& request, const Value&)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROLE_PASSIVE_SKILL);
    const Value who = player.hero(request["uid"]), id = request["id"];
    const Value row = player.row("talent", id), activated = who.ensureRecord("StudiedPassiveSkill");
    if (!containsId(roleRowOf(player, who)["passiveSkills"], id) || activated.has(id.toText()))
        refuse();
    for (const Value& needed : row["studyHero"].items()) {
        bool there = false;
        for (const Value& hero : player.role()["MercenaryData"].items())
            there = there || hero["id"].id() == needed.id();
        if (!there)
            refuse();
    }
    player.pay(Gold, row["gold"].number());
    activated.set(id.toText(), 1);
}

} // namespace

const Feature talents([] {
    resetDaily("DataBuff.Talent.BuyCount", 0);
    onCommand(CLI_MAINROLE_STUDY_TALENT, study);
    onCommand(CLI_MERCENARY_STUDY_TALENT, study);
    onCommand(CLI_RESET_TALENT, resetTalent);
    onCommand(CLI_JIHUO_STUDIEDPASSIVESKILL, bond);
});

} // namespace server
