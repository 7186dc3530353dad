#include "server/features/mail.h"

#include "server/commands.h"

#include "base/json.h"
#include "rules/commands.h"
#include "rules/mail.h"
#include "rules/timeutil.h"

// Letters to players. They are saved in the role's record as {id, title, content, sender, recvtime, attach, hash,
// state, remind, top}. `attach` has the gifts as JSON, or is "". `remind` and `top` are 1 for important letters. The
// server itself doesn't use `hash` and `state`.

namespace server {

namespace {

Value mailRecord(Player& player) { return player.record.ensureRecord("Mails"); }
Value mails(Player& player) { return mailRecord(player).ensureRecord("list"); }

// Removes old letters without gifts. Clients delete such letters by themselves, and would otherwise receive them again
// whenever they load the letters. Letters with gifts stay until the player takes the gifts.
void removeOldMails(Player& player)
{
    const Value letters = mails(player);
    for (const Value& id : letters.keysById())
        if (letters[id]["attach"].view().empty()
            && player.clock.now() - letters[id]["recvtime"].number() > mail::secondsUntilDeleted)
            letters.remove(id.view());
}

Value mailsAfter(Player& player, double id)
{
    const Value newer = Value::list();
    for (const Value& mail : mails(player).items())
        if (mail["id"].number() > id)
            newer.push(mail);
    return newer;
}

void loadMails(Player& player, const Value& request, const Value& reply)
{
    removeOldMails(player);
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
    constexpr int alreadyTaken = 2; // the gift was already taken, but the client has not received the reply
    if (!mail.isRecord() || mail["attach"].text().empty())
        refuse(alreadyTaken);
    player.give(base::readJson(mail["attach"].text()).value);
    deleteMail(player, request, reply);
}

void saveLetter(Player& player, std::string_view title, std::string_view content, const Value& gifts,
    std::string_view sender, bool isImportant)
{
    const double id = mailRecord(player).add("last", 1);
    mails(player).set(Value(id).toText(),
        Value::record({{"id", id}, {"title", title}, {"content", content}, {"sender", sender},
            {"recvtime", player.clock.now()}, {"attach", gifts.empty() ? std::string() : base::writeJson(gifts)},
            {"hash", ""}, {"state", 0}, {"remind", isImportant ? 1 : 0}, {"top", isImportant ? 1 : 0}}));
}

void send(Player& player, std::string_view title, std::string_view content, const Value& gifts, std::string_view sender,
    bool isImportant)
{
    if (Population::isSimulated(player.record["UserID"].id())) // simulated players don't read letters
        return;
    constexpr std::size_t maxGifts = 5;
    Value part = Value::list();
    for (const Value& gift : gifts.items()) {
        if (part.size() == maxGifts)
            saveLetter(player, title, content, std::exchange(part, Value::list()), sender, isImportant);
        part.push(gift.isList() ? Value::record({{"id", gift[0]}, {"count", gift[1]}}) : gift);
    }
    saveLetter(player, title, content, part, sender, isImportant);
    // Sends all letters that the client has not confirmed, because an earlier packet may have been lost.
    player.push(CLI_LOAD_MAIL_LIST,
        Value::record({{"data", mailsAfter(player, mailRecord(player)["known"].number())}}));
}

// --- texts of the table `letters` ---

// Returns whether a value fulfils a condition of the table `letters`: an equal value, or a list with the minimum and,
// optionally, the maximum.
bool fits(const Value& condition, const Value& value)
{
    if (!condition.isList())
        return condition == value;
    return value.number(-1) >= condition[0].number()
        && (condition.size() < 2 || value.number() <= condition[1].number());
}

Value letterFor(Player& player, std::string_view event, const Value& details)
{
    for (const Value& letter : player.tables("letters").items())
        if (letter["event"].view() == event) {
            bool fitsAll = true;
            for (const auto& [field, condition] : letter["when"].fields())
                fitsAll = fitsAll && fits(condition, details[field]);
            if (fitsAll)
                return letter;
        }
    return {};
}

// --- letters for certain days: the first day and anniversaries, and for the return after a break ---

// Returns the number of years since the player's first day if today is its anniversary, otherwise a missing value. Both
// parameters are days since 1970. If the first day was a 29 February, years without a leap day have the anniversary on
// 1 March.
Value yearsOnAnniversary(int firstDay, int today)
{
    const TimeUtil::Date date = TimeUtil::dateOf(Clock::midnight(firstDay));
    const int year = TimeUtil::dateOf(Clock::midnight(today)).year;
    const bool isAnniversary = Clock::dayOf(TimeUtil::startOfDate(year, date.month, date.day)) == today;
    return isAnniversary ? Value(year - date.year) : Value();
}

void sendDatedLetters(Player& player)
{
    if (Population::isSimulated(player.record["UserID"].id()))
        return;
    const Value record = mailRecord(player);
    const int today = player.clock.day();
    if (!record.has("since")) {
        record.set("since", today);
        return sendEventLetter(player, "firstLetter");
    }
    const int firstDay = static_cast<int>(record["since"].integer());
    const Value age = Value::record({{"days", today - firstDay}, {"years", yearsOnAnniversary(firstDay, today)}});
    if (letterFor(player, "birthday", age).isRecord())
        sendEventLetter(player, "birthday", age);
}

// Welcomes a player who was away for some days. This counts from the last login. The role's last update would not do,
// because roles are also updated while their players are away, for example when the arena sends its daily rewards.
void welcomeBack(Player& player)
{
    const int today = player.clock.day();
    const Value absence = Value::record({{"days", today - player.buff()["loginDay"].integer(today)}});
    if (letterFor(player, "back", absence).isRecord())
        sendEventLetter(player, "back", absence);
}

} // namespace

void sendMail(Player& player, std::string_view title, std::string_view content, const Value& gifts, std::string_view sender)
{
    send(player, title, content, gifts, sender, false);
}

void sendEventLetter(Player& player, std::string_view event, const Value& details, const Value& gifts)
{
    const Value letter = letterFor(player, event, details);
    if (!letter.isRecord())
        base::logWarning("the table letters has no letter for the event %s", std::string(event));
    const Value words = details.isRecord() ? details.clone() : Value::record(), allGifts = Value::list();
    words.set("name", player.role()["RoleName"]);
    for (const Value& list : {gifts, letter["props"]})
        for (const Value& gift : list.items())
            allGifts.push(gift);
    send(player, letter["title"].text(event), fillPlaceholders(letter["text"].text(), words), allGifts,
        letter["sender"].text("守夜人"), letter["remind"].integer() == 1);
}

// Migration: removes the letters of simulated players, who don't receive letters any more.
void removeSimulatedMail(Player& player)
{
    if (Population::isSimulated(player.record["UserID"].id()))
        player.record.remove("Mails");
}

const Feature mail([] {
    addRoleMigration(10, removeSimulatedMail);
    onNewDay(sendDatedLetters);
    onDailyLogin(welcomeBack);
    onCommand(CLI_LOAD_MAIL_LIST, loadMails);
    onCommand(CLI_DELETE_MAIL, deleteMail);
    onCommand(CLI_PICK_UP_FUJIAN, takeAttachment);
});

} // namespace server
