/*
 * Asks for a colour with Qt's own dialog, modal to the owner's top-level window, and hands back
 * the colour passed in unless the user accepts.
 */
#include <QColorDialog>

#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/widget.h"

ColorRef ChooseColor(Window owner, ColorRef color) {
    const WindowRecord* record = Window_Record(Window_TopLevel(owner));
    QColorDialog dialog(ToQt(color), record ? record->frame.data() : nullptr);
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    return Modal_Run(dialog, owner) == QDialog::Accepted ? FromQt(dialog.selectedColor()) : color;
}
