/*
 * Holds the script of the first two tutorials and the building blocks for the others. A tutorial
 * returns a list of step records, each with a function to call and a type. line() and
 * reportStory() create single steps, and storyWithHandIn() joins a story with the steps that hand
 * in its task, or leaves the story out. The coloured words in `key` are filled in once by the
 * constructor and used by each line.
 */
#include "plotevent/tutorial/process_welcome.h"

#include "common/ploteventfunc.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/ploteventcomm.h"

FairyTutorial::FairyTutorial()
{
    useCommSim();
    constexpr Colour title{255, 240, 0}, ability{255, 120, 0}, place{255, 80, 80}, night{255, 120, 255};
    constexpr Colour gain{120, 255, 106}, stuff{12, 255, 255};
    // This assignment replaces the whole list, so it has to come before the loops, which append to
    // it.
    key = {{"变强", ability}, {"战斗力", ability}, {"战力", ability}, {"招式", title}, {"核心技能", title},
        {"头目", place}, {"领班", place}, {"阿岚", title}, {"老灯", title}, {"夜隼", title}, {"地下城", place},
        {"英雄地下城", night}};
    for (const char* word : {"队长", "灯长", "商城", "卡包", "天赋", "加成", "竞技场", "图鉴", "附魔", "雕纹", "精雕", "试炼场", "古神", "首饰"})
        key.emplace_back(word, title);
    for (const char* word : {"经验", "升级", "进阶", "升阶", "药水", "公会", "项链", "不要钱"})
        key.emplace_back(word, gain);
    for (const char* word : {"碎片", "粉尘", "进阶石", "智慧能量", "墨水"})
        key.emplace_back(word, stuff);
}

PlotStepRecord FairyTutorial::line(std::string_view text, int type, std::int64_t speaker)
{
    // The step runs after line() has returned, so it keeps its own copy of the text; a string_view
    // could point to memory that is gone by then. It also captures `this` for `key`, so the
    // tutorial must outlive its steps.
    return {.callFun = [this, speaker, text = std::string(text)] {
        dialogueUI& box = createDialogueLayer(speaker);
        box.resetId(speaker);
        box.setLeftText(text, key);
    }, .type = type};
}

PlotStepRecord FairyTutorial::reportStory(std::int64_t task)
{
    return {.callFun = [task] { elementFun::sendJuQingTaskFinish(1, task); }, .type = UITOUCH_TRGGER};
}

// A finished task needs just the hand-in. In that case `type` is ignored too, and the interface is
// opened by a different function.
plotEventBase::Steps FairyTutorial::storyWithHandIn(std::int64_t task, Steps story, bool givesLevel, int type)
{
    if (elementFun::isTaskFinish(1, task) == PLOTEVENT_STATUS::FINISH)
        return pEComm::withHandIn({}, pEComm::open_task_interface_without_remove, DIRECT, 0, givesLevel);
    return pEComm::withHandIn(std::move(story), pEComm::open_task_interface, type, 0, givesLevel);
}

const RegisteredScript<welcome> first("plotevent/tutorial/process_Welcome");
const RegisteredScript<LvlUp> levelUp("plotevent/tutorial/process_LvlUp");

plotEventBase::Steps welcome::getStepList()
{
    constexpr std::int64_t task = 1;
    return storyWithHandIn(task, {
        line("昨晚那盏灯，我在墙头就看见了。\n恭喜你，队长。", DIRECT),
        line("队长得一天比一天强，\n别的英雄才肯跟你走。"),
        line("怎么变强，我教你。\n先来见灯长，他给你备了东西。"),
        reportStory(task),
    }, false);
}

plotEventBase::Steps LvlUp::getStepList()
{
    constexpr std::int64_t task = 2;
    // reportStory() comes after the last line, so a player who leaves in the middle of the story
    // has not reported it and sees it again.
    Steps steps = storyWithHandIn(task, {
        line("光有胆子不够。每做完一个任务，\n就有经验，经验够了就升级。", DIRECT),
        line("任务多半在地下城里。\n怕黑吗？没事，灯也怕。"),
        reportStory(task),
    }, true);
    // This is the player's first new level, so the tutorial fairy also explains the back button.
    steps[steps.size() - 2].callFun = [this] {
        // This function replaces the one of the last step but one, so it has to call levelup()
        // itself. The index counts from the end because the story in front has three steps or
        // none. A change to the steps that withHandIn() appends must keep this position valid.
        pEComm::levelup(*this);
        showHint("你升级了。\n从这里回去。");
    };
    return steps;
}
