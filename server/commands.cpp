#include "server/commands.h"

#include <map>

namespace server {

namespace {

std::map<int, Answer> answers;
std::vector<std::function<void(Player&)>> newDay, select;

} // namespace

void setAnswer(Command command, Answer function) { answers[command] = std::move(function); }

const Answer* answerTo(int command)
{
    const auto found = answers.find(command);
    return found == answers.end() ? nullptr : &found->second;
}

void onNewDay(std::function<void(Player&)> function) { newDay.push_back(std::move(function)); }
void eachDay(std::string path, Value fresh)
{
    onNewDay([path = std::move(path), fresh = std::move(fresh)](Player& player) {
        const auto [in, name] = fieldOf(player.record, path);
        in.set(name, fresh.clone());
    });
}
void onSelect(std::function<void(Player&)> function) { select.push_back(std::move(function)); }

void beginDay(Player& player)
{
    const int today = player.clock.day();
    if (player.buff()["day"].integer(-1) == today)
        return;
    for (const auto& function : newDay)
        function(player);
    player.buff().set("day", today);
}

void prepare(Player& player)
{
    beginDay(player);
    for (const auto& function : select)
        function(player);
}

} // namespace server
