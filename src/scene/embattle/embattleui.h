// embattleUI is the line-up screen. The player chooses the heroes for a fight here, and starts the fight. The screen
// that shows it is its host, and has to pass the server's packets to receive(), unless the fight takes place later, as
// in a guild war.
//
//   embattle_ = &add(make<embattleUI>(*this, EmbattlePurpose{.missionId = 10101}));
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
    virtual Node& embattleNode() = 0;       // parent of the line-up and its boxes
    virtual void hideEmbattleUI() = 0;      // closes the line-up
    virtual void worldBossBegins() {}       // called when the server has accepted the fight
    virtual void saveWarLineUp(const Value& /*heroes*/) {} // sends the line-up for the guild war to the server

    // Opens a box in which the player chooses an item from the bag for the fight. Does nothing if a box is open.
    void showSimplePackUI(const Value& ids, const Value& chosen, std::function<void(const Value& id)> chosenItem);
    void hideSimplePackUI();

private:
    Weak<simplePackUI> pack_;
};

// Tells for which fight the line-up is made. `missionId` is the id of the stage. If the fight belongs to a trial, a
// daily task, a dream or an encounter, its id is in `shiLianId`, `daliyTaskId`, `huanjingId` or `eventUid`. Ids that do
// not apply are 0 or missing.
struct EmbattlePurpose {
    Value missionId, shiLianId, daliyTaskId, huanjingId, eventUid;
    // For some kinds of fights, `data` has a flag that is true: isDragonTemple, isunionBattle (guild war), unionBattle
    // (guild raid) or worldBoss. It then also has the values that this kind of fight needs, such as the mapId of a
    // guild raid.
    Value data = Value::record();
};

class embattleUI : public baseUI {
public:
    embattleUI(EmbattleHost& host, EmbattlePurpose purpose);

    void open() { showScaleEffect(&base()); }
    void setFramBgByType(int dungeonType);
    // Starts the fight after the server has accepted it. Returns true if the packet was a reply to this screen.
    bool receive(const Value& packet);
    void update(double dt) override;
    void onEnter() override;

    void chooseCarriedItem(CarriedItems::Place place); // opens the box with the items that fit this slot
    Value carriedUids() const { return carry_.uids(); }

    // --- defined in battlestart.cpp ---
    Value startRequest() const; // returns the request CLI_MISSION_START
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
    void toggleMember(std::size_t entry);
    void addStrongestHero(); // adds the strongest hero who can join
    void updateTeam();
    void showFigures();
    void showForce();
    void showOldGod();
    void chooseOldGod();
    void activateOldGod(std::int64_t god);
    void save();
    void close() override;
    void confirmStart();
    void start();
    void refuse(std::string_view reason);

    // --- defined in battlestart.cpp ---
    void begin(const Value& reply);
    void beginEncounter();
    void beginWorldBoss(const Value& reply);
    void beginRaid(const Value& reply);
    void storeLineUp(); // uses this line-up for the campaign, too, unless the player fights for a task

    EmbattleHost* host_;
    EmbattlePurpose purpose_;
    int taskType_ = 0;
    Value taskId_, task_;
    LineUp lineUp_;
    CarriedItems carry_;
    int tab_ = 1;
    std::vector<Value> listedHeroes_; // records of the heroes that the list shows
    std::size_t knownHeroes_ = 0; // number of heroes that the player had when the list was last sorted
    std::map<std::string, Ref<roleBase>> figures_; // the heroes' figures, by uid
    std::vector<Value> shownMembers_;                  // uids of the shown figures, by slot of the line-up
    OldGodHeadAndSkill* god_ = nullptr;
    bool plotPlayed_ = false;
};
