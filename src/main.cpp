// The game on the desktop.
//
//   client --services <file>   in a window; the file is the local server's
//   client --platform android  as on a phone, with a stand-in for its channel
//   client --platform ios --channel "login=cancel pay=never"  and with one that behaves like this
//   client --developer         with versions and the server's time on each screen, up and down for its pace, F11 and F12
//                              for game masters, whom the server's owner names in masters.json, and F6 for an empty stage
//   client --headless --steps 300 --picture last.png
//                              without a display, as fast as it can, and a picture of the end

#include "core/ahead.h"
#include "core/resources.h"
#include "data/gamesetting.h"
#include "init.h"
#include "scene/task/task_data.h"
#include "sdkplatform/channelkit.h"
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

struct Options {
    bool headless = false;
    int steps = -1;
    std::string picture;
    int width = 1280, height = 720;
};

Options read(int count, char** words)
{
    Options options;
    for (int at = 1; at < count; ++at) {
        const std::string_view word = words[at];
        const auto next = [&] { return std::string_view(at + 1 < count ? words[++at] : ""); };
        const auto number = [&] { return static_cast<int>(base::parseInteger(next()).value_or(0)); };
        if (word == "--headless")
            options.headless = true;
        else if (word == "--steps")
            options.steps = number();
        else if (word == "--services") {
            if (!readServices(next()))
                throw std::runtime_error("the file of the services cannot be read");
        } else if (word == "--platform")
            native::setPlatform(next());
        else if (word == "--channel") {
            if (!gKit.behave(next()))
                throw std::runtime_error("--channel \"start=yes login=no pay=cancel delay=2 channel=160101\"");
        } else if (word == "--developer")
            MY_SHOW_SVN_VERSION = true;
        else if (word == "--picture")
            options.picture = next();
        else if (word == "--size")
            options.width = std::max(64, number()), options.height = std::max(64, number());
        else
            throw std::runtime_error("unknown option: " + std::string(word));
    }
    return options;
}

} // namespace

int main(int count, char** words)
{
    int result = 1;
    try {
        const Options options = read(count, words);
        useShippedResources();
        engine::sound::setSilent(options.headless);
        engine::Window window({.title = "曙光远征", .width = options.width, .height = options.height, .headless = options.headless});
        window.onAway = [](bool away) { away ? applicationDidEnterBackground() : applicationWillEnterForeground(); };
        const MakingAhead background;
        base::play().reseed(std::random_device{}());
        base::decoration().reseed(std::random_device{}());
        task_data.beginsGuides = true;
        FIRST_EVENING = true;
        startGame();
        if (options.steps >= 0)
            window.run(options.steps);
        else
            window.run();
        bool good = true;
        if (!options.picture.empty()) {
            window.draw();
            good = engine::screen::writePng(engine::screen::capture(), options.picture);
        }
        engine::director().clear();
        result = good ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    engine::director().endOthers();
    return result;
}
