#include "timeupdate/dungeon_count_module.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/refill.h"
#include "timeupdate/timeupdate.h"

void DungeonCount::begin()
{
    gTime.registerMornitorFun("dungeonCountCheck", [this] { checkSPointsGeTime(); }, 1);
}

void DungeonCount::checkSPointsGeTime()
{
    const Value runs = gROLEDATA.needRecord("DataBuff").needRecord("ShuaBen"), before = runs["ShuaXinCount"];
    refill(runs, "ShuaXinCount", "ShuaXinCountTime", rule("shuaBenCountMax"), rule("pvecd") * 60, gTime.getServerTime());
    refill(gROLEDATA.needRecord("DataBuff").needRecord("KaoGu"), "Count", "LastTime", gPLAYER.getVipValue()["archaeologyMaxCount"].number(), rule("archaeologyCountAddTime") * 60,
        gTime.getServerTime());
    const Node* scene = gFun.scene->getCurScene();
    if (scene && !(runs["ShuaXinCount"] == before))
        gTime.registerEvent("dungenonTimeAdd", scene->name());
}
