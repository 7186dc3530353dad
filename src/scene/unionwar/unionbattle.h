// The guild's page for its war. The server says which stage it is, and each stage has a page of its own on this one; all
// of them read the newest stage record from here.
#pragma once

#include "data/datadefine.h"
#include "scene/union/unionscene.h"

class warPage;

class unionbattle : public unionPage {
public:
    enum class Page { None, LastBracket, SignUp, NotInIt, Joining, Preparing, LiningUp, NoEnemy, Fighting, OutAtOnce, Out, Settled };
    static Page pageFor(const Value& record);

    explicit unionbattle(Node* hall);
    void getUnionBattleinfo(); // asks for the stage now
    void recBackData(const Value& record);
    void update(double dt) override;
    void receive(const Value& packet) override;
    void askBracket(bool countsDown);

    const Value& unionBattleData() const { return newest_; }
    Value guild() const { return hall().unionData; }
    bool isOwn(const Value& guildId) const { return guild()["id"].id() == guildId.id(); }
    double stageEnds() const { return ends_; } // a moment of the server's time
    double nextSignUp() const;
    template <class T, class... Args> T& open(Args&&... args) // a box above everything
    {
        T& box = hall().add(make<T>(std::forward<Args>(args)...), LOCAL_ZORDER_SCENE_UI_TOP);
        box.setVisible(true);
        return box;
    }

private:
    void build(const Value& record);
    void show(Page page, const Value& record);
    void askDeeds(Page page);
    template <class T> T& put(const Value& record)
    {
        Widget& root = place().add(widgetLayout(T::_bindRes));
        place().relayout();
        return binding<T>(root, *this, record);
    }
    Node& place() const { return getChildByName("Panel"); }

    Value newest_;
    int adopted_ = 0, asked_ = 0; // stage and round: the one that is shown, and the one that the box is about
    Page shown_ = Page::None;
    warPage* page_ = nullptr;
    Weak<Node> change_;
    double ends_ = 0;
    bool waitsForEnd_ = false;
};
