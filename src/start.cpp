/*
 * Loads the local server's addresses and keys into the global settings, and brings up the game as
 * far as the logo.
 */
#include "start.h"

#include "common/glocal.h"
#include "core/config.h"
#include "core/download/logoscene.h"
#include "core/modules.h"
#include "sdkplatform/simulatedsdk.h"
#include "sdkplatform/platformaskbase.h"

#include "base/file.h"
#include "base/json.h"
#include "base/memory.h"

void readServices(std::string_view file)
{
    const std::string path(file);
    const JsonResult read = readJson(readRequiredFile(path));
    if (!read.value.isRecord())
        throw std::runtime_error("cannot read " + path + ": "
            + (read ? "it does not contain the addresses of a server" : read.error));
    const Value& services = read.value;
    // Without "web" in the file, the address that is already set stays in use. The other three
    // entries have no such fallback.
    gConfig.SERVICE_URL = services["web"].text(gConfig.SERVICE_URL);
    gConfig.CHECK_URL = services["updates"].text();
    gConfig.UPDATE_KEY = services["updateKey"].text();
    gSimulatedSdk.storeKey = services["storeKey"].text();
}

void startGame()
{
    returnLargeBlocks();
    modules::setSearchFolders();
    gLocal.open();
    // The scene is replaced through after(0), not directly inside the callback of the channel's
    // SDK.
    gPlatformInit.initPlatform([] { director().after(0, [] { director().replace(make<logoScene>()); }); });
    director().step();
}
