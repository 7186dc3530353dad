/*
 * Builds two bracket boxes from their layouts, and a box of best members from three made-up
 * records.
 */
#include "scene/unionwar/sampleboxes.h"

namespace {

// One number serves as name, kills and damage, so sampleMember(2) is a member called 2 with 2
// kills and 2 damage.
Value sampleMember(int number)
{
    return Value::record({{"name", std::to_string(number)}, {"killNum", number}, {"damage", number}});
}

} // namespace

union_battle_cur_zhankuang::union_battle_cur_zhankuang(Node* scene) : baseUI("ui_union/l_union_battle_big", scene)
{
    Node& tree = getChildByName("Image_1");
    closedBy(tree, {"Button_3"});
    showScaleEffect(&tree);
}

union_battle_pre_zhankuang_info::union_battle_pre_zhankuang_info(Node* scene)
    : baseUI("ui_union/l_pre_zhankuang", scene)
{
    const Node& page = getChildByName("tree");
    Node& tree = child(page, "Image_1");
    child(page, "ground").setVisible(true);
    child(tree, "Button_1").setVisible(true);
    // The box shows a single page, so `next` is hidden.
    getChildByName("next").setVisible(false);
    closedBy(tree, {"Button_1"});
    showScaleEffect(&tree);
}

now_mvp::now_mvp(Node* scene)
    : union_battle_mvp(scene, Value::list({sampleMember(1), sampleMember(2), sampleMember(3)}))
{
}
