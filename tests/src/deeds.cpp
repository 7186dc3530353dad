#include "tests/src/drags.h"
#include "tests/src/refusals.h"
#include "tests/src/shownamounts.h"
#include "tests/src/taps.h"

#include "data/activity_data_process.h"
#include "rules/commands.h"
#include "rules/recharge.h"
#include "scene/battle/modebattle.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/propicon.h"
#include "scene/recharge/chargemodule.h"
#include "timeupdate/message_timer_module.h"
#include "tools/formulatools.h"

#include "engine/controls.h"
#include "engine/scroll.h"

#include <fstream>

namespace {

using enum server::Currency;
constexpr server::Currency currencies[] = {Dust, Experience, Stamina, Gold, Diamonds, DragonCoins, Fragments,
    EvolveStones, Essence, Relics, CraftsmanPoints, Honour, DungeonRuns};

// Name of a file, or null. tests/compare sets it to receive all texts on the screen after each tap.
const char* const shownTexts = std::getenv("SHOWN_TEXTS");

// Buttons and items whose amount is not shown as one number: The dwarfs bring more diamonds than they cost. Of the
// potions for ten packs of cards, some are on the cards and the others in a message. A sweep can lead to a new level,
// which brings stamina.
constexpr std::pair<std::string_view, std::int64_t> shownInParts[] = {{"开挖", Diamonds}, {"card_10/buy", 1311001},
    {"扫荡", Stamina}};

const std::string sections[] = {"Battles", "Days", "Fights", "Guild", "Heroes", "Shops", "Things"};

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

std::string itemName(const Value& id) { return cfg("object", id)["name"].toText(); }
Value itemNamed(std::string_view name)
{
    for (const Value& item : cfg("object").items())
        if (item["name"] == name)
            return item["id"];
    ADD_FAILURE() << "no item in the table `object` has the name " << name;
    return {};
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

// Fields that are not compared. The client does not use them, counts them down by itself, or has more data in them than
// the server. `Roll` and `RollResult` are also changed by other members of the guild.
constexpr std::string_view incomparableFields[] = {"CurTaskInfo", "Friends", "LastSelect", "Parcels", "Roll",
    "RollResult", "ShuaXinTime", "ZaiXianJiangLi"};

// Compares the client's copy of a value with the server's value. Returns the first difference, or "" if there is none.
// Skips fields that only the server has, except for those with a number as their name, because they are entries of a
// list, such as claimed rewards. Times may differ by up to a minute, because the client sets some of them by its
// own clock. A missing number counts as 0.
std::string findDifference(const Value& shown, const Value& real)
{
    constexpr double firstTime = 1e9, maxDelay = 60;
    if (shown.isList() && shown.size() == real.size()) {
        for (std::size_t at = 0; at < shown.size(); ++at)
            if (std::string difference = findDifference(shown[at], real[at]); !difference.empty())
                return difference;
        return "";
    }
    if (!shown.isRecord() || !real.isRecord()) {
        const bool isSame = shown == real || (shown == Value(0) && real.isNull())
            || (shown.isNull() && real == Value(0))
            || (shown.number() > firstTime && std::abs(shown.number() - real.number()) < maxDelay);
        return isSame ? "" : "the client has " + writeJson(shown) + " instead of " + writeJson(real);
    }
    for (const Value& record : {shown, real})
        for (const auto& [field, value] : record.fields()) {
            if (std::ranges::count(incomparableFields, field.view()) != 0
                || (!shown.has(field.view()) && !parseNumber(field.view())))
                continue;
            if (const std::string difference = findDifference(shown[field], real[field]); !difference.empty())
                return field.toText() + ": " + difference;
        }
    return "";
}

struct Deeds : TapTest, testing::WithParamInterface<std::string> {
    using Amounts = std::map<std::int64_t, double>; // by item id

    Deeds()
    {
        writeFile(folder + "server/codes.json", R"({"MOTH-7": {"props": [[48, 500]]}})");
        gameServer->simulatedFaults.changePacket = [this](const Value& packet) {
            if (packet.has("baoXiang"))
                victory = packet.clone();
            if (packet.has("serialNum"))
                answers[commandName(static_cast<int>(packet["cmd"].integer()))] = isSuccess(packet);
            return true;
        };
    }

    // Starts the client again and logs in: with a new account of level 46 if `newAccount` is true, otherwise with the
    // last account.
    void begin(bool newAccount)
    {
        restartClient();
        gMessageTimer.setCoolTime(0); // otherwise, the player would have to wait after the last message
        const std::string name = "勇者" + std::to_string(players);
        newAccount ? createPlayer(46, name) : signIn(name);
        player().random.reseed(1); // so that a second player is offered the same goods
        activity_data_process::sendLoadConfigData(); // the loading screen does this, too
        skipDailyGift();
    }
    Amounts ownedItems()
    {
        Amounts amounts;
        for (const Value& item : cfg("object").items())
            amounts[item["id"].id()] = player().amountOf(item["id"]);
        return amounts;
    }

    // --- the words of a line ---

    // Carries out one word of a line in tests/deeds.txt. A word with "=", such as "vip=5" or "later=3600", changes the
    // player or the time, writes a text, or ends a battle. Any other word is the text or name of a node that is tapped.
    // Returns false if this is not possible.
    bool follow(const std::string& word)
    {
        const std::size_t sign = std::min(word.find('='), word.size());
        const std::string key = word.substr(0, sign), argument = word.substr(std::min(sign + 1, word.size()));
        if (word.ends_with('!')) {
            const std::string button = word.substr(0, word.size() - 1);
            EXPECT_TRUE(until([&] { return isMarked(button); }, 5)) << "no red dot is on " << button;
            return tapWhenReachable(button);
        }
        if (sign == word.size())
            return tapWhenReachable(word);
        if (key == "write")
            return write(argument);
        if (key == "wait") {
            steps(static_cast<int>(parseNumber(argument).value() / stepTime));
            return true;
        }
        if (key == "wins" || key == "loses")
            return fight(key == "wins", argument);
        if (key == "hour" || key == "later") { // logs out, and logs in again at this time
            clock.advance(key == "hour" ? secondsUntil(argument, gameServer->realm.clock.now()).value()
                                        : parseNumber(argument).value());
            begin(false);
            returnToCity();
        } else
            give(word);
        return true;
    }
    bool tapWhenReachable(const std::string& button)
    {
        std::optional<Vec2> place = waitForPlace(button);
        if (!shownTexts)
            drags.checkNewLists();
        // If the node is not visible, scrolls down all lists step by step.
        for (double part = 0; !place && part <= 100; part += 25) {
            for (Node* const node : visibleNodesFrontToBack(*director().top()))
                if (const auto list = dynamic_cast<ScrollView*>(node); list && list->visibleInTree())
                    list->jumpTo(part, part);
            steps(2);
            place = placeToTap(button);
        }
        if (!place)
            return false;
        steps(9); // players need a moment to see a new button, and touches before that are ignored
        tapAndCheckPrice(*place, button);
        return true;
    }
    void tapAndCheckPrice(Vec2 place, const std::string& button)
    {
        checkReceivedItems();
        const std::set<double> shownPrices = numbersBeside(place, button);
        const ShownAmounts shownBefore = amountsOnScreen();
        const bool showedResult = visibleNode("Panel_Settlement");
        const Amounts before = ownedItems();
        for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up}) {
            director().sendPointer(phase, place);
            step();
        }
        waitUntilQuiet();
        const std::size_t gainsBefore = unshownGains.size();
        addGains(before, button, shownBefore);
        if (unshownGains.size() > gainsBefore && !showedResult && visibleNode("Panel_Settlement"))
            checkAmountsOfResult(before);
        areGainsShown();
        for (const double price : payOrders())
            EXPECT_TRUE(shownPrices.contains(price))
                << button << " costs " << price << " yuan, but this price is not shown beside it";
        for (const auto& [item, amount] : ownedItems()) {
            const double paid = before.at(item) - amount;
            received[item] += std::max(0.0, -paid);
            // All stages cost a dungeon run, so this price is not shown.
            const bool hasPrice = std::ranges::count(currencies, item) != 0 && item != DungeonRuns;
            if (paid > 0 && hasPrice && !shownPrices.contains(paid))
                ADD_FAILURE() << button << " costs " << paid << " " << itemName(item)
                              << ", but this price is not shown beside it";
        }
    }
    // Adds to `unshownGains` the items that the player has got by the last tap. `shown` has the amounts that were on the
    // screen before the tap.
    void addGains(const Amounts& before, const std::string& button, const ShownAmounts& shown)
    {
        for (const auto& [item, amount] : ownedItems())
            if (const double gain = amount - before.at(item);
                gain > 0 && std::ranges::count(shownInParts, std::pair(std::string_view(button), item)) == 0)
                unshownGains.push_back({button, item, gain, isShown(shown, item, gain)});
    }
    // Removes from `unshownGains` the gains that the current screen shows. Returns whether all gains have been shown.
    bool areGainsShown()
    {
        if (unshownGains.empty())
            return true;
        const ShownAmounts shown = amountsOnScreen();
        std::erase_if(unshownGains, [&shown](Gain& gain) {
            // Stamina and runs regenerate, so the player may have got one more. Their pictures are also beside prices.
            const bool regenerates = gain.item == Stamina || gain.item == DungeonRuns;
            gain.hasPicture = gain.hasPicture || (!regenerates && shown.besidePictures.contains(gain.item));
            return isShown(shown, gain.item, gain.amount)
                || (regenerates && isShown(shown, gain.item, gain.amount - 1));
        });
        return unshownGains.empty();
    }
    // Notifies the client that all orders for real money are paid. Returns their prices in yuan.
    std::vector<double> payOrders()
    {
        std::vector<double> prices;
        for (const auto& [number, order] : player().account["orders"].fields())
            if (!order["credited"].boolean()) {
                constexpr double fenPerYuan = 100;
                prices.push_back(recharge::price(cfg("shangpin"), cfg("shangpin", order["id"])) / fenPerYuan);
                gCharge.paymentReceived(Value::record({{"trade_no", number}}));
                waitUntilQuiet();
            }
        return prices;
    }
    // Checks that the player has got everything that the box for received items shows, if it is open.
    void checkReceivedItems()
    {
        const auto box = dynamic_cast<NewGetPropsUI*>(firstVisible(director().top(),
            [](const Node& node) { return dynamic_cast<const NewGetPropsUI*>(&node) != nullptr; }));
        if (!box)
            return;
        for (const propIconName* icon : box->GetPropIconList()) {
            const Value id = icon->PropIcon().PropId();
            if (id.id() == RoleExperience || id.id() == Experience) // heroes use up experience at once
                continue;
            const Node* const count = firstVisible(&icon->PropIcon().node(),
                [](const Node& node) { return parseNumber(labelText(node)).has_value(); });
            const double shown = count ? *parseNumber(labelText(*count)) : 1;
            EXPECT_GE(received[id.id()], shown) << "the box shows more " << itemName(id) << " than the player has got";
        }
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

    // --- battles ---

    // Waits until a battle has begun, and ends it at once with a victory or a defeat. `heroes` has the ids of all
    // heroes that must take part, like "31001,31002".
    bool fight(bool wins, const std::string& heroes)
    {
        const auto battle = [] { return dynamic_cast<modeBattle*>(director().top()); };
        if (!until([&] { return battle() && battle()->getState() == GAME_STATE::FIGHT; }))
            return false;
        std::set<std::string> members;
        for (const auto& role : battle()->redTeamList)
            if (role.get() != battle()->mainRole.get() && !role->isSummon())
                members.insert(std::to_string(role->id));
        const std::vector<std::string> chosen = split(heroes, ",");
        EXPECT_EQ(members, std::set(chosen.begin(), chosen.end())) << "these are not the heroes that were chosen";

        const Amounts before = ownedItems();
        victory = {};
        const bool ended = until([&] {
            if (battle() && battle()->getState() == GAME_STATE::FIGHT && !battle()->isDecided()) {
                RoleList fallen = battle()->blueTeamList;
                if (!wins) {
                    fallen.pop_back(); // the last enemy wins
                    fallen.insert(fallen.end(), battle()->redTeamList.begin(), battle()->redTeamList.end());
                }
                for (const auto& role : fallen)
                    if (!role->nottarget)
                        role->deadCheck(true);
                battle()->checkGameResult();
            }
            return !battle() || battle()->battleResult != 0;
        }, 60);
        waitUntilQuiet();
        if (wins && visibleNode("Panel_Prompt")) // the arena has another result page
            checkShownRewards(before);
        return ended;
    }
    // Opens the result of a victory, and checks the amounts that it shows.
    void checkShownRewards(const Amounts& before)
    {
        if (!tapWhenReachable("Button_Settlement")) {
            EXPECT_TRUE(until([this] { return inCity(); })) << "only victories in daily quests close by themselves";
            return;
        }
        EXPECT_TRUE(visibleNode("PropIcon_1")) << "the victory shows no rewards";
        checkAmountsOfResult(before);
    }
    // Compares the amounts on an open result page with those that the player has received.
    void checkAmountsOfResult(const Amounts& before)
    {
        for (int place = 1; const Node* const icon = visibleNode(format("PropIcon_%d", place)); ++place) {
            const Value id = icon->findAttachment<propIcon>()->PropId();
            double gain = player().amountOf(id) - before.at(id.id());
            for (int star = 0; star < victory["Star"].integer(); ++star) // the next page shows what is in the chests
                if (const Value chest = victory["baoXiang"][star]; chest["id"].id() == id.id())
                    gain -= chest["count"].number();
            EXPECT_EQ(labelText(*icon->findDeep("Text_Count")), numberText(gain)) << itemName(id);
        }
    }

    // --- whole lines ---

    // Writes all texts on the screen for tests/compare. Each of them becomes a line "<line of tests/deeds.txt> TAB
    // <number and name of the last tap> TAB <text>".
    void writeTexts(const std::string& line, const std::string& lastTap)
    {
        if (!shownTexts)
            return;
        std::ofstream file(shownTexts, std::ios::app);
        firstVisible(director().top(), [&](const Node& node) {
            std::string text = labelText(node);
            std::ranges::replace(text, '\n', ' ');
            if (!text.empty())
                file << line << '\t' << costs.size() << ' ' << lastTap << '\t' << text << '\n';
            return false;
        });
    }

    // Returns whether the client has sent a command with this value, such as "KAOGU_ENTER:id=3".
    bool hasSent(const std::string& commandWithValue) const
    {
        const std::vector<std::string> parts = split(commandWithValue, ":"), value = split(parts.at(1), "=");
        return std::ranges::any_of(gameServer->lastRequests, [&](const Value& request) {
            return commandName(static_cast<int>(request["cmd"].integer())) == "CLI_" + parts[0]
                && request[value[0]].toText() == value.at(1);
        });
    }
    // Checks that the server has accepted a command, such as "KAOGU_ENTER". `place` is the last button that was tapped.
    void checkCommand(const std::string& command, const std::string& place)
    {
        const std::size_t colon = command.find(':');
        const std::string fullName = "CLI_" + command.substr(0, colon);
        // Waits up to 0.5 seconds of the game's time, in addition to the time in waitUntilQuiet().
        if (!until([&] { return waitUntilQuiet(), answers.contains(fullName); }, 0.5))
            ADD_FAILURE() << "after " << place << ", the server has not received the command " << command
                          << ". If a price has risen, the line may give the player too little.";
        else if (!answers[fullName])
            ADD_FAILURE() << "after " << place << ", the server has refused the command " << command << ": "
                          << toastText();
        else if (colon != command.npos && !hasSent(command))
            ADD_FAILURE() << "the client has sent another value than in " << command;
    }
    // Checks that an amount has changed as described: "-金币" or "+金币x500".
    void checkChange(const std::string& change, const Amounts& before)
    {
        const std::vector<std::string> itemAndCount = split(change.substr(1), "x");
        const Value id = itemNamed(itemAndCount[0]);
        const double then = before.at(id.id()), now = player().amountOf(id);
        const double difference = change[0] == '-' ? then - now : now - then;
        EXPECT_TRUE(itemAndCount.size() > 1 ? difference == parseNumber(itemAndCount[1]) : difference > 0)
            << change << ": " << then << " before, " << now << " after";
    }
    // Checks that the client shows and has the same data as the server.
    void checkClient()
    {
        checkReceivedItems();
        for (const auto money : currencies)
            EXPECT_TRUE(until([&] { return getHavePropNum(money) == player().amountOf(money); }, 5))
                << "the client shows " << getHavePropNum(money) << " " << itemName(money) << ", but the player has "
                << player().amountOf(money);
        EXPECT_TRUE(until([] { return wrongAmountInBar().empty(); }, 5))
            << "at the top of the screen: " << wrongAmountInBar();
        const Value role = player().role();
        // Reads the saved guild, because findGuild() would first simulate what has happened there since the client has
        // loaded it.
        const Value guild
            = gameServer->accounts().store.read("shared/guild-" + player().buff()["GongHui"]["id"].toText());
        const Value member = guild["Members"][gROLEDATA["UserID"].toText()];
        const Value shownMember = member.isRecord() ? Value::record() : member;
        for (const auto& [field, value] : member.fields()) // the client also stores the player's name and power there
            shownMember.set(field, sceneFun.getUnionData()["myData"][field]);
        for (const auto& [shown, real] : {std::pair{gROLEDATA["RoleData"], role},
                 {gROLEDATA["DataBuff"], player().buff()}, {sMercenaryData.value(), role["MercenaryData"]},
                 {sProps.value(), role["PropData"]}, {shownMember, member}})
            EXPECT_EQ(findDifference(shown, real), "");
        for (const Value& uid : sPVEEmbattle.items())
            EXPECT_TRUE(role["MercenaryData"].has(uid.toText()))
                << "the line-up for stages has the hero " << uid.toText() << ", who does not belong to the player";
    }

    // Carries out a word, and adds to `costs` what it uses up. If there are `limits`, the player has only just enough:
    // of each item exactly as much as the next word that costs this item will use up.
    bool followAndPay(const std::string& word)
    {
        Amounts enough, cost;
        for (std::size_t next = costs.size(); next < limits.size(); ++next)
            enough.insert(limits[next].begin(), limits[next].end());
        std::erase_if(enough, [this](const auto& entry) { return player().amountOf(entry.first) == entry.second; });
        if (!enough.empty())
            changeRole([&](server::Player& role) {
                for (const auto& [item, amount] : enough)
                    role.give(item, amount - role.amountOf(item));
            });
        const Amounts before = ownedItems();
        if (!refusals.tapUntilAccepted(word, [this](const std::string& button) { return follow(button); }))
            return false;
        for (const auto& [item, amount] : ownedItems())
            if (amount < before.at(item))
                cost[item] = before.at(item) - amount;
        const Amounts usualCost = limits.empty() ? cost : limits.at(costs.size());
        EXPECT_EQ(cost, usualCost) << word << " does not work the same if the player has only just enough";
        costs.push_back(cost);
        return true;
    }
    // Plays a line, and returns false if a tap is not possible.
    bool play(const std::string& line)
    {
        SCOPED_TRACE(line);
        std::vector<std::string> parts = split(line, "|");
        parts.resize(4);
        // Begins shortly after a full minute, so that no line depends on how long the lines before it took. Exactly at the
        // full minute, rounding errors would decide which second a countdown shows.
        constexpr double minute = 60;
        clock.advance(std::ceil(clock::wall() / minute) * minute + 0.01 - clock::wall());
        ++players;
        begin(true);
        for (const std::string& word : words("give=48x9000000,49x9000 " + parts[0]))
            EXPECT_TRUE(word == "anybody" || follow(word)) << "cannot give the player " << word;
        returnToCity();
        const Amounts before = ownedItems();
        received.clear();
        unshownGains.clear();
        victory = {};
        answers.clear();
        gameServer->lastRequests.clear();
        refusals.refuseOnce(limits.empty() ? std::vector<std::string>() : words(parts[2]));

        std::string place = "the city";
        costs.clear();
        writeTexts(line, place);
        for (const std::string& word : words(parts[1])) {
            if (!followAndPay(word)) {
                const bool isThere = firstVisible(director().top(),
                    [&](const Node& node) { return hasNameOrText(node, word); });
                const char* const why = isThere ? "another node covers it" : "no visible node has this name or text";
                ADD_FAILURE() << word << " is not possible in " << place << ": "
                              << (word.find('=') == word.npos ? why : "no screen for it is open");
                return false;
            }
            // If the test fails, its message names the last button that was tapped, to show where this happened. Only
            // buttons with a Chinese text are named, because other words can be coordinates or names of nodes.
            if (static_cast<unsigned char>(word[0]) >= 0x80)
                place = word;
            writeTexts(line, word);
        }
        if (shownTexts) { // the last tap can start an animation, after which the screen shows something else
            steps(90);
            writeTexts(line, "three more seconds");
        }
        for (const std::string& command : words(parts[2]))
            checkCommand(command, place);
        if (limits.empty()) // otherwise, the amounts have also changed because of the limits
            for (const std::string& change : words(parts[3]))
                checkChange(change, before);
        checkClient();
        checkWayBack();
        return true;
    }
    // Checks that the key Escape leads back to the city, and that the city's buttons work again. Battles that have just
    // begun can't be left like this.
    void checkWayBack()
    {
        until([this] { return areGainsShown(); }, 5);
        const auto isBack = [this] { return areGainsShown(), inCity() && placeToTap("英雄"); };
        for (int seconds = 0; seconds < 30 && !isBack(); ++seconds) {
            const auto battle = dynamic_cast<modeBattle*>(director().top());
            if (battle && !battle->isDecided())
                return;
            for (const bool pressed : {true, false})
                director().sendKey(Key::Escape, pressed);
            until(isBack, 1);
        }
        for (const Gain& gain : unshownGains)
            EXPECT_TRUE(gain.wasPromised && !gain.hasPicture)
                << gain.button << " has brought " << gain.amount << " " << itemName(gain.item)
                << ", but no screen has shown this amount";
        EXPECT_TRUE(isBack()) << "Escape does not lead back to the city from " << director().top()->name();
    }

    std::map<std::string, bool> answers; // names of all answered commands, and whether they were successful
    // The items that each word of the line has used up. The line is then played again with these costs as `limits`.
    std::vector<Amounts> costs, limits;
    // An item that the player has got by a tap on `button`, and that no screen has shown since then.
    struct Gain {
        std::string button;
        std::int64_t item;
        double amount;
        bool wasPromised;        // whether the amount was shown before the tap
        bool hasPicture = false; // whether the item was shown after the tap, but with another amount
    };
    std::vector<Gain> unshownGains;
    Amounts received; // items that the player has received since the beginning of the line
    Value victory; // the server's last reply about a victory with chests
    int players = 0;
    Drags drags{[this] { step(); }};
    Refusals refusals{[this] { steps(30); }, [this] { returnToCity(); }};
};
INSTANTIATE_TEST_SUITE_P(In, Deeds, testing::ValuesIn(sections), [](const auto& section) { return section.param; });

TEST_P(Deeds, CanBeDoneByTapsAlone)
{
    for (const std::string& line : linesOf(GetParam()))
        try {
            limits.clear();
            if (!play(line) || shownTexts)
                continue;
            SCOPED_TRACE("a player who has only just enough, and whose requests are refused once");
            limits = costs;
            play(line);
        } catch (const std::exception& error) { // the other lines must be played all the same
            ADD_FAILURE() << line << ": " << error.what();
        }
}

} // namespace
