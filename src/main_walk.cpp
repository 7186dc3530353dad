// walk - plays the game without a display, against a server of its own, and takes pictures
//
// Usage: walk [<option>] ... <action> ...
//
// The actions are done one after the other. If one is not possible, walk names it and exits with 1. In the end,
// everything that walk has saved is deleted, except for pictures. In a shell, actions with spaces or quotation marks
// need single quotes around them.
//
// EXAMPLES
//   walk city tap=btn_5 wait=1 picture=bag.png
//   walk city fight=10101/31001,31002/5 wait=5 picture=battle.png
//   walk guides=1 city follows=1 wait=600
//
// The first opens the bag in the main city, the second shows a battle, and the third plays ten minutes like a new
// player who follows all tutorials.
//
// OPTIONS (their position does not matter)
//   platform=android        behave as on this platform: windows (default), android or ios
//   size=1600x720           size of the window in pixels (default: 1280x720)
//   pace=real               run at the speed of the real game, and do not wait for pictures and sounds that are being
//                           loaded. Without this option, walk runs as fast as it can, and loading takes no game time.
//   world=/tmp/month123/    begin with a copy of the game world that `build/month keeps=1` has saved there, on the
//                           morning after the last simulated day
//   joins=/tmp/walk-123/services
//                           play on the server of another walk, which must still be running; 123 is its process id
//
// SIGNING IN
//   city                    sign up, create a role and go to the main city
//   returns                 with world=: sign in as the player of that world, and go to the main city
//   story                   before `city`: new roles first play the story's first battle, as they do for real players.
//                           To play all of it: story reads=1 city
//   opening                 after `city`: play the older opening film, which the game no longer uses
//
// TIME
//   wait=2                  play on for 2 seconds
//   until=loginScene        play on until a scene or a node with this name is shown; fails after 5 minutes
//   later=3600              skip 3600 seconds. Without world=, the first day is Monday, 22 December 2025.
//   hour=2/19:31            skip the time until Tuesday, 19:31 (1 is Monday, 7 is Sunday, 0 is any day)
//   clock=28800             set the computer's clock forward by 28800 seconds; a negative number sets it back
//
// TAPS AND KEYS
//   tap=Button_login        tap a node
//   tap=640,100             tap a point. The canvas is 1280 wide and 960 high; 0,0 is its lower left corner.
//   tap=guided              tap what a tutorial points at
//   drag=640,200,640,500    drag from the first point to the second
//   hold=640,200,1.5        hold a finger on this point for 1.5 seconds
//   type=Field=text         write a text into an input field
//   key=escape              press a key: escape, enter, up, a, f5 ...
//   unless=Name/5           skip the next 5 actions if a node with this name is shown
//   -                       read more actions from standard input, and do them line by line. The game stands still
//                           while walk waits for a line. These actions cannot contain spaces.
//
// SCREENS
//   scene=roleListScene     open a scene, even if no button leads to it
//   scene=embattle/{"missionId": 10101}
//                           open a scene with these data
//   panel=gonggao/text      open a panel with this text, or with data: panel=gonggao/{"a": "record"}
//   plot=1070               run a plot script: the id of a row in the table `plot`, or the script's path
//   effect=ui_0002/1_1      play this skeleton's animation in the middle of the screen
//   news=text               show a text in the world's news
//
// PICTURES
//   picture=file.png        save a picture of the screen
//   film=12/file            save a picture of each of the next 12 steps (1/30 s each): file-1.png to file-12.png
//   sheet=4x3/5/file.png    save 12 small pictures in one file, in 4 columns and 3 rows, one picture every 5 steps
//
// REPORTS
//   list                    print the layout files of the screen, and the names and positions of all nodes that can be
//                           tapped
//   role                    print the role's id, level, experience, gold, diamonds and current main task
//   time=opening            print "opening" and three times since the start or the last `time`: the game time, the
//                           processor time, and the processor time of the slowest step
//   sounds=1                from now on, print each sound and piece of music that starts; 0: stop printing them
//
// TUTORIALS
//   guides=1                from now on, tasks start their tutorials, as they do for real players; 0: they do not
//                           (default)
//   reads=1                 from now on, tap what tutorials point at, and tap dialogues to continue them, each time
//                           after a moment for reading; 0: stop
//   follows=1               like reads=1, but between two tutorials also follow the current task; prints each tap
//   taps=2                  with reads=1 or follows=1: tap twice each time
//   holes=folder/           with reads=1 or follows=1: save a picture of everything that a tutorial points at
//
// BATTLES
//   fight=10101/31001,31002/5
//                           fight in stage 10101 with these heroes at level 5
//   fight=10101/31001,31002/40+
//                           the same at level 40, with the skills, talents and glyphs that players have at that level
//   fight=0/31001,31002/5/31005,31006
//                           fight in the arena; the opponent has the last heroes. `war` instead of 0: fight a duel of a
//                           guild war.
//
// Instead of a stage, fight= also accepts a level of the dreamland, a guild raid, and 1 or 2 for a world boss.
//
// fight= begins a fight without a request to the server. Therefore, the server refuses the result of a fight with
// monsters, and the game shows an error message such as 游戏异常. A fight with a result and rewards begins like this:
//   walk city 'scene=embattle/{"missionId": 10101}' wait=1 tap=Button_Go wait=30 picture=victory.png
//
//   plays=1                 from now on, battles do not run automatically. Instead, skills are tapped when they are
//                           ready, and chests with items for tasks are tapped, too; 0: nothing is tapped
//
// CHANGES TO THE ROLE
//   give=48x10000,101x20    give 10000 of item 48 and 20 of item 101
//   hero=31001,31002x20     add two heroes, the second one at level 20
//   level=40                give the experience for level 40
//   vip=5                   set the VIP level
//   books=3                 set the number of summoning books of each kind
//   task=140                finish the main tasks up to 140
//   won=10101,10115         win the stages from 10101 to 10115 with all stars; fails if the role's level is too low
//   gods=3,1                wake these old gods; the last one joins the battles
//   guild=leads/20          join a guild and become its leader; without "leads", become a member. With /20, the 20 most
//                           active guilds are skipped.
//   member=40/3000/11001    join guild 40 with 3000 points, while it auctions the rewards of raid 11001
//   letter=bossRank/{"boss": 1, "rank": 3, "things": [[48, 500]]}
//                           send a letter for this event of the table `letters`; the record has the data for its text,
//                           and in `things` its items
//   crowd=100               add copies of the role's heroes until there are 100
//   trained={"QualityLv": 5, "Stage": 3}
//                           set these fields in the records of all heroes
//   is={"JieWei": 25}       set these fields in the main role's record, RoleData
//   has={"LongMianShenDian": {"MaxLayer": 27}}
//                           set these fields in the records of DataBuff
//   everybody=level=20      make one of these changes for all roles on the server

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "core/preload.h"
#include "core/config.h"
#include "core/resources.h"
#include "data/gamesetting.h"
#include "demo/rolechanges.h"
#include "demo/newcomer.h"
#include "init.h"
#include "plotevent/newbievideo/kaichangdonghua.h"
#include "progress/task.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/trialbattle.h"
#include "scene/eventui/guidemaskui.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"
#include "server/server.h"
#include "start.h"
#include "tools/texts.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "base/number.h"
#include "base/random.h"
#include "engine/controls.h"
#include "engine/files.h"
#include "engine/screen.h"
#include "engine/sound.h"
#include "engine/window.h"
#include "native/device.h"
#include "native/transfers.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <memory>
#include <set>
#include <thread>
#include <unistd.h>

namespace {

class Walk {
public:
    Walk(const std::string& folder, Window& openedWindow, double began)
        : window(openedWindow), clock_{began}, game_({.folder = folder + "server/", .tables = shippedFolder() + "cfg/"})
    {
        files::setWritableFolder(folder + "client/");
        writeFile(folder + "services", writeJson(game_.services()));
        readServices(folder + "services");
    }

    void skipTime(double seconds) { clock_.advance(seconds); }
    void setClock(double seconds) { clock_.setWall(base::clock::wall() + seconds); }
    void step()
    {
        do // the server and the client receive everything that the other has sent
            native::finishTransfers();
        while (game_.serve(0));
        clock_.advance(stepTime);
        if (realTime) {
            const auto next = nextStepTime_ + std::chrono::microseconds(33333);
            nextStepTime_ = std::max(next, std::chrono::steady_clock::now());
            std::this_thread::sleep_until(nextStepTime_);
        } else {
            // Waits for everything that is being loaded, so that loading takes no game time.
            director().waitForWorkers();
        }
        const double before = processorMilliseconds();
        director().step();
        const double milliseconds = processorMilliseconds() - before;
        totalMilliseconds_ += milliseconds;
        maxStepMilliseconds_ = std::max(maxStepMilliseconds_, milliseconds);
        playedSeconds_ += stepTime;
        if ((tapsTutorials || followsTasks || tapsSkills == true) && !std::exchange(tapping_, true)) {
            if (tapsTutorials || followsTasks)
                tapForTutorials();
            if (tapsSkills == true)
                tapInBattle();
            tapping_ = false;
        }
    }
    void wait(double seconds)
    {
        for (int left = static_cast<int>(seconds / stepTime); left > 0; --left)
            step();
    }
    bool waitUntilShown(std::string_view name)
    {
        for (int left = 9000; left > 0; --left, step())
            if (const Scene* top = director().top();
                top && !director().fading() && (top->name() == name || findVisible(name)))
                return true;
        return false;
    }
    static Node* findVisible(std::string_view name)
    {
        Node* found = nullptr;
        if (!director().top()) // the game has ended
            return found;
        forEachNode(*director().top(), [&](Node& node) {
            if (node.name() == name && node.visibleInTree())
                found = &node;
        });
        return found;
    }
    template <class F> static void forEachNode(Node& node, const F& function)
    {
        function(node);
        for (const Ref<Node>& inner : node.children())
            forEachNode(*inner, function);
    }

    void tapAt(Vec2 place)
    {
        director().sendPointer(Director::Pointer::Down, place);
        step();
        director().sendPointer(Director::Pointer::Up, place);
        step();
    }
    server::GameServer& game() { return game_; }
    Window& window;
    bool realTime = false, tapsTutorials = false, followsTasks = false;
    std::optional<bool> tapsSkills;
    std::int64_t tapsPerTarget = 1;
    std::string tutorialPicturesFolder; // folder for pictures of what tutorials point at; empty: no pictures
    std::string failure; // why the last action was not possible; empty if the reason is not known
    double playedSeconds() const { return playedSeconds_; }
    void printTimes(std::string_view label)
    {
        std::printf("%s: %.1f s of game time, %.0f ms of processor time, slowest step %.0f ms\n",
            std::string(label).c_str(), std::exchange(playedSeconds_, 0), std::exchange(totalMilliseconds_, 0),
            std::exchange(maxStepMilliseconds_, 0));
    }

private:
    void tapForTutorials()
    {
        newcomer_.betweenTutorials = followsTasks ? Newcomer::FollowTasks : Newcomer::Nothing;
        newcomer_.fightsManually = tapsSkills.has_value();
        const auto place = newcomer_.tap();
        if (!place)
            return;
        const plotEventBase* const script = plotEventFunc.getCurrentPlotEvent();
        const std::string name = script ? script->getClassName() : "";
        if (followsTasks)
            std::printf("%.0f %s %s %s at %.0f,%.0f\n", playedSeconds_, director().top()->name().c_str(), name.c_str(),
                newcomer_.lastTarget.c_str(), place->x, place->y);
        if (!tutorialPicturesFolder.empty() && newcomer_.lastTarget == "hole") {
            window.draw();
            screen::writePng(screen::capture(),
                format("%s%03d-%s.png", tutorialPicturesFolder, ++tutorialPictureCount_,
                    name.substr(name.rfind('/') + 1)));
        }
        for (auto left = tapsPerTarget; left > 0; --left)
            tapAt(*place);
    }
    // Taps in a battle as a new player would: a closed chest, and a skill or portrait that shines because it is ready.
    // If several shine, taps the rightmost.
    void tapInBattle()
    {
        constexpr double secondsBetweenTaps = 0.7;
        if ((playedSeconds_ - lastTapTime_ >= 0 && playedSeconds_ - lastTapTime_ < secondsBetweenTaps)
            || !dynamic_cast<BattleBase*>(director().top()))
            return;
        lastTapTime_ = playedSeconds_;
        std::optional<Vec2> shining, chest;
        forEachNode(*director().top(), [&](Node& node) {
            if (const auto label = dynamic_cast<Label*>(&node); label && label->text() == "点一下箱子")
                if (const Vec2 place = label->parent()->toScreen({0, 30}); screen::visibleBand().contains(place))
                    chest = place;
            // Pictures named "...-ready.png" shine around a skill or portrait that is ready. Those with y below 0 are
            // off the screen.
            if (const auto sprite = dynamic_cast<Sprite*>(&node); sprite && sprite->picture()
                && sprite->picture()->name.ends_with("-ready.png") && sprite->visibleInTree())
                if (const Vec2 place = sprite->centreInScreenSpace(); place.y > 0 && (!shining || place.x > shining->x))
                    shining = place;
        });
        if (chest)
            tapAt(*chest);
        if (shining)
            tapAt(*shining);
    }
    // Returns the processor time that this thread has used, in milliseconds. Other programs don't influence it.
    static double processorMilliseconds()
    {
        timespec time{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }
    double totalMilliseconds_ = 0, maxStepMilliseconds_ = 0, playedSeconds_ = 0, lastTapTime_ = 0;
    Newcomer newcomer_;
    int tutorialPictureCount_ = 0;
    bool tapping_ = false;
    std::chrono::steady_clock::time_point nextStepTime_;
    clock::ManualClock clock_;
    server::GameServer game_;
};

void list()
{
    std::set<std::string> layouts;
    Walk::forEachNode(*director().top(), [&layouts](const Node& node) {
        if (!node.layout().empty() && node.visibleInTree())
            layouts.insert(node.layout());
    });
    for (const std::string& layout : layouts)
        std::printf("res/%s\n", layout.c_str());
    Walk::forEachNode(*director().top(), [](Node& node) {
        const auto widget = dynamic_cast<Widget*>(&node);
        if (widget && widget->touchable() && widget->visibleInTree() && !widget->name().empty())
            std::printf("%s at %.0f,%.0f\n", widget->path().c_str(), widget->centreInScreenSpace().x,
                widget->centreInScreenSpace().y);
    });
}

void printRole()
{
    const std::vector<Value> tasks = gTask.getCurLogicTaskInfo()["TrunkTask"].keysById();
    std::printf("player %s, level %lld, %s experience, %s gold, %s diamonds, main task %s\n",
        gROLEDATA["UserID"].toText().c_str(), static_cast<long long>(gPLAYER.getRoleLevel()),
        gROLEDATA["RoleData"]["Exp"].toText().c_str(), Value(gPLAYER.getGold()).toText().c_str(),
        Value(gPLAYER.getKeJin()).toText().c_str(), tasks.empty() ? "none" : tasks[0].toText().c_str());
}

// Saves several small pictures side by side in one file, to show how something moves. Between two pictures, the game
// runs for `steps` steps.
bool sheet(Walk& walk, int columns, int rows, std::int64_t steps, std::string_view file)
{
    constexpr int shrinkFactor = 2;
    Image all;
    for (int at = 0; at < columns * rows; ++at) {
        for (std::int64_t left = steps; left > 0; --left)
            walk.step();
        walk.window.draw();
        const Image picture = screen::capture();
        const int width = picture.width / shrinkFactor, height = picture.height / shrinkFactor;
        if (at == 0)
            all = Image(width * columns, height * rows);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (int channel = 0; channel < 4; ++channel) {
                    int sum = 0;
                    for (int pixel = 0; pixel < shrinkFactor * shrinkFactor; ++pixel) {
                        const int fromX = x * shrinkFactor + pixel % shrinkFactor;
                        const int fromY = y * shrinkFactor + pixel / shrinkFactor;
                        sum += picture.pixels[static_cast<std::size_t>((fromY * picture.width + fromX) * 4 + channel)];
                    }
                    const int toX = (at % columns) * width + x, toY = (at / columns) * height + y;
                    all.pixels[static_cast<std::size_t>((toY * all.width + toX) * 4 + channel)]
                        = static_cast<std::uint8_t>(sum / shrinkFactor / shrinkFactor);
                }
    }
    return screen::writePng(all, std::string(file));
}

bool changeAllRoles(Walk& walk, std::string_view name, std::string_view argument)
{
    const auto change = roleChanges.find(name);
    if (change == roleChanges.end())
        return false;
    walk.game().realm.forEachRealPlayer([&](server::Player& player) { change->second(player, argument); });
    return walk.game().realm.saveChanges();
}

bool changeRole(Walk& walk, RoleChange change, std::string_view argument)
{
    server::Player* player = walk.game().realm.find(gROLEDATA["UserID"].id());
    if (!player)
        return false;
    change(*player, argument);
    const bool saved = walk.game().realm.saveChanges();
    const auto level = player->level();
    // The server sends a packet for each change, and the client receives only one packet in a step. Many new levels at
    // once take longer than the other changes, because each of them sends several packets.
    for (int left = 900; left > 0 && gPLAYER.getRoleLevel() != level; --left)
        walk.step();
    walk.wait(2);
    return saved;
}

bool fight(Walk& walk, std::string_view argument)
{
    std::vector<std::string> parts = split(argument, "/");
    const bool grown = parts.size() > 2 && parts[2].ends_with('+');
    if (grown)
        parts[2].pop_back();
    const auto number = [&parts](std::size_t at, std::int64_t defaultValue) {
        return at < parts.size() ? parseInteger(parts[at]).value_or(defaultValue) : defaultValue;
    };
    const TrialBattle::Party party{.level = number(2, 5), .heroes = parts.size() > 1 ? parts[1] : "", .grown = grown},
        opponent{.level = party.level, .heroes = parts.size() > 3 ? parts[3] : "", .grown = grown};
    const TrialBattle trial = parts.empty() ? TrialBattle()
        : parts[0] == "war" ? TrialBattle::replay(1, party, opponent)
                            : TrialBattle::at(number(0, -1), party, opponent);
    const Ref<Scene> battle = trial.mode.empty() ? nullptr : screens::scene(trial.mode, trial.setUp);
    if (!battle)
        return false;
    sceneFun.pushScene(battle);
    // setAutoFight() must come after the battle has begun, because the battle first applies the player's own setting.
    const bool started = walk.waitUntilShown(battle->name());
    setAutoFight(dynamic_cast<BattleBase&>(*battle), walk.tapsSkills ? 1 : 3);
    return started;
}

bool tap(Walk& walk, std::string_view target)
{
    if (target == "guided") {
        const guideMaskUI* const mask = plotEventFunc.getMaskUI();
        if (!mask || !mask->tapTarget())
            return walk.failure = "no tutorial points at anything", false;
        walk.tapAt(*mask->tapTarget());
    } else if (!target.empty() && std::isdigit(static_cast<unsigned char>(target[0])) != 0
        && target.find(',') != target.npos) {
        const std::vector<double> point = numbers(target);
        if (point.size() != 2)
            return walk.failure = "a point consists of two numbers", false;
        walk.tapAt({point[0], point[1]});
    } else if (const Node* node = Walk::findVisible(target))
        walk.tapAt(node->centreInScreenSpace());
    else
        return walk.failure = "no visible node has the name " + std::string(target), false;
    return true;
}

// Drags from one point to another in 8 steps. If `holdSeconds` is not 0, holds the finger on the first point for this
// number of seconds instead.
void drag(Walk& walk, Vec2 from, Vec2 to, double holdSeconds)
{
    director().sendPointer(Director::Pointer::Down, from);
    for (int part = 1; part <= 8 && holdSeconds == 0; ++part) {
        walk.step();
        director().sendPointer(Director::Pointer::Move, from + (to - from) * (part / 8.0));
    }
    holdSeconds > 0 ? walk.wait(holdSeconds) : walk.step();
    director().sendPointer(Director::Pointer::Up, to);
    walk.step();
}

// Splits "name/text" or "name/{...}" into the name of a scene or panel and the data for it.
std::pair<std::string_view, Value> splitNameAndData(std::string_view argument)
{
    const auto mark = std::min(argument.find('/'), argument.size());
    const std::string_view name = argument.substr(0, mark);
    const std::string_view data = argument.substr(std::min(mark + 1, argument.size()));
    if (data.starts_with('{'))
        return {name, readJson(data, "the data for a screen")};
    return {name, mark < argument.size() ? Value(data) : Value()};
}

bool runActions(Walk& walk, std::string_view text); // does several actions, which are separated by spaces

using WalkAction = std::function<bool(Walk& walk, std::string_view argument)>;
WalkAction alwaysSucceeds(std::function<void(Walk& walk, std::string_view argument)> function)
{
    return [function = std::move(function)](Walk& walk, std::string_view argument) {
        function(walk, argument);
        return true;
    };
}

const std::map<std::string_view, WalkAction> actions{
    {"city", [](Walk& walk, std::string_view) {
         // On phones, the app store signs the player in, so the login screen has no form for this.
         const std::string signUp = native::platform() == "windows"
             ? "tap=Button_regist until=Button_Sure wait=1 tap=Button_Sure wait=1 tap=Button_sure "
             : "";
         return runActions(walk,
             "until=loginScene " + signUp + "until=Button_begin wait=1 tap=Button_begin "
             "until=createRoleScene wait=2 tap=640,569 wait=2 tap=Button_Begin until=mainScene");
     }},
    {"returns", [](Walk& walk, std::string_view) {
         return runActions(walk,
             "until=loginScene tap=Button_login wait=1 "
             "type=TextField_account=month type=TextField_password=secret tap=Button_sure "
             "until=Button_begin wait=1 tap=Button_begin until=mainScene");
     }},
    {"everybody", [](Walk& walk, std::string_view argument) {
         const auto sign = std::min(argument.find('='), argument.size());
         return changeAllRoles(walk, argument.substr(0, sign), argument.substr(std::min(sign + 1, argument.size())));
     }},
    {"wait", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.wait(parseNumber(argument).value_or(1)); })},
    {"hour", [](Walk& walk, std::string_view argument) {
         const auto seconds = secondsUntil(argument, walk.game().realm.clock.now());
         walk.skipTime(seconds.value_or(0));
         return seconds.has_value();
     }},
    {"later", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.skipTime(parseNumber(argument).value_or(0)); })},
    {"clock", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.setClock(parseNumber(argument).value_or(0)); })},
    {"story", alwaysSucceeds([](Walk&, std::string_view) { STARTS_WITH_INTRO = true; })},
    {"opening", alwaysSucceeds([](Walk&, std::string_view) { kaichangdonghua::startKaichang(); })},
    {"until", [](Walk& walk, std::string_view argument) { return walk.waitUntilShown(argument); }},
    {"scene", [](Walk& walk, std::string_view argument) {
         const auto [name, data] = splitNameAndData(argument);
         bool pushed = false;
         // The scene is opened within a step of the game loop, as if the player had tapped a button.
         director().after(0, [&, name = name, data = data] { pushed = screens::push(name, data); });
         walk.step();
         return pushed && walk.waitUntilShown(name);
     }},
    {"panel", [](Walk&, std::string_view argument) {
         const auto [name, data] = splitNameAndData(argument);
         return screens::show(name, data) != nullptr;
     }},
    {"picture", [](Walk& walk, std::string_view argument) {
         walk.wait(0.3); // until everything that has just been loaded has faded in
         walk.window.draw();
         return screen::writePng(screen::capture(), std::string(argument));
     }},
    {"film", [](Walk& walk, std::string_view argument) {
         const auto mark = std::min(argument.find('/'), argument.size() - 1);
         bool written = true;
         for (int number = 1; number <= parseInteger(argument.substr(0, mark)).value_or(0); ++number) {
             walk.step();
             walk.window.draw();
             written &= screen::writePng(screen::capture(), format("%s-%d.png", argument.substr(mark + 1), number));
         }
         return written;
     }},
    {"sheet", [](Walk& walk, std::string_view argument) {
         const std::vector<std::string> parts = split(argument, "/");
         const auto count = parts.size() > 2 ? numbers(parts[0]) : std::vector<double>();
         if (count.size() != 2)
             return false;
         const int columns = static_cast<int>(count[0]), rows = static_cast<int>(count[1]);
         const std::string_view file = argument.substr(parts[0].size() + parts[1].size() + 2);
         return sheet(walk, columns, rows, parseInteger(parts[1]).value_or(1), file);
     }},
    {"fight", fight},
    {"effect", alwaysSucceeds([](Walk&, std::string_view argument) {
         const std::string_view file = argument.substr(0, argument.find('/'));
         const std::string_view animation = argument.substr(std::min(argument.find('/'), argument.size() - 1) + 1);
         SP::playOnce(*director().top(), file, animation, {640, 480}, 1000);
     })},
    {"guides", alwaysSucceeds([](Walk&, std::string_view argument) { task_data.tutorialsEnabled = argument == "1"; })},
    {"plays", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.tapsSkills = argument == "1"; })},
    {"reads", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.tapsTutorials = argument == "1"; })},
    {"follows", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.followsTasks = argument == "1"; })},
    {"taps", alwaysSucceeds([](Walk& walk, std::string_view argument) {
         walk.tapsPerTarget = parseInteger(argument).value_or(1);
     })},
    {"holes", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.tutorialPicturesFolder = argument; })},
    {"plot", alwaysSucceeds([](Walk&, std::string_view idOrPath) {
         if (const auto id = parseInteger(idOrPath))
             gFun.plotEvent->execPlotScriptByID(*id, [] {}, director().top());
         else
             gFun.plotEvent->execPlotScriptByFile(idOrPath, [] {}, director().top());
     })},
    {"news", alwaysSucceeds([](Walk&, std::string_view argument) {
         gGuangBoList.push(Value::record({{"type", 1}, {"mess", argument}}));
     })},
    {"list", alwaysSucceeds([](Walk&, std::string_view) { list(); })},
    {"role", alwaysSucceeds([](Walk&, std::string_view) { printRole(); })},
    {"sounds", alwaysSucceeds([](Walk& walk, std::string_view argument) {
         const auto printSound = [&walk](std::string_view file, double from) {
             std::printf("%.1f sound %s%s\n", walk.playedSeconds(), std::string(file).c_str(),
                 from > 0 ? format(" from %.1f", from).c_str() : "");
         };
         sound::onPlay(argument == "1" ? std::function<void(std::string_view, double)>(printSound) : nullptr);
     })},
    {"time", alwaysSucceeds([](Walk& walk, std::string_view argument) { walk.printTimes(argument); })},
    {"key", [](Walk& walk, std::string_view argument) {
         const Key key = keyNamed(argument);
         if (key == Key::None)
             return false;
         director().sendKey(key, true);
         director().sendKey(key, false);
         walk.step();
         return true;
     }},
    {"drag", [](Walk& walk, std::string_view argument) {
         const auto values = numbers(argument);
         if (values.size() == 4)
             drag(walk, {values[0], values[1]}, {values[2], values[3]}, 0);
         return values.size() == 4;
     }},
    {"hold", [](Walk& walk, std::string_view argument) {
         const auto values = numbers(argument);
         if (values.size() == 3)
             drag(walk, {values[0], values[1]}, {values[0], values[1]}, values[2]);
         return values.size() == 3;
     }},
    {"tap", tap},
    {"type", [](Walk& walk, std::string_view argument) {
         const auto equals = argument.find('=');
         const auto field = dynamic_cast<TextField*>(Walk::findVisible(argument.substr(0, equals)));
         if (!field)
             return walk.failure = "no visible text field has the name " + std::string(argument.substr(0, equals)), false;
         if (equals == argument.npos)
             return false;
         field->setText("");
         field->open();
         // The text is sent as if it were typed, so that the field ignores characters that a player cannot type.
         director().sendText(argument.substr(equals + 1));
         walk.step();
         field->close();
         return true;
     }}};

bool runAction(Walk& walk, std::string_view name, std::string_view argument)
{
    walk.failure.clear();
    try {
        if (const auto change = roleChanges.find(name); change != roleChanges.end())
            return changeRole(walk, change->second, argument);
        if (const auto action = actions.find(name); action != actions.end())
            return action->second(walk, argument);
        walk.failure = "there is no action " + std::string(name);
    } catch (const std::exception& error) {
        walk.failure = error.what();
    } catch (const server::Refusal&) {
        walk.failure = "the server refuses it";
    }
    return false;
}

std::pair<std::string_view, std::string_view> splitWord(std::string_view word)
{
    const auto equals = std::min(word.find('='), word.size());
    return {word.substr(0, equals), word.substr(std::min(equals + 1, word.size()))};
}

bool runActions(Walk& walk, std::string_view text)
{
    for (const std::string& word : split(text, " "))
        if (const auto [name, argument] = splitWord(word); !runAction(walk, name, argument))
            return false;
    return true;
}

// Returns the reason why the last action failed, in brackets, or an empty text if it is not known.
std::string reasonOf(const Walk& walk) { return walk.failure.empty() ? "" : " (" + walk.failure + ")"; }

// Does the actions that come on standard input, line by line. Answers each line with ".", or with "not possible here"
// and the reason if one of its actions failed. Then waits for the next line in both cases.
void runActionsFromInput(Walk& walk)
{
    std::string line;
    while (std::getline(std::cin, line))
        std::cout << (runActions(walk, line) ? "." : "not possible here" + reasonOf(walk)) << std::endl;
}

} // namespace

int main(int count, char** words)
{
    const bool needsHelp = count == 2 && std::string_view(words[1]) == "--help";
    if (count < 2 || needsHelp) {
        std::fprintf(needsHelp ? stdout : stderr,
            "usage: walk [<option>] ... <action> ...\nThe top of src/main_walk.cpp explains all options and actions.\n");
        return needsHelp ? 0 : 2;
    }
    const std::string folder = std::filesystem::temp_directory_path().string() + "/walk-"
        + std::to_string(::getpid()) + "/";
    int result = 0;
    try {
        useShippedResources();
        sound::setSilent(true);
        Window::Options size{.title = "walk", .headless = true};
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("platform="))
                native::setPlatform(word.substr(9));
            else if (word.starts_with("size=") && numbers(word.substr(5)).size() == 2) {
                size.width = static_cast<int>(numbers(word.substr(5))[0]);
                size.height = static_cast<int>(numbers(word.substr(5))[1]);
            }
        Window window(size);
        double began = 1'766'400'000;
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("world=")) {
                const std::string world(word.substr(6));
                std::filesystem::create_directories(folder);
                std::filesystem::copy(world + "/server", folder + "server", std::filesystem::copy_options::recursive);
                // The world was saved at midnight. Continues at 8 o'clock.
                began = parseNumber(readFile(world + "/time").value_or("")).value_or(began) + 8 * 3600;
            }
        Walk walk(folder, window, began);
        walk.realTime = std::find(words + 1, words + count, std::string_view("pace=real")) != words + count;
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("joins=")) {
                readServices(word.substr(6)); // fails if the other walk has ended
                // Without this, `city` would choose the same name for the role as in the other walk.
                base::gameRandom().reseed(static_cast<std::uint64_t>(::getpid()));
            }
        const auto background = walk.realTime ? std::make_unique<BackgroundGenerator>() : nullptr;
        startGame();
        for (int at = 1; at < count && result == 0; ++at) {
            const auto [name, argument] = splitWord(words[at]);
            if (name == "unless") {
                if (Walk::findVisible(argument.substr(0, argument.find('/')))) {
                    const auto skippedCount = argument.substr(std::min(argument.find('/') + 1, argument.size()));
                    at += static_cast<int>(parseInteger(skippedCount).value_or(0));
                }
            } else if (name == "-") {
                runActionsFromInput(walk);
            } else if (name != "platform" && name != "size" && name != "pace" && name != "joins" && name != "world"
                && !runAction(walk, name, argument)) {
                std::fprintf(stderr, "not possible here: %s%s\n", words[at], reasonOf(walk).c_str());
                result = 1;
            }
        }
        director().clear();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        result = 1;
    }
    director().stopWorkers();
    std::filesystem::remove_all(folder);
    return result;
}
