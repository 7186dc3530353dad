// Creates texts from the descriptions in tables.
#pragma once

#include "enginenames.h"

#include "data/datadefine.h"
#include "engine/rich_text.h"

// Creates a text from a description: {cfg: {font, size}, element: [{type, color, opacity, text, img}]}. An element of
// type 0 is a text, of type 1 a picture.
Ref<RichText> FormatRichText(const Value& description, double width, double height, double size = 0);
// Splits the text at "/". The part after the last "/" is ignored.
std::vector<std::string> ParseMessageStringToTable(std::string_view text);
void textAddOutLine(Label& label, Colour colour = {0, 0, 0}, double width = 2);
// Returns "3/5", or "3/∞" if `maximum` is at least `limit`.
std::string craeteFormatPercentString(const Value& current, const Value& maximum,
    double limit = NUMBER_UNLIMITED_TYPE::DEFAULT);
