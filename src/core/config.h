// Settings of the build, and where they may be told otherwise.
#pragma once

#include <string>

struct CoreConfig {
    bool QEL_ENABLE_CHECK_UPDATE = true; // content updates
    std::string QEL_TEST_CODE_PATH;      // where data and resources come from when updates are off
    std::string UPDATE_KEY;              // by which updates are signed, in hexadecimal digits
    std::string CHECK_URL;               // two addresses of the update service, with a comma between them
    std::string SERVICE_URL = "http://127.0.0.1:8600"; // accounts, the server list and notices; told by whoever starts the game
    std::string QUICK_PASSWORD = "9075";                    // of accounts that are made with one tap; the account service knows it
    int CURRENT_SDK = -1;                                   // the channel that this build is for; -1: the platform's usual one
    std::string OVERSEAS_URL;                               // the overseas operator's services
    long VERSION_NAME = 1610201759;
    long ONLINE_VERSION = 0;                                // that the update service offers
    int IS_CLEAR_WRITEABLE = 1;
};

extern CoreConfig gConfig;

constexpr int LOCAL_ZORER_BLINDS = 20000;
constexpr int LOCAL_ZORDER_SCENE_BLOCK_LAYER = 2000;
