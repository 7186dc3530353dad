#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/systems.h"

// Talents and bonds of heroes and of the main role (uid ""). Talents are arranged in rows, and a hero can study one
// talent of each row. A bond is a bonus for which the player must have certain other heroes.

namespace server {

namespace {

constexpr int talentRows = 6; // the number of rows of talents that a hero has

bool containsId(const Value& ids, const Value& id)
{
    for (const Value& element : ids.items())
        if (element.id() == id.id())
            return id.id() != 0;
    return false;
}

// Returns the list of studied talents. For each row of talents, it has the id of the talent that the hero has studied,
// or 0. The list has at least `row` entries.
Value studiedTalents(const Value& hero, std::int64_t row)
{
    const Value list = hero.ensureList("StudiedTalent");
    while (static_cast<std::int64_t>(list.size()) < row)
        list.push(0);
    return list;
}

void study(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROLE_TALENT);
    const Value hero = player.hero(request["mercenaryUID"]);
    const auto row = player.count(request["idx"], talentRows);
    const Value talents = roleRowOf(player, hero)[base::format("talent%d", row)];
    if (!containsId(talents, request["skillId"])
        || player.row("talent", talents[0])["unlocklev"].integer() > hero["Lev"].integer())
        refuse();
    const Value list = studiedTalents(hero, row);
    if (list[row - 1].id() != 0)
        refuse();
    list.set(static_cast<std::size_t>(row - 1), request["skillId"].id());
    reply.set("uid", request["mercenaryUID"]);
    reply.set("StudiedTalent", list);
}

// Removes a studied talent. The first time is free for each player. After that, it costs diamonds and is limited per
// day.
void resetTalent(Player& player, const Value& request, const Value& reply)
{
    const Value hero = player.hero(request["uid"]), resets = player.buff().ensureRecord("Talent");
    const auto row = player.count(request["idx"], talentRows);
    const Value list = studiedTalents(hero, row);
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

void activateBond(Player& player, const Value& request, const Value&)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ROLE_PASSIVE_SKILL);
    const Value hero = player.hero(request["uid"]), id = request["id"];
    const Value row = player.row("talent", id), activated = hero.ensureRecord("StudiedPassiveSkill");
    if (!containsId(roleRowOf(player, hero)["passiveSkills"], id) || activated.has(id.toText()))
        refuse();
    for (const Value& requiredHero : row["studyHero"].items()) {
        bool hasHero = false;
        for (const Value& owned : player.role()["MercenaryData"].items())
            hasHero = hasHero || owned["id"].id() == requiredHero.id();
        if (!hasHero)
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
    onCommand(CLI_JIHUO_STUDIEDPASSIVESKILL, activateBond);
});

} // namespace server
