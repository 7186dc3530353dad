// A guild's banner, or an empty slot for a banner. Pages bind this class to the banner nodes in their layouts:
//
//   binding<sign>(child(page, "sign_own")).showGuild(guild["flag"]);
#pragma once

#include "scene/base/baseui.h"

Colour colourOf(const Value& rgb); // converts [red, green, blue], as in the table `gildesignet`

class sign : public baseCustomWidget {
public:
    static constexpr const char *_name = "sign", *_bindRes = "ui_union/n_sign";

    void onAttach() override;
    // Shows an empty slot, a question mark, or a guild's banner. `row` is the banner's row in the table `gildesignet`;
    // without it, the banner does not change. Also adds a mark to the banner: a selection mark (`select`), a hat for
    // one of the three best guilds (`hat`), or a glow for the player's own guild (`mine`). If several of them are true,
    // only the first is added. Marks that are already visible stay.
    void updateData(bool empty, bool question = false, const Value& row = {}, bool select = false, bool hat = false,
        bool mine = false);
    void showGuild(const Value& flag, bool mine = false); // if the guild has not chosen a banner, shows a plain one

    void set_select(bool on);
    bool getStatus() const { return isEmpty_; }
    void set_grey(bool on);
    void set_hat(bool show, int place);
    void set_tag(bool on);
    void onTap(std::function<void()> tapped); // taps on an empty slot are ignored
    void letTouchesThrough(); // for banners in lists, so that the list can be scrolled

private:
    Node& panel() const { return getChildByName("Panel"); }
    Node& bannerPart(std::string_view name) const { return child(child(panel(), "Panel_1"), name); }
    void showVariant(std::string_view name);
    void updateTints();
    bool isEmpty_ = false, isGrey_ = false;
    Colour colours_[2]; // colours of the banner's cloth and of its emblem
};
