// The bag: everything that the role owns, and what can be done with it.
#pragma once

#include "scene/bag/bagdata.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class goldAndToken;
class listViewEx;
class propIcon;
class Sale_prop;

class bagScene : public baseScene {
public:
    bagScene();
    void update(double dt) override;

private:
    // --- the list ---
    void showPropByType(int tab, bool afterReply = false);
    void fillRow(Node& row, int number);
    void markTabs();
    Node& bg() const { return childNode(getChildByName("bag_ui"), "bg"); }

    // --- the selected item ---
    void showInfoFunc(const Value& itemId);
    void hideInfo(bool slides);
    void runItemAction();
    void sell();
    void compose();
    void use();
    void showGetPath(bool shown);
    void showPrompt(bool shown);
    void share(int channel);
    template <class T = Node> T& info(std::string_view name) const { return child<T>(getChildByName("propInfo_ui"), name); }

    // --- replies ---
    void receive(const Value& reply);
    void refreshList(); // updates the list after the bag has changed
    // Updates the page after the player's items have changed, also while another screen covers the bag.
    void handleItemChange();
    void handleSale(const Value& reply);
    void handleUse(const Value& reply);
    void handleRedPacket(const Value& reply);

    void close();

    BagData data_;
    int tab_ = BagData::all;
    listViewEx* list_ = nullptr;
    goldAndToken* money_ = nullptr;
    propIcon* icon_ = nullptr;
    Weak<Sale_prop> sale_;
    Value selectedItem_; // id of the selected item; null for none
};
