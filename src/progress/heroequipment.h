// For scripted fights, which take a hero's gear off and give it back.
#pragma once

#include <cstdint>

void clearHeroEquipment(std::int64_t roleId);
void resumeHeroEquipment(std::int64_t roleId);
void resumeAllEquipment(); // whoever went without
