/*
 * Draws a god's small icon, alone or together with its name and skill. setIcon() picks the
 * pictures, and refresIcon() then shows the state. OldGodHeadAndSkill hands both steps to its icon
 * and corrects the marks afterwards; onAttach() must have run before, because it sets the
 * pointers.
 */
#include "scene/gushen/oldgodicon.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/oldgods.h"
#include "scene/common/heroes/skillicon.h"

void gushenListIcon::setIcon(std::int64_t godId)
{
    const std::int64_t god = std::max<std::int64_t>(godId, 1);
    // The quality is part of the picture names, so it is kept within 1 to 5; a 7 becomes 5.
    const std::int64_t quality = std::clamp<std::int64_t>(cfg("godmain", god)["godnamecl"].integer(), 1, 5);
    const auto show = [this](const char* name, const std::string& picture) {
        child<Sprite>(getChildByName("Panel_main"), name).setPicture(picture);
    };
    show("Image_icon", format("ui/gushen/r_%d.png", god));
    show("ground", format("ui/common/ditu_daoju%d.png", quality));
    show("frame", format("ui/common/frame_prop_%d.png", quality));
}

void gushenListIcon::refresIcon(GodState state)
{
    // Removes the chains in each state, so a caller that wants them calls setIsLock() afterwards.
    setIsLock(false);
    part("Image_huanxing").setVisible(state == GodCanWake);
    setIsActivated(state == GodActive);
    // Relies on GodCanWake standing before the awake states in the enum.
    part("Image_icon").setGrey(state <= GodCanWake);
}

void gushenListIcon::setIsLock(bool locked)
{
    part("Image_lian1").setVisible(locked);
    part("Image_lian2").setVisible(locked);
}

void OldGodHeadAndSkill::onAttach()
{
    head_ = &binding<gushenListIcon>(getChildByName("old_god_icon"));
    skill_ = &binding<skillIcon>(getChildByName("skill_icon"));
    skill_->setClickEnable(false);
}

void OldGodHeadAndSkill::setIconById(std::int64_t godId, GodState state)
{
    const Value row = cfg("godmain", godId);
    Label& name = getChildByName<Label>("Text_name");
    name.setText(row["godname"].text());
    name.setColour(qualityColour(row["godnamecl"].integer()));
    head_->setIcon(godId);
    head_->refresIcon(state);
    skill_->initSkillInfo(getOldGodSkill(godId));
    skill_->setGrayEnable(state == GodLocked);
    setStateIsVisible(state != GodLocked);
    head_->setIsLock(state == GodLocked);
    // Has to follow refresIcon(), which sets this mark for the active god.
    head_->setIsActivated(false);
    setChosen(false);
}

void OldGodHeadAndSkill::setChosen(bool chosen)
{
    getChildByName("Image_gou").setVisible(chosen);
    head_->setIsLight(chosen);
}
