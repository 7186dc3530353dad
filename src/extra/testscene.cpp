#include "common/screens.h"
#include "engine/layout.h"
#include "engine/picture.h"
#include "engine/skeleton.h"
#include "scene/base/basescene.h"

// Empty stages for developers: F6 comes here; A and B change between the two, F11 has the way back.

class testScene : public baseScene {
public:
    testScene() : testScene("testScene") {}
    explicit testScene(std::string_view name)
    {
        constexpr double everywhere = 3000;
        setName(name);
        Panel& ground = add(make<Panel>(), -1);
        ground.setSize({everywhere, everywhere});
        ground.setColour({161, 255, 44, 225});
    }
    void onKeyPressed(Key key) override
    {
        if (key == Key::A)
            director().replace(screens::scene("spineTestScene"));
        else if (key == Key::B)
            director().replace(screens::scene("testScene"));
    }
    void onEnter() override
    {
        baseScene::onEnter();
        Skeleton::clearCache();
        pictures().releaseUnused();
    }
};
const screens::Known<testScene> known("testScene");

class spineTestScene : public testScene {
public:
    spineTestScene() : testScene("spineTestScene") {}
};
const screens::Known<spineTestScene> knownSpine("spineTestScene");
