// The small things around the expeditions' panel: its rules, who somebody on the way is, and a screen of its own.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class dailytask_desc : public baseUI {
public:
    explicit dailytask_desc(Node& scene);
    static void open();
};

// A hero, or a friend's main role, with the skill that he brings along.
class monster_role_info : public baseUI {
public:
    monster_role_info(Node& scene, const Value& roleId, const Value& skillId);
    static void open(const Value& roleId, const Value& skillId);
};

struct dailyTaskScene : baseScene {
    explicit dailyTaskScene(const Value& layout); // missing: the usual one
};
