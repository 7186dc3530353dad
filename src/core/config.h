// Settings of this build. readServices() replaces some of them when the program starts.
#pragma once

#include <string>

struct CoreConfig {
    bool QEL_ENABLE_CHECK_UPDATE = true; // whether the program looks for updates when it starts
    std::string QEL_TEST_CODE_PATH; // folder from which phones load data and resources if updates are disabled
    std::string UPDATE_KEY; // key that verifies the signature of updates, in hexadecimal digits
    std::string CHECK_URL; // addresses of the update service, separated by commas
    std::string SERVICE_URL = "http://127.0.0.1:8600"; // web service for accounts, the server list and notices
    std::string QUICK_PASSWORD = "9075"; // password of accounts that are created with one tap
    int CURRENT_SDK = -1; // id of the distribution channel (the app store); -1: the platform's default
    std::string OVERSEAS_URL; // web service of the overseas operator
    long VERSION_NAME = 1610201759;
    long ONLINE_VERSION = 0; // the app version that the update service offers
    int IS_CLEAR_WRITEABLE = 1;
};

extern CoreConfig gConfig;

constexpr int LOCAL_ZORER_BLINDS = 20000;
constexpr int LOCAL_ZORDER_SCENE_BLOCK_LAYER = 2000;
