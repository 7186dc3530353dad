#include "server/features/mail.h"

#include "server/commands.h"

#include "base/json.h"
#include "rules/commands.h"
#include "rules/mail.h"

// Letters to players. They are saved in the role's record as {id, title, content, sender, recvtime, attach, hash,
// state, remind, top}. `attach` has the gifts as JSON, or is "".

namespace server {

namespace {

Value mailRecord(Player& player) { return player.record.ensureRecord("Mails"); }
Value mails(Player& player) { return mailRecord(player).ensureRecord("list"); }

// Removes old letters without gifts. Clients delete such letters by themselves, and would otherwise receive them again
// and again. Letters with gifts stay until the player takes the gifts.
void dropOldMails(Player& player)
{
    const Value all = mails(player);
    for (const Value& id : all.keysById())
        if (all[id]["attach"].view().empty() && player.clock.now() - all[id]["recvtime"].number() > mail::secondsUntilDeleted)
            all.remove(id.view());
}

Value mailsAfter(Player& player, double id)
{
    const Value fresh = Value::list();
    for (const Value& mail : mails(player).items())
        if (mail["id"].number() > id)
            fresh.push(mail);
    return fresh;
}

void loadMails(Player& player, const Value& request, const Value& reply)
{
    dropOldMails(player);
    mailRecord(player).set("known", request["begin"].number());
    reply.set("data", mailsAfter(player, request["begin"].number()));
}

void deleteMail(Player& player, const Value& request, const Value& reply)
{
    mails(player).set(request["id"].toText(), {});
    reply.set("id", request["id"]);
}

void takeAttachment(Player& player, const Value& request, const Value& reply)
{
    const Value mail = mails(player)[request["id"].toText()];
    constexpr int noSuchLetter = 2; // the gift was taken already, but the client has not received the reply
    if (!mail.isRecord() || mail["attach"].text().empty())
        refuse(noSuchLetter);
    player.give(base::readJson(mail["attach"].text()).value);
    deleteMail(player, request, reply);
}

void post(Player& player, std::string_view title, std::string_view content, const Value& things, std::string_view sender, bool important)
{
    const double id = mailRecord(player).add("last", 1);
    mails(player).set(Value(id).toText(),
        Value::record({{"id", id}, {"title", title}, {"content", content}, {"sender", sender}, {"recvtime", player.clock.now()},
            {"attach", things.empty() ? std::string() : base::writeJson(things)}, {"hash", ""}, {"state", 0}, {"remind", important ? 1 : 0}, {"top", important ? 1 : 0}}));
}

void send(Player& player, std::string_view title, std::string_view content, const Value& things, std::string_view sender, bool important)
{
    if (Population::isSimulated(player.record["UserID"].id())) // simulated players don't read letters
        return;
    constexpr std::size_t inOne = 5;
    Value some = Value::list();
    for (const Value& thing : things.items()) {
        if (some.size() == inOne)
            post(player, title, content, std::exchange(some, Value::list()), sender, important);
        some.push(thing.isList() ? Value::record({{"id", thing[0]}, {"count", thing[1]}}) : thing);
    }
    post(player, title, content, some, sender, important);
    // Sends all letters that the client has not confirmed, because an earlier packet may have been lost.
    player.push(CLI_LOAD_MAIL_LIST, Value::record({{"data", mailsAfter(player, mailRecord(player)["known"].number())}}));
}

// --- texts of the table `letters` ---

bool fits(const Value& wanted, const Value& is)
{
    if (!wanted.isList())
        return wanted == is;
    return is.number(-1) >= wanted[0].number() && (wanted.size() < 2 || is.number() <= wanted[1].number());
}

Value letterFor(Player& player, std::string_view event, const Value& what)
{
    for (const Value& letter : player.tables("letters").items())
        if (letter["event"].view() == event) {
            bool all = true;
            for (const auto& [field, wanted] : letter["when"].fields())
                all = all && fits(wanted, what[field]);
            if (all)
                return letter;
        }
    return {};
}

// --- letters for certain days: the first, anniversaries, and a return after a break ---

void sendDatedLetters(Player& player)
{
    if (Population::isSimulated(player.record["UserID"].id()))
        return;
    constexpr int year = 365;
    const Value all = mailRecord(player);
    const int today = player.clock.day();
    if (!all.has("since")) {
        all.set("since", today);
        return sendEventLetter(player, "firstLetter");
    }
    const int days = today - static_cast<int>(all["since"].integer());
    const Value years = days % year == 0 ? Value(days / year) : Value();
    if (letterFor(player, "birthday", Value::record({{"days", days}, {"years", years}})).isRecord())
        sendEventLetter(player, "birthday", Value::record({{"days", days}, {"years", years}}));
    const Value away = Value::record({{"days", today - player.buff()["day"].integer(today)}});
    if (letterFor(player, "back", away).isRecord())
        sendEventLetter(player, "back", away);
}

} // namespace

void sendMail(Player& player, std::string_view title, std::string_view content, const Value& things, std::string_view sender)
{
    send(player, title, content, things, sender, false);
}

void sendEventLetter(Player& player, std::string_view event, const Value& what, const Value& things)
{
    const Value letter = letterFor(player, event, what);
    if (!letter.isRecord())
        base::logWarning("no letter tells of %s", std::string(event));
    const Value words = what.isRecord() ? what.clone() : Value::record(), all = Value::list();
    words.set("name", player.role()["RoleName"]);
    for (const Value& some : {things, letter["props"]})
        for (const Value& thing : some.items())
            all.push(thing);
    send(player, letter["title"].text(event), fillPlaceholders(letter["text"].text(), words), all, letter["sender"].text("守夜人"), letter["remind"].integer() == 1);
}

// Migration: removes the letters of simulated players, who no longer receive any.
void removeSimulatedMail(Player& player)
{
    if (Population::isSimulated(player.record["UserID"].id()))
        player.record.remove("Mails");
}

const Feature mail([] {
    addRoleMigration(10, removeSimulatedMail);
    onNewDay(sendDatedLetters);
    onCommand(CLI_LOAD_MAIL_LIST, loadMails);
    onCommand(CLI_DELETE_MAIL, deleteMail);
    onCommand(CLI_PICK_UP_FUJIAN, takeAttachment);
});

} // namespace server
