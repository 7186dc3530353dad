#include "server/accounts.h"
#include "server/commands.h"

#include "base/file.h"
#include "base/json.h"
#include "rules/commands.h"
#include "rules/onlinegifts.h"

// What the main city asks for: rewards for staying, the notice board, gift codes.

namespace server {

namespace {

// --- a chain of gifts, each after some time ---

// Counted from the moment at which the last one was taken.
void countDown(Player& player)
{
    const Value gift = player.buff().needRecord("ZaiXianJiangLi");
    const Value row = player.tables("zaixianjiangli", gift["id"]);
    if (!gift.has("ready"))
        gift.set("ready", player.clock.now() + row["rewardCd"].number());
    player.clock.bound(gift, "ready", row["rewardCd"].number());
    gift.set("Time", std::max(0.0, gift["ready"].number() - player.clock.now()) * 1000);
}

void takeOnlineGift(Player& player, const Value&, const Value& reply)
{
    constexpr double early = 2; // the client's clock is not ours
    const Value gift = player.buff()["ZaiXianJiangLi"];
    const Value row = player.row("zaixianjiangli", gift["id"]);
    if (gift["ready"].number() - player.clock.now() > early)
        refuse();
    const Value things = player.tables("propsSet", row["rewardId"])["props"];
    for (const Value& one : things.items())
        player.give(one[0], onlinegifts::countFor(player.tables("object", one[0]), one[1].number(), player.level()));
    gift.set("id", gift["id"].number() + 1);
    gift.remove("ready");
    countDown(player);
    for (const char* field : {"id", "Time"})
        reply.set(field, gift[field]);
}

// --- whoever runs the server writes notice.txt and codes.json into its folder ---

std::string ownFile(Player& player, const char* name) { return base::readFile(player.accounts.store.folder() + name).value_or(""); }

// {"CODE": {"props": [[id, count]], "kind": "...", "until": seconds, "times": how many may use it}}
void useCode(Player& player, const Value& request, const Value& reply)
{
    enum { Unknown = 4, Used = 5, Expired = 9, SameKind = 12 };
    const std::string word = request["card"].text();
    const Value code = base::readJson(ownFile(player, "codes.json")).value[word];
    if (!code.isRecord())
        refuse(Unknown);
    const Value mine = player.record.needRecord("UsedCodes"), uses = player.realm.shared("codes");
    if (code["until"].number() > 0 && code["until"].number() < player.clock.now())
        refuse(Expired);
    if (mine.has(word) || (code["times"].number() > 0 && uses[word].number() >= code["times"].number()))
        refuse(Used);
    if (const Value kind = code["kind"]; kind.isText())
        for (const auto& [other, of] : mine.fields())
            if (of == kind)
                refuse(SameKind);
    mine.set(word, code["kind"].shown());
    uses.add(word, 1);
    player.give(code["props"]);
    reply.set("props", code["props"]);
}

} // namespace

const Feature city([] {
    onSelect(countDown);
    answer(CLI_ZAIXIANJIANGLI_LINGQU, takeOnlineGift);
    answer(CLI_CARD_DUI_HUAN, useCode);
    answer(CLI_SYSTEM_GONG_GAO, [](Player& player, const Value&, const Value& reply) {
        reply.set("mess", ownFile(player, "notice.txt")); // empty: there is none
    });
});

} // namespace server
