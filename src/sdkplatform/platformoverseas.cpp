#include "sdkplatform/platformoverseas.h"

#include "common/userdata.h"
#include "scene/login/loginscene.h"
#include "scene/scenefun.h"

void platformOverseas::login()
{
    if (!usesOperatorAccount_)
        return platformASKBase::login();
    if (const auto scene = dynamic_cast<login::loginScene*>(sceneFun.getCurScene()))
        scene->showOverseasPanel();
}

void platformOverseas::logOut()
{
    if (!usesOperatorAccount_)
        return platformASKBase::logOut();
    saveQuitData();
    sceneFun.reLogin();
}

Value platformOverseas::workAuthMark()
{
    if (!usesOperatorAccount_)
        return platformASKBase::workAuthMark();
    const Value request = platformBase::workAuthMark();
    for (const auto& [field, from] : {std::pair{"accountId", "AccountID"}, {"time", "Time"}, {"sign", "Sign"},
             {"Persisted", "Persisted"}, {"token", "token"}})
        request.set(field, AccountData[from]);
    request.set("platform", 1);
    return request;
}
