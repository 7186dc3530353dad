// A piece that is worn: what its next enchant level brings and takes, and how to part with it.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/enchantrules.h"

class enchant;

class enchantDo : public baseUI {
public:
    enchantDo(Node* scene, enchant& page, int slot);

    void updateInfo();
    void installed();         // the role wears something else now
    void fumoBack(bool done); // after raising it
    void reborn(bool done);   // after another piece was taken apart for it

private:
    void showLevels(const Value& item);
    void showMaterials();
    void upgrade();
    void unload();
    Value item() const;
    Widget& bg() const { return getChildByName<Widget>("bg"); }
    Node& left() const { return childNode(bg(), "left"); }
    Node& right() const { return childNode(bg(), "right"); }

    enchant& page_;
    int slot_;
    enchanting::Raising raising_;
    bool autoRelive = false; // raises it as soon as the other piece has been taken apart
    bool playing_ = false;
};
