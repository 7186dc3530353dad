// Takes off a hero's equipment for a scripted fight, and puts it on again afterwards.
#pragma once

#include <cstdint>

void clearHeroEquipment(std::int64_t roleId);
void resumeHeroEquipment(std::int64_t roleId);
void resumeAllEquipment(); // puts on the equipment of all heroes again
