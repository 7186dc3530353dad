/*
 * Shows the logo's animation and then moves on to the download scene; the end of the animation, a
 * tap and Enter all lead to replaceScene(), where isLeaving_ lets only the first one through.
 */
#include "core/download/logoscene.h"

#include "common/spine.h"
#include "core/download/downloadscene.h"

#include "native/device.h"

logoScene::logoScene()
{
    setName("logoScene");
    create<ColourLayer>(Colour(16, 14, 26), canvasSize);
    after(0.5, [this] {
        const Ref<SP> logo = SP::createCore("logo");
        logo->setPosition(640, 480);
        logo->setScale(2.0 / 3);
        logo->setAnimation(0, "logo");
        logo->onComplete([this] { replaceScene(); });
        add(logo);
    });
    const auto touchArea = make<Panel>(canvasSize);
    touchArea->onTap([this] {
        if (native::platform() == "windows")
            replaceScene();
    });
    add(touchArea);
}

void logoScene::replaceScene()
{
    if (!std::exchange(isLeaving_, true))
        director().replace(make<downLoadScene>());
}

void logoScene::onKeyPressed(Key key)
{
    // Unlike the tap, this is not limited to Windows.
    if (key == Key::Enter)
        replaceScene();
}
