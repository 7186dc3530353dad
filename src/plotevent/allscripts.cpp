/*
 * Connects the plot system to the rest of the game. It puts the plot runner and the simulated
 * server into `gFun`, through which other code reaches them, and then ties each script class to
 * the path string by which a script is started, so that callers don't need the class itself.
 */
#include "plotevent/allscripts.h"

#include "common/ploteventfunc.h"
#include "plotevent/newbiebattle/scripts.h"
#include "plotevent/newbievideo/newxinshou.h"
#include "plotevent/simulate/simnetfun.h"
#include "plotevent/tutorial/process_companion.h"
#include "plotevent/tutorial/process_endstage_1_1.h"
#include "plotevent/tutorial/process_enterstage_1_1.h"
#include "plotevent/tutorial/process_welcome.h"

void registerPlots()
{
    // `gFun.plotEvent` doubles as the mark that registration is done. A second call returns here
    // and adds neither the scripts nor the dispose callback again.
    if (gFun.plotEvent == &plotEventFunc)
        return;
    gFun.plotEvent = &plotEventFunc;
    gFun.simNet = &simNet;
    gFun.onDispose([] { simNet.dispose(); });
    plotEventFunc.addScript<bossTalk>("plotevent/newbieBattle/bossTalkScript");
    plotEventFunc.addScript<niutouTalk>("plotevent/newbieBattle/niutouTalk");
    plotEventFunc.addScript<newbieBattle>("plotevent/newbieBattle/plotScript");
    plotEventFunc.addScript<gameEndScript>("plotevent/newbieBattle/gameEndScript");
    plotEventFunc.addScript<secondMainSceneScript>("plotevent/newbieBattle/secondMainSceneScript");
    plotEventFunc.addScript<xinshoudh>("plotevent/newbievideo/newxinshou");
    plotEventFunc.addScript<welcome>("plotevent/tutorial/process_Welcome");
    plotEventFunc.addScript<LvlUp>("plotevent/tutorial/process_LvlUp");
    plotEventFunc.addScript<EnterStage_1_1>("plotevent/tutorial/process_EnterStage_1_1");
    plotEventFunc.addScript<firstCompanion>("plotevent/tutorial/process_FirstCompanion");
    plotEventFunc.addScript<secondCompanion>("plotevent/tutorial/process_SecondCompanion");
    plotEventFunc.addScript<EndStage_1_1>("plotevent/tutorial/process_EndStage_1_1");
}
