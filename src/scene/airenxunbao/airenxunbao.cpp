/*
 * Runs a treasure hunt in which the player pays for a trip and five reels reveal the reward.
 * begin() checks the price and asks the server, roll() sets all reels turning, and stop() halts
 * them from the first to the last. After the last one, the box with the reward opens, and closing
 * it brings updateInfo() to offer the next trip. The number of trips made, kept in the role's
 * record, selects the row of the table with price and reward.
 */
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/basescene.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <array>
#include <cmath>
#include <optional>

namespace {

// A reel with the digits from 0 to 9, as in a slot machine. It spins until setNum() gives the digit at which it has to
// stop, and then slows down.
class randNumNode : public baseCustomWidget {
public:
    [[maybe_unused]] static constexpr const char *_name = "randNumNode", *_bindRes = "ui_airenxunbao/RandNumNode";

    // Has to come before setNum(), because it clears the target digit. `position_` is kept, so the
    // reel starts from the digit at which it rests.
    void startRoll()
    {
        isSpinning_ = true;
        targetDigit_.reset();
        slowdownElapsed_ = 0;
    }
    // Only stores the target; myUpdate() starts to slow down when this digit next comes up.
    // `stopped` is called without a check, so it must not be empty.
    void setNum(int digit, std::function<void()> stopped)
    {
        targetDigit_ = digit;
        stopped_ = std::move(stopped);
    }
    void myUpdate(double dt) override
    {
        // The reel spins by `digitsPerSecond` digits per second. At the end, it slows down for `slowdownSeconds`
        // seconds and `slowdownDigits` digits.
        constexpr double digitsPerSecond = 27, slowdownSeconds = 1.2, slowdownDigits = 10;
        if (!isSpinning_)
            return;
        // A value above 0 means that the reel is already slowing down.
        if (slowdownElapsed_ > 0) {
            slowdownElapsed_ += dt;
            const bool isSlowingDown = slowdownElapsed_ < slowdownSeconds;
            // The reel covers most of the way early: after 0.6 of the 1.2 seconds, progress is 1 -
            // 2^-5, about 0.97. Just before the end it is about 0.999, so the last step to 1 is
            // hardly visible.
            const double progress = isSlowingDown ? 1 - std::pow(2, -10 * slowdownElapsed_ / slowdownSeconds) : 1;
            // The way is 10 digits, one full turn, so the reel ends on the digit where it began to
            // slow down: from 27 to 37, both shown as 7.
            show(slowdownStart_ + slowdownDigits * progress);
            if (isSlowingDown)
                return;
            isSpinning_ = false;
            // Goes back by the full turn, which shows the same digit. The state is settled before
            // stopped_() runs, because that starts the next step of the sequence.
            position_ = slowdownStart_;
            return stopped_();
        }
        const double before = std::floor(position_);
        position_ += digitsPerSecond * dt;
        // The digit must have been reached in this very frame. From 26.8, a step of 0.45 leads to
        // 27.25, so a target of 7 starts the slowdown at 27. If a long frame skips the target, the
        // reel turns on until it comes up again.
        if (targetDigit_ && std::floor(position_) > before
            && static_cast<int>(std::floor(position_)) % 10 == *targetDigit_) {
            slowdownStart_ = std::floor(position_);
            slowdownElapsed_ = dt;
        }
        show(position_);
    }

private:
    // Draws the digit and the one after it, shifted by the fraction. Position 12.25 shows 2 and 3
    // with the strip at -34; after 9 comes 0.
    void show(double position)
    {
        constexpr double digitHeight = 136;
        Node& strip = getChildByName("bg");
        const int digit = static_cast<int>(std::floor(position)) % 10;
        strip.setY(-(position - std::floor(position)) * digitHeight);
        child<Label>(strip, "num").setText(std::to_string(digit));
        child<Label>(strip, "next").setText(std::to_string((digit + 1) % 10));
    }

    bool isSpinning_ = false;
    std::optional<int> targetDigit_;
    std::function<void()> stopped_;
    // Positions count digits and are not wrapped at 10; show() takes the last decimal digit.
    double position_ = 0, slowdownStart_ = 0, slowdownElapsed_ = 0;
};

Value rowOf(std::int64_t trip) { return cfg("treasure", trip); }

} // namespace

// The player pays diamonds to a dwarf, who searches for treasure. The player always gets back more diamonds than
// they have paid. Each role can do this only a few times.
class Airenxunbao_ui : public baseUI {
public:
    explicit Airenxunbao_ui(Node* scene);

private:
    static constexpr int reelCount = 5;
    static std::int64_t trips() { return gROLEDATA["DataBuff"]["AiRenXunBao"].integer(); }
    void updateInfo();
    void begin();
    void roll(double reward);
    void stop(int reel, const std::string& digits);
    Node& part(std::string_view name) const { return child(getChildByName("bg"), name); }
    std::array<randNumNode*, reelCount> reels_{};
    Weak<Node> rolling_; // exists while the reels turn; the box with the diamonds opens when it is removed
};

struct AirenxunbaoScene : baseScene {
    AirenxunbaoScene() : baseScene("ui_airenxunbao/s_airenxunbao_scene")
    {
        setName("Airenxunbao_scene");
        add(make<Airenxunbao_ui>(this));
    }
};
const screens::Registered<AirenxunbaoScene> registered("Airenxunbao_scene");

Airenxunbao_ui::Airenxunbao_ui(Node* scene) : baseUI("ui_airenxunbao/l_airenxunbao_ui", scene)
{
    for (int reel = 1; reel <= reelCount; ++reel)
        reels_[static_cast<std::size_t>(reel) - 1] = &binding<randNumNode>(child(part("numbg"), format("num%d", reel)));
    SP& dwarf = getChildByName("bg").add(SP::create("ui_0532"), 11);
    dwarf.setPosition(256, 273);
    dwarf.setAnimation(0, "1", true);
    dynamic_cast<Widget&>(part("begin")).onTap([this] {
        BUTTON_SOUND();
        begin();
    });
    dynamic_cast<Widget&>(part("ButtonClose")).onTap([] {
        BUTTON_SOUND();
        sceneFun.popScene();
    });
    updateInfo();
    showScaleEffect(&getChildByName("bg"));
}

// Trips count from 1, and a missing row for the next one means that none are left. Also ends the
// display of the search, both after a failure and when the reward box closes.
void Airenxunbao_ui::updateInfo()
{
    const Value next = rowOf(trips() + 1);
    for (const char* name : {"mode1", "begin"})
        part(name).setVisible(next.isRecord());
    for (const char* name : {"mode2", "no"})
        part(name).setVisible(!next.isRecord());
    part("searching").setVisible(false);
    child<Label>(part("mode1"), "cost").setText(next["cost"].toText());
}

void Airenxunbao_ui::begin()
{
    if (!afford(OBJID::KEJIN, rowOf(trips() + 1)["cost"].number()))
        return;
    // Hiding the button prevents a second request before the reply arrives.
    for (const char* name : {"mode1", "begin"})
        part(name).setVisible(false);
    part("searching").setVisible(true);
    gNet.request(*this, Value::record({{"cmd", CLI_AI_REN_XUN_BAO}}), [this](const Value& reply) {
        if (!isSuccess(reply)) {
            sceneFun.toast("哎呀,寻宝失败了!");
            return updateInfo();
        }
        // The count has to be stored before the box closes, or updateInfo() would offer the same
        // trip again. With 2 trips made, the price came from row 3; the reply says 3, and the
        // reward is read from row 3 too.
        gROLEDATA.ensureRecord("DataBuff").set("AiRenXunBao", reply["count"]);
        roll(rowOf(reply["count"].integer())["reward"].number());
    });
}

void Airenxunbao_ui::roll(double reward)
{
    constexpr double spinSeconds = 0.5;
    for (randNumNode* reel : reels_)
        reel->startRoll();
    rolling_ = &create<Node>();
    // Prepares the box now, but it opens when stop() removes `rolling_`. The box may outlive this
    // screen, hence the weak reference.
    NewGetPropsUI::openAfter(*rolling_, Value::list({Value::record({{"id", OBJID::KEJIN}, {"count", reward}})}),
        [self = Weak<Airenxunbao_ui>(this)](NewGetPropsUI& box) {
            box.setCloseCallBack([self](bool) {
                if (self)
                    self->updateInfo();
            });
        });
    // A reward of 880 becomes "00880", one digit for each of the five reels. Rewards must stay
    // below 100000, since stop() reads just the first five digits.
    after(spinSeconds, [this, reward] { stop(0, format("%05d", static_cast<int>(reward))); });
}

// Stops the reels one after the other, each with a higher tone than the last.
void Airenxunbao_ui::stop(int reel, const std::string& digits)
{
    const auto at = static_cast<std::size_t>(reel);
    // The call after the last reel ends the sequence. Until then, each reel gets its digit only
    // when the one before it has stopped.
    if (reel == reelCount)
        return rolling_->remove();
    reels_[at]->setNum(digits[at] - '0', [this, reel, digits] {
        STAR_SOUND(reel + 1);
        stop(reel + 1, digits);
    });
}
