#include "server/features/simulatedchat.h"

#include "server/commands.h"
#include "server/features/chat.h"
#include "server/features/friends.h"
#include "server/features/guild.h"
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

// Chooses a line of the table `talk` for a simulated player, if possible a line for their temper. `where` and `on` are
// columns of the table: the kind of chat, and the event. `words` fill the line's placeholders. Returns "" if all lines
// were used recently.
std::string chooseLine(Realm& realm, std::int64_t speaker, std::string_view where, std::string_view on, const Value& words)
{
    // The times after which a line can be used again: by the player who has said it, and by anybody else.
    constexpr double speakerPause = 7 * TimeUtil::day, anybodyPause = 20 * hourSeconds;
    const double now = realm.clock.now();
    const Value usedLines = realm.sharedRecord("talk").ensureRecord("said");
    const Value temper = realm.population.profileOf(speaker)["temper"];
    std::vector<Value> matching, others;
    for (const Value& row : realm.tables("talk").items()) {
        if (row["where"].view() != where || row["on"].view() != on)
            continue;
        const Value lastUses = usedLines[row["id"].toText()];
        const double lastUseBySpeaker = lastUses["by"][std::to_string(speaker)].number();
        // Private answers can be repeated after an hour, because a player who asks something expects an answer.
        if (where == "private"
                ? lastUseBySpeaker > now - hourSeconds
                : lastUses["at"].number() > now - anybodyPause || lastUseBySpeaker > now - speakerPause)
            continue;
        (row["temper"] == temper ? matching : others).push_back(row);
    }
    const std::vector<Value>& candidates = matching.empty() ? others : matching;
    if (candidates.empty())
        return {};
    const Value row = randomElement(talkRandom(), candidates);
    const Value uses = usedLines.ensureRecord(row["id"].toText()), usesByPlayer = uses.ensureRecord("by");
    for (const Value& userId : usesByPlayer.keysById())
        if (usesByPlayer[userId].number() < now - speakerPause)
            usesByPlayer.remove(userId.view());
    uses.set("at", now);
    usesByPlayer.set(std::to_string(speaker), now);
    return fillPlaceholders(row["text"].text(), words);
}

// --- in the world and in guilds ---

// Chooses a simulated player who is online and not in `silent`. Talkative players are chosen more often. `among` is a
// list of ids, or missing for all simulated players. Returns 0 if nobody can be chosen.
std::int64_t chooseSpeaker(Realm& realm, const Value& among, const std::vector<std::int64_t>& silent)
{
    std::vector<std::int64_t> candidates;
    const auto addCandidate = [&](std::int64_t id) {
        constexpr int defaultTalkativeness = 3;
        if (realm.population.isOnline(id) && std::ranges::find(silent, id) == silent.end()) {
            const Value temper = realm.tables("tempers", realm.population.profileOf(id)["temper"]);
            const auto talkativeness = temper["talks"].integer(defaultTalkativeness);
            candidates.insert(candidates.end(), static_cast<std::size_t>(talkativeness), id);
        }
    };
    if (among.isList()) {
        for (const Value& id : among.items())
            if (Population::isSimulated(id.id()))
                addCandidate(id.id());
    } else
        for (const std::int64_t id : realm.population.all())
            addCandidate(id);
    return candidates.empty() ? 0 : randomElement(talkRandom(), candidates);
}

// Sends a line to the world chat, or to the chat of `guild`, after a number of seconds.
void scheduleLine(Realm& realm, double seconds, std::int64_t speaker, std::string_view text, const Value& guild = {})
{
    if (speaker && !text.empty())
        realm.scheduleAfter(seconds, "company.line",
            Value::record({{"who", speaker}, {"text", text}, {"guild", guild}}));
}

void sendLine(Realm& realm, const Value& line)
{
    Player* const speaker = realm.find(line["who"].id());
    const Value guild = line["guild"];
    if (!speaker || (guild.id() && guildIdOf(*speaker) != guild.id())) // the speaker may have left the guild meanwhile
        return;
    const Value message = chatLine(guild.id() ? Channel::Guild : Channel::World, briefRecord(*speaker),
        chatText(ChatPartKind::Words, line["text"].view()));
    guild.id() ? sendToGuild(realm, guild, message) : realm.pushToAll(CLI_CHAT_PUBLIC, message);
}

void scheduleComments(Realm& realm, std::string_view where, const Value& guild, const Value& members,
    std::string_view event, const Value& details, std::int64_t subject)
{
    std::vector<std::int64_t> silent{subject};
    double delay = talkRandom().between(5, 20);
    for (auto speakersLeft = talkRandom().integer(1, 3); speakersLeft > 0;
        --speakersLeft, delay += talkRandom().between(8, 40))
        if (const std::int64_t speaker = chooseSpeaker(realm, members, silent)) {
            scheduleLine(realm, delay, speaker, chooseLine(realm, speaker, where, event, details), guild);
            silent.push_back(speaker);
        }
}

// Chooses what simulated players talk about: a random event of the table `talkhours` that fits the current time, or
// "quiet" if there is none.
std::string_view chooseTimelyEvent(Realm& realm)
{
    const TimeUtil::Date date = TimeUtil::dateOf(realm.clock.now());
    std::vector<std::string> events;
    for (const Value& row : realm.tables("talkhours").items())
        if (date.hour >= row["hours"][0].integer() && date.hour < row["hours"][1].integer()
            && (row["weekday"].isNull() || row["weekday"].integer() == date.wday))
            events.push_back(row["id"].text());
    static std::string chosen;
    chosen = events.empty() ? "quiet" : randomElement(talkRandom(), events);
    return chosen;
}

// Starts a conversation: one simulated player asks a question, and others answer.
void startConversation(Realm& realm)
{
    const Value rows = realm.tables("exchanges"), lastTimes = realm.sharedRecord("talk").ensureRecord("exchanges");
    const Value row = rows[std::to_string(talkRandom().integer(1, static_cast<std::int64_t>(rows.size())))];
    const std::int64_t speaker = chooseSpeaker(realm, {}, {});
    if (!speaker || lastTimes[row["id"].toText()].number() > realm.clock.now() - 7 * TimeUtil::day)
        return;
    lastTimes.set(row["id"].toText(), realm.clock.now());
    scheduleLine(realm, 0, speaker, row["asks"].view());
    std::vector<std::int64_t> speakers{speaker};
    double delay = 0;
    for (const Value& answer : row["answers"].items()) {
        const Value sameTemper = Value::list();
        for (const std::int64_t id : realm.population.all())
            if (realm.population.profileOf(id)["temper"] == answer["temper"])
                sameTemper.push(id);
        const std::int64_t answerer = chooseSpeaker(realm, sameTemper, speakers);
        scheduleLine(realm, delay += talkRandom().between(10, 40), answerer, answer["text"].view());
        speakers.push_back(answerer);
    }
}

// Makes a simulated player write in the world chat that they have a new hero, or have cleared a map.
void boast(Realm& realm, std::int64_t speaker)
{
    constexpr std::int64_t minRarity = 3;
    std::vector<Value> heroes, places;
    for (const Value& row : realm.tables("rolelist").items())
        if (row["isCall"].integer() == 1 && row["rarity"].integer() >= minRarity)
            heroes.push_back(row["name"]);
    const Value chapter = realm.tables("chapter", 1);
    for (int at = 1; chapter.has(base::format("mapId%d", at)); ++at)
        if (const Value map = realm.tables("chapterMap", chapter[base::format("mapId%d", at)]);
            map["unLockLevel"].integer() <= realm.population.levelOf(speaker))
            places = {map["name"]};
    const bool isAboutHero = talkRandom().integer(0, 1) == 0 && !heroes.empty();
    const std::vector<Value>& names = isAboutHero ? heroes : places;
    if (names.empty())
        return;
    const Value details = Value::record({{isAboutHero ? "hero" : "place", randomElement(talkRandom(), names)},
        {"name", realm.population.profileOf(speaker)["name"]}});
    scheduleLine(realm, 0, speaker,
        chooseLine(realm, speaker, "world", isAboutHero ? "hero.own" : "cleared.own", details));
    sendNews(realm, details["name"], std::min<std::int64_t>(5, 1 + realm.population.levelOf(speaker) / 12),
        isAboutHero ? "hero" : "place", details);
    if (isAboutHero)
        scheduleComments(realm, "world", {}, {}, "hero.other", details, speaker);
}

// Makes simulated players talk every few minutes, for as long as a real player is online.
void chatter(Realm& realm)
{
    constexpr double questionChance = 0.25, boastChance = 0.1;
    const Value state = realm.sharedRecord("talk");
    if (!realm.anybodyOnline()) {
        state.remove("chatters");
        return;
    }
    const double random = talkRandom().between(0, 1);
    if (random < questionChance)
        startConversation(realm);
    else if (const std::int64_t speaker = chooseSpeaker(realm, {}, {});
        speaker && random < questionChance + boastChance)
        boast(realm, speaker);
    else if (speaker)
        scheduleLine(realm, 0, speaker, chooseLine(realm, speaker, "world", chooseTimelyEvent(realm), {}));
    realm.scheduleAfter(talkRandom().between(2, 7) * minuteSeconds, "company.chatter", Value());
}

void beginChatter(Player& player)
{
    const Value state = player.realm.sharedRecord("talk");
    if (Population::isSimulated(player.record["UserID"].id()) || state["chatters"].boolean())
        return;
    state.set("chatters", true);
    double delay = 0;
    for (int linesLeft = 3; linesLeft > 0; --linesLeft) // so that the player finds a lively chat at the start
        if (const std::int64_t speaker = chooseSpeaker(player.realm, {}, {}))
            scheduleLine(player.realm, delay += talkRandom().between(5, 25), speaker,
                chooseLine(player.realm, speaker, "world", chooseTimelyEvent(player.realm), {}));
    player.realm.scheduleAfter(delay + talkRandom().between(20, 90), "company.chatter", Value());
}

// --- reactions to a single player ---

// A simulated player reacts at the latest after this time, even if they have not been online.
constexpr double maxReactionSeconds = 3 * TimeUtil::day;

// Schedules a reaction of a simulated player to another player. It happens after the given number of seconds, but not
// before the simulated player has been online again. `kind` is the name under which onReaction() has registered the
// reaction.
void scheduleReaction(Realm& realm, double seconds, const char* kind, std::int64_t simulatedId, std::int64_t playerId,
    std::initializer_list<Value::Entry> fields = {})
{
    const Value data = Value::record({{"who", simulatedId}, {"whom", playerId}, {"since", realm.clock.now()}});
    for (const Value::Entry& field : fields)
        data.set(field.key, field.value);
    realm.scheduleAfter(seconds, kind, data);
}

// Registers the function that carries out one kind of reaction. `simulated` is the simulated player who reacts to
// `player`. `data` has the fields that were passed to scheduleReaction().
void onReaction(const char* kind, void (*function)(Realm& realm, Player& simulated, Player& player, const Value& data))
{
    onDue(kind, [kind, function](Realm& realm, const Value& data) {
        const double now = realm.clock.now(), scheduledAt = data["since"].number();
        if (realm.population.lastSeen(data["who"].id()) < scheduledAt && now - scheduledAt < maxReactionSeconds)
            return realm.scheduleAfter(talkRandom().between(20, 60) * minuteSeconds, kind, data.clone());
        Player *const simulated = realm.find(data["who"].id()), *const player = realm.find(data["whom"].id());
        if (simulated && player)
            function(realm, *simulated, *player, data);
    });
}

void sendPrivateLine(Realm& realm, Player& simulated, const Player& player, std::string_view where, std::string_view event)
{
    const std::string text = chooseLine(realm, simulated.record["UserID"].id(), where, event,
        Value::record({{"name", player.role()["RoleName"]}}));
    if (!text.empty())
        sendPrivate(realm, player.record["UserID"].id(), briefRecord(simulated), chatText(ChatPartKind::Words, text));
}

// Returns what a message is about. This is the id of the first row in `talkwords` that lists a word of the message. If
// the message has masked words, it is "insult", and if no row fits, it is "nonsense".
std::string subjectOf(Realm& realm, std::string_view words)
{
    constexpr std::size_t maxGreetingLength = 6; // characters; a longer message is more than a greeting
    std::string text;
    for (const char character : words)
        text += character >= 'A' && character <= 'Z' ? static_cast<char>(character + 'a' - 'A') : character;
    // Forbidden words are masked with stars. A single star replaces a slash, which messages can't contain.
    if (text.find("**") != text.npos)
        return "insult";
    for (const Value& row : realm.tables("talkwords").items())
        for (const Value& word : row["words"].items())
            if (text.find(word.view()) != text.npos
                && (row["id"].view() != "greeting" || base::utf8::length(text) <= maxGreetingLength))
                return row["id"].text();
    return "nonsense";
}

void answerPrivately(Realm& realm, Player& simulated, Player& player, const Value& data)
{
    simulated.record.ensureRecord("Answers").remove(player.record["UserID"].toText());
    sendPrivateLine(realm, simulated, player, "private", data["event"].view());
}

void decideFriendRequest(Realm& realm, Player& simulated, Player& player, const Value&)
{
    constexpr double acceptChance = 0.88;
    const Value playerId = player.record["UserID"], friendship = friendshipWith(simulated, playerId);
    if (!friendship.isRecord() || friendship["State"].integer() == 1)
        return;
    const bool isFull = !hasRoomForFriends(simulated) || !hasRoomForFriends(player);
    const bool accepts = !isFull && talkRandom().between(0, 1) < acceptChance;
    answerFriendRequest(simulated, playerId, accepts);
    sendPrivateLine(realm, simulated, player, "friends", accepts ? "accepted" : isFull ? "full" : "refused");
    // New friends send a flower, but only once. Otherwise, players would get more flowers by ending the friendship and
    // requesting it again.
    const Value greeted = simulated.record.ensureRecord("Greeted");
    if (accepts && !greeted.has(playerId.toText())) {
        greeted.set(playerId.toText(), 1);
        scheduleReaction(realm, talkRandom().between(10, 50) * minuteSeconds, "company.flower",
            simulated.record["UserID"].id(), playerId.id());
    }
}

void offerFriendship(Realm&, Player& simulated, Player& player, const Value&)
{
    if (friendshipWith(player, simulated.record["UserID"]).missing() && hasRoomForFriends(simulated)
        && hasRoomForFriends(player))
        sendFriendRequest(simulated, player.record["UserID"]);
}

void sendFlower(Realm& realm, Player& simulated, Player& player, const Value&)
{
    constexpr int flower = 1326001;
    const Value senderId = simulated.record["UserID"];
    if (friendshipWith(player, senderId)["State"].integer() != 1)
        return;
    leaveParcel(player, Parcel::Gift, senderId, Value::list({Value::record({{"id", flower}, {"count", 1}})}));
    addAffinity(player, senderId, realm.tables("object", flower)["addAttri"].number());
}

// Runs once a day. Some of the player's simulated friends send a flower. If the player has few friends, simulated
// players of a similar level send friend requests.
void reactToNewDay(Player& player)
{
    constexpr double flowerChance = 0.3;
    constexpr std::int64_t minLevel = 7, minFriends = 5, similarLevels = 8;
    Realm& realm = player.realm;
    const std::int64_t playerId = player.record["UserID"].id();
    if (Population::isSimulated(playerId) || player.level() < minLevel)
        return;
    std::int64_t friendCount = 0;
    for (const Value& entry : player.buff()["Friends"].items()) {
        ++friendCount;
        const auto id = entry["UserID"].id();
        if (entry["State"].integer() == 1 && Population::isSimulated(id) && talkRandom().between(0, 1) < flowerChance)
            scheduleReaction(realm, talkRandom().between(0.1, 12) * hourSeconds, "company.flower", id, playerId);
        if (entry["State"].integer() != 1 && entry["Sponsor"].id() == playerId
            && player.clock.now() - entry["RequestTime"].number() > maxReactionSeconds)
            reactToFriendRequest(realm, id, playerId); // schedules the missing answer to a friend request
    }
    if (friendCount >= minFriends)
        return;
    std::vector<std::int64_t> candidates;
    for (const std::int64_t id : realm.population.all())
        if (std::abs(realm.population.levelOf(id) - player.level()) <= similarLevels
            && friendshipWith(player, id).missing())
            candidates.push_back(id);
    for (int requestsLeft = 2; requestsLeft > 0 && !candidates.empty(); --requestsLeft) {
        const auto position = talkRandom().integer(0, static_cast<std::int64_t>(candidates.size()) - 1);
        const auto chosen = candidates.begin() + static_cast<std::ptrdiff_t>(position);
        scheduleReaction(realm, talkRandom().between(2, 30) * minuteSeconds, "company.request", *chosen, playerId);
        candidates.erase(chosen);
    }
}

// Makes simulated players talk about what a player has achieved.
void commentOnDeed(Player& player, Deed deed, const Value& details)
{
    constexpr std::int64_t newcomerLevel = 5, minRarity = 3;
    const std::int64_t playerId = player.record["UserID"].id();
    if (Population::isSimulated(playerId) || !player.send)
        return;
    const Value name = player.role()["RoleName"];
    if (deed == Deed::ReachLevel && details.integer() == newcomerLevel)
        commentInWorld(player.realm, "newcomer", Value::record({{"name", name}}), playerId);
    if (const Value hero = deed == Deed::GetHero ? player.tables("rolelist", details) : Value();
        hero["rarity"].integer() >= minRarity) {
        commentInWorld(player.realm, "hero.other", Value::record({{"name", name}, {"hero", hero["name"]}}), playerId);
        if (markAsReported(player, "hero " + details.toText()))
            sendNews(player, "hero", Value::record({{"hero", hero["name"]}}));
    }
    if (deed != Deed::ClearStage)
        return;
    for (const Value& map : player.tables("chapterMap").items()) {
        int stageCount = 1;
        while (map.has(base::format("MissionId%d", stageCount + 1)))
            ++stageCount;
        if (map[base::format("MissionId%d", stageCount)] == details && markAsReported(player, map["id"].toText())) {
            commentInWorld(player.realm, "cleared.other", Value::record({{"name", name}, {"place", map["name"]}}), playerId);
            sendNews(player, placeEvent(map["id"].id()), Value::record({{"place", map["name"]}}));
        }
    }
}

} // namespace

void commentInWorld(Realm& realm, std::string_view event, const Value& details, std::int64_t subject)
{
    scheduleComments(realm, "world", {}, {}, event, details, subject);
}

void commentInGuild(Realm& realm, const Value& guild, const Value& members, std::string_view event,
    const Value& details, std::int64_t subject)
{
    scheduleComments(realm, "guild", guild, members, event, details, subject);
}

void commentAsMember(Realm& realm, const Value& guild, std::int64_t speaker, std::string_view event, const Value& details)
{
    scheduleLine(realm, 0, speaker, chooseLine(realm, speaker, "guild", event, details), guild);
}

void answerInWorld(Realm& realm, std::int64_t sender, std::string_view text) { answerInGuild(realm, {}, {}, sender, text); }

void answerInGuild(Realm& realm, const Value& guild, const Value& members, std::int64_t sender, std::string_view text)
{
    const std::vector<ChatPart> parts = chatParts(text);
    if (Population::isSimulated(sender) || parts.empty() || parts.back().kind != static_cast<int>(ChatPartKind::Words))
        return;
    const std::string subject = subjectOf(realm, parts.back().value);
    // Members of a guild who ask about guilds don't need an answer about how to find one.
    if (subject == "nonsense" || subject == "insult" || (subject == "guild" && guild.id() != 0))
        return;
    std::vector<std::int64_t> speakers{sender};
    double delay = 0;
    for (auto speakersLeft = talkRandom().integer(1, 2); speakersLeft > 0; --speakersLeft)
        if (const std::int64_t speaker = chooseSpeaker(realm, members, speakers)) {
            scheduleLine(realm, delay += talkRandom().between(6, 25), speaker,
                chooseLine(realm, speaker, "private", subject, {}), guild);
            speakers.push_back(speaker);
        }
}

void reactToMessage(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, std::string_view text)
{
    Player* const simulated = Population::isSimulated(simulatedId) ? realm.find(simulatedId) : nullptr;
    const std::vector<ChatPart> parts = chatParts(text);
    if (!simulated || parts.empty())
        return;
    const std::string playerKey = std::to_string(playerId);
    const Value lastMessage = simulated->record.ensureRecord("Heard").ensureRecord(playerKey);
    const Value answers = simulated->record.ensureRecord("Answers");
    lastMessage.set("times", lastMessage["text"].view() == text ? lastMessage["times"].number() + 1 : 1);
    lastMessage.set("text", text);
    const double now = realm.clock.now();
    if (answers[playerKey].number() > now - 2 * maxReactionSeconds)
        return; // an answer is already on its way
    answers.set(playerKey, now);
    constexpr int maxRepeats = 3;
    const bool isEmote = parts.back().kind == static_cast<int>(ChatPartKind::Emote);
    const bool isRepeated = lastMessage["times"].integer() >= maxRepeats;
    const std::string event = isRepeated ? "repeat" : isEmote ? "greeting" : subjectOf(realm, parts.back().value);
    scheduleReaction(realm, talkRandom().between(4, 18), "company.answer", simulatedId, playerId, {{"event", event}});
}

void reactToFriendRequest(Realm& realm, std::int64_t simulatedId, std::int64_t playerId)
{
    if (Population::isSimulated(simulatedId))
        scheduleReaction(realm, talkRandom().between(8, 60), "company.friend", simulatedId, playerId);
}

void reactToFriendshipChange(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, std::string_view event)
{
    if (Population::isSimulated(simulatedId))
        scheduleReaction(realm, talkRandom().between(5, 30), "company.word", simulatedId, playerId, {{"event", event}});
}

void reactToGift(Realm& realm, std::int64_t simulatedId, std::int64_t playerId, const Value& item)
{
    static const std::pair<std::int64_t, const char*> events[] = {
        {1326001, "gift.flower"}, {1326005, "gift.perfume"}, {1326009, "gift.doll"}};
    const auto found = std::ranges::find(events, item.id(), &std::pair<std::int64_t, const char*>::first);
    if (Population::isSimulated(simulatedId))
        scheduleReaction(realm, talkRandom().between(5, 25), "company.answer", simulatedId, playerId,
            {{"event", found == std::end(events) ? "gift.big" : found->second}});
}

const Feature simulatedChat([] {
    onRoleSelected(beginChatter);
    onNewDay(reactToNewDay);
    onDeed([](Player& player, Deed deed, double, const Value& details) { commentOnDeed(player, deed, details); });
    onDue("company.chatter", [](Realm& realm, const Value&) { chatter(realm); });
    onDue("company.line", sendLine);
    onReaction("company.answer", answerPrivately);
    onReaction("company.friend", decideFriendRequest);
    onReaction("company.request", offerFriendship);
    onReaction("company.flower", sendFlower);
    onReaction("company.word", [](Realm& realm, Player& simulated, Player& player, const Value& data) {
        sendPrivateLine(realm, simulated, player, "friends", data["event"].view());
    });
});

} // namespace server
