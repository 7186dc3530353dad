// Cards in the handbook's style: of a hero, and of a creature.
//
//   binding<tuJianRole>(layoutNode).showBaseData(GET_CALL_ROLE_DATA(31001, true));
//
// A record has the row in `jsonData` and in `data` what is owned of it; without that a card can be grey.
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class handbookCard : public baseCustomWidget {
public:
    explicit handbookCard(std::string_view face = "item") : faceName_(face) {} // the node that shows all
    void onAttach() override;
    virtual void initRoleData(const Value& record) = 0; // what is on it; its grey stays as it was
    void showBaseData(const Value& record);             // in colour
    void showBaseByGRAY(const Value& record);           // grey when it isn't owned
    void setVisibleItem(bool visible);

    Widget& item() const { return *item_; } // takes the touches
    const Value& record() const { return record_; }

protected:
    void setRecord(const Value& record, std::string_view rarities);
    void setName(std::string_view name, std::int64_t quality);
    void showOwned(const Value& record);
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
    void initRoleItemUI(const Value& record) { showOwned(record); } // keeps the mark of a new one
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
    void setBottom(const Value& record); // what it gives
};
