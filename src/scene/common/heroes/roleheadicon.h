// Heads of roles, wherever heroes are listed or chosen.
//
//   roleHeadIcon& icon = binding<roleHeadIcon>(layoutNode);      a node that includes ui_common/n_roleheadicon
//   icon.showHero(sMercenaryData.getItemByKey(uid));             or setInfo(), field by field
//   icon.addClickCallFun([](roleHeadIcon& tapped, TouchPhase phase) { ... tapped.roleId() ... });
#pragma once

#include "scene/base/baseui.h"

#include <optional>

class roleHeadIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleHeadIcon", *_bindRes = "ui_common/n_roleheadicon";
    using Clicked = std::function<void(roleHeadIcon& icon, TouchPhase phase)>;

    void onAttach() override;

    // What is missing shows nothing; without quality and stage both are 1. An outfit counts for main roles alone.
    void setInfo(const Value& roleId, const Value& level = {}, const Value& quality = {}, const Value& stage = {}, const Value& stars = {},
        const Value& outfit = {}, int index = 0, const Value& rarity = {});
    void showHero(const Value& record); // a hero's, or the main role's
    void setRoleId(const Value& roleId);
    void setLevel(const Value& level);
    void setStarLv(const Value& stars);
    void setQualityStage(const Value& quality, const Value& stage);
    void setRarityFrim(const Value& rarity);

    void clickEnable(bool enabled);
    void addClickCallFun(Clicked clicked) { clicked_ = std::move(clicked); }
    void showRoleInfo() { opensCard_ = true; } // a tap opens the hero's card

    void setSelect(bool selected);
    void setGrayEnable(bool grey);
    void setGouIsVisible(bool ticked);
    void setWangguanIsVisible(bool crowned);

    const Value& roleId() const { return look_.id; }
    int index() const { return index_; }
    Widget& base() const { return *base_; }

private:
    struct Look {
        Value id, level, quality, stage, stars, outfit, rarity;
    };
    void updateUI();
    void touched(TouchPhase phase);

    Look look_;
    Value row_;
    int index_ = 0;
    Widget* base_ = nullptr;
    Sprite* head_ = nullptr;
    std::string picture_; // of the head
    Weak<Node> glow_;
    Clicked clicked_;
    bool opensCard_ = false, grey_ = false;
};

void showRoleCard(const Value& roleId, const Node* from = nullptr); // his handbook card, out of what was tapped

// A player's main role, the own one's or somebody else's.
class mainRoleHeadIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "mainRoleHeadIcon", *_bindRes = "ui_common/n_mainroleheadicon";

    void onAttach() override;
    void setRoleId(const Value& roleId, bool withClass = false);
    void setLevel(const Value& level, bool inCircle = false);
    void setQuality(const Value& quality);
    void setHuanHua(const Value& roleId, const Value& outfit); // his outfit's head; 0 for the plain one
    void enableGray(bool grey);

private:
    Node* base_ = nullptr;
};

// An enemy, in a frame that says whether he is a boss.
class enemyIconUI : public baseInheritWidget {
public:
    enemyIconUI(const Ref<Widget>& layout, const Value& roleId, int kind); // EnemyIconType of gCon
    static enemyIconUI& create(std::string_view layout, Node& parent, const Value& roleId, int kind);
    static enemyIconUI& create(Widget& placed, Node& parent, const Value& roleId, int kind); // takes over a node and its place
    Value Info;
};
