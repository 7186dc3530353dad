// Each command has one handler, which receives the packets of this command before any screen does. Handlers are also
// called for packets that report a failure, so they have to check the result themselves.
#pragma once

#include "enginenames.h"

#include <functional>

enum Command : int; // rules/commands.h
using ReceiveHandler = std::function<void(const Value& packet)>;

// Sets the handler of a command. Throws a std::logic_error if the command already has one.
void onReceive(Command command, ReceiveHandler handler);
bool analyPack(const Value& packet); // calls the packet's handler; returns false if its command has none

// Registers all handlers for server messages that are defined in the folder receive/. Only the first call does this.
// The function is noexcept, so that the program ends at once if a command has two handlers. Otherwise, the error would
// only be logged, and the client would stay on the loading screen.
void registerReceiveModules() noexcept;
