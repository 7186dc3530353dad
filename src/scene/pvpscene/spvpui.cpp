/*
 * Runs the screen from the first offer of opponents to the line-up screen. The constructor
 * requests a free offer; flushDataListener() keeps the server's reply in opponentOffer_ and fills
 * the reels from it. The server has already chosen the opponent in that reply, so the moving light
 * only displays the choice. requestMatch() confirms the offer with the server, moveLight() runs
 * step by step to the chosen reel, and showMatch() opens the next screen. setrunend() locks the
 * controls while an offer is loading, the reels spin or the light moves.
 */
#include "scene/pvpscene/spvpui.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/common/shops/afford.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/arena_run_head.h"
#include "scene/pvpscene/embattle_compare.h"
#include "scene/pvpscene/formation_info.h"
#include "scene/pvpscene/lineupheads.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

SPvpUI::SPvpUI(pvpScene& arena) : baseUI("ui_pvp/l_spvpUI", &arena), arena_(arena)
{
    // Reels count from 0 in heads_, but from 1 in the layout, in the server's replies and in
    // lightReel().
    for (int reel = 0; reel < reelCount; ++reel) {
        heads_[reel] = &binding<arena_run_head>(childNode(part("Panel_run"), format("head%d", reel + 1)));
        heads_[reel]->panel().onTap([this, reel] { showLineUpOf(*heads_[reel]); });
    }
    child<Label>(part("cost"), "Text_chage_cost").setText(cfg("commondata", "arenaRefreshCost")["value"].toText());
    closedBy(getChildByName("Panel_main"), {"back"});
    part<Widget>("pipei").onTap([this] {
        BUTTON_SOUND();
        requestMatch();
    });
    part<Widget>("Button_change").onTap([this] {
        BUTTON_SOUND();
        buyNewOpponents();
    });
    initMyHead();
    sendFlushDataMess(false);
}

void SPvpUI::initMyHead()
{
    const Node& mine = part("mine");
    const Value role = gROLEDATA["RoleData"];
    arena_head& head = binding<arena_head>(childNode(mine, "player_head"));
    head.setDiamondPosCenter(false);
    head.showStanding(role, arena_.Rank);
    Label& name = child<Label>(mine, "Text_name");
    name.setText(role["RoleName"].toText());
    name.setColour(gCon.Role_qualityColor(role["QualityLv"].integer(1)));
    child<Label>(mine, "zhanli").setText(Value(std::floor(getPvpZhanli())).toText());
    showLineUp(childNode(mine, "Panel_formation"), "head_%d", role, ownArenaHeroes());
}

void SPvpUI::setrunend(bool enabled)
{
    for (const arena_run_head* head : heads_)
        head->panel().setTouchable(enabled);
    // The back button is locked too, so the player cannot leave by it in the middle of a spin or a
    // match.
    for (const char* button : {"pipei", "Button_change", "back"})
        setButtonEnable(part<Widget>(button), enabled);
}

// --- the possible opponents ---

void SPvpUI::buyNewOpponents()
{
    // The constant from gCon is the price if the table has no number. Only this path asks for a
    // paid offer.
    if (afford(OBJID::KEJIN, cfg("commondata", "arenaRefreshCost")["value"].number(gCon.ArenaFlushCost)))
        sendFlushDataMess(true);
}

void SPvpUI::sendFlushDataMess(bool paid)
{
    // Locks the screen until the reply is handled. Each way through flushDataListener() has to
    // unlock it again.
    setrunend(false);
    gNet.request(*this, Value::record({{"cmd", CLI_JINGJICHANG_SHUAXIN}, {"money", paid ? 1 : 0}}),
        [this, paid](const Value& reply) { flushDataListener(reply, paid); });
}

void SPvpUI::flushDataListener(const Value& reply, bool paid)
{
    constexpr std::int64_t seasonEndsResult = 3, unchangedResult = 5;
    const Value others = reply["data"];
    const auto chosen = reply["rand"].integer();
    // Result 5 also carries a usable offer. The chosen number counts from 1 and must point to a
    // reel that has an opponent: with three opponents, 4 is refused although there are five reels.
    // After a refusal the earlier offer stays valid. The player is told only if the request was a
    // paid one.
    if ((!isSuccess(reply) && resultOf(reply) != unchangedResult) || chosen < 1
        || chosen > std::min<std::int64_t>(reelCount, static_cast<std::int64_t>(others.size()))) {
        if (paid)
            sceneFun.toast(resultOf(reply) == seasonEndsResult ? "赛季结算中，请稍后再来" : "没能换到新对手");
        return setrunend(true);
    }
    opponentOffer_ = reply;
    for (int reel = 0; reel < reelCount; ++reel) {
        // An offer may hold fewer opponents than there are reels; the remaining reels are hidden.
        heads_[reel]->node().setVisible(reel < static_cast<int>(others.size()));
        heads_[reel]->showPlayer(others[reel]);
    }
    if (!paid)
        return setrunend(true);
    constexpr double delaySeconds = 0.35; // every other reel starts this much later
    // Reels 1 and 3 start at once, and reels 0, 2 and 4 after the delay. Only reel 0, one of the
    // late ones, gets the callback that unlocks the screen, so this happens once.
    for (int reel = 0; reel < reelCount; ++reel)
        heads_[reel]->node().after(reel % 2 ? 0 : delaySeconds, [this, reel] {
            heads_[reel]->spin(reel == 0 ? std::function<void()>([this] { setrunend(true); }) : nullptr);
        });
}

void SPvpUI::showLineUpOf(const arena_run_head& reel)
{
    if (reel.userId().isNull())
        return;
    BUTTON_SOUND();
    gNet.request(*this, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", reel.userId()}}),
        [this](const Value& reply) {
            if (isSuccess(reply))
                arena_.add(make<Formation_info>(reply), LOCAL_ZORDER_SCENE_UI_TOP).showScaleEffect();
        });
}

// --- choosing an opponent ---

void SPvpUI::requestMatch()
{
    // There is no offer yet if the first request failed. The button then fetches one, and the
    // player has to tap again to be matched.
    if (!opponentOffer_.isRecord())
        return sendFlushDataMess(false);
    // Kept for the animation and for showMatch(). It counts from 1, hence the - 1 wherever it is
    // used as an index.
    opponentReel_ = static_cast<int>(opponentOffer_["rand"].integer());
    gNet.request(*this,
        Value::record({{"cmd", CLI_JINGJICHANG_PIPEI}, {"id", opponentOffer_["data"][opponentReel_ - 1]["UserID"]},
            {"hash", opponentOffer_["hash"]}}),
        [this](const Value& reply) {
            if (!isSuccess(reply))
                // The request fails if the season has ended in the meantime. The player then gets other possible
                // opponents.
                return sendFlushDataMess(false);
            // Nothing unlocks the controls after this, because the light ends in showMatch(),
            // which leads on to the next screen.
            setrunend(false);
            moveLight(0);
        });
}

void SPvpUI::lightReel(int reel)
{
    for (int other = 1; other <= reelCount; ++other)
        heads_[other - 1]->setSp1IsVisible(other == reel);
}

// Moves the light over the reels with the possible opponents: four fast rounds, a slow one, and then on to the chosen
// opponent.
void SPvpUI::moveLight(int step)
{
    // With five reels, steps 0 to 19 are fast, 20 to 24 slow, and those from 25 on the slowest.
    // For opponent 3 the light stops at step 25 + 3 - 1 = 27, and 27 % 5 + 1 is reel 3 again.
    constexpr int slow = 4 * reelCount, last = 5 * reelCount;
    constexpr double slowTime = 0.2, lastTime = 0.3;
    lightReel(step % reelCount + 1);
    // In the fast rounds, only every second step makes a sound.
    if (step >= slow || step % 2 == 0)
        TICK_SOUND();
    if (step == last + opponentReel_ - 1)
        return showMatch();
    // The wait is chosen by the step that comes next, so the slowing down begins with the move to
    // step 20.
    after(step + 1 < slow ? 0 : step + 1 < last ? slowTime : lastTime, [this, step] { moveLight(step + 1); });
}

void SPvpUI::showMatch()
{
    constexpr double shineSeconds = 1.2, fadeSeconds = 0.2;
    const Node& reel = heads_[opponentReel_ - 1]->panel();
    lightReel(0);
    STAR_SOUND(3);
    SP::playOnce(heads_[opponentReel_ - 1]->panel(), "ui_0489", "1", childNode(reel, "Node_spine_pos").position(), 2);
    // The loop variable hides the method of the same name, which is why the call needs this->.
    for (const char* part : {"Image_2", "Panel_run"})
        this->part(part).run(sequence({delay(shineSeconds), together({scaleTo(fadeSeconds, 0), fadeOut(fadeSeconds)})}));
    // Waits until the shine and the fading are both over, 1.4 s in all. The opponent is stored in
    // gROLEDATA before the next screen is created.
    after(shineSeconds + fadeSeconds, [this] {
        const Value opponent = opponentOffer_["data"][opponentReel_ - 1]["UserID"];
        gROLEDATA.ensureRecord("DataBuff").ensureRecord("JingJiChang").set("LastSelect", opponent);
        arena_.enter(make<Embattle_compare>(arena_, opponent));
    });
}
