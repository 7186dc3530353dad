/*
 * Defines the shared settings object with the defaults from its header.
 */
#include "core/config.h"

CoreConfig gConfig;
