#include "scene/base/promptbox.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "data/datadefine.h"
#include "tools/soundtools.h"

struct PromptKind {
    const char *layout, *text = "Text", *sure = "Button_Sure", *other = nullptr;
    enum Mask { Nothing, ClosesWhenTapped, ClosesWhenTouched } mask = Nothing;
    bool sureCloses = false, otherCloses = false, opensItself = false, toShop = false, outlined = false;
    bool folds = false;     // a button that closes the box plays the sound of a closing panel
    bool soundless = false; // buttons that neither have a callback nor close the box make no sound
};

namespace {

using Kind = PromptKind;
constexpr double roomForText = 130; // in points; the box grows if its text is higher
constexpr Kind goShopKind{.layout = "ui_common/L_PromptBoxGoShop", .sure = "Button_GoShop", .mask = Kind::ClosesWhenTapped, .sureCloses = true, .toShop = true,
    .outlined = true, .folds = true};
constexpr Kind oneKind{.layout = "ui_common/L_PromptBoxS1", .mask = Kind::ClosesWhenTouched, .soundless = true};
constexpr Kind okCancelKind{.layout = "ui_common/L_PromptBoxSC", .text = "txt", .sure = "ok", .other = "cancel", .otherCloses = true, .folds = true, .soundless = true};
constexpr Kind sureCloseKind{.layout = "ui_common/L_PromptBoxSC1", .other = "Button_Close", .soundless = true};
constexpr Kind changeableKind{.layout = "ui_common/l_suer_cancel_box", .other = "Button_Close", .outlined = true, .soundless = true};
constexpr Kind closingKind{.layout = "ui_common/l_sure_and_cancel_box", .other = "cancel", .mask = Kind::ClosesWhenTouched, .sureCloses = true, .otherCloses = true,
    .opensItself = true};

} // namespace

PromptBox::PromptBox(const PromptKind& kind, std::string_view text)
    : baseUI(kind.layout), kind_(kind), page_(MALL_PAGE_TYPE::CHARGE), maskCloses_(kind.mask != Kind::Nothing)
{
    Node& box = getChildByName("Image_Bg");
    Label& label = child<Label>(box, kind.text);
    label.setText(text);
    if (kind.outlined)
        label.setOutline(2, {0, 0, 0});
    if (const double more = label.height() - roomForText; more > 0) {
        box.setSize(box.width(), box.height() + more);
        box.relayout();
    }
    child<Widget>(box, kind.sure).onTap([this] { press(true); });
    if (kind.other)
        child<Widget>(box, kind.other).onTap([this] { press(false); });
    getChildByName<Widget>("Panel_Mask").onTouch([this](Widget&, TouchPhase phase) {
        const TouchPhase wanted = kind_.mask == Kind::ClosesWhenTouched ? TouchPhase::Began : TouchPhase::Ended;
        if (maskCloses_ && phase == wanted)
            leave(blank_);
    });
    if (kind.opensItself)
        showScaleEffect(&box);
}

void PromptBox::press(bool sure)
{
    const auto function = sure ? sure_ : other_;
    const bool closes = sure ? kind_.sureCloses || sureRemoves_ : kind_.otherCloses;
    if (!function && !closes && kind_.soundless)
        return;
    const Ref<Node> kept(this);
    if (sure || !kind_.folds)
        BUTTON_SOUND();
    if (closes && kind_.folds)
        UI_CLOSE_SOUND();
    if (function && !(sure && sureRemoves_))
        function();
    if (!closes)
        return;
    const int page = page_;
    leave();
    if (sure && kind_.toShop)
        gotoMallByType(page);
}

void PromptBox::leave(std::function<void()> then)
{
    const Ref<Node> kept(this);
    remove();
    if (then)
        then();
}

void PromptBox::setBlankPressCallback(std::function<void()> function)
{
    blank_ = std::move(function);
    maskCloses_ = true;
}

void PromptBox::MakeNetZOrder() { setZ(LOCAL_ZORDER_NET + 1); }
void PromptBox::noClose() { maskCloses_ = false; }

void PromptBox::changeBtn(bool callsBack)
{
    Node& box = getChildByName("Image_Bg");
    if (kind_.other)
        child(box, kind_.other).setVisible(false);
    child(box, kind_.sure).setX(box.width() / 2);
    sureRemoves_ = !callsBack;
}

Widget* PromptBox::onlyWay() const
{
    Node& box = getChildByName("Image_Bg");
    const bool another = maskCloses_ || (kind_.other && child(box, kind_.other).visible());
    return another ? nullptr : &child<Widget>(box, kind_.sure);
}

void PromptBox::warn(std::string_view does)
{
    Node& box = getChildByName("Image_Bg");
    Button& sure = child<Button>(box, kind_.sure);
    sure.setCaption(does);
    sure.setPictures("theme/button-red.png");
    if (kind_.other)
        child<Button>(box, kind_.other).setPictures("theme/button-blue.png");
}

Ref<PromptBox> promptBoxGoShop(std::string_view text, int page)
{
    const auto box = make<PromptBox>(goShopKind, text);
    box->setGotMallType(page);
    return box;
}
Ref<PromptBox> promptBoxS1(std::string_view text) { return make<PromptBox>(oneKind, text); }
Ref<PromptBox> promptBoxSC(std::string_view text) { return make<PromptBox>(okCancelKind, text); }
Ref<PromptBox> promptBoxSC1(std::string_view text) { return make<PromptBox>(sureCloseKind, text); }
Ref<PromptBox> suer_cancel_box(std::string_view text) { return make<PromptBox>(changeableKind, text); }
Ref<PromptBox> sure_and_cancel_box(std::string_view text) { return make<PromptBox>(closingKind, text); }

void askFirst(Node& asks, std::string_view text, std::string_view does, std::function<void()> then)
{
    const Ref<PromptBox> box = promptBoxSC(text);
    box->warn(does);
    box->setSureCallback([box = box.get(), asks = Weak<Node>(&asks), then = std::move(then)] {
        box->remove();
        if (asks)
            then();
    });
    gFun.scene->getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP).showScaleEffect();
}
