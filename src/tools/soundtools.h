// The sounds of buttons, panels and the like, by name; and those that belong to animations.
#pragma once

#include <functional>
#include <string_view>

void BUTTON_SOUND();
void UI_OPEN_SOUND();
void UI_CLOSE_SOUND();
void UI_PAGECHANGE_SOUND();
void ENTER_GAME_CLICK_SOUND();
void SELECT_CREATE_ROLE_CLICK_SOUND();
void ERROR_SOUND();
void SKILL_DISABLE_SOUND();
void GO_CLICK_SOUND();
void PVE_ENTER_SOUND();
void IMPORTANT_BUTTON_SOUND();
void GET_REWARD_SOUND();
void REWARD_SOUND();
void MONEY_SOUND();
void LEVEL_UP_SOUND();
void UI_OPEN_SYS_ICON();
void STAR_SOUND(int star = 1); // each a tone higher
void CHESTS_SOUND();
void TICK_SOUND();  // light that wanders, a number that counts
void CHEER_SOUND(); // the crowd in the arena
void CLASH_SOUND(); // swords that meet
void SICKLE_SOUND(); // a harvest begins
void KNOCK_SOUND(); // wood that stops
void HERO_SOUND();
void EAT_SOUND();
void LOGIN_UI_SOUND();
void INIT_GAME_SOUND(std::function<void()> ended);

// A skeleton's animation has begun: "ui_0277_1_1" is its file and its name. Most have no sound.
void effectPlay(std::string_view key);
