// The page of achievements in the city's bar of systems: what was reached last, and one list for each of five kinds.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class Drop_down_list;
class sliderBar;

class AchievementUI : public baseUI {
public:
    explicit AchievementUI(Node* host);
    void update(double dt) override;

    enum Filter : int { Unfinished = 1, Finished, All };
    static std::vector<Value> keysOf(int type, Filter filter); // in the list's order

private:
    static constexpr int types = 5;
    Node& page() const { return getChildByName("Panel_main"); }
    Node& part(std::string_view name) const { return childNode(page(), name); }
    ListView& list() const;

    void setSelectButton(int tab);
    void showLast();
    void setYilanPanel();
    void updateRedPoint();
    void resetListView(const Value& first = {}); // which is to be seen at the top
    void addRowsInSight();
    void showMore();
    void quickGotAch(const Value& key);
    void onClickFilterItem(Filter filter);
    void claim(const Value& key);
    void rewarded(const Value& key);

    int tab_ = 0; // 1 is the overview
    Filter fliterType = All;
    Drop_down_list* filter_ = nullptr;
    sliderBar* slider_ = nullptr;
    std::vector<Value> keys_;
};
