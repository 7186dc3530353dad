// Small things around battles that several screens need.
#pragma once

#include "house.h"

#include <array>
#include <optional>

struct BattleHelpers {
    void openLoadingbar(bool loading) { loading_ = loading; } // a battle's screen is being made
    bool isAsynFun() const { return loading_; }
    void syncCallback(int change) { pending_ += change; } // pictures that are being loaded
    int getSyncResNum() const { return pending_; }

    static Value createARoleData(const Value& role, const Value& attributes) { return Value::record({{"id", role}, {"arributeId", attributes}}); }
    static std::array<Vec2, 5> createPosFromStandId(const Value& formation); // a row of `initpos`
    static std::optional<double> getMapWidthWave(const Value& map, int loops, int mode); // where a wave begins
    void priLoadRoleRes(const Value& role);

private:
    bool loading_ = false;
    int pending_ = 0;
};

inline BattleHelpers gBattle;

// Loads a picture in the background and shows it on the node, which is hidden until then.
void loadImageSync(std::string_view picture, Node* node = nullptr, std::function<void()> done = {});
