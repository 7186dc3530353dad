// This class is not in use: none of the scripted stories in the game shows it.
// plotRole is a figure in a story. It can speak and use skills on other figures.
#pragma once

#include "scene/battle/role/rolebase.h"

class plotRole : public Node {
public:
    explicit plotRole(std::int64_t roleId) { setRoleId(roleId); }

    void setRoleId(std::int64_t roleId);
    void setSpeakText(std::string_view text, double seconds = 2)
    {
        role_->visuals->speak(text, 0, seconds, "touding", bubbling_type::LM);
    }
    void setAction(std::string_view animation) { role_->play(animation); }
    void setDirection(int direction) { role_->setDirection(direction); }
    void setTeam(int team) { role_->setTeam(team); }
    void placeRole(Vec2 place) { role_->setPosition(place); } // moves the figure inside this node
    // Uses the skill on `target`. If no battle is running, only the skill's animations are played.
    void useSkill(std::int64_t skillId, plotRole& target, std::function<void()> done);
    roleBase& role() const { return *role_; }

private:
    Ref<roleBase> role_;
};
