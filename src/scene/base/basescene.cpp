#include "scene/base/basescene.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "scene/base/baseui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/scenetools.h"
#include "tools/soundfunc.h"

#include "base/memory.h"
#include "engine/touch_order.h"
#include "engine/layout.h"
#include "engine/screen.h"
#include "engine/scroll.h"
#include "engine/skeleton.h"

namespace {

Ref<Node> MAIN_MAP;

} // namespace

baseScene::baseScene(std::string_view layout)
{
    setName("baseScene");
    setTag(SCENE_TAG);
    mapNode_ = make<Node>();
    add(mapNode_);
    director().setTimeScale(DEFAULT_SPEED);
    sceneFun.setCurScene(*this);
    if (!layout.empty()) {
        rootNode_ = loadLayout(layout);
        resizeToVisibleBand(*rootNode_);
        add(rootNode_);
    }
    addGameInfoToScene(*this);
    addLetterbox(*this, true);
    watchTouches();
    onKey([](Key key, bool pressed) { pressed ? sceneFun.keyPressed(key) : sceneFun.keyReleased(key); });
    setUpdating(true);
}

void baseScene::watchTouches()
{
    constexpr double minDragLength = 20;
    Node& watcher = create<Node>();
    watcher.setGlobalZ(10);
    const auto ended = [this](const Touch& touch) {
        sceneFun.setMousePos(touch.position);
        after(0.01, [this] { direction_ = 0; });
    };
    watcher.listen({.began = [](const Touch& touch) {
                        sceneFun.setMousePos(touch.position);
                        return true;
                    },
        .moved = [this](const Touch& touch) {
            sceneFun.setMousePos(touch.position);
            if (direction_ != 0 || ScrollView::scrollingLocked())
                return;
            const Vec2 drag = touch.position - touch.start;
            directionX_ = drag.x > 0;
            directionY_ = drag.y > 0;
            if (drag.length() < minDragLength)
                return;
            direction_ = std::abs(drag.x) > std::abs(drag.y) ? 1 : 2;
            // A drag that began on a box in front of this screen is not reported.
            if (const Widget* const touched = touchableWidgetAt(*this, touch.start);
                !touched || (rootNode_ && isSameOrInside(*touched, *rootNode_)))
                DirectionChange(direction_);
        },
        .ended = ended,
        .cancelled = ended});
}

void baseScene::pump(double dt)
{
    gNet.update(dt);
    gTime.update(dt);
    if (baseInit_ && (sinceClockUpdate_ += dt) > 1) {
        sinceClockUpdate_ = 0;
        refreshServerTime(*this);
    }
}

// During a fade between two screens, the old screen is still updated, but it receives no packets. Otherwise, both
// screens would handle the same packet.
void baseScene::beforeUpdates(bool onTop) { gNet.setPacketVisible(onTop); }

void baseScene::onEnter()
{
    constexpr double doubleTapSeconds = 0.3;
    playBgMusic();
    unlock();
    // When the player returns to this screen, touches are blocked for a moment. Otherwise, the second tap of a double
    // tap on the other screen's back button would act here.
    if (std::exchange(baseInit_, true)) {
        lock();
        after(doubleTapSeconds, [this] { unlock(); });
    }
    gFun.switchToNewScene(*this);
    if (addMap_ && MAIN_MAP && MAIN_MAP->parent() != mapNode_.get()) {
        MAIN_MAP->detach();
        mapNode_->add(MAIN_MAP);
    }
}

void baseScene::onEnterFinished()
{
    after(2, [] {
        Skeleton::clearCache();
        font().releaseUnused();
        pictures().releaseUnused();
        returnFreeMemory(); // worth it after a battle, because much memory has just been released
    });
}

void baseScene::onExit()
{
    // These screens are replaced by the main city. When they close, the city already contains its map, so the map must
    // not be removed.
    for (const char* sceneName : {"roleListScene", "loginScene", "secondMainScene", "activeLoading"})
        if (name() == sceneName)
            return;
    if (MAIN_MAP && MAIN_MAP->scene() == this)
        MAIN_MAP->detach();
}

void baseScene::onCleanup() { gSound.unCacheUse(); }

void baseScene::setMap(const Ref<Node>& map) { MAIN_MAP = map; }

void baseScene::lock()
{
    if (!lockLayout_) {
        lockLayout_ = make<Panel>(canvasSize);
        lockLayout_->setName("lockLayout");
        add(lockLayout_, LOCAL_ZORDER_SCENE_UI_TOP);
    }
    lockLayout_->setTouchable(true);
}

void baseScene::unlock()
{
    if (lockLayout_)
        lockLayout_->setTouchable(false);
}

// Plays the music from the screen's row in the table `bgmusic`. Without a row, the current music continues. A row with
// an empty list stops the music.
void baseScene::playBgMusic()
{
    const Value row = cfg("bgmusic")[name()];
    if (row.missing())
        return;
    if (row["res"].empty())
        gSound.stopBgMusic();
    else // if there are two pieces of music, the second one is for players of the alliance
        gSound.playBgMusicByDirectStatus(row["res"][row["res"].size() > 1 && !gPLAYER.isHorde() ? 1 : 0].text(), true, false);
}

void baseScene::showCampBg()
{
    ImageView& picture = rootNode_->add(
        make<ImageView>(gPLAYER.isHorde() ? "images/ui/common/horde.jpg" : "images/ui/common/aliance.jpg"), -1);
    picture.setAnchor(0, 0);
    picture.setSize(1280, 720);
    picture.setPosition(0, (rootNode_->height() - 720) / 2);
}

void baseScene::UpdateChengJiu()
{
    constexpr double shownSeconds = 1.7, fadeSeconds = 0.3;
    if (gChengJiuFinshList.empty() || gPLAYER.isNewBie() || plotEventFunc.isNewBie()
        || (achievementBox_ && achievementBox_->parent()))
        return;
    if (achievementBlocker_ && achievementBlocker_->parent()) {
        cancel(achievementTimer_);
        achievementTimer_ = after(1, [this] { UpdateChengJiu(); });
        return;
    }
    constexpr std::size_t maxSingleBoxes = 3; // if more achievements wait, one box shows them all
    const bool many = gChengJiuFinshList.size() > maxSingleBoxes;
    const Ref<Node> box = screens::panel("ach_get_ach_layer",
        many ? gChengJiuFinshList.clone() : gChengJiuFinshList[0]);
    many ? gChengJiuFinshList.clear() : gChengJiuFinshList.removeAt(0);
    achievementBox_ = &add(box, LOCAL_ACHIEVEMENT_BOX);
    box->setVisible(true);
    Node* main = box->findDeep("Panel_main");
    if (const auto panel = dynamic_cast<baseUI*>(box.get()); panel && main)
        panel->showScaleEffect(main);
    box->run(sequence({delay(shownSeconds), [main = Weak<Node>(main)] {
                           if (main)
                               main->run(fadeOut(fadeSeconds));
                       },
        delay(fadeSeconds), [this, weakBox = Weak<Node>(box)] {
            if (weakBox)
                weakBox->remove();
            achievementBox_ = nullptr;
            UpdateChengJiu();
        }}));
}
