#include "scene/getawardwithgoup/getawardsource.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "scene/base/baseui.h"
#include "scene/common/items/propicon.h"

void getAwardSource::pushElementDataList(const Value& things)
{
    for (const Value& thing : things.items()) {
        const Value row = cfg("object", thing["id"]);
        if (!row.isRecord())
            return;
        if (thing["count"].number() == 0)
            continue;
        const Ref<Widget> element = widgetLayout("ui_getawardwithgoup/n_element");
        const Node& base = childNode(*element, "PanelBase");
        binding<propIcon>(childNode(base, "PropIcon")).setPropInfo(thing["id"]);
        child<Label>(base, "TextName").setText(row["name"].toText());
        child<Label>(base, "TextNum").setText("+" + thing["count"].toText());
        waiting_.push_back(element);
    }
}

void getAwardSource::update(double dt)
{
    if (waiting_.empty())
        time_ = 0;
    else if (time_ <= 0) {
        upPopElement();
        time_ = 1;
    }
    time_ = std::max(0.0, time_ - dt);
}

void getAwardSource::upPopElement()
{
    constexpr double gap = 5, rises = 0.8, stays = 1.5, fades = 0.5;
    Node& element = add(waiting_.front());
    waiting_.pop_front();
    element.setPosition(0, -element.height());
    element.run(sequence({delay(stays), fadeOut(fades), removeSelf()}));
    std::erase_if(shown_, [](const Weak<Node>& one) { return !one; });
    shown_.emplace_back(&element);
    for (const Weak<Node>& one : shown_)
        one->run(moveBy(rises, {0, element.height() + gap}));
}
