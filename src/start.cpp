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

bool readServices(std::string_view file)
{
    const Value services = readJson(readFile(std::string(file)).value_or(""), file);
    if (!services.isRecord())
        return false;
    gConfig.SERVICE_URL = services["web"].text(gConfig.SERVICE_URL);
    gConfig.CHECK_URL = services["updates"].text();
    gConfig.UPDATE_KEY = services["updateKey"].text();
    gSimulatedSdk.storeKey = services["storeKey"].text();
    return true;
}

void startGame()
{
    returnLargeBlocks();
    modules::setSearchFolders();
    gLocal.open();
    gPlatformInit.initPlatform([] { director().after(0, [] { director().replace(make<logoScene>()); }); });
    director().step();
}
