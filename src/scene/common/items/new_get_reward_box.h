// A box that shows what the player has just received.
//
//   NewGetPropsUI::open(reply["props"]);    // a list of {id, count}
//
// open() returns the box, so that the caller can set a function for its closing, or let it close automatically.
#pragma once

#include "scene/base/baseui.h"

class propIconName;

// The base of boxes that show rewards on a bright band. There are five icons in a row, and each row is centred.
class RewardBand : public baseUI {
public:
    const std::vector<propIconName*>& GetPropIconList() const { return icons_; } // in the order of the rewards
    void setTitleFileName(std::string_view picture) { showTitle("SpriteTitle", picture); }
    Widget& PanelBase() const { return getChildByName<Widget>("PanelBase"); }
    Widget& ImageBg() const { return getChildByName<Widget>("ImageBg", &PanelBase()); }
    Widget& ButtonSure() const { return getChildByName<Widget>("ButtonSure", &ImageBg()); }

protected:
    // `bottomSpace` is the free space below the last row, in points.
    RewardBand(std::string_view layout, Node* scene, const Value& rewards, double bottomSpace);
    void showTitle(std::string_view nodeName, std::string_view picture);

private:
    void addIcons(const Value& rewards, double bottomSpace);
    void showIconsInTurn();
    void shineBehind(const propIconName& icon);
    std::vector<propIconName*> icons_;
};

class NewGetPropsUI : public RewardBand {
public:
    using Closed = std::function<void(bool byItself)>; // `byItself`: autoClose() has closed the box, not the player

    NewGetPropsUI(Node* scene, const Value& rewards);
    static NewGetPropsUI& open(const Value& rewards);
    // Opens the box when `effect` has been removed, which must happen at the effect's end. If the player leaves the
    // screen while the effect plays, the box opens on the next screen and closes by itself. `opened` can set it up.
    static void openAfter(Node& effect, const Value& rewards, std::function<void(NewGetPropsUI& box)> opened = {});

    void setCloseCallBack(Closed closed) { closed_ = std::move(closed); }
    void autoClose(double seconds);
    void closeUI(bool byItself = false);
    void changeTitle(std::string_view picture) { showTitle("title", picture); }

private:
    void rotateLight();
    Closed closed_;
};
