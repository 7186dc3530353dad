// Actions of build/walk, the tool that plays the game by commands. These actions change the player's role on the
// server, such as give=, hero= and level=. The top of src/main_walk.cpp explains them.
#pragma once

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "server/features/auctions.h"
#include "server/features/guild.h"
#include "server/features/mail.h"
#include "server/features/stages.h"
#include "server/schedule.h"
#include "server/player.h"
#include "tools/texts.h"

#include "base/json.h"
#include "base/number.h"

#include <stdexcept>

// Returns the numbers of a list such as "1,2" or "4x3". Throws an error if the text is empty.
inline std::vector<double> numbers(std::string_view text)
{
    // Callers read the first number without looking at the size of the list, so an empty list must
    // not reach them.
    if (text.empty())
        throw std::runtime_error("a number is missing");
    std::vector<double> found;
    while (!text.empty()) {
        // Without a separator, find_first_of() returns npos, which the minimum turns into the end
        // of the text. The same trick below keeps remove_prefix() within the text when there is no
        // separator to skip. "4x3" gives 4 and 3, and "4x" only 4. A part that isn't a number
        // counts as 0.
        const auto end = std::min(text.find_first_of(",x"), text.size());
        found.push_back(parseNumber(text.substr(0, end)).value_or(0));
        text.remove_prefix(std::min(text.size(), end + 1));
    }
    return found;
}

// Returns the seconds until a time of the week, given as "2/19:31" (Tuesday, 19:31), or nothing if the text has another
// form.
inline std::optional<double> secondsUntil(std::string_view weekTime, double now)
{
    // "2/19:31" becomes the parts "2" and "19:31", and the second one the times "19" and "31".
    // Because `time` is made from the last part, a text without a slash is still split here and
    // then rejected by the count of parts.
    const std::vector<std::string> parts = split(weekTime, "/"), time = split(parts.back(), ":");
    if (parts.size() != 2 || time.size() != 2)
        return {};
    const auto number = [](const std::string& text) { return static_cast<int>(parseInteger(text).value_or(0)); };
    const server::HourOfWeek wanted{.hour = number(time[0]), .minute = number(time[1]), .weekday = number(parts[0])};
    return wanted.nextTime(now) - now;
}

// Returns the map that contains a stage, or 0 if there is no such stage.
inline dungeon::Id mapOfStage(dungeon::Id id)
{
    return cfg("mission", id).isRecord() ? dungeon::getMapIdByMissionId(id) : 0;
}

// Wins a stage with all stars, on the server and in the client. Throws an error if the stage is not open.
inline void winStage(server::Player& player, dungeon::Id stage)
{
    {
        // The functions of dungeon:: work on the current progress, which is the client's. In this
        // block, `temporary` puts the server's progress in its place, and its destructor ends that
        // at the closing brace, also if the error is thrown. The calls after the block then repeat
        // the victory for the client. Without the braces, both victories would go to the server.
        const dungeon::PlayerProgress progress = server::dungeonProgress(player);
        const dungeon::TemporaryProgress temporary(progress);
        // Opens what the role's present progress allows, so that the check below doesn't reject a
        // stage that has only just become available.
        dungeon::tryOpenDungeons();
        if (progress.missions[dungeon::progressIdOf(stage)].missing())
            throw std::runtime_error(format("stage %d needs level %d and a victory in the stage before it", stage,
                cfg("chapterMap", mapOfStage(stage))["unLockLevel"].integer()));
        dungeon::setPveDungeonBattleReturn(stage, server::maxStars);
    }
    dungeon::tryOpenDungeons();
    dungeon::setPveDungeonBattleReturn(stage, server::maxStars);
}

using RoleChange = void (*)(server::Player& player, std::string_view argument);
// Maps the word before "=" to its action. Actions that write into records directly do so twice, in
// the server's record of the player and in the client's copy (gROLEDATA and its parts); otherwise
// the two would disagree. The loops over {server, client} copy the Value objects, but such a copy
// still refers to the same record, so set() changes the original. Where two places must not share
// a record, the code calls clone().
inline const std::map<std::string_view, RoleChange> roleChanges{
    {"give", [](server::Player& player, std::string_view argument) {
         for (const std::string& entry : split(argument, ",")) {
             // The commas are already gone, so only "x" separates here: "1001x5,48" gives five of
             // item 1001 and one of item 48. Entries before a faulty one have already been given
             // when the error is thrown.
             const std::vector<double> parts = numbers(entry);
             player.give(parts[0], parts.size() > 1 ? parts[1] : 1);
         }
     }},
    {"hero", [](server::Player& player, std::string_view argument) {
         for (const std::string& entry : split(argument, ",")) {
             const std::vector<double> parts = numbers(entry);
             // The hero is added first, because the experience is booked on the uid that addHero()
             // returns. "31001x20" adds hero 31001 with the experience for level 20; without a
             // level it gets 0.
             player.addHeroExp(player.addHero(static_cast<std::int64_t>(parts[0]))["uid"].view(),
                 parts.size() > 1 ? getExpByLevel(static_cast<std::int64_t>(parts[1]), true) : 0);
         }
     }},
    {"level", [](server::Player& player, std::string_view argument) { player.addExp(getExpByLevel(parseInteger(argument).value_or(1)) - player.role()["Exp"].number()); }},
    {"task", [](server::Player& player, std::string_view argument) {
         const auto last = parseInteger(argument).value_or(0);
         // Follows the chain of tasks from task 1 and marks each as finished, including `last`,
         // after which the id becomes 0 and ends the loop. If `last` is not in the chain, or is no
         // number, the loop runs to the end of the chain.
         for (std::int64_t id = 1; id != 0; id = id == last ? 0 : cfg("zhuxiantask", id)["nextId"].id())
             for (const Value& finished :
                 {player.role().ensureRecord("TrunkTaskFinished"), gPLAYER.getFinishTaskInfo(1)})
                 finished.set(std::to_string(id), 0);
         for (const Value& buff : {player.buff(), gROLEDATA["DataBuff"]})
             buff.set("NewbieCards", 1); // otherwise the gift for new players would open and cover the screen
     }},
    {"won", [](server::Player& player, std::string_view argument) {
         const std::vector<double> range = numbers(argument);
         const auto first = static_cast<dungeon::Id>(range.front()), last = static_cast<dungeon::Id>(range.back());
         // Both ends are checked before anything changes. Ids between them may have gaps, which
         // the loop below skips. It goes upwards because a stage can require a victory in the one
         // before it. A single number is both the first and the last stage.
         for (const dungeon::Id id : {first, last})
             if (mapOfStage(id) == 0)
                 throw std::runtime_error(format("no stage has the id %d", id));
         for (dungeon::Id stage = first; stage <= last; ++stage)
             if (mapOfStage(stage) != 0)
                 winStage(player, stage);
     }},
    {"guild", [](server::Player& player, std::string_view argument) {
         const auto slash = argument.find('/');
         auto skipped = slash == argument.npos ? 0 : parseInteger(argument.substr(slash + 1)).value_or(0);
         for (const server::Guild& guild : server::allGuilds(player.realm)) {
             // The order of the conditions matters: a full guild is passed over without counting
             // down `skipped`. With "leads/2" the player therefore joins, and leads, the third
             // guild that has room.
             if (static_cast<double>(guild.members().size()) >= guild.maxMembers() || skipped-- > 0)
                 continue;
             guild.addMember(player.record["UserID"].id());
             if (argument.substr(0, slash) == "leads")
                 guild.setLeader(player.record["UserID"].id());
             gROLEDATA["DataBuff"].ensureRecord("GongHui").set("id", guild.id());
             break;
         }
     }},
    {"books", [](server::Player& player, std::string_view argument) {
         for (const Value& books : {player.buff()["ZhaoHuanShu"], ZhaohuanshuList.value()})
             for (const Value& book : books.items())
                 book.set(0, parseInteger(argument).value_or(1));
     }},
    {"vip", [](server::Player& player, std::string_view argument) {
         for (const Value& buff : {player.buff(), gROLEDATA["DataBuff"]})
             buff.ensureRecord("Vip").set("Lev", parseInteger(argument).value_or(0));
         gFun.vip->refresh();
     }},
    {"letter", [](server::Player& player, std::string_view argument) {
         const auto slash = argument.find('/');
         // Only the first slash separates the two parts, so the JSON text may contain slashes
         // itself.
         const Value letter = slash == argument.npos ? Value() : readJson(argument.substr(slash + 1), "letter");
         server::sendEventLetter(player, argument.substr(0, slash), letter, letter["things"]);
     }},
    {"member", [](server::Player& player, std::string_view argument) {
         const std::vector<std::string> parts = split(argument, "/");
         // Missing parts count as 0, so "3" only joins guild 3, "3/50" also adds 50 points, and a
         // third number puts the rewards of that map up for auction.
         const auto part = [&parts](std::size_t at) { return at < parts.size() ? parseInteger(parts[at]).value_or(0) : 0; };
         const server::Guild guild = server::findGuild(player.realm, part(0));
         const auto playerId = player.record["UserID"].id();
         guild.addMember(playerId);
         guild.addDkp(playerId, static_cast<double>(part(1)));
         if (part(2))
             server::putUpForAuction(guild, cfg("propsSet", cfg("guilddungeonsmap", part(2))["staward2"])["props"],
                 player.clock.now());
         // Copied last, after the guild has been changed, and cloned so that later changes by the
         // server don't show up in the client's data by themselves.
         gROLEDATA["DataBuff"].set("GongHui", player.buff()["GongHui"].clone());
     }},
    {"gods", [](server::Player& player, std::string_view argument) {
         for (const double god : numbers(argument))
             for (const Value& role : {player.role(), gROLEDATA["RoleData"]}) {
                 // The cast gives the key "3"; std::to_string() of the double would give
                 // "3.000000".
                 role.ensureRecord("GuShen").set(std::to_string(static_cast<int>(god)),
                     Value::record({{"id", god}, {"star", 1}}));
                 // Each god overwrites this field, so the last one in the list is the active one.
                 role.set("activedGuShen", god);
             }
     }},
    {"trained", [](server::Player& player, std::string_view argument) {
         const Value fields = readJson(argument, "trained");
         // Every hero gets a clone of each field. Otherwise a record in the JSON text would be
         // shared, and a change to one hero would change them all, on both sides.
         for (const Value& heroes : {player.role()["MercenaryData"], sMercenaryData.value()})
             for (const Value& hero : heroes.items())
                 for (const Value& field : fields.keysById())
                     hero.set(field.view(), fields[field.view()].clone());
     }},
    {"is", [](server::Player& player, std::string_view argument) {
         // The text is parsed again for each side, so the server and the client don't share the
         // records in it.
         for (const Value& role : {player.role(), gROLEDATA["RoleData"]})
             for (const auto& [field, value] : readJson(argument, "is").fields())
                 role.set(field, value);
     }},
    {"has", [](server::Player& player, std::string_view argument) {
         for (const Value& buff : {player.buff(), gROLEDATA["DataBuff"]})
             for (const auto& [record, fields] : readJson(argument, "has").fields()) {
                 // A plain value replaces the entry, while a record is merged field by field:
                 // {"Vip": {"Lev": 3}} sets the level and keeps the other fields of Vip.
                 if (!fields.isRecord())
                     buff.set(record.view(), fields);
                 for (const auto& [field, value] : fields.fields())
                     buff.ensureRecord(record.view()).set(field.view(), value.clone());
             }
     }},
    {"crowd", [](server::Player& player, std::string_view argument) {
         const Value heroes = player.role()["MercenaryData"];
         // The models are collected before the loop, because the loop adds heroes to the record
         // they come from.
         std::vector<Value> models;
         for (const Value& hero : heroes.items())
             models.push_back(hero);
         // Counts on from the present number of heroes. With two heroes and "crowd=5", the numbers
         // 2, 3 and 4 copy the models 0, 1 and 0, with uids from 900000002 on. Without a hero
         // there is nothing to copy, and the check also prevents a division by zero.
         for (auto number = static_cast<std::int64_t>(models.size());
             !models.empty() && number < parseInteger(argument).value_or(0); ++number) {
             const Value copy = models[static_cast<std::size_t>(number) % models.size()].clone();
             copy.set("uid", std::to_string(900000000 + number));
             heroes.set(copy["uid"].view(), copy);
             player.push(CLI_ADD_ROLE, Value::record({{"type", 1}, {"data", copy}}));
         }
     }}};
