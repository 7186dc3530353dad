#include "scene/pvpscene/arena_run_head.h"

#include "common/spine.h"
#include "rules/arena.h"
#include "rules/gameconfigdata.h"
#include "scene/pvpscene/arena_head.h"
#include "tools/soundtools.h"

#include "base/random.h"

namespace {

constexpr double headDistance = 240;
// While a reel spins, two movements of its portraits are added:
// 1. A movement with the speed `freeSpeed`. After `freeSeconds` seconds, it slows down. When its speed has fallen to
//    `freeEnd`, it ends.
// 2. A step in each frame. It is `firstStep` points long at first, and gets one point shorter every `stepSeconds`
//    seconds, until it is `slowStep` points long. Shortly before the portraits stop, it is `lastStep` points long.
constexpr double freeSpeed = 1900, freeSeconds = 1, deceleration = 800, freeEnd = 480;
constexpr double firstStep = 60, slowStep = 15, lastStep = 10, stepSeconds = 0.04;

} // namespace

void arena_run_head::onAttach()
{
    Node& window = childNode(panel(), "window");
    heads_[0] = &binding<arena_head>(childNode(window, "head"));
    const Vec2 stopPosition = heads_[0]->node().position();
    stopY_ = stopPosition.y;
    SP& light = window.add(SP::create("ui_0121"), -1);
    light.setPosition(stopPosition);
    light.setScale(0.7);
    light.setAnimation(0, "1_1", true);
    light.setVisible(false);
    light_ = &light;
    for (int other = 1; other < 3; ++other) {
        heads_[other] = &createWidget<arena_head>(window);
        heads_[other]->node().setScale(heads_[0]->node().scale());
        heads_[other]->setLevel(visualRandom().integer(1, 60));
    }
    for (arena_head* head : heads_)
        head->setDiamondUpPos();
    showRandomPlayers();
    resetPositions();
    showName(false);
}

// Shows random players on the two portraits below the opponent's.
void arena_run_head::showRandomPlayers()
{
    for (int other = 1; other < 3; ++other) {
        heads_[other]->setInfo(100 + 100 * visualRandom().integer(1, 3),
            visualRandom().integer(1, arena::legendTier), 3, 3300, 0);
        heads_[other]->hideTheStar();
    }
}

void arena_run_head::resetPositions()
{
    for (int at = 0; at < 3; ++at)
        heads_[at]->node().setPosition(heads_[0]->node().x(), stopY_ - at * headDistance);
}

void arena_run_head::showPlayer(const Value& row)
{
    const Value role = row["RoleData"];
    userId_ = row["UserID"];
    heads_[0]->showStanding(role, 0);
    heads_[0]->hideTheStar();
    heads_[0]->setLevel(role["Lev"]);
    Label& name = child<Label>(panel(), "name");
    name.setText(role["RoleName"].toText());
    name.setColour(gCon.Role_qualityColor(role["QualityLv"].integer(1)));
    child<Label>(panel(), "zhanli").setText(Value(std::floor(role["ZhanDouLi"].number())).toText());
    showName(true);
    showPower(true);
}

void arena_run_head::showName(bool shown) { childNode(panel(), "name").setVisible(shown); }

void arena_run_head::showPower(bool shown)
{
    for (const char* part : {"Image_power", "zhanli"})
        childNode(panel(), part).setVisible(shown);
}

void arena_run_head::setSp1IsVisible(bool lit) { light_->setVisible(lit); }

// --- spinning ---

void arena_run_head::spin(std::function<void()> onStop)
{
    onStop_ = std::move(onStop);
    showName(false);
    showPower(false);
    freeSpeed_ = freeSpeed;
    stepDistance_ = firstStep;
    spinSeconds_ = 0;
    nextSlowdown_ = stepSeconds;
    phase_ = Running;
}

void arena_run_head::myUpdate(double dt)
{
    if (!isSpinning())
        return;
    double distance = stepDistance_;
    spinSeconds_ += dt;
    if (freeSpeed_ > 0) {
        distance += freeSpeed_ * dt;
        if (spinSeconds_ > freeSeconds && (freeSpeed_ -= deceleration * dt) <= freeEnd)
            freeSpeed_ = 0;
    }
    if (spinSeconds_ >= nextSlowdown_ && stepDistance_ > slowStep) {
        --stepDistance_;
        nextSlowdown_ = spinSeconds_ + stepSeconds;
    }
    moveHeadsUp(distance);
}

// Moves the portraits up. A portrait that leaves the window at the top comes back below the last one.
void arena_run_head::moveHeadsUp(double distance)
{
    for (arena_head* head : heads_)
        head->node().shift({0, distance});
    const double previousY = heads_[0]->node().y();
    for (const int at : {2, 1, 0})
        if (Node& head = heads_[at]->node(); head.y() >= stopY_ + headDistance)
            head.setY(heads_[(at + 2) % 3]->node().y() - headDistance);
    const double y = heads_[0]->node().y();
    if (y < previousY)
        TICK_SOUND(); // one tick each time the opponent's portrait passes, so the ticks become slower with the reel
    if (phase_ == Running && freeSpeed_ == 0 && stepDistance_ <= slowStep && y < previousY)
        phase_ = LastRound;
    else if (phase_ == LastRound && y >= stopY_ - headDistance) {
        phase_ = Arriving;
        stepDistance_ = lastStep;
    } else if (phase_ == Arriving && y >= stopY_)
        stopAction();
}

// Stops the reel. The opponent's portrait swings a little too far and back. Then a light reveals the opponent's name
// and strength.
void arena_run_head::stopAction()
{
    KNOCK_SOUND();
    freeSpeed_ = stepDistance_ = 0;
    resetPositions();
    showRandomPlayers();
    heads_[0]->node().run(sequence({moveBy(0.5, {0, 30}), moveBy(0.1, {0, -30}), [this] {
        SP& light = SP::playOnce(panel(), "ui_0125", "1", childNode(panel(), "Node_spine_pos").position(), 1);
        light.registerSpineEventHandler(
            [this](const Skeleton::EventInfo& event) { event.name == "chuxian_up" ? showName(true) : showPower(true); },
            SP::Event::Custom);
        light.registerSpineEventHandler([this](const Skeleton::EventInfo&) {
            showName(true);
            showPower(true);
        }, SP::Event::Complete);
        if (const auto callback = std::exchange(onStop_, nullptr))
            callback();
    }}));
}
