// The chains of main and side tasks: which are current, how far they have come, and what the
// player is told to do next.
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
    const Value& getCurLogicTaskInfo() const { return current_; } // {TrunkTask, BranchTask} by id: {id, conType, list}
    Value getCurrentStaticTaskInfo(int clueType, const Value& id) const;
    bool IsTaskFinish(int clueType, const Value& id) const; // also true for one that is not current
    struct Bound {
        int clueType = 0;
        std::int64_t id = 0;
    };
    Bound getMissionTask(const Value& missionId) const; // the current task that wants this stage
    bool isOver(const Value& missionId) const; // ordinary stages are won once, unless a task still lacks something there
    std::string getCurTaskString() const;
    Value upcoming() const; // the main task that a higher level opens, while there is no other; missing after the last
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
