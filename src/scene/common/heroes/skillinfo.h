// What a skill or a talent does, for as long as a finger rests on its icon.
//
//   const auto tip = skillInfo::at(icon.item(), [&](skillInfo& info) { info.setInfo(skillId, slot, roleId); });
//   ... tip->remove();
//
// The colours of names are those of qualities, from 1. Whoever has a place for the panel makes it with makeWidget<skillInfo>().
#pragma once

#include "common/richtext.h"
#include "scene/base/baseui.h"

class skillInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "skillInfo", *_bindRes = "ui_common/n_skillinfo";

    void onAttach() override;
    void setInfo(const Value& skillId, int colour, const Value& roleId); // with the numbers of a role as he begins
    void settalentInfo(const Value& talentId, int colour, const Value& lockLevel = {}); // any level but 0 locks it
    void setOldGodSkill(const Value& skillId);

    Widget& panel() const { return *panel_; } // as high as its text
    static Ref<Node> at(const Node& touched, const std::function<void(skillInfo&)>& fill);

private:
    void setName(std::string_view name, int colour);
    void setSkill(const Value& skillId, int colour, double attack, double spell);
    void setText(const Ref<richText>& text);

    Widget* panel_ = nullptr;
    Label* nameText_ = nullptr;
    Size room_;
};
