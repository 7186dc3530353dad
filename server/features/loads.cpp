#include "server/commands.h"

// Parts of the record that the client loads when it comes home to the city.

namespace server {

namespace {

struct Part {
    Command command;
    const char* field; // of DataBuff and of the reply
};
constexpr Part parts[] = {{CLI_LOAD_CZBD_RECODE, "CZBDRecode"}};

} // namespace

const Feature loads([] {
    for (const Part& part : parts)
        answer(part.command, [part](Player& player, const Value&, const Value& reply) { reply.set(part.field, player.buff().needRecord(part.field)); });
});

} // namespace server
