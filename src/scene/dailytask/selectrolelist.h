// The list from which the player chooses a member for an expedition's team. It shows the player's heroes, and friends
// whose main role can join. The list slides up in front of the panel of expeditions, and reports the choice to this
// panel.
#pragma once

#include "scene/base/baseui.h"
#include "scene/dailytask/dailytask_data.h"

#include "engine/scroll.h"

class roleHeadIcon;
class skillIcon;

class selectRoleItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "selectRoleItem", *_bindRes = "ui_dailytask/n_selectroleitem";

    void onAttach() override;
    void setIsSelected(bool selected) { part("SpriteBg_Selected").setVisible(selected); }
    // `info` is a hero's uid or a friend's entry. `openObstacles` lists the enemies' skills that the members in the
    // other slots of the team do not overcome. A hero or friend who overcomes one of them gets a mark.
    void setInfo(int kind, const Value& info, const Value& openObstacles);
    void myUpdate(double dt) override; // updates the time until the friend can join again

    int ItemType = OwnHeroSlot;
    Value ItemInfo;
    bool IsCanSelect = true, IsInLengQue = false;

private:
    Node& part(std::string_view name) const { return childNode(getChildByName("PanelBase"), name); }
    void showSkill(const Value& skill, const Value& openObstacles);
    void showFriend(const Value& openObstacles);
    roleHeadIcon* head_ = nullptr;
    skillIcon* skill_ = nullptr;
    double refreshTime = 0;
};

class selectRoleList : public baseCustomWidget {
public:
    static constexpr const char *_name = "selectRoleList", *_bindRes = "ui_dailytask/n_selectrolelist";
    using Chosen = std::function<void(int kind, const Value& info)>;
    struct Host {
        Chosen chosen;
        std::function<void()> close;
    };
    explicit selectRoleList(Host host) : host_(std::move(host)) {}

    void onAttach() override;
    void setSelectRoleInfo(std::int64_t taskId, std::size_t slot);
    void backdata(); // shows the friends, once the data of all of them has arrived

private:
    enum Page : int { Heroes = 1, Friends };
    Node& base() const { return getChildByName("PanelBase"); }
    ListView& list(Page page) const { return child<ListView>(base(), page == Heroes ? "ListView" : "ListView_0"); }
    void switchToPage(Page page);
    void updateRoleListTitle();
    void updateMercenary();
    void updateFriend();
    void updatelist(Page page, const std::vector<Value>& entries);
    void addRow(Page page, const Value& entry);
    void chosen(const selectRoleItem& item);
    bool isAvailable(int kind, const Value& uid) const;
    Value openObstacles() const;

    Host host_;
    Page page_ = Heroes;
    std::int64_t taskId_ = 0;
    std::size_t slot_ = 0;
    Node::Timer rowTimers_[3] = {};
    bool waitsForFriends_ = false, moving_ = false;
};
