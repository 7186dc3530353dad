// A page for developers. F12 opens it over any screen, and closes it again. It shows the account, the role and some
// settings, and has an input field for commands such as "add 1001 5", which gives the player items.
#pragma once

namespace gMasterModule {
void switchScene();   // opens or closes the page
void sendGmCommand(); // sends the command in the input field; does nothing if the page is closed
}
