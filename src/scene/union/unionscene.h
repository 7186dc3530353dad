// The guild's scene. It has one page for each PAGE_TYPE, and creates a page when it is opened for the first time. All
// pages read the guild's record from guildScene().unionData:
//
//   class uniondkp : public unionPage {
//   public:
//       explicit uniondkp(Node* scene) : unionPage("ui_union/union_dkp", scene) {}
//       void updateRecord() override;   // guildScene().unionData has changed
//   };
//   const screens::Registered<uniondkp> registered("uniondkp");
//
// If a page is not registered like this, its button is dim.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class goldAndToken;
class unionScene;

class unionPage : public baseUI {
public:
    unionPage(std::string_view layout, Node* scene) : baseUI(layout, scene) {}
    unionPage(const Ref<Widget>& root, Node* scene) : baseUI(root, scene) {}
    unionScene& guildScene() const;
    virtual void updateRecord() {}
};

class unionScene : public baseScene {
public:
    enum PAGE_TYPE { LOBBY = 1, WELFARE, RAID, DKP, BATTLE };

    explicit unionScene(const Value& argument); // {page: the PAGE_TYPE to open}
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

    void changePage(int page);
    void loadGongHuiData();
    void updateDkp(double dkp); // shows the player's DKP, the points with which members pay in the auction
    void updateUnionFlag(const Value& flag);
    void updateMarks();
    Value getMemDataById(const Value& id) const;
    // Closes the scene, for example because the player is no longer in the guild. Then shows `message` on the next
    // screen, because it would disappear together with this one.
    void leaveGuildScene(const char* message);

    // The guild's record; missing until it is loaded. Members and RelayList (the applications) are lists. myData is the
    // player's own record as a member.
    Value unionData;
    Value raidMap; // row of the raid map that the player has entered last

private:
    void storeRecord(const Value& record);
    void showScrollArrows();
    void handleMemberChange(const Value& push);
    void showLastBlowReward(const Value& kind);
    Node& bg() const { return getChildByName("scenebg"); }

    std::array<unionPage*, 6> pages_{};
    goldAndToken* currencyBar_ = nullptr;
    int page_ = 0; // the open page
    bool isLeaving_ = false;
};
