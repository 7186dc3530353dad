// What many screens do to their nodes.
#pragma once

#include "house.h"

#include "engine/scroll.h"

class richText;

void GRAY_MAKER_ALL(Node& node); // everything below it
void GRAY_CANCEL_All(Node& node); // and itself
void moveNodeToNewScene(Node& node);
void DO_LISTVIEW(ListView& list, std::size_t selected); // scrolls the item into sight

void SHOW_GOLDEN_NOT_ENOUGH();
void showGetRewardBox(const Value& list); // records with id and count

// A text in the lower middle of a screen, letter by letter.
richText& createFontForNode(Node& parent, std::string_view text, double interval, std::function<void()> done = {});

// Versions and the server's time in a corner, while MY_SHOW_SVN_VERSION is on.
void addGameInfoToScene(Node& scene);
void refreshServerTime(Node& scene);
