#include "scene/battle/battlebase.h"

double getCFValueByKey(const roleBase*, const TriggerRow&, const battle::Scaled&) { return {}; }
TriggerResultRecord cfCheck(const TriggerCallRecord&) { return {}; }
