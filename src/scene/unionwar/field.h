// The live battlefield: three lines, the duel at the head of each, and the way to watch it.
#pragma once

#include "scene/unionwar/unionbattle.h"

class union_battling_zhankuang : public baseUI {
public:
    union_battling_zhankuang(unionbattle& war, const Value& record);
    void update(double dt) override;

    // Shares of life in percent: the sample of this moment, or the last ones when a side has none for it.
    struct Lives {
        double own = 100, other = 100;
        bool ownOut = false, otherOut = false;
    };
    static Lives livesOf(const Value& line, double now);
    static bool hasDuel(const Value& data, int line); // two fight there, or somebody has fallen

private:
    void show(const Value& data);
    int showSide(const Value& side, int line, bool own, bool fighting); // gives how many stand
    void showLives(const Value& line, int number);
    void showState(const Value& line, int number);
    void watchOwn(const Value& data, int line);
    void touchBattle(int line);
    Node& field() const { return getChildByName("field"); }
    Node& head(int line, int place, bool own) const { return child(field(), format(own ? "ProjectNode_Left_%d_%d" : "ProjectNode_right_%d_%d", line, place)); }

    unionbattle& war_;
    Value opened_;
    double drawn_ = 0;
};
