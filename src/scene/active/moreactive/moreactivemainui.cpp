// The panel moreActiveMainUI is not in use: nothing opens it.
#include "common/screens.h"
#include "data/cfgloader.h"
#include "refresh/refreshnode.h"
#include "scene/activity/activitypage.h"
#include "scene/common/keepuptodate.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"

#include <algorithm>

// Box in front of the city with further activities: a picture for each, and the page of the chosen one.
class moreActiveMainUI : public baseUI {
public:
    explicit moreActiveMainUI(Node* scene);
    void onEnter() override
    {
        baseUI::onEnter();
        showScaleEffect(&getChildByName("PanelBase"));
    }

private:
    // The values are compared with `active_type` in the table `activeList`.
    enum Page : int { MonthSign = 1 };
    ListView& list() const { return child<ListView>(getChildByName("PanelBase"), "list"); }
    void addEntries();
    void showMarks();

    // Set in the constructor before anything can call the callback of keepUpToDate, which uses it
    // without a null check.
    ActivityPage* month_ = nullptr;
};

const screens::Registered<moreActiveMainUI> registered("moreActiveMainUI");

moreActiveMainUI::moreActiveMainUI(Node* scene) : baseUI("ui_moreactive/l_more_active_ui", scene)
{
    closedBy(*rootLayout(), {"PanelMask"});
    closedBy(getChildByName("PanelBase"), {"Button_close"});
    month_ = &bindMonthSign(childNode(childNode(getChildByName("PanelBase"), "page"), "month"));
    // Connected before the page is first told to load, so that a change it reports also updates
    // the marks in the list.
    month_->changed = [this] { showMarks(); };
    addEntries();
    keepUpToDate(*this, [this] {
        month_->load();
        showMarks();
    });
    onClosed([] { gTime.registerEvent("updateAllButton", "mainScene"); });
}

void moreActiveMainUI::addEntries()
{
    std::vector<Value> rows;
    for (const Value& row : cfg("activeList").items())
        if (row["active_type"].integer() == MonthSign) // no other activity in this table has a page
            rows.push_back(row);
    // Sorts in descending order, first by `remind` and then by `sort_num`: the pairs (0, 20), (1,
    // 5), (1, 9) become (1, 9), (1, 5), (0, 20). Rows with equal pairs keep their order from the
    // table.
    std::ranges::stable_sort(rows, [](const Value& one, const Value& other) {
        return std::pair(one["remind"].integer(), one["sort_num"].integer())
            > std::pair(other["remind"].integer(), other["sort_num"].integer());
    });
    // The layout's first item is the pattern for all entries. It must be cloned before
    // removeItems() empties the list.
    list().setItemTemplate(list().item(0)->clone());
    list().removeItems();
    for (const Value& row : rows) {
        Node& entry = list().pushNewItem();
        child<Sprite>(entry, "img").setPicture(format("images/moreActive/%d.png", row["active_img"].integer()));
        childNode(entry, "remind").setVisible(row["remind"].integer() != 0);
    }
    showMarks();
}

// One check decides the mark of every entry. This works because addEntries() keeps only rows of
// the type MonthSign; an entry of another type would need its own check here.
void moreActiveMainUI::showMarks()
{
    for (Node* entry : list().items())
        childNode(*entry, "select").setVisible(refreshRedPoint(MOD_SIGN));
}
