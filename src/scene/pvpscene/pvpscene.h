// The arena. One screen at a time lies over the sand: the main one, or whatever was opened from it.
//
// A screen that is known by its name (common/screens.h) is made with the arena as its scene, and gets the player back by
// close() alone:
//
//   class junxuUI : public baseUI { public: explicit junxuUI(Node* arena); ... };
//   const screens::Known<junxuUI> known("junxuUI");
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class pvpUI;

class pvpScene : public baseScene {
public:
    pvpScene();

    // --- what the server has told ---
    Value SaiJiId;  // the season's number
    Value Rank;     // missing for whoever is not among the first hundred
    Value rankData; // these hundred: {UserID, RoleData}
    double getEndTime() const; // the midnight with which the season's last day begins

    double calculateFightPoint() const; // of his line-up, without old gods
    void getRankList();

    // --- screens ---
    pvpUI& main() const { return *pvpUI_; }
    void enter(const Ref<baseUI>& screen); // in place of the one that is open
    bool enter(std::string_view name);     // false: it is not there, and the player has read so
    void back();                           // to the main screen; whoever has come for a shop leaves
    baseUI* open() const { return open_.get(); }

    void onEnter() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void update(double dt) override;

    // --- a fight ---
    Value selectData;                   // the opponent
    Value endData;                      // how it changed things
    Value jieweiReward, paimingReward; // diamonds for a tier or a rank that was never reached before

    static void reached(const Value& tier); // shops open with the highest one

private:
    void askForSeason();
    void openPvpListener(const Value& reply);
    void openWanted();
    void reportFight(bool won);

    pvpUI* pvpUI_;
    Weak<baseUI> open_;
    double openTime_ = 0, asked_ = 0;
    std::string wanted_;
    bool comeForShop_ = false;
};
