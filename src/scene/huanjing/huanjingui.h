// The dreamland, a page of the bar above the city: two doors, behind which each day dreams something else. Who stands
// at one goes in himself, or sleeps through all that the day allows.
#pragma once

#include "scene/base/baseui.h"

class HuanJingUI : public baseUI {
public:
    explicit HuanJingUI(Node* city);
    void onEnter() override { UpdateView(); }
    void OnZhanDou(const Value& reply, const Value& dream);
    void OnShuaXin();
    void sleep(int door);
    void fight(int door) const;

private:
    Widget& portal(int door) const { return getChildByName<Widget>(format("huanjing%d", door)); }
    static Value record();
    static Value dreamBehind(int door); // its row of `dreamland_level`
    static double left(int door);
    double refreshCost() const;
    void UpdateView();
    void showDream(int door);
    void open(int door);

    Value shown_ = Value::list(); // what is dreamt behind the doors as they are painted
    bool opening_ = false;
};

class HuanJingSaoDangUI : public baseUI { // who stands at a door
public:
    explicit HuanJingSaoDangUI(Node* scene);
    void setInfo(HuanJingUI& doors, int door, double left);

private:
    void leave(std::function<void()> then);
    Node& dialog() const { return getChildByName("dlg"); }
};
