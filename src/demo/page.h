// The base of the demo pages, which show widgets side by side.
#pragma once

#include "core/corebasescene.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include "engine/label.h"
#include "engine/screen.h"
#include "engine/sprite.h"

#include <utility>

// A page with rows of widgets, from the top down. Begin each row with beginRow(), which also shows its caption. Add
// widgets with addWidget(), and finish the row with endRow().
class Page : public baseScene {
public:
    Page()
    {
        create<ColourLayer>(Colour::hex(0x2b2d58), canvasSize);
        y_ = screen::visibleBand().top();
    }

    Vec2 nextPosition(double width) { return {std::exchange(x_, x_ + width) + width / 2, y_}; }
    void beginRow(std::string_view name, double height)
    {
        y_ -= height / 2;
        Label& caption = create<Label>(name, 17, Colour::hex(0xffe9b8));
        caption.setPosition(52, y_);
        x_ = name.empty() ? 20 : 108;
        halfRowHeight_ = height / 2;
    }
    void endRow() { y_ -= halfRowHeight_; }
    template <class T> T& addWidget(double width, double scale = 1)
    {
        Node& node = add(widgetLayout(T::_bindRes));
        node.setPosition(nextPosition(width));
        node.setScale(scale);
        return binding<T>(node);
    }

private:
    double x_ = 0, y_ = 0, halfRowHeight_ = 0;
};
