/*
 * Turns events of the interface into sounds played by gSound. Most of the functions pass on one
 * fixed file name, so callers need not know it, and some events share a file. Animations take a
 * longer path: effectPlay() looks up the key in a constant array, uses the number found there as a
 * row of the table `uieffect`, and plays the file named in the field `res` of that row. The only
 * state kept here is the handle of the last melody, which lets the next melody replace it.
 */
#include "tools/soundtools.h"

#include "data/cfgloader.h"
#include "tools/soundfunc.h"

#include <algorithm>

void BUTTON_SOUND() { gSound.playUIEffect("PickUpFoodGeneric.ogg"); }
void UI_OPEN_SOUND() { gSound.playUIEffect("uCharacterSheetOpen.ogg"); }
void UI_CLOSE_SOUND() { gSound.playUIEffect("uCharacterSheetClose.ogg"); }
void UI_PAGECHANGE_SOUND() { gSound.playUIEffect("iAbilitiesTurnPageA.ogg"); }
void ENTER_GAME_CLICK_SOUND() { gSound.playUIEffect("StartGameClick.ogg"); }
void SELECT_CREATE_ROLE_CLICK_SOUND() { gSound.playUIEffect("SelectRoleBtn.ogg"); }
void ERROR_SOUND() { gSound.playUIEffect("Error.ogg"); }
void SKILL_DISABLE_SOUND() { gSound.playUIEffect("Error.ogg"); }
void GO_CLICK_SOUND() { gSound.playUIEffect("PVEGoClick.ogg"); }
void PVE_ENTER_SOUND() { gSound.playUIEffect("zhongyaoanniudianji.ogg"); }
void IMPORTANT_BUTTON_SOUND() { gSound.playUIEffect("zhongyaoanniudianji.ogg"); }
void GET_REWARD_SOUND() { gSound.playUIEffect("lcjl.ogg"); }
void REWARD_SOUND() { gSound.playUIEffect("iQuestComplete.ogg"); }
void MONEY_SOUND() { gSound.playUIEffect("LootCoinSmall.ogg"); }
void LEVEL_UP_SOUND() { gSound.playUIEffect("LevelUp.ogg"); }
void UI_OPEN_SYS_ICON() { gSound.playUIEffect("tujiandixiachengtanchu_3.ogg"); }
// The number becomes part of the file name from the second star on: 3 gives "zhandouxingji_3.ogg",
// while 1 or less gives "zhandouxingji.ogg". No upper limit is checked, so a higher number needs a
// file of its own.
void STAR_SOUND(int star) { gSound.playUIEffect(star > 1 ? format("zhandouxingji_%d.ogg", star) : "zhandouxingji.ogg"); }
void CHESTS_SOUND() { gSound.playUIEffect("baoxiang.ogg"); }
void TICK_SOUND() { gSound.playUIEffect("tick.ogg"); }
void CHEER_SOUND() { gSound.playUIEffect("cheer.ogg"); }
void CLASH_SOUND() { gSound.playUIEffect("sword.ogg"); }
void SICKLE_SOUND() { gSound.playUIEffect("sickle.ogg"); }
void KNOCK_SOUND() { gSound.playUIEffect("knock.ogg"); }
void HERO_SOUND() { gSound.playUIEffect("yingxiong.ogg"); }
void EAT_SOUND() { gSound.playUIEffect("chidongxi.ogg"); }
void LOGIN_UI_SOUND() { gSound.playUIEffect("denglujiemian.ogg"); }
void INIT_GAME_SOUND(std::function<void()> ended) { gSound.playAniEffectWithCallback("chushidenglu.ogg", std::move(ended)); }

namespace {

// Links an animation to the row that names its sound. effectPlay() compares the whole key,
// including upper and lower case.
struct AnimationSound {
    std::string_view key;
    int row; // id in the table `uieffect`
};
// Several keys may share a row: row 8 serves twenty of them. The order does not matter for the
// search, but if a key were entered twice, only its first entry would count.
constexpr AnimationSound animations[] = {
    {"ui_0224_ui_0224", 1}, {"ui_0222_ui_0222", 2}, {"ui_0223_ui_0223", 2}, {"ui_0475_ui_0475", 2},
    {"ui_0221_ui_0221", 4}, {"ui_0315_1_9", 6}, {"ui_0315_1_4", 6}, {"ui_0277_1_1", 7}, {"ui_0229_ui_0229_1", 8},
    {"ui_0229_ui_0229_2", 8}, {"ui_0229_ui_0229_3", 8}, {"ui_0229_ui_0229_4", 8}, {"ui_0233_ui_0233_1", 8},
    {"ui_0233_ui_0233_2", 8}, {"ui_0233_ui_0233_3", 8}, {"ui_0233_ui_0233_4", 8}, {"ui_0237_ui_0237_1", 8},
    {"ui_0237_ui_0237_2", 8}, {"ui_0237_ui_0237_3", 8}, {"ui_0237_ui_0237_4", 8}, {"ui_0241_ui_0241_1", 8},
    {"ui_0241_ui_0241_2", 8}, {"ui_0241_ui_0241_3", 8}, {"ui_0241_ui_0241_4", 8}, {"ui_0245_ui_0245_1", 8},
    {"ui_0245_ui_0245_2", 8}, {"ui_0245_ui_0245_3", 8}, {"ui_0245_ui_0245_4", 8}, {"ui_0180_1_1", 9},
    {"ui_0371_1", 10}, {"ui_0462_2", 10}, {"ui_0099_1_1", 11}, {"ui_0188_1_4", 11}, {"ui_0015_1_1", 12},
    {"ui_0015_1_2", 12}, {"ui_0282_1_4", 13}, {"ui_0282_1_7", 13}, {"ui_0282_1_8", 13}, {"ui_0022_1_6", 13},
    {"ui_0300_1_1", 14}, {"ui_0292_1", 15}, {"ui_0396_1_1", 16}, {"ui_0394_1_1", 17}, {"ui_0398_1", 18},
    {"ui_0111_1_2", 18}, {"ui_0014_1", 19}, {"1_2", 20}, {"ui_0354_1_2", 20}, {"ui_0359_1_1", 20}, {"ui_0002_1_5", 20},
    {"ui_0265_1", 21}, {"ui_0342_1_1", 22}, {"ui_0126_ui_0126", 23}, {"ui_0213_1", 23}, {"ui_0336_1_2", 24},
    {"kaipai_huangse4", 25}, {"ui_0260_1_2", 26}, {"ui_0135_1", 27}, {"ui_0136_1", 27}, {"ui_0137_1", 27},
    {"ui_0138_1", 27}, {"ui_0059_1", 28}, {"ui_0302_1_3", 29},
};

} // namespace

// For "ui_0277_1_1" the array gives row 7, so the file in `res` of row 7 is played. A key without
// an entry returns before the table is read, and a melody that is playing goes on.
void effectPlay(std::string_view key)
{
    const auto found = std::ranges::find(animations, key, &AnimationSound::key);
    if (found == std::end(animations))
        return;
    constexpr int rareHeroRow = 6; // the row for a rare hero; its sound is a whole melody, so the previous one must end
    // Static, because the handle must survive until the next call for a rare hero.
    static SoundFunc::Id melody = sound::none;
    // Only a new melody ends the old one. Other animations leave it playing, so a short effect
    // does not cut it off.
    if (found->row == rareHeroRow)
        gSound.stop(melody);
    const SoundFunc::Id started = gSound.playAniEffect(cfg("uieffect", found->row)["res"].toText());
    // Handles of other rows must not be stored here, or the next rare hero would stop the wrong
    // sound and two melodies would overlap.
    if (found->row == rareHeroRow)
        melody = started;
}
