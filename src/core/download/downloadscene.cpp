/*
 * Takes the player from the update check to the start of the game, driven by update(). In each
 * frame it calls deliver() on the updater and, while watching_ is set, lets the updater's state
 * choose the next step. On Android a first round deals with the app's package, and a second one,
 * with a new updater and package_ false, deals with the content. Message boxes stop the watching,
 * and a retry begins again at downloadCheck(). The rounds end in toNextStep(), unless the app has
 * to be installed or replaced first.
 */
#include "core/download/downloadscene.h"

#include "common/glocal.h"
#include "core/config.h"
#include "core/download/downloadpromptui.h"
#include "init.h"
#include "sdkplatform/platformbase.h"

#include "engine/files.h"
#include "native/device.h"

namespace {

constexpr double megabyte = 1048576;
constexpr const char* packageFile = "update.apk";

// Returns the addresses from which updates are loaded. If `package` is true, these are updates of the app itself, which
// are in a folder for each distribution channel. Otherwise, they are updates of its content.
std::vector<std::string> addresses(bool package)
{
    const std::string channel = package ? gSDK.getInstance().getChannelId() : "0";
    std::vector<std::string> found;
    // CHECK_URL is a list separated by commas. For "a/,b/" and channel "7", the result is
    // "a/apk/ch_7/" and "b/apk/ch_7/"; for channel "0" or for content, it is "a/" and "b/". After
    // the last address the rest becomes empty, which ends the loop.
    for (std::string_view left = gConfig.CHECK_URL; !left.empty();) {
        const auto comma = std::min(left.find(','), left.size());
        found.push_back(std::string(left.substr(0, comma)) + (channel == "0" ? "" : "apk/ch_" + channel + "/"));
        left.remove_prefix(std::min(left.size(), comma + 1));
    }
    return found;
}

std::string packageFolder() { return files::writableFolder() + "package/"; }

std::string_view textOf(native::Updates::Fault fault)
{
    switch (fault) {
    case native::Updates::Fault::Forged: return "更新内容未通过校验, 点击重试";
    case native::Updates::Fault::Unwritable: return "更新内容无法保存, 请检查存储空间后点击重试";
    default: return "网络异常, 点击重试";
    }
}

} // namespace

downLoadScene::downLoadScene() : coreBaseScene("ui_updatedownload/S_DownLoadScene")
{
    setName("downLoadScene");
    getChildByName("version").setVisible(false);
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
    after(0,
        [this] { gConfig.QEL_ENABLE_CHECK_UPDATE && !gConfig.CHECK_URL.empty() ? downloadCheck() : toNextStep(); });
}

// --- text and loading bar ---

void downLoadUI::describe(std::string_view text)
{
    // progress() calls this in each frame. Without this test, the dots would start again each time
    // and never appear while the text stays the same.
    if (text_ == text)
        return;
    text_ = text;
    dotsSeconds_ = 0;
}

void downLoadUI::setBar(double percent, std::string_view numbers)
{
    const Node& ground = getChildByName("LoadingBarBg");
    LoadingBar& bar = child<LoadingBar>(ground, "LoadingBar");
    percent_ = std::max(percent_, percent); // the bar never moves back
    bar.setPercent(percent_);
    child<Label>(ground, "num").setText(numbers);
    Node& glow = child(ground, "LoadingBarHalo");
    glow.setVisible(percent_ > 1 && percent_ < 100);
    // Puts the glow at the end of the filled part: for a bar that begins at 20 and is 400 wide, 25
    // percent gives 120.
    glow.setX(bar.boundingBox().x + bar.width() * percent_ / 100);
}

void downLoadUI::update(double dt)
{
    constexpr double dotTime = 0.4;
    constexpr int maxDots = 6;
    dotsSeconds_ += dt;
    // Number of spaces on each side of the centred text. The moving dots replace spaces on the right, because the text
    // would move if its length changed.
    constexpr std::size_t spaces = 14;
    std::string suffix;
    // After 1 second, 1 / 0.4 is cut to 2, so two dots are shown. The count goes from 0 to 6 and
    // starts again after 2.8 seconds.
    for (int count = static_cast<int>(dotsSeconds_ / dotTime) % (maxDots + 1); count > 0; --count)
        suffix += " .";
    // Six dots take 12 characters, so this only adds spaces and never cuts off a dot.
    suffix.resize(spaces, ' ');
    child<Label>(getChildByName("Sprite_Describe"), "Text_Describe").setText(std::string(spaces, ' ') + text_ + suffix);
    if (!updates_)
        return;
    updates_->deliver();
    if (watching_)
        handleUpdateState();
}

// --- the update ---

void downLoadUI::downloadCheck()
{
    const std::string folder = files::writableFolder();
    // When the stored version code differs from the running app's, removes the updates that were
    // installed before. The new code is stored, so a retry does not delete them again.
    if (gConfig.IS_CLEAR_WRITEABLE != 0
        && gLocal.getCommParam({"clearWriteAbleCode"}).integer(-1) != native::GetThisVerCode()) {
        gLocal.setCommParam(native::GetThisVerCode(), {"clearWriteAbleCode"});
        gLocal.setUncompressStatus(false);
        native::Updates::deleteInstalled(folder);
        native::Updates::deleteInstalled(packageFolder());
    }
    if (!native::isNetworkConnected())
        return offerRetry("未发现网络, 点击重试");
    // Other platforms skip the package and begin with the content.
    check(native::platform() == "android");
}

void downLoadUI::check(bool package)
{
    package_ = package;
    // setBar() keeps the highest percentage, so without this reset the bar would stay where the
    // package's download or a failed attempt left it.
    percent_ = 0;
    // Replaces the updater of the previous round, so the offer and byte counts read from now on
    // belong to the new one. Packages have their own folder, apart from the content.
    updates_ = std::make_unique<native::Updates>(native::Updates::Settings{
        addresses(package), gConfig.UPDATE_KEY, package ? packageFolder() : files::writableFolder()});
    updates_->check();
    watching_ = true;
}

void downLoadUI::handleUpdateState()
{
    using State = native::Updates::State;
    switch (updates_->state()) {
    case State::Failed: return offerRetry(textOf(updates_->fault()));
    // A package that is not newer than the running app, or an offer without the package file, is
    // passed over without a download.
    case State::Offered: return package_ && !isNewPackage() ? continueAfterPackage() : updates_->download();
    case State::Downloading: return progress();
    case State::NothingNew: return package_ ? continueAfterPackage() : toNextStep();
    case State::Installed:
        // Has to come first, because continueAfterPackage() may replace the updater from which
        // progress() reads the sizes.
        progress();
        return package_ ? continueAfterPackage() : toNextStep();
    default: return;
    }
}

// --- the package ---

bool downLoadUI::isNewPackage() const
{
    return updates_->offer()["version"].number() > static_cast<double>(gConfig.VERSION_NAME)
        && updates_->offer()["files"].has(packageFile);
}

// Installs a new version of the app if there is one. If the app is too old but no new version can be downloaded, the
// player has to get it from the app store. Otherwise, continues with the content update.
void downLoadUI::continueAfterPackage()
{
    // Without this, update() would come back here in the next frame and open another box. check()
    // switches the watching on again for the content.
    watching_ = false;
    gConfig.ONLINE_VERSION = static_cast<long>(updates_->offer()["version"].number());
    if (isNewPackage())
        return toInstallApk();
    // With version 5 running, an offer whose "oldest" is 6 stops here, while 5 goes on to the
    // content.
    if (updates_->offer()["oldest"].number() > static_cast<double>(gConfig.VERSION_NAME))
        return notInstallApk();
    check(false);
}

void downLoadUI::toInstallApk()
{
    downLoadPromptUI& box = ask("版本需要更新,请点确定开始安装");
    box.setSureCallback([this, &box] {
        box.setString("正在进行安装前准备,请耐心等候...");
        box.hideUpdateButton();
        // The installation is started from a timer and not within the tap, after the text and the
        // button have been changed.
        after(0, [this, &box] {
            // On success the box stays open without its button. On failure it is replaced by a new
            // one, so that the player can try again.
            if (native::InstPacket(packageFolder() + "download/" + packageFile))
                return;
            box.remove();
            toInstallApk();
        });
    });
}

void downLoadUI::notInstallApk()
{
    downLoadPromptUI& box = ask("有重要更新内容,请前往应用商店更新 更新即可领取超值补偿大礼包");
    box.setSureCallback([&box] {
        box.hideUpdateButton();
        director().end();
    });
}

// --- progress, messages and the start of the game ---

void downLoadUI::progress()
{
    const double total = updates_->totalBytes(), fetched = updates_->fetchedBytes();
    const double speed = updates_->bytesPerSecond() / 1024;
    const bool done = updates_->state() == native::Updates::State::Installed;
    // 3 MB of 8 MB gives 37. The value stays at 99 until the state is Installed, even if all bytes
    // have arrived, and a total of 0 does not cause a division by zero.
    const double percent = done ? 100 : std::min(99.0, std::floor(fetched / std::max(1.0, total) * 100));
    setBar(percent, format("%.1fMB/%.1fMB", fetched / megabyte, total / megabyte));
    if (done)
        return describe("正在进入奥斯维兰大陆");
    const std::string rate = speed > 1024 ? format("%.1fMB/s", speed / 1024) : format("%.1fKB/s", speed);
    describe("正在下载最新的游戏内容，成功进入游戏后可获得丰厚的奖励！ " + rate);
}

downLoadPromptUI& downLoadUI::ask(std::string_view text)
{
    const auto box = make<downLoadPromptUI>(text);
    box->setVisibleCloseButton(false);
    return scene_.add(box);
}

void downLoadUI::offerRetry(std::string_view text)
{
    // The failed state would otherwise open a new box in each frame.
    watching_ = false;
    downLoadPromptUI& box = ask(text);
    box.setSureCallback([this, &box] {
        box.remove();
        after(0.5, [this] { downloadCheck(); });
    });
}

void downLoadUI::toNextStep()
{
    // Only the first call gets past this line, so initGame is scheduled once.
    if (std::exchange(isLeaving_, true))
        return;
    watching_ = false;
    // If nothing was downloaded, the bar has not been filled yet. After a download, progress() has
    // already set it to 100 and shows the sizes, which are kept.
    if (!updates_ || updates_->totalBytes() == 0)
        setBar(100, "100/100");
    after(0.2, initGame);
}
