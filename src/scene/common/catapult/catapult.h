// Short notices that rise one after the other from one point: changes of attributes, texts in a
// box, texts without one.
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
    void removeAllElement(); // those that wait, and the attributes that fly; nothing is seen for a moment
    void skipWaitingAttributes(); // newer ones are coming
    void myUpdate(double dt) override;

private:
    enum Kind { AttributeLine, TextBox, RisingText };
    void push(const Ref<Node>& element, Kind kind);
    static void start(Node& element, Kind kind);

    std::deque<std::pair<Ref<Node>, Kind>> waiting_;
    double time_ = 0;
};

Ref<Node> attributeLine(int attributeId, double change); // "暴击率 +1.5%"
Ref<Node> textBox(std::string_view text);
Ref<Node> risingText(std::string_view text);
std::string attributeChange(int attributeId, double change); // "+1.5%"
