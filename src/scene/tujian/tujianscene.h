// The handbook of heroes: an open book with four cards on each page. A tap on a card opens the growth screen for that
// hero. If the player does not have the hero yet, it opens the popup that recruits heroes for shards.
#pragma once

#include "scene/base/basescene.h"

class Tujian_role_card;

// A hero in the handbook. `row` is the id in the table `newsummonbook`.
struct HeroBrief {
    std::string row;
    Value roleId;
    bool isHave = false, isCanCall = false;
    std::int64_t rarity = 0;
};
std::vector<HeroBrief> loadRoleData(); // sorted: owned heroes, then heroes who can be recruited, then all others

class tujianScene : public baseScene {
public:
    static constexpr int perPage = 4;

    tujianScene();
    void dispatchEvent(std::string_view name, const Value& data) override;
    void update(double dt) override;
    void DirectionChange(int direction) override;

    void reLoadData();
    // Updates the cards, but keeps their order. A hero who was just recruited changes place only when reLoadData()
    // sorts the heroes.
    void updateRolePanel();
    int pageNum() const { return pageNum_; }
    const std::vector<HeroBrief>& roleBriefData() const { return heroes_; }

private:
    struct Slot {
        Node* place;
        Tujian_role_card* card;
    };
    void fillSlot(Slot& slot, const HeroBrief& brief);
    void turnPages(int direction);
    void updateArrows();
    void handleTap(std::size_t slot);
    Node& book() const { return getChildByName("Tujian_UI"); }
    int pageCount() const { return static_cast<int>((heroes_.size() + perPage - 1) / perPage); }

    std::vector<HeroBrief> heroes_;
    std::vector<Slot> slots_;
    int pageNum_ = 1; // number of the left page, from 1
};
