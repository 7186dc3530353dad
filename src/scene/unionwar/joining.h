// The pages of a guild war before the battles: members join with their heroes, and the commander arranges the members
// in three lines.
#pragma once

#include "scene/unionwar/warpage.h"

class listViewEx;

class union_battle_baoming_canzhan : public warPage {
public:
    static constexpr const char *_name = "union_battle_baoming_canzhan", *_bindRes = "ui_union/l_union_baoming_canzhan";
    union_battle_baoming_canzhan(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    void fill(Node& row, int number);
    void showLineUp();
    void showMember(const Value& id);
    Value record_, members_ = Value::list();
    listViewEx* list_ = nullptr;
};

class union_battle_buzhen : public warPage {
public:
    static constexpr const char *_name = "union_battle_buzhen", *_bindRes = "ui_union/l_union_buzhen_item1";
    union_battle_buzhen(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

// The arrangement of the members: three lines with six places each, and a roster of the members who are in no line.
// When the commander taps a member, the member is selected, and the next tap moves them. Other members can only select
// a member, to see their details.
class WarLines {
public:
    static constexpr int lines = 3, places = 6;
    struct Spot {
        // Lines 1 to 3 fight. Line 0 is the roster: the members who are in none of these lines. Place -1 of the roster
        // is the empty space below it.
        int line = 0, place = 0;
        bool operator==(const Spot&) const = default;
    };

    WarLines(const Value& members, const Value& storedLines, bool isCommander);
    void tap(Spot spot);
    void distributeAll(); // distributes all members evenly over the three lines
    Value storedIds() const; // the members' ids, six for each line; 0 for an empty place
    Value memberAt(Spot spot) const; // returns the member at this place; missing if the place is empty
    const std::vector<Value>& line(int number) const { return membersByLine_[static_cast<std::size_t>(number)]; }
    const std::vector<Value>& roster() const { return membersByLine_[0]; }
    const std::optional<Spot>& selectedSpot() const { return selectedSpot_; }

private:
    void move(Spot from, Spot to);
    std::vector<Value> membersByLine_[1 + lines];
    std::optional<Spot> selectedSpot_;
    bool isCommander_;
};

class union_battle_tiaozheng_duiwu : public baseUI {
public:
    static constexpr int tag = 12331;
    union_battle_tiaozheng_duiwu(unionbattle& war, const Value& record);

private:
    void handleTap(WarLines::Spot spot);
    void showAll();
    void showPlace(Node& place, const Value& member, bool chosen);
    void saveLines();
    Node& page() const { return getChildByName("page"); }

    unionbattle& war_;
    const bool isCommander_;
    WarLines lines_;
    listViewEx* roster_ = nullptr;
};
