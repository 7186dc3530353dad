// The old gods: six of them, who sleep until somebody wakes them, and strengthen everybody from then on.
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

    static Value record(std::int64_t god) { return gods()[god]; } // missing while he sleeps
    static Value gods();
    static GodState stateOf(std::int64_t god);
    static oldgods::Tables tables();
    using Gains = std::map<std::int64_t, double>; // by attribute

    void onExit() override;
    void update(double dt) override;

private:
    Node& portrait(std::string_view name) const { return child(getChildByName("portrait"), name); }
    Node& page(std::string_view name) const { return child(getChildByName("page"), name); }
    Node& skillItem(int at) const; // his skill, and four talents from 1
    Value row() const;
    void addButtons();
    void choose(std::int64_t god);

    // --- what is shown ---
    void OneGushenData();
    void showPortrait();
    void showAura(int kind);
    void showGems();
    void showAttributes();
    void showSkills();
    void showShine(int skill, bool shines);
    void showRunes();
    void showWaking();
    void showCost(std::string_view icon, std::string_view text, const oldgods::Price& price);
    void refresIcon();
    void AttriView(const Gains& gains);

    // --- what is done ---
    void wake();
    void advance();    // the next rune, or the star after ten of them
    void autoAdvance();
    void nextOfChain(int left);
    void riseStar();
    void activate(bool announced);
    void openGem(int slot);
    void cutGem(int slot);
    void lock(bool locked);

    std::int64_t god_ = 1;
    double force_ = 0;
    catapult* gains_ = nullptr;
    goldAndToken* money_ = nullptr;
    Ref<Panel> lock_;
    std::array<gushenListIcon*, oldgods::count> icons_{};
    std::array<Value, 3> costs_; // the items of the prices that are shown: of waking, and two of the next step
    std::map<std::pair<std::int64_t, int>, bool> shut_; // by god and gem, or talent below 0: as they were last shown
    std::array<Weak<Node>, oldgods::gems> glows_;
    std::array<Weak<Node>, 2> shines_; // on his skill and his last talent
    Weak<Node> aura_;
    int auraKind_ = 0;
    bool changed_ = false; // what he holds, since it was last shown
    Gains gained_; // last
};
