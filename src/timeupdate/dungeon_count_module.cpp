#include "timeupdate/dungeon_count_module.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "timeupdate/timeupdate.h"

#include <cmath>

void DungeonCount::begin()
{
    gTime.registerMornitorFun("dungeonCountCheck", [this] { checkSPointsGeTime(); }, 1);
}

void DungeonCount::checkSPointsGeTime()
{
    const Value runs = gROLEDATA.needRecord("DataBuff").needRecord("ShuaBen");
    const double period = rule("pvecd") * 60;
    if (const double since = runs["ShuaXinCountTime"].number(); since > 0) {
        left_ = std::max(1.0, period - std::floor(gTime.getServerTime() - since)); // what is due comes now
        runs.set("ShuaXinCountTime", 0);
    }
    const auto grows = [&runs] { return runs["ShuaXinCount"].number() < rule("shuaBenCountMax"); };
    if (left_ > 0 && --left_ <= 0 && grows()) {
        runs.add("ShuaXinCount", 1);
        if (const Node* scene = gFun.scene->getCurScene())
            gTime.registerEvent("dungenonTimeAdd", scene->name());
    }
    if (left_ <= 0 && grows())
        left_ = period;
}
