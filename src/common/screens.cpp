/*
 * Keeps two maps from names to factory functions, one for screens and one for panels, and opens
 * either kind by name. show(), push() and replace() first create the object through
 * createRegistered() and touch what the player sees only if that worked. A failure is logged with
 * its reason there, and checkExists() then tells the player. A name may be used only once across
 * both maps.
 */
#include "common/screens.h"

#include "common/gfun.h"
#include "common/screennames.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "scene/scenefun.h"

#include <map>
#include <ranges>
#include <stdexcept>

namespace screens {

namespace {

// The map is never deleted, because screens still remove their names from it when the program ends.
template <class Make> std::map<std::string, Make, std::less<>>& factories()
{
    // There is one map for each factory type. It is created at its first use, so objects in other
    // files can register their names during program start, in whatever order these files are
    // initialised.
    static auto& all = *new std::map<std::string, Make, std::less<>>;
    return all;
}

template <class Make>
auto createRegistered(std::string_view name, const Value& arguments) -> decltype(std::declval<Make>()(arguments))
{
    const auto found = factories<Make>().find(name);
    if (found != factories<Make>().end())
        return found->second(arguments);
    if (has(name)) // registered, but as the other kind
        logWarning("cannot open \"%s\" like this, because it is a %s", name,
            std::is_same_v<Make, MakeScene> ? "panel, not a screen" : "screen, not a panel");
    else
        logWarning("there is no screen called \"%s\"", name);
    return {};
}

template <class Make> void registerName(std::string_view name, Make make)
{
    // Checks both maps, so a panel can't take the name of a screen either.
    if (has(name))
        throw std::logic_error("two screens or panels are called \"" + std::string(name) + "\"");
    factories<Make>().emplace(name, std::move(make));
}

bool checkExists(const Node* created)
{
    if (!created)
        sceneFun.toast(gCon.MesNoOPenPT);
    return created;
}

} // namespace

void addScene(std::string_view name, MakeScene make) { registerName(name, std::move(make)); }
void addPanel(std::string_view name, MakeNode make) { registerName(name, std::move(make)); }
std::function<void()> unregister(std::string_view name)
{
    // Removes the name from one map and returns its factory, or an empty function if the name
    // isn't there.
    const auto takeFrom = [name](auto& all) {
        const auto found = all.find(name);
        typename std::decay_t<decltype(all)>::mapped_type make;
        if (found != all.end()) {
            make = std::move(found->second);
            all.erase(found);
        }
        return make;
    };
    auto scene = takeFrom(factories<MakeScene>());
    auto panel = takeFrom(factories<MakeNode>());
    // Does nothing if the name was unknown. It registers through the usual functions, so it throws
    // if the name has been taken in the meantime.
    return [name = std::string(name), scene = std::move(scene), panel = std::move(panel)] {
        if (scene)
            addScene(name, scene);
        if (panel)
            addPanel(name, panel);
    };
}
bool has(std::string_view name) { return factories<MakeScene>().contains(name) || factories<MakeNode>().contains(name); }
Node* current() { return gFun.scene->getCurScene(); }
Ref<Scene> scene(std::string_view name, const Value& arguments) { return createRegistered<MakeScene>(name, arguments); }
Ref<Node> panel(std::string_view name, const Value& arguments) { return createRegistered<MakeNode>(name, arguments); }

Node* show(std::string_view name, const Value& arguments)
{
    const Ref<Node> made = panel(name, arguments);
    if (!checkExists(made.get()))
        return nullptr;
    // A panel may have added itself to a parent while it was created, since its constructor can
    // get the current screen. Only a panel without a parent is added here.
    if (!made->parent())
        sceneFun.getCurScene()->add(made, LOCAL_ZORDER_SCENE_UI_TOP);
    made->setVisible(true);
    return made.get();
}

bool push(std::string_view name, const Value& arguments)
{
    // The new screen is created while the old one is still current, so its constructor can still
    // refer to the old one through current().
    const Ref<Scene> next = scene(name, arguments);
    if (checkExists(next.get()))
        sceneFun.pushScene(next);
    return next.get() != nullptr;
}

bool replace(std::string_view name, const Value& arguments)
{
    const Ref<Scene> next = scene(name, arguments);
    if (checkExists(next.get()))
        sceneFun.replaceScene(next);
    return next.get() != nullptr;
}

std::vector<std::string> panelNames()
{
    // The map is sorted, so the names come out in the same order whatever the order of
    // registration.
    const auto names = std::views::keys(factories<MakeNode>());
    return {names.begin(), names.end()};
}

} // namespace screens
