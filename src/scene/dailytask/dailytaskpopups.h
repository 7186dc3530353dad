// Small parts around the panel of expeditions: its rules, a box about a member of a team, and a scene with only a
// background.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class dailytask_desc : public baseUI {
public:
    explicit dailytask_desc(Node& scene);
    static void open();
};

// Shows a hero or a friend's main role, with the skill that they use on expeditions.
class monster_role_info : public baseUI {
public:
    monster_role_info(Node& scene, const Value& roleId, const Value& skillId);
    static void open(const Value& roleId, const Value& skillId);
};

struct dailyTaskScene : baseScene {
    explicit dailyTaskScene(const Value& layout); // a missing value selects the default layout
};
