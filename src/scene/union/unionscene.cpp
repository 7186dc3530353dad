#include "scene/union/unionscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "scene/unionwar/sign.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/commontools.h"
#include "tools/soundtools.h"

namespace {

constexpr double frontZ = 100; // z order of the parts that must be in front of the pages
// The guild's banner and name, and the player's DKP.
constexpr const char* guildParts[] = {"img", "namebg", "Sprite_2_0"};
// The name of the screen for each PAGE_TYPE.
constexpr const char* pageNames[] = {"", "unionLobby", "unionWelfare", "unionraid", "uniondkp", "unionbattle"};

const screens::Registered<unionScene> registered("unionScene");

} // namespace

unionScene& unionPage::guildScene() const { return dynamic_cast<unionScene&>(*owner()); }

unionScene::unionScene(const Value& argument) : baseScene("ui_union/unionScene")
{
    setName("unionScene");
    for (const char* part : {"leftlist", "up", "down", "header", "close", "Text_screen", "Sprite_2_0", "money"})
        child(bg(), part).setZ(frontZ);
    ListView& list = child<ListView>(bg(), "leftlist");
    list.onSelect([this](std::size_t place) {
        BUTTON_SOUND();
        changePage(static_cast<int>(place) + 1);
    });
    list.onScroll([this](ScrollView::Event) { showScrollArrows(); });
    child<Widget>(bg(), "close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    currencyBar_ = &binding<goldAndToken>(child(bg(), "money"));
    for (const auto& [place, mirrored] : {std::pair{"spine_node_l", false}, {"spine_node_r", true}}) {
        SP& light = child(bg(), place).add(SP::create("ui_0380"));
        light.setAnimation(0, "1", true);
        light.setTimeScale(0.6);
        light.setMirrored(mirrored);
    }
    // The lobby is a part of this layout. It is hidden, because the scene may open with another page.
    child(bg(), "lobby").setVisible(false);
    // The layout shows an example guild. Hides it until the record of the player's guild has been loaded.
    for (const char* part : guildParts)
        child(bg(), part).setVisible(false);
    changePage(static_cast<int>(argument["page"].integer(LOBBY)));
    keepUpToDate(*this, [this] { loadGongHuiData(); });
    after(0, [this] { showScrollArrows(); });
    slideIn(bg(), {-200, 0});
    slideIn(child(bg(), "money"), {0, 60});
    UI_OPEN_SOUND();
}

void unionScene::showScrollArrows()
{
    const ListView& list = child<ListView>(bg(), "leftlist");
    const double place = list.inner().y();
    child(bg(), "up").setVisible(place > list.height() - list.inner().height() + 0.5);
    child(bg(), "down").setVisible(place < -0.5);
}

void unionScene::changePage(int page)
{
    if (page < LOBBY || page > BATTLE)
        return;
    if (page != page_ && page_ != 0 && unionData.isRecord() && (page == WELFARE || page == DKP))
        loadGongHuiData();
    page_ = page;
    unionPage*& chosen = pages_[static_cast<std::size_t>(page)];
    if (!chosen) {
        chosen = &dynamic_cast<unionPage&>(bg().add(screens::panel(pageNames[page])));
        chosen->setPosition(0, 0);
        if (unionData.isRecord())
            chosen->updateRecord();
    }
    for (unionPage* other : pages_)
        if (other)
            other->setVisible(other == chosen);
    ListView& list = child<ListView>(bg(), "leftlist");
    // Wide screens have less height, so the last buttons may be outside the visible part of the list.
    list.scrollTo(0, (page - LOBBY) * 100.0 / (BATTLE - LOBBY), 0.2);
    for (int at = LOBBY; at <= BATTLE; ++at) {
        Node& item = *list.item(static_cast<std::size_t>(at) - 1);
        child(item, "push").setVisible(at == page);
        child(item, "gray").setVisible(at != page);
        child<Label>(item, "text").setColour(Colour::hex(at == page ? 0xfff6de : 0xd4d6ee));
    }
    chosen->setOpacity(0);
    chosen->run(fadeIn(0.15));
}

// --- the guild's record ---

void unionScene::loadGongHuiData()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_LOAD}}), [this](const Value& reply) {
        if (isSuccess(reply))
            return storeRecord(sceneFun.getUnionData());
        if (isLeaving_)
            return;
        // A player without a guild id has been expelled while another screen was open.
        leaveGuildScene(guild::own()["id"].id() != 0 ? "获取公会数据失败!" : "您已经被移出公会!");
    });
}

void unionScene::storeRecord(const Value& record)
{
    unionData = record;
    for (const char* part : guildParts)
        child(bg(), part).setVisible(true);
    updateUnionFlag(record["flag"]);
    updateDkp(record["myData"]["DKP"].number());
    child<Label>(child(bg(), "namebg"), "txt").setText(record["GongHuiName"].text());
    updateMarks();
    for (unionPage* page : pages_)
        if (page)
            page->updateRecord();
}

Value unionScene::getMemDataById(const Value& id) const
{
    for (const Value& member : unionData["Members"].items())
        if (member["id"].id() == id.id())
            return member;
    return Value::record();
}

void unionScene::updateDkp(double dkp)
{
    child<Label>(child(child(bg(), "Sprite_2_0"), "Sprite_2"), "Text_8").setText(Value(dkp).toText());
}

void unionScene::updateUnionFlag(const Value& flag)
{
    const Value row = cfg("gildesignet", flag.isNull() ? Value(0) : flag);
    Node& banner = child(child(bg(), "img"), "Image_101");
    for (const auto& [part, picture, colour] : {std::tuple{"Sprite_20", "backgroundres", "backgroundcolour"},
             {"Sprite_21", "foregroundres", "foregroundcolour"}}) {
        Sprite& cloth = child<Sprite>(banner, part);
        cloth.setPicture("images/unionflag/" + row[picture].toText() + ".png");
        cloth.setTint(colourOf(row[colour]));
    }
}

void unionScene::updateMarks()
{
    const ListView& list = child<ListView>(bg(), "leftlist");
    child(*list.item(WELFARE - 1), "red")
        .setVisible(unionData.isRecord() && unionData["myData"]["MeiRiDay"].integer(-1) != gTime.getDayNum());
    child(*list.item(BATTLE - 1), "red").setVisible(guild::canClaimWarReward(unionData));
    bool raids = false;
    for (const Value& map : cfg("guilddungeonsmap").items())
        raids = raids || (map["onoff"].integer() == 1 && map["unglevel"].number() <= unionData["Lev"].number());
    child(*list.item(RAID - 1), "Image_bg").setVisible(raids && guild::attempts().left > 0);
}

// --- packets and events ---

void unionScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    if (!packet.isRecord())
        return;
    currencyBar_->updateInfo();
    updateMarks();
    if (packet["cmd"].integer() == CLI_GONGHUI_CHANGE)
        handleMemberChange(packet);
}

void unionScene::handleMemberChange(const Value& push)
{
    enum { Asked = 1, Joined, Refused, NewLeader, Left, Expelled };
    const auto state = push["state"].integer();
    if (state == Expelled && push["id"] == gROLEDATA["UserID"])
        return leaveGuildScene("您已经被移出公会!");
    if (state == Joined)
        sceneFun.toast(push["Name"].text() + "加入了公会。");
    else if (state == Expelled)
        sceneFun.toast(push["Name"].text(getMemDataById(push["id"])["Name"].view()) + "被移出公会。");
    else if (state != Asked && state != NewLeader && state != Left)
        return;
    loadGongHuiData();
}

void unionScene::leaveGuildScene(const char* message)
{
    constexpr double closingDelay = 0.5;
    if (std::exchange(isLeaving_, true))
        return;
    // popScene() closes the topmost screen. This is always the guild's scene, because after() does not count the time
    // while another screen covers the scene.
    after(closingDelay, [] { sceneFun.popScene(); });
    afterRemoval(*this, [message] { sceneFun.toast(message); }); // also if the player closes the scene first
}

void unionScene::dispatchEvent(std::string_view name, const Value& data)
{
    if (name == "createOK")
        after(0.2, [] { sceneFun.toast("创建公会成功!"); });
    else if (name == "JoinOK")
        after(0.2, [] { sceneFun.toast("加入公会成功!"); });
    else if (name == "unionBossDie")
        sceneFun.toast("本轮公会BOSS已被击杀,下次继续努力吧!");
    else if (name == "GongHuiMissionEnd")
        showLastBlowReward(data);
}

// Shows the extra reward for the player who has killed the last boss of a raid. There is a special reward if the guild
// has cleared this map for the first time.
void unionScene::showLastBlowReward(const Value& kind)
{
    enum { Again = 1, First };
    if (kind.integer() != Again && kind.integer() != First)
        return;
    const Value rewards = Value::list();
    for (const Value& pair :
        cfg("propsSet", raidMap[kind.integer() == First ? "staward3" : "tgaward3"])["props"].items())
        rewards.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
    NewGetPropsUI::open(rewards);
}
