// Walks through the game without a display, against a server of its own, and takes pictures:
//
//   walk [platform=android] [size=1600x720] [pace=real] <what to do> ...
//
// With the pace of a real game, nothing waits for what loads, and pictures and sounds are made ahead as for players.
//
//   city                signs up, makes a role and stands in the city
//   wait=2              lets two seconds go by; later=3600 an hour at once
//   clock=28800         sets the computer's clock on by so many seconds; clock=-28800 back
//   hour=2/19:31        lets time pass until Tuesday at that hour
//   until=loginScene    goes on until a scene of this name, or a node of it, is shown
//   tap=Button_login    taps a node, wherever it is; tap=640,100 a place of the canvas; tap=guided what a guide points at
//   unless=Name/5       leaves out the next five things to do when a node of this name is shown
//   type=Field=text     writes into a text field
//   key=escape          presses a key: escape, enter, up, a, f5 ...
//   drag=640,200,640,500
//   hold=640,200,1.5    leaves the finger there for so many seconds
//   scene=roleListScene shows a scene on top, whether or not a button leads there yet; scene=embattle/{"missionId": 10101}
//                       with what it is to know
//   picture=file.png
//   film=12/file        file-1.png to file-12.png: one of each step, for what moves
//   sheet=4x3/5/file.png  twelve pictures side by side, one each five steps
//   opening             the older opening, which nothing leads to: city opening
//   story               a role that is made from now on plays his first battle before he sees the city:
//                       story reads=1 city plays it through
//   fight=10101/31001,31002/5  begins a battle on a stage, with these heroes of this level; instead of the stage
//                       a dreamland's level, a guild's raid, 1 or 2 for a world boss; 0 or war with the other party's heroes last;
//                       40+ for heroes of level 40 who have grown as far as that allows
//   plays=1             from now on nobody fights by himself, and whatever shines in a fight is tapped, and a quest's chests; 0: nothing is
//   panel=gonggao/text  shows a panel, with what it is to say, or {"a": "record"}
//   world=/tmp/month123/  goes on from a copy of what `month keeps=1` has left there; `returns` instead of `city` plays its player
//   joins=/tmp/walk-123/services  plays on the server of another walk, which has that number and goes on for as long
//   everybody=level=20  the server gives something to all who have a role there
//   give=48x10000,101x20  the server gives the role things; hero=31001,31002x20 heroes, one of level 20; level=40 experience
//   trained={"QualityLv": 5, "Stage": 3}  all heroes have these fields in their records
//   is={"JieWei": 25}   the main role has these
//   has={"LongMianShenDian": {"MaxLayer": 27}}  fields of what he has done beside the stages
//   crowd=100           copies of his heroes join, until there are so many
//   task=140            the main tasks up to this one are done
//   vip=5               a VIP level
//   guild=leads/20      he belongs to a guild that is there, and leads it with that word; 20 are more active
//   books=3             so many call books of each kind
//   member=40/3000/11001  he joins this guild, with so many points, while it sells what this raid has brought
//   gods=3,1            these old gods are awake; the last fights along
//   letter=bossRank/{"boss": 1, "rank": 3, "things": [[48, 500]]}  a letter comes
//   won=10101,10115     the stages from the first to the last are won, with all stars
//   effect=ui_0002/1_1  plays an effect in the middle
//   news=text           tells the world's news
//   plot=1070           starts a plot script: a row of the table, or its path
//   guides=1            lets the tasks' guides begin, as they do for players
//   reads=1             from now on taps away each line when it has been read, and taps what a guide points at
//   follows=1           the same, and does what the current task leads to between guides; tells each tap
//   taps=2              each of these is doubled
//   holes=folder/       a picture of whatever a guide points at from now on
//   time=opening        how long the player has played and the game has computed since the start or the last time, and its longest step
//   sounds=1            tells each sound and each piece of music when it begins, and where when it goes on
//   list                names all nodes that are shown and can be tapped
//   -                   does what comes on standard input, line by line; the game stands still in between
//   role                tells the role's number, level, experience, gold, diamonds and current main task

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "core/ahead.h"
#include "core/config.h"
#include "core/resources.h"
#include "data/gamesetting.h"
#include "demo/gifts.h"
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
#include "engine/controls.h"
#include "engine/files.h"
#include "engine/screen.h"
#include "engine/sound.h"
#include "engine/window.h"
#include "native/device.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <memory>
#include <thread>
#include <unistd.h>

namespace {

class Walk {
public:
    Walk(const std::string& folder, Window& shown, double began) : window(shown), clock_{began}, game_({.folder = folder + "server/", .tables = shippedFolder() + "cfg/"})
    {
        files::setWritableFolder(folder + "client/");
        writeFile(folder + "services", writeJson(game_.services()));
        readServices(folder + "services");
    }

    void later(double seconds) { clock_.advance(seconds); }
    void setClock(double seconds) { clock_.setWall(base::clock::wall() + seconds); }
    void step()
    {
        game_.serve(0);
        clock_.advance(stepTime);
        if (real)
            std::this_thread::sleep_until(next_ = std::max(next_ + std::chrono::microseconds(33333), std::chrono::steady_clock::now()));
        else
            director().waitForOthers(); // loading takes no steps
        const double before = worked();
        director().step();
        const double took = worked() - before;
        computed_ += took;
        longest_ = std::max(longest_, took);
        played_ += stepTime;
        if ((reads || follows || plays == true) && !std::exchange(tapping_, true)) {
            if (reads || follows)
                read();
            if (plays == true)
                play();
            tapping_ = false;
        }
        std::this_thread::sleep_for(std::chrono::microseconds(300)); // the connection's thread sends
    }
    void wait(double seconds)
    {
        for (int left = static_cast<int>(seconds / stepTime); left > 0; --left)
            step();
    }
    bool until(std::string_view name)
    {
        for (int left = 9000; left > 0; --left, step())
            if (const Scene* top = director().top(); top && !director().fading() && (top->name() == name || shown(name)))
                return true;
        return false;
    }
    static Node* shown(std::string_view name)
    {
        Node* found = nullptr;
        if (!director().top()) // the game has ended
            return found;
        each(*director().top(), [&](Node& node) {
            if (node.name() == name && node.shown())
                found = &node;
        });
        return found;
    }
    template <class F> static void each(Node& node, const F& function)
    {
        function(node);
        for (const Ref<Node>& below : node.children())
            each(*below, function);
    }

    void tapAt(Vec2 place)
    {
        director().pointer(Director::Pointer::Down, place);
        step();
        director().pointer(Director::Pointer::Up, place);
        step();
    }
    server::GameServer& game() { return game_; }
    Window& window;
    bool real = false, reads = false, follows = false;
    std::optional<bool> plays;
    std::int64_t taps = 1;
    std::string holes; // where their pictures go
    double played() const { return played_; }
    void tellTime(std::string_view of)
    {
        std::printf("%s: %.1f s played, %.0f ms computed, longest step %.0f ms\n", std::string(of).c_str(), std::exchange(played_, 0), std::exchange(computed_, 0), std::exchange(longest_, 0));
    }

private:
    void read()
    {
        newcomer_.between = follows ? Newcomer::GoesOn : Newcomer::Nothing;
        newcomer_.fights = plays.has_value();
        const auto place = newcomer_.tap();
        if (!place)
            return;
        const plotEventBase* const guide = plotEventFunc.getCurrentPlotEvent();
        const std::string name = guide ? guide->getClassName() : "";
        if (follows)
            std::printf("%.0f %s %s %s at %.0f,%.0f\n", played_, director().top()->name().c_str(), name.c_str(), newcomer_.at.c_str(), place->x, place->y);
        if (!holes.empty() && newcomer_.at == "hole") {
            window.draw();
            screen::writePng(screen::capture(), format("%s%03d-%s.png", holes, ++holesSeen_, name.substr(name.rfind('/') + 1)));
        }
        for (auto left = taps; left > 0; --left)
            tapAt(*place);
    }
    // As a newcomer does: a skill or a portrait that shines, the rightmost first.
    void play()
    {
        constexpr double looks = 0.7;
        if ((played_ - tapped_ >= 0 && played_ - tapped_ < looks) || !dynamic_cast<BattleBase*>(director().top()))
            return;
        tapped_ = played_;
        std::optional<Vec2> shining, chest;
        each(*director().top(), [&](Node& node) {
            if (const auto words = dynamic_cast<Label*>(&node); words && words->text() == "点一下箱子")
                if (const Vec2 place = words->parent()->toScreen({0, 30}); screen::visibleBand().contains(place))
                    chest = place;
            if (const auto sprite = dynamic_cast<Sprite*>(&node); sprite && sprite->picture() && sprite->picture()->name.ends_with("-ready.png") && sprite->shown())
                if (const Vec2 place = sprite->centreOnScreen(); place.y > 0 && (!shining || place.x > shining->x)) // or it has slid out
                    shining = place;
        });
        if (chest)
            tapAt(*chest);
        if (shining)
            tapAt(*shining);
    }
    // Milliseconds of this thread alone, however busy the machine is.
    static double worked()
    {
        timespec time{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }
    double computed_ = 0, longest_ = 0, played_ = 0, tapped_ = 0;
    Newcomer newcomer_;
    int holesSeen_ = 0;
    bool tapping_ = false;
    std::chrono::steady_clock::time_point next_;
    clock::Held clock_;
    server::GameServer game_;
};

void list()
{
    Walk::each(*director().top(), [](Node& node) {
        const auto widget = dynamic_cast<Widget*>(&node);
        if (widget && widget->touchable() && widget->shown() && !widget->name().empty())
            std::printf("%s at %.0f,%.0f\n", widget->path().c_str(), widget->centreOnScreen().x, widget->centreOnScreen().y);
    });
}

void tellRole()
{
    const std::vector<Value> tasks = gTask.getCurLogicTaskInfo()["TrunkTask"].keysById();
    std::printf("player %s, level %lld, %s experience, %s gold, %s diamonds, main task %s\n", gROLEDATA["UserID"].shown().c_str(), static_cast<long long>(gPLAYER.getRoleLevel()),
        gROLEDATA["RoleData"]["Exp"].shown().c_str(), Value(gPLAYER.getGold()).shown().c_str(), Value(gPLAYER.getKeJin()).shown().c_str(), tasks.empty() ? "none" : tasks[0].shown().c_str());
}

// What moves, as one looks at it: small pictures in the order of time.
bool sheet(Walk& walk, int columns, int rows, std::int64_t steps, std::string_view file)
{
    constexpr int smaller = 2;
    Image all;
    for (int at = 0; at < columns * rows; ++at) {
        for (std::int64_t left = steps; left > 0; --left)
            walk.step();
        walk.window.draw();
        const Image one = screen::capture();
        const int width = one.width / smaller, height = one.height / smaller;
        if (at == 0)
            all = Image(width * columns, height * rows);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (int part = 0; part < 4; ++part) {
                    int sum = 0;
                    for (int pixel = 0; pixel < smaller * smaller; ++pixel)
                        sum += one.pixels[static_cast<std::size_t>(((y * smaller + pixel / smaller) * one.width + x * smaller + pixel % smaller) * 4 + part)];
                    all.pixels[static_cast<std::size_t>((((at / columns) * height + y) * all.width + (at % columns) * width + x) * 4 + part)] = static_cast<std::uint8_t>(sum / smaller / smaller);
                }
    }
    return screen::writePng(all, std::string(file));
}

bool grantEverybody(Walk& walk, std::string_view what, std::string_view with)
{
    const auto gift = gifts.find(what);
    if (gift == gifts.end())
        return false;
    walk.game().realm.everybody([&](server::Player& player) { gift->second(player, with); });
    return walk.game().realm.settle();
}

bool grant(Walk& walk, Gift gift, std::string_view with)
{
    server::Player* player = walk.game().realm.find(gROLEDATA["UserID"].id());
    if (!player)
        return false;
    gift(*player, with);
    const bool kept = walk.game().realm.settle();
    walk.wait(2); // the client hears of one thing a step
    return kept;
}

bool fight(Walk& walk, std::string_view with)
{
    std::vector<std::string> parts = split(with, "/");
    const bool grown = parts.size() > 2 && parts[2].ends_with('+');
    if (grown)
        parts[2].pop_back();
    const auto number = [&parts](std::size_t at, std::int64_t none) { return at < parts.size() ? parseInteger(parts[at]).value_or(none) : none; };
    const TrialBattle::Party party{.level = number(2, 5), .heroes = parts.size() > 1 ? parts[1] : "", .grown = grown},
        against{.level = party.level, .heroes = parts.size() > 3 ? parts[3] : "", .grown = grown};
    const TrialBattle trial = parts.empty() ? TrialBattle() : parts[0] == "war" ? TrialBattle::replay(1, party, against) : TrialBattle::at(number(0, -1), party, against);
    const Ref<Scene> battle = trial.mode.empty() ? nullptr : screens::scene(trial.mode, trial.setUp);
    if (!battle)
        return false;
    sceneFun.pushScene(battle);
    const bool begun = walk.until(battle->name()); // it has taken over the player's own choice then
    fightByItself(dynamic_cast<BattleBase&>(*battle), walk.plays ? 1 : 3);
    return begun;
}

bool tap(Walk& walk, std::string_view what)
{
    if (what == "guided") {
        const guideMaskUI* const mask = plotEventFunc.getMaskUI();
        if (!mask || !mask->wanted())
            return false;
        walk.tapAt(*mask->wanted());
    } else if (!what.empty() && std::isdigit(static_cast<unsigned char>(what[0])) != 0 && what.find(',') != what.npos)
        walk.tapAt({numbers(what)[0], numbers(what)[1]});
    else if (const Node* node = Walk::shown(what))
        walk.tapAt(node->centreOnScreen());
    else
        return false;
    return true;
}

// From one place to another in steps, or resting for as long as `rest` says.
void drag(Walk& walk, Vec2 from, Vec2 to, double rest)
{
    director().pointer(Director::Pointer::Down, from);
    for (int part = 1; part <= 8 && rest == 0; ++part) {
        walk.step();
        director().pointer(Director::Pointer::Move, from + (to - from) * (part / 8.0));
    }
    rest > 0 ? walk.wait(rest) : walk.step();
    director().pointer(Director::Pointer::Up, to);
    walk.step();
}

// "name/{...}" and "name/text": the name, and what it is to know.
std::pair<std::string_view, Value> named(std::string_view with)
{
    const auto mark = std::min(with.find('/'), with.size());
    const std::string_view told = with.substr(std::min(mark + 1, with.size()));
    return {with.substr(0, mark), told.starts_with('{') ? readJson(told, "what it is to know") : mark < with.size() ? Value(told) : Value()};
}

bool follow(Walk& walk, std::string_view text); // several words

using Does = std::function<bool(Walk& walk, std::string_view with)>;
Does always(std::function<void(Walk& walk, std::string_view with)> does)
{
    return [does = std::move(does)](Walk& walk, std::string_view with) {
        does(walk, with);
        return true;
    };
}

const std::map<std::string_view, Does> actions{
    {"city", [](Walk& walk, std::string_view) {
         return follow(walk, "until=loginScene tap=Button_regist wait=2 tap=Button_Sure wait=1 tap=Button_sure until=Button_begin wait=1 tap=Button_begin "
                             "until=createRoleScene wait=2 tap=640,569 wait=2 tap=Button_Begin until=mainScene");
     }},
    {"returns", [](Walk& walk, std::string_view) {
         return follow(walk, "until=loginScene tap=Button_login wait=1 type=TextField_account=month type=TextField_password=secret tap=Button_sure "
                             "until=Button_begin wait=1 tap=Button_begin until=mainScene");
     }},
    {"everybody", [](Walk& walk, std::string_view with) {
         const auto sign = std::min(with.find('='), with.size());
         return grantEverybody(walk, with.substr(0, sign), with.substr(std::min(sign + 1, with.size())));
     }},
    {"wait", always([](Walk& walk, std::string_view with) { walk.wait(parseNumber(with).value_or(1)); })},
    {"hour", [](Walk& walk, std::string_view with) {
         const auto seconds = secondsUntil(with, walk.game().realm.clock.now());
         walk.later(seconds.value_or(0));
         return seconds.has_value();
     }},
    {"later", always([](Walk& walk, std::string_view with) { walk.later(parseNumber(with).value_or(0)); })},
    {"clock", always([](Walk& walk, std::string_view with) { walk.setClock(parseNumber(with).value_or(0)); })},
    {"story", always([](Walk&, std::string_view) { FIRST_EVENING = true; })},
    {"opening", always([](Walk&, std::string_view) { kaichangdonghua::startKaichang(); })},
    {"until", [](Walk& walk, std::string_view with) { return walk.until(with); }},
    {"scene", [](Walk& walk, std::string_view with) {
         const auto [name, told] = named(with);
         bool pushed = false;
         director().after(0, [&, name = name, told = told] { pushed = screens::push(name, told); }); // in a step, as by a button
         walk.step();
         return pushed && walk.until(name);
     }},
    {"panel", [](Walk&, std::string_view with) {
         const auto [name, told] = named(with);
         const Ref<Node> panel = screens::panel(name, told);
         if (panel)
             director().top()->add(panel, 1000).setVisible(true);
         return panel.get() != nullptr;
     }},
    {"picture", [](Walk& walk, std::string_view with) {
         walk.wait(0.3); // what has just been loaded fades in
         walk.window.draw();
         return screen::writePng(screen::capture(), std::string(with));
     }},
    {"film", [](Walk& walk, std::string_view with) {
         const auto mark = std::min(with.find('/'), with.size() - 1);
         bool written = true;
         for (int number = 1; number <= parseInteger(with.substr(0, mark)).value_or(0); ++number) {
             walk.step();
             walk.window.draw();
             written &= screen::writePng(screen::capture(), format("%s-%d.png", with.substr(mark + 1), number));
         }
         return written;
     }},
    {"sheet", [](Walk& walk, std::string_view with) {
         const std::vector<std::string> parts = split(with, "/");
         const auto count = parts.size() > 2 ? numbers(parts[0]) : std::vector<double>();
         return count.size() == 2 && sheet(walk, static_cast<int>(count[0]), static_cast<int>(count[1]), parseInteger(parts[1]).value_or(1), with.substr(parts[0].size() + parts[1].size() + 2));
     }},
    {"fight", fight},
    {"effect", always([](Walk&, std::string_view with) {
         SP::once(*director().top(), with.substr(0, with.find('/')), with.substr(std::min(with.find('/'), with.size() - 1) + 1), {640, 480}, 1000);
     })},
    {"guides", always([](Walk&, std::string_view with) { task_data.beginsGuides = with == "1"; })},
    {"plays", always([](Walk& walk, std::string_view with) { walk.plays = with == "1"; })},
    {"reads", always([](Walk& walk, std::string_view with) { walk.reads = with == "1"; })},
    {"follows", always([](Walk& walk, std::string_view with) { walk.follows = with == "1"; })},
    {"taps", always([](Walk& walk, std::string_view with) { walk.taps = parseInteger(with).value_or(1); })},
    {"holes", always([](Walk& walk, std::string_view with) { walk.holes = with; })},
    {"plot", always([](Walk&, std::string_view with) { // by its path, or by its number in the table
         parseInteger(with) ? gFun.plotEvent->execPlotScriptByID(*parseInteger(with), [] {}, director().top()) : gFun.plotEvent->execPlotScriptByFile(with, [] {}, director().top());
     })},
    {"news", always([](Walk&, std::string_view with) { gGuangBoList.push(Value::record({{"type", 1}, {"mess", with}})); })},
    {"list", always([](Walk&, std::string_view) { list(); })},
    {"role", always([](Walk&, std::string_view) { tellRole(); })},
    {"sounds", always([](Walk& walk, std::string_view with) {
         const auto tell = [&walk](std::string_view file, double from) {
             std::printf("%.1f sound %s%s\n", walk.played(), std::string(file).c_str(), from > 0 ? format(" from %.1f", from).c_str() : "");
         };
         sound::onPlay(with == "1" ? std::function<void(std::string_view, double)>(tell) : nullptr);
     })},
    {"time", always([](Walk& walk, std::string_view with) { walk.tellTime(with); })},
    {"key", [](Walk& walk, std::string_view with) {
         const Key key = keyNamed(with);
         if (key == Key::None)
             return false;
         director().key(key, true);
         director().key(key, false);
         walk.step();
         return true;
     }},
    {"drag", [](Walk& walk, std::string_view with) {
         const auto way = numbers(with);
         if (way.size() == 4)
             drag(walk, {way[0], way[1]}, {way[2], way[3]}, 0);
         return way.size() == 4;
     }},
    {"hold", [](Walk& walk, std::string_view with) {
         const auto way = numbers(with);
         if (way.size() == 3)
             drag(walk, {way[0], way[1]}, {way[0], way[1]}, way[2]);
         return way.size() == 3;
     }},
    {"tap", tap},
    {"type", [](Walk& walk, std::string_view with) {
         const auto equals = with.find('=');
         const auto field = dynamic_cast<TextField*>(Walk::shown(with.substr(0, equals)));
         if (!field || equals == with.npos)
             return false;
         field->setText("");
         field->open();
         director().text(with.substr(equals + 1)); // what nobody can type stays out
         walk.step();
         field->close();
         return true;
     }}};

bool act(Walk& walk, std::string_view what, std::string_view with)
{
    if (const auto gift = gifts.find(what); gift != gifts.end())
        return grant(walk, gift->second, with);
    const auto action = actions.find(what);
    return action != actions.end() && action->second(walk, with);
}

std::pair<std::string_view, std::string_view> halves(std::string_view word)
{
    const auto equals = std::min(word.find('='), word.size());
    return {word.substr(0, equals), word.substr(std::min(equals + 1, word.size()))};
}

bool follow(Walk& walk, std::string_view text)
{
    for (const std::string& word : split(text, " "))
        if (const auto [what, with] = halves(word); !act(walk, what, with))
            return false;
    return true;
}

// Says "." after each line that is done, and goes on after one that is not possible.
void listen(Walk& walk)
{
    std::string line;
    while (std::getline(std::cin, line))
        std::cout << (follow(walk, line) ? "." : "not possible here") << std::endl;
}

} // namespace

int main(int count, char** words)
{
    if (count < 2)
        return std::fprintf(stderr, "usage: walk <what to do> ..., as the top of src/main_walk.cpp tells\n"), 2;
    const std::string folder = std::filesystem::temp_directory_path().string() + "/walk-" + std::to_string(::getpid()) + "/";
    int result = 0;
    try {
        useShippedResources();
        sound::setSilent(true);
        Window::Options size{.title = "walk", .headless = true};
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("platform="))
                native::setPlatform(word.substr(9));
            else if (word.starts_with("size=") && numbers(word.substr(5)).size() == 2)
                size.width = static_cast<int>(numbers(word.substr(5))[0]), size.height = static_cast<int>(numbers(word.substr(5))[1]);
        Window window(size);
        double began = 1'766'400'000;
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("world=")) {
                const std::string world(word.substr(6));
                std::filesystem::create_directories(folder);
                std::filesystem::copy(world + "/server", folder + "server", std::filesystem::copy_options::recursive);
                began = parseNumber(readFile(world + "/time").value_or("")).value_or(began) + 8 * 3600; // the next morning
            }
        Walk walk(folder, window, began);
        walk.real = std::find(words + 1, words + count, std::string_view("pace=real")) != words + count;
        for (int at = 1; at < count; ++at)
            if (const std::string_view word = words[at]; word.starts_with("joins=") && !readServices(word.substr(6)))
                throw std::runtime_error("nobody serves there");
        const auto background = walk.real ? std::make_unique<MakingAhead>() : nullptr;
        startGame();
        for (int at = 1; at < count && result == 0; ++at) {
            const auto [what, with] = halves(words[at]);
            if (what == "unless") {
                if (Walk::shown(with.substr(0, with.find('/'))))
                    at += static_cast<int>(parseInteger(with.substr(std::min(with.find('/') + 1, with.size()))).value_or(0));
            } else if (what == "-") {
                listen(walk);
            } else if (what != "platform" && what != "size" && what != "pace" && what != "joins" && what != "world" && !act(walk, what, with)) {
                std::fprintf(stderr, "not possible here: %s\n", words[at]);
                result = 1;
            }
        }
        director().clear();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        result = 1;
    }
    director().endOthers();
    std::filesystem::remove_all(folder);
    return result;
}
