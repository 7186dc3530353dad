// The last look before a fight in the arena: the player's line-up against the one that he will meet. Heads below the own
// ones change it; a change lasts, also when no fight follows.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_embattle;
class roleHeadIcon;

class Embattle_compare : public baseUI {
public:
    Embattle_compare(pvpScene& arena, const Value& opponent);

    void setHero(const Value& uid); // joins the line-up, or leaves it; who may not, the player reads why

private:
    static constexpr std::size_t mostHeroes = 4;
    Node& part(std::string_view path) const;
    Node& ownIcon(std::size_t head) const { return part(format("left/Panel_formation2/icon_%d", head + 1)); } // 0 is the main role's
    void setUnlockLevel();
    void resetMyEmbattle();
    void fillPlace(); // with the strongest who may come
    void fly(const Value& hero, Node& from, Node& to, bool leaves);
    void playerInfoDataListener(const Value& player);
    void start();
    void StatPvpListener(const Value& reply);

    pvpScene& arena_;
    arena_embattle* choice_;
    Value opponent_;
};

// Who could fight, in rows of five, of all kinds or one.
class arena_embattle : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_embattle", *_bindRes = "ui_pvp/n_arena_embattle";

    void onAttach() override;
    void setParent(Embattle_compare& parent) { parent_ = &parent; }
    void setList();
    void showTicks();                        // on whoever is in the line-up
    Node& placeOf(const Value& uid) const; // his head, or the list for whom the filter hides

private:
    void addHead(Node& row, const Value& hero);
    Node& panel() const { return getChildByName("Panel_main"); }

    Embattle_compare* parent_ = nullptr;
    Ref<Node> model_;
    std::vector<std::pair<Value, roleHeadIcon*>> heads_;
    int selectType_ = 0;
};
