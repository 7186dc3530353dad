// The first picture of the game: heroes of both camps before an evening sky, under its crest.
#pragma once

#include "engine/director.h"

namespace welcome {

class WelcomeScene : public engine::Scene {
public:
    WelcomeScene();

private:
    void showFigures();
    void showCrest();
};

} // namespace welcome
