// The bar with the player's currencies at the top of most screens. The screen must call updateInfo() when amounts have
// changed while it is open.
#pragma once

#include "scene/base/baseui.h"

#include <map>
#include <optional>

class goldAndToken : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_goldandtoken";
    using Amount = std::optional<double>; // empty: the amount that the role has

    void onAttach() override;

    // Besides diamonds and gold, the bar shows one of these currencies.
    void showFenChen() { showExtraCurrency("Panel_FenChen"); }
    void showJingHua() { showExtraCurrency("Panel_JingHua"); }
    void showXinDe() { showExtraCurrency("Panel_xinde"); }
    void showKaogu() { showExtraCurrency("Panel_kaogu"); }
    void showEvolveSton() { showExtraCurrency("Panel_evolve_stone"); }
    void showLongBi() // the dragon temple's layout shows its coins in the place of dust
    {
        showsLongBi_ = true;
        showFenChen();
    }

    void updateToken(Amount amount = {});
    void updateGold(Amount amount = {});
    void updateDust(Amount amount = {});
    void updateJingHua(Amount amount = {});
    void updateXinDe();
    void updateSuipian(Amount amount = {});
    void updateStone(Amount amount = {});
    void updateInfo();
    // Reduces the shown amounts of gold, diamonds and dust by `amounts` (by item id), because these rewards are
    // still in chests that the player has not opened yet.
    void hideUnopened(std::map<std::int64_t, double> amounts);
    // While `frozen` is true, gold and diamonds are not updated, because pictures of the rewards are still flying to
    // this bar.
    void setFrozen(bool frozen) { isFrozen_ = frozen; }

    // Lets a reward fly from its position to the symbol of diamonds or gold. During the flight, the reward is a child
    // of `layer`, which must be in front of everything on the way.
    void addToTokenAction(Node& layer, const Ref<Node>& reward) { fly(layer, reward, true); }
    void addToGoldAction(Node& layer, const Ref<Node>& reward) { fly(layer, reward, false); }
    Node& symbol(bool token) const { return child(panel(token ? "Panel_Token" : "Panel_Gold"), "SpriteIcon"); }

private:
    Node& panel(std::string_view name) const;
    void show(std::string_view panelName, std::string_view text, double amount);
    double visibleAmount(std::int64_t item, double owned) const;
    void showExtraCurrency(std::string_view name);
    void fly(Node& layer, const Ref<Node>& reward, bool token);
    bool isFrozen_ = false, showsLongBi_ = false;
    std::map<std::int64_t, double> unopened_;
};
