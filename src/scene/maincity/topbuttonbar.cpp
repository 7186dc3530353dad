#include "scene/maincity/topbuttonbar.h"

#include "common/screens.h"

void TopBarControl::showTopBar(int type) { screens::show("TopButtonBarLayer", type); }
void TopBarControl::removeTopBarLayer() {}
void TopBarControl::OnRecvMess(const Value&) {}
