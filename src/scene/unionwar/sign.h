// A guild's banner, or an empty slot for one. Pages bind it to banners that stand in their layouts:
//
//   binding<sign>(child(page, "sign_own")).showGuild(guild["flag"]);
#pragma once

#include "scene/base/baseui.h"

Colour colourOf(const Value& rgb); // as rows of `gildesignet` name them

class sign : public baseCustomWidget {
public:
    static constexpr const char *_name = "sign", *_bindRes = "ui_union/n_sign";

    void onAttach() override;
    // Of the marks one at most is switched on, and none off. Without a row of `gildesignet` the cloth stays as it is.
    void updateData(bool empty, bool question = false, const Value& row = {}, bool select = false, bool hat = false, bool mine = false);
    void showGuild(const Value& flag, bool mine = false); // the plain cloth for a guild without a banner

    void set_select(bool on);
    bool getStatus() const { return empty_; }
    void set_grey(bool on);
    void set_hat(bool show, int place);
    void set_tag(bool on);
    void onTap(std::function<void()> tapped); // while it shows a guild
    void letTouchesThrough(); // in lists

private:
    Node& panel() const { return getChildByName("Panel"); }
    Node& cloth(std::string_view name) const { return child(child(panel(), "Panel_1"), name); }
    void showFace(std::string_view name);
    void dye();
    bool empty_ = false, grey_ = false;
    Colour colours_[2]; // of cloth and emblem
};
