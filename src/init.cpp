#include "init.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "plotevent/simulate/simnetfun.h"
#include "progress/registerrules.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/regeneration.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "rules/worldboss.h"
#include "scene/activity/activemodule.h"
#include "scene/chat/chat_data_process.h"
#include "scene/loadcfg/loadcfgscene.h"
#include "scene/recharge/chargemodule.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"
#include "sdkplatform/platformbase.h"
#include "timeupdate/timeupdate.h"
#include "tools/logtools.h"
#include "tools/soundfunc.h"

#include "engine/director.h"
#include "engine/layout.h"
#include "engine/picture.h"

namespace {

bool isSetUp = false, isInBackground = false, pausedBefore = false;

} // namespace

void setUpGame()
{
    isSetUp = true;
    gLocal.open(); // reads the local settings again, because the update may have changed them
    applyLogSwitches();
    gFun.scene = &sceneFun;
    registerRules();
    registerReceiveModules();
    SP::addToLayouts();
    gSDK.choose();
    gFun.charge = &gCharge;
    gFun.activity = &activeModule;
    gFun.taskPanel = &task_data;
    gFun.chat = &chat_data_process;
    gFun.plotEvent = &plotEventFunc;
    gFun.simNet = &simNet;
}

void initGame()
{
    // The update may have replaced layouts, pictures and skeletons that its own screens had already loaded, so the old
    // ones are removed from memory.
    clearLayoutCache();
    pictures().clearCache();
    Skeleton::clearCache();
    setUpGame();
    director().replace(make<loadcfgScene>());
}

// --- background and foreground ---
// These functions do nothing before setUpGame(), so that an update continues in the background.

void applicationDidEnterBackground()
{
    if (!isSetUp)
        return;
    if (gPLAYER.isInit())
        callAndLogErrors("notifications", nullptr, caluTimeAndPushMessage);
    if (!std::exchange(isInBackground, true))
        pausedBefore = director().paused();
    director().setPaused(true);
    gSound.pause();
}

void applicationWillEnterForeground()
{
    if (!isSetUp)
        return;
    if (std::exchange(isInBackground, false))
        director().setPaused(pausedBefore); // a battle that the player has paused stays paused
    gSound.resume();
    if (!gPLAYER.isInit())
        return;
    gNet.StopTimeTask();
    if (gNet.IsConnect())
        gNet.SendPack(Value::record({{"cmd", CLI_SERVERTIME_UPDATE}}));
}

void applicationOnDestroy() {}

// --- notifications ---

namespace {

Value tasks = Value::list();

void addNotification(double seconds, double once, int hour, int minute, std::string_view title, std::string_view text)
{
    tasks.push(Value::record({{"time", seconds}, {"onlytime", once}, {"hour", hour}, {"minute", minute},
        {"title", title}, {"text", text}}));
}

// Adds a notification that is shown once. The delay is at least one second, because 0 would mean a daily notification.
void notifyAfter(double seconds, std::string_view title, std::string_view text)
{
    BuildTimeTask(std::max(1.0, seconds), true, title, text);
}

bool isNotificationEnabled(std::string_view setting)
{
    return gLocal.getCommParam({"SystemPushMessageConfig", setting}).boolean();
}

// Returns the seconds until the next world boss; 0 while there is one, -1 if none is planned.
double secondsUntilWorldBoss()
{
    const double now = gTime.getServerTime();
    const worldboss::Window next = worldboss::nextWindow(cfg("worldBossTime"), now);
    return next.boss == 0 ? -1 : std::max(0.0, next.opensAt - now);
}

} // namespace

const Value& pushTasks() { return tasks; }

void BuildTimeTask(double seconds, bool once, std::string_view title, std::string_view text)
{
    logInfo("push", "notification in %s s: %s", seconds, text);
    addNotification(seconds, once ? seconds : 0, 0, 0, title, text);
}

void BuildDateTask(int hour, int minute, std::string_view title, std::string_view text)
{
    addNotification(0, 0, hour, minute, title, text);
}

void caluTimeAndPushMessage()
{
    using System = OPEN_SYSTEM_LEVEL_TYPE;
    constexpr double minute = 60, morning = 9 * 3600; // 9 o'clock, so that no notification comes at night
    const Value buff = gROLEDATA["DataBuff"];
    const double now = gTime.getServerTime();
    tasks = Value::list();
    const auto whenFull = [&](std::string_view setting, int system, double seconds, std::string_view title,
                              std::string_view text) {
        // No notification is needed if all attempts have regenerated already (0 seconds).
        if (isNotificationEnabled(setting) && isCanClickSystemByType(system) && seconds > 0)
            notifyAfter(seconds, title, text);
    };
    whenFull("config_power_notify", System::TRIALS,
        secondsUntilFull(buff["ShiLian"], "TiaoZhanCount", "LastTime",
            cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number(), rule("power_re_time") * minute, now,
            rule("power_re_value")),
        "体力", "体力已回满，远征之旅再次起航！");
    whenFull("config_jingjichang_notity", System::ARENA,
        buff["JingJiChang"]["Points"].number() > 0 ? TimeUtil::secondsUntilMidnight(now) + morning : 0,
        "竞技场", "竞技场次数已回满，新的挑战在等着您！");
    whenFull("config_kaogu_notity", System::KAOGU,
        secondsUntilFull(buff["KaoGu"], "Count", "LastTime", gPLAYER.getVipValue()["archaeologyMaxCount"].number(),
            rule("archaeologyCountAddTime") * minute, now),
        "考古", "您当前的考古次数已回满，欢迎回来探寻伟大的遗迹哦！");
    if (isNotificationEnabled("config_restaurant_notify") && isCanClickSystemByType(System::RESTAURANT_CHEN)
        && gFun.refreshNodes->isOn(MOD_TILI_ACTIVITY))
        notifyAfter(1, "餐厅", "新的大餐免费推出了，欢迎品尝！");
    if (const double cooldown = buff["tuiJian"][0]["LengQueTime"].number() - now;
        isNotificationEnabled("config_store_flush_notify") && cooldown > 0)
        notifyAfter(cooldown, "推荐商品", "现在商店里的推荐商品正在免费促销，快去shopping吧！");
    if (const double boss = secondsUntilWorldBoss(); boss >= 0 && isOpenBySystemType(System::WORLD_BOSS))
        notifyAfter(boss, "世界BOSS", "世界BOSS已开启！");
    gNet.PushTimeTask(tasks);
}
