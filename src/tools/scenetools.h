// Functions that many screens need for their nodes.
#pragma once

#include "enginenames.h"

#include "engine/scroll.h"

class richText;

void GRAY_MAKER_ALL(Node& node); // makes all descendants of the node grey
void GRAY_CANCEL_All(Node& node); // removes the grey from the node and all its descendants
void moveNodeToNewScene(Node& node);
void DO_LISTVIEW(ListView& list, std::size_t selected); // scrolls a horizontal list until this item is fully visible

void SHOW_GOLDEN_NOT_ENOUGH();
void showGetRewardBox(const Value& list); // `list`: records with id and count

// Shows a text in the lower middle of a screen. It appears letter by letter, with `interval` seconds between two
// letters.
richText& createFontForNode(Node& parent, std::string_view text, double interval, std::function<void()> done = {});

// These functions show versions and the server's time in the corners of a screen, if MY_SHOW_SVN_VERSION is set.
void addGameInfoToScene(Node& scene);
void refreshServerTime(Node& scene);
