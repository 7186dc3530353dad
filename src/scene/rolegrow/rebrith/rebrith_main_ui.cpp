/*
 * Switches between three tabs and builds each one when it is first chosen. choose() keeps the new
 * tab in tabs_ and afterwards only toggles its visibility, so a hidden tab keeps its state. The
 * base class of the tabs loads the layout and passes on calls to refresh().
 */
#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

#include "common/screens.h"
#include "scene/base/press.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/rebrith/enchantrelive.h"
#include "scene/rolegrow/rebrith/role_rebrith_ui.h"
#include "scene/rolegrow/rebrith/suipian_fenjie_ui.h"

RebirthTab::RebirthTab(std::string_view layout) : root_(widgetLayout(layout))
{
    add(root_);
    // The callback must not run before the derived constructor has finished, because refresh() is
    // pure virtual here.
    keepUpToDate(*this, [this] { refresh(); });
}

const screens::Registered<Rebrith_UI> registered("Rebrith_UI");

Rebrith_UI::Rebrith_UI(Node* city) : baseUI("ui_rolegrow/ui_rebrith/l_rebrith_ui", city)
{
    for (std::size_t tab = 0; tab < tabs_.size(); ++tab)
        onTapWithZoom(
            child<Widget>(childNode(frame(), "Panel_button_bar"), format("Panel_button%d", tab + 1)),
            [this, tab] { choose(tab); }, 0.9);
    choose(0);
}

void Rebrith_UI::choose(std::size_t tab)
{
    // tab_ starts at 0, so the test for an existing tab is what lets the constructor's choose(0)
    // build the first one.
    if (tabs_[tab] && tab == tab_)
        return;
    tab_ = tab;
    if (!tabs_[tab]) {
        if (tab == 0)
            tabs_[tab] = make<role_rebrith_ui>();
        else if (tab == 1)
            tabs_[tab] = make<SuiPian_FenJie>();
        else
            tabs_[tab] = make<enchantRelive>();
        childNode(frame(), "Node_content_pos").add(tabs_[tab]);
    }
    for (std::size_t at = 0; at < tabs_.size(); ++at) {
        const Node& button = childNode(childNode(frame(), "Panel_button_bar"), format("Panel_button%d", at + 1));
        childNode(button, "Image_n").setVisible(at != tab);
        childNode(button, "Image_s").setVisible(at == tab);
        if (tabs_[at])
            tabs_[at]->setVisible(at == tab);
    }
}
