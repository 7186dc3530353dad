// The rebirth page, which opens from the top bar of the city. Its three tabs reset heroes and return what was spent on
// them, turn shards of heroes into dust, and turn enchanted gear back into its materials.
#pragma once

#include "scene/base/baseui.h"

#include <array>

class RebirthTab : public Node {
public:
    explicit RebirthTab(std::string_view layout);

protected:
    // Called when the tab opens, and each time it may be outdated.
    virtual void refresh() = 0;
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

    std::array<Ref<RebirthTab>, 3> tabs_; // created when they are first opened
    std::size_t tab_ = 0;
};
