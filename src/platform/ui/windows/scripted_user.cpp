/*
 * Keeps a pointer to the current ScriptedUser, which must outlive its use.
 */
#include "platform/ui/internal/scripted_user.h"

namespace {

ScriptedUser nobody;
ScriptedUser* present = &nobody;

}  // namespace

ScriptedUser& Ui_ScriptedUser() { return *present; }

void Ui_SetScriptedUser(ScriptedUser& user) { present = &user; }
