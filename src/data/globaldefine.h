// Speeds of the game, a time limit, and variables that several screens share.
#pragma once

#include "enginenames.h"

// Speed of the game: normal, and the highest that developers can set with keys.
constexpr double DEFAULT_SPEED = 1, PLUS_SPEED = 8;
// Seconds for which the game tries to reconnect before it asks the player what to do.
constexpr double RECONNECT_RETRY_TIME = 10;

inline Weak<Node> BATTLE_SCENE; // the running battle
inline std::string NEW_USER; // the name of the role that is being created
inline bool shilian_win = false; // whether the player has won a trial whose result has not been shown yet
