/*
 * Supplies driver hooks that do nothing and answer false throughout.
 */
#include "platform/ui/internal/driver.h"
void Driver_Start() {}
bool Driver_OnIdle() { return false; }
bool Driver_IsActive() { return false; }
