#include "scene/battle/item/itembase.h"

#include "scene/battle/battlebase.h"

void itemBase::initDataBySkill(const SkillRef& row) {}
void itemBase::play(std::string_view animation, bool loop) {}
void itemBase::setTimeScale(double scale) {}
void itemBase::Pause() {}
void itemBase::Resume() {}
void itemBase::FadeRemove(double seconds) {}
void itemBase::playDeadEffect() {}
void itemBase::removeParticle() {}
void itemBase::update(double dt) {}
void itemBase::onEnter() {}
void itemBase::onAnimationComplete(const std::string& animation) {}
itemBase::itemBase(roleBase*, std::string_view) {}
