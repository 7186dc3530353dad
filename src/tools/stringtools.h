// Texts as tables describe them.
#pragma once

#include "house.h"

#include "data/datadefine.h"
#include "engine/rich_text.h"

// A table's description {cfg: {font, size}, element: [{type: 0 text or 1 picture, color, opacity, text, img}]}.
Ref<RichText> FormatRichText(const Value& description, double width, double height, double size = 0);
std::vector<std::string> ParseMessageStringToTable(std::string_view text); // the pieces that end with "/"
void textAddOutLine(Label& label, Colour colour = {0, 0, 0}, double width = 2);
// "3/5", or "3/∞" for a most that is as good as none.
std::string craeteFormatPercentString(const Value& current, const Value& most, double limit = NUMBER_UNLIMITED_TYPE::DEFAULT);
