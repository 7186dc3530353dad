// A player's portrait on the arena's screens. It has a frame, a badge with the number of the player's arena tier (in
// the highest tier, with the player's rank), and the stars that the player has won in this tier. After a fight, stars
// are added or removed one by one.
//
//   arena_head& head = binding<arena_head>(layoutNode);          a node that includes ui_pvp/n_arena_head
//   head.showStanding(gROLEDATA["RoleData"], rank);              any player's record; a rank of 0 means none
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class star : public baseCustomWidget {
public:
    static constexpr const char *_name = "star", *_bindRes = "ui_pvp/n_star";

    void onAttach() override { setStarShow(false); }
    void setStarShow(bool lit);
    void addStar(); // plays the effect of a star that flies in; the star is lit when it has arrived
    void subStar(); // plays the effect of a breaking star, and then shows the star as not lit
};

class arena_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_head", *_bindRes = "ui_pvp/n_arena_head";

    void onAttach() override;
    void setInfo(const Value& role, const Value& tier, const Value& stars, const Value& score, const Value& rank,
        const Value& outfit = {});
    // Shows the player whose record is passed. It contains the class (RoleType), the arena tier (JieWei), the number
    // of all stars (JieWeiExp), the score (JiFen) and the outfit (HuanHua).
    void showStanding(const Value& record, const Value& rank);
    void setJoy(); // shows a laughing face until the next setInfo() or showStanding()
    void setLevel(const Value& level);
    void setRank(const Value& rank);
    void hideTheStar();
    void setDiamondPosCenter(bool centred);
    void setDiamondUpPos();

    // Animates the change of stars after a fight. `change` is the number of stars that were gained (0 to 2), or -1 if a
    // star was lost. `stars` is the total before the fight. `lost` is 1 after a defeat and 0 after a victory. If stars
    // were gained, the callback of setAniOverCallback() is called at the end.
    void setChargeStar(int change, double stars, int lost);
    void setAniOverCallback(std::function<void()> over) { aniOverFun_ = std::move(over); }

private:
    Node& part(std::string_view name) const { return child(*panel_, name); }
    Node& badgePart(std::string_view name) const { return child(part("Panel_big_diamod"), name); }
    Node& getStarPanel(std::int64_t tier) const;
    // Shows the panel with the stars for this arena tier, hides the other star panels, and returns its stars.
    std::vector<star*> showStarPanel(std::int64_t tier) const;
    void showFrame(std::int64_t tier);
    void changStar(bool up);
    void UpStar();
    void DownStar();
    void onComple();
    void setSatrAnmation(std::int64_t tier, double stars, bool adding);
    void setRankStar(std::int64_t tier);
    double setAllStarBlink(std::int64_t tier);
    void playEffect(std::string_view effect, std::string_view animation, double z = 0);

    Node* panel_ = nullptr;
    Sprite* portrait_ = nullptr;
    Value role_, outfit_;
    std::int64_t tier_ = 0;
    Value score_, rank_;
    int changeStar_ = 0, lastLose_ = 0;
    double expStar_ = 0;
    std::function<void()> aniOverFun_;
    Vec2 badgePosition_; // position of the badge in the layout
};

// A player's portrait in the arena (see arena_head), with a ribbon that shows the player's rank.
class arena_flag_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_flag_head", *_bindRes = "ui_pvp/n_arena_flag_head";

    void onAttach() override;
    void setHead(const Value& role, const Value& tier, const Value& stars, const Value& score, const Value& rank,
        const Value& outfit = {});
    void setRandk(const Value& rank);
    void setFlagisVisible(bool shown);
    arena_head& head() const { return *head_; }

private:
    arena_head* head_ = nullptr;
};
