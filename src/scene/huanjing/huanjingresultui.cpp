/*
 * Plays a list of results row by row with a chain of timers: open stores the attempts and starts
 * addRow, and addRow shows one of them and schedules itself again. shownCount_ is the index of the
 * next attempt and, once raised, the number printed on its row. A tap does not touch the timer
 * that is already running. It sets isFaster_, which shortens the times from the next row on. When
 * no attempt is left, addRow shows the button instead of a row.
 */
#include "scene/huanjing/huanjingresultui.h"

#include "common/gfun.h"
#include "data/datadefine.h"
#include "scene/base/press.h"
#include "scene/common/items/itemlook.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/layout.h"

namespace {

// Shows a critical hit as two pictures beside the amount: the word, and the factor.
void showCritical(Node& place, int factor)
{
    // A factor that is not in the table, such as 1, adds no pictures. Factor 2 puts 15.png at x
    // -20 and 12.png at x 40.
    constexpr struct {
        int factor, left, right; // `left` and `right` are the numbers of the pictures
    } marks[] = {{2, 15, 12}, {3, 61, 64}, {4, 16, 13}, {5, 60, 63}, {10, 59, 62}};
    for (const auto& mark : marks)
        if (mark.factor == factor)
            for (const auto& [picture, x] : {std::pair{mark.left, -20.0}, {mark.right, 40.0}}) {
                Sprite& part = place.create<Sprite>(format("ui/archeaology/%d.png", picture));
                part.setPosition(x, 22);
                part.setScale(1.08);
            }
}

} // namespace

huanjingresultUI::huanjingresultUI(Node* scene) : baseUI("ui_huanjing/l_huanjinresultlist", scene)
{
    button().setVisible(false);
    child(panel(), "bottom").setVisible(false);
    list().onScroll([this](ScrollView::Event) { showScrollArrows(); });
    for (Widget* anywhere : {&getChildByName<Widget>("PanelMask"), &panel()})
        onTapWithSound(*anywhere, [this] {
            isFaster_ = true;
            if (!isRead_)
                enableButtonAfterPause();
        });
    closedBy(panel(), {"button"});
}

huanjingresultUI& huanjingresultUI::open(std::string_view title, std::string_view unit, const Value& item,
    std::vector<Attempt> attempts)
{
    constexpr double openSeconds = 0.3;
    Node* scene = gFun.scene->getCurScene();
    huanjingresultUI& box = scene->add(make<huanjingresultUI>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    child<Label>(child(box.panel(), "ribbon"), "Text").setText(title);
    box.unit_ = unit;
    box.item_ = item;
    box.attempts_ = std::move(attempts);
    box.showScaleEffect(&box.panel());
    // The first row waits for the opening effect. Until then the caller can still use the returned
    // box, for example for showMessage.
    box.after(openSeconds, [&box] { box.addRow(); });
    return box;
}

void huanjingresultUI::addRow()
{
    // This is the call after the last row. With two attempts it is the third call, and with none
    // it is the first.
    if (shownCount_ == attempts_.size()) {
        constexpr double readingSeconds = 2.5;
        button().setVisible(true);
        if (isFaster_)
            enableButtonAfterPause();
        after(readingSeconds, [this] {
            isRead_ = true;
            button().setTouchable(true);
        });
        showScrollArrows();
        return gTime.registerEvent("goldChange", gFun.scene->getCurScene()->name());
    }
    const Attempt attempt = attempts_[shownCount_++];
    const Ref<Widget> row = copyLayout("ui_huanjing/n_huanjinlistnode");
    Node& top = child(*row, "top");
    const Node& bottom = child(*row, "bottom");
    Label &count = child<Label>(top, "count"), &unit = child<Label>(top, "Text_2");
    count.setText(std::to_string(shownCount_));
    unit.setText(unit_);
    top.setX((count.width() - unit.width()) / 2); // centres both texts together
    child<Sprite>(bottom, "dropicon")
        .setPicture(item_.id() == OBJID::GOLD ? "ui/common/icon_jinbi.png"
                                              : "images/" + itemlook::rowOf(item_)["icon"].text());
    Label& amount = child<Label>(bottom, "num");
    amount.setText(Value(attempt.amount).toText());
    Node& critical = child(bottom, "Text_6");
    critical.setX(amount.x() + amount.width() + 64);
    showCritical(critical, attempt.crit);
    // New rows go in at index 0, so the first one stays at the bottom and has nothing below it to
    // be divided from.
    child(*row, "fengexian").setVisible(shownCount_ > 1);

    const double unfoldSeconds = isFaster_ ? 0.05 : 0.25, secondsToNext = isFaster_ ? 0.12 : 1.2;
    const Size full = row->size();
    // The row grows from height 0, so the older rows slide down instead of jumping. The full size
    // is kept in `full` because the row's own size changes meanwhile.
    row->setSize(full.width, 0);
    row->setOpacity(0);
    list().insert(row, 0);
    const auto unfold = Action::custom(unfoldSeconds, [full](Node&) {
        return [full](Node& node, double part) { node.setSize(full.width, full.height * part); };
    });
    // The fade starts halfway through the unfolding. At normal speed it runs from 0.125 to 0.375
    // seconds, and after a tap from 0.025 to 0.075, so it ends before the next row comes.
    row->run(together({unfold, sequence({delay(unfoldSeconds / 2), fadeIn(unfoldSeconds)})}));
    MONEY_SOUND();
    after(secondsToNext, [this] { addRow(); });
}

// Lets the button react when the player has not tapped for a moment. Otherwise, quick taps that speed the list up could
// close it unread.
void huanjingresultUI::enableButtonAfterPause()
{
    constexpr double pauseSeconds = 0.45;
    button().setTouchable(false);
    // Without this, the timer of an earlier tap would enable the button too soon after the latest
    // one.
    cancel(buttonTimer_);
    buttonTimer_ = after(pauseSeconds, [this] { button().setTouchable(true); });
}

void huanjingresultUI::showScrollArrows()
{
    // With a list 300 high and contents 500 high, y runs from -200 at the top to 0 at the bottom.
    // At -200 only `bottom` shows, at 0 only `top`. The 0.5 absorbs rounding.
    const double y = list().inner().y();
    child(panel(), "top").setVisible(y > list().height() - list().inner().height() + 0.5);
    child(panel(), "bottom").setVisible(y < -0.5);
}
