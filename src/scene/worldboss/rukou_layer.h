// The two doors: whose day it is stands in the light.
#pragma once

#include "scene/worldboss/scene.h"

class rukou_Layer : public bossPage {
public:
    explicit rukou_Layer(worldBossScene& scene);
    void refresh() override;
    void update(double dt) override;

private:
    enum State { Elsewhere, Later, Soon, Open, Fallen, Over }; // elsewhere: it is another day's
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
