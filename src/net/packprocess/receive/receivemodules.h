// Each registers the commands of one area of the game.
#pragma once

void recComAnalyPack();   // currencies, heroes, items, friends: whatever changes at any time
void recLoginAnalyPack(); // from a connected socket to a selected role
