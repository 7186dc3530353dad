// The arena. It shows one screen at a time: the main one (pvpUI), or one that was opened from it.
//
// Players rise from arena tier 0 to 25 (`JieWei`) by winning stars. The screens count the tiers down: they show 25
// minus the tier. In tier 25, the legend tier, players are ranked by their score.
//
// A screen that is registered by name (common/screens.h) gets the arena as its scene. It only has to call close() to
// bring the player back to the main screen:
//
//   class junxuUI : public baseUI { public: explicit junxuUI(Node* arena); ... };
//   const screens::Registered<junxuUI> registered("junxuUI");
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class pvpUI;

class pvpScene : public baseScene {
public:
    pvpScene();

    // --- data from the server ---
    Value SaiJiId;             // number of the season
    Value Rank;                // the player's rank; missing if they are not in the first hundred
    Value rankData;            // the first hundred players: [{UserID, RoleData}]
    double getEndTime() const; // server time of the midnight at which the season's last day begins

    // Battle strength of the player's arena line-up. Old gods, which strengthen all roles of the player, are not
    // counted.
    double calculateFightPoint() const;
    void getRankList();

    // --- screens ---
    pvpUI& mainScreen() const { return *pvpUI_; }
    void enter(const Ref<baseUI>& screen); // replaces the open screen
    void enter(std::string_view name);
    void returnToMain(); // returns to the main screen; leaves the arena if the player came only for a shop
    baseUI* openScreen() const { return openScreen_.get(); }

    void onEnter() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void update(double dt) override;

    // --- a fight ---
    Value selectData;                  // the opponent's record
    Value endData;                     // the server's reply with the results
    Value standingBefore;              // the player's tier and stars before the fight: {JieWei, JieWeiExp}
    // Diamonds for an arena tier or a rank that was reached for the first time; null: none.
    Value jieweiReward, paimingReward;

    // Records the highest arena tier that the player has reached, which decides what the arena's shops sell.
    static void recordHighestTier(const Value& tier);

private:
    void requestSeason();
    void openPvpListener(const Value& reply);
    void openWantedPanel();
    void reportFight(bool won);

    pvpUI* pvpUI_;
    Weak<baseUI> openScreen_;
    double openTime_ = 0, requestedAt_ = 0;
    std::string wantedPanel_;
    std::string shop_; // name of the shop for which the player has come to the arena; empty: none
};
