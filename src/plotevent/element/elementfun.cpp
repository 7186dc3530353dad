/*
 * Wraps the engine, the task list and the network in plain functions for plot code. The create
 * functions build a node and leave placing it to the caller, who passes it to addElement() or a
 * relative; the add functions for layers do both steps at once. Actions are built apart from nodes
 * and start when setElementAction() gives them to one. The functions for feature buttons share a
 * single flag, task_data.IsAutoOpenFun.
 */
#include "plotevent/element/elementfun.h"

#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "map/map.h"
#include "net/gnet.h"
#include "plotevent/ploteventdefine.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "scene/eventui/dialogueui.h"
#include "scene/eventui/elvesmodeldialogue.h"
#include "scene/eventui/eventscene.h"
#include "scene/eventui/loadingui.h"
#include "scene/eventui/plotrole.h"
#include "scene/eventui/touchtrigger.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainscene.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"

namespace {

// Appends `then` as the last step of a sequence. An empty `then` leaves the action as it is, so no
// empty function ends up in a sequence, where calling it would throw.
Action withCallback(Action action, elementFun::Then then)
{
    return then ? sequence({std::move(action), std::move(then)}) : action;
}

} // namespace

void elementFun::sendJuQingTaskFinish(int taskType, std::int64_t taskId, bool isFight)
{
    // `request` is const, yet set() below can still add a field: const protects the handle, not
    // the record behind it.
    const Value request = Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", taskType}, {"taskId", taskId}});
    // Without a fight the field is absent, not 0.
    if (isFight)
        request.set("TiaoZhanCount", 1);
    gNet.SendPack(request);
}

int elementFun::isTaskFinish(int taskType, std::int64_t taskId)
{
    // Only two states come out of here: whatever isn't finished counts as START.
    return gTask.IsTaskFinish(taskType, taskId) ? PLOTEVENT_STATUS::FINISH : PLOTEVENT_STATUS::START;
}

void elementFun::showFunOpenEffect()
{
    // In any scene other than the main city the cast gives null, and then neither the buttons nor
    // the flag change.
    if (const auto city = dynamic_cast<mainScene*>(sceneFun.current())) {
        city->bottomNode->updateFunButton(1);
        task_data.IsAutoOpenFun = true;
    }
}

void elementFun::showWaitingSystems()
{
    // Reads the old flag and sets it in one step, so repeated calls do nothing until
    // disableAutoOpenFun() has cleared it again.
    if (!std::exchange(task_data.IsAutoOpenFun, true))
        showFunOpenEffect();
}

void elementFun::disableAutoOpenFun() { task_data.IsAutoOpenFun = false; }

// --- screens ---

Node* elementFun::getCurScene() { return sceneFun.getCurScene(); }
void elementFun::pushPlotScene(const Ref<Scene>& scene) { sceneFun.pushScene(scene); }
void elementFun::popPlotScene() { sceneFun.popScene(); }
Ref<eventScene> elementFun::createPlotScene() { return make<eventScene>(); }
Ref<eventUI> elementFun::createPlotLayer() { return make<eventUI>(getCurScene()); }

eventUI& elementFun::addBaseLayer()
{
    // The scene holds the layer from here on. The returned reference is valid as long as the layer
    // stays alive there.
    eventUI& layer = getCurScene()->add(createPlotLayer());
    layer.setVisible(true);
    return layer;
}

loadingUI& elementFun::addLoading() { return getCurScene()->add(make<loadingUI>(getCurScene())); }

Ref<dialogueUI> elementFun::addDialogueUI(std::int64_t leftRole, std::int64_t rightRole)
{
    const auto box = make<dialogueUI>(getCurScene(), leftRole, rightRole);
    // One step above the newbie layer, so the box covers what lies at that order.
    getCurScene()->add(box, LOCAL_ZORER_NEWBIE_LAYER + 1);
    box->setLeftText("");
    box->setVisible(true);
    return box;
}

// --- nodes ---

Ref<BattleMap> elementFun::createMap(std::int64_t mapId) { return BattleMap::create(mapId, 0); }

Ref<SP> elementFun::createSpine(std::string_view name, std::string_view animation, bool loop)
{
    constexpr std::string_view arrow = "ui_0087";
    const Ref<SP> made = SP::create(name);
    if (name == arrow) {
        // The arrow starts with "1_5" and has "1_4" queued behind it as a loop, with a blend of
        // 0.2 seconds between them. `loop` is ignored here too.
        made->setMix("1_5", "1_4", 0.2);
        made->setAnimation(0, "1_5");
        made->addAnimation(0, "1_4", true);
    } else {
        made->setAnimation(0, animation, loop);
    }
    return made;
}

Ref<Sprite> elementFun::createImage(std::string_view path) { return make<Sprite>(path); }
Ref<Label> elementFun::createText(std::string_view text) { return make<Label>(text); }
Ref<elvesModelDialogueModel> elementFun::createElvesDialogue(std::int64_t roleId)
{
    return make<elvesModelDialogueModel>(roleId);
}
Ref<leftDialogue> elementFun::createLeftDialogue(std::int64_t roleId) { return make<leftDialogue>(roleId); }
Ref<rightDialogue> elementFun::createRightDialogue(std::int64_t roleId) { return make<rightDialogue>(roleId); }
Ref<plotRole> elementFun::createRoleModel(std::int64_t roleId) { return make<plotRole>(roleId); }
Ref<touchTrigger> elementFun::createTouchTrigger() { return make<touchTrigger>(); }

// --- adding and removing ---

void elementFun::addElement(Node& parent, const Ref<Node>& node)
{
    // A node can have one parent at a time, so one that is already placed must be moved, not added
    // again. The cast to void gives both branches the same type.
    node->parent() ? node->moveInto(parent) : void(parent.add(node));
}

void elementFun::addElementToMap(BattleMap& map, const Ref<Node>& node)
{
    addElement(*map.layout, node);
    // Set after adding, so that it replaces the depth that the node had under an earlier parent.
    node->setZ(map.standLayer);
}

void elementFun::addElementToScene(Node& scene, const Ref<Node>& node) { addElement(scene, node); }

void elementFun::AddTouchTrigger(const Ref<touchTrigger>& trigger, Node& owner)
{
    const auto figure = dynamic_cast<plotRole*>(&owner);
    addElement(figure ? figure->role() : owner, trigger);
    // Cancels the scale of the figure, so that the touch area keeps its size: at a figure scale of
    // 0.5 the trigger gets 2, and 0.5 * 2 = 1. The scale of the figure must not be 0.
    trigger->setScale(figure ? 1 / figure->role().scale() : 1);
    trigger->setPosition(0, 0);
}

void elementFun::removeElement(Node* node)
{
    if (node && node->parent())
        node->remove();
}

// The returned Ref keeps the node alive after its parent has let go of it. A node without a parent
// is just wrapped, so callers can treat both cases alike.
Ref<Node> elementFun::detachElement(Node& node) { return node.parent() ? node.detach() : Ref<Node>(&node); }

void elementFun::setElementAction(Node* node, const Action& action)
{
    // Picks the same inner figure as AddTouchTrigger(), so a trigger follows the movement. For a
    // null `node` the cast gives null as well, and the test below ends the call.
    if (const auto figure = dynamic_cast<plotRole*>(node))
        node = &figure->role();
    if (node)
        node->run(action);
}

// --- actions ---

Action elementFun::createMoveTo(double seconds, double x, double y, Then then)
{
    // The target is absolute: from x = 100, a value of 50 ends at 50.
    return withCallback(moveTo(seconds, {x, y}), std::move(then));
}
Action elementFun::createMoveBy(double seconds, double x, double y, Then then)
{
    // The distance is relative: from x = 100, a value of 50 ends at 150.
    return withCallback(moveBy(seconds, {x, y}), std::move(then));
}
Action elementFun::createFadeIn(double seconds, Then then) { return withCallback(fadeIn(seconds), std::move(then)); }
Action elementFun::createFadeOut(double seconds, Then then) { return withCallback(fadeOut(seconds), std::move(then)); }
Action elementFun::createScale(double seconds, double scale, Then then)
{
    return withCallback(scaleTo(seconds, scale), std::move(then));
}
Action elementFun::createDelayTime(double seconds, Then then) { return withCallback(delay(seconds), std::move(then)); }
Action elementFun::createCallFun(Then function) { return call(std::move(function)); }
// Runs the actions one after the other, whereas createParallelAction() starts them together:
// actions of 1, 2 and 3 seconds take 6 seconds here and 3 seconds there.
Action elementFun::createSequenceAction(std::vector<Action> actions) { return sequence(std::move(actions)); }
Action elementFun::createParallelAction(std::vector<Action> actions) { return together(std::move(actions)); }
