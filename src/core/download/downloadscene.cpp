#include "core/download/downloadscene.h"

#include "common/glocal.h"
#include "core/config.h"
#include "core/download/downloadpromptui.h"
#include "init.h"

#include "engine/files.h"
#include "native/device.h"

namespace {

constexpr double megabyte = 1048576;

std::vector<std::string> addresses()
{
    std::vector<std::string> found;
    for (std::string_view left = gConfig.CHECK_URL; !left.empty();) {
        const auto comma = std::min(left.find(','), left.size());
        found.emplace_back(left.substr(0, comma));
        left.remove_prefix(std::min(left.size(), comma + 1));
    }
    return found;
}

} // namespace

downLoadScene::downLoadScene() : coreBaseScene("ui_updatedownload/S_DownLoadScene")
{
    setName("downLoadScene");
    getChildByName("version").setVisible(false);
    ImageView& picture = add(make<ImageView>("ui/loading/1.jpg"), -1);
    picture.setAnchor(0, 0);
    picture.setPosition(0, 120);
    picture.setSize(1280, 720);
    panel_ = &add(make<downLoadUI>(Ref<Widget>(&getChildByName<Widget>("downLoadUI")), *this));
    panel_->show();
}

downLoadUI::downLoadUI(const Ref<Widget>& root, coreBaseScene& scene) : core_baseUI(root), scene_(scene)
{
    child<Label>(getChildByName("Sprite_Describe"), "Text_Describe").setOutline(2, {0, 0, 0});
    describe("正在连接奥斯维兰大陆");
    setBar(0, "0/100");
}

void downLoadUI::show()
{
    setVisible(true);
    after(0, [this] { gConfig.QEL_ENABLE_CHECK_UPDATE && !gConfig.CHECK_URL.empty() ? downloadCheck() : toNextStep(); });
}

// --- what is shown ---

void downLoadUI::describe(std::string_view text)
{
    if (text_ == text)
        return;
    text_ = text;
    dots_ = 0;
}

void downLoadUI::setBar(double percent, std::string_view numbers)
{
    const Node& ground = getChildByName("LoadingBarBg");
    LoadingBar& bar = child<LoadingBar>(ground, "LoadingBar");
    percent_ = std::max(percent_, percent); // never back
    bar.setPercent(percent_);
    child<Label>(ground, "num").setText(numbers);
    Node& glow = child(ground, "LoadingBarHalo");
    glow.setVisible(percent_ > 1 && percent_ < 100);
    glow.setX(bar.box().x + bar.width() * percent_ / 100);
}

void downLoadUI::update(double dt)
{
    constexpr double dotTime = 0.4;
    constexpr int most = 6;
    dots_ += dt;
    std::string suffix;
    for (int count = static_cast<int>(dots_ / dotTime) % (most + 1); count > 0; --count)
        suffix += " .";
    child<Label>(getChildByName("Sprite_Describe"), "Text_Describe").setText(text_ + suffix);
    if (!updates_)
        return;
    updates_->deliver();
    if (watching_)
        takeState();
}

// --- the update ---

void downLoadUI::downloadCheck()
{
    const std::string folder = files::writableFolder();
    if (gConfig.IS_CLEAR_WRITEABLE != 0 && gLocal.getCommParam({"clearWriteAbleCode"}).integer(-1) != native::GetThisVerCode()) {
        gLocal.setCommParam(native::GetThisVerCode(), {"clearWriteAbleCode"});
        gLocal.setUncompressStatus(false);
        native::Updates::clean(folder);
    }
    if (!native::isNetworkConnected())
        return retryAfter("未发现网络, 点击重试");
    updates_ = std::make_unique<native::Updates>(native::Updates::Settings{addresses(), gConfig.UPDATE_KEY, folder});
    updates_->check();
    watching_ = true;
}

void downLoadUI::takeState()
{
    using State = native::Updates::State;
    switch (updates_->state()) {
    case State::Failed: return retryAfter("网络异常, 点击重试");
    case State::Offered: return updates_->load();
    case State::Loading: return progress();
    case State::NothingNew: return toNextStep();
    case State::Installed:
        progress();
        return toNextStep();
    default: return;
    }
}

void downLoadUI::progress()
{
    const double total = updates_->bytes(), fetched = updates_->fetched(), speed = updates_->speed() / 1024;
    const bool done = updates_->state() == native::Updates::State::Installed;
    const double percent = done ? 100 : std::min(99.0, std::floor(fetched / std::max(1.0, total) * 100));
    setBar(percent, format("%.1fMB/%.1fMB", fetched / megabyte, total / megabyte));
    if (done)
        return describe("正在进入奥斯维兰大陆");
    const std::string rate = speed > 1024 ? format("%.1fMB/s", speed / 1024) : format("%.1fKB/s", speed);
    describe("正在下载最新的游戏内容，成功进入游戏后可获得丰厚的奖励！ " + rate);
}

void downLoadUI::retryAfter(std::string_view text)
{
    watching_ = false;
    const auto box = make<downLoadPromptUI>(text);
    box->setVisibleCloseButton(false);
    box->setSureCallback([this, box = box.get()] {
        box->remove();
        after(0.5, [this] { downloadCheck(); });
    });
    scene_.add(box);
}

void downLoadUI::toNextStep()
{
    if (std::exchange(left_, true))
        return;
    watching_ = false;
    if (!updates_ || updates_->bytes() == 0)
        setBar(100, "100/100");
    after(0.2, initGame);
}
