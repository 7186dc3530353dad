#include "common/screens.h"
#include "data/activity_data_process.h"
#include "data/gamesetting.h"
#include "plotevent/newbiebattle/entrance.h"
#include "scene/base/basescene.h"
#include "scene/scenefun.h"

#include "engine/label.h"

// Screen between the sign-in and the city, shown while the activities that have changed are downloaded. It is created
// with the number of these activities, or, after the role's creation, with [number, true].
class activeLoadingScene : public baseScene {
public:
    explicit activeLoadingScene(const Value& with)
        : baseScene("ui_loadcfg/Scene"),
          totalRequests_(static_cast<std::size_t>(
              std::max<std::int64_t>(1, (with.isList() ? with[0] : with).integer()))),
          fromCreation_(with.isList() && with[1].boolean())
    {
        setName("activeLoading");
        child<Label>(getChildByName("bg"), "text").setText("正在布置活动");
    }
    void onEnter() override
    {
        baseScene::onEnter();
        if (!std::exchange(hasRequested_, true))
            activity_data_process::sendLoadConfigData();
    }
    void update(double dt) override
    {
        // Seconds after which the game continues, even if the data of some activities has not arrived. This data is
        // then received in the background.
        constexpr double maxSeconds = 10;
        baseScene::update(dt);
        waitedSeconds_ += dt;
        const std::size_t left = std::min(activity_data_process::getWaitLoadNum(), totalRequests_);
        const double percent = 100.0 * static_cast<double>(totalRequests_ - left) / static_cast<double>(totalRequests_);
        child<Label>(getChildByName("bg"), "now").setText(format("%d%%", static_cast<int>(percent)));
        if (const auto bar = dynamic_cast<LoadingBar*>(rootNode()->findDeep("LoadingBar")))
            bar->setPercent(percent);
        if ((left == 0 || waitedSeconds_ > maxSeconds) && !std::exchange(hasLeft_, true))
            openNextScreen();
    }

private:
    void openNextScreen()
    {
        if (fromCreation_ && STARTS_WITH_INTRO)
            return entrance.start();
        sceneFun.enterCity();
    }

    std::size_t totalRequests_;
    bool fromCreation_, hasRequested_ = false, hasLeft_ = false;
    double waitedSeconds_ = 0;
};

const screens::Registered<activeLoadingScene> registered("activeLoading");
