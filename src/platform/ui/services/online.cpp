#include "platform/ui/services/online.h"

#include <QStandardPaths>

namespace {

bool submitted_online = false;

}  // namespace

bool Online_Initialize() { return !QStandardPaths::findExecutable(QStringLiteral("xdg-open")).isEmpty(); }
void Online_Close() { submitted_online = false; }

void Online_SetSubmittedOnline(bool submitted) { submitted_online = submitted; }
bool Online_SubmittedOnline() { return submitted_online; }
