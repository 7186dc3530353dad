/*
 * Shows one ranking in a list whose row nodes are reused for different places. onAttach() binds
 * the helpers and tap handlers to the rows once, and fill() later puts an entry into a row and
 * stores its place in the row's tag. The handlers use that tag to find the entry that the row
 * shows at the moment of the tap. Guild rankings take their own path for filling and tapping:
 * players can be viewed and bowed to, while guilds can be asked for membership.
 */
#include "scene/rank/rankpage.h"

#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/listviewex.h"
#include "scene/rank/worship.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace {

// Indexed by the ranking's type number in layoutOf(), so the order must match those numbers, and a
// new type needs an entry here.
constexpr const char* layouts[] = {
    "levRank", "forceRank", "unionRank", "dragonTempRank", "shengwangRank", "redRank", "goldRank"};

} // namespace

void levelNode::setLevel(int rank)
{
    constexpr int medals = 3, firstMedal = 35, plate = 90;
    const bool medal = rank <= medals;
    Sprite& ground = getChildByName<Sprite>("bg");
    // Ranks 1 to 3 use pictures 35 to 37, so rank 2 gives 35 + 2 - 1 = 36. Lower ranks share plate
    // 90 and show their number as text. As a row can change between the two, picture, size and
    // visibility are set anew on each call.
    ground.setPicture(format("images/ui/pvp/%d.png", medal ? firstMedal + rank - 1 : plate));
    ground.setSize(69, medal ? 90 : 72);
    Label& number = getChildByName<Label>("num");
    number.setVisible(!medal);
    number.setText(std::to_string(rank));
}

Ref<Widget> rankPage::layoutOf(int type) { return widgetLayout(std::string("ui_rank/") + layouts[type]); }

void rankPage::onAttach()
{
    list_ = &binding<listViewEx>(getChildByName("listview"));
    // The helpers have to be attached before the list shows any data, because fill() looks them up
    // without checking that they exist.
    for (Node* row : list_->list().items()) {
        binding<levelNode>(child(*row, "lev"));
        if (type_ == RANK_TYPE::UNION) {
            // Captures the row and not the entry, since the row may show another guild by the time
            // it is tapped.
            child<Widget>(*row, "mb").onTap([this, row] {
                BUTTON_SOUND();
                requestToJoin(entryOf(*row));
            });
            continue;
        }
        binding<mainRoleHeadIcon>(child(*row, "head"));
        child<Widget>(*row, "headtouch").onTap([this, row] {
            BUTTON_SOUND();
            screens::show("chatWithInfo", entryOf(*row)["char_id"]);
        });
        child<Widget>(*row, "bai").onTap([this, row] {
            BUTTON_SOUND();
            mobai(entryOf(*row));
        });
    }
    list_->setMask(&getChildByName("up"), &getChildByName("down"));
    list_->setDataChangeCallback([this](Node& row, int at) { fill(row, at); });
}

// Tags hold the place counted from 1, while the data counts from 0. This is valid only for a row
// that fill() has already handled.
Value rankPage::entryOf(const Node& row) const { return data()[row.tag() - 1]; }

void rankPage::reset() { list_->reset(); }

// The list must know the new number of entries before it is refreshed. An empty ranking hides the
// whole page.
void rankPage::show()
{
    list_->setTotalNum(data().size());
    list_->refresh();
    node().setVisible(!empty());
}

void rankPage::refresh() { list_->refresh(); }

void rankPage::fill(Node& row, int at)
{
    // Must come first, because entryOf() below finds the entry through the tag.
    row.setTag(at);
    child(row, "lev").findAttachment<levelNode>()->setLevel(at);
    type_ == RANK_TYPE::UNION ? fillGuild(row, entryOf(row)) : fillPlayer(row, entryOf(row));
}

void rankPage::fillPlayer(Node& row, const Value& player)
{
    Label& name = child<Label>(row, "name");
    name.setText(player["char_name"].text());
    name.setColour(gCon.Role_qualityColor(player["pinzhi"].integer(1)));
    child<Label>(child(row, "lvbg"), "lev").setText(player[field_].toText());
    mainRoleHeadIcon& head = *child(row, "head").findAttachment<mainRoleHeadIcon>();
    head.setRoleId(player["zhiye"]);
    head.setQuality(player["pinzhi"].integer(1));
    head.setHuanHua(player["zhiye"], player["touxiang"]);
    child<Label>(row, "mbnum").setText(Value(scene_.bowsReceived(player["char_id"])).toText());
    // A missing level reads as -1 and hides the badge. Level 0 still shows it.
    const bool vip = player["VipLev"].integer(-1) >= 0;
    child(row, "vip").setVisible(vip);
    // Without a VIP badge, the number of bows that the player has received is directly behind the name.
    child(row, "bow").setX(vip ? 264 : 180);
    // Moves along with the bow symbol and stays 18 to the right of it in both cases.
    child(row, "mbnum").setX(vip ? 282 : 198);
    child<Label>(child(row, "vip"), "num").setText(player["VipLev"].toText());
    Widget& bow = child<Widget>(row, "bai");
    bow.setVisible(player["char_id"] != gROLEDATA["UserID"]);
    // Players cannot bow to themselves, so their own row has no button. For someone to whom they
    // have already bowed, the button stays visible but disabled.
    baseUI::setButtonEnable(bow, !rankScene::isMobai(player["char_id"]));
}

// The daily limit is checked before the level, so a player who fails both is told about the limit.
void rankPage::mobai(const Value& player)
{
    if (rankScene::bowsLeft() <= 0)
        return sceneFun.toast("今日膜拜次数已达上限,明天再来吧~");
    if (gPLAYER.getRoleLevel() < MOBAI_LEVEL_LIMIT)
        return sceneFun.toast(format("%d级才可以膜拜哦!", MOBAI_LEVEL_LIMIT));
    scene_.add(make<mobaiUI>(&scene_, type_, player), LOCAL_ZORDER_SCENE_UI_TOP);
}

// --- guilds ---

void rankPage::fillGuild(Node& row, const Value& guild)
{
    // A missing level counts as 1 when the maximum number of members is worked out.
    const double level = guild["gonghui_level"].number(1);
    child<Label>(row, "name").setText(guild["gonghui_name"].text());
    child<Label>(child(row, "lvbg"), "lev").setText(guild["gonghui_level"].toText());
    child<Label>(row, "membernum")
        .setText(guild["gonghui_member"].toText() + "/" + Value(guild::maxMembers(level)).toText());
    const std::string id = guild["gonghui_id"].toText();
    // Disabled while a request to this guild is open, and also after the server has refused one,
    // which refusedGuilds_ remembers.
    baseUI::setButtonEnable(child<Widget>(row, "mb"),
        !guild::hasOpenRequest(guild["gonghui_id"]) && !refusedGuilds_.has(id));
}

// Checks what can be known locally before asking the server: membership, a recent exit, the role
// level, the number of open requests and free places. The first condition that fails decides the
// message.
void rankPage::requestToJoin(const Value& guild)
{
    const Value system = getSystemFunctionValue(OPEN_SYSTEM_LEVEL_TYPE::UNION);
    if (guild::own()["id"].id() != 0)
        return sceneFun.toast("您已经有公会了~");
    if (guild::hasLeftRecently())
        return sceneFun.toast("退出公会24小时后才可以申请加入公会哦!");
    if (gPLAYER.getRoleLevel() < system["unLockLevel"].integer())
        return sceneFun.toast(system["unLockLevel"].toText() + "级才可以申请加入公会哦");
    if (guild::openRequests() >= guild::rule("apply_max"))
        return sceneFun.toast("已达申请个数上限。");
    if (guild::maxMembers(guild["gonghui_level"].number(1)) <= guild["gonghui_member"].number())
        return sceneFun.toast("该公会人数已达上限。");
    // The guild is captured as a value because the row may show a different one when the reply
    // arrives.
    gNet.request(node(), Value::record({{"cmd", CLI_GONGHUI_REQUEST}, {"id", guild["gonghui_id"]}}),
        [this, guild](const Value& reply) {
            // A success with AddGongHui set means that the player is a member at once. The event
            // is registered before the scene is replaced, and the page is not refreshed, as the
            // player leaves it.
            if (isSuccess(reply) && reply["AddGongHui"].integer() != 0) {
                gTime.registerEvent("JoinOK", "unionScene");
                return void(screens::replace("unionScene"));
            }
            if (!isSuccess(reply))
                refusedGuilds_.set(guild["gonghui_id"].toText(), 1);
            // Fills the rows again after a refusal as well as after an accepted request, so that
            // the button takes on its new state.
            refresh();
        });
}
