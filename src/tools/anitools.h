// Ready-made motions: panels that pop in, blows that jolt, boxes that fall and open.
#pragma once

#include "house.h"

void SCALE_OPEN(Node& node, std::function<void()> done = {});
void SCALE_CLOSE(Node& node, std::function<void()> done = {}); // the caller hides or removes it
void slideIn(Node& part, Vec2 from); // to its place
void AttackShake(Node& skeleton, bool mirrored);
void SHAKEING(std::string_view name, Node& node); // a row of the table `shake`
void addEffectBlur(Node& parent, std::function<void()> done = {}, Node* popup = nullptr); // the screen as it is, out of focus
void removeEffectBlur(Node& parent);
// A chest falls, opens, and shows what was won: [{id, count}, ...].
void dropAndOpenBox(const Value& rewards, const Value& heroesBefore = {});
