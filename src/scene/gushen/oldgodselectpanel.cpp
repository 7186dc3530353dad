/*
 * Shows six heads, one for each god, and keeps at most one of them chosen. A tap on a head goes to
 * setCurrHead, which turns down gods that are not awake, remembers the id for the OK button and
 * has setCurrSkill swap the skill's text. The constructor fills gods_ first and only then selects
 * the god that is active now, because setCurrHead marks the heads through gods_.
 */
#include "scene/gushen/oldgodselectpanel.h"

#include "common/richtext.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/oldgods.h"
#include "progress/skilltexts.h"
#include "scene/gushen/oldgodicon.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

constexpr std::int64_t godCount = 6;

// A god is awake once the role data holds a record under its id. Nothing inside the record is
// looked at.
bool isAwake(std::int64_t godId) { return gROLEDATA["RoleData"]["GuShen"][godId].isRecord(); }

} // namespace

OldGodSelectPanel::OldGodSelectPanel(ChoiceHandler chosen)
    : baseUI("ui_gushen/l_old_god_select_panel"), attack_(getOldSkillAttack())
{
    for (std::int64_t god = 1; god <= godCount; ++god) {
        OldGodHeadAndSkill& head = binding<OldGodHeadAndSkill>(childNode(main(), format("head_skill_%d", god)));
        head.setIconById(god, isAwake(god) ? GodAwake : GodLocked);
        head.setStateIsVisible(false);
        head.panel_main().onTap([this, god] {
            BUTTON_SOUND();
            setCurrHead(god);
        });
        // The heads go in by id, so god 1 has index 0. setCurrHead counts on this order.
        gods_.push_back(&head);
    }
    // The handler gets the last god that setCurrHead accepted, or 0 if no god was active and none
    // has been chosen.
    child<Widget>(main(), "Button_ok").onTap([this, chosen = std::move(chosen)] {
        BUTTON_SOUND();
        chosen(selectId_);
        close();
    });
    closedBy(main(), {"Panel_mask"});
    if (const std::int64_t active = gROLEDATA["RoleData"]["activedGuShen"].id(); active != 0)
        setCurrHead(active);
}

void OldGodSelectPanel::open(ChoiceHandler chosen)
{
    OldGodSelectPanel& panel = sceneFun.getCurScene()->add(make<OldGodSelectPanel>(std::move(chosen)),
        LOCAL_ZORDER_SCENE_UI_TOP);
    panel.showScaleEffect(&panel.main());
}

void OldGodSelectPanel::setCurrHead(std::int64_t godId)
{
    if (!isAwake(godId))
        return sceneFun.toast("古神还没有唤醒！");
    selectId_ = godId;
    setCurrSkill(getOldGodSkill(godId));
    for (std::int64_t god = 1; god <= godCount; ++god)
        gods_[static_cast<std::size_t>(god) - 1]->setChosen(god == godId);
}

void OldGodSelectPanel::setCurrSkill(std::int64_t skillId)
{
    child<Label>(main(), "Text_skill_name").setText(cfg("skill", skillId)["name"].text());
    // description_ is empty on the first call. Later, the old text must go first, or the new one
    // would be drawn over it.
    if (description_)
        description_->remove();
    // This label stays empty. The description replaces it, with the same position, size and font size.
    const Label& place = child<Label>(main(), "Text_skill_desc");
    const Ref<richText> text = getSkillDescById(skillId, attack_, attack_, place.fontSize(), place.size(),
        colouredWords("skilldesccolor"), true);
    text->setAnchor(0, 1);
    text->setPosition(place.position());
    main().add(text);
    description_ = text.get();
}
