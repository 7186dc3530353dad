// Icons with the portraits of heroes, main roles and enemies.
//
//   roleHeadIcon& icon = binding<roleHeadIcon>(layoutNode);      // the node includes ui_common/n_roleheadicon
//   icon.showHero(sMercenaryData.getItemByKey(uid));             // or setInfo() with single values
//   icon.addClickCallFun([](roleHeadIcon& tapped, TouchPhase phase) { ... tapped.roleId() ... });
#pragma once

#include "scene/base/baseui.h"

#include <optional>

class roleHeadIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "roleHeadIcon", *_bindRes = "ui_common/n_roleheadicon";
    using Clicked = std::function<void(roleHeadIcon& icon, TouchPhase phase)>;

    void onAttach() override;

    // If `level` or `stars` is missing, the icon does not show it. If both `quality` and `stage` are missing, each of
    // them counts as 1. If only one of them is missing, the icon has no frame. Only main roles have outfits.
    void setInfo(const Value& roleId, const Value& level = {}, const Value& quality = {}, const Value& stage = {},
        const Value& stars = {}, const Value& outfit = {}, int index = 0, const Value& rarity = {});
    void showHero(const Value& record); // the record of a hero or of a main role
    void setRoleId(const Value& roleId);
    void setLevel(const Value& level);
    void setStarLv(const Value& stars);
    void setQualityStage(const Value& quality, const Value& stage);
    void setRarityFrim(const Value& rarity);

    void clickEnable(bool enabled);
    void addClickCallFun(Clicked clicked) { clicked_ = std::move(clicked); }
    void showRoleInfo() { opensCard_ = true; } // makes a tap on the icon open a card that describes the hero

    void setSelect(bool selected);
    void setGrayEnable(bool grey);
    void setGouIsVisible(bool ticked);
    void setWangguanIsVisible(bool crowned);

    const Value& roleId() const { return data_.id; }
    int index() const { return index_; }
    Widget& base() const { return *base_; }

private:
    struct HeadData {
        Value id, level, quality, stage, stars, outfit, rarity;
    };
    void updateUI();
    void touched(TouchPhase phase);

    HeadData data_;
    Value row_;
    int index_ = 0;
    Widget* base_ = nullptr;
    Sprite* head_ = nullptr;
    std::string picture_; // the path of the shown portrait
    Weak<Node> glow_;
    Clicked clicked_;
    bool opensCard_ = false, grey_ = false;
};

// Opens a card that describes the hero, as in the handbook (the collection of all heroes). The card grows out of the
// node `from`.
void showRoleCard(const Value& roleId, const Node* from = nullptr);

// The portrait of a player's main role.
class mainRoleHeadIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "mainRoleHeadIcon", *_bindRes = "ui_common/n_mainroleheadicon";

    void onAttach() override;
    void setRoleId(const Value& roleId, bool withClass = false);
    void setLevel(const Value& level, bool inCircle = false);
    void setQuality(const Value& quality);
    // Shows the portrait in this outfit. 0: the normal outfit.
    void setHuanHua(const Value& roleId, const Value& outfit);
    void enableGray(bool grey);

private:
    Node* base_ = nullptr;
};

// The portrait of an enemy, in a frame that shows whether it is a boss.
class enemyIconUI : public baseInheritWidget {
public:
    enemyIconUI(const Ref<Widget>& layout, const Value& roleId, int kind); // kind: gCon.EnemyIconType_Normal or _Boss
    static enemyIconUI& create(std::string_view layout, Node& parent, const Value& roleId, int kind);
    // Turns the existing node `placed` into the icon. The node is moved to `parent` and keeps its position.
    static enemyIconUI& create(Widget& placed, Node& parent, const Value& roleId, int kind);
    Value Info;
};
