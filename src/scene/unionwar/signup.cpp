/*
 * Runs the sign-up page and its two dialogs, a guild's information and the list of rewards.
 * onAttach() binds the banner slots and buttons once, then updateRecord() fills them and can be
 * called again with a new record. signUpStateFor() turns the record into one state, which decides
 * which part of the page is visible. Signing up goes through the choice of a banner first if the
 * guild has none.
 */
#include "scene/unionwar/signup.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/common/countdown.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/unionwar/banners.h"
#include "scene/unionwar/sign.h"
#include "tools/soundtools.h"

union_battle_baoming::SignUpState union_battle_baoming::signUpStateFor(const Value& record, const Value& guild,
    const Value& player)
{
    // `data` is either the list of guilds that have signed up or a number. With a number, there is
    // no sign-up at present, and guilds() takes its list from `data1` instead.
    const Value signedUp = record["data"];
    if (signedUp.isNumber())
        return SignUpState::NextWar;
    // This comes before the test for a full list, so that a guild on a full list sees that it has
    // signed up.
    for (const Value& other : signedUp.items())
        if (other["id"].id() == guild["id"].id())
            return SignUpState::Signed;
    // Reaching the limit is enough: with a limit of 16, the list is full at 16 guilds and open at
    // 15.
    if (static_cast<double>(signedUp.size()) >= guild::rule("gildewarmaxguild"))
        return SignUpState::Full;
    // The leader and the members listed in `voiceChairman` may sign up. A negative index means
    // that the player is not on that list.
    if (guild["HuiZhangId"].id() != player.id() && guild["voiceChairman"].indexOf(player.id()) < 0)
        return SignUpState::NoRight;
    // A guild exactly at the required level may sign up.
    return guild["Lev"].number() < guild::rule("gildewarrequiredguildlevel") ? SignUpState::LowLevel
                                                                             : SignUpState::Open;
}

void union_battle_baoming::onAttach()
{
    constexpr int signingUp = 2;
    // The slots have to be bound before updateRecord() runs, because it dereferences the pointers
    // in signs_.
    for (int slot = 0; slot < slots; ++slot) {
        signs_[static_cast<std::size_t>(slot)] = &binding<sign>(part(format("ProjectNode_1_%d", slot)));
        signs_[static_cast<std::size_t>(slot)]->onTap([this, slot] {
            BUTTON_SOUND();
            // Going through all slots also removes the mark from the one chosen before.
            for (int other = 0; other < slots; ++other)
                signs_[static_cast<std::size_t>(other)]->set_select(other == slot);
            // The guild is looked up at the tap, so the slot opens the guild that it shows after
            // the latest update.
            union_battle_baoming_info::open(node(), war, guilds()[slot]["id"]);
        });
    }
    setLabelText("Text_level",
        format("公会达到%d级\n才可报名参加公会战", static_cast<int>(guild::rule("gildewarrequiredguildlevel"))));
    war::bindIcons(part("prize"), "ProjectNode_%d", 1, 4);
    war::showIcons(part("prize"), "ProjectNode_%d", 1, 4, guild::rule("gildewarawarddisplay"));
    const bool open = record_["stage"].integer() == signingUp;
    part("Text_end").setVisible(open);
    part("Text_end_time").setVisible(open);
    // The end of the stage is the end of the sign-up only in stage 2, so in other stages this
    // countdown is hidden and not started.
    if (open)
        countDown(dynamic_cast<Label&>(part("Text_end_time")), war.stageEnd());
    setLabelText("Text_date", war::dateText(war.nextSignUp()));
    countDown(dynamic_cast<Label&>(part("Text_next_time")), war.nextSignUp());
    onButton("Button_sign", [this] { signUp(); });
    onButton("Button_reward", [this] { war.open<reward_info>(war); });
    updateRecord(record_);
}

void union_battle_baoming::updateRecord(const Value& record)
{
    // This has to come first, because guilds() reads record_.
    record_ = record;
    setLabelText("Text_count",
        format("(%d/%d)", static_cast<int>(guilds().size()), static_cast<int>(guild::rule("gildewarmaxguild"))));
    for (int slot = 0; slot < slots; ++slot) {
        // An index past the end gives no record, which hides the slot: with 5 guilds, slots 0 to 4
        // are visible and 5 to 13 are not.
        const Value signedGuild = guilds()[slot];
        sign& banner = *signs_[static_cast<std::size_t>(slot)];
        banner.node().setVisible(signedGuild.isRecord());
        if (signedGuild.isRecord())
            banner.showGuild(signedGuild["flag"], war.isOwn(signedGuild["id"]));
    }
    const SignUpState state = signUpStateFor(record, war.guild(), gROLEDATA["UserID"]);
    // Each state has its own part, so exactly one of these six is visible.
    for (const auto& [name, shown] : {std::pair{"Button_sign", SignUpState::Open}, {"mark_signed", SignUpState::Signed},
             {"mark_full", SignUpState::Full}, {"Text_rights", SignUpState::NoRight},
             {"Text_level", SignUpState::LowLevel}, {"Panel_next", SignUpState::NextWar}})
        part(name).setVisible(state == shown);
    if (state == SignUpState::Open)
        war::highlight(part("Button_sign"));
}

void union_battle_baoming::signUp()
{
    // The sign-up request is not sent while the guild has no banner; the dialog for choosing one
    // opens instead.
    if (war.guild()["flag"].id() == 0)
        return union_battle_choose_sign::open(node(), war);
    gNet.request(node(), Value::record({{"cmd", CLI_UNION_BATTTLE_SIGN_UP}}), [this](const Value& reply) {
        const Ref<PromptBox> box = suer_cancel_box(isSuccess(reply) ? "公会战报名成功！" : "公会战报名失败！");
        box->changeBtn(false);
        war.guildScene().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
        // The page's own record is not changed here. After a success, the war's information is
        // requested again.
        if (isSuccess(reply))
            war.getUnionBattleinfo();
    });
}

// --- a guild's information ---

void union_battle_baoming_info::open(Node& requester, unionbattle& war, const Value& id)
{
    // The dialog is created after a successful reply, so a guild that cannot be loaded gives a
    // short message and no empty box.
    gNet.request(requester, Value::record({{"cmd", CLI_UNION_LOAD_SIMPLE_INFO}, {"id", id}}),
        [&war](const Value& reply) {
            if (isSuccess(reply))
                war.open<union_battle_baoming_info>(war, reply);
            else
                sceneFun.toast("这个公会已经解散了。");
        });
}

union_battle_baoming_info::union_battle_baoming_info(unionbattle& war, const Value& info)
    : baseUI("ui_union/l_union_battle_baoming_info", &war.guildScene())
{
    Node& box = getChildByName("Image_bg");
    binding<sign>(child(box, "ProjectNode_sign")).showGuild(info["flag"]);
    child<Label>(box, "Text_name").setText(info["name"].text());
    child<Label>(box, "Text_level").setText("公会等级：" + info["level"].toText());
    listViewEx& list = binding<listViewEx>(child(box, "ListView"));
    // The callback works on its own copy of the ranking, independent of the reply.
    const Value rank = info["rank"].clone();
    list.setDataChangeCallback([rank](Node& row, int entry) {
        const Value member = rank[entry - 1];
        const bool own = member["id"].id() == gROLEDATA["UserID"].id();
        // First place goes before the player's own row: a player in first place gets `cheng`, in
        // another place `zi`. Other rows use the picture without an ending.
        const char* const ground = entry == 1 ? "cheng" : own ? "zi" : "";
        child<ImageView>(row, "Image_row")
            .setPicture(std::string("images/ui/union/ditu_tantiaodikuang") + ground + ".png");
        Node& badge = child(row, "Sprite_badge");
        // Set in both directions, because a reused row may still show the badge of another member.
        badge.setVisible(entry == 1 || own);
        dynamic_cast<ImageView&>(badge).setPicture(entry == 1 ? "images/ui/union/89.png" : "images/ui/union/170.png");
        war::showPlayerName(child<Label>(row, "Text_name"), member);
        child<Label>(row, "AtlasLabel_score").setText(Value(member["score"].number()).toText());
    });
    list.setTotalNum(rank.size());
    list.refresh();
    closedBy(box, {"Button_close"});
    showScaleEffect(&box);
}

// --- the rewards for each final rank ---

reward_info::reward_info(unionbattle& war) : baseUI("ui_union/l_reward_info", &war.guildScene())
{
    // Icons 1 to 4 show the reward for each member, and icons 5 to 8 the reward for the guild.
    constexpr int icons = 8, iconsPerReward = 4;
    Node& box = getChildByName("Image_1");
    listViewEx& list = binding<listViewEx>(child(box, "ListView"));
    for (Node* row : list.list().items())
        war::bindIcons(*row, "ProjectNode_%d", 1, icons, true);
    list.setDataChangeCallback([](Node& row, int place) {
        constexpr int medals = 3;
        const Value reward = cfg("gildewaraward", place);
        child<ImageView>(row, "badge").setPicture(war::placePicture(place));
        std::string rank; // stays empty for the first three places
        // From the fifth row on, the row number is not the rank: row 4 shows 4, row 5 shows 8 and
        // row 6 shows 16.
        if (place == 5)
            rank = "8";
        else if (place == 6)
            rank = "16";
        else if (place > medals)
            rank = std::to_string(place);
        child<Label>(row, "Text_place").setText(rank);
        war::showIcons(row, "ProjectNode_%d", 1, iconsPerReward, reward["personalaward"]);
        war::showIcons(row, "ProjectNode_%d", 1 + iconsPerReward, iconsPerReward, reward["gildeawarddisplay"]);
    });
    list.setTotalNum(cfg("gildewaraward").size());
    list.refresh();
    closedBy(box, {"Button_close"});
    showScaleEffect(&box);
}
