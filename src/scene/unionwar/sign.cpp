/*
 * Draws a banner node in one of three forms: an empty slot, a question mark or a guild's banner.
 * showGuild() looks up the table row and passes it to updateData(), which stores the colours and
 * tints the pictures. The same node can show another guild later, so marks are switched off
 * explicitly.
 */
#include "scene/unionwar/sign.h"

#include "common/spine.h"
#include "data/cfgloader.h"

namespace {

constexpr int ownGlow = 1061; // tag of the light behind the banner of the player's guild
constexpr const char* faces[] = {"Sprite_null", "Sprite_wenhao", "Panel_1"};

} // namespace

Colour colourOf(const Value& rgb)
{
    // A missing channel counts as 255, so a colour without any values becomes white.
    const auto part = [&rgb](int at) { return static_cast<int>(rgb[at].integer(255)); };
    return {part(0), part(1), part(2)};
}

// Banners do not react to taps until onTap() turns this area on.
void sign::onAttach() { child<Widget>(panel(), "Panel_3").setTouchable(false); }

void sign::showVariant(std::string_view name)
{
    for (const char* face : faces)
        child(panel(), face).setVisible(name == face);
}

void sign::updateData(bool empty, bool question, const Value& row, bool select, bool hat, bool mine)
{
    if (empty) {
        isEmpty_ = true;
        return showVariant("Sprite_null");
    }
    // A question mark leaves isEmpty_ as it was, so it does not affect whether taps are passed on.
    if (question)
        return showVariant("Sprite_wenhao");
    if (select)
        set_select(true);
    else if (hat)
        bannerPart("Sprite_hat").setVisible(true);
    else if (mine) {
        set_tag(true);
        // The glow is added once and found by its tag afterwards. Without this test, each update
        // would put another one on top.
        if (Node& ground = bannerPart("Sprite_bg"); !ground.findTag(ownGlow)) {
            SP& glow = ground.add(SP::create("ui_0061"));
            glow.setTag(ownGlow);
            glow.setPosition(ground.width() / 2, ground.height() / 2);
            glow.setAnimation(0, "1_9", true);
        }
    }
    if (!row.isRecord())
        return;
    isEmpty_ = false;
    showVariant("Panel_1");
    for (const auto& [part, picture] : {std::pair{"Sprite_bg", "backgroundres"}, {"Sprite_icon", "foregroundres"}})
        dynamic_cast<ImageView&>(bannerPart(part)).setPicture("images/unionflag/" + row[picture].toText() + ".png");
    // The colours are kept even while the banner is grey, so that set_grey(false) can bring them
    // back.
    colours_[0] = colourOf(row["backgroundcolour"]);
    colours_[1] = colourOf(row["foregroundcolour"]);
    updateTints();
}

// Tints the white pictures with the guild's colours. The banner of a guild that has been eliminated is grey instead.
void sign::updateTints()
{
    constexpr Colour greys[] = {Colour(0x7c, 0x80, 0x94), Colour(0xa8, 0xac, 0xbe)};
    bannerPart("Sprite_bg").setTint(isGrey_ ? greys[0] : colours_[0]);
    bannerPart("Sprite_icon").setTint(isGrey_ ? greys[1] : colours_[1]);
}

void sign::showGuild(const Value& flag, bool mine)
{
    const Value row = cfg("gildesignet", flag.id());
    updateData(false, false, row.isRecord() ? row : cfg("gildesignet", 0), false, false, mine);
    // updateData() can add the mark of the player's guild but not remove it, so this call hides it
    // for other guilds.
    set_tag(mine);
}

void sign::set_select(bool on) { bannerPart("Sprite_select").setVisible(on); }

void sign::set_grey(bool on)
{
    isGrey_ = on;
    updateTints();
}

void sign::set_hat(bool show, int place)
{
    auto& hat = dynamic_cast<ImageView&>(bannerPart("Sprite_hat"));
    // The file numbers are one higher than the places: place 1 uses 2(2).png and place 3 uses
    // 4(2).png. The picture is set even if the hat stays hidden.
    hat.setPicture("images/ui/union/" + std::to_string(place + 1) + "(2).png");
    hat.setVisible(show);
}

// Shows or hides the sign and the glow that mark the banner of the player's own guild. Hiding is needed in lists: after
// scrolling, the same node shows another guild's banner.
void sign::set_tag(bool on)
{
    bannerPart("Sprite_tag").setVisible(on);
    if (Node* const glow = bannerPart("Sprite_bg").findTag(ownGlow))
        glow->setVisible(on);
}

void sign::onTap(std::function<void()> tapped)
{
    auto& area = child<Widget>(panel(), "Panel_3");
    area.setTouchable(true);
    area.onTap([this, tapped = std::move(tapped)] {
        // Tested at the tap, because the slot may have been filled or emptied since the handler
        // was set.
        if (!isEmpty_)
            tapped();
    });
}

void sign::letTouchesThrough()
{
    for (Node* part : {&panel(), &child(panel(), "Panel_1"), &child(panel(), "Panel_3")})
        dynamic_cast<Widget&>(*part).setSwallows(false);
}
