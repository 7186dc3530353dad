// How somebody stands in the arena: his portrait in the frame of his band, the stone with his tier, or with his rank
// in the legend stage, and the stars of his stage, which come and go after a fight.
//
//   arena_head& head = binding<arena_head>(layoutNode);          a node that includes ui_pvp/n_arena_head
//   head.showStanding(gROLEDATA["RoleData"], rank);              or anybody's record; a rank of 0 is none
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class star : public baseCustomWidget {
public:
    static constexpr const char *_name = "star", *_bindRes = "ui_pvp/n_star";

    void onAttach() override { setStarShow(false); }
    void setStarShow(bool lit);
    void addStar(); // it flies in, and shines from when it has arrived
    void subStar(); // it breaks
};

class arena_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_head", *_bindRes = "ui_pvp/n_arena_head";

    void onAttach() override;
    void setInfo(const Value& role, const Value& stage, const Value& stars, const Value& score, const Value& rank, const Value& outfit = {});
    void showStanding(const Value& record, const Value& rank); // RoleType, JieWei, JieWeiExp, JiFen, HuanHua
    void setJoy(); // he laughs, until he is shown anew
    void setLevel(const Value& level);
    void setRank(const Value& rank);
    void hideTheStar();
    void setDiamondPosCenter(bool centred);
    void setDiamondUpPos();

    // After a fight: 2, 1, 0 or -1 stars, those from before it, and whether it was lost (1). Who gained any hears when
    // the last one is in its place.
    void setChargeStar(int change, double stars, int lost);
    void setAniOverCallback(std::function<void()> over) { aniOverFun_ = std::move(over); }

private:
    Node& part(std::string_view name) const { return child(*panel_, name); }
    Node& badge(std::string_view name) const { return child(part("Panel_big_diamod"), name); }
    Node& getStarPanel(std::int64_t stage) const;
    std::vector<star*> slots(std::int64_t stage) const; // of its panel, which alone is shown
    void showFrame(std::int64_t stage);
    void changStar(bool up);
    void UpStar();
    void DownStar();
    void onComple();
    void setSatrAnmation(std::int64_t stage, double stars, bool adding);
    void setRankStar(std::int64_t stage);
    double setAllStarBlink(std::int64_t stage);
    void shine(std::string_view effect, std::string_view animation, double z = 0);

    Node* panel_ = nullptr;
    Sprite* portrait_ = nullptr;
    Value role_, outfit_;
    std::int64_t stage_ = 0;
    Value score_, rank_;
    int changeStar_ = 0, lastLose_ = 0;
    double expStar_ = 0;
    std::function<void()> aniOverFun_;
    Vec2 centre_; // of the stone, in the layout
};

// The same with a ribbon for the rank.
class arena_flag_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_flag_head", *_bindRes = "ui_pvp/n_arena_flag_head";

    void onAttach() override;
    void setHead(const Value& role, const Value& stage, const Value& stars, const Value& score, const Value& rank, const Value& outfit = {});
    void setRandk(const Value& rank);
    void setFlagisVisible(bool shown);
    arena_head& head() const { return *head_; }

private:
    arena_head* head_ = nullptr;
};
