#include "timeupdate/dungeon_count_module.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/refill.h"
#include "timeupdate/timeupdate.h"

void DungeonCount::begin()
{
    gTime.registerMornitorFun("dungeonCountCheck", [this] { checkSPointsGeTime(); }, 1);
    gTime.registerMornitorFun("checkDigs", [this] { checkDigs(); }, 1);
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

void DungeonCount::checkDigs()
{
    const Node* scene = gFun.scene->getCurScene();
    if (!scene || scene->name() == "digScene") // there the server is asked
        return;
    const Value digs = gROLEDATA.needRecord("DataBuff").needRecord("KaoGu"), before = digs["Count"];
    refill(digs, "Count", "LastTime", gPLAYER.getVipValue()["archaeologyMaxCount"].number(), rule("archaeologyCountAddTime") * 60, gTime.getServerTime());
    if (!(digs["Count"] == before))
        gTime.registerEvent("updateAllButton", "mainScene");
}
