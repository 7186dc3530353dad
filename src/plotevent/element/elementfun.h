// Functions for stories and tutorials: they send reports to the server, add nodes to the screen, and create the actions
// that move these nodes.
#pragma once

#include "enginenames.h"

#include "engine/action.h"

class BattleMap;
class dialogueUI;
class elvesModelDialogueModel;
class eventScene;
class eventUI;
class leftDialogue;
class loadingUI;
class plotRole;
class rightDialogue;
class SP;
class touchTrigger;

namespace engine {
class Label;
class Scene;
class Sprite;
} // namespace engine

namespace elementFun {

// Reports to the server that the story of a task has been shown. This request always goes to the real server, even
// while the simulated server answers other requests. `taskType` is 1 for main tasks and 2 for side tasks. With task 0
// and `isFight`, it reports that the player has won a tutorial battle.
void sendJuQingTaskFinish(int taskType, std::int64_t taskId, bool isFight = false);
int isTaskFinish(int taskType, std::int64_t taskId); // one of PLOTEVENT_STATUS
// In the main city, shows the buttons of the features that the player's newest level has unlocked, with an animation.
void showFunOpenEffect();
void disableAutoOpenFun(); // buttons of newly unlocked features stay hidden until showFunOpenEffect()
void showWaitingSystems(); // shows these buttons if they are still hidden; called when no tutorial is running

// --- screens ---
Node* getCurScene();
void pushPlotScene(const Ref<Scene>& scene);
void popPlotScene();
Ref<eventScene> createPlotScene();
Ref<eventUI> createPlotLayer();
// These functions also add the new layer to the current screen.
eventUI& addBaseLayer();
loadingUI& addLoading();
Ref<dialogueUI> addDialogueUI(std::int64_t leftRole, std::int64_t rightRole = 0); // 0: no speaker

// --- nodes for the screen ---
Ref<BattleMap> createMap(std::int64_t mapId);
// If `name` is the skeleton of the tutorials' arrow, `animation` is ignored, because the arrow has its own animations.
Ref<SP> createSpine(std::string_view name, std::string_view animation, bool loop = true);
Ref<Sprite> createImage(std::string_view path);
Ref<Label> createText(std::string_view text);
Ref<elvesModelDialogueModel> createElvesDialogue(std::int64_t roleId = 2000);
Ref<leftDialogue> createLeftDialogue(std::int64_t roleId);
Ref<rightDialogue> createRightDialogue(std::int64_t roleId);
Ref<plotRole> createRoleModel(std::int64_t roleId);
Ref<touchTrigger> createTouchTrigger();

// --- adding and removing; a node that has another parent already is moved to the new one ---
void addElement(Node& parent, const Ref<Node>& node);
void addElementToMap(BattleMap& map, const Ref<Node>& node); // adds the node to the layer on which the fighters stand
void addElementToScene(Node& scene, const Ref<Node>& node);
void AddTouchTrigger(const Ref<touchTrigger>& trigger, Node& owner);
void removeElement(Node* node); // does nothing if `node` is null or has no parent
Ref<Node> detachElement(Node& node);
void setElementAction(Node* node, const Action& action); // if `node` is a plotRole, the character in it runs the action

// --- actions; `then` is called when the action has ended ---
using Then = std::function<void()>;
Action createMoveTo(double seconds, double x, double y, Then then = {});
Action createMoveBy(double seconds, double x, double y, Then then = {});
Action createFadeIn(double seconds, Then then = {});
Action createFadeOut(double seconds, Then then = {});
Action createScale(double seconds, double scale, Then then = {});
Action createDelayTime(double seconds, Then then = {});
Action createCallFun(Then function);
Action createSequenceAction(std::vector<Action> actions);
Action createParallelAction(std::vector<Action> actions);

} // namespace elementFun
