// Heroes who join a newcomer after his first fights: out of a pack of cards that the shop has for him, and then in
// their own words. Who has used that offer before hears the words alone.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class companion : public welcomeGuide {
protected:
    struct Way { // through the shop, out of the city and back
        const char *line, *buy, *text; // before it; the button that buys, and what is said there
        const char* turn = nullptr;    // what has to be tapped before that button is seen
    };
    Steps fromPack(std::int64_t task, const Way& way);
    // He speaks, joins, and the guide tells where he is to be found.
    Steps joins(std::int64_t task, std::int64_t hero, Steps before, std::initializer_list<const char*> lines);
};

class OpenBlueCardPack : public companion {
    Steps getStepList() override;
};

class OpenPurpleCardPack : public companion {
    Steps getStepList() override;
};
