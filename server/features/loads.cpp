#include "server/commands.h"

// Parts of the record that the client loads when it comes home to the city.

namespace server {

namespace {

struct Part {
    Command command;
    const char* field; // of DataBuff and of the reply
};
constexpr Part parts[] = {{CLI_LOAD_CZBD_RECODE, "CZBDRecode"}, {CLI_LEIJI_DENGLU_LOAD, "LeiJiDengLu"}, {CLI_LOAD_EVERYDAY_ACTIVE_DATA, "EverydayActive"}};
// What others have sent: nobody can, so far.
constexpr Command lists[] = {CLI_LOAD_LIWU_LIST, CLI_LOAD_RICHANG_JL_LIST, CLI_CHAT_PRIVATE_LIST};

} // namespace

const Feature loads([] {
    for (const Part& part : parts)
        answer(part.command, [part](Player& player, const Value&, const Value& reply) { reply.set(part.field, player.buff().needRecord(part.field)); });
    for (const Command list : lists)
        answer(list, [](Player&, const Value&, const Value& reply) { reply.set("data", Value::list()); });
    answer(CLI_LOAD_FRIEND_LIST, [](Player& player, const Value&, const Value& reply) {
        const Value friends = Value::list();
        for (const Value& one : player.buff()["Friends"].items())
            friends.push(one);
        reply.set("data", friends);
    });
    answer(CLI_LOAD_MONTHSIGN_INFO, [](Player& player, const Value&, const Value& reply) {
        for (const auto& [name, value] : player.buff().needRecord("QianDao").fields())
            reply.set(name, value);
    });
    // Everybody hears what is said to the world.
    answer(CLI_CHAT_PUBLIC, [](Player& player, const Value& request, const Value&) {
        constexpr std::size_t longest = 400; // bytes
        if (request["mess"].text().empty() || request["mess"].text().size() > longest)
            refuse();
        const Value role = player.role(), line = Value::record({{"type", 1}, {"mess", request["mess"]}, {"playerId", player.record["UserID"]}});
        for (const char* field : {"RoleName", "QualityLv", "RoleType", "Lev"})
            line.set(field, role[field]);
        player.realm.tellAll(CLI_CHAT_PUBLIC, line);
    });
});

} // namespace server
