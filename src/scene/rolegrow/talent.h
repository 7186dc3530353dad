// The page with the talents of the selected role. The role can learn one talent of each row. A tap on a talent opens
// its description below the row.
#pragma once

#include "engine/scroll.h"
#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

Value studiedTalent(const GrowRole& role, int row); // id of the learnt talent; 0 or a missing value if there is none
std::vector<std::string> talentBonuses(const Value& talent); // lines such as "增加 生命加成 4%"

enum class TalentReset { Free, Paid, NoMoreToday, TooPoor };
TalentReset nextTalentReset();

class talent;

class talentItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "talent", *_bindRes = "ui_rolegrow/n_talentitem";
    talentItem(talent& page, const Value& ids, int index) : page_(page), ids_(ids), index_(index) {}

    void onAttach() override;
    void updateUI();
    int index() const { return index_; }                // the row's number, from 1
    const Value& selected() const { return selected_; } // id of the talent tapped last, or a missing value
    void setSelected(const Value& id);
    // Id of the talent whose description is open, or a missing value.
    const Value& shownTalent() const { return describedTalent_; }
    void setShownTalent(const Value& id);
    // Shows the description of a talent, and returns its panel, which is as high as the text.
    Node& fillDescription(const Value& id);

    void rotateDiscs(double degrees);
    void flashAll(std::string_view animation) const;
    void flashOne(const Value& id, std::string_view animation, std::function<void()> done) const;

private:
    Node& icon(int place) const;
    Node& list() const { return getChildByName("PanelList"); }

    talent& page_;
    Value ids_;
    int index_;
    Value describedTalent_, selected_;
};

class talent : public GrowPage {
public:
    explicit talent(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;
    void update(double dt) override;
    void handlePageLeft() override;

    const GrowRole& shownRole() const { return role(); }
    void toggle(talentItem& row, const Value& id); // opens the description of a talent, or closes it if it is open
    void hideDesc(talentItem& row);
    void study(const talentItem& row, const Value& id);
    void askForReset(const talentItem& row);

private:
    void build();
    void unSelectAllItem();
    void showDesc(talentItem& row, const Value& id);
    void resizeRow(talentItem& row, double descriptionHeight, std::function<void()> done);
    void backStudyTalent(const Value& index, const Value& id);
    void backResetTalent(const Value& index);
    // Plays an effect on a row of talents in two parts: `effect` is called once for each part, with `last` = true for
    // the second one. The discs behind the talent icons turn by `degrees`. Touches are blocked until `done` has been
    // called.
    void playRowEffect(const Value& index, double degrees,
        const std::function<void(const talentItem&, bool last)>& effect, std::function<void()> done);
    engine::ListView& list() const;

    std::vector<talentItem*> rows_;
    std::string shownRoleKey_;
    bool isResizing_ = false;
};
