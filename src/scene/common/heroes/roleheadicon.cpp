/*
 * Builds portrait icons for heroes, main roles and enemies from rows of "rolelist". In
 * roleHeadIcon, the setters for id, level, stars and quality store their values in data_ and call
 * updateUI(), which draws the icon from data_ and row_; row_ must therefore belong to data_.id.
 * onAttach() has to run first, because it finds the base_ that the drawing uses. Touches pass
 * through touched(), which sets the highlight, may open the hero's card and then informs the
 * caller. mainRoleHeadIcon writes values straight into its layout, and enemyIconUI is filled by
 * its constructor.
 */
#include "scene/common/heroes/roleheadicon.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "progress/battlehelpers.h"
#include "rules/gameconfigdata.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/layout.h"

namespace {

constexpr double headSize = 106;
constexpr Colour tickedColour{100, 100, 100}, white{255, 255, 255};

// Adds a picture that is `size` points wide and high, or has its own size if `size` is 0. The picture is invisible
// until it has been loaded, because loadImageSync() loads it in the background, despite its name.
Sprite& addPicture(Node& parent, const std::string& file, double size = 0)
{
    Sprite& sprite = size > 0 ? static_cast<Sprite&>(parent.add(make<ImageView>())) : parent.add(make<Sprite>());
    if (size > 0)
        sprite.setSize(size, size);
    loadImageSync(file, &sprite);
    return sprite;
}

// Enlarges the level's number if the icon is shown small, so that it can still be read. The number stays in its corner
// of the frame.
void enlargeSmallLevel(Label& level, Node& plate)
{
    constexpr double font = 22, minFontSize = 16;
    constexpr Vec2 corner{121, 1}, middle{-27, 17};
    // Two steps up from the level: past the panel to the node around it, whose scale is read.
    // Scales set further up do not count.
    const double iconScale = level.parent()->parent()->scaleX();
    // At an icon scale of 0.5 the number would appear 11 points high, and 16 / 22 / 0.5 = 1.45
    // brings it back to 16. From a scale of about 0.73 upwards the factor stays 1. A scale of 0 or
    // less also gives 1, which avoids a division by zero.
    const double enlargement = iconScale > 0 ? std::max(1.0, minFontSize / font / iconScale) : 1;
    for (Node* node : {static_cast<Node*>(&level), &plate}) {
        node->setScale(enlargement);
        // The offset from the corner grows with the node, so the corner stays in place: an
        // enlargement of 1 gives (94, 18), and 2 gives (67, 35).
        node->setPosition(corner + middle * enlargement);
    }
}

} // namespace

void roleHeadIcon::onAttach()
{
    base_ = &getChildByName<Widget>("PanelBase");
    setSelect(false);
    base_->onTouch([this](Widget&, TouchPhase phase) { touched(phase); });
    clickEnable(true);
}

void roleHeadIcon::setInfo(const Value& roleId, const Value& level, const Value& quality, const Value& stage,
    const Value& stars, const Value& outfit, int index, const Value& rarity)
{
    const bool plain = quality.isNull() && stage.isNull();
    // Replaces the whole record, so a value that the caller leaves out is cleared and not kept
    // from the previous hero.
    data_ = {roleId, level, plain ? Value(1) : quality, plain ? Value(1) : stage, stars, outfit, rarity};
    index_ = index;
    row_ = cfg("rolelist", roleId);
    updateUI();
}

void roleHeadIcon::showHero(const Value& record)
{
    // "id" wins if the record has both fields. "RoleType" is read only when "id" is missing.
    const Value id = record["id"].isNull() ? record["RoleType"] : record["id"];
    setInfo(id, record["Lev"], record["QualityLv"], record["Stage"], record["Star"], record["HuanHua"]["Select"], 0,
        record["Rarity"]);
}

void roleHeadIcon::setRoleId(const Value& roleId)
{
    if (roleId == data_.id)
        return;
    data_.id = roleId;
    row_ = cfg("rolelist", roleId);
    // If either value is missing, both are taken from the hero's row, so the two that choose the
    // frame come from the same source.
    if (data_.quality.isNull() || data_.stage.isNull()) {
        data_.quality = row_["qualityLv"];
        data_.stage = row_["stage"];
    }
    updateUI();
}

void roleHeadIcon::setLevel(const Value& level)
{
    if (level == data_.level)
        return;
    data_.level = level;
    updateUI();
}

void roleHeadIcon::setStarLv(const Value& stars)
{
    if (stars == data_.stars)
        return;
    data_.stars = stars;
    updateUI();
}

void roleHeadIcon::setQualityStage(const Value& quality, const Value& stage)
{
    if (quality == data_.quality && stage == data_.stage)
        return;
    data_.quality = quality;
    data_.stage = stage;
    updateUI();
}

void roleHeadIcon::setRarityFrim(const Value& rarity)
{
    // Stores the argument itself, even if it is null. After setRoleId(), a null here makes
    // updateUI() show the new hero's own rarity, while a given rarity stays in force.
    data_.rarity = rarity;
    const Value shown = rarity.isNull() ? row_["rarity"] : rarity;
    Sprite& frame = child<Sprite>(*base_, "Frame_Rarity");
    frame.setVisible(!shown.isNull());
    if (frame.visible())
        frame.setPicture(format("images/frame_roleicon/frame_rarity_%d.png", shown.integer()));
}

void roleHeadIcon::updateUI()
{
    const HeadData& look = data_;
    Sprite& frame = child<Sprite>(*base_, "Frame_QualityStage");
    // The file name joins both numbers: quality 3 and stage 2 give frame_qs_32.png. Without one of
    // them there is no such name, so the frame is hidden.
    frame.setVisible(!look.quality.isNull() && !look.stage.isNull());
    if (frame.visible())
        frame.setPicture(format("images/frame_roleicon/frame_qs_%d%d.png", look.quality.integer(),
            look.stage.integer()));

    child(*base_, "SpriteLevelBg").setVisible(!look.level.isNull());
    Label& level = child<Label>(*base_, "TextLevel");
    level.setVisible(!look.level.isNull());
    level.setText(look.level.toText());
    enlargeSmallLevel(level, child(*base_, "SpriteLevelBg"));
    // With 3 stars, Star1 to Star3 are visible and the rest hidden. Missing stars hide them all.
    // The layout must have a node for each number up to the maximum.
    for (int star = 1; star <= gCon.UpStar_levelMax; ++star)
        child(*base_, format("Star%d", star)).setVisible(!look.stars.isNull() && star <= look.stars.integer());
    setRarityFrim(look.rarity);

    Node& holder = child(*base_, "NodeIcon");
    // Outfits count from 1 and select the column: outfit 2 of a main role reads "img2". A missing
    // outfit or 0 becomes 1, and other heroes use "img1" whatever their outfit is.
    const std::int64_t outfit = isMainRoleById(look.id) ? std::max<std::int64_t>(1, look.outfit.integer(1)) : 1;
    const std::string picture = "images/head/" + row_[format("img%d", outfit)].text();
    if (picture != picture_) { // loading the same picture again would make it blink
        holder.removeChildren();
        // head_ must be replaced right after removeChildren(), which may have destroyed the sprite
        // that it pointed to.
        head_ = &addPicture(holder, picture, headSize);
        picture_ = picture;
    }
    // head_ is set by now: picture_ starts empty and `picture` begins with a folder, so the first
    // update loads a portrait. A new sprite knows nothing of an earlier setGrayEnable(), so grey_
    // is applied again.
    head_->setGrey(grey_);
    head_->setHue(row_["hue"][0].number());
    child<Sprite>(*base_, "Image_bg")
        .setPicture(format("images/frame_roleicon/bg%d.png", std::max<std::int64_t>(1, look.quality.integer())));

    const bool golden = look.quality.integer() == gCon.Role_quality_golden;
    if (glow_ && !golden)
        glow_->remove();
    // Adds the glow only if there is none, so that repeated updates of a golden hero do not stack
    // several effects.
    if (!glow_ && golden) {
        SP& glow = base_->add(SP::create("ui_0267"));
        glow.setPosition(60, 60);
        glow.setAnimation(0, "1", true);
        glow_ = &glow;
    }
}

void roleHeadIcon::clickEnable(bool enabled)
{
    base_->setTouchable(enabled);
    // Widgets behind the icon receive the same touches, so a list that contains icons can still be
    // scrolled by dragging on one.
    base_->setSwallows(false);
}

void roleHeadIcon::touched(TouchPhase phase)
{
    if (phase == TouchPhase::Began)
        setSelect(true);
    // A cancelled touch must clear the highlight too, or the icon would stay selected. The sound
    // and the card are left to Ended, a completed tap.
    if (phase == TouchPhase::Ended || phase == TouchPhase::Cancelled)
        setSelect(false);
    if (phase == TouchPhase::Ended) {
        BUTTON_SOUND();
        if (opensCard_)
            showRoleCard(data_.id, base_);
    }
    // Runs last and on a copy, because the callback may replace clicked_ or change the icon.
    // Unlike buffIcon, this passes on Moved as well.
    if (const Clicked clicked = clicked_)
        clicked(*this, phase);
}

void showRoleCard(const Value& roleId, const Node* from)
{
    const Value with = Value::record({{"card", roleId}, {"calltype", 2}});
    if (from) {
        // Screen coordinates do not depend on where `from` sits in the node tree, so the screen
        // that opens can use them without knowing that node.
        const Vec2 middle = from->centreInScreenSpace();
        with.set("from", Value::list({middle.x, middle.y}));
    }
    screens::show("tujian_role_showUI", with);
}

void roleHeadIcon::setSelect(bool selected) { child(*base_, "SpriteSelect").setVisible(selected); }

void roleHeadIcon::setGrayEnable(bool grey)
{
    // Remembered for updateUI(), which may load another portrait later. Before the first update
    // head_ is still null, and this stored value is what makes the portrait grey then.
    grey_ = grey;
    for (const char* part : {"Frame_QualityStage", "SpriteLevelBg", "Frame_Rarity"})
        child(*base_, part).setGrey(grey);
    for (int star = 1; star <= gCon.UpStar_levelMax; ++star)
        child(*base_, format("Star%d", star)).setGrey(grey);
    if (head_)
        head_->setGrey(grey);
}

void roleHeadIcon::setGouIsVisible(bool ticked)
{
    getChildByName("Image_gou").setVisible(ticked);
    base_->setTint(ticked ? tickedColour : white);
}

void roleHeadIcon::setWangguanIsVisible(bool crowned) { child(*base_, "Image_huangguan").setVisible(crowned); }

// --- main roles ---

void mainRoleHeadIcon::onAttach()
{
    base_ = &getChildByName("Base");
    // The badges stay hidden until setLevel(), or setRoleId() with `withClass`, fills and shows
    // them.
    for (const char* badge : {"SpriteLvBg", "SpriteJobBg", "circle_lv"})
        child(*base_, badge).setVisible(false);
}

void mainRoleHeadIcon::setRoleId(const Value& roleId, bool withClass)
{
    const Value row = cfg("rolelist", roleId);
    // An unknown id leaves the icon as it was.
    if (!row.isRecord())
        return;
    Sprite& icon = child<Sprite>(*base_, "Icon");
    // The list holds one file for each outfit, and the first is the normal portrait. setHuanHua()
    // reads the same list.
    if (row["mainRoleHead"].isList())
        icon.setPicture("images/mainrolehead/" + row["mainRoleHead"][0].text());
    icon.setVisible(true);
    if (!withClass)
        return;
    Node& badge = child(*base_, "SpriteJobBg");
    badge.setVisible(true);
    child<Sprite>(badge, "JobIcon").setPicture("images/job/" + cfg("job", row["job"])["job_icon"].text());
}

void mainRoleHeadIcon::setLevel(const Value& level, bool inCircle)
{
    Node& badge = child(*base_, inCircle ? "circle_lv" : "SpriteLvBg");
    badge.setVisible(true);
    child<Label>(badge, inCircle ? "level" : "TextLv").setText(level.toText());
}

void mainRoleHeadIcon::setQuality(const Value& quality)
{
    child<Sprite>(*base_, "Quality").setPicture(format("images/quality_frame/quality_%d.png", quality.integer()));
}

// Draws an outfit in "NodeOutfit" and hides the plain "Icon" meanwhile. Call it after setRoleId(),
// which makes "Icon" visible again.
void mainRoleHeadIcon::setHuanHua(const Value& roleId, const Value& outfit)
{
    Node &plain = child(*base_, "Icon"), &holder = child(*base_, "NodeOutfit");
    // Removes the previous outfit first, so that portraits do not pile up and outfit 0 leaves the
    // holder empty.
    holder.removeChildren();
    // Outfit 2 reads entry 1 of the list. A missing id, outfit 0 or an entry that is not text
    // leaves the plain portrait visible.
    const Value file = roleId.isNull() || outfit.integer() == 0
        ? Value()
        : cfg("rolelist", roleId)["mainRoleHead"][static_cast<int>(outfit.integer()) - 1];
    plain.setVisible(!file.isText());
    if (file.isText())
        addPicture(holder, "images/mainrolehead/" + file.text(), plain.width()).setMirrored(true);
}

void mainRoleHeadIcon::enableGray(bool grey)
{
    for (const char* part : {"Icon", "SpriteLvBg", "SpriteJobBg", "Quality", "SpriteEdge"})
        child(*base_, part).setGrey(grey);
    child(child(*base_, "SpriteJobBg"), "JobIcon").setGrey(grey);
    Label& level = child<Label>(child(*base_, "SpriteLvBg"), "TextLv");
    level.setColour(grey ? Colour{77, 77, 77} : Colour{255, 255, 0});
    // The number is dark on a grey icon, so its outline must be light to keep it readable.
    level.setOutline(level.outline(), grey ? Colour::hex(0xc8ccd6) : Colour::hex(0x2a1f33));
}

// --- enemies ---

enemyIconUI::enemyIconUI(const Ref<Widget>& layout, const Value& roleId, int kind)
    : baseInheritWidget(layout), Info(cfg("rolelist", roleId))
{
    // For any other kind, the frames stay as the layout has them.
    if (kind == gCon.EnemyIconType_Normal || kind == gCon.EnemyIconType_Boss) {
        const bool boss = kind == gCon.EnemyIconType_Boss;
        child(rootLayout(), "Image_Normal").setVisible(!boss);
        child(rootLayout(), "Image_Boss").setVisible(boss);
        child(rootLayout(), "Image_BossIcon").setVisible(boss);
    }
    // No size is given, so the portrait keeps the size of its file.
    addPicture(child(rootLayout(), "Node_Head"), "images/head/" + Info["head"].text()).setHue(Info["hue"][0].number());
}

enemyIconUI& enemyIconUI::create(std::string_view layout, Node& parent, const Value& roleId, int kind)
{
    return parent.add(make<enemyIconUI>(widgetLayout(layout), roleId, kind));
}

enemyIconUI& enemyIconUI::create(Widget& placed, Node& parent, const Value& roleId, int kind)
{
    // Read before the widget is reset below, since the icon takes both values over. They are not
    // converted, so the icon keeps its place on the screen only if `parent` has the same origin
    // and scale as the old parent.
    const Vec2 place = placed.position(), anchor = placed.anchor();
    // Keeps the widget alive between its two parents: the old one may hold the last other
    // reference, and detach() gives that up.
    const Ref<Widget> taken(&placed);
    if (placed.parent())
        placed.detach();
    enemyIconUI& icon = parent.add(make<enemyIconUI>(taken, roleId, kind));
    icon.setPosition(place);
    icon.setAnchor(anchor);
    taken->setAnchor(0, 0);
    // The icon now carries the position. If a widget placed at (50, 80) kept its own as well, it
    // would appear at (100, 160).
    taken->setPosition(0, 0);
    return icon;
}
