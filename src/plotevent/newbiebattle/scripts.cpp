/*
 * Plays the dialogues and the guided fight of the first battle, and the farewell in town after it.
 * The classes derived from introScript return lists of steps that run one after another: a step
 * waits for a tap or for some seconds, then shows a text or gives orders to the battle. The battle
 * or town is fetched through battle<>() when a step needs it, so the scripts keep no pointer to
 * it. A step that pauses the battle needs a later one that resumes it.
 */
#include "plotevent/newbiebattle/scripts.h"

#include "common/ploteventfunc.h"
#include "plotevent/newbiebattle/entrance.h"
#include "plotevent/newbiebattle/newbiebattle.h"
#include "plotevent/newbiebattle/secondmainscene.h"
#include "scene/battle/sdtbattle/sdtmainui.h"

namespace {

constexpr std::int64_t wall = 2008, witch = 2009, archer = 2010, beard = 2011, dragon = 2012, leader = 2013;
constexpr int red = SOILDER_TEAM::RED_TEAM, blue = SOILDER_TEAM::BLUE_TEAM;
constexpr Colour townName{255, 0, 0}, badge{120, 255, 106}, title{255, 240, 0}, enemy{255, 0, 255};
constexpr Colour ability{255, 120, 0};

// The id is read at each call. Steps made with line(ownRole(), ...) fix it while the list is
// built, so mainRoleIdStatic must be set before getStepList() runs.
std::int64_t ownRole() { return entrance.data()["mainRoleIdStatic"].id(); }

} // namespace

// Constructing these objects at program start registers the classes. A script is known by its
// path, so a path changed here must also change where the script is started.
const RegisteredScript<bossTalk> boss("plotevent/newbieBattle/bossTalkScript");
const RegisteredScript<niutouTalk> niutou("plotevent/newbieBattle/niutouTalk");
const RegisteredScript<newbieBattle> fight("plotevent/newbieBattle/plotScript");
const RegisteredScript<gameEndScript> end("plotevent/newbieBattle/gameEndScript");
const RegisteredScript<secondMainSceneScript> night("plotevent/newbieBattle/secondMainSceneScript");

introScript::introScript()
{
    // Pairs words with the colours that say() hands to the dialogue box. The constructor fills the
    // table, so the derived scripts share it: 守灯徽章 in the leader's last words gets the colour
    // (120, 255, 106).
    key = {{"灯城", townName}, {"守灯徽章", badge}, {"灯灵", badge}, {"队长", title}, {"灯长", title},
        {"核心技能", title}, {"灯不灭，人不散", title}, {"长夜军", enemy}, {"怒气", ability}};
}

void introScript::say(std::int64_t speaker, std::string_view text, std::string_view pose)
{
    dialogueUI& box = createDialogueLayer(speaker);
    box.resetId(speaker);
    box.play(pose);
    box.setLeftText(text, key);
}

// The step keeps views, not copies, of both strings and reads them when it runs. They must outlive
// the step list, as string literals do.
PlotStepRecord introScript::line(std::int64_t speaker, std::string_view text, double delay, std::string_view pose)
{
    return afterTap([this, speaker, text, pose] { say(speaker, text, pose); }, delay);
}

// --- the dragon mocks the team ---

plotEventBase::Steps bossTalk::getStepList()
{
    useCommSim();
    return {
        first([this] {
            // This pause lasts over the leader's answer until resumeAll() in the last step.
            battle<newBieBattle>().pauseAll();
            say(dragon, "长夜军走到哪儿，灯就灭到哪儿。\n你们这几盏，正好垫垫肚子。");
        }, 2),
        line(leader, "灯你可以吞。\n我们几个，硌牙。"),
        afterTap([this] {
            hideDialogueLayer();
            battle<newBieBattle>().speak(blue, dragon, "那就嚼碎了再咽。", 2, 2, "shuohua");
            battle<newBieBattle>().resumeAll();
        }),
    };
}

// --- the leader's last words ---

plotEventBase::Steps niutouTalk::getStepList()
{
    return {
        first([this] { say(leader, "咳……新来的，过来。\n就剩你还站着。"); }),
        line(ownRole(), "别说话，我去叫人！", 0, "alarm"),
        line(leader, "来不及了。这个拿着，守灯徽章。\n它还亮，灯就没有全灭。"),
        line(leader, "从现在起，你是队长。\n别问为什么，这儿没有别人了。"),
        line(leader, "把它带回灯城。\n告诉他们，断角这回没有跑。"),
        afterTap([this] {
            say(leader, "还有……我的角，是撞门上断的。\n别说出去。");
            // The leader disappears while his last text is still on the screen, so no step after
            // this one may need his figure.
            battle<newBieBattle>().niutouGone();
        }),
        line(ownRole(), "……我谁也不说。", 0.7, "grieve"),
        afterTap([this] {
            hideDialogueLayer();
            entrance.NiutouTalkEndFun();
        }, 0.5),
    };
}

// --- the tutorial battle ---

newBieBattle& newbieBattle::fight() const { return battle<newBieBattle>(); }
std::int64_t newbieBattle::playerRole() const { return ownRole(); }

// Calling this again during a pause just changes the text, so several texts can follow each other
// before one resumeBattle().
void newbieBattle::pauseAndSay(std::int64_t speaker, std::string_view text, std::string_view pose)
{
    fight().FORCE_STAND(true);
    say(speaker, text, pose);
}

void newbieBattle::resumeBattle()
{
    hideDialogueLayer();
    fight().FORCE_STAND(false);
}

PlotStepRecord newbieBattle::pauseStep(std::int64_t speaker, std::string_view text)
{
    return {.callFun = [this, speaker, text] { pauseAndSay(speaker, text); }, .type = UITOUCH_TRGGER};
}

// Hides the text but leaves the battle paused, because the ultimateStep() that follows for the
// same hero resumes it. The hero's id is part of the node name: beard gives hero_2011/headbg.
PlotStepRecord newbieBattle::pointAtHero(std::int64_t hero)
{
    return {.callFun = [this, hero] {
        hideDialogueLayer();
        fight().mainUI->showHerolHead(hero);
        pointAt(format("hero_%d/headbg", hero));
    }, .type = UITOUCH_TRGGER};
}

// Lets the hero use the skill and makes its effect follow the story: rage is filled to 100 first,
// and woundBoss() sets the boss's health whatever the hit does. If the hero isn't found, the boss
// is still wounded and the script goes on. The four calls lower the boss to 72, 46, 20 and at last
// 0.02 percent.
PlotStepRecord newbieBattle::ultimateStep(std::int64_t hero, std::int64_t skill, double bossPercentLeft,
    std::string_view bossText, double textDelay)
{
    return {.callFun = [this, hero, skill, bossPercentLeft, bossText, textDelay] {
        newBieBattle& scene = fight();
        resumeBattle();
        scene.NBsetRage(hero, 100);
        if (roleBase* role = scene.findRole(red, hero))
            role->roleAction(skill, true);
        scene.woundBoss(bossPercentLeft);
        // The delay counts from the start of the skill. With beard the boss speaks from 10.5 to
        // 12.5 seconds, which ends before the next step pauses the battle at 14.
        if (!bossText.empty())
            scene.speak(blue, dragon, bossText, textDelay, 2, "shuohua");
        // Undoes showHerolHead() from pointAtHero().
        scene.mainUI->hideHerolHead(hero);
    }, .type = UITOUCH_MASKUI};
}

void newbieBattle::begin()
{
    newBieBattle& scene = fight();
    for (const auto& [hero, rage] : {std::pair{wall, 45}, {witch, 30}, {archer, 0}, {beard, 70}})
        scene.NBsetRage(hero, rage);
    pauseAndSay(witch, "让开点，孩子。\n冻着了可别怪我。");
    // This must follow pauseAndSay(), which creates the dialogue box and starts its default pose.
    getDialogueLayer()->play("sgs");
    scene.NBclearSkillCD(dragon, 702, true, blue);
    // This is the skill that ultimateStep() starts for the witch later. The long cooldown keeps
    // her from using it on her own before that.
    scene.NBsetSkillCD(witch, 41004101, 999);
    scene.NBsetSkillCD(dragon, 704, 9, blue);
    scene.NBsetSkillCD(dragon, 703, 6, blue);
}

plotEventBase::Steps newbieBattle::getStepList()
{
    // Delays add up, since each step starts its wait when the one before is done. After the
    // player's character has promised to fight, the battle runs for 1.55 + 8 = 9.55 seconds until
    // the dragon speaks, and 2.9 seconds later the next pause begins.
    return {
        afterDelay(0.3, [this] { begin(); }),
        {.callFun = [this] {
            say(wall, "背着墙跑了一路，头有点晕。\n……断角的徽章在你手里？那你就是队长。");
            getDialogueLayer()->play("yun");
        }, .type = UITOUCH_TRGGER},
        {.callFun = [this] {
            resumeBattle();
            fight().healMainRole();
            // The player's character is still too afraid to fight.
            fight().mainRole->setState(SOILDER_STATE::STATE_SLEEP);
        }, .type = UITOUCH_TRGGER},
        afterDelay(1.5, [this] {
            // Cleared right before the pause, so that the dragon has this skill ready when the
            // battle goes on.
            fight().NBclearSkillCD(dragon, 702, true, blue);
            pauseAndSay(wall, "队长，别站着。\n站着这活儿归我。");
        }),
        pauseStep(playerRole(), "……好。我跟你们一起上！"),
        {.callFun = [this] { resumeBattle(); }, .type = UITOUCH_TRGGER},
        afterDelay(1.55, [] {}),
        afterDelay(8, [this] { fight().speak(blue, dragon, "长夜还长着呢！", 0, 2, "shuohua"); }),
        afterDelay(2.9, [this] { pauseAndSay(playerRole(), "它挨了打也不疼！\n有没有更狠的？", "alarm"); }),
        pauseStep(beard, "有。怒气满了，点我的头像，\n就能放核心技能。"),
        pointAtHero(beard),
        ultimateStep(beard, 4100910, 72, "玩够了。该熄灯了。", 10.5),
        afterDelay(14, [this] { pauseAndSay(playerRole(), "它要冲过来了！\n谁去挡一下？", "alarm"); }),
        pauseStep(wall, "这面墙我背了三十年，就等这一下。\n点我。"),
        pointAtHero(wall),
        ultimateStep(wall, 4100310, 46),
        afterDelay(10, [this] { pauseAndSay(playerRole(), "它停下了！\n冰婆婆，冻住它！"); }),
        pointAtHero(witch),
        ultimateStep(witch, 41004101, 20),
        afterDelay(6, [this] { pauseAndSay(playerRole(), "就差一口气。\n山雀，射它喉咙里的灯！"); }),
        pointAtHero(archer),
        ultimateStep(archer, 20102, 0.02),
    };
}

// --- after the dragon's death ---

plotEventBase::Steps gameEndScript::getStepList()
{
    return {
        first([this] { battle<newBieBattle>().speak(blue, dragon, "灯……还给你们……", 0, 2, "shuohua"); }, 1),
        first([this] { say(ownRole(), "天亮了？"); }, 1.2),
        line(wall, "是灯亮了。\n走吧，队长，送你回灯城。"),
        afterTap([] { entrance.enterSecondMainScene(); }),
    };
}

// --- back in town ---

secondMainScene& secondMainSceneScript::town() const { return battle<secondMainScene>(); }

plotEventBase::Steps secondMainSceneScript::getStepList()
{
    // The farewell step has doNext = false: the script stays there until farewell() itself calls
    // next(), and then leaves the town.
    return {
        first([this] { say(ownRole(), "昨天晚上，这条街还是黑的。"); }, 0.6),
        line(wall, "你带回来一盏，够这条街用了。\n外头还黑着，得一处一处去点。"),
        line(wall, "怒气、核心技能，你都看会了。\n剩下的，路上学。"),
        line(wall, "我们几个老骨头，各有各的墙要修。"),
        line(beard, "记住守灯人的规矩，就一句：\n灯不灭，人不散。"),
        {.callFun = &secondMainSceneScript::farewell, .type = UITOUCH_TRGGER, .isLock = false, .doNext = false},
        first([this] { town().jumpToMainScene(); }),
    };
}

// Runs on timers of the scene, counted from the tap: the veterans leave at 1 second, the player's
// character follows at 2.8 and stops at 5.2, when the fairy is created, and she speaks at 8.2. Her
// line must stay later than createAngle(), because findRole() doesn't know her before.
void secondMainSceneScript::farewell()
{
    constexpr double walkDistance = 700, speedFactor = 1 / 3.0;
    // Static, so that the lambda can pass it on by reference without capturing it.
    static constexpr Vec2 meetingPlace{579, 403};
    hideDialogueLayer();
    secondMainScene& scene = town();
    const Ref<roleBase> player = scene.mainRole;
    // A veteran who isn't in town is skipped. The timers hold plain pointers, which stay valid
    // because the scene keeps its figures in figures_.
    for (const std::int64_t id : {beard, witch, archer, wall})
        if (roleBase* veteran = scene.findRole(id)) {
            veteran->setDirection(-1);
            scene.after(1, [veteran] {
                veteran->speed *= speedFactor;
                veteran->moveBy({-walkDistance, 0});
                veteran->play(veteran->zouName, true);
            });
        }
    scene.after(2.8, [player] {
        player->visuals->speak("喂，一个都不留？", 0, 1);
        player->moveTo(meetingPlace);
    });
    scene.after(5.2, [player, &scene] {
        player->play(player->daijiName, true);
        player->setDirection(1);
        scene.createAngle();
        player->visuals->speak("……谁在发光？", 2, 1.5);
    });
    scene.after(8.2, [&scene] {
        if (roleBase* fairy = scene.findRole(tutorialFairy))
            fairy->visuals->speak("我是灯灵！灯长在等你。", 1.5, 1.5);
    });
    // The Ref keeps the script alive until the timer fires.
    scene.after(11.4, [self = Ref<secondMainSceneScript>(this)] { self->next(); });
}
