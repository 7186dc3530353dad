/*
 * Fills an icon node with the picture of a skill or talent. The init methods and setInfo() look up
 * a table row by id and pass its picture to show(), which hides the node for id 0. onAttach() has
 * to run first, since it finds the child nodes that the other methods use.
 */
#include "scene/common/heroes/skillicon.h"

#include "data/cfgloader.h"
#include "rules/expedition.h"

void skillIcon::onAttach()
{
    item_ = &getChildByName<Widget>("item");
    picture_ = &child<Sprite>(*item_, "skill_img");
    frame_ = &child<Sprite>(*item_, "bt_skillframe");
    setIsSelect(false);
}

bool skillIcon::setIdOrHide(const Value& id)
{
    node().setVisible(id.id() != 0);
    // The old id stays when the icon is hidden, so id() still returns the last id that was not 0.
    if (id.id())
        id_ = id;
    return id.id() != 0;
}

void skillIcon::show(const Value& id, const Value& picture)
{
    if (!setIdOrHide(id))
        return;
    const std::string file = picture.isText() ? picture.text() : "";
    // An empty name or "0" hides the picture alone; the frame stays visible.
    picture_->setVisible(!file.empty() && file != "0");
    if (picture_->visible())
        picture_->setPicture("images/skill/" + file);
}

void skillIcon::initSkillInfo(const Value& skillId)
{
    const Value row = skillId.id() ? cfg("skill", skillId) : Value();
    show(skillId, row["icon"]);
    if (!skillId.id())
        return;
    if (!row.isRecord())
        logError("initSkillInfo skillData is Error skillID:%s", skillId.toText());
    else if (!row["icon"].isText())
        logError("initSkillInfo skillData is Error skillID:%s skillICon:%s", skillId.toText(), row["icon"].toText());
}

Value leaderSkill(const Value& playerId, const Value& roleType)
{
    return expedition::leaderSkill(cfg("leaderrandomskill"), playerId, roleType);
}

void skillIcon::initFriendSkillInfo(const Value& playerId, const Value& roleType)
{
    initSkillInfo(playerId.id() ? leaderSkill(playerId, roleType) : Value());
}

void skillIcon::initMonsterSkillInfo(const Value& skillId)
{
    const Value rows = cfg("skilltransform");
    // Comes before the search, so that a skill without a row here still gets its id and is shown,
    // with its picture left as it was.
    setIdOrHide(skillId);
    // Counts down from the number of rows, so the highest key wins if two rows name the same
    // skill.
    for (auto key = static_cast<std::int64_t>(rows.size()); key > 0; --key)
        if (rows[key]["skill"].id() == skillId.id())
            return show(skillId, rows[key]["icon"]);
}

void skillIcon::setIsSelect(bool selected) { child(*item_, "ImageSelect").setVisible(selected); }

void skillIcon::setGrayEnable(bool grey)
{
    picture_->setGrey(grey);
    frame_->setGrey(grey);
}

void skillIcon::setClickEnable(bool enabled) { item_->setTouchable(enabled); }

void talentIcon::setInfo(const Value& talentId)
{
    const Value row = talentId.id() ? cfg("talent", talentId) : Value();
    show(talentId, row["icon"]);
    if (talentId.id() && !row.isRecord())
        logError("talentId %s invalid", talentId.toText());
}
