// newBieBattle is the first battle of a new role. It always tells the same story, whatever happens by chance: the
// player's character arrives late, sees a team lose against the dragon, takes over the badge of its leader, and wins
// together with four veterans, whose ultimate skills the player learns to use. These methods follow each other:
//
//   talk()             the character arrives, the team runs past it and attacks, the boss mocks the team
//   throwLeaderBack()  the leader is thrown back to the character and says his last words
//   changeMainRole()   from now on, the player's character is the main role
//   cowTalkEnd()       the character picks up the badge, and the boss attacks it
//   beatAwaySkill()    the boss's first skill hits the character; its next skill leads to yrrShow()
//   yrrShow()          the veterans arrive
//
// The dialogues and tutorials are in scripts.h. They call the public methods.
#pragma once

#include "scene/battle/modebattle.h"

class sdtMainUI;

class newBieBattle : public modeBattle {
public:
    explicit newBieBattle(const Value& record);

    void niutouGone(); // makes the leader disappear after his last words; his badge remains
    void healMainRole();
    // Lowers the boss's health to this percentage after 2 seconds, when the ultimate skill that a hero has just started
    // hits the boss.
    void woundBoss(double percentLeft);
    sdtMainUI* controls() const; // null if the battle runs without pictures

protected:
    void step(double dt) override;
    void report(bool) override {} // this battle is not reported to the server

private:
    void createControls();
    void createFakeMainRole();
    void showStart();

    void talk();
    void beginFight();
    void swallowParty();
    void throwLeaderBack();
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
    bool isLeaderDead = false, left = false;
};
