// StageHost is a screen around the dialog of a stage: it opens the line-up for it, sweeps the stage, and begins
// its fights. The campaign is one, and the screen to which tasks and sources of items lead.
#pragma once

#include "scene/base/basescene.h"
#include "scene/embattle/embattleui.h"

class missionInfoUI;

class StageHost : public baseScene, public EmbattleHost {
public:
    using baseScene::baseScene;

    Node& embattleNode() override { return *this; }
    void showEmbattleUI(const Value& missionId);
    virtual void hideMissionInfoUI() {}                          // behind the line-up
    virtual void closeMissionInfoUI(const Value& missionId) = 0; // by its button
    virtual bool showsOneStage() const { return false; }         // alone, outside the campaign

    void sendShuaBenStart(const Value& missionId, double count);
    void sendShuaBenEnd(bool buy);

    void onEnter() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

protected:
    virtual void receive(const Value& packet);
    void refreshInfo(const Value& missionId = {});
    void removeLineUp();

    Weak<missionInfoUI> info_;
    Weak<embattleUI> lineUp_;

private:
    void swept(const Value& reply);
};
