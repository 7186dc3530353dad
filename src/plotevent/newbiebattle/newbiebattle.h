// newBieBattle is the first battle of a new role, and tells one story whatever chance does: he comes
// late, sees a party fall to the dragon, takes over its leader's badge, and wins with four veterans whose
// ultimates he learns to call.
//
//   talk()            he arrives, the party storms past him, the boss mocks it
//   leaderFell()      its leader is thrown back to him and says his last words
//   changeMainRole()  from now on the player's role leads
//   cowTalkEnd()      he picks up the badge, and the boss comes for him
//   beatAwaySkill()   one blow brings him down, the next one the veterans: yrrShow()
//
// The scripts beside this file talk and guide; they call what is public here.
#pragma once

#include "scene/battle/modebattle.h"

class sdtMainUI;

class newBieBattle : public modeBattle {
public:
    explicit newBieBattle(const Value& record);

    void niutouGone(); // the leader's farewell is over: he fades, and his badge stays
    void healMainRole();
    void woundBoss(double percentLeft); // a moment later, when the ultimate that the player has called hits it
    sdtMainUI* controls() const; // null without pictures

protected:
    void step(double dt) override;
    void report(bool) override {} // the server knows nothing of this battle

private:
    void createControls();
    void createFakeMainRole();
    void showStart();

    void talk();
    void beginFight();
    void swallowParty();
    void leaderFell();
    void partyFalls();
    void lastWords();
    void changeMainRole();

    void dropItem();
    void cowTalkEnd();
    void moveToDrop();
    void showAchievement();
    void chengjiuEnd();

    void beatAwaySkill(std::int64_t skillId);
    void yrrShow();
    void firstUltimate();

    Ref<roleBase> boss, fakeMainRole, niutou;
    double mainRoleOffSet = 0;
    Vec2 mainRolePos;
    Weak<SP> drop;
    Weak<Node> achLayer;
    bool leaderFallen = false, left = false;
};
