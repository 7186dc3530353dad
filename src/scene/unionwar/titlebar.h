// The bar above the pages of the guild war, and two boxes that it opens: the rules, and the settings for joining the
// next war automatically.
#pragma once

#include "scene/unionwar/warpage.h"

class richText;

class union_battle_jieduan : public warPage {
public:
    static constexpr const char *_name = "union_battle_jieduan", *_bindRes = "ui_union/l_union_jieduan";
    union_battle_jieduan(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;

private:
    // Returns whether the auto-join button opens the player's own settings. Otherwise, it opens the guild's settings.
    bool opensOwnSettings() const;
    void openAutomatic();
    Value record_;
};

class union_war_rules : public baseUI {
public:
    explicit union_war_rules(unionbattle& war);

private:
    void showTab(int tab);
    Ref<richText> introductionText(const Value& row) const;
    Node& bg() const { return getChildByName("Image_Bg"); }
};

// Two settings, either for the guild or for a member: whether to join each war automatically, and whether to get a mail
// before it.
class auto_baoming_dialog : public baseUI {
public:
    enum class SettingsOwner { Guild, Member };
    auto_baoming_dialog(unionbattle& war, SettingsOwner settingsOwner);

private:
    Value settings() const; // the record with the settings: the guild's or the member's
    void storeLocally(bool automatic, bool mail);
    void confirm();
    void send();
    CheckBox& checkBox(std::string_view name) const { return child<CheckBox>(getChildByName("Image_Bg"), name); }

    unionbattle& war_;
    SettingsOwner settingsOwner_;
    bool isLocked_ = false;
};
