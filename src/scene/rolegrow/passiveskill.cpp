#include "scene/rolegrow/passiveskill.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/spine.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "rules/commands.h"
#include "scene/common/helptips.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/tujianrole.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/tujian/cardpopup.h"
#include "tools/soundtools.h"

namespace {

constexpr double unselectedScale = 0.8, fadeSeconds = 0.2;
constexpr Colour affordable{255, 255, 0}, tooExpensive{255, 0, 0}, active{0, 255, 0}, inactive{180, 184, 210};

Value ownedHero(const Value& roleId) { return sMercenaryData.getItemByMember("id", roleId.id()); }

} // namespace

BondState bondState(const GrowRole& role, const Value& bond)
{
    if (role.data["StudiedPassiveSkill"].has(bond.toText()))
        return BondState::Active;
    for (const Value& hero : cfg("talent", bond)["studyHero"].items())
        if (ownedHero(hero).missing())
            return BondState::HeroesMissing;
    return BondState::Ready;
}

std::size_t nextBond(const GrowRole& role, const Value& bonds)
{
    std::size_t next = 0;
    for (std::size_t at = 0; at < bonds.size(); ++at)
        if (bondState(role, bonds[at]) == BondState::Active)
            next = std::min(at + 1, bonds.size() - 1);
    return next;
}

// --- the icon of one bond (a passive skill) in the list ---

void passiveSkillItem::onAttach()
{
    talentIcon& icon = binding<talentIcon>(childNode(getChildByName("body"), "TalentIcon"));
    icon.setInfo(bond_);
    icon.setClickEnable(false);
}

void passiveSkillItem::updateUI(const GrowRole& role)
{
    const BondState state = bondState(role, bond_);
    Node& body = getChildByName("body");
    childNode(body, "yijihuo").setVisible(state == BondState::Active);
    childNode(body, "red")
        .setVisible(state == BondState::Ready && cfg("talent", bond_)["gold"].number() <= gPLAYER.getGold());
    childNode(body, "TalentIcon").findAttachment<talentIcon>()->setGrayEnable(state == BondState::HeroesMissing);
}

void passiveSkillItem::setIsSelect(bool selected)
{
    Node& body = getChildByName("body");
    body.setScale(selected ? 1 : unselectedScale);
    node().setSize(body.width() * body.scale(), node().height());
    childNode(body, "TalentIcon").findAttachment<talentIcon>()->setIsSelect(selected);
}

// --- the page ---

passiveSkill::passiveSkill(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_passiveskill", screen)
{
    constexpr int recruitCallType = 1;
    for (std::size_t at = 0; at < cards_.size(); ++at) {
        cards_[at] = &childNode(bondPart("cards"), format("Card_%d", at + 1));
        tuJianRole& card = binding<tuJianRole>(*cards_[at]);
        card.item().onTap([&card] {
            BUTTON_SOUND();
            if (const Value hero = card.record()["jsonData"]["id"]; ownedHero(hero).missing())
                screens::show("tujian_role_showUI",
                    Value::record({{"card", hero}, {"calltype", recruitCallType},
                        {"from", screenCentreOf(card.item())}}));
        });
    }
    bondPart<Widget>("ButtonInfo").onTap([] {
        BUTTON_SOUND();
        openBondTips();
    });
    bondPart<Widget>("ButtonUnlock").onTap([this] {
        BUTTON_SOUND();
        const Value bond = items_[selected_]->bond();
        sendRequest(CLI_JIHUO_STUDIEDPASSIVESKILL, "uid", {{"id", bond}, {"tempData", bond}});
    });
    list().onSelect([this](std::size_t place) {
        BUTTON_SOUND();
        select(place);
    });
}

void passiveSkill::updateUI()
{
    if (const std::string roleKey = role().uid() + "/" + role().roleId().toText();
        std::exchange(shownRole_, roleKey) != roleKey)
        build();
    part("bonds").setVisible(!items_.empty());
    part("Text_none").setVisible(items_.empty());
    if (isPlaying_ || items_.empty())
        return;
    showItems();
    showBond();
}

// When the page opens again, it selects the bond (a passive skill) that the role can activate next. For this, it must
// not remember the role, because for the same role it would keep the old selection.
void passiveSkill::handlePageLeft() { shownRole_.clear(); }

void passiveSkill::build()
{
    list().removeItems();
    items_.clear();
    const Value bonds = role().row()["passiveSkills"];
    for (const Value& bond : bonds.items()) {
        const Ref<Widget> item = makeWidget<passiveSkillItem>(bond);
        items_.push_back(item->findAttachment<passiveSkillItem>());
        list().push(item);
    }
    selected_ = nextBond(role(), bonds);
}

void passiveSkill::showItems()
{
    double width = 0;
    for (std::size_t at = 0; at < items_.size(); ++at) {
        items_[at]->updateUI(role());
        items_[at]->setIsSelect(at == selected_);
        width += items_[at]->node().width() + list().margin();
    }
    // Makes the list only as wide as the icons of the bonds (passive skills) in it, so that they are centred. The
    // maximum width leaves room for the help button.
    list().setSize(std::min(width - list().margin(), root().width() - 2 * 90), list().height());
}

void passiveSkill::select(std::size_t place)
{
    if (place == selected_ || place >= items_.size())
        return;
    selected_ = place;
    showItems();
    list().setEnabled(false);
    // Disables the button that activates the selected bond (a passive skill), because the panel around it still shows
    // the previous bond until the heroes' cards have faded out.
    bondPart<Widget>("ButtonUnlock").setEnabled(false);
    bondPart("TextEffect").setVisible(false);
    Node& cards = bondPart("cards");
    cards.run(sequence({fadeOut(fadeSeconds), [this] {
                            showBond();
                            bondPart<Widget>("ButtonUnlock").setEnabled(true);
                        },
        fadeIn(fadeSeconds), [this] { list().setEnabled(true); }}));
}

// Returns the node that marks the position of a hero's card. `card` is the card's index, and `count` the number of
// cards. A single card is in the middle, two cards are left and right of the middle, and three cards are in a row.
Node& passiveSkill::cardPositionNode(std::size_t card, std::size_t count) const
{
    return childNode(bondPart("cards"), format("Node_card_pos%d", count == 2 ? card + 4 : card + 1));
}

void passiveSkill::showCards(const Value& heroes)
{
    for (std::size_t at = 0; at < cards_.size(); ++at) {
        cards_[at]->setVisible(at < heroes.size());
        if (at >= heroes.size())
            continue;
        cards_[at]->setPosition(cardPositionNode(at, heroes.size()).position());
        tuJianRole& card = *cards_[at]->findAttachment<tuJianRole>();
        card.showBaseByGRAY(Value::record({{"jsonData", cfg("rolelist", heroes[at])}, {"data", ownedHero(heroes[at])}}));
        card.setNewFlag(false);
    }
}

void passiveSkill::showBond()
{
    const Value row = cfg("talent", items_[selected_]->bond());
    const BondState state = bondState(role(), row["id"]);
    const double price = row["gold"].number();
    const bool isActive = state == BondState::Active, canAfford = price <= gPLAYER.getGold();
    const bool canActivate = state == BondState::Ready && canAfford;
    showCards(row["studyHero"]);
    bondPart<Label>("TextBond").setText(row["name"].toText());
    bondPart<Label>("TextTitle").setText("激活后" + row["des"].toText());
    bondPart<Label>("TextTitle").setColour(isActive ? active : inactive);
    bondPart<Label>("TextEffect").setText(row["minides"].toText());
    Label& cost = child<Label>(bondPart("costs"), "TextCost");
    cost.setText(format("%d", static_cast<std::int64_t>(price)));
    cost.setColour(canAfford ? affordable : tooExpensive);
    bondPart("costs").setVisible(!isActive);
    bondPart("TextEffect").setVisible(isActive);
    bondPart("ButtonUnlock").setVisible(canActivate);
    bondPart("SpriteUnLockDisable").setVisible(!isActive && !canActivate);
}

// --- activating a bond ---

void passiveSkill::receive(const Value& reply)
{
    switch (reply["cmd"].integer()) {
    case CLI_CHANGE_GOLD:
    case CLI_ADD_ROLE:
    case CLI_TUJIAN_CALL_LIFE:
    case CLI_TUJIAN_ACTIVE_LIFE:
    case CLI_TUJIAN_CANCLE_ACTIVE_LIFE:
        if (screen().page() == this)
            updateUI();
        return;
    }
    if (!hasSucceeded(reply, CLI_JIHUO_STUDIEDPASSIVESKILL))
        return;
    role().data.ensureRecord("StudiedPassiveSkill").set(reply["tempData"].toText(), 1);
    playActivation(reply["tempData"]);
}

// Shows how a bond (a passive skill) is activated: the cards of its heroes grow, their light flies into the bond's
// icon, and the cards shrink and light up. Then the role's power and attributes are updated.
void passiveSkill::playActivation(const Value& bond)
{
    // `gathering` has the names of three animations: for bonds with one, two and three heroes.
    static constexpr const char *effect = "ui_0282", *gathering[] = {"1_4", "1_7", "1_8"};
    constexpr double large = 1.2, growing = 0.3334, flying = 0.3;
    const Value row = cfg("talent", bond);
    const std::size_t count = std::clamp<std::size_t>(row["studyHero"].size(), 1, cards_.size());
    const auto at = std::ranges::find(items_, bond.id(),
        [](const passiveSkillItem* item) { return item->bond().id(); });
    if (at == items_.end())
        return screen().updateAfterGrowth();
    Node &middle = bondPart("NodeCardEffect"), &icon = (*at)->node();
    const auto onCards = [this, count](const char* animation) {
        for (std::size_t card = 0; card < count; ++card)
            SP::playOnce(cardPositionNode(card, count), effect, animation, {}, 10);
    };
    const auto scaleCards = [this](double from, double to, const Ease& ease) {
        for (Node* card : cards_)
            card->run(pressScaleTo(growing, from, to).ease(ease));
    };
    isPlaying_ = true;
    screen().showEffectModel(true);
    SP::playOnce(middle, effect, "1_1");
    onCards("1_2");
    after(0.33, [&middle, count, scaleCards] {
        SP::playOnce(middle, effect, gathering[count - 1]);
        scaleCards(1, large, sineOut);
    });
    const Vec2 goal = icon.toNode(middle, {icon.width() / 2, icon.height() / 2});
    after(1.5, [&middle, goal] {
        SP& ball = middle.add(SP::create(effect));
        ball.setAnimation(0, "1_5", true);
        ball.run(sequence({moveTo(flying, goal), removeSelf()}));
    });
    after(1.8, [this, &middle, goal] {
        SP::playOnce(middle, effect, "1_6", goal);
        showItems();
    });
    after(2.1, [scaleCards] { scaleCards(large, 1, exponentialIn); });
    after(2.5, [onCards] { onCards("1_3"); });
    after(2.8, [this] {
        screen().updateAttribult();
        screen().playForceAction();
    });
    after(3.467, [this, row] {
        screen().playRoleBaseEffect();
        screen().pushTipText(row["name"].view());
        screen().playAddAttribult();
    });
    after(4.467, [this] {
        isPlaying_ = false;
        screen().updateUI();
        SP::playOnce(bondPart("NodeBonus"), "ui_0277", "1_3");
    });
    after(4.867, [this] {
        screen().showEffectModel(false);
        plotEventFunc.runUICallbackFun();
    });
}
