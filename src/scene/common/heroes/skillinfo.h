// A tip that explains a skill or a talent while the player holds a finger on its icon:
//
//   skillInfo::at(icon.item(), [&](skillInfo& info) { info.setInfo(skillId, slot, roleId); });
//
// To show the tip at a fixed place instead, create it with makeWidget<skillInfo>(). `colour` is the quality (from 1)
// whose colour the name gets.
#pragma once

#include "common/richtext.h"
#include "scene/base/baseui.h"

class skillInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "skillInfo", *_bindRes = "ui_common/n_skillinfo";

    void onAttach() override;
    // The damage in the description is computed for a hero without any upgrades.
    void setInfo(const Value& skillId, int colour, const Value& roleId);
    // If `lockLevel` is not 0, the talent is shown as locked.
    void settalentInfo(const Value& talentId, int colour, const Value& lockLevel = {});
    void setOldGodSkill(const Value& skillId);

    Widget& panel() const { return *panel_; } // its height fits the text
    // Shows a tip beside the touched node, until the player lifts the finger. `fill` sets the tip's text.
    static void at(const Node& touched, const std::function<void(skillInfo&)>& fill);

private:
    void setName(std::string_view name, int colour);
    void setSkill(const Value& skillId, int colour, double attack, double spell);
    void setText(const Ref<richText>& text);

    Widget* panel_ = nullptr;
    Label* nameText_ = nullptr;
    Size textArea_;
};
