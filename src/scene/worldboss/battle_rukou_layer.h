// Before the fight against a boss: how he stands, who has hurt him most and what that earns, and all that helps.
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
    Widget& help(std::string_view name) const { return child<Widget>(getChildByName("bonus"), name); }
    Value record() const { return worldBossScene::record(boss_); }
    void addButtons();

    // --- what is shown ---
    void showLook();
    void showHour(); // what depends on the time, until the next moment at which it changes
    void showHelp();
    void showWait();
    double revivesAt() const;
    void showLife();
    void updateRankData();
    void addMyReward();
    void showRewards(std::string_view places, const Value& row, std::string_view item, std::string_view count, int most);

    // --- what is done ---
    void strengthen(Currency currency);
    void buy(Currency currency);
    void hire();
    void revive();
    void challenge();
    Value setUp() const;
    void showMine();

    worldBossScene& scene_;
    int boss_;
    goldAndToken* money_ = nullptr;
};
