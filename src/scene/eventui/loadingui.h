// This class is not in use: none of the scripted stories in the game shows it.
// loadingUI shows a progress bar while it calls functions that take long, one in each update. Then it disappears.
#pragma once

#include "scene/base/baseui.h"

class loadingUI : public baseUI {
public:
    explicit loadingUI(Node* scene);

    void addLoadFun(std::function<void()> load); // ignored after beginLoad()
    void beginLoad() { hasStarted_ = true; }
    void setLoadEndFun(std::function<void()> ended) { ended_ = std::move(ended); }
    void setLoadingPercent(double percent);

    void update(double dt) override;

private:
    std::vector<std::function<void()>> loads_;
    std::size_t next_ = 0;
    std::function<void()> ended_;
    bool hasStarted_ = false, hasEnded_ = false;
};
