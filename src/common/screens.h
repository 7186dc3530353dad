// Creates screens and panels by name. Tables, records and other screens refer to them by these names. Each screen or
// panel registers its name in its own file. An unknown name is logged, and the player sees a message.
//
//   const screens::Registered<mallScene> registered("mallScene");
#pragma once

#include "enginenames.h"

#include "engine/director.h"

namespace screens {

using MakeScene = std::function<Ref<Scene>(const Value& arguments)>;
using MakeNode = std::function<Ref<Node>(const Value& arguments)>;

// addScene() and addPanel() throw a std::logic_error if the name is already taken.
void addScene(std::string_view name, MakeScene make);
void addPanel(std::string_view name, MakeNode make);
std::function<void()> unregister(std::string_view name); // removes the name; returns a function that registers it again
bool has(std::string_view name);

Ref<Scene> scene(std::string_view name, const Value& arguments = {}); // null if the name is unknown
Ref<Node> panel(std::string_view name, const Value& arguments = {});
// Shows a panel above the current screen. Returns null if the name is unknown; the player then sees a message.
Node* show(std::string_view name, const Value& arguments = {});
// These return false if the name is unknown. The player then stays on the current screen and sees a message.
bool push(std::string_view name, const Value& arguments = {});
bool replace(std::string_view name, const Value& arguments = {});
Node* current(); // the screen on which new panels appear

// Registers the screen or panel T for as long as this object exists. `create` is the function that creates a T. Without
// this function, the constructor of T is called. The constructor gets the arguments of the call that opens the screen,
// if it has a parameter for them.
template <class T> struct Registered {
    explicit Registered(std::string_view name) : Registered(name, construct) {}
    template <class Make> Registered(std::string_view name, Make create) : name_(name)
    {
        if constexpr (std::is_base_of_v<Scene, T>)
            addScene(name, std::move(create));
        else
            addPanel(name, std::move(create));
    }
    ~Registered() { unregister(name_); }
    Registered(const Registered&) = delete;
    Registered& operator=(const Registered&) = delete;

private:
    static Ref<T> construct([[maybe_unused]] const Value& arguments)
    {
        if constexpr (std::is_constructible_v<T, const Value&>)
            return make<T>(arguments);
        else if constexpr (std::is_constructible_v<T, Node*, const Value&>)
            return make<T>(current(), arguments);
        else if constexpr (std::is_constructible_v<T, Node*>)
            return make<T>(current());
        else
            return make<T>();
    }
    std::string name_;
};

} // namespace screens
