// The screen with the six old gods. A god sleeps until the player wakes it. From then on, it strengthens all heroes
// of the player.
#pragma once

#include "scene/base/baseui.h"

#include "rules/oldgods.h"
#include "scene/gushen/oldgodicon.h"

#include <array>
#include <map>

class catapult;
class goldAndToken;

class gushenUI : public baseUI {
public:
    explicit gushenUI(Node* scene);

    static Value record(std::int64_t god) { return gods()[god]; } // a missing value while the god sleeps
    static Value gods();
    static GodState stateOf(std::int64_t god);
    static oldgods::Tables tables();
    using Gains = std::map<std::int64_t, double>; // amounts by attribute id

    void update(double dt) override;

private:
    Node& portrait(std::string_view name) const { return child(getChildByName("portrait"), name); }
    Node& page(std::string_view name) const { return child(getChildByName("page"), name); }
    Node& skillItem(int at) const; // 0: the god's skill; 1 to 4: its talents
    Value row() const;
    void addButtons();
    void choose(std::int64_t god);

    // --- display ---
    void OneGushenData();
    void showPortrait();
    void showAura(int kind);
    void showGems();
    void showAttributes();
    void showSkills();
    void setShining(int skill, bool shines);
    void showRunes();
    void showWaking();
    void showCost(std::string_view icon, std::string_view text, const oldgods::Price& price);
    void refresIcon();
    void AttriView(const Gains& gains);

    // --- actions ---
    void wake();
    void advance(); // lights the god's next rune or, if all ten are lit, gives the god a star
    void autoAdvance();
    void lightRunes(int left);
    void riseStar();
    void activate(bool announced);
    void openGem(int slot);
    void upgradeGem(int slot);
    void lock(bool locked);

    std::int64_t god_ = 1;
    double force_ = 0;
    catapult* gains_ = nullptr;
    goldAndToken* money_ = nullptr;
    Ref<Panel> lock_;
    std::array<gushenListIcon*, oldgods::godCount> icons_{};
    // The items that the page shows as prices: [0] for waking the god, [1] and [2] for its next rune or star.
    std::array<Value, 3> costs_;
    // Whether a gem or a talent was locked when it was last shown. The key is {god, gem} or {god, -talent}.
    std::map<std::pair<std::int64_t, int>, bool> wasLocked_;
    std::array<Weak<Node>, oldgods::gemSlots> glows_;
    std::array<Weak<Node>, 2> shines_; // the lights on the god's skill and its last talent
    Weak<Node> aura_;
    int auraKind_ = 0;
    bool needsUpdate_ = false; // the player's items or gold have changed since they were last shown
    Gains lastGains_; // the attributes that the god has gained last; their values are highlighted
};
