// Each registers the commands of one area of the game.
#pragma once

void recComAnalyPack();            // currencies, heroes, items: whatever changes at any time
void recLoginAnalyPack();          // from a connected socket to a selected role
void recMallAnalyPack();           // payments, cards and the shops
void recZaiXianJiangLiAnalyPack(); // rewards for being online and active
void recShiLianAnalyPack();        // trials
void recHuanJingAnalyPack();       // dreamland
void recRoleGrowAnalyPack();       // growth of the main role and the heroes
void recActivePack();              // activities
void recUnionPack();               // guilds
void recJewelPack();               // the forge
void recDragonTemple();
void recArchaeologyPack();
void recWorldBossPack();
void recFriendsPack();
void recMailPack();
void recChatDataAnalyPack();
