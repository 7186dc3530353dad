// Five others are drawn on the drums of a machine; its light then wanders over them and stops at the one to be fought.
#pragma once

#include "scene/pvpscene/pvpscene.h"

#include <array>

class arena_run_head;

class SPvpUI : public baseUI {
public:
    explicit SPvpUI(pvpScene& arena);

private:
    static constexpr int drums = 5;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("Panel_main"), name); }
    void initMyHead();
    void sendFlushDataMess(bool paid);
    void flushDataListener(const Value& reply, bool paid);
    void buyOthers();
    void match();
    void light(int drum); // 0 for none
    void wander(int step);
    void matched();
    void setrunend(bool enabled);
    void showLineUpOf(const arena_run_head& drum);

    pvpScene& arena_;
    std::array<arena_run_head*, drums> heads_{};
    Value offer_; // {data, rand, hash}
    int chosen_ = 0;
};
