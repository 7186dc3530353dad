// The collection of heroes and creatures, painted as a cabinet with eight cards on a page. Its drawers filter the
// heroes. Another tab shows what creatures add to the main role. If the player has summoning books or cards in the bag,
// there are buttons for them, too.
//
//   screens::push("tujianCabinet", 2);   // opens the tab of the creatures
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class Tujian_life_card;
class Tujian_role_card;

class TujianUI : public baseScene {
public:
    enum Tab { Heroes = 1, Creatures, Books = 5, Bonuses = 10 };
    enum Filter { Defence = 1, Damage, Healing, Golden, All, Recruitable };
    static constexpr int perPage = 8;

    explicit TujianUI(const Value& tab);
    void dispatchEvent(std::string_view name, const Value& data) override;
    void DirectionChange(int direction) override;

    void changeTab(int tab);
    void printBtnClick(int filter); // a second tap on the same filter shows all heroes again
    const std::vector<Value>& shownRecords() const { return list_; } // the heroes or creatures on all pages of the list

private:
    void refreshUI();
    void updateTopInfo();
    void initTagBtnInfo();
    std::vector<Value> loadRoleData() const;
    std::vector<Value> loadLifeData() const;
    std::vector<Value> creaturesWithSkill() const; // the active creatures that teach a skill
    bool matchesFilter(const Value& record, int filter) const;
    void showList();
    void showInfo();
    void turnPage(int direction);
    void tishengTypeClick(int view);
    void handleTap(std::size_t place);
    void roleItemClick(const Tujian_role_card& card);
    void lifeItemClick(const Tujian_life_card& card);
    Node& page(int tab); // created when it is first opened
    Node& bg() const { return getChildByName("bg"); }
    Node& top(std::string_view name) const { return child(getChildByName("top"), name); }
    template <class T = Node> T& part(std::string_view name) const { return child<T>(bg(), name); }

    std::vector<Value> list_;
    std::array<Tujian_role_card*, perPage> heroCards_{};
    std::array<Tujian_life_card*, perPage> creatureCards_{};
    std::array<Node*, perPage> skillNodes_{};
    int tab_ = 0, filter_ = All;
    int view_ = 1; // the view of the tab `Bonuses`: 1 attributes, 2 skills
    int pageNum_ = 1, sumPageNum_ = 1;
};
