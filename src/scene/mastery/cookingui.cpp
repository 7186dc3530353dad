/*
 * Shows a list of recipes with a details panel, and defines a bar of buttons, one of which shows
 * this screen by its registered name. The constructor merges the table `cooking` with CookingData
 * into recipes_, and setListView() builds one row for each recipe, so recipes_ and rows_ share
 * their indexes. selectItem() takes such an index, restyles the old and the new row and refills
 * the details. Amounts of material are read when a row or the details are filled, and are not
 * refreshed afterwards.
 */
#include "scene/mastery/cookingui.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/sliderbar.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include "engine/controls.h"
#include "engine/label.h"

#include <cmath>

const screens::Registered<cookingUI> registered("cookingUI");

namespace {

constexpr int materials = 4;
constexpr Colour unknown{115, 115, 115};

} // namespace

// Rows with skill_level 0 give the list its dishes and their order. A learnt entry of the same
// `type` replaces such a row: if the row has type 3 and CookingData holds id 12 with type 3, row
// 12 is listed instead, unlocked. If several learnt entries share a type, the last one visited
// wins.
std::vector<Recipe> processData()
{
    std::vector<Recipe> recipes;
    for (const Value& row : cfg("cooking").items()) {
        if (row["skill_level"].integer() != 0)
            continue;
        Recipe recipe{row};
        for (const auto& [id, learnt] : CookingData.fields())
            if (learnt["type"].id() == row["type"].id())
                recipe = {cfg("cooking", id), false, learnt["IsNew"].integer() == 1, learnt["skill_exp"].number()};
        recipes.push_back(recipe);
    }
    return recipes;
}

// The scarcest material decides: with 7 held of a material that needs 2 and 4 held of another that
// needs 2, the results are 3 and 2, so 2 dishes are possible. Slots that need nothing are skipped,
// which also avoids a division by zero. A recipe that needs no material at all gives 1e9, which
// still fits an int.
int CookingSum(const Value& recipe)
{
    double dishes = 1e9;
    for (int at = 1; at <= materials; ++at)
        if (const double needed = recipe[format("material%d_num", at)].number(); needed > 0)
            dishes = std::min(dishes, std::floor(getHavePropNum(recipe[format("material%d_id", at)]) / needed));
    return static_cast<int>(dishes);
}

cookingUI::cookingUI(Node* scene) : baseUI("ui_mastery/ui_cooking/l_cooking", scene), recipes_(processData())
{
    closedBy(getChildByName("Panel_main"), {"Button_back"});
    setListView();
}

void cookingUI::onEnter() { showScaleEffect(&getChildByName("Panel_main")); }

void cookingUI::setListView()
{
    ListView& list = dynamic_cast<ListView&>(part("Panel_list", "ListView"));
    // The Ref holds the model once it has left its parent. It is made visible before it becomes
    // the template from which the rows are made.
    const Ref<Node> model = part("Panel_list", "Panel_model").detach();
    model->setVisible(true);
    list.setItemTemplate(model);
    sliderBar& bar = binding<sliderBar>(part("Panel_list", "sliderbar"));
    bar.setInfo(list);
    list.onScroll([&bar](ScrollView::Event) { bar.sliderBarScrolling(); });
    for (const Recipe& recipe : recipes_) {
        Widget& row = static_cast<Widget&>(list.pushNewItem());
        // These are plain pointers, so a row must not be removed from the list without being
        // dropped here too.
        rows_.push_back(&row);
        const Node &main = child(row, "Panel_main"), &info = child(main, "Panel_info");
        Label& name = child<Label>(info, "Text_name");
        name.setText(recipe.row["name"].view());
        name.setColour(recipe.locked ? unknown : gCon.Role_qualityColor(recipe.row["qualityLv"].integer()));
        child<Label>(info, "Text_number").setText(std::to_string(CookingSum(recipe.row)));
        child(info, "Text_number").setVisible(!recipe.locked);
        child(info, "Image_lock").setVisible(recipe.locked);
        child(info, "Image_new").setVisible(recipe.isNew);
        // 30 of 120 points fill the bar to 25 percent. A level with no experience to gain leaves
        // it empty instead of dividing by zero.
        const double whole = recipe.row["skill_exp"].number();
        child<LoadingBar>(child(main, "Panel_skill"), "LoadingBar_1")
            .setPercent(whole > 0 ? recipe.exp / whole * 100 : 0);
    }
    list.onSelect([this](std::size_t at) {
        BUTTON_SOUND();
        selectItem(at);
    });
    // This direct call selects the first recipe without the button sound of onSelect. An empty
    // list has no index 0 to select.
    if (!recipes_.empty())
        selectItem(0);
    // The jump comes last because the selection may have changed the height of the first row.
    list.jumpToTop();
}

// Marks a recipe's row as selected or not. If the player knows the selected recipe, its row grows and shows the cooking
// skill.
void cookingUI::setIsSelected(std::size_t at, bool selected)
{
    // A selected recipe that is still locked is highlighted but keeps the small size, as it has no
    // skill progress to show.
    const bool grows = selected && !recipes_[at].locked;
    Node &row = *rows_[at], &main = child(row, "Panel_main"), &chosen = child(main, "Image_select_bg");
    Node& plain = child(main, "Image_bg");
    chosen.setVisible(selected);
    chosen.setSize(grows ? Size{440, 150} : Size{430, 100});
    chosen.setPosition(grows || !selected ? Vec2{} : Vec2{-8, -8});
    plain.setSize(grows ? Size{420, 135} : Size{414, 85});
    plain.setPosition(grows ? Vec2{7, 11} : Vec2{});
    main.setSize(441, grows ? 150 : 85);
    row.setSize(441, grows ? 150 : 85);
    child(main, "Panel_skill").setVisible(grows);
    child(main, "Panel_info").setY(grows ? 81 : 22);
}

void cookingUI::selectItem(std::size_t at)
{
    // While nothing is chosen, the empty optional differs from every index, so the first
    // selectItem(0) is not mistaken for a repeated tap.
    if (chosen_ == at)
        return;
    if (chosen_)
        setIsSelected(*chosen_, false);
    chosen_ = at;
    setIsSelected(at, true);
    initInfoPanel(recipes_[at]);
}

void cookingUI::initInfoPanel(const Recipe& recipe)
{
    constexpr Colour enough{0, 255, 0}, missingColour{255, 0, 0};
    const Value row = recipe.row;
    const auto icon = [this](const std::string& name, const Value& id) {
        Node& node = part("Panel_info", name);
        // The details are refilled at each selection, so an icon bound earlier is looked up and
        // used again instead of being bound twice.
        Prop_icon_x* shown = node.findAttachment<Prop_icon_x>();
        if (!shown) {
            shown = &binding<Prop_icon_x>(node);
            shown->setShowPropInfoBox(true);
        }
        shown->setIcon(id);
    };
    const auto text = [this](const std::string& name, std::string_view words) -> Label& {
        Label& label = dynamic_cast<Label&>(part("Panel_info", name));
        label.setText(words);
        return label;
    };
    icon("prop", row["propid"]);
    text("Text_name", row["name"].view()).setColour(gCon.Role_qualityColor(row["qualityLv"].integer()));
    text("Text_need_coin", row["cost"].toText());
    for (int at = 1; at <= materials; ++at) {
        const Value id = row[format("material%d_id", at)];
        // Holding exactly the needed amount is enough: 5 of 5 is green, 4 of 5 is red.
        const double held = getHavePropNum(id), needed = row[format("material%d_num", at)].number();
        icon(format("prop%d", at), id);
        text(format("Text_need%d", at), "/" + Value(needed).toText());
        text(format("Text_count%d", at), Value(held).toText()).setColour(held >= needed ? enough : missingColour);
    }
    for (const auto& [button, grey] :
        {std::pair{"Button_all_cooking", "Sprite_all_hui"}, {"Button_cooking", "Sprite_hui"}}) {
        Widget& cooks = dynamic_cast<Widget&>(part("Panel_info", button));
        cooks.onTap([] { BUTTON_SOUND(); }); // cooking itself is not implemented
        cooks.setTouchable(!recipe.locked);
        part("Panel_info", grey).setVisible(recipe.locked);
    }
}

// --- the bar of crafts, which opens the cooking screen ---

namespace {

class masteryButtonBarUI : public Node {
public:
    masteryButtonBarUI()
    {
        constexpr double pressedScale = 1.2;
        const Node& bar = child(add(widgetLayout("ui_mastery/l_mastery_bar")), "Panel_main");
        for (int at = 1; at <= 5; ++at)
            child<Widget>(bar, format("Button_%d", at)).onTouch([](Widget& craft, TouchPhase phase) {
                enum { Cooking = 1 };
                // Each phase but Began restores the scale, so a touch that ends without a tap does
                // not leave the button enlarged.
                craft.setScale(phase == TouchPhase::Began ? pressedScale : 1);
                if (phase != TouchPhase::Ended)
                    return;
                BUTTON_SOUND();
                if (craft.tag() == Cooking)
                    screens::show("cookingUI");
            });
    }
};

const screens::Registered<masteryButtonBarUI> registeredButtonBar("masteryButtonBarUI");

} // namespace
