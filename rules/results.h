// What the server answers beside 0, wherever that has one sense for all commands.
#pragma once

constexpr int notKept = 9998; // its disk is full or cannot be written
