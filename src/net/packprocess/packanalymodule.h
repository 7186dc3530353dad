// Brings each packet to the one function that takes its command, before any screen sees it. It
// runs whatever the packet's result is; what depends on success tests it.
#pragma once

#include "house.h"

#include <functional>

enum Command : int; // rules/commands.h
using ReceiveHandler = std::function<void(const Value& packet)>;

// The later registration of a command replaces the earlier one.
void onReceive(Command command, ReceiveHandler handler);
bool analyPack(const Value& packet); // whether somebody took it

// All modules of receive/, in their order. Once.
void registerReceiveModules();
