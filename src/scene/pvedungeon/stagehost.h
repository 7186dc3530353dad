// StageHost is the base class of screens that show the dialog of a stage (missionInfoUI). It opens the line-up, and
// sends the requests for sweeps and fights. There are two such screens: the campaign, and mission_info_scene, which
// shows a single stage for a task or for an item that can be found there.
#pragma once

#include "scene/base/basescene.h"
#include "scene/embattle/embattleui.h"

class missionInfoUI;

class StageHost : public baseScene, public EmbattleHost {
public:
    using baseScene::baseScene;

    Node& embattleNode() override { return *this; }
    void showEmbattleUI(const Value& missionId);
    virtual void hideMissionInfoUI() {}                          // called when the line-up opens
    virtual void closeMissionInfoUI(const Value& missionId) = 0; // called by the dialog's close button
    virtual bool showsOneStage() const { return false; }         // true for the screen that shows a single stage

    // Requests a sweep: the player gets the rewards of `count` victories in this stage without fighting.
    void sendShuaBenStart(const Value& missionId, double count);
    // Ends the waiting time after a sweep (several victories that are granted without fights). `buy` is true if the
    // player ends it early, which may cost diamonds.
    void sendShuaBenEnd(bool buy);

    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

protected:
    virtual void receive(const Value& packet);
    void refreshInfo(const Value& missionId = {});
    void removeLineUp();

    Weak<missionInfoUI> info_;
    Weak<embattleUI> lineUp_;

private:
    void handleSweep(const Value& reply);
};
