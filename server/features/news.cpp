#include "server/features/news.h"

#include "server/commands.h"
#include "server/schedule.h"
#include "server/realm.h"

#include "base/clock.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/shoprefresh.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <vector>

namespace server {

namespace {

// `lineSeconds` is the time for which a line of news is on the screen.
constexpr double minute = 60, lineSeconds = 10;

// A news event for which clients have a standard text. `type` selects the text. Some texts have a placeholder, for
// example for the name of a hero. sendNews() gets this name in the field `word` of its argument `words`, and sends it
// to the clients in the field `field` of the packet.
struct NewsKind {
    std::string_view event;
    int type;
    const char *word = nullptr, *field = nullptr;
};
constexpr NewsKind newsKinds[] = {{"vip", 100, "level", "Lev"}, {"hero.hot", 101, "hero", "RoleName"},
    {"hero", 102, "hero", "HeroName"}, {"achievement", 103, "achievement", "RoleName"}, {"place", 104},
    {"place.night", 105}, {"place.deep", 106}, {"outfit", 107, "outfit", "HuanHuaName"},
    {"boss.fell", 108, "boss", "BossName"}, {"temple", 109}, {"guild.level", 110, "level", "Lev"}, {"advance", 115},
    {"advance.hero", 115, "hero", "HeroName"}, {"breakthrough", 116}, {"breakthrough.hero", 116, "hero", "HeroName"}};

Value newsState(Realm& realm) { return realm.sharedRecord("news"); }

// Returns a random line of the table `news` about an event, or "" if there is none.
std::string lineAbout(Realm& realm, std::string_view event, const Value& words)
{
    std::vector<Value> lines;
    for (const Value& row : realm.tables("news").items())
        if (row["on"].view() == event && row["id"] != newsState(realm)["line"])
            lines.push_back(row);
    if (lines.empty())
        return "";
    const Value line = randomElement(talkRandom(), lines);
    newsState(realm).set("line", line["id"]); // so that this line isn't chosen again the next time
    return fillPlaceholders(line["text"].text(), words);
}

void sendLine(Realm& realm, const Value& line)
{
    newsState(realm).set("last", realm.clock.now());
    realm.pushToAll(CLI_SYSTEM_GUANGBO, Value::record({{"type", 1}, {"mess", line}}));
}

// Returns the event of the table `news` from which the next line about the town is chosen. Such lines are shown when
// there has been no other news for a while.
std::string_view townEvent(Realm& realm, double now)
{
    const double midnight = TimeUtil::midnight(now);
    const auto hasJustBegun = [now](double time) { return now >= time && now - time < 15 * minute; };
    std::vector<std::string_view> events; // the market often gets new goods when a meal begins
    if (hasJustBegun(midnight))
        events.push_back("town.midnight");
    if (hasJustBegun(shoprefresh::lastRefresh(realm.tables("blackmarket", 1), now)))
        events.push_back("town.market");
    for (const Value& meal : realm.tables("food").items())
        if (const Value start = meal["starttime"];
            hasJustBegun(midnight + (cell(start, 1).number() * 60 + cell(start, 2).number()) * minute))
            events.push_back("town.meal");
    return events.empty() ? "town" : randomElement(talkRandom(), events);
}

void sendTownNews(Realm& realm, const Value&)
{
    constexpr double quietSeconds = 10 * minute;
    const double now = realm.clock.now();
    if (!realm.anybodyOnline()) {
        newsState(realm).remove("town");
        return;
    }
    realm.clock.correctFutureTime(newsState(realm), "last");
    if (now - newsState(realm)["last"].number() >= quietSeconds)
        if (const std::string line = lineAbout(realm, townEvent(realm, now), {}); !line.empty())
            sendLine(realm, line);
    realm.scheduleAfter(quietSeconds, "news.town", Value());
}

void startTownNews(Player& player)
{
    const Value state = newsState(player.realm);
    if (state["town"].boolean() || Population::isSimulated(player.record["UserID"].id()))
        return;
    state.set("town", true);
    player.realm.scheduleAfter(3 * minute, "news.town", Value());
}

} // namespace

base::Random& talkRandom()
{
    static base::Random random(static_cast<std::uint64_t>(base::clock::wall() * 1000));
    return random;
}

void sendNews(Realm& realm, const Value& name, std::int64_t quality, std::string_view event, const Value& words)
{
    const auto kind = std::ranges::find(newsKinds, event, &NewsKind::event);
    if (kind == std::end(newsKinds))
        return base::logWarning("unknown news event: %s", event);
    const bool isAboutMainRole = event == "breakthrough" || event == "advance";
    const Value packet = Value::record({{"type", kind->type}, {"name", name}, {"QualityLv", quality},
        {"ZhuJue", isAboutMainRole ? 1 : 0}});
    if (kind->word)
        packet.set(kind->field, words[kind->word]);
    if (words.has("newQuality")) { // a hero or the main role has reached the first stage of a new quality
        packet.set("NewQualityLv", words["newQuality"]);
        packet.set("NewStage", 1);
    }
    realm.pushToAll(CLI_SYSTEM_GUANGBO, packet);
    newsState(realm).set("last", realm.clock.now());
    if (talkRandom().integer(1, 3) > 1)
        return;
    const Value allWords = words.clone();
    allWords.set("name", name);
    sendNewsLine(realm, event, allWords);
}

void sendNewsLine(Realm& realm, std::string_view event, const Value& words)
{
    if (const std::string line = lineAbout(realm, event, words); !line.empty())
        realm.scheduleAfter(lineSeconds, "news.line", line);
}

void sendNews(Player& player, std::string_view event, const Value& words)
{
    sendNews(player.realm, player.role()["RoleName"], player.role()["QualityLv"].integer(1), event, words);
}

bool isRecent(const Realm& realm, double time) { return realm.clock.now() - time < minute; }

bool markAsReported(Player& player, const std::string& subject)
{
    const Value subjects = player.record.ensureRecord("Noticed");
    const bool isNew = !subjects.has(subject);
    subjects.set(subject, 1);
    return isNew;
}

std::string_view placeEvent(std::int64_t map) { return map < 2000 ? "place" : map < 500000 ? "place.night" : "place.deep"; }

const Feature news([] {
    onRoleSelected(startTownNews);
    onDue("news.line", sendLine);
    onDue("news.town", sendTownNews);
});

} // namespace server
