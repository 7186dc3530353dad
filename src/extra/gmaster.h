// A page for developers. F12 opens it over any screen, and closes it again. It shows the account, the role and some
// settings, and has an input field for commands such as "add 1001 5", which gives the player items.
#pragma once

namespace gMasterModule {
void switchScene();   // opens the page on which developers enter commands, or closes it if it is open
void sendGmCommand(); // sends the command in the page's input field; does nothing if the page is closed
}
