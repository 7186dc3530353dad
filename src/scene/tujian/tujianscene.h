// The handbook of heroes: an open book, four cards to a page. Who is there already opens his own page, who is missing
// the popup that calls him from his shards.
#pragma once

#include "scene/base/basescene.h"

class Tujian_role_card;

// One row of the summon book.
struct HeroBrief {
    std::string row;
    Value roleId;
    bool isHave = false, isCanCall = false;
    std::int64_t rarity = 0;
};
std::vector<HeroBrief> loadRoleData(); // who is there, then who can come, the rarer first

class tujianScene : public baseScene {
public:
    static constexpr int perPage = 4;

    tujianScene();
    void onEnter() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void update(double dt) override;
    void DirectionChange(int direction) override;

    void reLoadData();
    void updateRolePanel(); // in the order that it has: who was called stays in his place until the book is sorted anew
    int pageNum() const { return pageNum_; }
    const std::vector<HeroBrief>& roleBriefData() const { return heroes_; }

private:
    struct Slot {
        Node* place;
        Tujian_role_card* card;
    };
    void drawSlot(Slot& slot, const HeroBrief& brief);
    void turn(int way);
    void updateArrows();
    void tapped(std::size_t slot);
    Node& book() const { return getChildByName("Tujian_UI"); }
    int pages() const { return static_cast<int>((heroes_.size() + perPage - 1) / perPage); }

    std::vector<HeroBrief> heroes_;
    std::vector<Slot> slots_;
    int pageNum_ = 1; // of the left one
};
