// What a boss leaves behind buys himself, once, and other things ever after.
#pragma once

#include "scene/base/baseui.h"

#include <array>

class SP;

class duihuan_layer : public baseUI {
protected:
    duihuan_layer(std::string_view layout, Node* scene, int boss);
    Widget& addPage(std::string_view layout) const;
    Value row(int number) const;
    // Asks for one of the rows; `got` is called when it has worked.
    void trade(int number, std::function<void()> got);

    int boss_;
    SP* figure_;

private:
    bool asked_ = false;
};

class duihuan_layer_first : public duihuan_layer { // he is not won yet
public:
    duihuan_layer_first(Node* scene, int boss);

private:
    void updateUI();
    void join();
    Widget& page_;
};

class duihuan_layer_second : public duihuan_layer {
public:
    duihuan_layer_second(Node* scene, int boss);

private:
    void updateData();
    static constexpr int trades = 3;
    std::array<Node*, trades> needs_{};
};
