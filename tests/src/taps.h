// Fixture for tests that find their way through the game by taps.
#pragma once

#include "tests/src/buttons.h"
#include "tests/src/citytest.h"

#include "demo/rolechanges.h"

struct TapTest : CityTest {
    // Changes the player with the words of build/walk, such as "vip=5 give=1x3".
    void give(const std::string& changes)
    {
        for (const std::string& word : words(changes)) {
            const std::size_t sign = word.find('=');
            changeRole([&](server::Player& role) {
                roleChanges.at(word.substr(0, sign))(role, word.substr(sign + 1));
            });
        }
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
            std::optional<Vec2> place;
            until([&] { // waits until the node is there and no longer moves
                const auto before = std::exchange(place, placeToTap(button));
                return place && place == before;
            }, 5);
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
