// battleLoadingScene is seen on the way into a battle. It waits for the event "dstScene" with the
// battle to open, makes its figures ready, one each step, and gives way to it.
#pragma once

#include "scene/base/basescene.h"

class battleLoadingScene : public baseScene {
public:
    battleLoadingScene();

    void dispatchEvent(std::string_view name, const Value& data) override;

    static std::string getDesc(); // one of the tips, by chance

private:
    void beginLoadRes();
    void load(const Value& item);
    void UpatePercent();
    void open();

    Value resList; // ids of figures, and names of tables that are read again
    std::size_t curIndex = 0;
    double percent = 0;
    std::string sceneFile;
    Value sceneData;
    bool ready = false;
};
