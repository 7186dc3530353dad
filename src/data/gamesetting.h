// Switches of the whole game.
#pragma once

#include <string>

// While the opening film runs, battles and the map behave otherwise.
void openNewbieAni();
void closeNewbieAni();
bool isNewbieAni();

void setNetSimulatorState(bool on);
bool getNetSimulatorState();

constexpr double YUBEI_DELAY_TIME = 0.5;       // from a skill's wind-up to its voice
constexpr bool IS_KEEP_ONE_BUFF_EFFECT = false;
constexpr int MAX_AUDIOINSTANCES = 64;
inline bool FIRST_EVENING = false;             // a new role plays his first battle before he sees the city; the game itself turns it on
constexpr bool BOSS_ALWAYS_TALK = false;       // else each boss speaks once
inline bool BATTLE_CALC_MODE = false;          // guild wars are computed at once
inline bool MY_SHOW_SVN_VERSION = false;       // for developers: version labels on every screen, and keys that change its pace
inline bool PRINT_DEBUG = false;               // the log tells everything that is no error
inline bool PRINT_NET_LOG = false;             // each packet's command and result

std::string PRE_NOTICE_URL(); // what is told before the login
