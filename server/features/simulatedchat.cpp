#include "server/features/simulatedchat.h"

#include "server/commands.h"
#include "server/features/chat.h"
#include "server/features/friends.h"
#include "server/features/news.h"
#include "server/features/players.h"

#include "base/utf8.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "rules/timeutil.h"

#include <algorithm>

namespace server {

namespace {

constexpr double minuteSeconds = 60, hourSeconds = 3600;

// --- lines ---

// Chooses a line of the table `talk` for a simulated player, if possible one that fits their temper. `where` and `on`
// are columns of the table, and `words` fill the line's placeholders. Returns "" if all lines were used recently.
std::string chooseLine(Realm& realm, std::int64_t speaker, std::string_view where, std::string_view on, const Value& words)
{
    constexpr double byHim = 7 * TimeUtil::day, byAnybody = 20 * hourSeconds;
    const double now = realm.clock.now();
    const Value said = realm.sharedRecord("talk").ensureRecord("said"), temper = realm.population.profileOf(speaker)["temper"];
    std::vector<Value> his, others;
    for (const Value& row : realm.tables("talk").items()) {
        if (row["where"].view() != where || row["on"].view() != on)
            continue;
        const Value before = said[row["id"].toText()];
        // Private answers can be repeated after an hour, because a player who asks expects an answer.
        if (where == "private" ? before["by"][std::to_string(speaker)].number() > now - hourSeconds
                               : before["at"].number() > now - byAnybody || before["by"][std::to_string(speaker)].number() > now - byHim)
            continue;
        (row["temper"] == temper ? his : others).push_back(row);
    }
    const std::vector<Value>& from = his.empty() ? others : his;
    if (from.empty())
        return {};
    const Value row = from[static_cast<std::size_t>(talkRandom().integer(0, static_cast<std::int64_t>(from.size()) - 1))];
    const Value mark = said.ensureRecord(row["id"].toText()), by = mark.ensureRecord("by");
    for (const Value& who : by.keysById())
        if (by[who].number() < now - byHim)
            by.remove(who.view());
    mark.set("at", now);
    by.set(std::to_string(speaker), now);
    return fillPlaceholders(row["text"].text(), words);
}

// --- in the world and in guilds ---

// Chooses a simulated player who is online and not in `silent`. Talkative players are chosen more often. `among` is a
// list of ids, or missing for all simulated players. Returns 0 if nobody fits.
std::int64_t chooseSpeaker(Realm& realm, const Value& among, const std::vector<std::int64_t>& silent)
{
    std::vector<std::int64_t> all;
    const auto consider = [&](std::int64_t id) {
        constexpr int usual = 3;
        if (realm.population.isOnline(id) && std::ranges::find(silent, id) == silent.end())
            all.insert(all.end(), static_cast<std::size_t>(realm.tables("tempers", realm.population.profileOf(id)["temper"])["talks"].integer(usual)), id);
    };
    if (among.isList()) {
        for (const Value& id : among.items())
            if (Population::isSimulated(id.id()))
                consider(id.id());
    } else
        for (const std::int64_t id : realm.population.all())
            consider(id);
    return all.empty() ? 0 : all[static_cast<std::size_t>(talkRandom().integer(0, static_cast<std::int64_t>(all.size()) - 1))];
}

void scheduleLine(Realm& realm, double seconds, std::int64_t who, std::string_view text, const Value& guild = {})
{
    if (who && !text.empty())
        realm.scheduleAfter(seconds, "company.line", Value::record({{"who", who}, {"text", text}, {"guild", guild}}));
}

void sendLine(Realm& realm, const Value& line)
{
    Player* const who = realm.find(line["who"].id());
    if (!who)
        return;
    const Value guild = line["guild"], said = chatLine(guild.id() ? Channel::Guild : Channel::World, briefRecord(*who), chatText(ChatPartKind::Words, line["text"].view()));
    guild.id() ? sendToGuild(realm, guild, said) : realm.pushToAll(CLI_CHAT_PUBLIC, said);
}

void scheduleComments(Realm& realm, std::string_view where, const Value& guild, const Value& members, std::string_view event, const Value& what, std::int64_t about)
{
    std::vector<std::int64_t> silent{about};
    double after = talkRandom().between(5, 20);
    for (auto voices = talkRandom().integer(1, 3); voices > 0; --voices, after += talkRandom().between(8, 40))
        if (const std::int64_t who = chooseSpeaker(realm, members, silent)) {
            scheduleLine(realm, after, who, chooseLine(realm, who, where, event, what), guild);
            silent.push_back(who);
        }
}

// Returns a random event of `talkhours` that fits the current time, or "quiet" if none does.
std::string_view chooseTimelyEvent(Realm& realm)
{
    const TimeUtil::Date date = TimeUtil::dateOf(realm.clock.now());
    std::vector<std::string> fits;
    for (const Value& row : realm.tables("talkhours").items())
        if (date.hour >= row["hours"][0].integer() && date.hour < row["hours"][1].integer() && (row["weekday"].isNull() || row["weekday"].integer() == date.wday))
            fits.push_back(row["id"].text());
    static std::string chosen;
    chosen = fits.empty() ? "quiet" : fits[static_cast<std::size_t>(talkRandom().integer(0, static_cast<std::int64_t>(fits.size()) - 1))];
    return chosen;
}

// Starts a conversation: one simulated player asks a question, and others answer.
void startConversation(Realm& realm)
{
    const Value rows = realm.tables("exchanges"), said = realm.sharedRecord("talk").ensureRecord("exchanges");
    const Value row = rows[std::to_string(talkRandom().integer(1, static_cast<std::int64_t>(rows.size())))];
    const std::int64_t asks = chooseSpeaker(realm, {}, {});
    if (!asks || said[row["id"].toText()].number() > realm.clock.now() - 7 * TimeUtil::day)
        return;
    said.set(row["id"].toText(), realm.clock.now());
    scheduleLine(realm, 0, asks, row["asks"].view());
    std::vector<std::int64_t> spoken{asks};
    double after = 0;
    for (const Value& answer : row["answers"].items()) {
        const Value those = Value::list();
        for (const std::int64_t id : realm.population.all())
            if (realm.population.profileOf(id)["temper"] == answer["temper"])
                those.push(id);
        const std::int64_t who = chooseSpeaker(realm, those, spoken);
        scheduleLine(realm, after += talkRandom().between(10, 40), who, answer["text"].view());
        spoken.push_back(who);
    }
}

// Lets a simulated player write in the world chat about a new hero or a cleared place.
void boast(Realm& realm, std::int64_t who)
{
    constexpr std::int64_t rare = 3;
    std::vector<Value> heroes, places;
    for (const Value& row : realm.tables("rolelist").items())
        if (row["isCall"].integer() == 1 && row["rarity"].integer() >= rare)
            heroes.push_back(row["name"]);
    const Value chapter = realm.tables("chapter", 1);
    for (int at = 1; chapter.has(base::format("mapId%d", at)); ++at)
        if (const Value map = realm.tables("chapterMap", chapter[base::format("mapId%d", at)]); map["unLockLevel"].integer() <= realm.population.levelOf(who))
            places = {map["name"]};
    const bool hero = talkRandom().integer(0, 1) == 0 && !heroes.empty();
    const std::vector<Value>& from = hero ? heroes : places;
    if (from.empty())
        return;
    const Value what = Value::record({{hero ? "hero" : "place", from[static_cast<std::size_t>(talkRandom().integer(0, static_cast<std::int64_t>(from.size()) - 1))]},
        {"name", realm.population.profileOf(who)["name"]}});
    scheduleLine(realm, 0, who, chooseLine(realm, who, "world", hero ? "hero.own" : "cleared.own", what));
    sendNews(realm, what["name"], std::min<std::int64_t>(5, 1 + realm.population.levelOf(who) / 12), hero ? "hero" : "place", what);
    if (hero)
        scheduleComments(realm, "world", {}, {}, "hero.other", what, who);
}

// Lets simulated players talk every few minutes, for as long as a real player is online.
void chatter(Realm& realm)
{
    constexpr double asks = 0.25, boasts = 0.1;
    const Value state = realm.sharedRecord("talk");
    if (!realm.anybodyOnline()) {
        state.remove("chatters");
        return;
    }
    const double chance = talkRandom().between(0, 1);
    if (chance < asks)
        startConversation(realm);
    else if (const std::int64_t who = chooseSpeaker(realm, {}, {}); who && chance < asks + boasts)
        boast(realm, who);
    else if (who)
        scheduleLine(realm, 0, who, chooseLine(realm, who, "world", chooseTimelyEvent(realm), {}));
    realm.scheduleAfter(talkRandom().between(2, 7) * minuteSeconds, "company.chatter", Value());
}

void beginChatter(Player& player)
{
    const Value state = player.realm.sharedRecord("talk");
    if (Population::isSimulated(player.record["UserID"].id()) || state["chatters"].boolean())
        return;
    state.set("chatters", true);
    double after = 0;
    for (int lines = 3; lines > 0; --lines) // so that the player finds a lively chat at the start
        if (const std::int64_t who = chooseSpeaker(player.realm, {}, {}))
            scheduleLine(player.realm, after += talkRandom().between(5, 25), who, chooseLine(player.realm, who, "world", chooseTimelyEvent(player.realm), {}));
    player.realm.scheduleAfter(after + talkRandom().between(20, 90), "company.chatter", Value());
}

// --- reactions to a single player ---

// A simulated player reacts after this time at the latest, even without having been online.
constexpr double maxReactionSeconds = 3 * TimeUtil::day;

// Schedules a reaction of the simulated player `who` to the player `whom`. It happens after the given number of
// seconds, but not before `who` has been online again. `kind` is the name under which onReaction() has registered the
// reaction.
void scheduleReaction(Realm& realm, double seconds, const char* kind, std::int64_t who, std::int64_t whom, std::initializer_list<Value::Entry> more = {})
{
    const Value data = Value::record({{"who", who}, {"whom", whom}, {"since", realm.clock.now()}});
    for (const Value::Entry& one : more)
        data.set(one.key, one.value);
    realm.scheduleAfter(seconds, kind, data);
}

void onReaction(const char* kind, void (*does)(Realm& realm, Player& who, Player& whom, const Value& data))
{
    onDue(kind, [kind, does](Realm& realm, const Value& data) {
        const double now = realm.clock.now(), since = data["since"].number();
        if (realm.population.lastSeen(data["who"].id()) < since && now - since < maxReactionSeconds)
            return realm.scheduleAfter(talkRandom().between(20, 60) * minuteSeconds, kind, data.clone());
        Player *const who = realm.find(data["who"].id()), *const whom = realm.find(data["whom"].id());
        if (who && whom)
            does(realm, *who, *whom, data);
    });
}

void sendPrivateLine(Realm& realm, Player& who, const Player& whom, std::string_view where, std::string_view event)
{
    const std::string text = chooseLine(realm, who.record["UserID"].id(), where, event, Value::record({{"name", whom.role()["RoleName"]}}));
    if (!text.empty())
        sendPrivate(realm, whom.record["UserID"].id(), briefRecord(who), chatText(ChatPartKind::Words, text));
}

// Returns what a message is about: the id of the first row in `talkwords` that has one of its words, "insult" for
// masked words, or "nonsense".
std::string subjectOf(Realm& realm, std::string_view words)
{
    constexpr std::size_t shortest = 6; // characters; a longer message is more than a greeting
    std::string text;
    for (const char letter : words)
        text += letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
    if (text.find("**") != text.npos) // a masked word; a single star stands for a slash
        return "insult";
    for (const Value& row : realm.tables("talkwords").items())
        for (const Value& word : row["words"].items())
            if (text.find(word.view()) != text.npos && (row["id"].view() != "greeting" || base::utf8::length(text) <= shortest))
                return row["id"].text();
    return "nonsense";
}

void answerPrivately(Realm& realm, Player& who, Player& whom, const Value& data)
{
    who.record.ensureRecord("Answers").remove(whom.record["UserID"].toText());
    sendPrivateLine(realm, who, whom, "private", data["event"].view());
}

void decideFriendRequest(Realm& realm, Player& who, Player& whom, const Value&)
{
    constexpr double friendly = 0.88;
    const Value by = whom.record["UserID"], relation = friendshipWith(who, by);
    if (!relation.isRecord() || relation["State"].integer() == 1)
        return;
    const bool full = !hasRoomForFriends(who) || !hasRoomForFriends(whom), accepts = !full && talkRandom().between(0, 1) < friendly;
    answerFriendRequest(who, by, accepts);
    sendPrivateLine(realm, who, whom, "friends", accepts ? "accepted" : full ? "full" : "refused");
    if (accepts)
        scheduleReaction(realm, talkRandom().between(10, 50) * minuteSeconds, "company.flower", who.record["UserID"].id(), by.id());
}

void offerFriendship(Realm&, Player& who, Player& whom, const Value&)
{
    if (friendshipWith(whom, who.record["UserID"]).missing() && hasRoomForFriends(who) && hasRoomForFriends(whom))
        sendFriendRequest(who, whom.record["UserID"]);
}

void bringFlower(Realm& realm, Player& who, Player& whom, const Value&)
{
    constexpr int flower = 1326001;
    const Value from = who.record["UserID"];
    if (friendshipWith(whom, from)["State"].integer() != 1)
        return;
    leaveParcel(whom, Parcel::Gift, from, Value::list({Value::record({{"id", flower}, {"count", 1}})}));
    addAffinity(whom, from, realm.tables("object", flower)["addAttri"].number());
}

// Runs once a day. Some of the player's simulated friends bring a flower. If the player has few friends, simulated
// players of a similar level ask to become friends.
void reactToNewDay(Player& player)
{
    constexpr double thinks = 0.3;
    constexpr std::int64_t leastLevel = 7, few = 5, near = 8;
    Realm& realm = player.realm;
    const std::int64_t own = player.record["UserID"].id();
    if (Population::isSimulated(own) || player.level() < leastLevel)
        return;
    std::int64_t known = 0;
    for (const Value& one : player.buff()["Friends"].items()) {
        ++known;
        const auto id = one["UserID"].id();
        if (one["State"].integer() == 1 && Population::isSimulated(id) && talkRandom().between(0, 1) < thinks)
            scheduleReaction(realm, talkRandom().between(0.1, 12) * hourSeconds, "company.flower", id, own);
        if (one["State"].integer() != 1 && one["Sponsor"].id() == own && player.clock.now() - one["RequestTime"].number() > maxReactionSeconds)
            reactToFriendRequest(realm, id, own); // repeats a friend request that was not answered
    }
    if (known >= few)
        return;
    std::vector<std::int64_t> equals;
    for (const std::int64_t id : realm.population.all())
        if (std::abs(realm.population.levelOf(id) - player.level()) <= near && friendshipWith(player, id).missing())
            equals.push_back(id);
    for (int asks = 2; asks > 0 && !equals.empty(); --asks) {
        const auto chosen = equals.begin() + static_cast<std::ptrdiff_t>(talkRandom().integer(0, static_cast<std::int64_t>(equals.size()) - 1));
        scheduleReaction(realm, talkRandom().between(2, 30) * minuteSeconds, "company.request", *chosen, own);
        equals.erase(chosen);
    }
}

// Lets simulated players talk about what a player has achieved.
void commentOnDeed(Player& player, Deed deed, const Value& what)
{
    constexpr std::int64_t canRead = 5, rare = 3;
    const std::int64_t own = player.record["UserID"].id();
    if (Population::isSimulated(own) || !player.send)
        return;
    const Value name = player.role()["RoleName"];
    if (deed == Deed::ReachLevel && what.integer() == canRead)
        commentInWorld(player.realm, "newcomer", Value::record({{"name", name}}), own);
    if (const Value hero = deed == Deed::GetHero ? player.tables("rolelist", what) : Value(); hero["rarity"].integer() >= rare) {
        commentInWorld(player.realm, "hero.other", Value::record({{"name", name}, {"hero", hero["name"]}}), own);
        sendNews(player, "hero", Value::record({{"hero", hero["name"]}}));
    }
    if (deed != Deed::ClearStage)
        return;
    for (const Value& map : player.tables("chapterMap").items()) {
        int last = 1;
        while (map.has(base::format("MissionId%d", last + 1)))
            ++last;
        const Value places = player.record.ensureRecord("Noticed");
        if (map[base::format("MissionId%d", last)] == what && !places.has(map["id"].toText())) {
            places.set(map["id"].toText(), 1);
            commentInWorld(player.realm, "cleared.other", Value::record({{"name", name}, {"place", map["name"]}}), own);
            sendNews(player, placeEvent(map["id"].id()), Value::record({{"place", map["name"]}}));
        }
    }
}

} // namespace

void commentInWorld(Realm& realm, std::string_view event, const Value& what, std::int64_t about) { scheduleComments(realm, "world", {}, {}, event, what, about); }

void commentInGuild(Realm& realm, const Value& guild, const Value& members, std::string_view event, const Value& what, std::int64_t about)
{
    scheduleComments(realm, "guild", guild, members, event, what, about);
}

void commentAsMember(Realm& realm, const Value& guild, std::int64_t speaker, std::string_view event, const Value& what)
{
    scheduleLine(realm, 0, speaker, chooseLine(realm, speaker, "guild", event, what), guild);
}

void answerInWorld(Realm& realm, std::int64_t from, std::string_view text) { answerInGuild(realm, {}, {}, from, text); }

void answerInGuild(Realm& realm, const Value& guild, const Value& members, std::int64_t from, std::string_view text)
{
    const std::vector<ChatPart> parts = chatParts(text);
    if (Population::isSimulated(from) || parts.empty() || parts.back().kind != static_cast<int>(ChatPartKind::Words))
        return;
    const std::string subject = subjectOf(realm, parts.back().value);
    // Members of a guild who ask about guilds don't need an answer about how to find one.
    if (subject == "nonsense" || subject == "insult" || (subject == "guild" && guild.id() != 0))
        return;
    std::vector<std::int64_t> spoken{from};
    double after = 0;
    for (auto voices = talkRandom().integer(1, 2); voices > 0; --voices)
        if (const std::int64_t who = chooseSpeaker(realm, members, spoken)) {
            scheduleLine(realm, after += talkRandom().between(6, 25), who, chooseLine(realm, who, "private", subject, {}), guild);
            spoken.push_back(who);
        }
}

void reactToMessage(Realm& realm, std::int64_t who, std::int64_t from, std::string_view text)
{
    Player* const person = Population::isSimulated(who) ? realm.find(who) : nullptr;
    const std::vector<ChatPart> parts = chatParts(text);
    if (!person || parts.empty())
        return;
    const std::string by = std::to_string(from);
    const Value heard = person->record.ensureRecord("Heard").ensureRecord(by), answers = person->record.ensureRecord("Answers");
    heard.set("times", heard["text"].view() == text ? heard["times"].number() + 1 : 1);
    heard.set("text", text);
    const double now = realm.clock.now();
    if (answers[by].number() > now - 2 * maxReactionSeconds)
        return; // an answer is already on its way
    answers.set(by, now);
    constexpr int bored = 3;
    const bool emote = parts.back().kind == static_cast<int>(ChatPartKind::Emote);
    const std::string event = heard["times"].integer() >= bored ? "repeat" : emote ? "greeting" : subjectOf(realm, parts.back().value);
    scheduleReaction(realm, talkRandom().between(4, 18), "company.answer", who, from, {{"event", event}});
}

void reactToFriendRequest(Realm& realm, std::int64_t who, std::int64_t by)
{
    if (Population::isSimulated(who))
        scheduleReaction(realm, talkRandom().between(8, 60), "company.friend", who, by);
}

void reactToFriendshipChange(Realm& realm, std::int64_t who, std::int64_t by, std::string_view event)
{
    if (Population::isSimulated(who))
        scheduleReaction(realm, talkRandom().between(5, 30), "company.word", who, by, {{"event", event}});
}

void reactToGift(Realm& realm, std::int64_t who, std::int64_t from, const Value& item)
{
    static const std::pair<std::int64_t, const char*> events[] = {{1326001, "gift.flower"}, {1326005, "gift.perfume"}, {1326009, "gift.doll"}};
    const auto found = std::ranges::find(events, item.id(), &std::pair<std::int64_t, const char*>::first);
    if (Population::isSimulated(who))
        scheduleReaction(realm, talkRandom().between(5, 25), "company.answer", who, from, {{"event", found == std::end(events) ? "gift.big" : found->second}});
}

const Feature simulatedChat([] {
    onRoleSelected(beginChatter);
    onNewDay(reactToNewDay);
    onDeed([](Player& player, Deed deed, double, const Value& what) { commentOnDeed(player, deed, what); });
    onDue("company.chatter", [](Realm& realm, const Value&) { chatter(realm); });
    onDue("company.line", sendLine);
    onReaction("company.answer", answerPrivately);
    onReaction("company.friend", decideFriendRequest);
    onReaction("company.request", offerFriendship);
    onReaction("company.flower", bringFlower);
    onReaction("company.word", [](Realm& realm, Player& who, Player& whom, const Value& data) { sendPrivateLine(realm, who, whom, "friends", data["event"].view()); });
});

} // namespace server
