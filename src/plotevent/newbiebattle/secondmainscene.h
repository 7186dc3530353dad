// secondMainScene is the town after the first battle. The four heroes who have helped the player in this battle say
// goodbye, and the tutorial fairy appears. All characters have the same positions as in the main city, which opens
// next, so that the player sees no change.
#pragma once

#include "scene/base/basescene.h"

#include "engine/sound.h"

class BattleMap;
class roleBase;

class secondMainScene : public baseScene {
public:
    explicit secondMainScene(const Value& record);

    void onEnter() override;
    void onExit() override;

    roleBase* findRole(std::int64_t rolelistId) const;
    void createAngle();
    void jumpToMainScene();

    Value data;
    Ref<roleBase> mainRole;

private:
    void place(const Ref<roleBase>& role, Vec2 at);

    std::vector<Ref<roleBase>> figures_;
    BattleMap* map_ = nullptr;
    sound::Handle streetSound_ = sound::none;
    bool begun_ = false;
};
