#include "scene/worldboss/scene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/common/pollwhilevisible.h"
#include "scene/scenefun.h"
#include "scene/worldboss/battle_rukou_layer.h"
#include "scene/worldboss/rukou_layer.h"
#include "timeupdate/timeupdate.h"

namespace {

const screens::Registered<worldBossScene> registered("worldBossScene");

// Returns the player's records for all world bosses, with the number of the boss as the key.
Value playerRecords() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("WorldBoss").ensureRecord("data"); }

} // namespace

worldBossScene::worldBossScene() : baseScene("ui_worldboss/worldBoss_Scene")
{
    setName("worldBossScene");
    showCampBg();
    showDoors();
}

void worldBossScene::show(const Ref<bossPage>& page)
{
    if (page_)
        page_->remove();
    add(page).setVisible(true);
    page_ = page.get();
}

void worldBossScene::showDoors() { show(make<rukou_Layer>(*this)); }
void worldBossScene::showBoss(int boss) { show(make<battle_rukou_Layer>(*this, boss)); }

int worldBossScene::BossIndex() { return worldboss::bossOf(cfg("worldBossTime"), gTime.getServerTime()); }
worldboss::Window worldBossScene::window(int boss)
{
    return worldboss::windowOf(cfg("worldBossTime"), boss, gTime.getServerTime());
}
Value worldBossScene::rowOf(int boss) { return cfg("mercenary", boss); }
std::int64_t worldBossScene::heroId(int boss) { return boss == 1 ? 31019 : 31020; }
Value worldBossScene::playerRecord(int boss) { return playerRecords().ensureRecord(std::to_string(boss)); }

bool worldBossScene::boss_killed(int boss) { return bossInfo(boss).isRecord() && bossInfo(boss)["Hp"].number() <= 0; }
bool worldBossScene::activity_open(int boss) { return window(boss).contains(gTime.getServerTime()) && !boss_killed(boss); }

void worldBossScene::pollBoss(bossPage& page, std::function<int()> boss)
{
    constexpr double pollSeconds = 2;
    pollWhileVisible(
        page, pollSeconds, [boss] { return Value::record({{"cmd", CLI_WORLDBOSS_LOAD}, {"id", boss()}}); },
        [this, &page](const Value& reply) {
            if (!isSuccess(reply)) {
                if (!std::exchange(lastRequestFailed_, true))
                    sceneFun.toast("获取BOSS信息失败");
                return;
            }
            lastRequestFailed_ = false;
            bossInfo_[static_cast<int>(reply["id"].integer())] = reply;
            // Also updates the player's record for this boss. The server empties this record every day, so the stored
            // one may be from yesterday.
            if (reply["data"].isRecord())
                playerRecords().set(reply["id"].toText(), reply["data"]);
            page.refresh();
        });
}

// Handles the event that a boss has been killed. The event may arrive late, after a fight or on the next visit. It is
// ignored when the time for fighting this boss is over.
void worldBossScene::dispatchEvent(std::string_view name, const Value& data)
{
    if (name != "worldBossDie")
        return;
    const double time = data["time"].number();
    const int boss = static_cast<int>(data["id"].integer(worldboss::bossOf(cfg("worldBossTime"), time)));
    if (worldboss::windowOf(cfg("worldBossTime"), boss, time).closesAt < gTime.getServerTime())
        return;
    const bool own = data["killer"].id() != 0 && data["killer"] == gROLEDATA["UserID"];
    sceneFun.toast(own ? "世界BOSS倒在了你的手下，干得漂亮!" : "本轮世界BOSS已被击杀,下次继续努力吧!");
    if (!bossInfo(boss).isRecord())
        return;
    bossInfo_[boss] = bossInfo(boss).clone();
    bossInfo_[boss].set("Hp", 0);
    if (page_)
        page_->refresh();
}

SP& addBossFigure(Node& place, int boss)
{
    SP& figure = place.add(SP::create("ui_worldboss"));
    figure.setSkin(boss == 1 ? "wyw_you" : "fd_you");
    figure.setAnimation(0, "daiji", true);
    return figure;
}
