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

const std::string sections[] = {"Days", "Fights", "Guild", "Heroes", "Shops", "Things"};

// Returns the lines of a section of tests/deeds.txt, such as "Shops". The beginning of that file explains their format.
std::vector<std::string> linesOf(std::string_view section)
{
    std::vector<std::string> lines;
    std::string currentSection;
    for (const std::string& line : split(readFile(shippedFolder() + "tests/deeds.txt").value(), "\n"))
        if (line.starts_with('[')) {
            currentSection = line.substr(1, line.find(']') - 1);
            EXPECT_EQ(std::ranges::count(sections, currentSection), 1)
                << "no test plays the section " << currentSection;
        } else if (currentSection == section && !line.empty() && !line.starts_with('#'))
            lines.push_back(line);
    return lines;
}

std::vector<std::string> words(std::string_view text)
{
    std::vector<std::string> all = split(text, " ");
    std::erase(all, "");
    return all;
}

Value itemNamed(std::string_view name)
{
    for (const Value& item : cfg("object").items())
        if (item["name"] == name)
            return item["id"];
    ADD_FAILURE() << "no item in the table `object` has the name " << name;
    return {};
}

bool isTouchable(const Node& node)
{
    const auto widget = dynamic_cast<const Widget*>(&node);
    return widget && widget->touchable();
}
bool isInside(const Node& node, std::string_view name)
{
    return node.parent() && (node.parent()->name() == name || isInside(*node.parent(), name));
}

// Returns whether a touch at `place` reaches the node or the button that contains it. Returns false if another node is
// in front and takes the touch.
bool receivesTouch(const Node& node, Vec2 place, const std::vector<Node*>& frontFirst)
{
    const Node* button = &node;
    while (button && !isTouchable(*button))
        button = button->parent();
    for (const Node* const other : frontFirst) {
        if (isTouchable(*other) && static_cast<const Widget*>(other)->hitTest(place)
            && (other == button || isSameOrInside(*other, node)))
            return true;
        if (other->blocksTouchAt(place))
            return false;
    }
    return false;
}

// Returns whether the node is visible and has this text or name: "购买", "buy", or "goods_1/buy" for the node "buy"
// inside of "goods_1".
bool hasNameOrText(const Node& node, const std::string& wanted)
{
    const std::size_t slash = wanted.rfind('/');
    const std::string name = wanted.substr(slash + 1);
    return node.visibleInTree() && (node.name() == name || labelText(node) == name)
        && (slash == wanted.npos || isInside(node, wanted.substr(0, slash)));
}

// Returns a place where a finger reaches the node with this text or name. If there are several such nodes, chooses the
// one nearest to the top of the screen, and at the same height the leftmost one. A text like "787,550" is itself the
// place.
std::optional<Vec2> placeToTap(const std::string& wanted)
{
    if (std::isdigit(static_cast<unsigned char>(wanted[0])) != 0 && wanted.find(',') != wanted.npos)
        return Vec2{numbers(wanted)[0], numbers(wanted)[1]};
    const std::vector<Node*> nodes = visibleNodesFrontToBack(*director().top());
    std::optional<Vec2> first;
    for (const Node* const node : nodes) {
        if (!hasNameOrText(*node, wanted))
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

// Describes a wrong amount in the bar at the top of the current screen, or returns "" if all amounts are right. Skips
// dust, because the dragon temple shows its own coins in the place of dust, and `XinDe`, because its amount is updated
// only when the box with the received items closes.
std::string wrongAmountInBar()
{
    for (const auto& [panel, text, amount] :
        {std::tuple{"Panel_Gold", "Text_Gold", gPLAYER.getGold()}, {"Panel_Token", "Text_Token", gPLAYER.getKeJin()},
            {"Panel_JingHua", "Text_JingHua", gPLAYER.getJingHua()}, {"Panel_kaogu", "txt", gPLAYER.getSuiPian()},
            {"Panel_evolve_stone", "txt", gPLAYER.getEvolveStoneCount()}}) {
        const Node* const label = firstVisible(director().top(),
            [&](const Node& node) { return node.name() == text && isInside(node, panel); });
        if (label && labelText(*label) != numberText(amount))
            return format("%s shows %s instead of %s", panel, labelText(*label), numberText(amount));
    }
    return "";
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

    // Starts the client again and logs in: with a new account of level 46 if `newAccount` is true, otherwise with the
    // last account.
    void begin(bool newAccount)
    {
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0);
        director().clear();
        gLocal.open();
        const std::string name = "勇者" + std::to_string(players);
        newAccount ? createPlayer(46, name) : signIn(name);
        activity_data_process::sendLoadConfigData(); // the loading screen does this, too
        // Marks the gift of the first seven days as received. Otherwise, it would open by itself and cover the screen.
        give("has", format(R"({"QiDay":{"lastGetTime":%.0f}})", clock::wall()));
    }
    void give(const std::string& key, const std::string& argument)
    {
        if (!roleChanges.contains(key))
            throw std::runtime_error("tests/deeds.txt has an unknown word: " + key + "=" + argument);
        changeRole([&](server::Player& role) { roleChanges.at(key)(role, argument); });
    }

    // Carries out one word of a line in tests/deeds.txt. A word with "=", such as "vip=5" or "later=3600", changes the
    // player or the time, or writes a text. Any other word is the text or name of a node that is tapped. Returns false
    // if this is not possible.
    bool follow(const std::string& word)
    {
        const std::size_t sign = std::min(word.find('='), word.size());
        const std::string key = word.substr(0, sign), argument = word.substr(std::min(sign + 1, word.size()));
        if (sign == word.size())
            return tapWhenReachable(word);
        if (key == "write")
            return write(argument);
        if (key == "hour" || key == "later") { // logs out, and logs in again at this time
            clock.advance(key == "hour" ? secondsUntil(argument, gameServer->realm.clock.now()).value()
                                        : parseNumber(argument).value());
            begin(false);
            returnToCity();
        } else
            give(key, argument);
        return true;
    }
    bool tapWhenReachable(const std::string& key)
    {
        std::optional<Vec2> place;
        until([&] { // waits until the node is there and no longer moves
            const auto before = std::exchange(place, placeToTap(key));
            return place && place == before;
        }, 5);
        // If the node is not visible, scrolls down all lists step by step.
        for (double part = 0; !place && part <= 100; part += 25) {
            for (Node* const node : visibleNodesFrontToBack(*director().top()))
                if (const auto list = dynamic_cast<ScrollView*>(node); list && list->visibleInTree())
                    list->jumpTo(part, part);
            steps(2);
            place = placeToTap(key);
        }
        if (!place)
            return false;
        steps(9); // players need a moment to see a new button, and touches before that are ignored
        for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up}) {
            director().sendPointer(phase, *place);
            step();
        }
        waitUntilQuiet();
        return true;
    }
    bool write(const std::string& text)
    {
        const auto field = dynamic_cast<TextField*>(firstVisible(director().top(),
            [](const Node& node) { return dynamic_cast<const TextField*>(&node) != nullptr; }));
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
            EXPECT_TRUE(word == "anybody" || follow(word)) << "cannot give the player " << word;
        returnToCity();
        std::vector<std::pair<std::string, double>> amountsBefore;
        for (const std::string& change : words(parts[3]))
            amountsBefore.emplace_back(change, player().amountOf(itemNamed(change.substr(1))));
        answers.clear();

        std::string place = "the city";
        for (const std::string& word : words(parts[1])) {
            if (!follow(word)) {
                const bool isThere = firstVisible(director().top(),
                    [&](const Node& node) { return hasNameOrText(node, word); });
                ADD_FAILURE() << "cannot tap " << word << " in " << place << ": "
                              << (isThere ? "another node covers it" : "no visible node has this name or text");
                return;
            }
            // If the test fails, its message names the last button that was tapped, to show where this happened. Only
            // buttons with a Chinese text are named, because other words can be coordinates or names of nodes.
            if (static_cast<unsigned char>(word[0]) >= 0x80)
                place = word;
        }
        for (const std::string& command : words(parts[2])) {
            const std::string fullName = "CLI_" + command;
            // Waits up to 0.5 seconds of the game's time, in addition to the time in waitUntilQuiet().
            if (!until([&] { return waitUntilQuiet(), answers.contains(fullName); }, 0.5))
                ADD_FAILURE() << "after " << place << ", the server has not received the command " << command;
            else if (!answers[fullName])
                ADD_FAILURE() << "after " << place << ", the server has refused the command " << command << ": "
                              << toastText();
        }
        using enum server::Currency;
        for (const auto money : {Dust, Experience, Stamina, Gold, Diamonds, DragonCoins, Fragments, EvolveStones,
                 Essence, Relics, CraftsmanPoints, Honour, DungeonRuns})
            EXPECT_TRUE(until([&] { return getHavePropNum(money) == player().amountOf(money); }, 5))
                << "the client shows " << getHavePropNum(money) << " " << cfg("object", money)["name"].text()
                << ", but the player has " << player().amountOf(money);
        EXPECT_TRUE(until([] { return wrongAmountInBar().empty(); }, 5))
            << "at the top of the screen: " << wrongAmountInBar();
        for (const auto& [change, before] : amountsBefore) {
            const double now = player().amountOf(itemNamed(change.substr(1)));
            EXPECT_TRUE(change[0] == '-' ? now < before : now > before)
                << change << ": " << before << " before, " << now << " after";
        }
    }

    std::map<std::string, bool> answers; // names of all answered commands, and whether they were successful
    int players = 0;
};
INSTANTIATE_TEST_SUITE_P(In, Deeds, testing::ValuesIn(sections), [](const auto& section) { return section.param; });

TEST_P(Deeds, CanBeDoneByTapsAlone)
{
    for (const std::string& line : linesOf(GetParam()))
        play(line);
}

} // namespace
