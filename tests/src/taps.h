// Fixture for tests that find their way through the game by taps.
#pragma once

#include "tests/src/buttons.h"
#include "tests/src/citytest.h"

#include "demo/rolechanges.h"

struct TapTest : CityTest {
    // Starts the client again. The test must then sign in.
    static void restartClient()
    {
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0);
        director().clear();
        gLocal.open();
    }
    // Marks the gift of the first seven days as received. Otherwise, it would open by itself and cover the city.
    void skipDailyGift() { give(format(R"(has={"QiDay":{"lastGetTime":%.0f}})", clock::wall())); }
    // Changes the player with the words of build/walk, such as "vip=5 give=1x3".
    void give(const std::string& changes)
    {
        for (const std::string& word : words(changes)) {
            const std::size_t sign = std::min(word.find('='), word.size());
            const auto change = roleChanges.find(word.substr(0, sign));
            if (change == roleChanges.end())
                throw std::runtime_error("unknown change of the player: " + word);
            changeRole([&](server::Player& role) { change->second(role, word.substr(std::min(sign + 1, word.size()))); });
        }
    }
    // Waits until the node with this text or name is there and no longer moves, and returns a place to tap it. Returns
    // nothing if it does not appear within 5 seconds.
    std::optional<Vec2> waitForPlace(const std::string& button)
    {
        std::optional<Vec2> place;
        until([&] {
            const auto before = std::exchange(place, placeToTap(button));
            return place && place == before;
        }, 5);
        return place;
    }
    void tapAt(Vec2 place)
    {
        steps(9); // players need a moment to see a new button, and touches before that are ignored
        tapRepeatedly(place, 1);
        waitUntilQuiet();
        steps(15);
    }
    // Taps the buttons with these texts or names, which are separated by spaces.
    void tapAll(const std::string& buttons)
    {
        for (const std::string& button : words(buttons)) {
            const std::optional<Vec2> place = waitForPlace(button);
            ASSERT_TRUE(place) << button << " in: " << buttons;
            tapAt(*place);
        }
    }
    // Returns to the city, and taps the buttons that lead from there to a page.
    void open(const std::string& buttons)
    {
        sceneFun.setFromType(0); // otherwise, the city would open the bar again from which the last screen was opened
        returnToCity();
        tapAll(buttons);
        steps(15);
    }
};
