// The rebirth page of the bar above the city: heroes begin anew, their shards become dust, enchanted gear becomes
// what it was made of.
#pragma once

#include "scene/base/baseui.h"

#include <array>

class RebirthTab : public Node {
public:
    explicit RebirthTab(std::string_view layout);

protected:
    template <class T = Node> T& part(std::string_view name) const { return child<T>(*root_, name); }

private:
    Ref<Widget> root_;
};

class Rebrith_UI : public baseUI {
public:
    explicit Rebrith_UI(Node* city);

private:
    void choose(std::size_t tab);
    Node& frame() const { return getChildByName("frame"); }

    std::array<Ref<RebirthTab>, 3> tabs_; // made when they are first chosen
    std::size_t chosen_ = 0;
};
