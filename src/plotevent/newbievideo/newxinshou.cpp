/*
 * Directs the demo battle: it times the lines of both sides, makes fighters use given skills, and
 * brings in the fairy after the guard's death. Most steps follow each other by time, but those
 * marked Waits stop the script until whenFinished() hears the end of a skill or the guard dies.
 * The guard's death leads through allFall() to the fairy's step, from any point of the fight. The
 * skip button and the last step both end in jumpToMainScene().
 */
#include "plotevent/newbievideo/newxinshou.h"

#include "common/gfun.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "plotevent/newbiebattle/firstmainscene.h"
#include "plotevent/newbievideo/kaichangdonghua.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/scenefun.h"

namespace {

constexpr std::int64_t fairy = 2000, guard = 2001, healer = 2002, caster = 2003, darkHealer = 2004, boss = 2005;
// Counted from 1: four opening steps and five steps of the fight come before it. Whoever adds or
// removes a step ahead of jinglingShow() must change this number.
constexpr int fairyStep = 10; // the number of the step in which the tutorial fairy appears
constexpr int red = SOILDER_TEAM::RED_TEAM, blue = SOILDER_TEAM::BLUE_TEAM;

} // namespace

sdtBattle& xinshoudh::fight() const { return battle<sdtBattle>(); }

// The battle can outlive the script, so the callback that refers to the script is taken out. The
// button is held weakly and may already be gone with its scene.
void xinshoudh::dispose()
{
    if (const auto battle = dynamic_cast<BattleBase*>(getBattle()))
        battle->setDeadCallback({});
    plotEventBase::dispose();
    if (skip_)
        skip_->remove();
}

void xinshoudh::heroSays(std::int64_t speaker, std::string_view text, double delay, double seconds)
{
    fight().speak(red, speaker, text, delay, seconds);
}
void xinshoudh::enemySays(std::int64_t speaker, std::string_view text, double delay, double seconds)
{
    fight().speak(blue, speaker, text, delay, seconds, "qipao");
}

void xinshoudh::cast(int team, std::int64_t speaker, std::int64_t skill)
{
    if (roleBase* role = fight().findRole(team, speaker))
        role->roleAction(skill, true);
}

// Ends a step marked Waits: when the given skill finishes, `then` runs and the script goes on,
// while the ends of other skills are ignored. There is one callback at a time, so a new call
// replaces the one before. It is cleared before `then` and next() run, so that it can't wipe out a
// callback which they set.
void xinshoudh::whenFinished(std::int64_t skill, std::function<void()> then)
{
    setSkillFinish([this, skill, then = std::move(then)](std::int64_t finished) {
        if (finished != skill)
            return;
        const auto follow = then; // a copy, because the next line deletes this callback
        setSkillFinish({});
        follow();
        next();
    });
}

// The button is dim and can't be tapped during the first 5 seconds. The timer belongs to the
// button itself.
void xinshoudh::addSkip()
{
    constexpr double lockedSeconds = 5, dim = 90;
    Button& button = addSkipButton(fight(), 2, [] { kaichangdonghua::jumpToMainScene(); });
    button.setGlobalZ(LOCAL_ZORDER_MESSAGE_BLOCK + 1);
    button.setOpacity(dim);
    button.setTouchable(false);
    button.after(lockedSeconds, [&button] {
        button.setOpacity(255);
        button.setTouchable(true);
    });
    skip_ = Weak<Node>(&button);
}

const RegisteredScript<xinshoudh> registered("plotevent/newbievideo/newxinshou");

plotEventBase::Steps xinshoudh::getStepList()
{
    // Building the list already adds the button, so the battle scene must exist by then.
    addSkip();
    return {
        at(2, [this] {
            // The lock lasts for the three opening lines and is released in the fourth step, 1 + 1
            // + 2 = 4 seconds later.
            fight().lockQishou(true);
            heroSays(healer, "油只剩半瓶了。");
            fight().setDeadCallback([this](roleBase& role) {
                if (role.id == guard)
                    allFall();
            });
        }),
        at(1, [this] { heroSays(caster, "火我有。"); }),
        at(1, [this] { heroSays(guard, "门我来挡。"); }),
        at(2, [this] {
            // In the loop below, the old fullhp is read before the fields are written, so 500
            // becomes 10000 in all three, and damage taken so far is healed.
            fight().lockQishou(false);
            // These three fighters get 20 times their health, because they must survive until the dialogue has ended.
            for (const std::int64_t fighter : {guard, healer, caster})
                if (roleBase* role = fight().findRole(red, fighter))
                    role->initfullhp = role->fullhp = role->hp = role->fullhp * 20;
            setSkillbeUsed([this](const StepFun::SkillUse& use) {
                if (use.skillId == 503) // the boss has roared, so these three fighters stop standing still in fear
                    for (const std::int64_t fighter : {guard, healer, caster})
                        if (roleBase* role = fight().findRole(red, fighter)) {
                            role->spine->resume();
                            role->play(role->daijiName, true);
                        }
            });
        }),
        at(2, [this] {
            // The script doesn't cast 503 itself. It waits until the boss has used it, and then
            // lets the guard answer with 303.
            enemySays(boss, "又是几盏小灯。", 3.2, 1.9);
            whenFinished(503, [this] { cast(red, guard, 303); });
        }, Waits),
        at(2, [this] {
            // This waits for the end of 300, which the script doesn't cast either, not for the 303
            // of the step before.
            heroSays(guard, "别退！", 0.3, 2);
            enemySays(darkHealer, "真晃眼。", 3.5, 1);
            fight().pMap->lock();
            whenFinished(300, [this] { cast(red, healer, 201), cast(red, caster, 101); });
        }, Waits),
        at(2.5, [this] {
            // Skill 201 was cast when the step before ended. It must still be running 2.5 seconds
            // later, or be used again, because its end isn't noticed before this step listens for
            // it. The same holds for 401 and the 3.5 seconds of the next step.
            enemySays(boss, "烫？", 0, 1);
            whenFinished(201, [this] { cast(blue, boss, 502), cast(blue, darkHealer, 401), cast(red, caster, 100); });
        }, Waits),
        at(3.5, [this] {
            heroSays(caster, "它还能长回来！", 0, 1);
            heroSays(guard, "先打后面那个！", 1, 1);
            enemySays(darkHealer, "晚了。", 4, 2);
            whenFinished(401, [this] { cast(red, healer, 202), cast(red, caster, 102), cast(red, guard, 301); });
        }, Waits),
        at(3, [this] {
            // Nothing in this step calls next(). The script goes on when the guard dies and
            // allFall() jumps ahead, which is why his health, raised twentyfold before, is cut to
            // 1.
            heroSays(guard, "我还……站得住……", 0, 1);
            enemySays(boss, "是吗。", 1, 1);
            if (roleBase* role = fight().findRole(red, guard)) // the next hit must kill the guard
                role->hp = 1;
            cast(red, caster, 102);
            setSkillFinish({});
        }, Waits),
        at(5, [this] { jinglingShow(); }),
        at(3, [this] { heroSays(fairy, "谁说灯都灭了？"); }),
        at(2, [this] {
            // The fighters have stood still since allFall(), so they are released for the fairy's
            // skill and stopped again for the next lines.
            fight().FORCE_STAND(false);
            cast(red, fairy, 602);
        }),
        at(2.5, [this] {
            fight().FORCE_STAND(true);
            enemySays(boss, "什么东西？");
            heroSays(fairy, "一盏没数进去的。", 1);
        }),
        at(3, [this] {
            fight().FORCE_STAND(false);
            enemySays(boss, "吞了你！", 1.5);
            cast(red, fairy, 603);
        }),
        at(1.8, [this] {
            heroSays(caster, "它怕光！", 5.5);
            cast(blue, boss, 502);
        }),
        at(1, [this] {
            // Both delays count from this step. The fairy's warning runs from 13 to 14 seconds,
            // and the next step casts her skill 601 just as it ends.
            heroSays(healer, "油来了！", 12, 1);
            heroSays(fairy, "都闭眼。", 13, 1);
        }),
        at(14, [this] { cast(red, fairy, 601); }),
        at(5.79, [this] { enemySays(boss, "影子而已……\n它还在后头……", 2, 2.5); }),
        at(5, [this] {
            // The lines are spaced a second apart: three questions at 0, 1 and 2, the fairy's four
            // answers at 3 to 6, and the shout of all three at 7. It ends at 9, before the
            // achievement appears at 10.5.
            fight().killAllBlueTeam();
            heroSays(healer, "你是谁？");
            heroSays(caster, "你从哪儿来？", 1);
            heroSays(guard, "你吃了吗？", 2);
            double when = 3;
            for (const char* text : {"灯灵。", "灯里。", "灯油就行。", "走吧，天快亮了。"})
                heroSays(fairy, text, when++, 1);
            for (const std::int64_t fighter : {healer, caster, guard})
                heroSays(fighter, "好！", 7, 2);
        }),
        at(10.5, [this] { chengjiu(); }),
        at(1, [] { kaichangdonghua::jumpToMainScene(); }),
    };
}

// Clears the death callback first, so that a later death can't start this again. The skill
// callback must go too: if the guard dies early, a pending whenFinished() would otherwise call
// next() after the jump and skip a step.
void xinshoudh::allFall()
{
    fight().setDeadCallback({});
    for (const auto& [fighter, delay] : {std::pair{healer, 0.0}, {caster, 1.0}})
        fight().speak(red, fighter, "老门闩！", delay, 1.5);
    enemySays(boss, "门开了。", 2);
    fight().FORCE_STAND(true);
    setSkillFinish({});
    jump(fairyStep); // skips the remaining steps of the fight if the guard dies earlier than planned
}

// The main role of this battle is the fairy, as the demo's data set it. The figure is faded in but
// not hidden here, so it must be transparent before.
void xinshoudh::jinglingShow()
{
    roleBase* role = fight().mainRole.get();
    if (!role)
        return;
    for (Node* shown : {static_cast<Node*>(role->spine), static_cast<Node*>(role->spine->spine())})
        if (shown)
            shown->run(fadeIn(2));
    SP& light = fight().pMap->layout->add(SP::create("zhiliaobo_beidaji_color_cx"), role->z() + 1);
    light.setPosition(role->position());
    light.setAnimation(0, "1");
    light.onComplete([&light] { light.remove(); });
}

// The panel stays for about a second, until the last step leaves for the city. One that isn't a
// baseUI appears without the scale effect.
void xinshoudh::chengjiu()
{
    constexpr std::int64_t seenLight = 5103007;
    constexpr int above = 10000;
    const Ref<Node> box = screens::panel("ach_get_ach_layer", seenLight);
    fight().add(box, above);
    box->setVisible(true);
    if (const auto panel = dynamic_cast<baseUI*>(box.get()))
        panel->showScaleEffect(box->findDeep("Panel_main"));
}
