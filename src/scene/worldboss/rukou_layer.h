// The page with two doors, one for each world boss. The door of a boss that does not come today is dark and locked.
#pragma once

#include "scene/worldboss/scene.h"

class rukou_Layer : public bossPage {
public:
    explicit rukou_Layer(worldBossScene& scene);
    void refresh() override;
    void update(double dt) override;

private:
    enum State { NotToday, Later, Soon, Open, Killed, Ended }; // `Soon`: the boss comes within 30 minutes
    State stateOf(int boss) const;
    Node& door(int boss) const;
    void showTimes(int boss);
    void updateDoor(int boss);
    void handleTap(int boss);
    void openExchange(int boss);
    void returnToCity();

    worldBossScene& scene_;
    double lastSecond_ = 0;
};
