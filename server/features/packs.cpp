#include "server/features/packs.h"

#include "server/commands.h"

#include "base/number.h"
#include "rules/commands.h"
#include "rules/systems.h"

#include <algorithm>
#include <set>

namespace server {

namespace {

constexpr int cardsPerPack = 3, heroCardType = 16, heroCallType = 1;

Value rowOf(Player& player, const Value& card) { return player.tables("object", card["propID"]); }

// `item` is a row of the table `object`.
bool isHeroCard(const Value& item)
{
    return item["type"].integer() == heroCardType && item["call_type"].integer() == heroCallType;
}

// Returns the cards of heroes that the player will still get from main tasks or from the gift of the second day. Packs
// don't contain these cards until then.
std::set<std::int64_t> cardsOfLaterHeroes(Player& player)
{
    std::set<std::int64_t> cards;
    const Value finished = player.role()["TrunkTaskFinished"];
    for (const Value& story : player.tables("storypack").items())
        if (finished[story["id"]].missing())
            cards.insert({story["card"].id(), story["warriorCard"].id()});
    for (const Value& task : player.tables("zhuxiantask").items())
        if (finished[task["id"]].missing())
            for (const auto& [item, count] : task["jiangLiItems"].fields())
                cards.insert(Value(item).id());
    if (player.buff()["tianjianghaoli"].integer() == 0)
        cards.insert(player.tables("LuxuryGifts", 1)["prop1"].id());
    return cards;
}

// Gives the player shards of each hero that is still missing for a bond (a bonus for owning certain heroes).
void giveMissingShards(Player& player, const Value& bond)
{
    for (const Value& hero : player.tables("talent", bond)["studyHero"].items())
        for (const Value& book : player.tables("newsummonbook").items())
            if (book["heroid"].id() == hero.id() && player.findHero(hero.id()).missing())
                player.give(book["herofragment"], book["herofragmentnum"].number());
}

Value ownedPacks(Player& player) { return player.buff().ensureList("ZhaoHuanShu"); }

// Records a draw (the opening of a pack), and increases the counter for this kind of pack. Returns the counter's old
// value, which is -1 at the first draw.
std::int64_t countDraw(Player& player, packs::Kind kind)
{
    constexpr std::size_t maxRecords = 10;
    const Value records = player.buff().ensureList("RecodeZhaoHuanShu");
    records.push(Value::record({{"id", kind}, {"time", player.clock.now()}}));
    while (records.size() > maxRecords)
        records.removeAt(0);
    const Value counters = ownedPacks(player)[kind - 1];
    const auto oldCount = counters[1].integer();
    counters.set(1, oldCount + 1);
    return oldCount;
}

// Adds the data that the client needs to show the drawn cards. `packLook` is the kind of pack that the client shows.
void addCardData(Player& player, const Value& packet, packs::Kind packLook, const Value& cards)
{
    packet.set("id", packLook);
    packet.set("props", cards);
    for (const char* field : {"ZhaoHuanShu", "RecodeZhaoHuanShu"})
        packet.set(field, player.buff()[field]);
}

// --- packs that the shop sells ---

enum Offer {
    OneGreen = 1,
    OneViolet,
    Weekly = packs::weeklyPackOffer,
    Ticket = packs::ticketPackOffer,
    TenVioletPacks,
    GiftPack,
    TenGreenPacks
};

void checkGreenLimit(Player& player, int count)
{
    const Value sold = player.buff()["tuiJian"];
    const double soldCount = sold[OneGreen - 1]["BuyCount"].number() + sold[TenGreenPacks - 1]["BuyCount"].number();
    if (soldCount + count > player.vip("BuyMaxCount"))
        refuse();
}

void buy(Player& player, const Value& request, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client's clock may differ from the server's
    enum { FreeDraw, PaidDraw };
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::MALL);
    const Value offer = player.row("recommend", request["id"]);
    const auto id = offer["ID"].integer();
    if (id == Weekly || id == GiftPack)
        refuse();
    const Value state = player.buff()["tuiJian"][id - 1];
    // Packs that cost tickets are never free. For them, the type of a free draw means ten packs for ten tickets.
    const bool hasFreeType = request["buyType"].integer(PaidDraw) == FreeDraw, tenTickets = hasFreeType && id == Ticket;
    const int times = tenTickets ? 10 : 1, count = static_cast<int>(offer["cardNum"].integer(1)) * times;
    if (hasFreeType && !tenTickets) {
        if (offer["freeCD"].number() <= 0 || state["LengQueTime"].number() > player.clock.now() + tolerance)
            refuse();
        state.set("LengQueTime", player.clock.now() + offer["freeCD"].number() * 60);
    } else {
        if (id == OneGreen || id == TenGreenPacks)
            checkGreenLimit(player, count);
        player.pay(offer["type"], packs::price(offer, player.tables("VIP", player.buff()["Vip"]["Lev"])) * times);
        state.add("BuyCount", count);
    }
    player.give(offer["buyExpID"], offer["buyExpNum"].number() * times);
    const packs::Kind kind = tenTickets ? packs::TenBlue : packs::kindOfOffer(id);
    const Value draw = Value::record();
    const Value cards = openPacks(player, packs::singleKindOf(kind), offer["cardID"].id(), count);
    addCardData(player, draw, kind, cards);
    // This push has data that the client needs to show the cards. It is sent before the reply, because the client shows
    // the cards as soon as it receives the reply.
    player.push(CLI_ZHAOHUANSHU_CHOUQU, draw);
    reply.set("props", cards);
    player.reportDeed(Deed::DrawCards, count, id);
    reply.set("id", id);
    reply.set("LengQueTime", state["LengQueTime"]);
    reply.set("count", state["BuyCount"]);
    reply.set("Gold", player.amountOf(Gold));
}

// --- packs that the player owns, and the pack that a new player gets at the end of the tutorial ---

bool isGiftDue(Player& player)
{
    return player.buff()["NewbieCards"].integer() == 0
        && player.role()["TrunkTaskFinished"].has(Value(player.tables.rule("NewbieEndTask")).toText());
}

void openOwnedPack(Player& player, const Value& request, const Value& reply)
{
    const auto id = request["id"].integer();
    if (id == packs::Gift) {
        if (!isGiftDue(player))
            refuse();
        player.buff().set("NewbieCards", 1);
        std::set<std::int64_t> laterGifts; // the cards that the player will get as gifts on the first days
        for (const Value& day : player.tables("dayActive").items())
            laterGifts.insert(day["awardId"].id());
        const Value cards = drawCards(player, OrangeBag, true, laterGifts);
        player.give(cards);
        return addCardData(player, reply, packs::Gift, cards);
    }
    if (id < packs::Green || id > packs::Orange)
        refuse();
    const Value pack = ownedPacks(player)[id - 1];
    if (pack[0].number() < 1)
        refuse();
    pack.set(0, pack[0].number() - 1);
    const auto kind = static_cast<packs::Kind>(id);
    addCardData(player, reply, kind, openPacks(player, kind, GreenBag + id - 1));
    player.reportDeed(Deed::DrawCards, 1, 0);
}

// The counter of draws is -1 before the first draw. Older roles that have not drawn any cards can have 0, which this
// corrects.
void resetUnusedCounters(Player& player)
{
    if (player.buff()["RecodeZhaoHuanShu"].empty())
        for (const Value& pack : ownedPacks(player).items())
            pack.set(1, -1);
}

} // namespace

Value drawCards(Player& player, std::int64_t bag, bool withHero, const std::set<std::int64_t>& except)
{
    const std::string column = base::format("bag%d", bag);
    std::vector<Value> candidates, newHeroes, ownedHeroes, cards;
    std::set<std::int64_t> excluded = cardsOfLaterHeroes(player);
    excluded.insert(except.begin(), except.end());
    for (const Value& card : player.tables("bagitem").items())
        if (card[column].integer() == 1 && card["switch"].integer() == 1 && card["level"].integer() <= player.level()
            && (rowOf(player, card)["type"].integer() != heroCardType || !excluded.contains(card["propID"].id()))) {
            candidates.push_back(card);
            if (const Value item = rowOf(player, card); withHero && isHeroCard(item))
                (player.findHero(item["role_id"].id()).missing() ? newHeroes : ownedHeroes).push_back(card);
        }
    if (const auto& heroes = newHeroes.empty() ? ownedHeroes : newHeroes; !heroes.empty())
        cards.push_back(drawRow(player.random, heroes, "weight"));
    while (!candidates.empty() && cards.size() < cardsPerPack)
        cards.push_back(drawRow(player.random, candidates, "weight"));
    std::ranges::stable_sort(cards, {}, [&](const Value& card) { // items first, then creatures, then heroes
        const Value row = rowOf(player, card);
        return row["type"].integer() != heroCardType ? 0 : row["call_type"].integer() == heroCallType ? 2 : 1;
    });
    const Value result = Value::list();
    for (const Value& card : cards)
        result.push(Value::record({{"id", card["propID"]}, {"count", card["num"]}}));
    return result;
}

Value openPacks(Player& player, packs::Kind kind, std::int64_t bag, int count)
{
    const Value allCards = Value::list(), items = Value::record();
    while (count-- > 0) {
        const int cycle = static_cast<int>(player.tables.rule("openPackHeroTimes", 10));
        const bool mustHaveHero = packs::packsUntilHero(countDraw(player, kind), cycle) == 1;
        const Value cards = drawCards(player, bag, mustHaveHero && packs::guaranteesHero(kind));
        for (const Value& card : cards.items()) {
            allCards.push(card);
            if (player.tables("object", card["id"])["type"].integer() == heroCardType)
                // Gives heroes before the next pack is drawn, so that a guaranteed hero in it is a different one.
                player.give(card["id"], card["count"].number());
            else
                items.add(card["id"].toText(), card["count"].number());
        }
    }
    // `items` has sums, so that the client is notified only once for each item.
    for (const auto& [id, sum] : items.fields())
        player.give(base::parseInteger(id.view()).value_or(0), sum.number());
    return allCards;
}

void giveStoryPack(Player& player, const Value& taskId)
{
    constexpr int warrior = 400;
    const Value pack = player.tables("storypack", taskId), offer = player.tables("recommend", pack["offer"]);
    const Value price = offer["type"];
    if (pack["bond"].integer() > 0)
        giveMissingShards(player,
            player.tables("rolelist", player.role()["RoleType"])["passiveSkills"][pack["bond"].integer() - 1]);
    if (const Value state = player.buff()["tuiJian"][offer["ID"].integer() - 1];
        offer["freeCD"].number() > 0 && state["LengQueTime"].number() <= player.clock.now())
        state.set("LengQueTime", player.clock.now() + offer["freeCD"].number() * 60);
    if (price.id() != 0 && price.id() != Gold && price.id() != Diamonds
        && player.amountOf(price.id()) >= offer["cost"].number())
        player.pay(price.id(), offer["cost"].number());
    player.give(offer["buyExpID"], offer["buyExpNum"].number());
    player.give(pack["props"]);
    player.give(pack[player.role()["RoleType"].integer() == warrior && pack.has("warriorCard") ? "warriorCard" : "card"], 1);
}

const Feature cardPacks([] {
    onNewDay([](Player& player) {
        for (const Value& offer : player.buff()["tuiJian"].items())
            offer.set("BuyCount", 0);
    });
    onRoleSelected([](Player& player) {
        const Value offers = player.buff()["tuiJian"];
        for (std::size_t at = 0; at < offers.size(); ++at)
            player.clock.correctFutureTime(offers[at], "LengQueTime",
                player.tables("recommend", at + 1)["freeCD"].number() * 60);
    });
    onRoleSelected(resetUnusedCounters);
    onCommand(CLI_TUIJIAN_BUY, buy);
    onCommand(CLI_ZHAOHUANSHU_CHOUQU, openOwnedPack);
});

} // namespace server
