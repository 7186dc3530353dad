// The object `entrance` plays the opening story for a new role. The player's character is alone in town, is invited to
// join a team, sees this team die, wins together with the heroes who arrive then, and is brought home. `entrance` owns
// the record that all scenes of the story share, and it starts each scene and script. The server doesn't know about the
// story, so a player who closes the game before its end starts in the main city the next time.
#pragma once

#include "scene/battle/battlebase.h"

class IntroStory {
public:
    void start(); // called as soon as a new role has been created
    void enterfirstMainScene() const;
    void createBattle() const;
    void enterSecondMainScene() const;

    void startBossTalkScript(Node& battle) const { run("bossTalkScript", battle); }
    void startniuTouTalkScript(Node& battle) const { run("niutouTalk", battle); }
    void startPoltScript(Node& battle) const { run("plotScript", battle); }
    void startGameEndScript(Node& battle) const { run("gameEndScript", battle); }
    void startSecondMainSceneScript(Node& town) const { run("secondMainSceneScript", town); }

    // Sets the function that is called when the dying leader of the losing team has said his last words.
    void setNiutouTalkEndFun(std::function<void()> function) { niutouTalkEnd_ = std::move(function); }
    void NiutouTalkEndFun() const;

    const Value& data() const { return data_; }

private:
    static void run(std::string_view script, Node& battle);

    Value data_;
    std::function<void()> niutouTalkEnd_;
};

extern IntroStory entrance;

// Converts a team of IntroStory::data() to the members that a battle needs.
std::vector<BattleBase::Member> membersOf(const Value& team);

constexpr std::int64_t tutorialFairy = 2000;
