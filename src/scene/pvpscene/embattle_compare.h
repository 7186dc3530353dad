// The last screen before an arena fight. It compares the player's line-up with the opponent's. Below is a list of
// heroes, with which the player can change their line-up. Changes are kept, even if no fight follows.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_embattle;
class roleHeadIcon;

class Embattle_compare : public baseUI {
public:
    Embattle_compare(pvpScene& arena, const Value& opponent);

    // Adds the hero to the line-up, or removes them; shows a message if that is not allowed.
    void setHero(const Value& uid);

private:
    static constexpr std::size_t maxHeroes = 4;
    Node& part(std::string_view path) const;
    // Returns the portrait at a position in the player's line-up. Position 0 is the main role.
    Node& ownIcon(std::size_t position) const { return part(format("left/Panel_formation2/icon_%d", position + 1)); }
    void setUnlockLevel();
    void resetMyEmbattle();
    void addStrongestHero(); // adds the strongest hero who is not in the line-up yet
    void fly(const Value& hero, Node& from, Node& to, bool leaves);
    void playerInfoDataListener(const Value& player);
    void start();
    void StatPvpListener(const Value& reply);

    pvpScene& arena_;
    arena_embattle* heroList_;
    Value opponent_;
};

// The list of heroes who can join the line-up, in rows of five. Buttons filter it by the class of the heroes.
class arena_embattle : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_embattle", *_bindRes = "ui_pvp/n_arena_embattle";

    void onAttach() override;
    void setParent(Embattle_compare& parent) { parent_ = &parent; }
    void setList();
    void showTicks(); // ticks the heroes who are in the line-up
    // The hero's portrait in the list, or the whole list if the filter hides the hero.
    Node& nodeOfHero(const Value& uid) const;

private:
    void addHead(Node& row, const Value& hero);
    Node& panel() const { return getChildByName("Panel_main"); }

    Embattle_compare* parent_ = nullptr;
    Ref<Node> rowModel_;
    std::vector<std::pair<Value, roleHeadIcon*>> heads_;
    int selectType_ = 0;
};
