// Cards that show a hero or a creature, as in the handbook (the collection of all heroes and creatures).
//
//   binding<tuJianRole>(layoutNode).showBaseData(GET_CALL_ROLE_DATA(31001, true));
//
// The record that is passed has two fields: `jsonData` is the hero's or creature's row in its table, and `data` is the
// player's own hero or creature. If `data` is missing, the player does not own the hero or creature, and the card can
// be grey.
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class handbookCard : public baseCustomWidget {
public:
    explicit handbookCard(std::string_view face = "item") : faceName_(face) {} // `face`: name of the node with the card
    void onAttach() override;
    virtual void initRoleData(const Value& record) = 0; // fills the card, but does not change whether it is grey
    void showBaseData(const Value& record);             // fills the card and shows it in colour
    void showBaseByGRAY(const Value& record);           // fills the card; grey if the player lacks the hero or creature
    void setVisibleItem(bool visible);

    Widget& item() const { return *item_; } // receives the touches
    const Value& record() const { return record_; }

protected:
    void setRecord(const Value& record, std::string_view rarities);
    void setName(std::string_view name, std::int64_t quality);
    void showGreyUnlessOwned(const Value& record);
    Sprite& portrait() const;

private:
    std::string_view faceName_;
    Widget* item_ = nullptr;
    Value record_;
};

class tuJianRole : public handbookCard {
public:
    using handbookCard::handbookCard;
    static constexpr const char *_name = "tuJianRole", *_bindRes = "ui_common/n_tujian_role";

    void initRoleData(const Value& record) override;
    // Fills the card, and makes it grey if the player does not have the hero. Unlike showBaseByGRAY(), it does not hide
    // the mark for new heroes.
    void initRoleItemUI(const Value& record) { showGreyUnlessOwned(record); }
    void setLevelVisible(bool visible);
    void setNewFlag(bool shown) { child(item(), "new_frame_img").setVisible(shown); }
};

class tuJianLife : public handbookCard {
public:
    using handbookCard::handbookCard;
    static constexpr const char *_name = "tuJianLife", *_bindRes = "ui_common/n_tujianlife";

    void onAttach() override;
    void initRoleData(const Value& record) override;
    void initLifeItemUI(const Value& record);
    void setBottom(const Value& record); // shows whether the creature gives a skill or an attribute
};
