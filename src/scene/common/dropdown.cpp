/*
 * Builds a drop-down list from items: the first one given to setItem() becomes the header, and
 * later ones become options hidden at the base position. A tap on the header lets setSelect()
 * slide the options out below it or back again. Choosing an option copies its title into the
 * header and closes the list.
 */
#include "scene/common/dropdown.h"

#include "tools/soundtools.h"

namespace {

constexpr double slideTime = 0.2;

} // namespace

void Drop_down_list::onAttach()
{
    // Keeps the arrow above the header, which is added with 100.
    child(getChildByName("Panel_main"), "Panel_arrow").setZ(200);
    setSelect(false);
}

void Drop_down_list::setItem(const Ref<Widget>& item)
{
    Node& main = getChildByName("Panel_main");
    item->setPosition(child(main, "Node_base").position());
    Widget& panel = child<Widget>(*item, "Panel_item");
    if (!header_) {
        header_ = &main.add(item, 100);
        panel.onTap([this] {
            BUTTON_SOUND();
            isShow_ = !isShow_;
            setSelect(isShow_);
        });
        return;
    }
    // Tags start at 1 in the order of adding, the same numbers that getItemById() takes.
    item->setTag(static_cast<int>(options_.size()) + 1);
    item->setVisible(false);
    options_.push_back(&main.add(item));
    panel.onTouch([this](Widget& sender, TouchPhase phase) {
        // The list is already closing after another tap. The player has not chosen this option: it only slides past the
        // finger.
        if (!open_) {
            // Undoes the 0.9 of a press that began before the list closed.
            sender.setScale(1);
            return;
        }
        // While the list is open, the callback hears of every phase, and of Ended before the
        // header's title changes. A copy is called, so the callback may replace touched_.
        if (const Touched touched = touched_)
            touched(sender, phase);
        if (phase == TouchPhase::Moved)
            return;
        sender.setScale(phase == TouchPhase::Began ? 0.9 : 1);
        if (phase != TouchPhase::Ended)
            return;
        BUTTON_SOUND();
        setBaseItemName(sender);
        // setSelect() changes only open_. Without this line, the next tap on the header would
        // close the list again instead of opening it.
        isShow_ = false;
        setSelect(false);
    });
}

void Drop_down_list::setSelect(bool open)
{
    open_ = open;
    const Node &main = getChildByName("Panel_main"), &arrow = child(main, "Panel_arrow");
    child(arrow, "Image_up").setVisible(open);
    child(arrow, "Image_down").setVisible(!open);
    const Vec2 base = child(main, "Node_base").position();
    // The last option's height is the step for all. With the header at 300 and a height of 50, the
    // options go to 250, 200 and so on.
    const double step = options_.empty() ? 0 : child(*options_.back(), "Panel_item").height();
    for (std::size_t at = 0; at < options_.size(); ++at) {
        Widget& option = *options_[at];
        // A closing slide that is still running would otherwise hide the option at its end, even
        // after the list was opened again.
        option.stopActions();
        if (open) {
            option.setVisible(true);
            option.run(moveTo(slideTime, {base.x, header_->y() - step * static_cast<double>(at + 1)}));
        } else {
            option.run(sequence({moveTo(slideTime, base), hide()}));
        }
    }
}

void Drop_down_list::setBaseItemName(const Node& optionPanel)
{
    child<Label>(child(*header_, "Panel_item"), "Text_title").setText(child<Label>(optionPanel, "Text_title").text());
}

Widget* Drop_down_list::getItemById(int number) const
{
    // A number outside 1 to the count of options gives null, which callers have to expect.
    const bool exists = number >= 1 && number <= static_cast<int>(options_.size());
    return exists ? options_[static_cast<std::size_t>(number - 1)] : nullptr;
}

void Drop_down_list::setArrowButtonPosition(Vec2 position)
{
    child(getChildByName("Panel_main"), "Panel_arrow").setPosition(position);
}
