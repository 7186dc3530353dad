// Announcements: a strip near the top of every screen, which shows news of the server one after the other, and boards
// with longer notices.
#pragma once

#include "scene/base/baseui.h"

class noticeModule {
public:
    void init(Node& scene); // creates the strip that shows the news; switchToNewScene() moves it to each new screen
    void switchToNewScene(Node& scene);
    void clearNews();
    Node* strip() const { return strip_.get(); }

    struct Segment {
        std::string text;
        Colour colour;
    };
    static std::vector<Segment> AnalyGuangBo(const Value& record);
    static int next(const Value& list); // the index of the news to show next, or -1
    static void removeOutdated(const Value& list);

private:
    void UpdateGuangBo();
    bool mustWait() const;
    void startOverlapChecks();
    void hideBehindBoxes();
    void avoidOverlap();
    void place(); // moves the news strip to a free place on the screen
    void show(const Value& record);
    void scroll();
    void finish();

    Ref<Widget> strip_;
    Ref<Node> text_; // the news that is shown now, or null
    double distance_ = 0;
    Node::Timer overlapTimer_ = 0;
    double overlapSeconds_ = 0; // time for which the strip has covered something in the upper bar
};
extern noticeModule gNotice;

class notice_board : public baseUI { // notices of the server, shown in the main city
public:
    explicit notice_board(Node* scene);
    void setContent(std::string_view text);
};

class gonggao : public baseUI { // notices that are shown before the login
public:
    gonggao(Node* scene, const Value& text);
};
