#include "server/accounts.h"
#include "server/commands.h"

#include "base/file.h"
#include "base/json.h"
#include "rules/commands.h"

#include <cctype>

// Small features of the main city: gifts that become available after some time, the notice board, and gift codes.

namespace server {

namespace {

// --- online gifts: a series of gifts, each available some time after the previous one was taken ---

// Updates `Time`, the number of milliseconds until the next gift is available. The waiting time begins when the player
// takes a gift.
void updateGiftTime(Player& player)
{
    const Value gift = player.buff().ensureRecord("ZaiXianJiangLi");
    const Value row = player.tables("zaixianjiangli", gift["id"]);
    if (!gift.has("ready"))
        gift.set("ready", player.clock.now() + row["rewardCd"].number());
    player.clock.correctFutureTime(gift, "ready", row["rewardCd"].number());
    gift.set("Time", std::max(0.0, gift["ready"].number() - player.clock.now()) * 1000);
}

void takeOnlineGift(Player& player, const Value&, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client's clock may differ from the server's
    const Value gift = player.buff()["ZaiXianJiangLi"];
    const Value row = player.row("zaixianjiangli", gift["id"]);
    if (gift["ready"].number() - player.clock.now() > tolerance)
        refuse();
    const Value items = player.tables("propsSet", row["rewardId"])["props"];
    for (const Value& item : items.items())
        player.give(item[0], item[1].number());
    gift.set("id", gift["id"].number() + 1);
    gift.remove("ready");
    updateGiftTime(player);
    for (const char* field : {"id", "Time"})
        reply.set(field, gift[field]);
}

// --- files that the server's operator writes into its folder: notice.txt and codes.json ---

std::string operatorFile(Player& player, const char* name)
{
    return base::readFile(player.accounts.store.folder() + name).value_or("");
}

std::string inCapitals(std::string text)
{
    for (char& letter : text)
        letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    return text;
}

// Redeems a gift code of codes.json: {"CODE": {"props": [[id, count]], "kind": "...", "until": seconds since 1970,
// "times": how often it can be used}}. A player can use one code of each kind. Capital and small letters make no
// difference, because the client sends all codes in capitals.
void useCode(Player& player, const Value& request, const Value& reply)
{
    enum { Unknown = 4, Used = 5, Expired = 9, SameKind = 12 };
    const std::string text = inCapitals(request["card"].text());
    Value code;
    for (const auto& [name, entry] : base::readJson(operatorFile(player, "codes.json")).value.fields())
        if (inCapitals(name.text()) == text)
            code = entry;
    if (!code.isRecord())
        refuse(Unknown);
    const Value usedCodes = player.record.ensureRecord("UsedCodes"), useCounts = player.realm.sharedRecord("codes");
    if (code["until"].number() > 0 && code["until"].number() < player.clock.now())
        refuse(Expired);
    if (usedCodes.has(text) || (code["times"].number() > 0 && useCounts[text].number() >= code["times"].number()))
        refuse(Used);
    if (const Value kind = code["kind"]; kind.isText())
        for (const auto& [usedCode, usedKind] : usedCodes.fields())
            if (usedKind == kind)
                refuse(SameKind);
    usedCodes.set(text, code["kind"].toText());
    useCounts.add(text, 1);
    player.give(code["props"]);
    reply.set("props", code["props"]);
}

} // namespace

const Feature city([] {
    onRoleSelected(updateGiftTime);
    onCommand(CLI_ZAIXIANJIANGLI_LINGQU, takeOnlineGift);
    onCommand(CLI_CARD_DUI_HUAN, useCode);
    onCommand(CLI_SYSTEM_GONG_GAO, [](Player& player, const Value&, const Value& reply) {
        reply.set("mess", operatorFile(player, "notice.txt")); // empty if there is no notice
    });
});

} // namespace server
