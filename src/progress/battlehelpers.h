// Small functions for battles that several screens use.
#pragma once

#include "enginenames.h"

#include <array>
#include <optional>

struct BattleHelpers {
    void openLoadingbar(bool loading) { loading_ = loading; }
    bool isAsynFun() const { return loading_; } // returns whether a battle's scene is being created
    void syncCallback(int change) { pending_ += change; }
    int getSyncResNum() const { return pending_; } // returns the number of pictures that are being loaded

    static Value createARoleData(const Value& role, const Value& attributes)
    {
        return Value::record({{"id", role}, {"arributeId", attributes}});
    }
    static std::array<Vec2, 5> createPosFromStandId(const Value& formation); // `formation`: id of a row of `initpos`
    // Returns the left edge of the part of the map in which a wave is fought. `mode`: 1 for the start of the map, 2 for
    // its middle, 3 for its end.
    static std::optional<double> getMapWidthWave(const Value& map, int loops, int mode);
    void priLoadRoleRes(const Value& role);

private:
    bool loading_ = false;
    int pending_ = 0;
};

inline BattleHelpers gBattle;

// Loads a picture in the background. `node` is hidden until the picture has been loaded, and then shows it.
void loadImageSync(std::string_view picture, Node* node = nullptr, std::function<void()> done = {});
