// Heroes who join a newcomer after his first fights, each in his own words.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class companion : public welcomeGuide {
protected:
    // He speaks, joins, and the guide tells where he is to be found.
    Steps joins(std::int64_t task, std::int64_t hero, std::initializer_list<const char*> lines);
};

class firstCompanion : public companion {
    Steps getStepList() override;
};

class secondCompanion : public companion {
    Steps getStepList() override;
};
