/*
 * Lists guilds for the player to join, and founds new ones. The list view draws its rows from
 * `shownGuilds_`, the part of `allGuilds_` that matches the search text. Pushes from the server
 * arrive in the scene's `update`, which passes refusals on to the list. Every way into a guild, be
 * it an instant admission, a push, a reconnection or founding one, ends in `openGuildScene`. The
 * founding box hides the list when it opens and calls the scene's `showList` when it closes.
 */
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/layout.h"
#include "native/forbiddenwords.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "scene/base/basescene.h"
#include "scene/base/press.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/union/createunion.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"
#include "tools/texts.h"

#include "base/utf8.h"
#include "rules/commands.h"
#include "rules/guildname.h"

#include <algorithm>

namespace {

const screens::Registered<createUnionScene> registered("createUnionScene");
const screens::Registered<unionDesc> registeredHelp("unionDesc");

// A guild with as many members as its level allows is full. A guild without a level counts as
// level 1. Sorting, the colour of the member count and the check before a request all rely on
// this.
bool hasRoom(const Value& guild) { return guild["nums"].number() < guild::maxMembers(guild["lev"].number(1)); }

} // namespace

// Sorts guilds by level. Except for the three at the top, guilds that are full come after those with room for new
// members.
Value orderedGuilds(const Value& list)
{
    constexpr std::size_t topCount = 3;
    // Equal levels are ordered by the smaller id. `std::ranges::sort` doesn't keep the order of
    // equal elements, so without this rule guilds of one level could change places between two
    // loads.
    const auto ranksHigher = [](const Value& a, const Value& b) {
        return a["lev"].number() != b["lev"].number() ? a["lev"].number() > b["lev"].number()
                                                      : a["id"].id() < b["id"].id();
    };
    std::vector<Value> all;
    for (const Value& guild : list.items())
        all.push_back(guild);
    std::ranges::sort(all, ranksHigher);
    // With fewer than three guilds, `begin() + topCount` would lie past the end. The stable sort
    // keeps the order by level within both groups: levels 9, 8, 7, 6, 5 with the guild of level 6
    // full become 9, 8, 7, 5, 6.
    if (all.size() > topCount)
        std::ranges::stable_sort(all.begin() + topCount, all.end(),
            [](const Value& a, const Value& b) { return hasRoom(a) && !hasRoom(b); });
    const Value ordered = Value::list();
    for (const Value& guild : all)
        ordered.push(guild);
    return ordered;
}

// --- the scene ---

createUnionScene::createUnionScene() : baseScene("ui_union/createUnion")
{
    setName("createUnionScene");
    // The scene's node tree holds the list. This reference only observes it, so it is checked
    // before each use.
    list_ = Weak<unionList>(&add(make<unionList>(this)));
    onRoleReloaded(*this, [] {
        if (guild::own()["id"].id() != 0) // a guild has accepted the player while the connection was lost
            openGuildScene("JoinOK");
    });
}

void createUnionScene::update(double dt)
{
    baseScene::update(dt);
    // `Refused` is 3. Other states of this command are ignored.
    enum { Joined = 2, Refused };
    const Value push = gNet.pdata;
    if (push["cmd"].integer() != CLI_GONGHUI_CHANGE)
        return;
    if (push["state"].integer() == Joined)
        openGuildScene("JoinOK");
    else if (push["state"].integer() == Refused && list_)
        list_->handleRefusal(push["id"]);
}

void createUnionScene::showList()
{
    if (list_)
        list_->showScaleEffect(&list_->getChildByName("bg"));
}

void createUnionScene::openGuildScene(std::string_view event)
{
    // The event is registered before the scene changes, so it is already there when the guild's
    // scene starts.
    gTime.registerEvent(event, "unionScene");
    screens::replace("unionScene");
}

// --- the list of guilds ---

unionList::unionList(Node* scene) : baseUI("ui_union/unionList", scene)
{
    Node& bg = getChildByName("bg");
    list_ = &binding<listViewEx>(child(bg, "list"));
    // Rows are reused for different entries, so the guild is looked up at the time of the tap.
    // `fill` stores the entry in the row's tag, counted from 1: tag 3 means `shownGuilds_[2]`.
    for (Node* row : list_->list().items())
        onTapWithSound(*row, "request", [this, row] { requestToJoin(shownGuilds_[row->tag() - 1]); });
    list_->setMask(&child(bg, "up"), &child(bg, "down"));
    list_->setDataChangeCallback([this](Node& row, int entry) { fill(row, entry); });
    // The list stays empty until the reply to `load` arrives.
    list_->setTotalNum(0);
    list_->refresh();
    onTapWithSound(bg, "search", [this] { search(); });
    onTapWithSound(bg, "close", [] { sceneFun.popScene(); });
    onTapWithSound(child(bg, "bottom"), "create", [this] {
        // The cast to a reference throws if the owner is another kind of scene, so this list can
        // only be used inside `createUnionScene`.
        owner()->add(make<unionCreate>(dynamic_cast<createUnionScene&>(*owner())));
        setVisible(false);
    });
    child<Label>(child(child(bg, "bottom"), "price"), "num").setText(Value(guild::rule("create_cost")).toText());
    showScaleEffect(&bg);
    load();
}

void unionList::load()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_LIST}}), [this](const Value& reply) {
        // After a failure, the guilds loaded before stay on the screen.
        if (!isSuccess(reply))
            return;
        allGuilds_ = orderedGuilds(reply["data"]);
        showMatches();
        // Reports a failed search only after a fresh load. Without a search text, an empty list
        // means that there are no guilds, and no message appears.
        if (shownGuilds_.empty() && !child<TextField>(getChildByName("bg"), "txt").text().empty())
            sceneFun.toast("没有找到这个公会");
    });
}

// Filters the list. If no guild matches, loads the list again, because the guild may be new.
void unionList::search()
{
    // An empty text is refused only if the whole list is already shown. If 3 of 40 guilds are
    // shown, searching for nothing removes the filter and brings back all 40.
    if (child<TextField>(getChildByName("bg"), "txt").text().empty() && shownGuilds_.size() == allGuilds_.size())
        return sceneFun.toast("先写下公会的名称或编号");
    showMatches();
    // This can't go round in circles, because the reply to `load` calls `showMatches` and not
    // `search`.
    if (shownGuilds_.empty())
        load();
}

void unionList::showMatches()
{
    const std::string text = child<TextField>(getChildByName("bg"), "txt").text();
    shownGuilds_ = Value::list();
    // Matches any part of the id or the name: "12" finds the guilds 12, 112 and 1205. An empty
    // text is found in every string, so it shows all guilds.
    for (const Value& guild : allGuilds_.items())
        if (guild["id"].toText().find(text) != text.npos || guild["name"].text().find(text) != text.npos)
            shownGuilds_.push(guild);
    list_->setTotalNum(shownGuilds_.size());
    list_->reset();
    list_->refresh();
}

void unionList::fill(Node& row, int entry)
{
    const Value guild = shownGuilds_[entry - 1];
    // Set before the check for a record, so that the tag never keeps the entry the row had before.
    row.setTag(entry);
    if (!guild.isRecord())
        return;
    Node& bg = child(row, "bg");
    child<Label>(bg, "lv").setText(guild["lev"].toText());
    child<Label>(row, "name").setText(guild["name"].text());
    child<Label>(row, "id").setText(guild["id"].toText());
    Label& leader = child<Label>(row, "huizhang_name_0");
    leader.setText(guild["HuiZhangName"].text());
    leader.setColour(qualityColour(guild["QualityLv"].integer(1)));
    Label& members = child<Label>(row, "mem");
    members.setText("(" + guild["nums"].toText() + "/" + Value(guild::maxMembers(guild["lev"].number(1))).toText() + ")");
    members.setColour(hasRoom(guild) ? Colour::hex(0x8fe07a) : Colour::hex(0xff5a4a));
    child(row, "check").setVisible(guild["shenHe"].integer() == 1);
    child(bg, "bg1").setVisible(entry == 1);
    Node& hat = child(bg, "hat");
    // The first three rows wear the hat. Row 2 adds `hat1`, row 3 adds `hat2`, and row 1 has the
    // background `bg1` instead.
    hat.setVisible(entry <= 3);
    child(hat, "hat1").setVisible(entry == 2);
    child(hat, "hat2").setVisible(entry == 3);
    // A row shows either the button or the note that a request is open. After a request,
    // refreshing the list is enough to switch between them.
    const bool hasApplied = guild::hasOpenRequest(guild["id"]);
    child(row, "mask").setVisible(hasApplied);
    child(row, "requestyet").setVisible(hasApplied);
    child(row, "request").setVisible(!hasApplied);
}

void unionList::requestToJoin(const Value& guild)
{
    if (guild::hasLeftRecently())
        return sceneFun.toast("退出公会24小时后才可以申请加入公会哦!");
    // The limit itself is already too many: with a limit of 5, a player with 5 open requests can't
    // send a sixth.
    if (guild::openRequests() >= guild::rule("apply_max"))
        return sceneFun.toast("已达申请个数上限。");
    if (!hasRoom(guild))
        return sceneFun.toast("该公会人数已达上限。");
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_REQUEST}, {"id", guild["id"]}}), [this](const Value& reply) {
        // The server can admit the player at once. Otherwise a success only means that the request
        // is now open, and the row is drawn again to show it.
        if (isSuccess(reply) && reply["AddGongHui"].integer() == 1)
            return createUnionScene::openGuildScene("JoinOK");
        if (isSuccess(reply))
            return list_->refresh();
        // The loaded data may be out of date, for example if the guild has filled up since, so the
        // list is fetched again.
        sceneFun.toast("加入公会失败,正在刷新公会列表。");
        load();
    });
}

void unionList::handleRefusal(const Value& id)
{
    // Searches all loaded guilds and not just the shown ones, so the player also hears of a
    // refusal from a guild that the search hides. An id that isn't loaded gives no message.
    for (const Value& guild : allGuilds_.items())
        if (guild["id"].id() == id.id()) {
            sceneFun.toast(guild["name"].text() + "公会未通过您的加入申请!");
            list_->refresh();
        }
}

// --- founding a guild ---

unionCreate::unionCreate(createUnionScene& scene) : baseUI("ui_union/unionCreate", &scene), scene_(scene)
{
    child<Label>(child(box(), "price"), "num").setText(Value(guild::rule("create_cost")).toText());
    child<Widget>(box(), "create").onTap([this] {
        BUTTON_SOUND();
        createGuild();
    });
    closedBy(*rootLayout(), {"bg"});
    showScaleEffect(&getChildByName("bg"));
    // Checks the price again when the player's data change, so the button follows the balance
    // while the box is open.
    keepUpToDate(*this, [this] {
        const bool canPay = gPLAYER.getKeJin() >= guild::rule("create_cost");
        child(box(), "nokezuan").setVisible(!canPay);
        setButtonEnable(child<Widget>(box(), "create"), canPay);
    });
}

Node& unionCreate::box() const { return child(getChildByName("bg"), "Image_Bg"); }
TextField& unionCreate::input() const { return child<TextField>(box(), "input"); }

void unionCreate::update(double)
{
    // Comparing the two texts limits the sound to real changes, although this runs on every
    // update.
    if (Label& nameLabel = child<Label>(box(), "txt"); nameLabel.text() != input().text()) {
        nameLabel.setText(input().text());
        TICK_SOUND(); // the name is shown as if it was sewn on a flag, so each change sounds like a stitch
    }
    // `txt` shows the typed name, so the input field hides its own text. Its placeholder stays visible.
    input().setOpacity(input().text().empty() ? 255 : 0);
}

void unionCreate::close()
{
    // Comes before `baseUI::close()`, because `scene_` is a member of the box that is being
    // closed.
    scene_.showList();
    baseUI::close();
}

void unionCreate::createGuild()
{
    const std::string name = input().text();
    // Counts characters and not bytes: "公会" has a length of 2, although it takes 6 bytes in UTF-8.
    const std::size_t length = utf8::length(name);
    Node& refusal = child(box(), "namenotok");
    // Goes back to the plain rule first, so that a name that passes this time doesn't keep the
    // refusal of the last try.
    refusal.setVisible(false);
    child(box(), "rule").setVisible(true);
    if (length < guildName::minLength || length > guildName::maxLength
        || native::forbiddenWords(cfg("forbidden")).dict_isMatch(name)) {
        child(box(), "rule").setVisible(false);
        refusal.setVisible(true);
        // Starting small makes the refusal pop up again on each failed try, even if it was already
        // visible.
        refusal.setScale(0.2);
        refusal.run(scaleTo(0.1, 1));
        return;
    }
    if (guild::hasLeftRecently())
        return sceneFun.toast("退出公会24小时后才可以创建公会哦!");
    if (checkSpecialChar(name))
        return sceneFun.toast("不允许使用特殊字符!");
    // The callback uses only the reply and a static method, so it captures nothing of the box.
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_CREATE}, {"name", name}}), [](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("创建公会失败!");
        gPLAYER.dataEyeKejinStatistics("公会创建", reply["KeJin"].number());
        createUnionScene::openGuildScene("createOK");
    });
}

// --- the help page ---

unionDesc::unionDesc(Node* scene) : baseUI("ui_union/uniondesc", scene)
{
    closedBy(*rootLayout(), {"mask"});
    showScaleEffect(&getChildByName("bg"));
}
