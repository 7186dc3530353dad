// Shards of heroes become dust: one kind at a time, as many as one likes.
#pragma once

#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

class itemGrid;

class SuiPian_FenJie : public RebirthTab {
public:
    SuiPian_FenJie();

private:
    double dustOfOne() const; // of the chosen kind
    void setAmount(double amount);
    void resolve();
    void resolved(const Value& gain, const Value& reply);

    itemGrid* grid_ = nullptr;
    double amount_ = 0;
};
