// The page before a fight against a world boss. It shows the boss's health, the players who have dealt the most damage,
// and the rewards. The player can also buy help for the fight there.
#pragma once

#include "scene/worldboss/scene.h"

class goldAndToken;

class battle_rukou_Layer : public bossPage {
public:
    battle_rukou_Layer(worldBossScene& scene, int boss);
    void refresh() override;

private:
    enum Currency { Gold = 1, Diamonds };
    Node& part(std::string_view name) const { return child(getChildByName("page"), name); }
    Widget& bonusButton(std::string_view name) const { return child<Widget>(getChildByName("bonus"), name); }
    Value record() const { return worldBossScene::playerRecord(boss_); }
    void addButtons();

    // --- display ---
    void showBoss();
    void showTimes(); // shows everything that depends on the time, and calls itself again when the next change is due
    void updateBonuses();
    void updateFightButtons();
    double earliestRevival() const;
    void showHealth();
    void updateRankData();
    void addMyReward();
    void showRewards(std::string_view places, const Value& row, std::string_view item, std::string_view count, int maxItems);

    // --- actions ---
    void askToBuyDamage(Currency currency);
    void buyDamage(Currency currency);
    void hire();
    void revive();
    void challenge();
    Value battleData() const;
    void showOwnTeam();

    worldBossScene& scene_;
    int boss_;
    goldAndToken* currencyBar_ = nullptr;
};
