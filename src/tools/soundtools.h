// Plays the sounds of buttons, panels and other events, and those of animations.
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
void STAR_SOUND(int star = 1); // a higher tone for each further star
void CHESTS_SOUND();
void TICK_SOUND(); // a short tick, for example each time a counting number changes
void CHEER_SOUND(); // the crowd in the arena
void CLASH_SOUND(); // swords hit each other
void SICKLE_SOUND(); // the start of a harvest
void KNOCK_SOUND(); // a knock on wood, for example when dice land on the table
void HERO_SOUND();
void EAT_SOUND();
void LOGIN_UI_SOUND();
void INIT_GAME_SOUND(std::function<void()> ended);

// Plays the sound for the start of a skeleton animation, if it has one. The key consists of the skeleton's name and the
// animation's name, such as "ui_0277_1_1".
void effectPlay(std::string_view key);
