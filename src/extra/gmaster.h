// For developers: F12 lays a page over any screen that tells who is signed in, and takes item commands.
#pragma once

namespace gMasterModule {
void switchScene();
void sendGmCommand(); // its line, when it is there
}
