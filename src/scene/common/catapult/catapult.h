// Short notices that appear one after the other in the same place: changes of attributes, texts in a box and texts
// without a box.
//
//   catapult& notices = createWidget<catapult>(panel);
//   notices.pushElementAttriNum(attributeLine(101, 12));
#pragma once

#include "scene/base/baseui.h"

#include <deque>

class catapult : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/catapult/n_catapult";

    void pushElementAttriNum(const Ref<Node>& element) { push(element, AttributeLine); }
    void pushElementText1(const Ref<Node>& element) { push(element, TextBox); }
    void pushElementText2(const Ref<Node>& element) { push(element, RisingText); }
    // Removes the notices that have not appeared yet, and all attribute lines. The remaining notices are hidden for 0.8
    // seconds.
    void removeAllElement();
    void skipWaitingAttributes(); // removes attribute lines that have not appeared yet, for callers that add newer ones
    void myUpdate(double dt) override;

private:
    enum Kind { AttributeLine, TextBox, RisingText };
    void push(const Ref<Node>& element, Kind kind);
    static void start(Node& element, Kind kind);

    std::deque<std::pair<Ref<Node>, Kind>> waiting_;
    double time_ = 0;
};

Ref<Node> attributeLine(int attributeId, double change); // for example "暴击率 +1.5%"
Ref<Node> textBox(std::string_view text);
Ref<Node> risingText(std::string_view text);
std::string attributeChange(int attributeId, double change); // for example "+1.5%"
