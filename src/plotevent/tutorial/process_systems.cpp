#include "plotevent/tutorial/process_systems.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"
#include "scene/embattle/lineup.h"

#include <algorithm>
#include <array>

namespace {

using Type = TopBarFunctionType;

#define BOTTOM "bottom_btn_node/btn_"
#define BAR "list_view/entry_"
constexpr const char *growth = BOTTOM "2", *bar = "right_node/panel/Panel_btn1";

// Returns the name of the control for the next free place in the line-up, or "" if there is no free place or no hero
// for it.
std::string freePlaceControl()
{
    const int selected = static_cast<int>(sPVPEmbattle.size()), owned = static_cast<int>(sMercenaryData.getItemsNum());
    return selected < std::min(owned, LineUp::unlockedPlaces() - 1)
        ? format("left/Panel_my_embattle_bg/place_%d", selected + 2)
        : "";
}

// Returns the control that the player has to tap, or "" if the tap must be skipped. This is the case if the control is
// disabled, for example because the player has too little gold. It is also the case if the control is hidden: an
// interrupted tutorial starts again from the beginning, and the player may have done this step before.
std::string controlIfUsable(const char* control)
{
    return plotEventFunc.createGuildUI().isUsable(control) ? control : "";
}
// Returns the button that chooses an opponent in the arena, or "" if the player has already chosen one. The button is
// disabled until the server has sent the possible opponents, but the tap must not be skipped because of that.
std::string matchControl() { return plotEventFunc.createGuildUI().controlBox("pipei") ? "pipei" : ""; }
// Returns the button that strengthens a glyph, or "" if the tap must be skipped. The lesson strengthens the first glyph
// up to level 3.
std::string strengthenControl()
{
    return gROLEDATA["RoleData"]["glyphsGroup"][0]["Attributelevel"].integer() < 3
        ? controlIfUsable("Panel_strengthen/Button_strengthen")
        : "";
}

// Returns the texts about a skill that the main role has just learnt. `uses` says what the skill is good for, with a
// text for each class: mage, priest, warrior, assassin.
std::vector<std::string> skillIntroduction(int skill, const std::array<const char*, 4>& uses)
{
    constexpr int classes[] = {PROFESSION::MAGIAN, PROFESSION::PRIEST, PROFESSION::WARRIOR};
    const auto classIndex = static_cast<std::size_t>(std::ranges::find(classes, gPLAYER.getRoleID()) - classes);
    const Value id = cfg("rolelist", gPLAYER.getRoleID())[format("skill%d", skill)];
    return {format("你学会了%s！\n灯长当年学了三年。", cfg("skill", id)["name"].text()), uses[classIndex]};
}

// All lessons, in the order in which their features are unlocked. Words that their texts should show in colour are
// listed in the constructor of FairyTutorial. Some texts explain rules of the server, and must be changed together with
// these rules: the next difficulty of a trial needs three stars, an expedition gets all stars if it loses no fight, and
// the forge makes fragments.
const std::vector<SystemLesson>& lessons()
{
    static const std::vector<SystemLesson> all{
        {.modulePath = "process_Ultra1", .task = 150, .lines = {"下一仗就试试。"}, .handsIn = SystemLesson::AtOnce,
            .introduction = [] {
                return skillIntroduction(3, {
                    "星星落三秒，砸一片。\n挑人多的时候用。",
                    "治病的手也能打人。\n别让人知道。",
                    "离得再远，一步就到，\n还把他撞晕一会儿。",
                    "一排刀飞出去，\n站成一串的都有份。",
                });
            }},
        {.modulePath = "process_Ultra2", .task = 170, .lines = {"快挨打的时候，\n才想得起它的好。"}, .handsIn = SystemLesson::NextTime,
            .introduction = [] {
                return skillIntroduction(4, {
                    "拿星光裹住自己，\n能替你挡八秒。",
                    "替全队挡一挡，\n能撑十秒。",
                    "吼一声，全队都更有劲。\n吼完歇三秒才举得了盾。",
                    "躲进烟里五秒，\n刀都找不着你。",
                });
            }},
        {"process_DailyTask", 230, {"镇上每天都有杂活，\n做了有赏，不做也没人骂。", "都写在任务板最下面，\n往上推一推就看得到。"}, {{"npc/place"}}, {}},
        {.modulePath = "process_Talent", .task = 180, .lines = {"人人都有点天赋，\n有的人是睡得着。", "天赋一层选一个，\n挑你用得上的。"},
            .taps = {{growth, "", true}, {"ListViewFun/ButtonTalent", "天赋在这一页。"},
                {"PanelList/TalentIcon_1/item", "点一点，看它管什么。"},
                {.control = "PanelList/TalentIcon_2/item", .text = "旁边的也看看。\n别的英雄也有天赋。", .delay = 1, .reportsLesson = true}},
            .reportsAtEnd = false},
        {"process_EnterHeroStage", 200, {"你听说了吗？\n地下城夜里那扇门，又开了。", "夜里的东西更凶，\n身上带的也更好。"}, {{BOTTOM "9"}},
            {"旁边就是英雄地下城。\n灯油带够，再进去。"}},
        {.modulePath = "process_Arena", .task = 210,
            .lines = {"各处的守灯人凑在一起，\n总要比个高低。", "我带你去竞技场。\n输了不丢人，我不说。"},
            .taps = {{BOTTOM "4", "", true, 0.6}, {"Panel_main/Panel_1", "从这扇门进去。", false, 0.6},
                {.text = "点这里，\n找个差不多的对手。", .delay = 1, .place = matchControl},
                {.text = "这儿空着，\n点一下就有人站。", .delay = 6, .reportsLesson = true, .place = freePlaceControl},
                {"", "人选好了，再点开打。\n招式在那儿也能自己放。"}},
            .reportsAtEnd = false},
        {"process_BlackMarket", 300, {"有条巷子不点灯，\n店倒是开了一排。", "英雄的碎片，\n那边也有人卖。"},
            {{"right_node/panel/shopNode"}}, {}},
        {"process_SummonHero", 190, {"图鉴翻到今天，\n总算能派上用场了。"},
            {{BOTTOM "1", "", true}, {"", "碎片攒够了数，\n就能把那位英雄请来。", false, 0.9}}, {}},
        {"process_Guild", 330, {"一个人守一盏灯，\n一群人守一条街。"},
            {{BOTTOM "8", "", true}, {"", "挑一个公会加入，\n或者自己开一个。", false, 0.6}}, {}},
        {"process_Jewel", 320, {"项链栏开了。\n脖子终于不用空着。"},
            {{growth, "", true}, {"ListViewFun/ButtonFuMo", "首饰都在这一页。"},
                {"", "有项链的话，\n点加号就能戴上。"}},
            {}},
        {"process_Crusade", 140, {"试炼场的门修好了。\n你自己的经验，那边给得不少。", "你升了级，\n英雄才能跟着升。"},
            {{BOTTOM "3", "", true}, {"Start", "拿满三星，\n下一档才开门。"}}, {}},
        {"process_Glyphs", 250, {"石头能刻纹，人也能。\n雕纹开了。", "多刻一道，就结实一分。"},
            {{growth, "", true}, {"ListViewFun/ButtonGlyphs", "雕纹在这一页。"},
                {"Panel_glyphs1", "随便点一枚，看看仔细。"}, {.text = "强化一次。", .place = strengthenControl},
                {.text = "再来，刻到三级。", .place = strengthenControl},
                {.text = "最后一下。", .place = strengthenControl}, {"Panel_main/Button_close"},
                {PlotEventFunc::backButton.data(), "", true}},
            {}},
        {"process_Archeology", 240,
            {"昨天有人在地里捡到一只手。\n石头的，别慌。", "地底下埋着不少东西，\n带上铲子，我们去看看。"},
            {{BOTTOM "6", "", true, 0.4, true},
                {"map/site_1", "打通一处地下城，\n就多一个能挖的坑。", false, 0.4, true}, {"dlg/ok", "", true, 0.5},
                {"dig", "往这儿挖。", false, 1.2, true}},
            {}},
        {"process_Enchanting", 290, {"戴着的首饰能附魔，\n旧的也会变厉害。"},
            {{growth, "", true}, {"ListViewFun/ButtonFuMo", "附魔在这一页。"},
                {"", "点一件首饰，\n就知道它缺什么材料。"}},
            {}},
        {"process_Dreamland", 220, {"东西又不够用了？\n白天弄不到的，夜里去梦里找。"},
            {{bar}, {BAR "3", "幻境在这里。", false, 0.6}},
            {"金子的梦最好做，\n机械的梦最费脑子。", "梦里的敌人也会打人，\n醒了才不疼。"}},
        {"process_GlyphsAdvanced", 270, {"雕纹能进阶了。\n换个颜色，往后每刻一道都更值。"},
            {{growth, "", true}, {"ListViewFun/ButtonGlyphs", "雕纹在这一页。"}, {"Panel_glyphs1", "点开一枚雕纹。"}, {"Panel_left/Button_up_stage", "攒够了材料，\n就在这里进阶。"}}, {}},
        {"process_DragonTemple", 260, {"往后精雕要墨水，早点备着。\n龙那里有。", "龙在睡觉。\n我们踮着脚去。"}, {{bar}, {BAR "7", "龙眠神殿在这里。", true, 0.6}},
            {"每五层有个难缠的守卫，\n之前先听龙说句梦话，能壮胆。", "想换谁上楼，右下方换阵。", "扫荡和重置用好了，\n拿过的每天再拿一遍。"}},
        {"process_GlyphsAuto", 310, {"一道一道刻，手会酸。\n现在可以一口气刻完。"}, {{growth, "", true}, {"ListViewFun/ButtonGlyphs", "雕纹在这一页。"}, {"6Glyphs/Button_strengthen|Button_strengthen", "点一下，试试看。"}}, {}},
        {"process_HeroTrial", 340, {"英雄们长得慢了？\n有个地方专练他们。"}, {{bar}, {BAR "2", "英雄试炼在这里。", false, 0.6}},
            {"那里的敌人都有软肋，\n打对了地方就轻松。", "一场都没输，\n星星就全是你的。", "还能请朋友来帮忙，\n记得放他回家。"}},
        {"process_Jewelcrafting", 280, {"铺子里那锤子闲着，\n灯长说你可以用。", "首饰买不到好的，\n就自己打。"}, {{bar}, {BAR "6", "首饰打造在这里。", true, 0.6}},
            {"每十次出一炉碎片，\n十片拼成一件首饰。", "先用金币打几炉便宜的，\n手熟了再说。", "手艺好的工匠能帮大忙，\n就是待不久。"}},
        {"process_Oldgod", 350, {"灯塔底下睡着几位古神。\n祂们认得灯光。", "叫醒一位，\n打起来点祂一下，祂就出手。"}, {{"right_node/panel/gushenNode", "", true}, {.text = "把祂叫醒。", .delay = 0.6, .place = [] { return controlIfUsable("wake_area/wake|portrait/jihuo"); }}, {.control = "ButtonSure|portrait/skeleton", .text = "就是这一位了。", .reportsLesson = true}},
            {"按住本领看一看，\n就知道祂会什么。", "升星开新的本领，\n宝石能嵌在祂身上。"}, SystemLesson::Never, 3}, // pause while the old god rises
        {.modulePath = "process_HeroAdvanced", .task = 14, .lines = {"战斗力还差一截。\n衣服新不新，打起来就知道。"},
            .taps = {{growth, "", true, 0.4, true}, {"ListViewFun/ButtonUpStar", "进化在这一页。"},
                {"EquipIcon_1/PanelBase", "八件配齐，就能亮一颗星。\n点开看看它从哪儿来。"},
                {"", "好些的装备，\n地精商店里也有。"}},
            .reportsAtEnd = false},
    };
    return all;
}

const RegisteredLessons<SystemTutorial> registered(lessons());

} // namespace

void SystemTutorial::reportLesson() const { elementFun::sendJuQingTaskFinish(1, lesson_.task); }

bool SystemTutorial::pointAtTap(const SystemLesson::Tap& tap)
{
    const std::string control = tap.place ? tap.place() : tap.control;
    hideDialogueLayer();
    if (tap.reportsLesson)
        reportLesson();
    if (tap.place && control.empty())
        return false;
    if (control.starts_with(BOTTOM) && !createGuildUI().controlBox(control))
        elementFun::showFunOpenEffect(); // the button of a newly unlocked feature may still be hidden
    if (control.empty())
        createGuildUI().setRectangleArea(0, 0, LOGIC_SIZE.width, 720);
    else
        pointAt(control);
    if (*tap.text)
        showHint(tap.text);
    return true;
}

void SystemTutorial::pointFromTap(std::size_t tap, int next)
{
    for (; !pointAtTap(lesson_.taps[tap]); ++tap)
        ++next;
    jump(next);
}

plotEventBase::Steps SystemTutorial::getStepList()
{
    const auto task = lesson_.task;
    if (elementFun::isTaskFinish(1, task) == PLOTEVENT_STATUS::FINISH)
        return lesson_.handsIn == SystemLesson::Never ? Steps() : storyWithHandIn(task, {}, false);
    Steps steps;
    for (const std::string& text : lesson_.introduction ? lesson_.introduction() : std::vector<std::string>())
        steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
    for (const char* text : lesson_.lines)
        steps.push_back(line(text, steps.empty() ? DIRECT : UITOUCH_TRGGER));
    int type = UITOUCH_TRGGER; // the event for which the next step waits
    for (std::size_t at = 0; at < lesson_.taps.size(); ++at) {
        const SystemLesson::Tap& tap = lesson_.taps[at];
        steps.push_back({.callFun = [this, at, next = static_cast<int>(steps.size()) + 2] { pointFromTap(at, next); },
            .type = type,
            .delayTime = tap.delay,
            .doNext = false});
        type = UITOUCH_MASKUI;
        if (tap.opensScreen) {
            steps.push_back({pEComm::blank, type});
            type = SCENE_ENTER;
        }
    }
    for (const char* text : lesson_.closingLines) {
        const bool first = type != UITOUCH_TRGGER || lesson_.taps.empty();
        PlotStepRecord step = line(text, type);
        if (first) {
            step.delayTime = lesson_.pause;
            step.callFun = [this, text] {
                hideMaskUI();
                createDialogueLayer().setLeftText(text, key);
            };
        }
        steps.push_back(step);
        type = UITOUCH_TRGGER;
    }
    steps.push_back({[this] {
                         hideMaskUI();
                         if (lesson_.reportsAtEnd)
                             reportLesson();
                     },
        type});
    return lesson_.handsIn == SystemLesson::AtOnce ? storyWithHandIn(task, std::move(steps), false) : steps;
}
