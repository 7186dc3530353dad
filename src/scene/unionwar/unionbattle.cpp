#include "scene/unionwar/unionbattle.h"

#include "common/screens.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/common/askeach.h"
#include "scene/scenefun.h"
#include "scene/unionwar/bracket.h"
#include "scene/unionwar/joining.h"
#include "scene/unionwar/rounds.h"
#include "scene/unionwar/signup.h"
#include "scene/unionwar/titlebar.h"
#include "timeupdate/timeupdate.h"

namespace {

const screens::Registered<unionbattle> known("unionbattle");
constexpr int bracketTag = 2132;

const Value stageRequest = Value::record({{"cmd", CLI_UNION_BATTLE_STAGE}});
int stepOf(const Value& record) { return static_cast<int>(record["stage"].integer() * 10 + record["round"].integer()); }

} // namespace

unionbattle::Page unionbattle::pageFor(const Value& record)
{
    enum { Resting = 1, SigningUp, MembersJoin, Prepares, LinesUp, Fights, IsSettled };
    const Value data = record["data"];
    if (data.isNumber())
        return Page::NotInIt;
    switch (record["stage"].integer()) {
    case Resting: return Page::LastBracket;
    case SigningUp: return Page::SignUp;
    case MembersJoin: return Page::Joining;
    case Prepares: return record["istaotai"].integer(1) == 0 ? Page::Preparing : Page::Out;
    case LinesUp:
        if (record["istaotai"].integer() == 1)
            return Page::Out;
        return !data.isRecord() ? Page::None : data["enemyId"].id() == 0 ? Page::NoEnemy : Page::LiningUp;
    case Fights:
        if (data["eliminate"].integer() == 1)
            return data["round"].integer() == 1 ? Page::OutAtOnce : Page::Out;
        return data["promotion"].integer() == 1 ? Page::NoEnemy : Page::Fighting;
    case IsSettled: return Page::Settled;
    default: return Page::None;
    }
}

unionbattle::unionbattle(Node* hall) : unionPage("ui_union/union_battle", hall)
{
    constexpr double between = 5;
    askEach(*this, between, [] { return stageRequest.clone(); }, [this](const Value& reply) { recBackData(reply); });
}

void unionbattle::getUnionBattleinfo()
{
    gNet.ask(*this, stageRequest, [this](const Value& reply) { recBackData(reply); }, GameConnection::withoutLock);
}

double unionbattle::nextSignUp() const
{
    constexpr double sinceBase = 2 * 86400 + 10 * 3600;
    return newest_["battleBeginTime"].number() + sinceBase;
}

void unionbattle::update(double dt)
{
    unionPage::update(dt);
    if (!waitsForEnd_ || !visibleInTree() || gTime.getServerTime() < ends_)
        return;
    waitsForEnd_ = false;
    getUnionBattleinfo();
}

void unionbattle::receive(const Value& packet)
{
    if (page_)
        page_->receive(packet);
}

void unionbattle::recBackData(const Value& record)
{
    if (!isSuccess(record)) // keeps the last valid record
        return;
    newest_ = record;
    ends_ = gTime.getServerTime() + record["stageEndTime"].number();
    waitsForEnd_ = record["stageEndTime"].number() > 0;
    // The state of the player's reward can change with each record, for example when the player joins or the guild is
    // out.
    if (const Value from = record["warReward"]; !from.missing() && guild().isRecord() && !(from == guild()["warReward"])) {
        guild().set("warReward", from);
        hall().updateMarks();
    }
    const int step = stepOf(record);
    if (adopted_ == 0)
        adopted_ = step;
    if (adopted_ == step)
        return build(record);
    if (change_)
        return;
    asked_ = step;
    const Ref<PromptBox> box = suer_cancel_box("已进入下个阶段，请点击确定刷新当前界面！");
    box->changeBtn(true);
    box->noClose();
    box->setSureCallback([this, box = box.get()] {
        adopted_ = asked_;
        getUnionBattleinfo();
        hall().removeChildren(bracketTag);
        box->close();
    });
    change_ = Weak<Node>(box.get());
    hall().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

// Creates the page for the record's stage. If stage, round and page are the same as before, it only updates the page.
void unionbattle::build(const Value& record)
{
    const Page page = pageFor(record);
    const bool changed = place().tag() != adopted_ || page != shown_;
    place().setTag(adopted_);
    if (!changed) {
        if (page_)
            page_->updateRecord(record);
        return;
    }
    shown_ = page;
    page_ = nullptr;
    place().removeChildren();
    if (page != Page::LastBracket && page != Page::None)
        put<union_battle_jieduan>(record);
    if (page == Page::Out || page == Page::OutAtOnce)
        askDeeds(page);
    else
        show(page, record);
}

void unionbattle::askDeeds(Page page)
{
    gNet.ask(*this, Value::record({{"cmd", CLI_UNION_BATTLE_MY_INFO}}), [this, page](const Value& reply) {
        if (shown_ != page || page_)
            return;
        if (!isSuccess(reply)) {
            shown_ = Page::None; // so that the next record from the server repeats this request
            return;
        }
        show(page, reply);
    });
}

void unionbattle::show(Page page, const Value& record)
{
    switch (page) {
    case Page::LastBracket: page_ = &put<union_battle_pre_zhankuang>(record); return;
    case Page::SignUp:
    case Page::NotInIt: page_ = &put<union_battle_baoming>(record); return;
    case Page::Joining: page_ = &put<union_battle_baoming_canzhan>(record); return;
    case Page::Preparing:
    case Page::NoEnemy: page_ = &put<union_battle_zhunbei_item_first>(record); return;
    case Page::LiningUp: page_ = &put<union_battle_buzhen>(record); return;
    case Page::Fighting: page_ = &put<union_battle_zhandou_item_second>(record); return;
    case Page::OutAtOnce: page_ = &put<union_battle_zhandou_item_first>(record); return;
    case Page::Out: page_ = &put<union_battle_zhunbei_item_second>(record); return;
    case Page::Settled: page_ = &put<union_battle_jiesuan_item>(record); return;
    case Page::None: return;
    }
}

void unionbattle::askBracket(bool countsDown)
{
    gNet.ask(*this, Value::record({{"cmd", CLI_UNION_BENJIE_SAIKUANG}}), [this, countsDown](const Value& reply) {
        if (isSuccess(reply))
            open<union_battle_big>(*this, reply, countsDown).setTag(bracketTag);
    });
}
