// Each function sets the packet handlers of one area of the game.
#pragma once

void recComAnalyPack();            // currencies, heroes, items and other data that can change on any screen
void recLoginAnalyPack();          // the sign-in, from a new connection to a selected role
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
