// Widgets that show a hero: as a figure on a stand, by name, or on a card with the hero's story.
//
//   addHeroFigure(place, 31004, {}, panel).setScale(0.8);              // the hero reacts to taps on the panel
//   binding<roleModel>(panel).setModelInfo(gROLEDATA["RoleData"]);    // with the symbol of the hero's race, on a stand
//   binding<roleName>(layoutNode).setInfo("塔莎", 3, 2, 30);          // shows "塔莎 +1" in blue
//   binding<roleInfo>(layoutNode).setInfo(31004);                     // binding<dailyRoleInfo>(...) shows more
//   binding<roleListBg>(background).setCamp(row["camp"]);
//
// roleModel and roleListBg have no layout. They can be bound to any node that has the children that are listed above
// their classes.
#pragma once

#include "scene/base/baseui.h"

// Adds the figure of a hero to `place`. The figure is only for display, not for battles. `data` is the hero's record,
// which contains the outfit. The figure reacts to taps on `touched`.
Node& addHeroFigure(Node& place, const Value& roleId, const Value& data, Widget& touched);

void showHeroPicture(Sprite& picture, const Value& roleId); // shows the hero as a picture without animations

// The widget's node must have the children "Panel", "Image_Tribe", "Image_Alliance", "ModelPos" and "RoleRace".
class roleModel : public baseCustomWidget {
public:
    static constexpr const char* _name = "roleModel";

    void onAttach() override;
    void setModelInfo(const Value& roleData); // does nothing if the RoleType is the same as before
    void hideDizuo(); // hides the stand below the hero
    Node* model() const { return model_.get(); }

private:
    std::int64_t roleId_ = 0;
    Weak<Node> model_;
};

// A hero's name in the colour of the quality, and the number of stages that the hero has advanced ("+1"). Both are
// centred in a box of 72 x 24 points.
class roleName : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleName", *_bindRes = "ui_common/l_rolename";

    void onAttach() override;
    // If `fontSize` is 0, the size does not change.
    void setInfo(std::string_view name, const Value& quality, const Value& stage, double fontSize = 0);

private:
    Vec2 originalPosition_;
    // The font sizes of the "+" and of the number after the name, as fractions of the name's font size.
    double plusRatio_ = 1, stageRatio_ = 1;
};

class roleInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleInfo", *_bindRes = "ui_common/n_roleinfo";

    void onAttach() override;
    void setInfo(const Value& roleId);

private:
    Size viewSize_;
};

// Like roleInfo, but also shows the hero's class, position in battle and strongest skill.
class dailyRoleInfo : public roleInfo {
public:
    static constexpr const char* _bindRes = "ui_common/n_richang_roleinfo";
    void setInfo(const Value& roleId, const Value& skillId);
};

// A background that shows whether a hero belongs to the alliance or the horde. The widget's node must have a child "bg"
// with four children: the alliance's symbol "lm" and background "lm_bg", and the horde's symbol "bl" and background
// "bl_bg".
class roleListBg : public baseCustomWidget {
public:
    static constexpr const char* _name = "roleListBg";
    void setCamp(const Value& camp);
};
