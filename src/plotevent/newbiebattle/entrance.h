// entrance leads a new role through his first evening: he stands alone in town, is asked to join a
// party, sees it fall, wins with those who come after, and is brought home. It owns the one record that
// all these scenes share, and every change of scene and every script on the way begins here. The server
// knows nothing of it, so whoever closes the game meanwhile comes back into the city.
#pragma once

#include "scene/battle/battlebase.h"

class Entrance {
public:
    void start(); // right after a role has been made
    void enterfirstMainScene() const;
    void createBattle() const;
    void enterSecondMainScene() const;

    void startBossTalkScript(Node& battle) const { run("bossTalkScript", battle); }
    void startniuTouTalkScript(Node& battle) const { run("niutouTalk", battle); }
    void startPoltScript(Node& battle) const { run("plotScript", battle); }
    void startGameEndScript(Node& battle) const { run("gameEndScript", battle); }
    void startSecondMainSceneScript(Node& town) const { run("secondMainSceneScript", town); }

    // What follows the fallen leader's last words.
    void setNiutouTalkEndFun(std::function<void()> function) { niutouTalkEnd_ = std::move(function); }
    void NiutouTalkEndFun() const;

    const Value& data() const { return data_; }

private:
    static void run(std::string_view script, Node& battle);

    Value data_;
    std::function<void()> niutouTalkEnd_;
};

extern Entrance entrance;

// What the record says of a team, as battles take it.
std::vector<BattleBase::Member> membersOf(const Value& team);

constexpr std::int64_t guideSprite = 2000;
