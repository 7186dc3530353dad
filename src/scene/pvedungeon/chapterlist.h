// chapterMainUI lists the maps of one type of dungeon. It shows which maps are open, the progress in each, and the
// player's current map.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class pveDungeonScene;
class SP;

// A map in the list: its picture, its name and the player's progress.
class chapterItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "chapterItem", *_bindRes = "ui_pvedungeon/n_chapteritem";
    explicit chapterItem(pveDungeonScene& scene) : scene_(&scene) {}
    void setInfo(const Value& mapId);
    void updateUI();

private:
    void handleTouch(TouchPhase phase);
    void open();
    pveDungeonScene* scene_;
    Value map_;
    SP* currentMapLight_ = nullptr; // light on the player's current map
};

class chapterMainUI : public baseUI {
public:
    chapterMainUI(pveDungeonScene& scene, int dungeonType);
    void updateUI();

private:
    void buildPage(const Value& chapter);
    void scrollToCurrentMap(ListView& list, const Value& chapter);
    double pageMarkX(std::size_t page) const;
    int type_;
    pveDungeonScene* scene_;
    std::vector<Value> chapters_;
    std::vector<Weak<chapterItem>> items_;
};
