// The cabinet: all heroes and creatures on its shelves, eight at a time, with drawers that choose who is seen. What
// creatures give hangs before the shelves. Call books and cards that lie in the bag have pages while there are any.
//
//   screens::push("tujianCabinet", 2);   opens on the creatures
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class Tujian_life_card;
class Tujian_role_card;

class TujianUI : public baseScene {
public:
    enum Tab { Heroes = 1, Creatures, Books = 5, Gifts = 10 };
    enum Filter { Defence = 1, Damage, Healing, Golden, All, Callable };
    static constexpr int perPage = 8;

    explicit TujianUI(const Value& tab);
    void onEnter() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void DirectionChange(int direction) override;

    void changeTab(int tab);
    void printBtnClick(int filter); // a second tap shows everybody again
    const std::vector<Value>& shown() const { return list_; } // what cards show, of all pages

private:
    void refreshUI();
    void updateTopInfo();
    void initTagBtnInfo();
    std::vector<Value> loadRoleData() const;
    std::vector<Value> loadLifeData() const;
    std::vector<Value> skills() const; // of creatures that are awake
    bool passes(const Value& record, int filter) const;
    void showList();
    void showInfo();
    void turn(int way);
    void tishengTypeClick(int view);
    void tapped(std::size_t place);
    void roleItemClick(const Tujian_role_card& card);
    void lifeItemClick(const Tujian_life_card& card);
    Node& page(int tab); // made when it is first wanted
    Node& bg() const { return getChildByName("bg"); }
    Node& top(std::string_view name) const { return child(getChildByName("top"), name); }
    template <class T = Node> T& part(std::string_view name) const { return child<T>(bg(), name); }

    std::vector<Value> list_;
    std::array<Tujian_role_card*, perPage> heroes_{};
    std::array<Tujian_life_card*, perPage> lives_{};
    std::array<Node*, perPage> skills_{};
    int tab_ = 0, filter_ = All, view_ = 1, pageNum_ = 1, sumPageNum_ = 1;
};
