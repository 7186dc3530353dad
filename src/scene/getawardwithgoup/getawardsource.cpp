/*
 * Shows notices of received items one after another. pushElementDataList() turns items into
 * widgets and queues them in waiting_, update() releases one per second, and upPopElement() puts
 * it below the earlier ones and moves the whole column up. The queue owns a notice until it is
 * shown; after that the node tree does, and shown_ holds only weak references.
 */
#include "scene/getawardwithgoup/getawardsource.h"

#include "common/screens.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/common/items/propicon.h"

void getAwardSource::pushElementDataList(const Value& items)
{
    for (const Value& item : items.items()) {
        if (!cfg("object", item["id"]).isRecord())
            return;
        if (item["count"].number() != 0)
            pushElementData(item);
    }
}

Node* getAwardSource::pushElementData(const Value& item)
{
    const Value row = cfg("object", item["id"]);
    if (!row.isRecord())
        return nullptr;
    const Ref<Widget> element = widgetLayout("ui_getawardwithgoup/n_element");
    const Node& base = childNode(*element, "PanelBase");
    binding<propIcon>(childNode(base, "PropIcon")).setPropInfo(item["id"]);
    child<Label>(base, "TextName").setText(row["name"].toText());
    child<Label>(base, "TextNum").setText("+" + item["count"].toText());
    waiting_.push_back(element);
    return element.get();
}

void getAwardSource::flash(Node& notice)
{
    Node& base = childNode(notice, "PanelBase");
    SP::playOnce(base, "ui_0260", "1_2", {base.width() / 2, base.height() / 2}, 1);
}

void getAwardSource::update(double dt)
{
    // With nothing waiting, the timer is reset, so the next notice appears without delay.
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
    constexpr double gap = 5, riseSeconds = 0.8, staySeconds = 1.5, fadeSeconds = 0.5;
    Node& element = add(waiting_.front());
    waiting_.pop_front();
    // Starts one height below the origin. With a height of 40 it rises by 45 to 5, while the
    // previous notice goes from 5 to 50.
    element.setPosition(0, -element.height());
    element.run(sequence({delay(staySeconds), fadeOut(fadeSeconds), removeSelf()}));
    // Notices remove themselves after 1.5 + 0.5 = 2 s, and their null references must be gone
    // before the loop uses them.
    std::erase_if(shown_, [](const Weak<Node>& notice) { return !notice; });
    shown_.emplace_back(&element);
    for (const Weak<Node>& notice : shown_)
        notice->run(moveBy(riseSeconds, {0, element.height() + gap}));
}

getAwardUI::getAwardUI(Node* scene)
    : baseUI("ui_getawardwithgoup/l_getawardui", scene),
      notices_(getChildByName("SourceNode").create<getAwardSource>())
{
    setVisible(true);
}

const screens::Registered<getAwardUI> registered("getAwardUI");
