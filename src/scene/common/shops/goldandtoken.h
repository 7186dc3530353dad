// The bar of currencies at the top of most screens. Whoever shows it calls updateInfo() when
// amounts may have changed.
#pragma once

#include "scene/base/baseui.h"

#include <map>
#include <optional>

class goldAndToken : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_goldandtoken";
    using Amount = std::optional<double>; // nothing: what the role has

    void onAttach() override;
    void onEnter() override; // what was bought elsewhere counts here, too

    // The third place shows one of these.
    void showFenChen() { showThird("Panel_FenChen"); }
    void showJingHua() { showThird("Panel_JingHua"); }
    void showXinDe() { showThird("Panel_xinde"); }
    void showKaogu() { showThird("Panel_kaogu"); }
    void showEvolveSton() { showThird("Panel_evolve_stone"); }

    void updateToken(Amount amount = {});
    void updateGold(Amount amount = {});
    void updateDust(Amount amount = {});
    void updateJingHua(Amount amount = {});
    void updateXinDe();
    void updateSuipian(Amount amount = {});
    void updateStone(Amount amount = {});
    void updateInfo();
    void holdBack(std::map<std::int64_t, double> things); // gold, diamonds and dust that closed chests still hold, by item
    void hold(bool held) { held_ = held; } // gold and diamonds count when they arrive, not before

    // A reward flies from where it stands into its symbol; `layer` is above everything on the way.
    void addToTokenAction(Node& layer, const Ref<Node>& reward) { fly(layer, reward, true); }
    void addToGoldAction(Node& layer, const Ref<Node>& reward) { fly(layer, reward, false); }
    Node& symbol(bool token) const { return child(panel(token ? "Panel_Token" : "Panel_Gold"), "SpriteIcon"); }

private:
    Node& panel(std::string_view name) const;
    void show(std::string_view panelName, std::string_view text, double amount);
    double seen(std::int64_t item, double owned) const;
    void showThird(std::string_view name);
    void fly(Node& layer, const Ref<Node>& reward, bool token);
    bool held_ = false;
    std::map<std::int64_t, double> heldBack_;
};
