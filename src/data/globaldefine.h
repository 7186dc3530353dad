// Times, and what several screens share for a moment.
#pragma once

#include "house.h"

constexpr double DEFAULT_SPEED = 1, PLUS_SPEED = 8; // of the game's time: normal, and the most that keys may ask for
constexpr double RECONNECT_RETRY_TIME = 10;         // seconds of trying before the player is asked

inline Weak<Node> BATTLE_SCENE; // the running battle
inline std::string NEW_USER;    // the name of a role that is being made
inline bool shilian_win = false;                     // of a trial still to be told
