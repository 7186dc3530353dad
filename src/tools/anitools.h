// Animations for panels, hits and chests with rewards.
#pragma once

#include "enginenames.h"

void SCALE_OPEN(Node& node, std::function<void()> done = {});
// Only plays the sound of a closing panel and calls `done`. There is no animation, and the caller has to hide or remove
// the node.
void SCALE_CLOSE(Node& node, std::function<void()> done = {});
void slideIn(Node& part, Vec2 from); // `from`: where the part starts, relative to its final position
void AttackShake(Node& skeleton, bool mirrored);
void SHAKEING(std::string_view name, Node& node); // `name`: a row of the table `shake`
// Covers `parent` with a blurred copy of the current screen. `popup` is moved in front of this copy.
void addEffectBlur(Node& parent, std::function<void()> done = {}, Node* popup = nullptr);
void removeEffectBlur(Node& parent);
// Shows a chest that falls down and opens, and then the rewards in it: [{id, count}, ...]. `heroesBefore`: the number
// of heroes that the player had before, so that a new hero can be recognised.
void dropAndOpenBox(const Value& rewards, const Value& heroesBefore = {});
