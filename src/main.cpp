// client - the game in a window. `usage` below lists its options.

#include "core/preload.h"
#include "core/resources.h"
#include "data/gamesetting.h"
#include "init.h"
#include "scene/task/task_data.h"
#include "sdkplatform/simulatedsdk.h"
#include "start.h"

#include "base/number.h"
#include "base/random.h"
#include "engine/director.h"
#include "engine/screen.h"
#include "engine/sound.h"
#include "engine/window.h"
#include "native/device.h"

#include <cstdio>
#include <random>
#include <string>
#include <string_view>

namespace {

// Turns the command line into settings, opens a window and runs the game in it until it is closed
// or a given number of steps is done. read() applies some options at once, such as the platform
// and the simulated store, and returns the rest in Options for main(). So main() reads the options
// before it loads resources, opens the window and starts the game. Errors thrown on this path end
// in one handler, which prints the message and leaves the exit status at 1.
constexpr const char* usage = R"(Usage: client [option] ...

The game needs a server. `./play` builds both and starts them together.

  --services <file>         connect to the local server that has written this file
  --size <width> <height>   size of the window in pixels (default: 1280 720)
  --platform <name>         behave as on a phone: "android" or "ios". A simulated app store signs the player in and
                            takes payments.
  --channel "<settings>"    how the simulated app store behaves; what is not set keeps its default:
                              start=, login=, pay=   answer of each function: yes (default), no, cancel or never
                              delay=0.3              seconds before each answer
                              channel=160100         id of the store
  --developer               show version numbers and the server's time on each screen, and enable these keys:
                              up, down   double or halve the speed of the game
                              F6         open an empty scene for experiments
                              F11, F12   open the pages for game masters. The server accepts their commands only from
                                         accounts that are listed in masters.json in its folder.
  --headless                run without a display and without sound; use it together with --steps
  --steps <number>          run this number of steps (1/30 s each) as fast as possible, and then exit
  --picture <file.png>      save a picture of the screen when the program ends
  --help                    show this text

Examples:
  client --services /tmp/services --platform ios --channel "login=cancel pay=never"
  client --headless --steps 300 --picture last.png
)";

struct Options {
    bool help = false;
    bool headless = false;
    // Negative means no limit. 0 is a real limit, so main() tests for >= 0.
    int steps = -1;
    std::string picture;
    int width = 1280, height = 720;
};

// Goes through the words once, from left to right; an option that takes a value moves `at` past
// it. An unknown word throws, even after --help, because help is only printed once all words are
// read.
Options read(int count, char** words)
{
    Options options;
    for (int at = 1; at < count; ++at) {
        const std::string_view word = words[at];
        // Takes the following word whatever it looks like: "--picture --headless" names the file
        // "--headless". After the last word it gives an empty text and leaves `at` alone.
        const auto next = [&] { return std::string_view(at + 1 < count ? words[++at] : ""); };
        // A missing or unreadable number becomes 0. "--size 800" at the end thus gives 800 x 64,
        // since 0 is raised to the minimum of 64, and "--steps" alone gives 0 steps.
        const auto number = [&] { return static_cast<int>(base::parseInteger(next()).value_or(0)); };
        if (word == "--help")
            options.help = true;
        else if (word == "--headless")
            options.headless = true;
        else if (word == "--steps")
            options.steps = number();
        else if (word == "--services")
            readServices(next());
        else if (word == "--platform")
            native::setPlatform(next());
        else if (word == "--channel") {
            if (!gSimulatedSdk.configure(next()))
                throw std::runtime_error(
                    "--channel: unknown setting. Example: --channel \"start=yes login=no pay=cancel delay=2 channel=160101\"");
        } else if (word == "--developer")
            MY_SHOW_SVN_VERSION = true;
        else if (word == "--picture")
            options.picture = next();
        else if (word == "--size")
            options.width = std::max(64, number()), options.height = std::max(64, number());
        else
            throw std::runtime_error("unknown option: " + std::string(word) + " (client --help lists all options)");
    }
    return options;
}

} // namespace

int main(int count, char** words)
{
    // Stays 1 unless the try block reaches its end, so an exception needs no status of its own.
    int result = 1;
    try {
        const Options options = read(count, words);
        if (options.help)
            return std::fputs(usage, stdout), 0;
        useShippedResources();
        engine::sound::setSilent(options.headless);
        engine::Window window({.title = "曙光远征",
            .desktopName = "dawn-expedition",
            .icon = "theme/window-icon.png",
            .width = options.width,
            .height = options.height,
            .headless = options.headless});
        window.onMinimized = [](bool minimized) {
            minimized ? applicationDidEnterBackground() : applicationWillEnterForeground();
        };
        // Declared after `window`, so it is destroyed before it.
        const BackgroundGenerator background;
        base::gameRandom().reseed(std::random_device{}());
        base::visualRandom().reseed(std::random_device{}());
        task_data.tutorialsEnabled = true;
        STARTS_WITH_INTRO = true;
        startGame();
        // For example, --steps 300 plays 300 / 30 = 10 seconds of game time.
        if (options.steps >= 0)
            window.run(options.steps);
        else
            window.run();
        // Remains true when no picture was requested; only a failed write turns the exit status
        // into 1.
        bool saved = true;
        if (!options.picture.empty()) {
            // Draws once more so that the capture shows the state after the last step.
            window.draw();
            saved = engine::screen::writePng(engine::screen::capture(), options.picture);
        }
        // Runs inside the try block, while `window` and `background` still exist.
        engine::director().clear();
        result = saved ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    // Placed after the handler so that the workers are also stopped when an exception ended the
    // game.
    engine::director().stopWorkers();
    return result;
}
