// The page with two doors, one for each world boss. The door of a boss that does not come today is dark and locked.
#pragma once

#include "scene/worldboss/scene.h"

class rukou_Layer : public bossPage {
public:
    explicit rukou_Layer(worldBossScene& scene);
    void refresh() override;
    void update(double dt) override;

private:
    enum State { Elsewhere, Later, Soon, Open, Fallen, Over }; // `Elsewhere`: the boss does not come today
    State stateOf(int boss) const;
    Node& door(int boss) const;
    void writeTimes(int boss);
    void show(int boss);
    void touch(int boss);
    void exchange(int boss);
    void leave();

    worldBossScene& scene_;
    double second_ = 0;
};
