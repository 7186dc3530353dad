/*
 * Fills small badges: the class and race icons take a picture's file name from the configuration
 * row of their id, while the VIP widgets write the level as text. A baseNode gets its tap handler
 * for the mall only through autoJump().
 */
#include "scene/common/heroes/herobadges.h"

#include "common/gotosw.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "tools/soundtools.h"

#include "engine/sprite.h"

void job_Icon::setJobId(const Value& jobId)
{
    getChildByName<Sprite>("SpriteIcon").setPicture("images/job/" + cfg("job", jobId)["job_icon"].text());
}
void race_Icon::setRaceId(const Value& raceId)
{
    getChildByName<Sprite>("SpriteIcon").setPicture("images/race/" + cfg("race", raceId)["race_icon"].text());
}

void vipNode::setLevel(const Value& level) { getChildByName<Label>("num").setText(level.toText()); }
void baseNode::setLevel(const Value& level) { getChildByName<Label>("txt").setText(level.toText()); }

void baseNode::autoJump()
{
    getChildByName<Widget>("ditu_VIP_1").onTap([] {
        BUTTON_SOUND();
        pushMall(MALL_PAGE_TYPE::REWARD);
    });
}
