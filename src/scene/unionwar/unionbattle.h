// The guild's page for the guild war. The server reports the war's current stage, such as signing up or fighting. For
// each stage, this page shows a sub-page, which reads the newest record from unionBattleData().
#pragma once

#include "data/datadefine.h"
#include "scene/embattle/embattleui.h"
#include "scene/union/unionscene.h"

class warPage;

class unionbattle : public unionPage, public EmbattleHost {
public:
    enum class Page {
        None, LastBracket, SignUp, NotParticipating, Joining, Preparing, ArrangingLines, NoEnemy, Fighting,
        OutInFirstRound, Out, Settled
    };
    static Page pageFor(const Value& record);

    explicit unionbattle(Node* scene);
    void getUnionBattleinfo(); // requests the current stage of the war
    void recBackData(const Value& record);
    void update(double dt) override;
    void openBracket(bool countsDown);
    void join(); // takes part in the war with the heroes in sUnionBattle
    // Sets sUnionBattle to the player's saved line-up for guild wars. If there is none yet, uses the one for the arena,
    // or else the one for the campaign.
    static void loadLineUp();
    void openLineUp(); // opens the line-up screen for the player's heroes in the war

    const Value& unionBattleData() const { return newestRecord_; }
    Value guild() const { return guildScene().unionData; }
    bool isOwn(const Value& guildId) const { return guild()["id"].id() == guildId.id(); }
    double stageEnd() const { return stageEnd_; } // server time in seconds
    double nextSignUp() const;
    template <class T, class... Args> T& open(Args&&... args) // opens a box in front of everything
    {
        T& box = guildScene().add(make<T>(std::forward<Args>(args)...), LOCAL_ZORDER_SCENE_UI_TOP);
        box.setVisible(true);
        return box;
    }

private:
    Node& embattleNode() override { return guildScene(); }
    void hideEmbattleUI() override {}
    void saveWarLineUp(const Value& heroes) override;
    void storeLineUp(const Value& reply);
    void updatePage(const Value& record);
    void showPage(Page page, const Value& record);
    void requestResults(Page page);
    template <class T> T& addPage(const Value& record)
    {
        Widget& root = pageParent().add(widgetLayout(T::_bindRes));
        pageParent().relayout();
        return binding<T>(root, *this, record);
    }
    Node& pageParent() const { return getChildByName("Panel"); }

    Value newestRecord_;
    int shownStep_ = 0; // the stage of the war that the page shows, as stage * 10 + round
    Page shownPage_ = Page::None;
    warPage* page_ = nullptr;
    Weak<Node> changeBox_; // the box that offers to show a newer stage
    double stageEnd_ = 0;
    bool waitsForEnd_ = false;
};
