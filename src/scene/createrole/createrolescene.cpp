/*
 * Lets the player pick one of three heroes, give the role a name and ask the server to create it.
 * current_ (1 to 3) says which hero stands in the middle, and the carousel, arrows, background,
 * details and request all follow from it. Selecting a hero opens two sheets with details, which
 * slide out and in again when the hero changes. The flags moving_ and sliding_ block further
 * swipes while the heroes or the sheets move, so each path that sets one must also lead to its
 * reset. The scene passes the network data to the panel in every update.
 */
#include "scene/createrole/createrolescene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/activity_data_process.h"
#include "data/cfgloader.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "data/gamesetting.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "plotevent/newbiebattle/entrance.h"
#include "scene/createrole/randname.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/texts.h"
#include "tools/soundtools.h"

#include "engine/rich_text.h"
#include "engine/scroll.h"
#include "native/forbiddenwords.h"

namespace createrole {

namespace {

constexpr int roleIds[] = {500, 400, 200};
constexpr double minSwipeLength = 88, moveTime = 0.3, slideTime = 0.2;
constexpr double hiddenY = 720; // y of the panels with details while they are hidden above the screen
constexpr std::uint32_t halfDark = 0x8f8ab8;
constexpr const char* detailPanels[] = {"Panel_describe", "Panel_specialization"};

// Fills a sheet with {label, value} rows. A row without a value is a heading, one without a label is plain text.
void writeDetails(const Node& sheet, std::initializer_list<std::pair<std::string, std::string>> rows)
{
    ScrollView& view = child<ScrollView>(sheet, "ScrollView");
    view.removeChildren();
    constexpr Colour gold{255, 200, 80};
    Ref<RichText> text;
    // Tries smaller fonts until the text fits, because the sheets of paper with the hero's details have less height on
    // long, narrow phones.
    for (const double size : {23.0, 22.0, 21.0, 20.0}) {
        // The spacing shrinks with the font, from 6 at size 23 to 0 at size 20. If even size 20 is
        // too high, that last text is used anyway and the inner size below grows with it, so that
        // the sheet can be scrolled.
        text = make<RichText>(294, size);
        text->setSpacing(0, (size - 20) * 2);
        // Whether the row above has a label. Rows with a label are shown as a group, with a gap only above the first of
        // them.
        bool isAfterLabel = false;
        for (const auto& [label, value] : rows)
            if (value.empty())
                text->add({.text = label + "\n", .colour = gold, .size = size + 5, .outline = 2.5});
            else {
                // For a description followed by three labelled rows, this adds one small gap,
                // above the first of the three. A heading leaves isAfterLabel as it is.
                if (!label.empty() && !isAfterLabel)
                    text->add({.text = "\n", .size = 8});
                isAfterLabel = !label.empty();
                text->add({.text = label + (label.empty() ? "" : " "), .colour = gold, .outline = 2});
                text->add(value + "\n");
            }
        if (text->height() + 8 <= view.height())
            break;
    }
    const double height = std::max(view.height(), text->height() + 8);
    view.setInnerSize({view.width(), height});
    text->setAnchor(0, 1);
    text->setPosition((view.width() - 294) / 2, height - 6);
    view.add(text);
    view.jumpToTop();
    Node& bar = childNode(sheet, "SliderBar");
    // The sheet is written again for each hero that is shown, so a scroll bar from an earlier call
    // is reused instead of attaching a second one to the same node.
    sliderBar* attached = bar.findAttachment<sliderBar>();
    sliderBar& slider = attached ? *attached : binding<sliderBar>(bar);
    slider.setInfo(view);
    slider.keepVisible();
}

} // namespace

roleCreateUI::roleCreateUI(const Ref<Widget>& root, baseScene& scene) : baseUI(root, &scene)
{
    for (int index = 1; index <= 3; ++index) {
        Hero& hero = heroes_[index - 1];
        hero.role = roleIds[index - 1];
        hero.model = widgetLayout("ui_roleList/N_RoleSelectModel");
        hero.model->setTag(index);
        Widget& face = child<Widget>(*hero.model, "Panel");
        const Ref<SP> figure = SP::create(std::to_string(hero.role), 0, true);
        figure->setScale(1.6);
        figure->setAnimation(0, "daiji", true);
        child(face, "ModelPos").add(figure);
        // handleSwipe has to run first, because it sets swipeLength_, which is then compared. A
        // cancelled touch can still count as a swipe but never selects the hero. A long swipe that
        // was refused, for example at the end of the row, isn't mistaken for a tap either.
        face.onTouch([this, &face, index](Widget&, TouchPhase phase) {
            const bool ended = phase == TouchPhase::Ended;
            if ((ended || phase == TouchPhase::Cancelled) && !handleSwipe(face.lastTouch()) && ended
                && std::abs(swipeLength_) <= minSwipeLength)
                select(index);
        });
        // The selected hero gets slot 3, the middle one. With current_ at 1 the heroes take slots
        // 3, 4 and 5; with current_ at 3 they take 1, 2 and 3. move() uses the same formula.
        Node& place = slot(index + 3 - current_);
        hero.model->setPosition(place.position());
        hero.model->setScale(place.scale());
        getChildByName("PanelRoleList").add(hero.model);
    }
    Node& info = getChildByName("PanelSelectRoleInfo");
    for (const auto& [name, by] : {std::pair{"Button_Right", 1}, {"Button_Left", -1}}) {
        constexpr double dimmedOpacity = 128;
        Widget& arrow = child<Widget>(info, name);
        arrow.setOpacity(dimmedOpacity);
        arrow.onTouch([this, by = by](Widget& pressed, TouchPhase phase) {
            // The arrow is bright only while it is pressed. A cancelled touch dims it again but
            // doesn't move the heroes.
            pressed.setOpacity(phase == TouchPhase::Began || phase == TouchPhase::Moved ? 255 : dimmedOpacity);
            if (phase != TouchPhase::Ended)
                return;
            BUTTON_SOUND();
            if (!moving_ && !sliding_)
                move(by, true);
        });
    }
    child<Widget>(info, "Button_Begin").onTap([this] { onBegin(); });
    child<Widget>(info, "Button_random").onTap([this] {
        BUTTON_SOUND();
        randomName();
    });
    child<Widget>(getChildByName("PanelSelect"), "Button_Back").onTap([] {
        BUTTON_SOUND();
        sceneFun.popScene();
    });
    nameField().onEvent([this](TextField::Event event) {
        // The first touch clears a name that was generated. A name that the player has typed stays.
        if (event == TextField::Event::Open && typedChanges_ == 0)
            nameField().setText("");
        else if (event == TextField::Event::Insert || event == TextField::Event::Delete)
            ++typedChanges_;
        showName();
    });
    nameField().setMaxLength(8);
    child<Widget>(getChildByName("PanelSelect"), "Button_info").onTap([this] { select(current_); });
    getChildByName("comingsoon").setVisible(false);
    for (const char* name : detailPanels) {
        Node& sheet = child(info, name);
        // The y from the layout must be read before the panel is moved out of view. There is one
        // detailsY_ for both panels, so they slide in to the same height, that of the last one in
        // the list.
        detailsY_ = sheet.y();
        sheet.setY(hiddenY);
    }
    info.setVisible(false);
    watchSwipes();
    showArrows();
    showCamp();
    nameField().setText(getRandName(2));
    showName();
    setVisible(true);
}

Node& roleCreateUI::slot(int number) const
{
    constexpr const char* slots[] = {"NodeL2", "NodeL1", "NodeM", "NodeR1", "NodeR2"};
    return child(getChildByName("PanelRoleList"), slots[std::clamp(number, 1, 5) - 1]);
}

TextField& roleCreateUI::nameField() const
{
    return child<TextField>(child(getChildByName("PanelSelectRoleInfo"), "txtNode"), "TextField_Name");
}
std::int64_t roleCreateUI::sex() const { return cfg("rolelist", roleIds[current_ - 1])["sex"].integer(); }

// Resetting typedChanges_ marks the name as generated, so the next touch on the field clears it.
// The result depends on the sex of the selected hero.
void roleCreateUI::randomName()
{
    nameField().setText(getRandName(static_cast<int>(sex())));
    typedChanges_ = 0;
    showName();
}

// Shows the name in a label of its own. The text field itself is visible only while it is empty or being edited.
void roleCreateUI::showName()
{
    TextField& field = nameField();
    const bool showsLabel = !field.text().empty() && !field.isOpen();
    Label& name = child<Label>(*field.parent(), "Text_name");
    name.setText(field.text());
    name.setVisible(showsLabel);
    field.setOpacity(showsLabel ? 0 : 255);
}

// --- the carousel ---

void roleCreateUI::watchSwipes()
{
    Widget& ground = getChildByName<Widget>("Panel_touch");
    ground.setSwallows(false);
    ground.onTouch([this, &ground](Widget&, TouchPhase phase) {
        if (phase != TouchPhase::Ended && phase != TouchPhase::Cancelled)
            return;
        if (handleSwipe(ground.lastTouch()))
            return;
        // Reached only if the touch wasn't taken as a swipe. While details are open, a short tap
        // on the ground closes them; a long swipe that was refused makes the sound but leaves them
        // open.
        if (showsDetails_ && phase == TouchPhase::Ended) {
            BUTTON_SOUND();
            if (std::abs(swipeLength_) <= minSwipeLength)
                hideDetails();
        }
    });
}

// Returns whether the swipe moved the heroes. It stores swipeLength_ even when it returns false,
// because the callers use it to tell a tap from a refused swipe. A swipe to the left, say from x
// 600 to 500, gives -100 and brings the next hero; one to the right brings the previous one. With
// details open, only swipes that start between x 360 and 920 count.
bool roleCreateUI::handleSwipe(const Touch& touch)
{
    swipeLength_ = touch.position.x - touch.start.x;
    const bool inBand = !showsDetails_ || (touch.start.x > 360 && touch.start.x < 920);
    if (std::abs(swipeLength_) <= minSwipeLength || !inBand || moving_ || sliding_)
        return false;
    move(swipeLength_ > 0 ? -1 : 1, true);
    return true;
}

// Steps beyond the first or last hero are ignored. `by` can be 2 or -2 when the player taps an
// outer hero, and 0 when the middle one is tapped; then nothing changes place and moving_ stays
// false. The background follows only after the movement, while arrows, name picture and tints
// change at once. With details open, a swipe or an arrow also refills the sheets.
void roleCreateUI::move(int by, bool swiped)
{
    if (moving_ || current_ + by < 1 || current_ + by > 3)
        return;
    current_ += by;
    moving_ = by != 0;
    for (int index = 1; index <= 3; ++index) {
        const Node& place = slot(index + 3 - current_);
        heroes_[index - 1].model->run(together({moveTo(moveTime, place.position()), scaleTo(moveTime, place.scale())}));
    }
    after(moveTime, [this] {
        moving_ = false;
        showCamp();
    });
    showArrows();
    if (showsDetails_ && swiped)
        refreshDetails();
}

void roleCreateUI::showArrows()
{
    const Node& info = getChildByName("PanelSelectRoleInfo");
    child(info, "Button_Right").setVisible(current_ < 3);
    child(info, "Button_Left").setVisible(current_ > 1);
    // Heroes 1 to 3 have the name pictures 39, 38 and 37, in descending order, unlike the pictures
    // in fillDetails.
    child<ImageView>(getChildByName("PanelRoleList"), "Image_name")
        .setPicture(format("images/ui/login/%d.png", 40 - current_));
    for (int index = 1; index <= 3; ++index) { // the other heroes stand behind the selected one and are darker
        Widget& model = *heroes_[index - 1].model;
        model.setTint(index == current_ ? Colour() : Colour::hex(halfDark));
        model.setZ(index == current_);
    }
}

void roleCreateUI::showCamp()
{
    const bool horde = cfg("rolelist", roleIds[current_ - 1])["camp"].integer() == CAMP_TYPE::HORDE;
    Node& ground = getChildByName("bg");
    for (const auto& [name, shown] : {std::pair{"horde", horde}, {"aliance", !horde}})
        if (Node* camp = ground.find(name))
            camp->run(fadeTo(slideTime, shown ? 255 : 0));
}

// --- the details of a hero ---

void roleCreateUI::select(int index)
{
    BUTTON_SOUND();
    if (moving_ || showsDetails_)
        return;
    // This must come before showsDetails_ is set. The heroes' panels stop taking touches below, so
    // that while the sheets are open, touches are left to Panel_touch, which swipes or closes.
    move(index - current_);
    showsDetails_ = true;
    child(getChildByName("PanelRoleList"), "Image_name").setVisible(false);
    getChildByName("PanelSelect").setVisible(false);
    getChildByName("PanelSelectRoleInfo").setVisible(true);
    for (const Hero& hero : heroes_)
        child<Widget>(*hero.model, "Panel").setTouchable(false);
    refreshDetails();
}

// Sheets that are in view first slide out, and are filled 0.2 seconds later, so the text doesn't
// change before the player's eyes. Hidden ones are filled without that wait. sliding_ stays true
// until fillDetails has brought them back or hideDetails ends it.
void roleCreateUI::refreshDetails()
{
    sliding_ = true;
    const Node& info = getChildByName("PanelSelectRoleInfo");
    const bool inView = child(info, detailPanels[0]).y() < hiddenY;
    for (const char* name : detailPanels) {
        Node& panel = child(info, name);
        panel.stopActions();
        if (inView)
            panel.run(moveTo(slideTime, {panel.x(), hiddenY}));
    }
    after(inView ? slideTime : 0, [this] { fillDetails(); });
}

void roleCreateUI::fillDetails()
{
    // The player may have closed the details while the old sheets were sliding out. Going on would
    // bring the sheets back over the carousel.
    if (!showsDetails_)
        return;
    const Node& info = getChildByName("PanelSelectRoleInfo");
    const int role = roleIds[current_ - 1];
    const Value texts = cfg("hero_info", role), row = cfg("rolelist", role);
    Node &classes = child(info, "Panel_describe"), &story = child(info, "Panel_specialization");
    if (texts.isRecord()) {
        child<ImageView>(classes, "Image_job").setPicture(format("images/ui/login/%d.png", 40 + current_));
        child<ImageView>(story, "Image_race").setPicture(format("images/ui/login/%d.png", 47 + current_));
        child<ImageView>(classes, "icon_job").setPicture("images/job/" + cfg("job", row["job"])["job_icon"].text());
        child<ImageView>(story, "icon_race").setPicture("images/race/" + cfg("race", row["race"])["race_icon"].text());
        writeDetails(classes,
            {{"职业信息", ""}, {"", texts["job_describe"].text()}, {"类型:", texts["type_describe"].text()}, {"护甲:", texts["armor_describe"].text()},
                {"武器:", texts["weapon_describe"].text()}});
        writeDetails(story, {{"角色说明", ""}, {"", texts["role_describe"].text()}});
    }
    // Both panels run the slide even if the hero has no texts, because its last step clears
    // sliding_; without it, swipes and arrows would stay blocked.
    for (Node* panel : {&classes, &story})
        panel->run(sequence({moveTo(0.4, {panel->x(), detailsY_}).ease(backOut), [this] { sliding_ = false; }}));
    // Every change of hero brings a new name that suits the hero's sex, and it also replaces a
    // name that the player has typed.
    randomName();
}

void roleCreateUI::hideDetails()
{
    // sliding_ is cleared here because stopActions below can cut off the slide whose last step
    // would have cleared it.
    showsDetails_ = sliding_ = false;
    const Node& info = getChildByName("PanelSelectRoleInfo");
    for (const char* name : detailPanels) {
        Node& panel = child(info, name);
        panel.stopActions();
        panel.run(moveTo(slideTime, {panel.x(), hiddenY}));
    }
    after(slideTime, [this] {
        if (showsDetails_)
            return;
        getChildByName("PanelSelectRoleInfo").setVisible(false);
        getChildByName("PanelSelect").setVisible(true);
        child(getChildByName("PanelRoleList"), "Image_name").setVisible(true);
        for (const Hero& hero : heroes_)
            child<Widget>(*hero.model, "Panel").setTouchable(true);
    });
}

// --- creating the role ---

void roleCreateUI::onBegin()
{
    // The checks run from the empty name to the forbidden words to the length, and the first that
    // fails ends the attempt with its message. The request also carries the name and the role's id
    // in tempData.
    const std::string name = nameField().text();
    if (name.empty()) {
        ERROR_SOUND();
        return sceneFun.showBox("请输入角色名字", {});
    }
    if (native::forbiddenWords(loadCfgTable("forbidden")).dict_isMatch(name)) {
        ERROR_SOUND();
        return sceneFun.toast("包含非法字符！");
    }
    if (getUtf8Len(name) < 2 || getUtf8Len(name) > 8)
        return sceneFun.toast("名字长度要求2-8个字符");
    SELECT_CREATE_ROLE_CLICK_SOUND();
    const int role = roleIds[current_ - 1];
    gNet.SendPack(Value::record(
        {{"cmd", CLI_CREATE_USER}, {"RoleName", name}, {"RoleType", role}, {"tempData", Value::record({{"name", name}, {"id", role}})}}));
    NEW_USER = name;
}

// Replies with other commands are ignored. A successful creation shows nothing here; the later
// replies lead on. Once the activity data arrives, the player goes to a loading screen if some of
// it is still awaited, else to the intro battle or the city, depending on STARTS_WITH_INTRO.
void roleCreateUI::handleReply(const Value& reply)
{
    const auto result = resultOf(reply);
    switch (reply["cmd"].integer()) {
    case CLI_CREATE_USER:
        if (result == 1)
            sceneFun.toast("包含非法字符!");
        else if (result == 2 || result == 5)
            sceneFun.toast("角色名已存在!");
        else if (result != 0)
            sceneFun.toast("创建失败!");
        break;
    case CLI_LOAD_USER:
        if (result != 0)
            sceneFun.popScene();
        break;
    case CLI_SELECT_USER:
        if (result == 0) {
            gTime.setOpenServerTime(reply["OpenServer"].number());
            gTime.synchronise(reply["time"].number());
            break;
        }
        sceneFun.toast(format("加载角色数据失败！ error = %d", result));
        // The scene is left only through the box's callback, so the player can read the message
        // first.
        sceneFun.showBox("加载角色数据失败!", [] { sceneFun.popScene(); });
        break;
    case CLI_LOAD_SAVENDAY_ACTVE: {
        if (const auto waiting = activity_data_process::getWaitLoadNum(); waiting > 0)
            return sceneFun.replaceScene(screens::scene("activeLoading", Value::list({waiting, true})), 0.2);
        if (STARTS_WITH_INTRO)
            return entrance.start();
        sceneFun.enterCity();
        break;
    }
    }
}

const screens::Registered<createRoleScene> registered("createRoleScene");

createRoleScene::createRoleScene() : baseScene("ui_createrole/S_createRoleScene")
{
    setName("createRoleScene");
    ui_ = &add(make<roleCreateUI>(Ref<Widget>(&getChildByName<Widget>("create")), *this));
}

void createRoleScene::update(double dt)
{
    baseScene::update(dt);
    ui_->handleReply(gNet.pdata);
}

} // namespace createrole
