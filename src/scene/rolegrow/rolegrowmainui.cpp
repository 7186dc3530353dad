/*
 * Runs the screen on which the player picks a role and opens pages to improve it. A tap on the
 * list sets selectedIndex_ at once, while shownIndex_ follows in the middle of the slide, when the
 * old role is out of view. The shown role decides which functions are open, function_ remembers
 * the chosen one, and page_ is the page in view, which may also be the attribute page of type 0.
 * Pages are made when first needed, kept in pages_, and given the server's replies even while
 * hidden. After a change of role, the attributes and tabs are updated before the rest of the
 * screen.
 */
#include "scene/rolegrow/rolegrowmainui.h"

#include "common/ploteventfunc.h"
#include "common/spine.h"
#include "common/systems.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/rolegrow/attriinfo.h"
#include "scene/rolegrow/breakthrough.h"
#include "scene/rolegrow/changepanel.h"
#include "scene/rolegrow/role_break_ui.h"
#include "scene/rolegrow/rolegrowscene.h"
#include "scene/rolegrow/starset.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

constexpr double slideSeconds = 0.2, pageSlideSeconds = 0.3, tabWidth = 144, designHeight = 720;
// Seconds in which the shown role slides out or in, and the pause between.
constexpr double slideOutSeconds = 0.15, pauseSeconds = 0.1;
constexpr Vec2 outOfViewOffset{900, 0};

// Slides a part out of view, calls `callback`, and slides the part back in.
void slideOutAndIn(Node& part, Vec2 offset, std::function<void()> callback)
{
    // The two moves are relative and cancel each other, so the part ends where it began, after
    // 0.15 + 0.1 + 0.15 = 0.4 seconds. Stopping the sequence halfway would leave the part
    // displaced.
    part.run(sequence({moveBy(slideOutSeconds, offset).ease(sineIn), delay(pauseSeconds), std::move(callback),
        moveBy(slideOutSeconds, offset * -1).ease(sineOut)}));
}

} // namespace

// --- pages ---

Value GrowRole::row() const { return cfg("rolelist", roleId()); }

// Calculates a role's attributes as if some fields had other values, such as a golden rarity. The
// calculator is given an id and not a record, so the changes are written into the role's own
// record for a moment and then taken back. A field may be listed once at most: for a second entry,
// the value saved as the old one would be the first change, and that would stay in the record.
RoleAttributeCalc attributesWith(const GrowRole& role, std::initializer_list<Value::Entry> changes)
{
    std::vector<Value> before;
    for (const auto& [field, value] : changes) {
        before.push_back(role.data[field]);
        role.data.set(field, value);
    }
    RoleAttributeCalc calc = role.isMain() ? RoleAttribute(role.roleId(), gCon.role_attributeCalculate_mainRole)
                                           : RoleAttribute(role.uid(), gCon.role_attributeCalculate_grow);
    // The changes to the role's own record are undone below. `calc` gets a copy of the changed record, because it reads
    // the record again when it calculates the power.
    if (changes.size() > 0) {
        calc.data = Value::record();
        for (const auto& [field, value] : role.data.fields())
            calc.data.set(field.view(), value);
    }
    std::size_t at = 0;
    for (const auto& [field, value] : changes)
        role.data.set(field, before[at++]);
    return calc;
}

GrowPage::GrowPage(std::string_view layout, roleGrowMainUI& screen) : screen_(screen), root_(widgetLayout(layout))
{
    add(root_);
}
const GrowRole& GrowPage::role() const { return screen_.role(); }

// Adds the command and, where it applies, the role's uid to the fields. A hero's uid is sent with
// any command, but the main role's is left out for the commands listed below.
void GrowPage::sendRequest(Command command, std::string_view uidField, std::initializer_list<Value::Entry> fields,
    double lockDelay) const
{
    // Most commands take "" as the uid of the main role. The following commands have no uid field for it.
    constexpr Command unnamed[] = {CLI_MERCENARY_ADD_EQUIPSET, CLI_MAINROLE_UPLEVEL_SKILL, CLI_MAINROLE_STUDY_TALENT,
        CLI_RESET_TALENT, CLI_JIHUO_STUDIEDPASSIVESKILL};
    const Value request = Value::record(fields);
    request.set("cmd", command);
    if (!role().isMain() || std::ranges::find(unnamed, command) == std::end(unnamed))
        request.set(uidField, role().uid());
    gNet.SendPack(request, lockDelay);
}

// Returns false both for a reply to another command and for a failure, but shows the message just
// for a failure of this command. A page can therefore pass in replies that aren't meant for it.
bool GrowPage::hasSucceeded(const Value& reply, Command command)
{
    const bool matches = reply["cmd"].integer() == command;
    if (matches && !isSuccess(reply))
        sceneFun.toast("操作失败，请重试");
    return matches && isSuccess(reply);
}

// --- the screen ---

roleGrowMainUI::roleGrowMainUI(Node* scene, const Options& options)
    : baseUI("ui_rolegrow/l_rolegrowmainui", scene), function_(options.function)
{
    setVisible(true);
    currencyBar_ = &binding<goldAndToken>(part("GoldAndToken"));
    changeNotices_ = &createWidget<catapult>(part("ProjectNodeAttri"));
    part("PanelModel").setVisible(false);
    part<Widget>("ButtonClose").onTap([this] {
        BUTTON_SOUND();
        close();
    });
    infoPart<Widget>("TujianRoleIcon").onTap([this] {
        BUTTON_SOUND();
        touchEventAttriInfo();
    });
    infoPart<Widget>("Button_break").onTap([this] {
        BUTTON_SOUND();
        touchBreakButton();
    });
    // Connects the buttons of all functions, even those that aren't open for the current role,
    // because updateTabs() later just shows, hides and moves them.
    for (const GrowFunction& function : growFunctions())
        child<Widget>(part("ListViewFun"), function.button)
            .onTouch([this, type = function.type](Widget& button, TouchPhase phase) {
                if (phase == TouchPhase::Moved)
                    return;
                button.setPressScale(phase == TouchPhase::Began ? 1.1 : 1);
                if (phase == TouchPhase::Began)
                    return;
                // The page opens even if the finger is lifted outside the button.
                BUTTON_SOUND();
                showFunction(type);
            });

    list_ = &binding<listViewEx>(part("ListView"));
    list_->setMask(&part("Image_u"), &part("Image_d"));
    list_->setDataChangeCallback([this](Node& item, int number) { fillRole(item, number); });
    // The order matters. loadRoles() fills roles_, which the updates need for the current role,
    // and updateTabs() fills functions_, which is searched below for the wanted function.
    loadRoles(options.uid);
    updateAttribult();
    updateTabs();
    updateUI();
    const auto isWanted = [&](const GrowFunction* function) { return function->type == options.function; };
    // A function that isn't open for this role falls back to 0, the attribute page.
    showFunction(std::ranges::any_of(functions_, isWanted) ? options.function : 0);
    slideParts(true);
}

// Puts the main role first, then the heroes of the line-up, then the others, with the stronger
// ones first in both groups. If A fights with a power of 500, C fights with 700 and B rests with
// 900, the order is main role, C, A, B. The sort is stable, so equal heroes keep their stored
// order.
std::vector<GrowRole> growRoles()
{
    struct Entry {
        GrowRole role;
        bool fights;
        double force;
    };
    std::vector<Entry> heroes;
    for (const Value& hero : sMercenaryData.value().items()) {
        // Heroes up to level 2 keep a power of 0, which saves the calculation and sorts them
        // behind stronger heroes of their group.
        double force = 0;
        if (hero["Lev"].integer() > 2)
            force = RoleAttribute(hero["uid"], gCon.role_attributeCalculate_grow).getForceValue();
        heroes.push_back({{hero}, sPVEEmbattle.indexOf(hero["uid"]) >= 0, force});
    }
    std::ranges::stable_sort(heroes,
        [](const Entry& a, const Entry& b) { return std::pair(a.fights, a.force) > std::pair(b.fights, b.force); });
    std::vector<GrowRole> all{{gROLEDATA["RoleData"]}};
    for (const Entry& hero : heroes)
        all.push_back(hero.role);
    return all;
}

// Rebuilds the list and moves both indexes to the role with the uid `first`. If it is empty or not
// found, the indexes stay as they are, which is 0 for the main role.
void roleGrowMainUI::loadRoles(const std::string& first)
{
    roles_ = growRoles();
    for (std::size_t at = 0; at < roles_.size(); ++at)
        if (!first.empty() && roles_[at].uid() == first)
            shownIndex_ = selectedIndex_ = at;
    storeShownRole();
    list_->setTotalNum(roles_.size());
    list_->setBeginIndex(static_cast<int>(shownIndex_) + 1);
    list_->refresh();
}

// SelectRoleInfo is shared with other growth screens, so this has to be called again when
// shownIndex_ changes or when another screen may have written to it.
void roleGrowMainUI::storeShownRole()
{
    SelectRoleInfo = Value::record({{"type", role().isMain() ? 1 : 2}, {"roledata", role().data}});
}

// Fills one row of the list. `number` counts from 1, while roles_ starts at 0. The head icon is
// bound the first time a row is filled, but the touch handler is set again at each call, because
// the same row may now stand for another index.
void roleGrowMainUI::fillRole(Node& item, int number)
{
    const std::size_t index = static_cast<std::size_t>(number) - 1;
    const GrowRole& listedRole = roles_[index];
    Widget& base = child<Widget>(item, "PanelBase");
    Node& place = childNode(base, "RoleHeadIcon");
    roleHeadIcon* head = place.findAttachment<roleHeadIcon>();
    if (!head) {
        head = &binding<roleHeadIcon>(place);
        head->clickEnable(false);
        base.setTouchable(true);
        base.setSwallows(false);
    }
    base.onTouch([this, index](Widget& touched, TouchPhase phase) { touchRole(touched, phase, index); });
    head->showHero(listedRole.data);
    head->setLevel({});
    // Compares with selectedIndex_ and not with shownIndex_, so the mark moves at the tap and
    // doesn't wait for the slide.
    head->setSelect(index == selectedIndex_);
    child<Label>(childNode(base, "Image_level"), "level").setText(listedRole.data["Lev"].toText());
    childNode(base, "SpriteMainRoleIcon").setVisible(listedRole.isMain());
    childNode(base, "SpriteEmbattle")
        .setVisible(listedRole.isMain() || sPVEEmbattle.indexOf(listedRole.data["uid"]) >= 0);
    childNode(base, "Image_red_point").setVisible(canGrow(listedRole, ""));
}

// During a tutorial, the list does not scroll, so a touch selects the role even if the finger has moved.
void roleGrowMainUI::touchRole(Widget& head, TouchPhase phase, std::size_t index)
{
    constexpr double maxMovement = 20;
    const bool guided = plotEventFunc.isNewBie();
    // Set at each touch phase, so scrolling stops as soon as a finger goes down during a tutorial
    // and comes back with the first touch after it.
    list_->list().setDirection(guided ? ScrollView::Direction::None : ScrollView::Direction::Vertical);
    // A finger that ends 19 units from its start still taps, and from 20 units on it drags.
    const bool dragged = (head.lastTouch().position - head.lastTouch().start).length() >= maxMovement;
    if (phase != TouchPhase::Ended || (dragged && !guided) || !list_->list().enabled())
        return;
    BUTTON_SOUND();
    select(index);
    roleGrowScene::SELECT_ROLE_ID = roles_[index].roleId();
}

// Checks the player's access first, then whether this role has a row in the table, so that the
// message names the obstacle that applies. The box opens if neither stands in the way.
void roleGrowMainUI::touchBreakButton()
{
    constexpr int system = OPEN_SYSTEM_LEVEL_TYPE::TU_PO;
    if (!isCanClickSystemByType(system))
        sceneFun.toast(format("%d级开放突破！", getSystemFunctionValue(system)["clickLevel"].integer()));
    else if (cfg("tupo", role().roleId()).missing())
        sceneFun.toast("该英雄暂未开放突破！");
    else
        sceneFun.getCurScene()->add(make<Role_break_UI>(sceneFun.getCurScene(), role()), LOCAL_ZORDER_SCENE_UI_TOP);
}

// Clears the notices about changed attributes even if the role is already selected, and starts a
// slide for a different one.
void roleGrowMainUI::select(std::size_t index)
{
    changeNotices_->removeAllElement();
    changeNotices_->node().stopActions();
    if (index == selectedIndex_)
        return;
    selectedIndex_ = index;
    list_->refresh(); // marks the selected role at once, before it is shown
    switchRoleAction();
}

// Slides the shown role, its page and the buttons below out, and slides them in again for the selected role. If the
// player selects yet another role meanwhile, that one is shown.
void roleGrowMainUI::switchRoleAction()
{
    // While a slide is on its way out, a further call does nothing, because the callback below
    // reads selectedIndex_ late. If the player taps role 2 and then role 3 within 0.25 seconds,
    // role 3 appears and role 2 is never shown.
    if (std::exchange(isSliding_, true))
        return;
    // Needs no callback of its own, because the callback for the buttons below runs after the same
    // 0.25 seconds and changes the contents of this panel too.
    slideOutAndIn(part("PanelRoleBaseInfo"), outOfViewOffset, [] {});
    // Blocks touches on the parts that slide out, because such a touch would already apply to the next role. The list
    // of roles still receives touches.
    Node& shield = part("PanelModel");
    shield.setX(part("ImageListBg").width());
    shield.setVisible(true);
    // Remembers the page that slides out, because showSelectedRole() may replace page_ if the new
    // role lacks the function.
    const Ref<GrowPage> page = page_;
    page->stopActions();
    page->run(moveTo(slideOutSeconds, part("NodeFunOutPos").position()).ease(sineIn));
    slideOutAndIn(part("ListViewFun"), {0, -120}, [this, page, &shield] {
        shield.setX(0);
        shield.setVisible(false);
        showSelectedRole();
        // Cleared after the new role has been set up, so that a call of showOutfit() during that
        // time changes the clothes without a slide of its own.
        isSliding_ = false;
        // A newly chosen page has already been given its own animation by showPage(), and the old
        // one must stay outside.
        if (page_ != page)
            return;
        page->stopActions();
        page->run(moveTo(slideOutSeconds, part("NodeFunPos").position()).ease(sineOut));
    });
}

// Makes the selected role the shown one. It runs while the parts are out of view. updateUI() comes
// before showFunction(), because showPage() returns without an update if the page stays the same.
void roleGrowMainUI::showSelectedRole()
{
    shownIndex_ = selectedIndex_;
    storeShownRole();
    changeNotices_->removeAllElement();
    changeNotices_->node().stopActions();
    currentAttributes_ = {}; // so that the difference between two roles is not shown as a change
    // Ends a running count of the old role's power. updateRoleInfo() writes the power directly
    // only if no such count is running.
    infoPart("ImageForceBg").stopActions(forceCountTag);
    updateAttribult();
    updateTabs();
    updateUI();
    // If the new role doesn't have the current function, its first open function takes over, or
    // the attribute page if it has none. A function_ of 0 stays as it is.
    const auto isShown = [this](const GrowFunction* function) { return function->type == function_; };
    if (function_ != 0 && std::ranges::none_of(functions_, isShown))
        function_ = functions_.empty() ? 0 : functions_.front()->type;
    showFunction(function_);
}

// Updates everything, because a battle or another screen may have changed the role's level or gear or added a hero.
void roleGrowMainUI::updateAfterReturn()
{
    // The main role is in roles_ but not among the heroes, so 12 heroes match 13 roles. The uid is
    // passed on because the selected role may have a different index after sorting.
    if (sMercenaryData.value().size() + 1 != roles_.size())
        loadRoles(roles_[selectedIndex_].uid());
    storeShownRole(); // a second growth screen, opened from another screen, may have stored a different role
    updateAttribult();
    updateTabs();
    updateUI();
}

void roleGrowMainUI::updateUI()
{
    updateGold();
    updateRoleInfo();
    updateRedPoints();
    list_->refresh();
    if (page_)
        page_->updateUI();
}

void roleGrowMainUI::updateGold() { currencyBar_->updateInfo(); }

void roleGrowMainUI::updateRoleInfo()
{
    const GrowRole& shownRole = role();
    markAsSeen(shownRole.data, HeroKind);
    const Value row = shownRole.row(), work = cfg("specializationlist", row["specialization"]);
    Node& card = infoPart("TujianRoleIcon");
    // Outfit 1 is the plain picture, and only the main role can have another. With an id of 7,
    // outfit 3 loads champion/7_3.png and outfit 1 loads champion/7.png.
    const std::int64_t outfit = shownRole.isMain()
        ? std::max<std::int64_t>(1, shownRole.data["HuanHua"]["Select"].integer(1))
        : 1;
    child<Sprite>(card, "figure")
        .setPictureAsync(outfit > 1 ? format("champion/%d_%d.png", shownRole.roleId().id(), outfit)
                                    : format("champion/%d.png", shownRole.roleId().id()));
    child<Sprite>(card, "Image_job").setPicture("job/" + cfg("job", row["job"])["job_icon"].toText());
    Label &name = child<Label>(card, "Text_name"), &level = child<Label>(card, "AtlasLabel_level");
    // The number shown is one less than the stage, so stage 3 adds "+2" to the name and stage 1
    // adds nothing.
    const std::int64_t stage = shownRole.data["Stage"].integer(1);
    name.setText((shownRole.isMain() ? shownRole.data["RoleName"] : row["name"]).toText()
        + (stage > 1 ? format("+%d", stage - 1) : ""));
    name.setColour(gCon.Role_qualityColor(shownRole.data["QualityLv"].integer(1)));
    level.setText("Lv." + shownRole.data["Lev"].toText());
    // The role's stars leave little room for its name and level. The level is beside a short name, but below a long
    // one.
    constexpr double beside = 84, alone = 154, middle = 470, above = middle + 13, below = middle - 20;
    const bool isLong = name.width() > beside;
    // A name 60 wide keeps its size, and the level follows 8 units after it. A name 200 wide
    // shrinks to 154 / 200 = 0.77 with the level below. The inner maximum prevents a division by
    // zero for an empty name.
    name.setScale(std::min(1.0, (isLong ? alone : beside) / std::max(1.0, name.width())));
    name.setY(isLong ? above : middle + 2);
    level.setPosition(isLong ? name.x() : name.x() + name.width() * name.scale() + 8, isLong ? below : middle - 2);
    updateStars();
    child<Label>(infoPart("ImageInfoBg"), "TextZhuanJing").setText(work["nameCn"].toText() + work["jobName"].toText());
    child<Label>(infoPart("ImageInfoBg1"), "TextRace").setText(gCon.RoleSpeciesName(row["race"].integer()));
    updateBreakButton();
    // A running count writes the power itself, so it must not be overwritten here.
    if (!infoPart("ImageForceBg").hasActions(forceCountTag))
        showForce(newForce_);
}

void roleGrowMainUI::updateBreakButton()
{
    Node& button = infoPart("Button_break");
    button.setVisible(role().data["Rarity"].integer() == gCon.Role_rarity_Silver);
    // The dimmed button still takes taps, and touchBreakButton() then tells the player why nothing
    // opens.
    childNode(button, "Button_break").setDimmed(cfg("tupo", role().roleId()).missing());
    constexpr int shine = 888;
    const bool canBreak = isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::TU_PO) && isCanBreak(role());
    // Leaves a shine that is already right alone, because adding it anew at each update would
    // restart its animation.
    if (canBreak == (button.findTag(shine) != nullptr))
        return;
    button.removeChildren(shine);
    // One animation lies behind the button and one in front. Both carry the same tag, so the call
    // above removes them together.
    for (const auto& [animation, z] : {std::pair{"1", -1.0}, {"2", 1.0}})
        if (canBreak)
            SP::loopInMiddle(button, "ui_0519", animation, z).setTag(shine);
}

void roleGrowMainUI::updateStars()
{
    // The stars take the place of the two labels for job and species, so one or the other is
    // visible.
    const bool evolves = isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE);
    Node& panel = infoPart("panel_star");
    panel.setVisible(evolves);
    infoPart("Image_star_bg").setVisible(evolves);
    infoPart("ImageInfoBg").setVisible(!evolves);
    infoPart("ImageInfoBg1").setVisible(!evolves);
    showStars(panel, role().roleId(), starOf(role()));
}

void roleGrowMainUI::showOutfit(bool shown)
{
    Node& panel = infoPart("change_panel");
    if (!panel.findAttachment<ChangePanel>())
        binding<ChangePanel>(panel);
    // Swaps the role's picture and the panel for clothes. On the way back, updateRoleInfo() loads
    // the picture again, because the selected outfit may have changed.
    const auto dress = [this, shown, &panel] {
        panel.setVisible(shown);
        childNode(infoPart("TujianRoleIcon"), "figure").setVisible(!shown);
        shown ? panel.findAttachment<ChangePanel>()->setModelInfo(role().data) : updateRoleInfo();
    };
    if (isSliding_ || !running()) // the role is out of view or is just sliding out, so no extra slide is needed
        return dress();
    slideOutAndIn(part("PanelRoleBaseInfo"), outOfViewOffset, dress);
}

// Needs an earlier call of showOutfit(), which binds the ChangePanel that is used here.
void roleGrowMainUI::updateMainRoleClothes()
{
    updateAttribult();
    playForceAction();
    infoPart("change_panel").findAttachment<ChangePanel>()->setModelInfo(role().data);
}

// --- functions ---

void roleGrowMainUI::updateTabs()
{
    Node& bar = part("ListViewFun");
    functions_ = openGrowFunctions(role());
    for (const GrowFunction& function : growFunctions())
        childNode(bar, function.button).setVisible(false);
    // Centres the open tabs. In a bar 1280 wide, three tabs take 432, so they start at (1280 -
    // 432) / 2 = 424, 568 and 712.
    double x = (bar.width() - tabWidth * static_cast<double>(functions_.size())) / 2;
    for (const GrowFunction* function : functions_) {
        Node& button = childNode(bar, function->button);
        button.setVisible(true);
        button.setX(x);
        x += tabWidth;
    }
}

void roleGrowMainUI::updateRedPoints()
{
    RefreshNodeTab(MOD_ROLE_GROW).dirtyForRecursive();
    refreshRedPoint(MOD_ROLE_GROW);
    updateTabMarks();
}

// Has to run after updateTabs(), because it goes through functions_ and places the mark by the
// button's position. If function_ is 0 or isn't open, the mark stays hidden.
void roleGrowMainUI::updateTabMarks()
{
    Node &bar = part("ListViewFun"), &mark = childNode(bar, "ImageSelectFun");
    mark.setVisible(false);
    for (const GrowFunction* function : functions_) {
        Node& button = childNode(bar, function->button);
        childNode(button, "Image_red_point").setVisible(function->hasRedPoint && function->hasRedPoint(role()));
        if (function->type != function_)
            continue;
        mark.setVisible(true);
        mark.setX(button.x() + tabWidth / 2);
    }
}

void roleGrowMainUI::showFunction(int type)
{
    function_ = type;
    const auto found = std::ranges::find(growFunctions(), type, &GrowFunction::type);
    // Type 0 isn't found among the functions, and a function marked Unchanged doesn't touch the
    // bar either, so the currency shown before remains.
    if (found != growFunctions().end() && found->extraCurrency != GrowFunction::Unchanged)
        found->extraCurrency == GrowFunction::Essence ? currencyBar_->showJingHua() : currencyBar_->showEvolveSton();
    updateTabMarks();
    showPage(type);
}

// Switches between the attribute page and the current function. It calls showPage() and leaves
// function_ alone, so the tab stays marked and a second tap leads back to its page.
void roleGrowMainUI::touchEventAttriInfo()
{
    const bool shown = page_ == pages_[0];
    showPage(shown ? function_ : 0);
}

// `type` has to be 0 or the type of a known function, because the result of the search is used
// directly. `next` refers into a std::map, so it stays valid even if the new page adds another one
// while it is made.
void roleGrowMainUI::showPage(int type)
{
    Ref<GrowPage>& next = pages_[type];
    if (!next)
        next = type == 0 ? make<attriInfo>(*this)
                         : std::ranges::find(growFunctions(), type, &GrowFunction::type)->make(*this);
    if (next == page_)
        return;
    const Vec2 shownPosition = part("NodeFunPos").position(), hiddenPosition = part("NodeFunOutPos").position();
    if (page_) {
        page_->handlePageLeft();
        page_->stopActions();
        page_->run(sequence({moveTo(pageSlideSeconds, hiddenPosition).ease(sineIn), hide()}));
    }
    page_ = next;
    // A page is added to the screen once and then just hidden and shown. A base 640 high scales it
    // to 640 / 720 = 0.89, while one of 720 or more leaves it at full size.
    if (Node& base = getChildByName("PanelBase"); !page_->parent())
        // If the screen is not high enough, the page shrinks towards the role beside it.
        base.add(page_, 1).setFitScale(std::min(1.0, base.height() / designHeight));
    // If the page was left less than 0.3 seconds ago, its hide() is still pending and would make
    // it vanish again after this.
    page_->stopActions();
    page_->setVisible(true);
    page_->setPosition(hiddenPosition);
    page_->run(moveTo(pageSlideSeconds, shownPosition).ease(sineOut));
    page_->updateUI();
}

void roleGrowMainUI::receive(const Value& reply)
{
    updateGold();
    updateRedPointsLater();
    if (reply["cmd"].integer() == CLI_TU_PO && isSuccess(reply))
        updateAfterGrowth();
    const std::map<int, Ref<GrowPage>> pages = pages_; // a copy, because a page may add another page to pages_
    // Hidden pages get the reply too, because the player may have switched pages since the
    // request. An entry can be empty, because showPage() creates it before the page is made.
    for (const auto& [type, page] : pages)
        if (page)
            page->receive(reply);
    list_->refresh();
}

// Updates the red dots on the buttons a moment later instead of at once, because packets often come in groups.
void roleGrowMainUI::updateRedPointsLater()
{
    constexpr int updateTag = 0x100c;
    constexpr double seconds = 0.1;
    // One pending update is enough for a group. It runs 0.1 seconds after the first packet, and
    // later packets don't postpone it.
    if (part("ListView").hasActions(updateTag))
        return;
    part("ListView").run(sequence({delay(seconds), [this] {
        updateRedPoints();
        list_->refresh();
    }}), updateTag);
}

// --- opening and closing ---

void roleGrowMainUI::slideParts(bool in)
{
    // On the way in, the part first jumps out by the offset and then moves back, so it ends at its
    // place in the layout. The list, for example, starts 130 to the left and moves 130 to the
    // right.
    const auto slide = [in](Node& node, Vec2 offset) {
        if (in)
            node.addOffset(offset);
        node.run(moveBy(slideSeconds, in ? offset * -1 : offset).ease(in ? sineOut : sineIn));
    };
    for (const char* name : {"ListView", "ImageListBg"})
        slide(part(name), {-130, 0});
    for (const char* name : {"GoldAndToken", "ButtonClose", "Text_screen", "top"})
        slide(part(name), {0, 80});
    for (const char* name : {"ListViewFun", "bar"})
        slide(part(name), {0, -120});
    slide(part("PanelRoleBaseInfo"), {900, 0});
    // The page slides here just on closing, because showPage() already brings it in.
    if (!in && page_)
        slide(*page_, {700, 0});
}

void roleGrowMainUI::close()
{
    slideParts(false);
    // Waits as long as the slide takes, so that the scene isn't removed while its parts are still
    // moving.
    after(slideSeconds, [] { sceneFun.popScene(); });
}

void roleGrowMainUI::setRoleListAndCloseButtonEnabled(bool enabled)
{
    part<Widget>("ListView").setEnabled(enabled);
    part<Widget>("ButtonClose").setEnabled(enabled);
}
