// News of the world, one after the other in a strip near the top of every screen; and the boards
// with longer notices.
#pragma once

#include "scene/base/baseui.h"

class noticeModule {
public:
    void init(Node& scene); // the first time; then it wanders along with the scenes
    void switchToNewScene(Node& scene);
    void fallSilent();
    Node* strip() const { return strip_.get(); }

    struct Segment {
        std::string text;
        Colour colour;
    };
    static std::vector<Segment> AnalyGuangBo(const Value& record);
    static int next(const Value& list); // place of the one to show next, -1 for none

private:
    void UpdateGuangBo();
    bool waits() const;
    void looks();
    void giveWay();
    void keepClear();
    void place(); // where its screen leaves room
    void show(const Value& record);
    void scroll();
    void finish();

    Ref<Widget> strip_;
    Ref<Node> text_; // in scroll, or null
    double distance_ = 0;
    Node::Timer looking_ = 0;
};
extern noticeModule gNotice;

class notice_board : public baseUI { // the server's, in the main city
public:
    explicit notice_board(Node* scene);
    void setContent(std::string_view text);
};

class gonggao : public baseUI { // before the login
public:
    gonggao(Node* scene, const Value& text);
};
