// The guild's page for the guild war. The server reports the war's current stage. This page shows a sub-page for each
// stage, and the sub-pages read the newest record from unionBattleData().
#pragma once

#include "data/datadefine.h"
#include "scene/union/unionscene.h"

class warPage;

class unionbattle : public unionPage {
public:
    enum class Page { None, LastBracket, SignUp, NotInIt, Joining, Preparing, LiningUp, NoEnemy, Fighting, OutAtOnce, Out, Settled };
    static Page pageFor(const Value& record);

    explicit unionbattle(Node* hall);
    void getUnionBattleinfo(); // requests the current stage
    void recBackData(const Value& record);
    void update(double dt) override;
    void receive(const Value& packet) override;
    void askBracket(bool countsDown);

    const Value& unionBattleData() const { return newest_; }
    Value guild() const { return hall().unionData; }
    bool isOwn(const Value& guildId) const { return guild()["id"].id() == guildId.id(); }
    double stageEnds() const { return ends_; } // server time in seconds
    double nextSignUp() const;
    template <class T, class... Args> T& open(Args&&... args) // opens a box in front of everything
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
    // adopted_: the stage of the war that the page shows. asked_: a newer stage, which the box `change_` offers to
    // show. Both are stage * 10 + round.
    int adopted_ = 0, asked_ = 0;
    Page shown_ = Page::None;
    warPage* page_ = nullptr;
    Weak<Node> change_;
    double ends_ = 0;
    bool waitsForEnd_ = false;
};
