/*
 * Sends typed game master commands to the server and shows what came of them. The send handler
 * turns the text into a packet with gm::proxyRequest and passes it to gNet. Two results appear
 * separately: the server's reply in the `answer` label, and a brief note on the line's form in the
 * input field.
 */
#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "engine/controls.h"
#include "engine/label.h"
#include "extra/gmcommands.h"
#include "net/gnet.h"
#include "scene/base/baseui.h"
#include "scene/scenefun.h"

// The console for game masters. gmEntrance is a small button that stays on every screen. It opens gmPlatform, which has
// an input field for commands.

class gmPlatform : public baseUI {
public:
    explicit gmPlatform(Node* scene)
        : baseUI("ui_GM/gm1", scene), input_(&child<TextField>(getChildByName("mask"), "ip"))
    {
        child<Widget>(getChildByName("mask"), "close").onTap([this] { close(); });
        child<Widget>(getChildByName("mask"), "logout").onTap([] { sceneFun.reLogin(); });
        child<Button>(getChildByName("mask"), "send").onTap([this] { GMSend(); });
        setVisible(true);
    }

private:
    void GMSend()
    {
        constexpr double messageSeconds = 0.5;
        const gm::ProxyRequest line = gm::proxyRequest(input_->text(), gROLEDATA["UserID"]);
        Label& answer = child<Label>(getChildByName("mask"), "answer");
        // Clears the previous reply, which would otherwise look like the answer to this command.
        answer.setText("");
        gNet.request(*this, line.packet, [&answer](const Value& reply) {
            answer.setText(isSuccess(reply) ? reply["mess"].text() : "服务器拒绝了命令");
        });
        if (!line.isValid)
            logInfo("gm", "参数格式不正确");
        // The input field doubles as the message line. The button is off meanwhile, because a tap
        // would send this message as a command.
        input_->setText(line.isValid ? "发送成功" : "参数格式不正确");
        Button& send = child<Button>(getChildByName("mask"), "send");
        send.setTouchable(false);
        send.setBright(false);
        after(messageSeconds, [this, &send] {
            input_->setText("");
            send.setTouchable(true);
            send.setBright(true);
        });
    }
    TextField* input_;
};

class gmEntrance : public baseUI {
public:
    explicit gmEntrance(Node* scene) : baseUI("ui_GM/gm", scene)
    {
        getChildByName<Widget>("button").onTap([] {
            // Looks the scene up at each tap, since another one may be current by then.
            Node* current = sceneFun.getCurScene();
            current->add(make<gmPlatform>(current), LOCAL_ZORDER_GM + 1);
        });
        setVisible(true);
    }
};
const screens::Registered<gmEntrance> registered("gmEntrance");
