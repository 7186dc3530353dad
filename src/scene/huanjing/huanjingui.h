// The dreamland, a page that the player opens in the main city's top bar. It has two doors, with a different dream
// behind each of them every day. The player can enter a dream and fight, or sleep, which uses several attempts at once
// without a fight.
#pragma once

#include "scene/base/baseui.h"

class HuanJingUI : public baseUI {
public:
    explicit HuanJingUI(Node* city);
    void OnZhanDou(const Value& reply, const Value& dream);
    void OnShuaXin();
    void sleep(int door);
    void fight(int door) const;

private:
    Widget& portal(int door) const { return getChildByName<Widget>(format("huanjing%d", door)); }
    static Value record();
    static Value dreamAt(int door); // the dream's row in the table `dreamland_level`
    static double attemptsLeft(int door);
    double refreshCost() const;
    void UpdateView();
    void showDream(int door);
    void open(int door);

    Value shownDreams_ = Value::list(); // ids of the dreams that the doors show now
    bool opening_ = false;
};

// Box that opens when the player taps one of the two doors of the dreamland. The player can enter the dream behind this
// door and fight, or sleep and skip the fights.
class HuanJingSaoDangUI : public baseUI {
public:
    explicit HuanJingSaoDangUI(Node* scene);
    void setInfo(HuanJingUI& doors, int door, double attemptsLeft);

private:
    void closeThen(std::function<void()> then);
    Node& dialog() const { return getChildByName("dlg"); }
};
