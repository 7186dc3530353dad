// The growth screen: the heroes at the left, the chosen one on his stone, the page of a function at the right,
// the functions below. Pages tell it what has grown; it counts, flashes and floats the numbers.
#pragma once

#include "rules/roleattribute.h"
#include "scene/base/baseui.h"
#include "scene/rolegrow/growfunctions.h"

#include <map>

class attriInfo;
class catapult;
class goldAndToken;
class listViewEx;

std::vector<GrowRole> growRoles(); // as the screen lists them: the main role, then who fights, each by his power

class roleGrowMainUI : public baseUI {
public:
    struct Asked {
        std::string uid;      // of a hero; "" for the main role
        int function = 0;     // of RoleGrowTypeEnum; 0: the attributes
    };
    roleGrowMainUI(Node* scene, const Asked& asked);

    const GrowRole& role() const { return roles_[selected_]; }
    const RoleAttributeCalc& attributes() const { return attributes_; }
    GrowPage* page() const { return page_.get(); }

    // --- after something has grown ---
    void grown(); // reckons anew, floats what has changed, counts the power, and redraws
    using Changes = std::vector<std::pair<int, double>>; // attributes, and by how much
    Changes grownQuietly();                              // the same, but leaves the numbers to the caller
    void floatLater(const Changes& changes);             // after the effects, unless somebody else is chosen meanwhile
    void updateAttribult();
    void playAddAttribult();
    void playForceAction();
    void playRoleBaseEffect();
    void playRoleUpStageEffect(std::function<void()> done); // a quality stage: ends when its result may be shown
    void playEvolveEffect(std::function<void()> done);       // a star, in the same way
    void playRoleAddExpEffect();  // he drinks; of this and the next, three at a time are enough
    void playRoleUpLevelEffect(); // meanwhile nobody else is chosen
    void pushTipText(std::string_view text);
    void pushAttriNum(int attribute, double change);
    double oldForce() const { return oldForce_; }
    double newForce() const { return newForce_; }

    void showOutfit(bool shown); // the main role in full, in place of his card
    void updateMainRoleClothes();

    void updateUI(); // everything that depends on data
    void comeBack(); // from another screen: all of it anew
    void updateGold();
    void setRoleListAndCloseButtonEnabled(bool enabled);
    void showEffectModel(bool shown) { part("PanelModel").setVisible(shown); } // keeps touches away while something plays
    void receive(const Value& reply);
    void showFunction(int type); // of RoleGrowTypeEnum; 0: none, only the attributes
    void close() override;

private:
    void loadRoles(const std::string& first);
    void fillRole(Node& item, int number);
    void touchRole(Widget& head, TouchPhase phase, std::size_t index);
    void touchBreakButton();
    void select(std::size_t index);
    void switchRoleAction();
    void showChosen();
    void lookLater();
    void showPage(int type);
    void touchEventAttriInfo(); // shows the attributes, and then what was there before
    void updateRoleInfo();
    void updateStars();
    void updateBreakButton();
    void playOnRole(int& running, std::string_view effect, std::function<void()> done = {}); // above him
    void followStar(std::function<void()> done);
    void block(bool blocked) { part("PanelModel").setVisible(blocked); } // an effect belongs to who is shown
    void updateTabs();
    void updateRedPoints();
    void markTabs();
    void showForce(double force);
    Changes changes() const;
    void slideParts(bool in);
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("PanelBase"), name); }
    template <class T = Node> T& info(std::string_view name) const { return child<T>(part("PanelRoleBaseInfo"), name); }

    std::vector<GrowRole> roles_;
    std::size_t selected_ = 0, chosen_ = 0; // who is shown, and who is about to be
    bool leaving_ = false;
    listViewEx* list_ = nullptr;
    goldAndToken* money_ = nullptr;
    catapult* changes_ = nullptr;
    std::vector<const GrowFunction*> functions_;
    int function_ = 0;
    std::map<int, Ref<GrowPage>> pages_;
    Ref<GrowPage> page_;

    RoleAttributeCalc attributes_;
    Value before_, now_; // all attributes by id
    double oldForce_ = 0, newForce_ = 0;
    static constexpr int countsForce = 0xf0ce; // the tag of what does
    Weak<Node> forceEffect_, roleEffect_;
    int addExpEffects_ = 0, upLevelEffects_ = 0; // that play now
};
