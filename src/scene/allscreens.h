// Makes every screen known by its name. A new one gets a line in the source.
#pragma once

void registerScreens(); // once
