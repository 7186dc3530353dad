/*
 * Builds a scrolling list of the places where an item can be got, with the item itself shown
 * beside it. showEffect() is the entry point: it collects rows of the table `path` through
 * sourcesOf(), cuts them to the wanted number and turns each into an entry cloned from a template
 * that onAttach() has taken out of the layout. Stages that are closed are left out, while stages
 * without a record yet are listed with a lock. A tap hands the row's id to gotoSWWithPathId(),
 * whether the entry is locked or not.
 */
#include "scene/common/items/propgetway.h"

#include "common/gotosw.h"
#include "common/richtext.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/task.h"
#include "rules/dungeon.h"
#include "scene/common/items/itemlook.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace {

constexpr Colour normal{6, 182, 44}, heroic{210, 4, 241}, hint{255, 200, 0}, town{100, 184, 255};

bool isStage(const Value& source)
{
    const std::int64_t type = source["get_type"].integer();
    return type == PathTypeEnum::DUNGEON || type == PathTypeEnum::HERO_DUNGEON;
}

// Only stages can be unreachable or locked; every other kind of source passes both this test and
// isOpen(). This one decides whether a source is listed at all, isOpen() whether its entry gets a
// lock.
bool isReachable(const Value& source) { return !isStage(source) || !gTask.isClosed(source["get_id"]); }
bool isOpen(const Value& source) { return !isStage(source) || sMission.getItemByKey(source["get_id"]).isRecord(); }

} // namespace

void propGetWay::onAttach()
{
    // The Ref keeps the node alive between its removal from the layout and its use as the list's
    // template.
    const Ref<Node> model(&getChildByName("model"));
    model->remove();
    list().setItemTemplate(model);
    Widget& none = child<Widget>(bg(), "Panel_no_way_tips");
    none.setVisible(false);
    none.onTap([] {
        BUTTON_SOUND();
        gotoMallById(MALL_PAGE_TYPE::BLACK_MARKET);
    });
}

ListView& propGetWay::list() const { return child<ListView>(bg(), "listView"); }

void propGetWay::addBackCallBack(std::function<void()> back) { child<Widget>(bg(), "back_btn").onTap(std::move(back)); }

std::vector<Value> propGetWay::sourcesOf(const Value& itemId)
{
    std::vector<Value> sources;
    const Value row = cfg("object", itemId);
    // Reads the columns get_path_1, get_path_2 and so on until the first one that is 0. Paths of
    // 5, 0, 7 therefore yield only 5. A path without a row, or one that is closed, is skipped and
    // does not end the search.
    for (int at = 1;; ++at) {
        const Value path = row[format("get_path_%d", at)];
        if (path.integer() == 0)
            return sources;
        if (const Value source = cfg("path", path); source.isRecord() && isReachable(source))
            sources.push_back(source);
    }
}

void propGetWay::showEffect(const Value& itemId, std::size_t maxSources)
{
    std::vector<Value> sources = sourcesOf(itemId);
    // The minimum matters, because resize() would otherwise fill a short list with empty values.
    // Seven sources with a limit of 5 become 5, and three stay three.
    sources.resize(std::min(sources.size(), maxSources));
    list().removeItems();
    Widget& none = child<Widget>(bg(), "Panel_no_way_tips");
    none.setVisible(sources.empty());
    for (const Value& source : sources)
        addSource(source);
    list().jumpToTop();
    showItem(itemId);
}

void propGetWay::showItem(const Value& itemId)
{
    const Value row = itemlook::rowOf(itemId);
    const Node& prop = child(bg(), "prop");
    Sprite& icon = child<Sprite>(prop, "icon");
    icon.setPicture("images/" + row["icon"].text());
    itemlook::showBackground(child<Sprite>(prop, "ground"), itemlook::quality(row));
    child<Sprite>(prop, "frame").setPicture(format("images/ui/common/frame_prop_%d.png", itemlook::quality(row)));
    // The name label is optional, so it is looked up with find() and a cast, unlike the other
    // parts.
    if (auto* name = dynamic_cast<Label*>(prop.find("name")))
        itemlook::showName(*name, row);
}

// Each entry shows one of three forms: stage info, a coloured hint for OTHER, or the plain
// description for the remaining types. The form is chosen by visibility, since all entries come
// from the same template.
void propGetWay::addSource(const Value& source)
{
    Widget& entry = static_cast<Widget&>(list().pushNewItem());
    child<Sprite>(entry, "icon").setPicture("images/pathIcon/" + source["get_icon"].text());
    child<Label>(entry, "desc").setText(source["get_desc"].view());
    const std::int64_t type = source["get_type"].integer();
    child(entry, "desc").setVisible(!isStage(source) && type != PathTypeEnum::OTHER);
    child(entry, "Panel_mission_info").setVisible(isStage(source));
    child(entry, "Image_lock_mask").setVisible(!isOpen(source));
    if (isStage(source))
        showStage(entry, source);
    else if (type == PathTypeEnum::OTHER)
        showHint(entry, source);
    // A pure text leads nowhere, so it gets no touch handler. It is not a stage, so it could not
    // need a lock either.
    if (type == PathTypeEnum::PURE_TEXT)
        return entry.setTouchable(false);

    SP* lock = nullptr;
    if (!isOpen(source)) {
        lock = &entry.add(SP::create("ui_0373"));
        lock->setPosition(57, entry.height() / 2 + 5);
        lock->setAnimation(0, "1_4", true);
    }
    // The row is captured by value because the vector in showEffect() is gone by the time of a
    // tap. The pointer to the lock stays usable because the lock is a child of the same entry.
    entry.onTouch([source, lock](Widget& tapped, TouchPhase phase) {
        // Both Ended and Cancelled restore the size, so an entry does not stay small when the list
        // takes over the touch.
        if (phase != TouchPhase::Moved)
            tapped.setPressScale(phase == TouchPhase::Began ? 0.9 : 1);
        if (phase != TouchPhase::Ended)
            return;
        BUTTON_SOUND();
        // The state is asked again at the time of the tap, since the stage may have been opened
        // after the list was built.
        if (isOpen(source) || !lock)
            return gotoSWWithPathId(source["id"]);
        // Plays one animation on the lock and queues the looping idle one behind it.
        lock->setAnimation(0, "1_3");
        lock->addAnimation(0, "1_4", true);
        gotoSWWithPathId(source["id"]); // shows a message that says how to unlock this place
    });
}

void propGetWay::showStage(Node& entry, const Value& source)
{
    const Node& info = child(entry, "Panel_mission_info");
    const bool hero = source["get_type"].integer() == PathTypeEnum::HERO_DUNGEON;
    Label& type = child<Label>(info, "Text_type");
    type.setText(hero ? "(英雄)" : "(普通)");
    type.setColour(hero ? heroic : normal);
    const auto stage = source["get_id"].id();
    // If no chapter is found, or the number below is 0, the label keeps the text of the template.
    if (const Value map = cfg("chapterMap", dungeon::getMapIdByMissionId(stage)); map.isRecord())
        child<Label>(info, "Text_chapter_name").setText(map["name"].view());
    if (const int number = dungeon::getNumberIdByMissionId(stage))
        child<Label>(info, "Text_mission_name").setText(format("第%d关 ", number));
}

// Shows a text in which the names of places are coloured.
void propGetWay::showHint(Node& entry, const Value& source)
{
    // The label serves only as a pattern for font size, box, anchor and position of the rich text
    // that is added to the entry. A font size of 24 gives floor(7.2) = 7 as the last argument of
    // create().
    const Label& sample = child<Label>(entry, "Text_other_text");
    child(entry, "icon").setVisible(false);
    richText::Keywords places;
    for (const Value& map : cfg("chapterMap").items())
        places.emplace_back(map["desc"].text(), town);
    const auto text = richText::create(sample.fontSize(), hint, sample.size(), std::floor(sample.fontSize() * 0.3));
    text->enableOutline({0, 0, 0}, 2);
    text->setStringWithKeyword(source["get_desc"].view(), places);
    text->setAnchor(sample.anchor());
    text->setPosition(sample.position());
    entry.add(text);
}
