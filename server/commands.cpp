#include "server/commands.h"

#include "server/features/role.h"

#include "base/mends.h"

namespace server {

namespace {

// The code that features have registered. Features do this before main(), when global variables of this file may not
// exist yet. So the functions below return static local variables instead.
auto& answers()
{
    static std::map<int, Answer> all;
    return all;
}
using Calls = std::vector<std::function<void(Player&)>>;
Calls& newDay()
{
    static Calls all;
    return all;
}
Calls& dailyLogins()
{
    static Calls all;
    return all;
}
Calls& selections()
{
    static Calls all;
    return all;
}
auto& mends()
{
    static base::Migrations<Player&> all;
    return all;
}
using Counter = std::function<void(Player&, Deed, double, const Value&)>;
std::vector<Counter>& counters()
{
    static std::vector<Counter> all;
    return all;
}

} // namespace

void setAnswer(Command command, Answer function) { answers()[command] = std::move(function); }

const Answer* answerTo(int command)
{
    const auto found = answers().find(command);
    return found == answers().end() ? nullptr : &found->second;
}

void onNewDay(std::function<void(Player&)> function) { newDay().push_back(std::move(function)); }
void eachDay(std::string path, Value fresh)
{
    onNewDay([path = std::move(path), fresh = std::move(fresh)](Player& player) {
        const auto [in, name] = fieldOf(player.record, path);
        in.set(name, fresh.clone());
    });
}
void onDailyLogin(std::function<void(Player&)> function) { dailyLogins().push_back(std::move(function)); }
void onSelect(std::function<void(Player&)> function) { selections().push_back(std::move(function)); }

void mendRole(int version, std::function<void(Player&)> mend) { mends().add(version, std::move(mend)); }
int newestRole() { return mends().newestVersion(); }

void onDeed(Counter function) { counters().push_back(std::move(function)); }

OwnAnswers::OwnAnswers() : answers_(answers()), listeners_(counters().size()) {}
OwnAnswers::~OwnAnswers()
{
    answers() = std::move(answers_);
    counters().resize(listeners_);
}

void Player::did(Deed deed, double times, const Value& what)
{
    for (const Counter& count : counters())
        count(*this, deed, times, what);
}

bool isOfToday(const Player& player)
{
    return player.record["version"].integer() >= newestRole() && player.buff()["loginDay"].integer(-1) == player.clock.day();
}

void beginDay(Player& player)
{
    fillWhatWasTorn(player);
    if (const auto version = player.record["version"].integer(); version < newestRole()) {
        player.quietly([&] { mends().run(static_cast<int>(version), player); });
        player.record.set("version", newestRole());
    }
    const int today = player.clock.day();
    if (player.buff()["day"].integer(-1) == today)
        return;
    for (const auto& function : newDay())
        function(player);
    player.buff().set("day", today);
}

void prepare(Player& player)
{
    beginDay(player);
    if (const int today = player.clock.day(); player.buff()["loginDay"].integer(-1) != today) {
        for (const auto& function : dailyLogins())
            function(player);
        player.buff().set("loginDay", today);
    }
    for (const auto& function : selections())
        function(player);
}

} // namespace server
