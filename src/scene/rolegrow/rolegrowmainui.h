// The contents of the growth screen: from left to right the list of roles, the selected role and the page of a feature
// (skills, talents ...), and below them the buttons that open these pages. When a role has grown, its page calls this
// class, which calculates the new power and attributes and shows the changes with effects.
#pragma once

#include "rules/roleattribute.h"
#include "scene/base/baseui.h"
#include "scene/rolegrow/growfunctions.h"

#include <map>

class attriInfo;
class catapult;
class goldAndToken;
class listViewEx;

// Returns the roles in the order of the list: the main role, then the heroes of the team, then all other heroes. In
// both groups of heroes, the strongest come first.
std::vector<GrowRole> growRoles();

class roleGrowMainUI : public baseUI {
public:
    struct Options {
        std::string uid;  // the hero to show first; "" for the main role
        int function = 0; // the page to open first, from RoleGrowTypeEnum; 0: the attributes
    };
    roleGrowMainUI(Node* scene, const Options& options);

    const GrowRole& role() const { return roles_[shownIndex_]; }
    const RoleAttributeCalc& attributes() const { return attributes_; }
    GrowPage* page() const { return page_.get(); }

    // --- after something has grown ---
    // Updates the whole screen after the role has become stronger, and shows the changes with effects.
    void updateAfterGrowth();
    using Changes = std::vector<std::pair<int, double>>; // ids of attributes, and by how much each has changed
    Changes updateAfterGrowthQuietly(); // returns the changes instead of showing them
    // Shows the changes after a second, unless another role is selected before.
    void showChangesLater(const Changes& changes);
    void updateAttribult();
    void playAddAttribult();
    void playForceAction();
    void playRoleBaseEffect();
    // Plays the effect of a new quality stage, and then calls `done`, which can open a box with the result.
    void playRoleUpStageEffect(std::function<void()> done);
    // Plays the effect of a new large or small star, and then calls `done`, which can open a box with the result.
    void playEvolveEffect(std::function<void()> done);
    void playRoleAddExpEffect();  // plays the effect of a potion; at most three such effects play at once
    void playRoleUpLevelEffect(); // plays the effect of a new level; meanwhile, no other role can be selected
    void pushTipText(std::string_view text);
    void pushAttriNum(int attribute, double change);
    double oldForce() const { return oldForce_; }
    double newForce() const { return newForce_; }
    void showForce(double force);

    void showOutfit(bool shown); // true: shows the full figure of the main role instead of its framed picture
    void updateMainRoleClothes();

    void updateUI(); // updates the money bar, the shown role, the red dots, the list of roles and the page
    void updateAfterReturn(); // updates the whole screen after another screen was open
    void updateGold();
    void setRoleListAndCloseButtonEnabled(bool enabled);
    void showEffectModel(bool shown) { part("PanelModel").setVisible(shown); } // blocks touches while an effect plays
    void receive(const Value& reply);
    void showFunction(int type); // a value of RoleGrowTypeEnum; 0: shows only the attributes
    void close() override;

private:
    void loadRoles(const std::string& first);
    void storeShownRole(); // in SelectRoleInfo, so that descriptions of items show whether the role can wear them
    void fillRole(Node& item, int number);
    void touchRole(Widget& head, TouchPhase phase, std::size_t index);
    void touchBreakButton();
    void select(std::size_t index);
    void switchRoleAction();
    void showSelectedRole();
    void updateRedPointsLater();
    void showPage(int type);
    void touchEventAttriInfo(); // switches between the attributes and the page that was opened last
    void updateRoleInfo();
    void updateStars();
    void updateBreakButton();
    // Plays an effect in front of the role. `running` is the number of such effects that play now, at most three.
    void playRoleEffect(int& running, std::string_view effect, std::function<void()> done = {});
    void playStarFollowUp(std::function<void()> done);
    void blockTouches(bool blocked) { part("PanelModel").setVisible(blocked); } // blocks touches while an effect plays
    void updateTabs();
    void updateRedPoints();
    void updateTabMarks();
    Changes attributeChanges() const;
    void slideParts(bool in);
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("PanelBase"), name); }
    template <class T = Node> T& infoPart(std::string_view name) const { return child<T>(part("PanelRoleBaseInfo"), name); }

    std::vector<GrowRole> roles_;
    std::size_t shownIndex_ = 0, selectedIndex_ = 0; // indexes of the shown role and of the one selected to replace it
    bool isSliding_ = false;
    listViewEx* list_ = nullptr;
    goldAndToken* currencyBar_ = nullptr;
    catapult* changeNotices_ = nullptr;
    std::vector<const GrowFunction*> functions_;
    int function_ = 0;
    std::map<int, Ref<GrowPage>> pages_;
    Ref<GrowPage> page_;

    RoleAttributeCalc attributes_;
    Value previousAttributes_, currentAttributes_; // the attributes by id, before and after the last update
    double oldForce_ = 0, newForce_ = 0;
    static constexpr int forceCountTag = 0xf0ce; // tag of the action that counts the shown power up or down
    Weak<Node> forceEffect_, roleEffect_;
    int addExpEffects_ = 0, upLevelEffects_ = 0; // number of effects that play now
};
