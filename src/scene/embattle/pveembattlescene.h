// pveEmbattleScene shows the line-up for fights that begin outside the campaign: trials, dreamland,
// encounters, tasks, guild raids and the world boss.
#pragma once

#include "scene/base/basescene.h"
#include "scene/embattle/embattleui.h"

class pveEmbattleScene : public baseScene, public EmbattleHost {
public:
    // `with` is a record with the fields of EmbattlePurpose.
    explicit pveEmbattleScene(const Value& with);

    Node& embattleNode() override { return *this; }
    void hideEmbattleUI() override;
    void worldBossBegins() override;
    void update(double dt) override;
    void onEnter() override;
    void onCleanup() override;

private:
    EmbattlePurpose purpose_;
    Weak<embattleUI> lineUp_;
    Value savedTeam_; // the campaign's line-up while that for the world boss is open; missing in all other fights
};
