// The page of the mall that sells diamonds for money. The first purchase of each offer gives twice as many diamonds.
#pragma once

#include "scene/mall/mallscene.h"

class vipInfo;

class chongzhiUI : public mallPage {
public:
    explicit chongzhiUI(Node* mall);
    void receive(const Value& packet) override;

    static Value offer(int slot); // returns the product that this offer sells to the player now

private:
    void updateVIPInfo();
    void initSellList();
    void showBonus();
    vipInfo* vip_;
};
