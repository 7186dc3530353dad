// Diamonds for money: each offer brings as many again the first time.
#pragma once

#include "scene/mall/mallscene.h"

class vipInfo;

class chongzhiUI : public mallPage {
public:
    explicit chongzhiUI(Node* mall);
    void show() override;
    void onEnter() override { updateVIPInfo(); }
    void receive(const Value& packet) override;

    static Value offer(int slot); // the product that it sells now

private:
    void updateVIPInfo();
    void initSellList();
    void showBonus();
    vipInfo* vip_;
};
