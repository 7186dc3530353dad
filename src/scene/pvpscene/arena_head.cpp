/*
 * Draws a player's arena standing and animates the stars that a fight adds or takes away.
 * setInfo() stores the tier, score and rank and draws the still picture. setChargeStar() continues
 * from that state, so setInfo() or showStanding() must come before it. Then changStar() takes one
 * step at a time: UpStar() or DownStar() finds the tier for the new total and runs a timed
 * sequence. After a gain, onComple() starts the next step or calls the callback. Stars are reached
 * through showStarPanel(), which relies on the attachments that onAttach() made.
 */
#include "scene/pvpscene/arena_head.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "rules/arena.h"

// --- a star ---

void star::setStarShow(bool lit) { getChildByName("Image_star").setVisible(lit); }

// The star is lit by a Custom event inside the effect, not at its end. Until then it keeps the
// state the caller gave it, which is why setSatrAnmation() shows it dark first.
void star::addStar()
{
    SP& light = SP::playOnce(node(), "ui_0111", "1_2", getChildByName("off").position(), 1);
    light.registerSpineEventHandler([this](const Skeleton::EventInfo&) { setStarShow(true); }, SP::Event::Custom);
}

// Waits for Complete, so the lit star stays visible under the effect until the animation has
// ended.
void star::subStar()
{
    SP& light = SP::playOnce(node(), "ui_0111", "1_1", getChildByName("off").position(), 1);
    light.registerSpineEventHandler([this](const Skeleton::EventInfo&) { setStarShow(false); }, SP::Event::Complete);
}

// --- the portrait ---

namespace {

// `tiersPerBand`: this number of successive arena tiers have the same frame around the portrait. `starPanels`: the
// layout has a panel for each possible number of stars.
constexpr int tiersPerBand = 5, starPanels = 4;
enum { Behind = -1, InFront = 1 };

Value tierRow(std::int64_t tier) { return cfg("arenaqualify", tier); }
int maxStarsOf(std::int64_t tier) { return static_cast<int>(tierRow(tier)["nextExp"].integer()); }
// `lost` is added back before the lookup. After a defeat with 10 stars, DownStar() asks for 9 with
// `lost` 1, so the tier is looked up for 10. After a victory `lost` is 0 and the new total counts
// as it is.
std::int64_t expToStage(double stars, int lost) { return arena::tierOf(cfg("arenarank"), stars + lost); }

} // namespace

void arena_head::onAttach()
{
    panel_ = &getChildByName("Panel_main");
    // Clips the square portrait to a circle, because the frames are round.
    portrait_ = &child<Sprite>(*panel_, "Image_head");
    // The clip circle is made once, from the width the portrait has here, so pictures set later
    // must not change its size.
    portrait_->setKeepsSize(true);
    const Vec2 middle = portrait_->position();
    const Ref<ClipNode> round = make<ClipNode>(PolygonNode::circle(middle, portrait_->width() / 2));
    panel_->add(round, portrait_->z());
    portrait_->moveInto(*round);
    for (const char* above : {"Image_super_bg", "Panel_big_diamod", "Image_level"})
        part(above).setZ(InFront);
    for (int panel = 1; panel <= starPanels; ++panel) {
        part(format("Panel_diamond_%d", panel)).setZ(InFront);
        // Panel N holds N + 1 stars: Panel_diamond_2 has star1 to star3. showStarPanel() looks
        // these attachments up again by node name, so the names and counts must agree.
        for (int slot = 1; slot <= panel + 1; ++slot)
            binding<star>(child(part(format("Panel_diamond_%d", panel)), format("star%d", slot)));
    }
    // Read before the badge is ever moved, so that setDiamondPosCenter(true) can restore it.
    badgePosition_ = part("Panel_big_diamod").position();
    part("Image_level").setVisible(false);
}

// The smallest panel has two stars, so 3 slots give Panel_diamond_2. A tier whose `nextExp` is 0
// gets the last panel, because 0 - 1 would name no panel. Other values must lie between 2 and 5.
Node& arena_head::getStarPanel(std::int64_t tier) const
{
    const int slots = maxStarsOf(tier);
    return part(format("Panel_diamond_%d", slots == 0 ? starPanels : slots - 1));
}

std::vector<star*> arena_head::showStarPanel(std::int64_t tier) const
{
    Node& panel = getStarPanel(tier);
    for (int other = 1; other <= starPanels; ++other)
        part(format("Panel_diamond_%d", other)).setVisible(false);
    panel.setVisible(true);
    std::vector<star*> all;
    // The stars are returned in slot order. With `nextExp` 0 the list is empty, although a panel
    // has been made visible.
    for (int slot = 1; slot <= maxStarsOf(tier); ++slot)
        all.push_back(child(panel, format("star%d", slot)).findAttachment<star>());
    return all;
}

void arena_head::hideTheStar()
{
    for (int panel = 1; panel <= starPanels; ++panel)
        part(format("Panel_diamond_%d", panel)).setVisible(false);
}

// Integer division makes the bands: tiers 10 to 14 all give 2, and tier 15 gives 3. The picture
// number falls as the tier rises and reaches icon0 at legendTier.
void arena_head::showFrame(std::int64_t tier)
{
    child<Sprite>(*panel_, "Image_frm")
        .setPicture(format("images/ui/pvp/icon%d.png", arena::legendTier / tiersPerBand - tier / tiersPerBand));
}

void arena_head::setInfo(const Value& role, const Value& tier, const Value& stars, const Value& score,
    const Value& rank, const Value& outfit)
{
    role_ = role;
    // Outfits count from 1. A missing outfit, 0 or a negative number becomes 1, so the index
    // `outfit_ - 1` below cannot drop under 0.
    outfit_ = std::max<std::int64_t>(1, outfit.integer(1));
    tier_ = tier.integer();
    score_ = score;
    rank_ = rank;
    showFrame(tier_);
    // Outfit 2 takes heads[1], and an entry without text falls back to the first head. If the role
    // has no list, the portrait keeps its present picture.
    const Value heads = cfg("rolelist", role)["mainRoleHead"];
    if (heads.isList())
        portrait_->setPicture("images/mainrolehead/"
            + heads[static_cast<std::size_t>(outfit_.integer() - 1)].text(heads[0].text()));
    // Reads score_ and rank_ in the highest tier, so both must be stored before this call. That
    // tier has no stars to light, hence the return after it.
    setRankStar(tier_);
    if (tier_ >= arena::legendTier)
        return;
    // With 2 stars in a tier of 3 slots, slots 0 and 1 pass the test below and the third stays
    // dark.
    const int lit = arena::starsInTier(tierRow(tier_), stars.number());
    int slot = 0;
    for (star* starNode : showStarPanel(tier_))
        starNode->setStarShow(slot++ < lit);
}

void arena_head::showStanding(const Value& record, const Value& rank)
{
    setInfo(record["RoleType"], record["JieWei"], record["JieWeiExp"], record["JiFen"], rank,
        record["HuanHua"]["Select"]);
}

// Builds the file name from role_ and outfit_, so it needs an earlier setInfo().
void arena_head::setJoy() { portrait_->setPicture(format("ui/pvp/face-%d_%d-joy.png", role_, outfit_)); }

void arena_head::setLevel(const Value& level)
{
    part("Image_level").setVisible(true);
    child<Label>(part("Image_level"), "Text_level").setText(level.toText());
}

// The text goes into the badge of the highest tier, which is hidden in lower tiers. A rank of 0 or
// less is shown as a question mark.
void arena_head::setRank(const Value& rank)
{
    rank_ = rank;
    child<Label>(badgePart("Image_super_diamond"), "Text_rank").setText(rank.id() > 0 ? rank.toText() : "?");
}

// Below legendTier the badge number counts down: one tier below it shows 1. From legendTier on,
// the rank and the score replace number and stars; the score is shown in whole hundreds, so 1234
// appears as 12.
void arena_head::setRankStar(std::int64_t tier)
{
    const bool legend = tier >= arena::legendTier;
    badgePart("Image_super_diamond").setVisible(legend);
    part("Image_super_bg").setVisible(legend);
    badgePart("Image_big_diamond").setVisible(!legend);
    if (!legend)
        return child<Label>(badgePart("Image_big_diamond"), "Text_level")
            .setText(Value(arena::legendTier - tier).toText());
    hideTheStar();
    setRank(rank_);
    child<Label>(part("Image_super_bg"), "Text_rank_score").setText(Value(std::floor(score_.number() / 100)).toText());
}

void arena_head::setDiamondPosCenter(bool centred)
{
    part("Panel_big_diamod").setPosition(centred ? badgePosition_ : part("Node_new_pos").position());
}

// Moves the badge and the score up. Otherwise, the score would be cut off on the reels that choose an opponent, because
// their windows are small.
void arena_head::setDiamondUpPos()
{
    constexpr double closer = 44;
    part("Panel_big_diamod").setPosition(part("Node_up_pos").position());
    part("Image_super_bg").setY(closer);
}

// --- animated changes of the stars ---

void arena_head::playEffect(std::string_view effect, std::string_view animation, double z)
{
    SP::playOnce(*panel_, effect, animation, child(*panel_, "Image_frm").position(), z);
}

// With `change` 2, changStar() lowers changeStar_ to 1 and adds a star, onComple() sees the 1 and
// calls it again, and at 0 the callback runs. With `change` 0 only the light is played and the
// callback is not called.
void arena_head::setChargeStar(int change, double stars, int lost)
{
    playEffect("ui_0107", "1_1", Behind);
    changeStar_ = change;
    expStar_ = stars;
    lastLose_ = lost;
    if (change != 0)
        panel_->run(sequence({delay(1), [this, change] { changStar(change > 0); }}));
}

void arena_head::changStar(bool up)
{
    changeStar_ += up ? -1 : 1;
    up ? UpStar() : DownStar();
}

void arena_head::UpStar()
{
    // tier_ takes its new value at once, while the picture follows later through the captured
    // `reached`. A star in the same tier just flies in, and a new tier in the same band also turns
    // the badge. A new band, such as tier 14 to 15, first replays the old stars and shrinks and
    // regrows the panel. setAllStarBlink() runs while the sequence is being built, so its effects
    // start immediately and its result is the delay.
    const auto before = std::exchange(tier_, expToStage(expStar_ + 1, lastLose_)), reached = tier_;
    ++expStar_;
    const Action arrives = [this, reached] { setSatrAnmation(reached, expStar_, true); };
    const Action turns = [this, reached] { setRankStar(reached); };
    const Action over = [this] { onComple(); };
    if (reached == before)
        panel_->run(sequence({delay(0.4), arrives, delay(0.4), over}));
    else if (reached / tiersPerBand == before / tiersPerBand)
        panel_->run(sequence({arrives, delay(0.4), turns, over}));
    else
        panel_->run(sequence({delay(setAllStarBlink(before)), [this] { playEffect("ui_0120", "1", InFront); },
            delay(0.3), scaleTo(0.1, 0.1), scaleTo(0.1, 1), arrives, delay(0.4), turns, over}));
}

void arena_head::onComple()
{
    if (changeStar_ != 0)
        changStar(true);
    else if (aniOverFun_)
        aniOverFun_();
}

// No path here ends in onComple(), so a loss does not call the callback. For a lower tier in the
// same band, the badge turns first and the star breaks half a second later, in the new tier's
// panel.
void arena_head::DownStar()
{
    const auto left = expToStage(expStar_ - 1, lastLose_);
    --expStar_;
    const Action breaks = [this, left] { setSatrAnmation(left, expStar_, false); };
    const Action turns = [this, left] { setRankStar(left); };
    if (left == tier_)
        return panel_->run(breaks);
    if (left / tiersPerBand == tier_ / tiersPerBand)
        return panel_->run(sequence({turns, delay(0.5), breaks}));
    panel_->run(sequence({breaks, [this] { playEffect("ui_0107", "1_3", InFront); }, delay(0.5), turns, delay(1), breaks}));
}

void arena_head::setSatrAnmation(std::int64_t tier, double stars, bool adding)
{
    showFrame(tier);
    if (tier >= arena::legendTier)
        return hideTheStar();
    // `lit` is the count after the change. When adding with `lit` 3, slots 1 and 2 are lit and
    // slot 3 starts dark until its effect lights it. When removing with `lit` 2, slot 3 starts lit
    // and its effect puts it out.
    const int lit = arena::starsInTier(tierRow(tier), stars), changedSlot = adding ? lit : lit + 1;
    int slot = 0;
    for (star* starNode : showStarPanel(tier)) {
        ++slot;
        starNode->setStarShow(slot == changedSlot ? !adding : slot <= lit);
        if (slot == changedSlot)
            adding ? starNode->addStar() : starNode->subStar();
    }
}

// Starts the stars half a second apart and returns how long the caller should wait. For 3 stars
// the starts are at 0, 0.5 and 1 second, and the result is 0.3 * 4 = 1.2.
double arena_head::setAllStarBlink(std::int64_t tier)
{
    double wait = 0;
    for (star* starNode : showStarPanel(tier)) {
        starNode->node().after(wait, [starNode] { starNode->addStar(); });
        wait += 0.5;
    }
    return 0.3 * (maxStarsOf(tier) + 1);
}

// --- the portrait with a ribbon ---

void arena_flag_head::onAttach() { head_ = &binding<arena_head>(getChildByName("head")); }

void arena_flag_head::setHead(const Value& role, const Value& tier, const Value& stars, const Value& score,
    const Value& rank, const Value& outfit)
{
    head_->setInfo(role, tier, stars, score, rank, outfit);
    setRandk(rank);
}

// Changes the ribbon only; the rank in the portrait's badge is set through setHead(). Without a
// rank, the two words around the number are hidden and a phrase takes its place.
void arena_flag_head::setRandk(const Value& rank)
{
    const bool isRanked = rank.id() > 0; // only the first hundred players have a rank
    for (const char* word : {"first", "last"})
        child(getChildByName("Image_flag"), word).setVisible(isRanked);
    getChildByName<Label>("rank").setText(isRanked ? rank.toText() : "百名以外");
}

// The rank label is not a child of the ribbon picture, so both have to be switched.
void arena_flag_head::setFlagisVisible(bool shown)
{
    getChildByName("Image_flag").setVisible(shown);
    getChildByName("rank").setVisible(shown);
}
