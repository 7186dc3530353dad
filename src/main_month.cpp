// month - plays the game day after day like a sensible player, and prints how each day went
//
// month shows whether the tables let players progress as fast as they should. There are no pictures, and no time is
// spent waiting.
//
// Usage: month [<option>] ...
//
// The simulated player signs in three times a day, does the tasks, and fights new stages until a battle is lost. A lost
// battle is tried once more at once, and again when the team has grown or on the next day. Then the player does
// everything else that is possible, such as the arena and the guild, and spends all income on the line-up.
//
// The code of the simulated player is in src/month/. simulation.cpp there has the daily schedule.
//
// OPTIONS, with their defaults
//   days=30     number of days
//   minutes=0   play only once a day, for this number of minutes; 0: three times a day, without a limit
//   role=400    the main role: 200 (mage), 400 (warrior) or 500 (assassin)
//   seed=1      random seed
//   won=0       number of days on which all battles are won without being played. This quickly shows what the player
//               gets on later days.
//   pays=0      1: the player buys the monthly card
//   more=0      1: also print what the player has earned, spent and improved each day, and the goals of the growth book
//   fights=0    1: also print each battle
//   behind=0    4: before the first battle in each stage, the same team tries it without the growth of its last 4
//               levels. A line below the day names the stages that this team has lost. 60: the team has never grown.
//   taps=1      0: the team of behind= does not use skills that a player has to tap
//   keeps=0     1: keep the player's world. The last line of the output is its folder, for `walk world=`. With behind=,
//               the file `tries` in it has the first battle of each stage, for `fight tries=`.
//
// OUTPUT
// One line for each day, then a table of what each currency has brought and taken, and finally how many stages were won
// in the first battle.

#include "core/resources.h"
#include "init.h"
#include "month/simulation.h"
#include "scene/battle/battlebase.h"

#include "base/file.h"
#include "base/number.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <cstdio>
#include <filesystem>
#include <memory>
#include <unistd.h>

int main(int count, char** words)
{
    std::map<std::string, std::int64_t, std::less<>> options{{"days", 30}, {"minutes", 0}, {"role", 400}, {"seed", 1},
        {"more", 0}, {"fights", 0}, {"won", 0}, {"behind", 0}, {"taps", 1}, {"pays", 0}, {"keeps", 0}};
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto option = options.find(word.substr(0, word.find('=')));
        const auto number = word.find('=') == word.npos ? std::nullopt : parseInteger(word.substr(word.find('=') + 1));
        if (option == options.end() || !number) {
            std::fprintf(stderr,
                "unknown option, or not a number: %s\n"
                "usage: month [days=30] [minutes=0] [role=400] [seed=1] [more=1] [fights=1] [won=days] [behind=0] "
                "[taps=0] [pays=1] [keeps=1]\n"
                "The top of src/main_month.cpp explains the options.\n",
                words[i]);
            return 2;
        }
        option->second = *number;
    }
    if (const auto role = options["role"]; role != 200 && role != 400 && role != 500) {
        std::fputs("role= must be 200 (mage), 400 (warrior) or 500 (assassin)\n", stderr);
        return 2;
    }
    useShippedResources();
    const std::string folder
        = (std::filesystem::temp_directory_path() / ("month" + std::to_string(::getpid()))).string() + "/";
    files::setWritableFolder(folder + "client/");
    sound::setSilent(true);
    setUpGame();
    battle::pictures = false;
    battle::random.reseed(static_cast<std::uint64_t>(options["seed"]));
    auto simulation = std::make_unique<Simulation>(folder,
        MonthOptions{.role = options["role"],
            .seed = options["seed"],
            .minutes = static_cast<double>(options["minutes"]),
            .more = options["more"] != 0,
            .fights = options["fights"] != 0,
            .won = options["won"],
            .behind = options["behind"],
            .taps = options["taps"] != 0,
            .pays = options["pays"] != 0,
            .keeps = options["keeps"] != 0});
    simulation->play(static_cast<int>(options["days"]));
    simulation->printBalance();
    const double endTime = clock::wall();
    director().clear();
    simulation.reset(); // saves the world to the disk
    if (options["keeps"] != 0 && writeFile(folder + "time", format("%.0f", endTime)))
        std::printf("%s\n", folder.c_str());
    else
        std::filesystem::remove_all(folder);
}
