// The progress box of long jobs: what is being done, how far, and Stop.

#include <QDialog>
#include <QDialogButtonBox>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/internal/modal.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"
#include "texts/platform.h"

namespace {

// Stop doesn't end the job by itself: it raises a flag, which the job gets as the result of its
// show call.
class ProgressDialog : public QDialog {
  public:
    explicit ProgressDialog(QWidget* parent) : QDialog(parent) {
        setWindowTitle(QString::fromStdU16String(Vkw_GetAppName()));
        auto* layout = new QVBoxLayout(this);
        layout->setSpacing(12);
        layout->setContentsMargins(18, 16, 18, 14);
        // Room for about 52 characters, with longer texts wrapped, keeps the box from changing its
        // width at each new label.
        label_.setMinimumWidth(fontMetrics().averageCharWidth() * 52);
        label_.setWordWrap(true);
        layout->addWidget(&label_);
        bar_.setRange(0, 100);
        layout->addWidget(&bar_);
        auto* buttons = new QDialogButtonBox(this);
        // reject is virtual, so the click runs the override below.
        connect(buttons->addButton(QString::fromStdU16String(String_Load(Text::StopButton)),
                                   QDialogButtonBox::RejectRole),
                &QPushButton::clicked, this, &QDialog::reject);
        layout->addWidget(buttons);
    }

    void Show(int label, int percent) {
        // text_ keeps the label's id, so a call that only moves the bar loads no text.
        if (label != text_) label_.setText(QString::fromStdU16String(String_Load(text_ = label)));
        bar_.setValue(percent);
    }

    // QDialog's own version would hide the box while the job still runs.
    void reject() override { stopped = true; }  // Stop, Esc and the close box; the job closes the box

    bool stopped = false;

  private:
    // Members, though the dialog is their parent: they are destroyed before the QDialog part,
    // which then no longer has them to delete.
    QLabel label_;
    QProgressBar bar_;
    int text_ = 0;
};

// The order of the members matters: window is built on dialog and must be gone before it.
struct Shown {
    explicit Shown(WindowRecord* owner)
        : dialog(owner ? owner->frame.data() : nullptr), window(dialog, owner ? owner->handle : nullptr) {}
    ProgressDialog dialog;
    QtDialogWindow window;
};
std::unique_ptr<Shown> shown;

}  // namespace

void ProgressBox_Initialize() {
    WaitBox_SetWindow({
        .show =
            [](int label, int percent) {
                if (!shown)
                    shown = std::make_unique<Shown>(
                        Window_Record(Window_Active() ? Window_Active() : GlobalWnd()));
                shown->dialog.Show(label, percent);
                // Lets a click on Stop arrive during the job. The box may be closed in here too,
                // hence the second test of shown below.
                Queue_ServeBusy();
                Ui_ScriptedUser().OnBusy();
                return Session_IsTerminating() || (shown && shown->dialog.stopped);
            },
        .close = [] { shown.reset(); },
        .pump =
            [] {
                Queue_ServeBusy();
                Ui_ScriptedUser().OnBusy();
            },
    });
}
