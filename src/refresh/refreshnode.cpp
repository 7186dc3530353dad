/*
 * Builds the fixed tree of red dots once and evaluates it. RefreshNodeTab() makes the nodes and
 * installs the conditions on its first call. A check through refreshRedPoint() marks a node and
 * everything below it as stale, then walks down: the node's own condition first, then its
 * children, whose results are joined with or. A node can have several parents, such as MOD_SIGN,
 * and is the same object below each.
 */
#include "refresh/refreshnode.h"

namespace {

struct Branch {
    int parent;
    std::initializer_list<int> children;
};

std::map<int, Ref<RefreshNode>> build()
{
    // Must be the highest value of the enum: an id above it would get no node.
    constexpr int last = MOD_GUSHEN_HUANXING;
    std::map<int, Ref<RefreshNode>> all;
    for (int id = ROOT; id <= last; ++id)
        if (id != 4) // REFRESH_FUNC has no value 4
            all[id] = make<RefreshNode>(std::to_string(id));
    const Branch branches[] = {
        {ROOT, {MOD_TUJIAN, MOD_KAOGU, MOD_DAILYTASK, MOD_TASK, MOD_ROLE, MOD_YUAN_ZHENG, MOD_GOBLIN_MALL,
            MOD_TOP_FUNCTION_BAR, MOD_ACTIVITY, MOD_GROW_BOOK, MOD_SHOP_SET, MOD_ROLE_GROW, MOD_FIRST_CHARGE,
            MOD_UNION, MOD_MALL, MOD_ARENA, MOD_BAG, MOD_GUSHEN}},
        {MOD_ROLE_GROW, {MOD_MERCENARY_LIST, MOD_MAINROLE}},
        {MOD_ROLE, {MOD_EMBATTLE, MOD_MAINROLE}},
        {MOD_TUJIAN, {MOD_HERO}},
        {MOD_LIFE, {MOD_LIFE_LIST, MOD_ROSOLVE_STONE}},
        {MOD_MALL, {MOD_TUIJIAN, MOD_HEISHI, MOD_FANLI}},
        {MOD_ARENA, {MOD_ARENA_JUNXU}},
        {MOD_TOP_FUNCTION_BAR, {MOD_ACHIEVEMENT, MOD_SIGN, MOD_HUANJING, MOD_DAILYTASK, MOD_TILI_ACTIVITY,
            MOD_FRIENDS, MOD_PRODUCE, MOD_DRAGON_TOWER, MOD_EVERY_DAY_ACTIVITY, MOD_REBIRTH}},
        {MOD_ACTIVITY, {MOD_ALL_ATHLETCS, MOD_CHONG_CHONG_CHONG, MOD_SIGN, MOD_DIJING_FENGXIAN, MOD_QUANMIN_FULI,
            MOD_MEIR_JIHUA, MOD_LEIJI_DENGLU1, MOD_LEIJI_DENGLU2, MOD_LEIJI_DENGLU_GUOQING, MOD_CHONGZHI_DALI,
            MOD_MEIR_LEIJI_CHONGZHI, MOD_BREAK_PLAN, MOD_XIAOFEI_FANLI, MOD_XIANSHI_LEICHONG,
            MOD_MREIR_CHONGZHI_ZHEKOU1, MOD_MREIR_CHONGZHI_ZHEKOU2, MOD_MREIR_CHONGZHI_ZHEKOU3, MOD_LOOP_ACTIVITY}},
        {MOD_BAG, {MOD_BAG_EQUIP, MOD_BAG_CONSUMABLES}},
        {MOD_GUSHEN, {MOD_GUSHEN_HUANXING}},
    };
    // A node may hang below several parents but never below itself, even indirectly, because the
    // recursion would not end.
    for (const auto& [parent, children] : branches)
        for (const int child : children)
            all[parent]->addChild(all[child]);
    return all;
}

} // namespace

void RefreshNode::addRefreshFun(std::function<bool()> condition)
{
    // Destroys the old function, so a condition must not call this on its own node while it runs.
    condition_ = std::move(condition);
    isFresh_ = false;
}

RefreshNode& RefreshNode::addChild(const Ref<RefreshNode>& child)
{
    childList_[child->name()] = child;
    return *child;
}

Ref<RefreshNode> RefreshNode::getChildByName(std::string_view name) const
{
    const auto found = childList_.find(name);
    return found == childList_.end() ? Ref<RefreshNode>() : found->second;
}

bool RefreshNode::refreshForRecursive()
{
    struct Depth {
        // Only the outermost call counts up: nodes below, and checks started by a condition, keep
        // the number and thus the caches. The destructor lowers the depth even on an exception.
        Depth() { checkNumber_ += depth_++ == 0 ? 1 : 0; }
        ~Depth() { --depth_; }
    } const depth;
    bool isOn = condition_ && result_;
    if (condition_ && !isFresh_) {
        isOn = false; // remains false if the condition throws; the conditions of the children are still checked then
        callAndLogErrors("red point condition", nullptr, [&] { isOn = condition_(); });
        // Set after a failure too, so a condition that throws is not called again until the node
        // is dirty.
        isFresh_ = true;
    }
    // A copy, because conditions may add and remove nodes.
    const auto children = childList_;
    // The child is called before isOn is tested; the other way round, children after the first lit
    // one would be skipped and keep old results.
    for (const auto& [name, child] : children)
        isOn = child->refreshForRecursive() || isOn;
    return result_ = isOn;
}

void RefreshNode::dirtyForRecursive()
{
    dirty();
    for (const auto& [name, child] : childList_)
        child->dirtyForRecursive();
}

RefreshNode& RefreshNodeTab(int id)
{
    static const std::map<int, Ref<RefreshNode>> nodes = build();
    // The functions below call RefreshNodeTab() themselves. `isSetUp` must be true before they run, because otherwise
    // the calls would never end.
    static bool isSetUp = false;
    if (!std::exchange(isSetUp, true)) {
        addHeroConditions();
        addModeConditions();
        addActivityConditions();
    }
    return *nodes.at(id);
}

bool refreshRedPoint(RefreshNode& node)
{
    node.dirtyForRecursive();
    return node.refreshForRecursive();
}
bool refreshRedPoint(int id) { return refreshRedPoint(RefreshNodeTab(id)); }
