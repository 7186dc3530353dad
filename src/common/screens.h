// Screens and panels by the names that tables, records and other screens have for them. Each makes itself known in
// its own file; one that is not there is logged, and the player is told.
//
//   const screens::Known<mallScene> known("mallScene");
#pragma once

#include "house.h"

#include "engine/director.h"

namespace screens {

using MakeScene = std::function<Ref<Scene>(const Value& with)>;
using MakeNode = std::function<Ref<Node>(const Value& with)>;

void addScene(std::string_view name, MakeScene make);
void addPanel(std::string_view name, MakeNode make);
std::function<void()> forget(std::string_view name); // gives what makes it known again
bool has(std::string_view name);

Ref<Scene> scene(std::string_view name, const Value& with = {}); // null when it is missing
Ref<Node> panel(std::string_view name, const Value& with = {});
Node* show(std::string_view name, const Value& with = {}); // a panel, above the current screen; null: the player sees why
bool push(std::string_view name, const Value& with = {}); // false: the player stays, and sees why
bool replace(std::string_view name, const Value& with = {});
Node* current(); // on which panels are made

// It is made with what it is shown with, where its constructor takes that, or by a function of its own. Its name is
// known for as long as this is there.
template <class T> struct Known {
    explicit Known(std::string_view name) : Known(name, made) {}
    template <class Make> Known(std::string_view name, Make how) : name_(name)
    {
        if constexpr (std::is_base_of_v<Scene, T>)
            addScene(name, std::move(how));
        else
            addPanel(name, std::move(how));
    }
    ~Known() { forget(name_); }
    Known(const Known&) = delete;
    Known& operator=(const Known&) = delete;

private:
    static Ref<T> made([[maybe_unused]] const Value& with)
    {
        if constexpr (std::is_constructible_v<T, const Value&>)
            return make<T>(with);
        else if constexpr (std::is_constructible_v<T, Node*, const Value&>)
            return make<T>(current(), with);
        else if constexpr (std::is_constructible_v<T, Node*>)
            return make<T>(current());
        else
            return make<T>();
    }
    std::string name_;
};

} // namespace screens
