/*
 * Once a second, brings the counts of dungeon runs and digs up to date through refill(), and
 * registers an event for the screen if a count has changed.
 */
#include "timeupdate/dungeon_count_module.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "rules/regeneration.h"
#include "timeupdate/timeupdate.h"

void DungeonCount::begin()
{
    gTime.registerMornitorFun("dungeonCountCheck", [this](double) { checkSPointsGeTime(); }, 1);
}

void DungeonCount::checkSPointsGeTime()
{
    // `hadRuns` keeps the count from before refill(), which changes the record itself. Without it,
    // the comparison below could not detect a change.
    const Value runs = gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShuaBen"), hadRuns = runs["ShuaXinCount"];
    refill(runs, "ShuaXinCount", "ShuaXinCountTime", rule("shuaBenCountMax"), rule("pvecd") * 60, gTime.getServerTime());
    const Node* scene = gFun.scene->getCurScene();
    if (scene && !(runs["ShuaXinCount"] == hadRuns))
        gTime.registerEvent("dungenonTimeAdd", scene->name());

    const Value digs = gROLEDATA.ensureRecord("DataBuff").ensureRecord("KaoGu"), hadDigs = digs["Count"];
    refill(digs, "Count", "LastTime", gPLAYER.getVipValue()["archaeologyMaxCount"].number(),
        rule("archaeologyCountAddTime") * 60, gTime.getServerTime());
    if (!(digs["Count"] == hadDigs))
        gTime.registerEvent("updateAllButton", "mainScene");
}
