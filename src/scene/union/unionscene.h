// The guild's house. Its pages stand side by side in one screen and are made when they are first opened; all of them read
// the guild's record from here:
//
//   class uniondkp : public unionPage {
//   public:
//       explicit uniondkp(Node* hall) : unionPage("ui_union/union_dkp", hall) {}
//       void updateRecord() override;   // hall().unionData is another one
//   };
//   const screens::Known<uniondkp> known("uniondkp");
//
// A page that nobody has made known is dim in the column.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class goldAndToken;
class unionScene;

class unionPage : public baseUI {
public:
    unionPage(std::string_view layout, Node* hall) : baseUI(layout, hall) {}
    unionPage(const Ref<Widget>& root, Node* hall) : baseUI(root, hall) {}
    unionScene& hall() const;
    virtual void updateRecord() {}
    virtual void receive(const Value&) {} // what the server sends unasked
};

class unionScene : public baseScene {
public:
    enum PAGE_TYPE { LOBBY = 1, WELFARE, RAID, DKP, BATTLE };

    explicit unionScene(const Value& with); // {page}
    void onEnter() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

    void changePage(int page);
    void loadGongHuiData();
    void updateDkp(double dkp); // the player's own
    void updateUnionFlag(const Value& flag);
    void updateMarks();
    Value getMemDataById(const Value& id) const;
    void leave(); // the player belongs to it no more

    Value unionData; // Members, RelayList and myData are lists and a record; missing until it is loaded
    Value raidMap;   // the last one that was entered

private:
    void take(const Value& record);
    void showMore();
    void membersChanged(const Value& push);
    void rewardLastBlow(const Value& kind);
    Node& bg() const { return getChildByName("scenebg"); }

    std::array<unionPage*, 6> pages_{};
    goldAndToken* money_ = nullptr;
    int page_ = 0, day_ = -1; // of the year, when the record was told
    bool leaving_ = false;
};
