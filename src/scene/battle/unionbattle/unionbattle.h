// unionBattle is a guild's raid on a boss whose life is shared by all members: what one takes from
// it stays taken.
#pragma once

#include "scene/battle/wavebattle.h"

class unionBattle : public waveBattle {
public:
    explicit unionBattle(const Value& outInfo);

    bool counts(const roleBase& victim) const override { return &victim == boss_.get(); } // as the guild's ranking does
    const char* leavingCosts() const override { return "离开的话，次数不退，伤害也不算哦～"; }

protected:
    void report(bool won) override;
    void receive(const Value& packet) override;
    void adaptBoss(roleBase& boss, std::int64_t attribute) override;

private:
    void fell();

    Ref<roleBase> boss_; // kept, since its life is reported after its end, too
};
