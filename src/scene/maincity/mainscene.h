// The main city: for now its square, where the role stands.
#pragma once

#include "scene/base/basescene.h"

class mainScene : public baseScene {
public:
    mainScene();
};
