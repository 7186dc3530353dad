// The screen with the player's profile, the settings and the input of gift codes.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <cmath>

class playerInfoUI;
class systemSettingUI;

class playerInfoScene : public baseScene {
public:
    playerInfoScene();
    void showPlayerInfoUI();
    void hidePlayerInfoUI();
    void showSystemSettingUI();
    void hideSystemSettingLayer();
    void showExchange();

private:
    playerInfoUI* info_ = nullptr;
    Weak<systemSettingUI> settings_;
};

class playerInfoUI : public baseUI {
public:
    explicit playerInfoUI(playerInfoScene& scene);
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }

    void update(double dt) override;

    // For the experience bar: the experience that the player has gained in this level, the experience that the whole
    // level needs, and the difference.
    struct Progress {
        double gained, needed, missing;
        double percent() const { return needed > 0 ? std::floor(gained / needed * 100) : 100; }
    };
    static Progress progress(std::int64_t level, double exp);

private:
    void fillBar();
    void setBarPercent(double percent);
    void fillBadges();
    void showState(); // shows the role's power and level, the VIP level, and the cards that the player has bought
    void fillCards();
    template <class T = Node> T& part(std::string_view name) const { return child<T>(panel(), name); }

    std::int64_t barLevel_ = 0; // the level whose experience the bar shows; 0: none yet
};

class systemSettingUI : public baseUI {
public:
    explicit systemSettingUI(playerInfoScene& scene);
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
};

class exchange : public baseUI {
public:
    explicit exchange(Node* scene);
    void onEnter() override;
    static std::string errorText(std::int64_t result); // the message for a server's result; "" if there was no error

private:
    void send();
    void exchangeBack(const Value& reply);
    void showError(std::string_view text);
};
