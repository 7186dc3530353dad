// The scene for players without a guild. They can apply to a guild from the list, or found their own.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include "engine/controls.h"

class listViewEx;
class unionList;

class createUnionScene : public baseScene {
public:
    createUnionScene();
    void update(double dt) override;
    void showList();
    static void openGuildScene(std::string_view event); // `event` makes the guild's scene show a welcome message

private:
    Weak<unionList> list_;
};

class unionList : public baseUI {
public:
    explicit unionList(Node* scene);
    void handleRefusal(const Value& id);

private:
    void load();
    void search();
    void showMatches();
    void fill(Node& row, int entry);
    void requestToJoin(const Value& guild);
    Value allGuilds_ = Value::list(), shownGuilds_ = Value::list();
    listViewEx* list_ = nullptr;
};

class unionCreate : public baseUI {
public:
    explicit unionCreate(createUnionScene& scene);
    void close() override;
    void update(double dt) override;

private:
    void createGuild();
    Node& box() const;
    TextField& input() const;
    createUnionScene& scene_;
};

struct unionDesc : baseUI {
    explicit unionDesc(Node* scene);
};

Value orderedGuilds(const Value& list);
