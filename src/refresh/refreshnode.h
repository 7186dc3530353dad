// Red dots on buttons show where the player can do something now. They form a tree: a node has a red dot if its own
// condition is true, or if any node below it has one. The result of a condition is cached until dirty() is called for
// its node.
//
//   refreshRedPoint(MOD_BAG);         // checks this node and all below it again; true: show a red dot
//   RefreshNodeTab(MOD_TASK).dirty(); // the next check calls this node's condition again
#pragma once

#include "common/gfun.h"

#include <map>

enum REFRESH_FUNC : int {
    ROOT = 1,
    MOD_MAINROLE, MOD_TUJIAN, MOD_LIFE = 5, MOD_MERCENARY_LIST, MOD_ROSOLVE_STONE, MOD_LIFE_LIST, MOD_CALL_BOOK,
    MOD_FRIENDS, MOD_DAILYTASK, MOD_TASK, MOD_MALL, MOD_TUIJIAN, MOD_HEISHI, MOD_FANLI, MOD_ARENA, MOD_ARENA_JUNXU,
    MOD_ROLE, MOD_GOBLIN_MALL, MOD_HERO, MOD_TOP_FUNCTION_BAR, MOD_ACHIEVEMENT, MOD_HUANJING, MOD_LOGIN_REWARD,
    MOD_SIGN, MOD_ACTIVITY, MOD_ALL_ATHLETCS, MOD_CHONG_CHONG_CHONG, MOD_GROW_BOOK, MOD_DIJING_FENGXIAN,
    MOD_QUANMIN_FULI, MOD_TILI_ACTIVITY, MOD_MEIR_JIHUA, MOD_XIANSHI_DAZHE, MOD_MEIR_ZHEKOU, MOD_LEIJI_DENGLU1,
    MOD_LEIJI_DENGLU2, MOD_CHONGZHI_DALI, MOD_MEIR_LEIJI_CHONGZHI, MOD_PRODUCE, MOD_DRAGON_TOWER, MOD_KAOGU,
    MOD_EVERY_DAY_ACTIVITY, MOD_SHOP_SET, MOD_REBIRTH, MOD_EMBATTLE, MOD_ROLE_GROW, MOD_FIRST_CHARGE, MOD_YUAN_ZHENG,
    MOD_UNION, MOD_BREAK_PLAN, MOD_XIAOFEI_FANLI, MOD_XIANSHI_LEICHONG, MOD_MREIR_CHONGZHI_ZHEKOU1,
    MOD_MREIR_CHONGZHI_ZHEKOU2, MOD_MREIR_CHONGZHI_ZHEKOU3, MOD_BAG, MOD_BAG_EQUIP, MOD_BAG_CONSUMABLES,
    MOD_LOOP_ACTIVITY, MOD_LEIJI_DENGLU_GUOQING, MOD_GUSHEN, MOD_GUSHEN_HUANXING,
};

class RefreshNode : public base::RefCounted {
public:
    explicit RefreshNode(std::string_view name) : name_(name) {}

    const std::string& name() const { return name_; }
    bool result() const { return result_; } // returns whether the last check gave this node a red dot
    void addRefreshFun(std::function<bool()> condition);
    bool refreshForRecursive(); // checks this node and all nodes below it, and returns whether it has a red dot
    void dirty() { isFresh_ = false; }
    void dirtyForRecursive();

    RefreshNode& addChild(const Ref<RefreshNode>& child); // replaces a child with the same name
    Ref<RefreshNode> getChildByName(std::string_view name) const; // returns null if there is no such child
    void removeAllChildren() { childList_.clear(); }
    std::size_t children() const { return childList_.size(); }

    // Returns a number that changes each time red dots are checked again, whether one or all of them. The player's data
    // do not change during such a check, so conditions can cache what they have computed until this number changes.
    static int checkNumber() { return checkNumber_; }

private:
    std::string name_;
    std::map<std::string, Ref<RefreshNode>, std::less<>> childList_;
    std::function<bool()> condition_;
    bool result_ = false, isFresh_ = false;
    static inline int checkNumber_ = 0, depth_ = 0;
};

RefreshNode& RefreshNodeTab(int id);
bool refreshRedPoint(int id);
bool refreshRedPoint(RefreshNode& node);

struct RefreshTree : RedPoints {
    void refreshAll() override { refreshRedPoint(ROOT); }
    void refresh(int id) override { refreshRedPoint(id); }
    bool isOn(int id) override { return refreshRedPoint(id); }
};

// These functions set the conditions for the red dots of these features:
void addHeroConditions();     // heroes, old gods and the bag
void addModeConditions();     // tasks, game modes such as the arena, shops, guild and friends
void addActivityConditions(); // activities and welfare
