// Names for new roles: drawn from lists of surnames, given names and single signs.
#pragma once

#include "house.h"

#include "base/random.h"

struct NameLists {
    std::vector<std::string> surnames, male, female, signs;
    static const NameLists& get(); // from the tables
};

// 2 to 8 characters. `sex` 1 is male.
std::string getRandName(int sex, const NameLists& lists = NameLists::get(), Random& random = play());
