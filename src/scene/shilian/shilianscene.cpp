#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/basescene.h"
#include "scene/shilian/shilianmainui.h"

class shilianscene : public baseScene {
public:
    shilianscene() : baseScene("ui_shilian/S_ShiLianScene")
    {
        setName("shilianScene");
        MainUI = &add(make<shiLianMainUI>(this));
        MainUI->setVisible(true);
    }
    void update(double dt) override
    {
        baseScene::update(dt);
        if (const Value packet = gNet.pdata; packet["cmd"].integer() == CLI_SHILIAN_BUY && isSuccess(packet))
            MainUI->OnShiLianBuy(); // the player has bought stamina in the box that sells it
        else if (packet.isRecord())
            AnalyPack(packet);
    }
    // If a tutorial has led the player into a fight, continues the tutorial when the fight has ended.
    void dispatchEvent(std::string_view name, const Value&) override
    {
        if (name != "battleback")
            return;
        if (const auto continueGuide = plotEventFunc.getShilianCallback()) {
            plotEventFunc.setShilianCallback(nullptr);
            continueGuide();
        }
    }

private:
    shiLianMainUI* MainUI;
};

const screens::Registered<shilianscene> registered("shilianScene");
