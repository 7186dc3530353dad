// The build that this is. Whether developers see it on every screen is gamesetting.h's MY_SHOW_SVN_VERSION.
#pragma once

constexpr int SVN_CLIENT_VERSION = 49409;         // released
constexpr int SVN_SERVER_VERSION = 47350;         // the server that it was made for
constexpr int SVN_CURRENT_CLIENT_VERSION = 47395; // of the developers' own builds
