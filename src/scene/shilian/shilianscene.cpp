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
        if (const Value packet = gNet.pdata; packet["cmd"].integer() == CLI_SHILIAN_BUY && good(packet))
            MainUI->OnShiLianBuy(); // from the box that lies above
        else if (packet.isRecord())
            AnalyPack(packet);
    }
    // A guide that has led into a fight goes on here.
    void dispatchEvent(std::string_view name, const Value&) override
    {
        if (name != "battleback")
            return;
        if (const auto goOn = plotEventFunc.getShilianCallback()) {
            plotEventFunc.setShilianCallback(nullptr);
            goOn();
        }
    }

private:
    shiLianMainUI* MainUI;
};

const screens::Known<shilianscene> known("shilianScene");
