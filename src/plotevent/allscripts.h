// Registers every plot script, by the path that tables and other code have for it.
#pragma once

void registerPlots();
