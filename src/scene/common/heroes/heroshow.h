// Heroes on show: in full on a stand, by name, and on a card with their story.
//
//   standingHero(place, 31004, {}, panel).setScale(0.8);              a tap on the panel makes him answer
//   binding<roleModel>(panel).setModelInfo(gROLEDATA["RoleData"]);    above his race, on his camp's stand
//   binding<roleName>(layoutNode).setInfo("塔莎", 3, 2, 30);          "塔莎 +1" in blue
//   binding<roleInfo>(layoutNode).setInfo(31004);                     binding<dailyRoleInfo>(...) tells more
//   binding<roleListBg>(background).setCamp(row["camp"]);
//
// roleModel and roleListBg have no layout: the nodes that they need are named in their classes.
#pragma once

#include "scene/base/baseui.h"

// He is never there for a battle. `data` is his record, for what he wears.
Node& standingHero(Node& place, const Value& roleId, const Value& data, Widget& touched);

void showStanding(Sprite& picture, const Value& roleId); // still, in his own colour

class roleModel : public baseCustomWidget { // Panel, Image_Tribe, Image_Alliance, ModelPos, RoleRace
public:
    static constexpr const char* _name = "roleModel";

    void onAttach() override;
    void setModelInfo(const Value& roleData); // the same class again changes nothing
    void hideDizuo();
    Node* model() const { return model_.get(); }

private:
    std::int64_t roleId_ = 0;
    Weak<Node> model_;
};

// His name in the colour of his quality, and how many stages he has gone; centred in 72 x 24.
class roleName : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleName", *_bindRes = "ui_common/l_rolename";

    void onAttach() override;
    void setInfo(std::string_view name, const Value& quality, const Value& stage, double fontSize = 0); // 0: as it was

private:
    Vec2 place_;
    double addRatio_ = 1, stageRatio_ = 1; // of the fonts, to the name's
};

class roleInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleInfo", *_bindRes = "ui_common/n_roleinfo";

    void onAttach() override;
    void setInfo(const Value& roleId);

private:
    Size view_;
};

// Also his class, his place in a fight and his greatest skill.
class dailyRoleInfo : public roleInfo {
public:
    static constexpr const char* _bindRes = "ui_common/n_richang_roleinfo";
    void setInfo(const Value& roleId, const Value& skillId);
};

class roleListBg : public baseCustomWidget { // bg, in it lm and bl, lm_bg and bl_bg
public:
    static constexpr const char* _name = "roleListBg";
    void setCamp(const Value& camp);
};
