#include "scene/rolegrow/uplevel.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/commands.h"
#include "rules/rewards.h"
#include "scene/common/items/propicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr int potionType = 11;
// In seconds. While the finger stays down, the time between two potions starts at firstInterval. Every `hurryInterval`
// seconds, this time gets shorter by the duration of one time step, down to minInterval.
constexpr double firstInterval = 1.5, minInterval = 0.03, hurryInterval = 0.05;
constexpr double neverSeconds = 1e9;
constexpr bool forHeroes = true;

} // namespace

PotionResult potionResult(const Value& hero, std::int64_t mainLevel, double experience)
{
    const double exp = hero["Exp"].number();
    const std::int64_t level = hero["Lev"].integer();
    if (level > mainLevel)
        return {PotionResult::AboveLimit};
    const double next = getExpByLevel(mainLevel + 1, forHeroes);
    const double room = next > 0 ? next - 1 - exp : getExpByLevel(mainLevel, forHeroes) - exp;
    if (room <= 0 || level == mainLevel)
        return {PotionResult::AtLimit};
    return {PotionResult::Allowed, std::min(experience, room)};
}

upLevel::upLevel(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_uplevel", screen)
{
    std::vector<Value> potions;
    for (const Value& row : cfg("object").items())
        if (row["type"].integer() == potionType)
            potions.push_back(row);
    std::ranges::sort(potions, {}, [](const Value& row) { return row["quality"].integer(); });
    cells_.push_back({0, 0, 0, &part("Prop_1")});
    for (std::size_t at = 0; at < std::min<std::size_t>(potions.size(), 3); ++at)
        cells_.push_back({potions[at]["id"].id(), potions[at]["quantity"].number(), 0,
            &part(format("Prop_%d", at + 2))});
    for (Cell& cell : cells_) {
        Widget& area = child<Widget>(*cell.node, "Panel_touch");
        childNode(*cell.node, "PropIcon").setVisible(cell.id != 0);
        childNode(*cell.node, "ButtonShop").setVisible(cell.id == 0);
        child<Label>(*cell.node, "TextGives")
            .setText(cell.id ? format("+%d经验", static_cast<int>(cell.givenExperience)) : "去商城");
        if (cell.id == 0) {
            area.onTap([] {
                BUTTON_SOUND();
                gotoMallById(MALL_PAGE_TYPE::ADVICE);
            });
            continue;
        }
        binding<propIcon>(childNode(*cell.node, "PropIcon")).setItemCanEnable(false);
        area.onTouch([this, &cell](Widget&, TouchPhase phase) {
            if (phase != TouchPhase::Moved)
                handlePress(cell, phase == TouchPhase::Began);
        });
    }
    setUpdating(true);
    // The hero may have gained levels on another screen, for example in a battle. The bar shows them at once, because
    // only levels from potions have an effect.
    keepUpToDate(*this, [this] {
        shownProgress_ = progress();
        showBar();
    });
}

double upLevel::progress() const
{
    const double exp = role().data["Exp"].number();
    const std::int64_t level = getLeveByExp(exp, forHeroes);
    const double base = getExpByLevel(level, forHeroes), next = getExpByLevel(level + 1, forHeroes);
    return static_cast<double>(level) + (next > base ? std::min(0.9999, (exp - base) / (next - base)) : 0);
}

void upLevel::updateUI()
{
    if (!shownHero_.isSameObject(role().data)) {
        shownHero_ = role().data;
        shownProgress_ = progress();
    }
    for (Cell& cell : cells_)
        if (cell.id && !pressed_) {
            cell.count = getHavePropNum(cell.id);
            showCount(cell);
        }
    showBar();
}

void upLevel::showCount(Cell& cell)
{
    propIcon& icon = *childNode(*cell.node, "PropIcon").findAttachment<propIcon>();
    icon.setPropInfo(cell.id, cell.count);
    icon.setGrayEnable(cell.count <= 0);
}

// --- pressing a potion ---

void upLevel::handlePress(Cell& cell, bool down)
{
    childNode(*cell.node, "SpriteSelectHalo").setVisible(down);
    cell.node->setPressScale(down ? 0.94 : 1);
    if (!down)
        return sendUsedPotions();
    pressed_ = &cell;
    usedPotions_ = 0;
    interval_ = secondsToNext_ = firstInterval;
    secondsSinceHurry_ = 0;
    heroBeforePress_ = Value::record({{"Exp", role().data["Exp"]}, {"Lev", role().data["Lev"]}});
    use(cell);
}

void upLevel::use(Cell& cell)
{
    const auto refuse = [this](std::string_view reason) {
        sceneFun.toast(reason);
        secondsToNext_ = neverSeconds; // no more potions until the finger is lifted
    };
    if (cell.count <= 0) {
        secondsToNext_ = neverSeconds;
        // Opens no box if the player has just used the last potion without lifting the finger. The box would cover the
        // page, and say that the player still owns these potions, because the server does not know yet of their use.
        if (usedPotions_ == 0)
            rolegrow::equipInfoUI::open({.id = cell.id, .kind = rolegrow::equipInfoUI::Item});
        return;
    }
    const PotionResult result = potionResult(role().data, gPLAYER.getRoleLevel(), cell.givenExperience);
    if (result.state == PotionResult::AboveLimit)
        return refuse("英雄大于主角等级,不能继续升级!!");
    if (result.state == PotionResult::AtLimit)
        return refuse("英雄不能大于主角等级,不能继续升级!!");
    --cell.count;
    ++usedPotions_;
    showCount(cell);
    const double exp = role().data["Exp"].number() + result.gain;
    role().data.set("Exp", exp);
    role().data.set("Lev", getLeveByExp(exp, forHeroes));
    Label& counter = part<Label>("AtlasLabelUseItemNum");
    counter.setText(format("+%d", usedPotions_));
    counter.stopActions();
    counter.setOpacity(255);
    counter.run(sequence({scaleTo(0.06, 1.25), scaleTo(0.12, 1), fadeOut(0.5)}));
    screen().playRoleAddExpEffect();
}

void upLevel::sendUsedPotions()
{
    const Cell* cell = std::exchange(pressed_, nullptr);
    if (!cell || usedPotions_ == 0)
        return;
    BUTTON_SOUND();
    sendRequest(CLI_USE_ITEM, "mercenaryUID",
        {{"uid", sProps.getItemByMember("id", cell->id)["uid"]}, {"count", usedPotions_}, {"tempData", usedPotions_}});
    usedPotions_ = 0;
}

void upLevel::update(double dt)
{
    if (screen().page() != this)
        return;
    if (pressed_ && (secondsSinceHurry_ += dt) >= hurryInterval) {
        secondsSinceHurry_ = 0;
        interval_ = std::max(minInterval, interval_ - dt);
    }
    if (pressed_ && (secondsToNext_ -= dt) <= 0) {
        secondsToNext_ = interval_;
        use(*pressed_);
    }
    const double target = progress();
    if (shownProgress_ == target) {
        levelsInRow_ = 0;
        return;
    }
    // The experience bar moves by at least `minSpeed` levels per second, and faster if it still has many levels to go.
    constexpr double minSpeed = 0.9, speedPerLevel = 3;
    const double before = shownProgress_;
    const double speed = std::max(minSpeed, (target - shownProgress_) * speedPerLevel);
    shownProgress_ = target < shownProgress_ ? target : std::min(target, shownProgress_ + dt * speed);
    showBar();
    if (std::floor(shownProgress_) > std::floor(before))
        playUpLevel();
}

// Called when another page opens. Moves the experience bar to its end at once, and shows the effects of a new level if
// the bar passes one.
void upLevel::handlePageLeft()
{
    sendUsedPotions();
    const double before = std::exchange(shownProgress_, progress());
    if (shownHero_.isSameObject(role().data) && std::floor(shownProgress_) > std::floor(before))
        screen().updateAfterGrowth();
}

void upLevel::playUpLevel()
{
    constexpr std::size_t maxEffects = 3;
    constexpr int highestStar = 7;
    levelsInRow_ = std::min(levelsInRow_ + 1, highestStar);
    STAR_SOUND(levelsInRow_);
    if (Node& place = part("NodeExpEffect"); place.children().size() < maxEffects)
        SP::playOnce(place, "ui_0302", "1_2", {}, 10);
    screen().playRoleUpLevelEffect();
    screen().updateAfterGrowth();
}

void upLevel::showBar()
{
    const std::int64_t level = static_cast<std::int64_t>(std::floor(shownProgress_));
    const double base = getExpByLevel(level, forHeroes), span = getExpByLevel(level + 1, forHeroes) - base;
    const double share = shownProgress_ - static_cast<double>(level);
    const bool top = span <= 0 || level >= static_cast<std::int64_t>(rule("MaxLevel"));
    Node& label = part("Panel_exp_label");
    child<Label>(label, "TextLevel").setText(std::to_string(level));
    child<Label>(label, "TextLevel").setX(top ? label.width() / 2 : 120);
    child<Label>(label, "TextNext").setText(std::to_string(level + 1));
    for (const char* name : {"arrow", "TextNext"})
        childNode(label, name).setVisible(!top);
    part<LoadingBar>("LoadingBar").setPercent(top ? 100 : share * 100);
    part("TextExp").setVisible(!top);
    part<Label>("TextExp").setText(format("%d/%d", static_cast<std::int64_t>(share * span),
        static_cast<std::int64_t>(span)));
}

void upLevel::receive(const Value& reply)
{
    if (reply["cmd"].integer() != CLI_USE_ITEM)
        return;
    if (const std::int64_t result = resultOf(reply); result != 0) {
        sceneFun.toast(format("升级失败%d", result));
        undoLastPress();
    }
    updateUI();
}

// Undoes the effect of the potions that were used since the finger went down, because the server has refused them.
void upLevel::undoLastPress()
{
    for (const auto& [field, value] : heroBeforePress_.fields())
        shownHero_.set(field.view(), value);
    shownProgress_ = progress();
    screen().updateAttribult();
    screen().updateUI();
}
