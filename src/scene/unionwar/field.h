// The live battlefield of a guild war. It shows three lines of members and the duel at the front of each line. A tap on
// a duel shows the fight.
#pragma once

#include "scene/unionwar/unionbattle.h"

class union_battling_zhankuang : public baseUI {
public:
    union_battling_zhankuang(unionbattle& war, const Value& record);
    void update(double dt) override;

    // The health of both duelists in percent at the server time `now`. It comes from samples that the server has sent
    // for the whole duel. After the last sample, `isOwnDefeated` or `isOtherDefeated` marks the duelist who has no
    // health left.
    struct Health {
        double own = 100, other = 100;
        bool isOwnDefeated = false, isOtherDefeated = false;
    };
    static Health healthOf(const Value& line, double now);
    static bool hasDuel(const Value& data, int line); // true if a duel is fought on this line, or has been fought

private:
    void showField(const Value& data);
    int showSide(const Value& side, int line, bool own, bool fighting); // returns how many members can still fight
    void showHealth(const Value& line, int number);
    void showState(const Value& line, int number);
    void openOwnDuel(const Value& data, int line);
    void touchBattle(int line);
    Node& field() const { return getChildByName("field"); }
    Node& headNode(int line, int place, bool own) const
    {
        return child(field(), format(own ? "ProjectNode_Left_%d_%d" : "ProjectNode_right_%d_%d", line, place));
    }

    unionbattle& war_;
    Value openingRecord_;
    double lastUpdate_ = 0;
    // The timer that opens the replay of the player's own duel, and the line of this duel.
    Timer ownDuelTimer_ = 0;
    int ownDuelLine_ = 0;
};
