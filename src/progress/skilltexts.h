// Descriptions of skills, and the words that are coloured in descriptions of skills and talents. The texts in the table
// `skill` have placeholders: "@" for a number, "#" for the cooldown.
#pragma once

#include "common/richtext.h"

// Returns a skill's description with all numbers filled in, for a fighter with these values for attack and spell power.
// `shortText`: the short description, if the skill has one.
std::string skillText(const Value& skill, double attack, double spell, bool shortText = false);
// Returns a skill's description as a text box, in which the keywords are coloured.
Ref<richText> getSkillDescById(const Value& skillId, double attack, double spell, double fontSize, Size size,
    const richText::Keywords& keywords = {}, bool shortText = false);
// Returns the words in this table, with the colours in which texts show them.
const richText::Keywords& colouredWords(std::string_view table);

// Returns the numbers that replace each "@" in a skill's text, for a hero who has learnt the skill up to `level`. For
// the text of an additional effect, `share` is the effect's part of the skill's damage.
std::vector<std::string> learntSkillNumbers(const Value& skill, std::string_view text, double level, double attack,
    double spell, double share = 1);
std::string skillCoolDown(const Value& skill, double level); // returns the seconds that replace "#"
