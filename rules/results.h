// Result codes with which the server replies to requests. These have the same meaning for all commands. 0 is success.
#pragma once

constexpr int notSaved = 9998; // the server could not save the change, because its disk is full or not writable
