// The box in which hero and creature cards from the bag are turned into dust. The player chooses the number of cards of
// each rarity. TujianUI opens the box by its name.
#include "common/screens.h"
#include "common/spine.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "scene/base/baseui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/random.h"
#include "engine/controls.h"
#include "engine/particles.h"
#include "rules/commands.h"

#include <cmath>

namespace {

// load() caps the number of cards of each rarity at maxCards, so a single request can't turn more
// than 99 of one rarity into dust.
constexpr int rarityCount = 3, maxCards = 99;
constexpr double dustPerCard[rarityCount] = {10, 20, 40};

// Returns how many clouds of dust the effect shows for this number of cards.
int cloudCount(int cards)
{
    // Each step is the highest number of cards for its number of clouds: 4 cards make 4 clouds, 5
    // to 20 make 5, and 21 to 45 make 6. The search finds the first step that is not below
    // `cards`, so 10 cards stop at 20, index 4, and give 5.
    constexpr int steps[] = {1, 2, 3, 4, 20, 45, 75, 100};
    return cards == 0 ? 0 : static_cast<int>(std::ranges::lower_bound(steps, cards) - steps) + 1;
}

// Runs in a cycle: load() reads the bag and unlocks the sliders, setCount() follows the player's
// choice, resolve() locks the controls and sends the counts, and the end of the effect or a failed
// reply leads back to load().
class tujianResolveUI : public baseUI {
public:
    explicit tujianResolveUI(Node* scene) : baseUI("ui_tujian/U_TujianResolveUI", scene)
    {
        getChildByName<Widget>("bg").onTap([this] {
            BUTTON_SOUND();
            close();
        });
        // Updates the handbook behind this box, because the player may close the box before the effect has ended.
        onClosed([] { gTime.registerEvent("refreshUI"); });
        child<Widget>(dialog(), "fenjie_btn").onTap([this] { resolve(); });
        for (int kind = 0; kind < rarityCount; ++kind) {
            Slider& slider = child<Slider>(row(kind), "slider");
            // Turns the slider's percentage into whole cards: 50 percent of 7 cards is 3.5, which
            // rounds to 4.
            slider.onChange([this, kind](double percent) {
                setCount(kind,
                    static_cast<int>(std::round(percent * ownedCards_[static_cast<std::size_t>(kind)] / 100)));
            });
            const Node& stripes = child(slider, "Panel_1");
            // Each stripe drifts 30 units in 1.5 seconds and jumps back in a thousandth of a
            // second, so the drift seems endless.
            for (int at = 1; at <= 3; ++at)
                child(stripes, format("move_%d", at))
                    .setMotion(forever(sequence({moveBy(1.5, {30, 0}), moveBy(0.001, {-30, 0})})));
        }
        load();
        showScaleEffect(&dialog());
    }

private:
    Node& dialog() const { return child(getChildByName("panel"), "fenjie_1"); }
    Node& row(int kind) const { return child(dialog(), format("item_%d", kind + 1)); }

    void load()
    {
        // Must come before the calls of setCount(), which keep the button disabled while this is
        // true.
        isResolving_ = false;
        const auto cards = cardsInBag();
        // Selects all owned cards of each rarity. While the loop runs, the total may still contain
        // old counts of rarities not yet reached; the last call of setCount() sees all the new
        // ones.
        for (int kind = rarityCount - 1; kind >= 0; --kind) {
            const auto at = static_cast<std::size_t>(kind);
            ownedCards_[at] = std::min(maxCards, static_cast<int>(cards[at]));
            child<Widget>(row(kind), "slider").setTouchable(ownedCards_[at] > 0);
            child<Label>(row(kind), "txt_end").setText(std::to_string(ownedCards_[at]));
            setCount(kind, ownedCards_[at]);
        }
    }

    // The slider, the loading and the effect all change a count through this method, so the
    // slider, the labels, the total and the button stay in step with selectedCards_.
    void setCount(int kind, int count)
    {
        constexpr double thumb = 22;
        constexpr Colour reached{255, 244, 171}, usual{255, 255, 255};
        const auto at = static_cast<std::size_t>(kind);
        selectedCards_[at] = count;
        Slider& slider = child<Slider>(row(kind), "slider");
        // Without cards there is nothing to divide by, so the slider stays at 0.
        const double part = ownedCards_[at] > 0 ? static_cast<double>(count) / ownedCards_[at] : 0;
        // The count is whole, so the slider snaps to the exact place for it: 4 of 7 cards move it
        // from 50 to about 57.14 percent.
        if (slider.percent() != part * 100)
            slider.setPercent(part * 100);
        Label& number = child<Label>(slider, "cur_txt");
        number.setText(std::to_string(count));
        number.setX(slider.width() * part);
        // At both ends the number is hidden, and the label at that end changes colour instead.
        number.setVisible(count > 0 && count < ownedCards_[at]);
        Node& fill = child(slider, "Panel_1");
        // The fill ends 22 units before the slider's position. Near the start this would be
        // negative, so the width stops at 0.
        fill.setSize(std::max(0.0, slider.width() * part - thumb), fill.height());
        child<Label>(row(kind), "txt_begin").setColour(count == 0 ? reached : usual);
        child<Label>(row(kind), "txt_end").setColour(count > 0 && count == ownedCards_[at] ? reached : usual);
        child<Label>(row(kind), "get_num").setText(Value(count * dustPerCard[kind]).toText());
        double all = 0;
        // Adds up all rarities, not just the changed one: 2 cards of the first and 1 of the third
        // give 2 * 10 + 40 = 60.
        for (int other = 0; other < rarityCount; ++other)
            all += selectedCards_[static_cast<std::size_t>(other)] * dustPerCard[other];
        child<Label>(dialog(), "resolve_txt").setText(Value(all).toText());
        setButtonEnable(child<Widget>(dialog(), "fenjie_btn"), all > 0 && !isResolving_);
    }

    void resolve()
    {
        BUTTON_SOUND();
        isResolving_ = true;
        setButtonEnable(child<Widget>(dialog(), "fenjie_btn"), false);
        for (int kind = 0; kind < rarityCount; ++kind)
            child<Widget>(row(kind), "slider").setTouchable(false);
        // The position in the list tells the rarity, so rarities with a count of 0 are sent too.
        const Value counts = Value::list();
        for (const int count : selectedCards_)
            counts.push(count);
        gNet.request(*this, Value::record({{"cmd", CLI_TUJIAN_RESOLVE}, {"ralityTab", counts}}),
            [this](const Value& reply) {
                // After a success isResolving_ stays true until the effect calls load(). After a
                // failure load() unlocks the box at once and selects all owned cards again.
                if (isSuccess(reply))
                    return playResolveEffect();
                sceneFun.toast("分解失败，请再试一次");
                load();
            });
    }

    // Shows how the selected cards turn into dust: clouds of dust fly from the cards into the picture of a flask, while
    // the numbers of selected cards count down to 0. More cards make more clouds.
    void playResolveEffect()
    {
        constexpr double secondsBetween = 0.1, secondsPerFlight = 0.2, flySeconds = 0.5;
        // The largest count sets the length for all rarities, so that their countdowns take the
        // same time.
        const int clouds = cloudCount(*std::ranges::max_element(selectedCards_));
        for (int kind = 0; kind < rarityCount; ++kind) {
            const int count = selectedCards_[static_cast<std::size_t>(kind)];
            for (int flight = 0; flight < cloudCount(count); ++flight)
                after(secondsBetween * flight, [this, kind] { fly(kind); });
            // Spreads the countdown evenly: with 10 cards and 5 clouds it takes 1 second, so the
            // number falls every 0.1 seconds and reaches 0 after 0.9. For a count of 0 the loop
            // doesn't run, so nothing is divided by 0.
            for (int step = 1; step <= count; ++step)
                after(secondsPerFlight * clouds * (step - 1) / count,
                    [this, kind, left = count - step] { setCount(kind, left); });
        }
        // Waits for the countdown and one more flight. With 5 clouds that is 1.5 seconds, while
        // the last cloud starts after 0.4 and arrives at about 0.9.
        after(secondsPerFlight * clouds + flySeconds, [this] {
            gTime.registerEvent("refreshUI");
            load();
        });
    }

    void fly(int kind)
    {
        static constexpr const char *starts[] = {"1_3", "1_5", "1_1"}, *arrives[] = {"1_4", "1_6", "1_2"};
        const Vec2 from = child(dialog(), format("from_%d", kind + 1)).position();
        const Vec2 to = child(dialog(), "still").position(), distance = to - from;
        SP::playOnce(dialog(), "ui_0041", starts[kind], from, 2)
            .setRotation(static_cast<double>(base::gameRandom().integer(0, 180)));
        Particles& dust = dialog().add(make<Particles>(std::string_view(format("particle/fenjie_%d", kind + 1))), 2);
        // The control points of a cubic Bézier curve, relative to `from`. Their random heights
        // give each cloud a path of its own.
        const Vec2 firstControl{distance.x * 0.2, static_cast<double>(base::gameRandom().integer(-100, 100))};
        const Vec2 secondControl{distance.x * 0.75, static_cast<double>(base::gameRandom().integer(-196, 196))};
        dust.setPosition(from);
        // The start point is the origin of the offsets, so its term drops out. At t = 0 the cloud
        // is at `from`, and at t = 1 only `distance` remains, which puts it exactly at `to`.
        const auto moveAlongCurve = [&dust, from, distance, firstControl, secondControl](double t) {
            const double u = 1 - t;
            dust.setPosition(
                from + firstControl * (3 * u * u * t) + secondControl * (3 * u * t * t) + distance * (t * t * t));
        };
        dust.run(sequence({animateValue(0.5, 0, 1, moveAlongCurve), [this, &dust, to, kind] {
            dust.remove();
            SP::playOnce(dialog(), "ui_0041", arrives[kind], to, 2);
        }}));
    }

    // Indexed by rarity from 0, like dustPerCard and the rows of the dialog.
    std::array<int, rarityCount> ownedCards_{}, selectedCards_{};
    // True until the effect has ended. Meanwhile, the numbers of selected cards count down, so the button must not use
    // them for another request.
    bool isResolving_ = false;
};

} // namespace

const screens::Registered<tujianResolveUI> registered("tujianResolveUI");
