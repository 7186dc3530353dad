#include "tests/src/citytest.h"
#include "tests/src/visibletext.h"

#include "data/activity_data_process.h"
#include "demo/rolechanges.h"
#include "rules/commands.h"
#include "tools/formulatools.h"

#include "engine/controls.h"
#include "engine/touch_order.h"
#include "engine/scroll.h"

namespace {

const std::string kinds[] = {"Days", "Fights", "Guild", "Heroes", "Shops", "Things"};

// Returns the lines of a section of tests/deeds.txt, such as "Shops". The top of that file explains their format.
std::vector<std::string> deedsOf(std::string_view kind)
{
    std::vector<std::string> found;
    std::string now;
    for (const std::string& line : split(readFile(shippedFolder() + "tests/deeds.txt").value(), "\n"))
        if (line.starts_with('[')) {
            now = line.substr(1, line.find(']') - 1);
            EXPECT_EQ(std::ranges::count(kinds, now), 1) << "no test plays the section " << now;
        } else if (now == kind && !line.empty() && !line.starts_with('#'))
            found.push_back(line);
    return found;
}

std::vector<std::string> words(std::string_view text)
{
    std::vector<std::string> all = split(text, " ");
    std::erase(all, "");
    return all;
}

Value itemNamed(std::string_view name)
{
    for (const Value& thing : cfg("object").items())
        if (thing["name"] == name)
            return thing["id"];
    ADD_FAILURE() << "no item is called " << name;
    return {};
}

bool isTouchable(const Node& node)
{
    const auto widget = dynamic_cast<const Widget*>(&node);
    return widget && widget->touchable();
}
bool isInside(const Node& node, std::string_view name) { return node.parent() && (node.parent()->name() == name || isInside(*node.parent(), name)); }

// Returns whether a touch at `place` reaches the node, or the button that it is part of, and is not taken by another
// node in front.
bool receivesTouch(const Node& node, Vec2 place, const std::vector<Node*>& frontFirst)
{
    const Node* button = &node;
    while (button && !isTouchable(*button))
        button = button->parent();
    for (const Node* const one : frontFirst) {
        if (isTouchable(*one) && static_cast<const Widget*>(one)->hitTest(place) && (one == button || isSameOrInside(*one, node)))
            return true;
        if (one->blocksTouchAt(place))
            return false;
    }
    return false;
}

// Returns whether the visible node has this text or this name: "购买", "buy", or "goods_1/buy" for a node inside of
// another.
bool hasNameOrText(const Node& node, const std::string& what)
{
    const std::size_t slash = what.rfind('/');
    const std::string name = what.substr(slash + 1);
    return node.visibleInTree() && (node.name() == name || labelText(node) == name) && (slash == what.npos || isInside(node, what.substr(0, slash)));
}

// Returns a place where a finger reaches the node with this text or name, or the place itself for a text like
// "787,550". Of several such nodes, the one furthest up counts, and in one line the one furthest to the left.
std::optional<Vec2> placeToTap(const std::string& what)
{
    if (std::isdigit(static_cast<unsigned char>(what[0])) != 0 && what.find(',') != what.npos)
        return Vec2{numbers(what)[0], numbers(what)[1]};
    const std::vector<Node*> nodes = visibleNodesFrontToBack(*director().top());
    std::optional<Vec2> first;
    for (const Node* const node : nodes) {
        if (!hasNameOrText(*node, what))
            continue;
        for (const Vec2 part : {Vec2{0.5, 0.5}, Vec2{0.2, 0.5}, Vec2{0.8, 0.5}, Vec2{0.5, 0.1}, Vec2{0.5, 0.9}}) {
            constexpr double line = 5;
            const Vec2 place = node->toScreen({node->width() * part.x, node->height() * part.y});
            if (!screen::visibleBand().contains(place) || !receivesTouch(*node, place, nodes))
                continue;
            if (!first || place.y > first->y + line || (place.y > first->y - line && place.x < first->x))
                first = place;
            break;
        }
    }
    return first;
}

struct Deeds : CityTest, testing::WithParamInterface<std::string> {
    Deeds()
    {
        gameServer->simulatedFaults.changePacket = [this](const Value& packet) {
            if (packet.has("serialNum"))
                answers[commandName(static_cast<int>(packet["cmd"].integer()))] = isSuccess(packet);
            return true;
        };
    }

    // Starts the client again and logs in: to a new account of level 46 if `anew` is true, otherwise to the last
    // account.
    void begin(bool anew)
    {
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0);
        director().clear();
        gLocal.open();
        const std::string name = "勇者" + std::to_string(players);
        anew ? createPlayer(46, name) : signIn(name);
        activity_data_process::sendLoadConfigData(); // the loading screen does this, too
        // Marks this gift as received, because it would open by itself.
        give("has", format(R"({"QiDay":{"lastGetTime":%.0f}})", clock::wall()));
    }
    void give(const std::string& what, const std::string& with)
    {
        changeRole([&](server::Player& role) { roleChanges.at(what)(role, with); });
    }

    // Does what one word of the table says. Words with "=" mean the same as in build/walk; other words are tapped.
    // Returns false if that is not possible.
    bool follow(const std::string& word)
    {
        const std::size_t sign = std::min(word.find('='), word.size());
        const std::string what = word.substr(0, sign), with = word.substr(std::min(sign + 1, word.size()));
        if (sign == word.size())
            return tapWhenReachable(word);
        if (what == "write")
            return write(with);
        if (what == "hour" || what == "later") { // the player is offline until then
            clock.advance(what == "hour" ? secondsUntil(with, gameServer->realm.clock.now()).value() : parseNumber(with).value());
            begin(false);
            returnToCity();
        } else
            give(what, with);
        return true;
    }
    bool tapWhenReachable(const std::string& what)
    {
        std::optional<Vec2> place;
        until([&] { // waits until the node is there and no longer moves
            const auto before = std::exchange(place, placeToTap(what));
            return place && place == before;
        }, 5);
        for (double part = 0; !place && part <= 100; part += 25) { // looks further down in lists
            for (Node* const node : visibleNodesFrontToBack(*director().top()))
                if (const auto list = dynamic_cast<ScrollView*>(node); list && list->visibleInTree())
                    list->jumpTo(part, part);
            steps(2);
            place = placeToTap(what);
        }
        if (!place)
            return false;
        for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up}) {
            director().sendPointer(phase, *place);
            step();
        }
        waitUntilQuiet();
        return true;
    }
    bool write(const std::string& text)
    {
        const auto field = dynamic_cast<TextField*>(firstVisible(director().top(), [](const Node& node) { return dynamic_cast<const TextField*>(&node) != nullptr; }));
        if (!field)
            return false;
        field->open();
        director().sendText(text);
        step();
        field->close();
        return true;
    }

    void play(const std::string& line)
    {
        SCOPED_TRACE(line);
        std::vector<std::string> parts = split(line, "|");
        parts.resize(4);
        ++players;
        begin(true);
        for (const std::string& word : words("give=48x9000000,49x9000 " + parts[0]))
            EXPECT_TRUE(word == "anybody" || follow(word)) << word;
        returnToCity();
        std::vector<std::pair<std::string, double>> had;
        for (const std::string& change : words(parts[3]))
            had.emplace_back(change, player().amountOf(itemNamed(change.substr(1))));
        answers.clear();

        std::string where = "the city";
        for (const std::string& word : words(parts[1])) {
            if (!follow(word)) {
                const bool isThere = firstVisible(director().top(), [&](const Node& node) { return hasNameOrText(node, word); });
                ADD_FAILURE() << "in " << where << (isThere ? " no finger reaches " : " nothing is called ") << word;
                return;
            }
            // A Chinese word is a text on the screen, so the messages below can name the place by it.
            if (static_cast<unsigned char>(word[0]) >= 0x80)
                where = word;
        }
        for (const std::string& command : words(parts[2])) {
            const std::string named = "CLI_" + command;
            // 0.5 seconds of the game, in addition to those in waitUntilQuiet().
            if (!until([&] { return waitUntilQuiet(), answers.contains(named); }, 0.5))
                ADD_FAILURE() << "after " << where << " the server is never asked for " << command;
            else if (!answers[named])
                ADD_FAILURE() << "after " << where << " the server refuses " << command << ": " << toastText();
        }
        using enum server::Currency;
        for (const auto money : {Dust, Experience, Stamina, Gold, Diamonds, DragonCoins, Fragments, EvolveStones, Essence, Relics, Insight, Honour, DungeonRuns})
            EXPECT_TRUE(until([&] { return getHavePropNum(money) == player().amountOf(money); }, 5))
                << "the player sees " << getHavePropNum(money) << " " << cfg("object", money)["name"].text() << ", and has " << player().amountOf(money);
        for (const auto& [change, before] : had) {
            const double now = player().amountOf(itemNamed(change.substr(1)));
            EXPECT_TRUE(change[0] == '-' ? now < before : now > before) << change << ": " << before << " before, " << now << " after";
        }
    }

    std::map<std::string, bool> answers; // whether the command was successful, for each command with an answer
    int players = 0;
};
INSTANTIATE_TEST_SUITE_P(In, Deeds, testing::ValuesIn(kinds), [](const auto& kind) { return kind.param; });

TEST_P(Deeds, CanBeDoneByTapsAlone)
{
    for (const std::string& line : deedsOf(GetParam()))
        play(line);
}

} // namespace
