/*
 * Builds boxes from constant descriptions: the functions near the end pass a PromptKind to the
 * constructor, which finds the label, the buttons and the mask by the names in it. Both buttons
 * lead to press(), which uses the same PromptKind to decide about sounds, the callback and
 * closing. A press that closes the box and a touch on the mask both end in removeThen(). A box
 * keeps only a reference to its PromptKind, so that object must outlive the box, as the constants
 * here do.
 */
#include "scene/base/promptbox.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "data/datadefine.h"
#include "tools/soundtools.h"

// One kind of prompt box: its layout, the names of the nodes in it, and how its buttons behave.
struct PromptKind {
    // The text and the buttons are looked up inside "Image_Bg". Without `otherButton`, the box has
    // a single button.
    const char *layout, *text = "Text", *sure = "Button_Sure", *otherButton = nullptr;
    // ClosesWhenTouched reacts when the finger goes down, ClosesWhenTapped when it is lifted.
    enum Mask { Nothing, ClosesWhenTapped, ClosesWhenTouched } mask = Nothing;
    bool sureCloses = false, otherCloses = false, showsAtOnce = false, opensMall = false, hasOutline = false;
    bool playsCloseSound = false;     // a button that closes the box plays the sound of a closing panel
    bool silentWithoutCallback = false; // buttons that neither have a callback nor close the box make no sound
};

namespace {

using Kind = PromptKind;
constexpr double roomForText = 130; // in points; the box grows if its text is higher
constexpr Kind goShopKind{.layout = "ui_common/L_PromptBoxGoShop", .sure = "Button_GoShop",
    .mask = Kind::ClosesWhenTapped, .sureCloses = true, .opensMall = true, .hasOutline = true, .playsCloseSound = true};
constexpr Kind sureKind{
    .layout = "ui_common/L_PromptBoxS1", .mask = Kind::ClosesWhenTouched, .silentWithoutCallback = true};
constexpr Kind okCancelKind{.layout = "ui_common/L_PromptBoxSC", .text = "txt", .sure = "ok", .otherButton = "cancel",
    .otherCloses = true, .playsCloseSound = true, .silentWithoutCallback = true};
constexpr Kind sureCloseKind{
    .layout = "ui_common/L_PromptBoxSC1", .otherButton = "Button_Close", .silentWithoutCallback = true};
constexpr Kind changeableKind{.layout = "ui_common/l_suer_cancel_box", .otherButton = "Button_Close",
    .hasOutline = true, .silentWithoutCallback = true};
constexpr Kind closingKind{.layout = "ui_common/l_sure_and_cancel_box", .otherButton = "cancel",
    .mask = Kind::ClosesWhenTouched, .sureCloses = true, .otherCloses = true, .showsAtOnce = true};

} // namespace

PromptBox::PromptBox(const PromptKind& kind, std::string_view text)
    : baseUI(kind.layout), kind_(kind), mallPage_(MALL_PAGE_TYPE::CHARGE),
      closesOnOutsideTouch_(kind.mask != Kind::Nothing)
{
    Node& box = getChildByName("Image_Bg");
    Label& label = child<Label>(box, kind.text);
    label.setText(text);
    if (kind.hasOutline)
        label.setOutline(2, {0, 0, 0});
    // Measured after the text is set. A label 170 points high exceeds the room by 40, so the box
    // becomes 40 points higher; a lower label leaves the box as it is.
    if (const double more = label.height() - roomForText; more > 0) {
        box.setSize(box.width(), box.height() + more);
        box.relayout();
    }
    child<Widget>(box, kind.sure).onTap([this] { press(true); });
    if (kind.otherButton)
        child<Widget>(box, kind.otherButton).onTap([this] { press(false); });
    // The flag is read at each touch, so setBlankPressCallback() and noClose() also work on a
    // finished box. A kind with the mask Nothing then closes when the finger is lifted.
    getChildByName<Widget>("Panel_Mask").onTouch([this](Widget&, TouchPhase phase) {
        const TouchPhase wanted = kind_.mask == Kind::ClosesWhenTouched ? TouchPhase::Began : TouchPhase::Ended;
        if (closesOnOutsideTouch_ && phase == wanted)
            removeThen(outsideCallback_);
    });
    if (kind.showsAtOnce)
        showScaleEffect(&box);
}

void PromptBox::press(bool sure)
{
    // A copy, because the callback may remove the box or set another callback while it runs.
    const auto function = sure ? sureCallback_ : closeCallback_;
    const bool closes = sure ? kind_.sureCloses || sureOnlyCloses_ : kind_.otherCloses;
    if (!function && !closes && kind_.silentWithoutCallback)
        return;
    // The callback may remove the box, but members are still read after it.
    const Ref<Node> keepAlive(this);
    // A second button with playsCloseSound plays only the closing sound. For example, "cancel" of
    // okCancelKind plays one sound, but the OK button of goShopKind plays both.
    if (sure || !kind_.playsCloseSound)
        BUTTON_SOUND();
    if (closes && kind_.playsCloseSound)
        UI_CLOSE_SOUND();
    if (function && !(sure && sureOnlyCloses_))
        function();
    if (!closes)
        return;
    // Read after the callback, so a page set by the callback still counts. The box is gone before
    // the mall opens.
    const int page = mallPage_;
    removeThen();
    if (sure && kind_.opensMall)
        gotoMallByType(page);
}

// Calls `then` after the box has left its parent. It is passed by value, so it doesn't depend on
// the member it was copied from.
void PromptBox::removeThen(std::function<void()> then)
{
    const Ref<Node> keepAlive(this);
    remove();
    if (then)
        then();
}

// This and noClose() set the same flag, so the later call wins.
void PromptBox::setBlankPressCallback(std::function<void()> function)
{
    outsideCallback_ = std::move(function);
    closesOnOutsideTouch_ = true;
}

void PromptBox::MakeNetZOrder() { setZ(LOCAL_ZORDER_NET + 1); }
void PromptBox::noClose() { closesOnOutsideTouch_ = false; }

void PromptBox::changeBtn(bool callsBack)
{
    Node& box = getChildByName("Image_Bg");
    if (kind_.otherButton)
        child(box, kind_.otherButton).setVisible(false);
    child(box, kind_.sure).setX(box.width() / 2);
    // With false, press(true) closes the box even if its kind has no sureCloses.
    sureOnlyCloses_ = !callsBack;
}

Widget* PromptBox::onlyCloseButton() const
{
    Node& box = getChildByName("Image_Bg");
    // The second button counts while it is visible. A box from suer_cancel_box() therefore returns
    // null at first, and its OK button after changeBtn().
    const bool closesOtherwise = closesOnOutsideTouch_
        || (kind_.otherButton && child(box, kind_.otherButton).visible());
    return closesOtherwise ? nullptr : &child<Widget>(box, kind_.sure);
}

void PromptBox::showAsDangerous(std::string_view buttonText)
{
    Node& box = getChildByName("Image_Bg");
    Button& sure = child<Button>(box, kind_.sure);
    sure.setCaption(buttonText);
    sure.setPictures("theme/button-red.png");
    if (kind_.otherButton)
        child<Button>(box, kind_.otherButton).setPictures("theme/button-blue.png");
}

Ref<PromptBox> promptBoxGoShop(std::string_view text, int page)
{
    const auto box = make<PromptBox>(goShopKind, text);
    box->setGotMallType(page);
    return box;
}
Ref<PromptBox> promptBoxS1(std::string_view text) { return make<PromptBox>(sureKind, text); }
Ref<PromptBox> promptBoxSC(std::string_view text) { return make<PromptBox>(okCancelKind, text); }
Ref<PromptBox> promptBoxSC1(std::string_view text) { return make<PromptBox>(sureCloseKind, text); }
Ref<PromptBox> suer_cancel_box(std::string_view text) { return make<PromptBox>(changeableKind, text); }
Ref<PromptBox> sure_and_cancel_box(std::string_view text) { return make<PromptBox>(closingKind, text); }

void askToConfirm(Node& page, std::string_view text, std::string_view buttonText, std::function<void()> confirmed)
{
    const Ref<PromptBox> box = promptBoxSC(text);
    box->showAsDangerous(buttonText);
    // The box owns this function, so it holds a plain pointer to the box; a Ref would form a cycle
    // and the box would never be freed. The pointer stays valid during the call, because press()
    // holds a reference.
    box->setSureCallback([box = box.get(), weakPage = Weak<Node>(&page), confirmed = std::move(confirmed)] {
        box->remove();
        if (weakPage)
            confirmed();
    });
    gFun.scene->getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP).showScaleEffect();
}
