/*
 * Fetches the war's stage from the server and shows the matching sub-page. Replies to the poll, to
 * the request at the end of a stage and to the one after a saved line-up go through recBackData(),
 * which keeps the newest valid record. A record of the step on display goes to updatePage(), while
 * one of another step first opens a box that the player must confirm. The two pages for an
 * eliminated guild need a second request before they can be filled. Below that are the player's
 * line-up for the war and the bracket.
 */
#include "scene/unionwar/unionbattle.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/common/pollwhilevisible.h"
#include "scene/scenefun.h"
#include "scene/unionwar/bracket.h"
#include "scene/unionwar/joining.h"
#include "scene/unionwar/rounds.h"
#include "scene/unionwar/signup.h"
#include "scene/unionwar/titlebar.h"
#include "timeupdate/timeupdate.h"

namespace {

const screens::Registered<unionbattle> registered("unionbattle");
constexpr int bracketTag = 2132;

const Value stageRequest = Value::record({{"cmd", CLI_UNION_BATTLE_STAGE}});
// Stage 4 in round 1 gives 41, and stage 5 in round 1 gives 51. Steps compare in the order of the
// war as long as the round stays below 10.
int stepOf(const Value& record) { return static_cast<int>(record["stage"].integer() * 10 + record["round"].integer()); }

} // namespace

unionbattle::Page unionbattle::pageFor(const Value& record)
{
    enum { Resting = 1, SigningUp, MembersJoin, Prepares, LinesUp, Fights, IsSettled };
    const Value data = record["data"];
    // A plain number in place of the guild's data means that the guild isn't in the war, so this
    // comes before the stage is looked at.
    if (data.isNumber())
        return Page::NotParticipating;
    switch (record["stage"].integer()) {
    case Resting: return Page::LastBracket;
    case SigningUp: return Page::SignUp;
    case MembersJoin: return Page::Joining;
    // A missing istaotai falls back to 1 here and counts as eliminated.
    case Prepares: return record["istaotai"].integer(1) == 0 ? Page::Preparing : Page::Out;
    case LinesUp:
        if (record["istaotai"].integer() == 1)
            return Page::Out;
        return !data.isRecord() ? Page::None : data["enemyId"].id() == 0 ? Page::NoEnemy : Page::ArrangingLines;
    case Fights:
        // Elimination is checked before promotion, so a record with both flags shows the guild as
        // out.
        if (data["eliminate"].integer() == 1)
            return data["round"].integer() == 1 ? Page::OutInFirstRound : Page::Out;
        return data["promotion"].integer() == 1 ? Page::NoEnemy : Page::Fighting;
    case IsSettled: return Page::Settled;
    default: return Page::None;
    }
}

unionbattle::unionbattle(Node* scene) : unionPage("ui_union/union_battle", scene)
{
    constexpr double pollSeconds = 5;
    pollWhileVisible(
        *this, pollSeconds, [] { return stageRequest.clone(); }, [this](const Value& reply) { recBackData(reply); });
}

void unionbattle::getUnionBattleinfo()
{
    gNet.request(*this, stageRequest, [this](const Value& reply) { recBackData(reply); }, GameConnection::withoutLock);
}

double unionbattle::nextSignUp() const
{
    // 208800 seconds, so if the war begins on a Monday at 0:00, the next sign-up is on Wednesday
    // at 10:00.
    constexpr double secondsUntilSignUp = 2 * 86400 + 10 * 3600;
    return newestRecord_["battleBeginTime"].number() + secondsUntilSignUp;
}

void unionbattle::update(double dt)
{
    unionPage::update(dt);
    if (!waitsForEnd_ || !visibleInTree() || gTime.getServerTime() < stageEnd_)
        return;
    // Cleared before the request, as otherwise each frame until the reply would send another one.
    // While the page is hidden the flag stays set, and the request follows when the page is
    // visible again.
    waitsForEnd_ = false;
    getUnionBattleinfo();
}

void unionbattle::recBackData(const Value& record)
{
    if (!isSuccess(record)) // after an error, the last valid record stays in use
        return;
    // Stored even if the player hasn't confirmed the new stage yet, so unionBattleData() can be
    // ahead of the page on display.
    newestRecord_ = record;
    // The server sends the seconds that are left. With 90 left at server time 1000, the stage ends
    // at 1090.
    stageEnd_ = gTime.getServerTime() + record["stageEndTime"].number();
    waitsForEnd_ = record["stageEndTime"].number() > 0;
    // Each record of the war also contains the state of the player's reward. It changes, for example, when the player
    // joins the war or when the guild has been eliminated.
    if (const Value reward = record["warReward"];
        !reward.missing() && guild().isRecord() && !(reward == guild()["warReward"])) {
        guild().set("warReward", reward);
        guildScene().updateMarks();
    }
    const int step = stepOf(record);
    // 0 means that no record has been shown yet. The first one is taken over without asking the
    // player.
    if (shownStep_ == 0)
        shownStep_ = step;
    if (shownStep_ == step)
        return updatePage(record);
    // Polling keeps delivering records of the new stage while the box is open, and they must not
    // stack up more boxes.
    if (changeBox_)
        return;
    const Ref<PromptBox> box = suer_cancel_box("已进入下个阶段，请点击确定刷新当前界面！");
    box->changeBtn(true);
    box->noClose();
    // The box holds this callback, so it captures a plain pointer. A Ref would make the box keep
    // itself alive.
    box->setSureCallback([this, step, box = box.get()] {
        shownStep_ = step; // if the war has continued since then, the next record opens another box
        getUnionBattleinfo();
        // An open bracket belongs to the stage that has just ended.
        guildScene().removeChildren(bracketTag);
        box->close();
    });
    changeBox_ = Weak<Node>(box.get());
    guildScene().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

// Creates the page for the war's stage in `record`. If stage, round and page are the same as before, only updates the
// page.
void unionbattle::updatePage(const Value& record)
{
    const Page page = pageFor(record);
    // The tag holds the step for which the sub-page was built. Comparing the page alone isn't
    // enough: from 61 to 62 it stays Fighting, but must be built again for the new round.
    const bool changed = pageParent().tag() != shownStep_ || page != shownPage_;
    pageParent().setTag(shownStep_);
    if (!changed) {
        // Null while requestResults() still waits for its reply, and for Page::None.
        if (page_)
            page_->updateRecord(record);
        return;
    }
    shownPage_ = page;
    // Reset before the children go, so that it doesn't point to a removed page. requestResults()
    // also reads null as "not filled yet".
    page_ = nullptr;
    pageParent().removeChildren();
    if (page != Page::LastBracket && page != Page::None)
        addPage<union_battle_jieduan>(record);
    // These two pages are built from the reply to another command, not from the stage record.
    // Until it arrives, the title bar stands alone.
    if (page == Page::Out || page == Page::OutInFirstRound)
        requestResults(page);
    else
        showPage(page, record);
}

void unionbattle::requestResults(Page page)
{
    gNet.request(*this, Value::record({{"cmd", CLI_UNION_BATTLE_MY_INFO}}), [this, page](const Value& reply) {
        // Drops a late reply if another page has been chosen meanwhile, or if an earlier reply has
        // already filled this one. Two can be under way when the guild is out in two successive
        // steps.
        if (shownPage_ != page || page_)
            return;
        if (!isSuccess(reply)) {
            // Forgets the shown page, so that the next record from the server creates it again and repeats this
            // request.
            shownPage_ = Page::None;
            return;
        }
        showPage(page, reply);
    });
}

void unionbattle::showPage(Page page, const Value& record)
{
    switch (page) {
    case Page::LastBracket: page_ = &addPage<union_battle_pre_zhankuang>(record); return;
    case Page::SignUp:
    case Page::NotParticipating: page_ = &addPage<union_battle_baoming>(record); return;
    case Page::Joining: page_ = &addPage<union_battle_baoming_canzhan>(record); return;
    case Page::Preparing:
    case Page::NoEnemy: page_ = &addPage<union_battle_zhunbei_item_first>(record); return;
    case Page::ArrangingLines: page_ = &addPage<union_battle_buzhen>(record); return;
    case Page::Fighting: page_ = &addPage<union_battle_zhandou_item_second>(record); return;
    case Page::OutInFirstRound: page_ = &addPage<union_battle_zhandou_item_first>(record); return;
    case Page::Out: page_ = &addPage<union_battle_zhunbei_item_second>(record); return;
    case Page::Settled: page_ = &addPage<union_battle_jiesuan_item>(record); return;
    case Page::None: return;
    }
}

// --- the player's heroes ---

void unionbattle::join()
{
    // Joining and saving share one command: type 1 joins, and type 2 in saveWarLineUp() changes
    // the heroes.
    gNet.request(*this,
        Value::record({{"cmd", CLI_UNION_BATTLE_MEMBER_SIGN_UP}, {"data", sUnionBattle}, {"type", 1}}),
        [this](const Value& reply) {
            const Ref<PromptBox> box
                = suer_cancel_box(isSuccess(reply) ? "报名参加公会战成功！" : "报名参加公会战失败！");
            box->changeBtn(false);
            guildScene().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
            storeLineUp(reply);
        });
}

// The line-up screen belongs to this page and not to the one for joining, because the player may still save it when the
// time to join is over.
void unionbattle::openLineUp()
{
    embattleUI& lineUp = guildScene().add(
        make<embattleUI>(*this, EmbattlePurpose{.data = Value::record({{"isunionBattle", true}})}),
        LOCAL_ZORDER_SCENE_UI_TOP);
    lineUp.open();
}

void unionbattle::saveWarLineUp(const Value& heroes)
{
    gNet.request(*this, Value::record({{"cmd", CLI_UNION_BATTLE_MEMBER_SIGN_UP}, {"data", heroes}, {"type", 2}}),
        [this](const Value& reply) {
            constexpr int lastStep = 41; // the preparation of the first round, the last time at which heroes can change
            // The step picks the message for a failure: at 41 the player is asked to try again,
            // while from 42 or 51 on it is too late for changes.
            if (!isSuccess(reply))
                sceneFun.toast(stepOf(newestRecord_) > lastStep ? "已经开始布阵，不能再换英雄了！"
                                                                : "阵容没有保存，请重试！");
            storeLineUp(reply);
        });
}

// Common end of join() and saveWarLineUp(). On success the reply's heroes become the line-up, as
// separate copies in the role's data and in sUnionBattle, so that editing one leaves the other
// alone.
void unionbattle::storeLineUp(const Value& reply)
{
    if (isSuccess(reply)) {
        gROLEDATA["RoleData"].set("UBEmabattleData", reply["data"].clone());
        sUnionBattle = reply["data"].clone();
        getUnionBattleinfo();
    } else {
        loadLineUp(); // goes back to the line-up that the server has
    }
    // Redraws the page at once with the record at hand, without waiting for the request above.
    if (page_)
        page_->updateRecord(newestRecord_);
}

void unionbattle::loadLineUp()
{
    const Value role = gROLEDATA["RoleData"];
    sUnionBattle = Value::list();
    // The first line-up that isn't empty wins, since later ones are skipped once sUnionBattle is
    // filled. If all three are empty, it stays an empty list.
    for (const Value& choice : {role["UBEmabattleData"], role["PVPEmabattleData"], sPVEEmbattle})
        if (sUnionBattle.empty() && !choice.empty())
            sUnionBattle = choice.clone();
}

// --- the bracket ---

void unionbattle::openBracket(bool countsDown)
{
    gNet.request(*this, Value::record({{"cmd", CLI_UNION_BENJIE_SAIKUANG}}), [this, countsDown](const Value& reply) {
        // The tag lets the box for a new stage find and remove the bracket.
        if (isSuccess(reply))
            open<union_battle_big>(*this, reply, countsDown).setTag(bracketTag);
    });
}
