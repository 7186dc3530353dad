// The player's main and side tasks. They form chains, in which each task leads to the next one. TaskChains knows which
// tasks are current, how far the player is with them, and the text that says what to do next.
#pragma once

#include "common/gfun.h"

#include "engine/rich_text.h"

class TaskChains : public TaskFunctions {
public:
    struct Entry {
        std::int64_t id;
        bool isFinish = false;
    };
    using Chain = std::vector<Entry>;

    void init();
    void updateCurTask() override;
    // Returns the progress of the current main and side tasks: {TrunkTask, BranchTask}. Both map task ids to {id,
    // conType, list}. `conType` says whether the task needs items or defeated enemies. `list` maps the id of each item
    // or enemy to {have, need}. For other tasks, `list` is 1 if the task is finished, otherwise 0.
    const Value& getCurLogicTaskInfo() const { return current_; }
    Value getCurrentStaticTaskInfo(int clueType, const Value& id) const;
    bool IsTaskFinish(int clueType, const Value& id) const; // also true if the player doesn't have this task
    struct TaskOfStage {
        int clueType = 0;
        std::int64_t id = 0;
    };
    // Returns the current task that needs this stage. If there is none, `clueType` is 0.
    TaskOfStage getMissionTask(const Value& missionId) const;
    // Returns whether a stage can no longer be fought. Most stages can be won only once, but stay open while a current
    // task still needs something from them.
    bool isClosed(const Value& missionId) const;
    std::string getCurTaskString() const;
    // Returns the next main task, even if the player's level is too low for it. After the last one, returns a missing
    // value.
    Value nextMainTask() const;
    Ref<RichText> FormatRichTextForTask(int clueType, const Value& id, double width, double height, double size = 0) const;

    void dispose() override;
    void escDispose() override {}

private:
    std::vector<std::int64_t> pick(int clueType);
    static Value progress(int clueType, const Value& row);
    static bool isDone(const Value& progress);
    Value infos(int clueType) const { return current_[clueType == 1 ? "TrunkTask" : "BranchTask"]; }

    std::vector<Chain> trunk_, branch_;
    Value current_ = Value::record();
};

inline TaskChains gTask;
