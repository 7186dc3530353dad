// Tutorials after the first battles, in which a hero joins the player: the player opens a card pack in the shop, then
// the hero in it says some words. If the player has already used the ticket or the free offer for this pack, the
// tutorial has only the hero's words.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class CompanionTutorial : public FairyTutorial {
protected:
    struct PackRoute { // the texts and buttons that lead the player to a card pack
        // `line` is said at the start, `buy` is the button that buys the pack, and `text` is said next to this button.
        const char *line, *buy, *text;
        const char* pageControl = nullptr; // a control that must be tapped before the `buy` button is visible, or null
    };
    Steps buyPackSteps(std::int64_t task, const PackRoute& route);
    // Returns the steps `before`, followed by these steps: the hero speaks and joins the player, and the tutorial fairy
    // says how to take the hero into a battle.
    Steps joinSteps(std::int64_t task, std::int64_t hero, Steps before, std::initializer_list<const char*> lines);
};

class OpenBlueCardPack : public CompanionTutorial {
    Steps getStepList() override;
};

class OpenPurpleCardPack : public CompanionTutorial {
    Steps getStepList() override;
};
