// Qt's own dialogs (files, printers, colours, message boxes) as windows of ours: with a handle, an owner that
// takes no input, and our message loop.

#include "platform/ui/internal/modal.h"

#include <QAbstractButton>
#include <QDialog>
#include <QDialogButtonBox>

#include "platform/ui/internal/windows.h"

// Gives a Qt dialog a window record and keeps its owners from taking input meanwhile. Modal_Run
// builds a QtDialogWindow, whose ModalScope disables the owners first, and runs Modal_Loop until
// the dialog's finished signal sets a flag.
ModalScope::ModalScope(Window owner) {
    for (Window window = Window_TopLevel(owner); window; window = Window_Parent(window)) {
        // Windows that were already disabled are not noted, so release does not enable what
        // another scope still holds.
        if (!Window_IsEnabled(window)) continue;
        Window_Enable(window, false);
        disabled_.push_back(window);
    }
}

void ModalScope::release() {
    // Empties the list first, so the destructor does nothing after an explicit release.
    for (const Window window : std::exchange(disabled_, {})) Window_Enable(window, true);
}

ModalScope::~ModalScope() {
    EvenWhenFailing([&] { release(); });
}

QtDialogWindow::QtDialogWindow(QDialog& dialog, Window owner, Showing showing)
    : dialog_(dialog), modal_(owner) {
    static const ClassRecord* type = [] {
        RegisterClass({.name = "QtDialog"});
        return Class_Find("QtDialog");
    }();
    auto* record = new WindowRecord;
    record->type = type;
    record->procedure = type->description.procedure;
    record->style = WS_POPUP | WS_CAPTION | WS_VISIBLE;
    record->owner = Window_Record(Window_TopLevel(owner));
    record->native_input = true;
    record->widget = record->frame = &dialog;
    record->text = dialog.windowTitle().toStdU16String();
    Record_Add(record);
    Record_BindWidget(&dialog, record);
    window_ = record->handle;
    // Our own dialogs have none either.
    for (QDialogButtonBox* box : dialog.findChildren<QDialogButtonBox*>())
        for (QAbstractButton* button : box->buttons()) button->setIcon({});
    dialog.setWindowModality(Qt::ApplicationModal);
    if (showing == ShowNow) show();
}

void QtDialogWindow::show() {
    CallQt([&] { dialog_.show(); });
    Focus_Activate(Window_Record(window_));
}

QtDialogWindow::~QtDialogWindow() {
    EvenWhenFailing([&] {
        // Before the window is destroyed, so that the owners can take input again by then.
        modal_.release();
        Window_Destroy(window_);
    });
}

int Modal_Run(QDialog& dialog, Window owner) {
    bool finished = false;
    QObject::connect(&dialog, &QDialog::finished, &dialog, [&] {
        finished = true;
        // The flag alone would not end a loop that is waiting for a message.
        Queue_Wake();
    });
    {
        QtDialogWindow window(dialog, owner);
        Modal_Loop([&] { return finished; });
    }
    // Only after the block, when the dialog's window is gone and the owners are enabled.
    Exception_RaiseKept();
    return dialog.result();
}
