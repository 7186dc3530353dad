// Settings for the whole game.
#pragma once

#include <string>

// These functions set and return whether the opening story is playing. Battles and maps behave differently during it.
void openNewbieAni();
void closeNewbieAni();
bool isNewbieAni();

void setNetSimulatorState(bool on);
bool getNetSimulatorState();

// Seconds from the start of a skill's preparation until the fighter's voice is heard.
constexpr double YUBEI_DELAY_TIME = 0.5;
constexpr bool IS_KEEP_ONE_BUFF_EFFECT = false;
constexpr int MAX_AUDIOINSTANCES = 64;
// Whether a new role first sees the opening story. The game itself sets this to true, but its tools don't.
inline bool STARTS_WITH_INTRO = false;
constexpr bool BOSS_ALWAYS_TALK = false; // false: each boss speaks only once
inline bool BATTLE_CALC_MODE = false;    // guild wars are computed at once, without being shown
// For developers: shows versions on every screen, and enables keys, for example for the game's speed.
inline bool MY_SHOW_SVN_VERSION = false;
inline bool PRINT_DEBUG = false;   // also logs messages that are not errors
inline bool PRINT_NET_LOG = false; // logs the command and result of each packet

std::string PRE_NOTICE_URL(); // the address of the notice that is shown before the login
