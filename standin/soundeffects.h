// Makes short sounds, for example for buttons, rewards, blows, spells and voices. Each sound is made by a recipe: a
// function in soundeffects.cpp, which is found by its name.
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
    // True: the sound while a fighter gathers strength for a spell or blow, false: the spell or blow itself.
    bool isCastSound = false;
    // True: the sound of the movement with which a fighter prepares a blow. It is generated softer than other sounds,
    // because battles play it at the high volume of voices.
    bool isWindupSound = false;
    SoundSource source;
};

bool hasEffect(std::string_view recipe);
// Returns the number of versions of a sound. Sounds that are played often have several, so that they do not get boring.
int takesOfRecipe(std::string_view recipe);
// Returns a WAV file, or "" for an unknown recipe.
std::string generateEffect(std::string_view recipe, const SoundRequest& request);

} // namespace standin
