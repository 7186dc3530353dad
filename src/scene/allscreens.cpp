#include "scene/allscreens.h"

#include "common/screens.h"
#include "scene/createrole/createrolescene.h"
#include "scene/login/loginscene.h"
#include "scene/maincity/mainscene.h"

namespace {

template <class T> screens::MakeScene plain()
{
    return [](const Value&) -> Ref<Scene> { return make<T>(); };
}

} // namespace

void registerScreens()
{
    screens::addScene("loginScene", plain<login::loginScene>());
    screens::addScene("createRoleScene", plain<createrole::createRoleScene>());
    screens::addScene("mainScene", plain<mainScene>());
}
