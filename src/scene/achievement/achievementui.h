// The page of achievements, which the player opens in the main city's top bar. It has an overview with the latest
// achievements, and a list for each of the five types.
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
    // Returns the ids of the achievements in the order in which the list shows them.
    static std::vector<Value> keysOf(int type, Filter filter);

private:
    static constexpr int types = 5;
    Node& page() const { return getChildByName("Panel_main"); }
    Node& part(std::string_view name) const { return childNode(page(), name); }
    ListView& list() const;

    void setSelectButton(int tab);
    void showLatest();
    void setYilanPanel();
    void updateRedPoint();
    void resetListView(const Value& first = {}); // scrolls to the achievement `first`, if there is one
    void addVisibleRows();
    void showScrollArrows();
    void quickGotAch(const Value& key);
    void onClickFilterItem(Filter filter);
    void claim(const Value& key);
    void handleReward(const Value& key);
    void refresh();

    int tab_ = 0; // 1: the overview; 2 to 6: the lists
    Filter fliterType = All;
    Drop_down_list* filter_ = nullptr;
    sliderBar* slider_ = nullptr;
    std::vector<Value> keys_;
};
