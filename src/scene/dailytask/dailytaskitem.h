// An entry in the list of expeditions. It looks like a card with a front and a back, and shows the expedition's kind,
// rarity and state.
#pragma once

#include "scene/base/baseui.h"
#include "scene/dailytask/dailytask_data.h"

class dailyTaskItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "dailyTaskItem", *_bindRes = "ui_dailytask/n_dailytaskitem";
    enum Front { Appear = 1, Vanish, TurnRound };

    void onAttach() override;
    void setInfo(std::int64_t taskId) { TaskId = taskId; } // call updateUI() or setFrontStatu() to show the new task
    void setFrontStatu(Front status, bool animate);
    void updateUI();
    void setSelect(bool selected);
    // Turns the entry over like a card, so that its back is visible. Does nothing if the expedition is running or its
    // reward is unclaimed.
    void playFlipToBack();
    void playFlipToFront();

    std::int64_t TaskId = 0;

private:
    Node& front() const { return getChildByName("PanelBase"); }
    Node& back() const { return getChildByName("PanelBack"); }
    bool isUnderway() const { return TaskStatu == ExpeditionRunning || TaskStatu == ExpeditionResolved; }
    void play(std::string_view animation);

    ExpeditionTaskState TaskStatu = ExpeditionWaiting;
    bool IsBack = false;
};
