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
        : baseScene("ui_loadcfg/Scene"), all_(static_cast<std::size_t>(std::max<std::int64_t>(1, (with.isList() ? with[0] : with).integer()))), fromCreation_(with.isList() && with[1].boolean())
    {
        setName("activeLoading");
        child<Label>(getChildByName("bg"), "text").setText("正在布置活动");
    }
    void onEnter() override
    {
        baseScene::onEnter();
        if (!std::exchange(asked_, true))
            activity_data_process::sendLoadConfigData();
    }
    void update(double dt) override
    {
        // Seconds after which the game continues. Missing activities are then received in the background.
        constexpr double longest = 10;
        baseScene::update(dt);
        waited_ += dt;
        const std::size_t left = std::min(activity_data_process::getWaitLoadNum(), all_);
        const double percent = 100.0 * static_cast<double>(all_ - left) / static_cast<double>(all_);
        child<Label>(getChildByName("bg"), "now").setText(format("%d%%", static_cast<int>(percent)));
        if (const auto bar = dynamic_cast<LoadingBar*>(rootNode()->findDeep("LoadingBar")))
            bar->setPercent(percent);
        if ((left == 0 || waited_ > longest) && !std::exchange(left_, true))
            goOn();
    }

private:
    void goOn()
    {
        if (fromCreation_ && STARTS_WITH_INTRO)
            return entrance.start();
        const Ref<Scene> city = screens::scene("mainScene");
        if (!city)
            return;
        sceneFun.popToRootScene();
        sceneFun.replaceScene(city, 1);
    }

    std::size_t all_;
    bool fromCreation_, asked_ = false, left_ = false;
    double waited_ = 0;
};

const screens::Registered<activeLoadingScene> known("activeLoading");
