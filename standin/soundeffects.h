// Makes short sounds: for touches and rewards, for blows and spells, and voices. Each sound is made by a recipe, a
// function in soundeffects.cpp that has a name.
#pragma once

#include "standin/wave.h"

#include <string>
#include <string_view>

namespace standin {

// The person or monster that makes the sound, for recipes such as "death" and "murmur".
struct SoundSource {
    enum Kind { person, beast, stone, ghost } kind = person;
    bool woman = false, large = false;
    unsigned id = 0; // varies the pitch of the voice, so that roles sound different
};

struct SoundRequest {
    int number = 0;             // the number at the end of the sound's name, such as 2 in "star_2"; 0: none
    unsigned variation = 0;     // 0 to 2: selects one of three variations that sound a little different
    int take = 1;               // 1 to takesOfRecipe(): selects a version of an effect that has several
    bool isCastSound = false;   // true: the sound of gathering strength before a blow, false: the blow
    bool isWindupSound = false; // true: the sound of the wind-up, the movement before a blow. It is softer, because battles play it at the volume of voices.
    SoundSource source;
};

bool hasEffect(std::string_view recipe);
// Number of versions; frequent sounds have several, so that they do not get monotonous.
int takesOfRecipe(std::string_view recipe);
std::string generateEffect(std::string_view recipe, const SoundRequest& request); // returns a WAV file, or "" for an unknown recipe

} // namespace standin
