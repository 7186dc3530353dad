// Version numbers of this build. Every screen shows them if MY_SHOW_SVN_VERSION (gamesetting.h) is true.
#pragma once

constexpr int SVN_CLIENT_VERSION = 49409;         // version of the released client
constexpr int SVN_SERVER_VERSION = 47350;         // version of the server that this client was made for
constexpr int SVN_CURRENT_CLIENT_VERSION = 47395; // version of the developers' own builds
