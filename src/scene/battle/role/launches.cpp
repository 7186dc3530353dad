#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

void roleBase::callInfoMornitor(double dt, std::vector<LaunchRecord>& list) {}
void roleBase::callRoleMornitor(double dt) {}
int getBuffType(std::int64_t) { return {}; }
