// Random names for new roles, made of surnames, given names and single characters.
#pragma once

#include "enginenames.h"

#include "base/random.h"

struct NameLists {
    std::vector<std::string> surnames, male, female, characters;
    static const NameLists& get(); // the names in the configuration tables
};

// Returns a name of 2 to 8 characters. `sex` is 1 for male, otherwise female.
std::string getRandName(int sex, const NameLists& lists = NameLists::get(), Random& random = gameRandom());
