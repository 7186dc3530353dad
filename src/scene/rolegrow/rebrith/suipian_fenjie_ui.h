// The tab in which shards of heroes are turned into dust. The player chooses a kind of shard and an amount.
#pragma once

#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

class itemGrid;

class SuiPian_FenJie : public RebirthTab {
public:
    SuiPian_FenJie();
    void refresh() override;

private:
    double dustPerShard() const; // amount of dust (a currency) that one shard of the selected kind gives
    void setAmount(double amount);
    void requestDust();
    void showDust(const Value& gain, const Value& reply);

    itemGrid* grid_ = nullptr;
    double amount_ = 0;
};
