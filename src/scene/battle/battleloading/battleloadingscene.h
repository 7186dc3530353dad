// battleLoadingScene is the loading screen before a battle. It waits for the event "dstScene", which names the battle.
// Then it loads the fighters' skeletons, one in each time step, and replaces itself with the battle.
#pragma once

#include "scene/base/basescene.h"

class battleLoadingScene : public baseScene {
public:
    battleLoadingScene();

    void dispatchEvent(std::string_view name, const Value& data) override;

    static std::string getDesc(); // returns a random tip

private:
    void beginLoadRes();
    void load(const Value& item);
    void UpatePercent();
    void open();

    Value resList; // `rolelist` ids of fighters whose skeletons are loaded, and names of tables that are loaded again
    std::size_t curIndex = 0;
    double percent = 0;
    std::string sceneFile;
    Value sceneData;
    bool ready = false;
};
