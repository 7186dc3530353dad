// What stories and guides are made of: what their steps do to the game around them, the things that
// they put on the screen, and how those move.
#pragma once

#include "house.h"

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

// Tells the server that a story's step is done, also while a guide answers requests itself. Main
// tasks are of type 1, side tasks of type 2; a fight that a guide led to is told with task 0.
void sendJuQingTaskFinish(int taskType, std::int64_t taskId, bool isFight = false);
int isTaskFinish(int taskType, std::int64_t taskId); // of PLOTEVENT_STATUS
// In the main city: what the last level has opened appears with a flourish.
void showFunOpenEffect();
void disableAutoOpenFun(); // new systems wait for the former ...
void openWhatWaited();     // ... or until nobody is guided any more

// --- screens ---
Node* getCurScene();
void pushPlotScene(const Ref<Scene>& scene);
void popPlotScene();
Ref<eventScene> createPlotScene();
Ref<eventUI> createPlotLayer();
// These are on the current screen already.
eventUI& addBaseLayer();
loadingUI& addLoading();
Ref<dialogueUI> addDialogueUI(std::int64_t leftRole, std::int64_t rightRole = 0); // 0 for nobody

// --- things to put there ---
Ref<BattleMap> createMap(std::int64_t mapId);
Ref<SP> createSpine(std::string_view name, std::string_view animation, bool loop = true); // the guides' arrow drops in first
Ref<Sprite> createImage(std::string_view path);
Ref<Label> createText(std::string_view text);
Ref<elvesModelDialogueModel> createElvesDialogue(std::int64_t roleId = 2000);
Ref<leftDialogue> createLeftDialogue(std::int64_t roleId);
Ref<rightDialogue> createRightDialogue(std::int64_t roleId);
Ref<plotRole> createRoleModel(std::int64_t roleId);
Ref<touchTrigger> createTouchTrigger();

// --- where they go: one that hangs elsewhere moves over ---
void addElement(Node& parent, const Ref<Node>& node);
void addElementToMap(BattleMap& map, const Ref<Node>& node); // among those who stand there
void addElementToScene(Node& scene, const Ref<Node>& node);
void AddTouchTrigger(const Ref<touchTrigger>& trigger, Node& owner);
void removeElement(Node* node); // null, or one that hangs nowhere, is fine
Ref<Node> detachElement(Node& node);
void setElementAction(Node* node, const Action& action); // of a plotRole, its figure moves

// --- how they move; `then` is called afterwards ---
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
