// embattleUI is where the player chooses who fights beside him, and begins the fight. Whoever shows
// it is its host, and hands on the server's replies to its start requests.
//
//   embattle_ = &add(make<embattleUI>(*this, EmbattleFor{.missionId = 10101}));
//   embattle_->open();
//   ... in update(): if (embattle_) embattle_->receive(gNet.pdata);
#pragma once

#include "scene/base/baseui.h"
#include "scene/embattle/carry.h"
#include "scene/embattle/lineup.h"
#include "scene/embattle/simplepackui.h"

#include <map>

class BattleMap;
class roleBase;
class OldGodHeadAndSkill;

class EmbattleHost {
public:
    virtual ~EmbattleHost() = default;
    virtual Node& embattleNode() = 0;       // where it and its boxes are added
    virtual void hideEmbattleUI() = 0;      // back to what was shown before
    virtual void worldBossBegins() {}       // the server has agreed to the fight

    // One thing of the bag to take along. One box at a time.
    void showSimplePackUI(const Value& ids, const Value& chosen, std::function<void(const Value& id)> answer);
    void hideSimplePackUI();

private:
    Weak<simplePackUI> pack_;
};

// What the line-up is for; 0 or missing where it does not apply.
struct EmbattleFor {
    Value missionId, shiLianId, daliyTaskId, huanjingId, eventUid;
    Value data = Value::record(); // isDragonTemple, isunionBattle, unionBattle, worldBoss and what belongs to them
};

class embattleUI : public baseUI {
public:
    embattleUI(EmbattleHost& host, EmbattleFor purpose);

    void open() { showScaleEffect(&base()); }
    void setFramBgByType(int dungeonType);
    bool receive(const Value& packet); // true: it was an answer to this screen
    void update(double dt) override;
    void onEnter() override;

    void chooseCarried(Carry::Place place); // from the bag
    Value carried() const { return carry_.uids(); }

    // --- battlestart.cpp ---
    Value startRequest() const; // CLI_MISSION_START
    void sendMissionStart();
    void sendQiYuStart();
    void sendWorldBossStart();
    void sendUnionBattleStart();

private:
    Node& base() const { return childNode(*rootLayout(), "PanelBase"); }
    Node& part(std::string_view path) const;
    void showMap();
    void showTabs();
    void showList();
    void fillRow(Node& row, std::size_t number);
    void fillIcon(Node& icon, std::size_t entry);
    void tapped(std::size_t entry);
    void fillPlace(); // with the strongest who may come
    void changed();
    void showStand();
    void showForce();
    void showOldGod();
    void chooseOldGod();
    void save();
    void close() override;
    void go();
    void start();
    void refuse(std::string_view why);

    // --- battlestart.cpp ---
    void begin(const Value& reply);
    void beginEncounter();
    void beginWorldBoss(const Value& reply);
    void beginRaid(const Value& reply);
    void keepLineUp(); // in memory, unless a task says who fights

    EmbattleHost* host_;
    EmbattleFor for_;
    int taskType_ = 0;
    Value taskId_, task_;
    LineUp lineUp_;
    Carry carry_;
    int tab_ = 1;
    std::vector<Value> roster_; // records
    std::map<std::string, Ref<roleBase>> figures_; // by uid
    std::vector<Value> standing_;                  // as they are shown
    OldGodHeadAndSkill* god_ = nullptr;
    bool plotPlayed_ = false;
};
