/*
 * Shows a plain coloured panel as a scene for experiments and replaces the running scene on a key
 * press. Both scenes share the code of testScene and differ in the name under which they are
 * registered and created.
 */
#include "extra/testscene.h"

#include "common/screens.h"
#include "engine/layout.h"
#include "engine/picture.h"
#include "engine/skeleton.h"

testScene::testScene(std::string_view name)
{
    constexpr double everywhere = 3000;
    setName(name);
    Panel& ground = add(make<Panel>(), -1);
    ground.setSize({everywhere, everywhere});
    ground.setColour({161, 255, 44, 225});
}

void testScene::createCsbUI(std::string_view layout)
{
    if (!layout.empty())
        rootNode_ = loadLayout(layout);
}

void testScene::onKeyPressed(Key key)
{
    if (key == Key::A)
        director().replace(screens::scene("spineTestScene"));
    else if (key == Key::B)
        director().replace(screens::scene("testScene"));
}

void testScene::onEnter()
{
    baseScene::onEnter();
    // Empties the cache on each entry, so skeletons tried here are loaded anew.
    Skeleton::clearCache();
    pictures().releaseUnused();
}

const screens::Registered<testScene> registered("testScene");

class spineTestScene : public testScene {
public:
    spineTestScene() : testScene("spineTestScene") {}
};
const screens::Registered<spineTestScene> registeredSpine("spineTestScene");
