/*
 * Compares the role's attributes and power before and after growth, and plays the effects that
 * show the difference. updateAttribult() moves the current values to the old ones and calculates
 * new ones from the role, so it has to run once after the role's record has changed, and before
 * playForceAction() and playAddAttribult(), which read both sets. The effects for a new stage or
 * star run as timed sequences that block touches, refresh the screen on the way and allow touches
 * again in their last step.
 */
#include "scene/rolegrow/rolegrowmainui.h"

// The effects that the growth screen plays when a role has grown.

#include "common/spine.h"
#include "progress/stars.h"
#include "rules/gameconfigdata.h"
#include "scene/common/catapult/catapult.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

// Plays an effect once. `running` is the effect that was played last; it is removed if it has not ended.
void playOnce(Node& place, Weak<Node>& running, std::string_view effect, std::string_view animation,
    std::function<void()> done = {})
{
    if (running)
        running->remove();
    SP& shown = place.add(SP::create(effect), 10);
    shown.setAnimation(0, animation);
    shown.onComplete([&shown, done = std::move(done)] {
        if (done)
            done();
        REMOVE(shown);
    });
    running = &shown;
}

} // namespace

// A second call without a change in the record makes both sets equal: attributeChanges() then
// finds nothing, and the power has nothing to count.
void roleGrowMainUI::updateAttribult()
{
    attributes_ = attributesWith(role());
    previousAttributes_ = currentAttributes_;
    currentAttributes_ = attributes_.getAllAttribute();
    oldForce_ = newForce_;
    newForce_ = attributes_.getForceValue();
}

// Returns pairs of attribute id and difference. An attribute without an old value is left out,
// since there is nothing to subtract.
roleGrowMainUI::Changes roleGrowMainUI::attributeChanges() const
{
    // A change counts only if its displayed text has a digit from 1 to 9, so a tiny change whose
    // text is just zeros gives no notice.
    const auto shows = [](int id, double change) {
        return attributeChange(id, change).find_first_of("123456789") != std::string::npos;
    };
    Changes found;
    // Without an earlier set, full values would otherwise look like gains.
    if (!previousAttributes_.isRecord())
        return found;
    for (const auto& [id, value] : currentAttributes_.fields())
        if (const double change = value.number() - previousAttributes_[id].number();
            previousAttributes_.has(id.toText()) && shows(static_cast<int>(id.id()), change))
            found.emplace_back(static_cast<int>(id.id()), change);
    return found;
}

void roleGrowMainUI::playAddAttribult()
{
    changeNotices_->skipWaitingAttributes();
    // A change of -5 is shown for a plain attribute but dropped for a percentage.
    for (const auto& [attribute, change] : attributeChanges())
        if (change > 0 || !gCon.AttrPercentTab(attribute)) // percentages are shown only when they rise
            pushAttriNum(attribute, change);
}

// The delayed action holds its own copy of `changes`, so an updateAttribult() within that second
// does not alter what is shown. Unlike playAddAttribult(), this also shows percentages that fall.
void roleGrowMainUI::showChangesLater(const Changes& changes)
{
    constexpr double seconds = 1;
    changeNotices_->node().run(sequence({delay(seconds), [this, changes] {
        for (const auto& [attribute, change] : changes)
            pushAttriNum(attribute, change);
    }}));
}

void roleGrowMainUI::pushAttriNum(int attribute, double change)
{
    changeNotices_->pushElementAttriNum(attributeLine(attribute, change));
}
void roleGrowMainUI::pushTipText(std::string_view text) { changeNotices_->pushElementText2(risingText(text)); }

// Rounds down, so the values in between look whole while the power counts: 1234.9 appears as 1234.
void roleGrowMainUI::showForce(double force)
{
    child<Label>(infoPart("ImageForceBg"), "AtlasLabelForceNum")
        .setText(format("%d", static_cast<std::int64_t>(std::floor(force))));
}

void roleGrowMainUI::playForceAction()
{
    constexpr double seconds = 0.5;
    Node& plate = infoPart("ImageForceBg");
    Node& place = childNode(plate, "AtlasLabelForceNum");
    playOnce(place, forceEffect_, "ui_0277", "1_1");
    // Stops a count that is still running; otherwise two counts would write to the same label.
    plate.stopActions(forceCountTag);
    showForce(oldForce_);
    plate.run(animateValue(seconds, oldForce_, newForce_, [this](double force) { showForce(force); }), forceCountTag);
    place.run(sequence({scaleTo(0.12, 1.18), scaleTo(0.3, 1).ease(backOut)}));
}

void roleGrowMainUI::playRoleBaseEffect()
{
    playOnce(infoPart("NodeRoleEffectFollow"), roleEffect_, "ui_0277", "1_2");
    Node& figure = childNode(infoPart("TujianRoleIcon"), "figure"); // the figure bounces for joy
    figure.run(sequence({scaleTo(0.1, 1.05, 0.96), scaleTo(0.12, 0.97, 1.05), scaleTo(0.18, 1).ease(backOut)}));
}

// `running` counts the effects of one kind and must outlive them, because the callback keeps a
// reference to it. While three are running, a further call does nothing and does not call `done`.
void roleGrowMainUI::playRoleEffect(int& running, std::string_view effect, std::function<void()> done)
{
    constexpr int maxEffects = 3;
    if (running >= maxEffects)
        return;
    ++running;
    SP& shown = infoPart("NodeRoleEffectAbove").add(SP::create(effect), 10);
    shown.setAnimation(0, "1");
    shown.onComplete([&shown, &running, done = std::move(done)] {
        --running;
        if (done)
            done();
        shown.remove();
    });
}

void roleGrowMainUI::playRoleAddExpEffect() { playRoleEffect(addExpEffects_, "ui_0269"); }

void roleGrowMainUI::playRoleUpLevelEffect()
{
    setRoleListAndCloseButtonEnabled(false);
    // If this effect is skipped at the limit, the callbacks of those already running still enable
    // the list and the button.
    playRoleEffect(upLevelEffects_, "ui_0270", [this] { setRoleListAndCloseButtonEnabled(true); });
}

void roleGrowMainUI::playRoleUpStageEffect(std::function<void()> done)
{
    // Effects for the qualities 1 to 5; quality 1 has none.
    static constexpr const char* colours[] = {"", "ui_0273", "ui_0274", "ui_0275", "ui_0276"};
    constexpr double swingDelay = 1.667, colourDelay = 0.5, finalDelay = 0.5;
    SP::playOnce(infoPart("NodeRoleEffectAbove"), "ui_0300", "1_1", {}, 10);
    playRoleBaseEffect();
    blockTouches(true);
    Node& card = infoPart("TujianRoleIcon");
    // The turns of 4, -8 and 4 degrees add up to 0, so the card ends upright. They take 0.08 +
    // 0.16 + 0.09 = 0.33 s, which is subtracted from colourDelay: the next step comes 1.667 + 0.5
    // = 2.167 s after the start.
    card.run(sequence({delay(swingDelay), rotateBy(0.08, 4), rotateBy(0.16, -8), rotateBy(0.09, 4),
        delay(colourDelay - 0.33),
        [this] {
            updateRoleInfo();
            // Quality 3 plays colours[2], ui_0274. The clamp keeps the index inside the table for
            // other values.
            if (const auto quality = std::clamp<std::int64_t>(role().data["QualityLv"].integer(1), 1, 5); quality > 1)
                SP::playOnce(infoPart("NodeRoleEffectFollow"), colours[quality - 1], "1", {}, 10);
            playRoleBaseEffect();
        },
        delay(finalDelay),
        [this, done = std::move(done)] {
            updateAttribult();
            playForceAction();
            updateUI();
            blockTouches(false);
            if (done)
                done();
        }}));
}

// Each large star needs several small ones. Lights up the new small star, or shows how a new large star flies to its
// place.
void roleGrowMainUI::playEvolveEffect(std::function<void()> done)
{
    blockTouches(true);
    const auto data = role().data;
    Node& stars = infoPart("panel_star");
    Node& small = childNode(stars, "Panel_small_star");
    const auto play = [](Node& parent, Vec2 place, const char* effect, const char* animation) -> SP& {
        SP& shown = parent.add(SP::create(effect), 10);
        shown.setPosition(place);
        shown.setAnimation(0, animation);
        return shown;
    };
    // The record already has the new star. With StarStage 4, small_star4 flashes; 0 means that the
    // small stars have become a large one.
    if (const auto stage = data["StarStage"].integer(); stage != 0) {
        SP& flash = play(small, childNode(small, format("small_star%d", stage)).position(), "ui_0469", "1");
        // Calls playStarFollowUp() only once: at the animation's event, or at its end if it has no event.
        const auto once = [this, done, begun = std::make_shared<bool>(false)] {
            // Both handlers hold a copy of this lambda, so the flag is behind a shared pointer.
            // With a plain bool in each copy, the follow-up could run twice.
            if (!std::exchange(*begun, true))
                playStarFollowUp(done);
        };
        flash.registerSpineEventHandler([once](const auto&) { once(); }, SP::Event::Custom);
        flash.onComplete([&flash, once] {
            once();
            flash.remove();
        });
        return;
    }
    constexpr double flight = 0.3;
    Node& role = *stars.parent();
    // Roles with a maximum of 7 stars use another row of places. With Star 3, the new star lands
    // on bg_3.
    Node& place = childNode(childNode(stars, getRoleMaxNum(this->role().roleId()) == 7 ? "star_node" : "star_node_1"),
        format("bg_%d", data["Star"].integer()));
    for (int star = 1; star <= 9; ++star)
        childNode(small, format("small_star%d", star)).setVisible(false);
    SP& gathers = play(small, {small.width() / 2, small.height() / 2}, "ui_0470", "1");
    gathers.onComplete([this, play, &gathers, &role, &place, done] {
        gathers.remove();
        SP& flies = play(role, infoPart("NodeRoleEffectAbove_0").position(), "ui_0470", "2");
        // The flying star is a child of `role`, so its target is converted from the coordinates of
        // the place's parent.
        const Vec2 target = place.parent()->toNode(role, place.position());
        flies.run(sequence({moveTo(flight, target).ease(exponentialIn), [this, play, &flies, &role, target, done] {
                                SP& burst = play(role, target, "ui_0268", "1");
                                burst.onComplete([&burst] { burst.remove(); });
                                flies.remove();
                                playStarFollowUp(done);
                            }}));
    });
}

// Plays the effects that follow a new star: the role is updated first, then the power counts up and the changed
// attributes are shown. `done` is called at the end.
void roleGrowMainUI::playStarFollowUp(std::function<void()> done)
{
    part("PanelRoleBaseInfo").run(sequence({delay(0.01), [this] {
                                                updateRoleInfo();
                                                playRoleBaseEffect();
                                                STAR_SOUND(3);
                                            },
        delay(0.7), [this] {
            updateAttribult();
            playForceAction();
            playAddAttribult();
        },
        delay(0.9), [this, done = std::move(done)] {
            // Touches return after 0.01 + 0.7 + 0.9 = 1.61 s, when the power has finished its
            // count of 0.5 s.
            updateUI();
            blockTouches(false);
            done();
        }}));
}

// Does everything except show the notices, and returns the changes so that the caller can show
// them at another moment, for example with showChangesLater().
roleGrowMainUI::Changes roleGrowMainUI::updateAfterGrowthQuietly()
{
    updateAttribult();
    updateUI();
    playForceAction();
    playRoleBaseEffect();
    return attributeChanges();
}

// The returned changes can be dropped, because playAddAttribult() works them out again from the
// same two sets.
void roleGrowMainUI::updateAfterGrowth()
{
    updateAfterGrowthQuietly();
    playAddAttribult();
}
