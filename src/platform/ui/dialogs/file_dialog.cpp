// The dialogs that open and save files: the desktop's own, or Qt's where the caller adds a page round it.

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QSplitter>
#include <QStandardPaths>
#include <QStorageInfo>
#include <QTreeView>
#include <QUrl>
#include <algorithm>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/modal.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/platform.h"
#include "texts/shared.h"

namespace {

constexpr char ItemClass[] = "FileDialogItem";
constexpr char EmptyPage[] = "VKWDlgEmptyPage";  // for a hook that brings no controls

// Run sets it to 0 at the start and to 1 when the caller's page can't be made. Both that and a
// cancelled dialog return 0, so this is what tells them apart.
int extended_error = 0;

// "Pictures|*.png;*.jpg|" -> "Pictures (*.png *.jpg)"
QStringList FiltersOf(std::u16string_view text) {
    QStringList filters;
    if (text.empty()) return filters;
    // The last character is itself the separator, whichever the caller uses. It is cut off first,
    // or the split would end in an empty part.
    const QStringList parts =
        QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()) - 1).split(QChar(text.back()));
    // Names and patterns come in pairs; a name left without patterns is dropped.
    for (int i = 0; i + 1 < parts.size(); i += 2) {
        QStringList patterns = parts[i + 1].split(u';', Qt::SkipEmptyParts);
        // Qt takes "*.*" literally and would hide files without a dot in their name.
        patterns.replaceInStrings(QStringLiteral("*.*"), QStringLiteral("*"));
        filters += QStringLiteral("%1 (%2)").arg(parts[i], patterns.join(u' '));
    }
    return filters;
}

// What follows the last dot of "Smith 2.5" or "J. Smith" is a part of the name.
bool HasExtension(const QString& path) {
    // "Smith 2.5" has the suffix "5", without a letter, and "J. Smith" has " Smith", with a space;
    // neither is an extension. That of "Smith.ged" is.
    const QString suffix = QFileInfo(path).suffix();
    return !suffix.contains(u' ') &&
           std::any_of(suffix.begin(), suffix.end(), [](QChar c) { return c.isLetter(); });
}

// Those that the user knows from the desktop's own dialogs.
QList<QUrl> Places() {
    QList<QUrl> places;
    const auto add = [&places](const QString& folder) {
        const QUrl place = QUrl::fromLocalFile(folder);
        // Folders that don't exist are left out, and so are repeats, since several of the standard
        // locations can be the same folder.
        if (QFileInfo(folder).isDir() && !places.contains(place)) places += place;
    };
    add(QDir::homePath());
    for (const auto place : {QStandardPaths::DocumentsLocation, QStandardPaths::PicturesLocation,
                             QStandardPaths::DesktopLocation, QStandardPaths::DownloadLocation})
        add(QStandardPaths::writableLocation(place));
    for (const QStorageInfo& disk : QStorageInfo::mountedVolumes())
        if (File_IsInRemovableMedia(disk.rootPath().toStdString() + '/')) add(disk.rootPath());
    return places += QUrl(QStringLiteral("file:"));  // all disks
}

// The dialog in two forms. As the desktop's own it is run by RunNative, which judges the choice
// after it has closed. As Qt's it stays open while accept judges, and can have a page round it.
// Both go through Accept, which writes the result into the caller's record; the record has to
// outlive the dialog.
class FileWidget : public QFileDialog {
  public:
    FileWidget(QWidget* owner, FileDialog& record, bool saves, bool native)
        : QFileDialog(owner), record_(record), saves_(saves), native_(native) {
        // Accept asks about overwriting itself, so Qt mustn't ask as well. setOptions replaces the
        // whole set, which is why the option for the native dialog is set after it.
        setOptions(DontConfirmOverwrite | HideNameFilterDetails);
        setOption(DontUseNativeDialog, !native);
        setAcceptMode(saves ? AcceptSave : AcceptOpen);
        // Names of files that don't exist have to get through as far as Accept, where the record's
        // flags decide about them.
        setFileMode(AnyFile);
        if (!record.title.empty()) setWindowTitle(QString::fromStdU16String(record.title));
        const QStringList filters = FiltersOf(record.filter);
        if (!filters.isEmpty()) {
            setNameFilters(filters);
            // filter_index counts from 1 and is kept within the list: with 3 filters 0 gives the
            // first and 9 the last.
            selectNameFilter(
                filters[std::clamp<int>(record.filter_index - 1, 0, static_cast<int>(filters.size()) - 1)]);
        }
        const QFileInfo first(QString::fromStdString(record.path));
        // The folder given wins over that in the path. With neither a folder nor an absolute path,
        // Qt's own starting folder stays.
        if (!record.folder.empty())
            setDirectory(QString::fromStdString(record.folder));
        else if (first.isAbsolute())
            setDirectory(first.path());
        if (!record.path.empty()) selectFile(first.fileName());
        // The name field is there only when Qt has built its own widgets, so finding it means that
        // the list and the sidebar can be set up, too.
        if (NameField()) {
            setSidebarUrls(Places());
            if (auto* parts = findChild<QSplitter*>(QStringLiteral("splitter"))) parts->setSizes({150, 610});
            FollowChoice();
        }
        resize(760, 480);
        if (const auto* files = findChild<QTreeView*>(QStringLiteral("treeView"))) {
            files->header()->hideSection(2);  // the type says less than the name
            files->header()->resizeSection(0, 320);
            files->header()->resizeSection(1, fontMetrics().averageCharWidth() * 12);
            files->header()->resizeSection(3, fontMetrics().averageCharWidth() * 26);
        }
    }

    // The caller's page lies under the dialog's own part and shows above and below it.
    void Surround(Window page) {
        page_ = page;
        size_ = Window_ClientRect(page);
        // The places are kept as they were made. resizeEvent reckons from these each time, so a
        // control that was squeezed gets its full size back when the dialog grows.
        for (const Window control : Window_Children(page))
            places_.emplace_back(control, Window_Record(control)->place);
        // The margins make room for the page. With a page 300 high and a place from 40 to 200, 40
        // are kept free above and 100 below. Without a place the whole height of the page goes
        // below, and split_ stays 0.
        int top = 0, bottom = size_.bottom;
        if (const Window place = Window_Item(page, FILEDLG_PLACE)) {
            const Rect own = Window_Record(place)->place;
            top = own.top, bottom = size_.bottom - own.bottom;
            Window_Hide(place);
        }
        split_ = top;
        const QMargins margins = layout()->contentsMargins();
        layout()->setContentsMargins(margins + QMargins(0, top, 0, bottom));
        // The page can ask for more width than the screen has, so the minimum and the size stop at
        // the largest window that fits.
        const Size room = Frame_LargestWindow();
        setMinimumWidth(std::min(std::max(minimumWidth(), size_.right), room.cx));
        // On a small screen the list of files gives way: the buttons have to be reached.
        if (auto* parts = findChild<QSplitter*>(QStringLiteral("splitter"))) parts->setMinimumHeight(60);
        resize(std::min(width(), room.cx), std::min(height(), room.cy));
        // The page covers the whole dialog, so it has to lie behind Qt's own widgets, or they
        // couldn't be seen or clicked.
        Window_Record(page)->frame->lower();
        Window_Show(page, SW_SHOWNOACTIVATE);
    }

    void accept() override {
        // For the desktop's dialog Qt only closes here; RunNative calls Accept afterwards.
        if (IsTheDesktops()) return QFileDialog::accept();
        // Opening a file may write beside it and then ask the user something. Meanwhile newer Qt would read
        // the folder again and again for a list that nobody looks at.
        auto* const files = findChild<QFileSystemModel*>();
        if (files) files->setOption(QFileSystemModel::DontWatchForChanges);
        CalledByQt([&] {
            // A refusal leaves the dialog open. QDialog's accept closes it without the checks that
            // QFileDialog's would make by its own rules.
            if (Accept()) QDialog::accept();
        });
        // Watching goes on again, because after a refusal the user is back at the list.
        if (files) files->setOption(QFileSystemModel::DontWatchForChanges, false);
    }

    // The desktop's dialog can't be kept open: after a refusal it comes again.
    bool RunNative() {
        // Where Qt has shown its own dialog instead, accept has already called Accept, and the
        // loop mustn't do it a second time; the first test sees to that.
        do {
            if (Modal_Run(*this, record_.owner) != Accepted) return false;
        } while (IsTheDesktops() && !Accept());
        return true;
    }

    // What is typed counts until something is picked in the list. Qt selects there, too, while a path is
    // typed: the folder that it has got to.
    QString Choice() const {
        const QLineEdit* name = NameField();
        // value(0) gives an empty path when nothing is selected.
        if (!name || picked_ || IsTheDesktops()) return selectedFiles().value(0);
        QString typed = name->text();
        // Only a "~" that stands alone or before a slash means the home folder; "~a.ged" is a file
        // name.
        if (typed == u'~' || typed.startsWith(u"~/")) typed.replace(0, 1, QDir::homePath());
        // A relative name belongs to the folder shown: "../a.ged" in "/data/trees" becomes
        // "/data/a.ged". Empty text stays empty, or it would turn into the folder itself.
        return typed.isEmpty() ? typed : QDir::cleanPath(directory().absoluteFilePath(typed));
    }

    void SetName(const QString& name) {
        // With the selection gone picked_ becomes false, so Choice takes the name set here and not
        // an earlier pick. The widgets have to be Qt's own.
        findChild<QAbstractItemView*>(QStringLiteral("treeView"))->selectionModel()->clearSelection();
        NameField()->setText(name);
    }

  protected:
    void resizeEvent(QResizeEvent* event) override {
        QFileDialog::resizeEvent(event);
        // Resizing begins in the constructor, before there is a page.
        if (!page_) return;
        CalledByQt([&] {
            Window_Move(page_, 0, 0, width(), height());
            constexpr int edge = 12;  // on a small screen the page is wider than the dialog
            // Controls below the split move down with the lower edge: one at 250 in a page 300
            // high goes to 250 + 480 - 300 = 430 in a dialog 480 high, still 50 from the edge.
            // They move left if they would stick out: at 600 and 200 wide in a width of 760, to
            // 760 - 12 - 200 = 548. Controls above the split keep their place and get narrower
            // instead.
            for (const auto& [control, place] : places_)
                if (place.top >= split_)
                    Window_MoveTo(control, std::min(place.left, std::max(0, width() - edge - place.width())),
                                  place.top + height() - size_.bottom);
                else
                    Window_Move(control, place.left, place.top,
                                std::min(place.width(), width() - edge - place.left), place.height());
        });
    }

  private:
    QLineEdit* NameField() const { return findChild<QLineEdit*>(QStringLiteral("fileNameEdit")); }

    // Not every desktop has a dialog: Qt shows its own then.
    bool IsTheDesktops() const { return native_ && testAttribute(Qt::WA_DontShowOnScreen); }

    void FollowChoice() {
        const auto* selection = findChild<QAbstractItemView*>(QStringLiteral("treeView"))->selectionModel();
        const auto follow = [this, selection] {
            // Both signals run the same test, so a pick in the list turns the flag on and typing
            // turns it off again.
            picked_ = selection->hasSelection() && !NameField()->hasFocus();
        };
        connect(selection, &QItemSelectionModel::selectionChanged, this, follow);
        connect(NameField(), &QLineEdit::textChanged, this, follow);
    }

    int Type() const {
        const auto* types = findChild<QComboBox*>(QStringLiteral("fileTypeCombo"));
        // The row counts from 0. When no type is current, the -1 becomes the first row.
        return std::max(
            0, types ? types->currentIndex() : static_cast<int>(nameFilters().indexOf(selectedNameFilter())));
    }

    // "Smith.ged" is a GEDCOM file, whatever type was chosen before.
    void ChooseTypeOf(const QString& path) {
        const QStringList types = nameFilters();
        const QString pattern = QStringLiteral("*.%1").arg(QFileInfo(path).suffix());
        const auto fits = [&](const QString& type) {
            // The pattern has to end at a space or a bracket, as FiltersOf writes them, so that
            // "*.ged" isn't found in "*.gedx".
            return type.contains(pattern + u' ', Qt::CaseInsensitive) ||
                   type.contains(pattern + u')', Qt::CaseInsensitive);
        };
        // Only when saving, and only when the chosen type doesn't list the extension already. If
        // no type does, the choice stays as it was.
        if (!saves_ || !HasExtension(path) || fits(types.value(Type()))) return;
        if (const auto type = std::ranges::find_if(types, fits); type != types.end()) {
            selectNameFilter(*type);
            record_.filter_index = static_cast<int>(type - types.begin()) + 1;
        }
    }

    // The desktop's dialog has closed by the time something is asked, so the question belongs to
    // the owner.
    Window Asker() { return native_ ? record_.owner : Widget_Record(this)->handle; }

    bool Refuse(int text, const QString& path) {
        MsgBox_StringId(Asker(), text, MB_OK | MB_ICONEXCLAMATION, {}, {path.toStdU16String()});
        return false;
    }

    // True when the choice stands and the dialog may end. The order counts: a folder is entered
    // first, then the name gets its final extension, then the flags are checked against that name,
    // and the page has the last word.
    bool Accept() {
        QString path = Choice();
        if (path.isEmpty()) return false;
        if (QFileInfo(path).isDir()) {
            setDirectory(path);
            // A typed folder has been entered now; left in the field, its name would be looked for
            // again inside that folder.
            if (NameField() && !picked_) NameField()->clear();
            return false;
        }
        // Set before ChooseTypeOf, which may put another type in its place.
        record_.filter_index = Type() + 1;
        ChooseTypeOf(path);
        // "Smith 2.5" becomes "Smith 2.5.ged" when the default is "ged". When opening, a file that
        // exists under the bare name is taken as it is.
        if (!HasExtension(path) && !record_.default_extension.empty() &&
            !(QFileInfo::exists(path) && !saves_))
            path += u'.' + QString::fromStdString(record_.default_extension);
        const QFileInfo file(path);
        if (record_.flags & OFN_PATHMUSTEXIST && !file.dir().exists())
            return Refuse(Text::FolderNotFound, file.path());
        if (record_.flags & OFN_FILEMUSTEXIST && !file.exists())
            return Refuse(Text::NoSuchFile, file.fileName());
        // The second button, No, is the default, so a hasty Enter doesn't replace a file.
        if (saves_ && record_.flags & OFN_OVERWRITEPROMPT && file.exists() &&
            MsgBox_StringId(Asker(), Text::AskReplaceFile, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2, {},
                            {file.fileName().toStdU16String()}) != IDYES)
            return false;
        // The page finds the new path in the record when it is asked. If it answers 1 the old path
        // comes back and the dialog stays.
        const std::string before = std::exchange(record_.path, path.toStdString());
        if (page_ && Window_SendMessage(page_, FILEDLG_ACCEPT, 0, AsParam(&record_)) == 1) {
            record_.path = before;
            return false;
        }
        return true;
    }

    // The caller's own record, changed while the dialog is open. Run puts the old content back
    // when Qt's form is cancelled.
    FileDialog& record_;
    const bool saves_, native_;
    bool picked_ = false;  // in the list, since the last name was typed
    Window page_ = nullptr;
    // The page's size when it was made, the measure for the places below.
    Rect size_;
    int split_ = 0;  // controls below it keep their distance from the lower edge
    std::vector<std::pair<Window, Rect>> places_;
};

// ---- the dialog and its controls as windows ----

LResult Dialog_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The cast holds because Run gives this procedure only to the window of a FileWidget.
    auto* dialog = static_cast<FileWidget*>(Widget_As<QWidget>(window));
    if (!dialog) return 0;
    switch (message) {
        case WM_COMMAND:
            // A page can press the dialog's buttons by command; accept makes the same checks as a
            // click.
            if (LoWord(wParam) == FILEDLG_OK) CallQt([&] { dialog->accept(); });
            if (LoWord(wParam) == FILEDLG_CANCEL) CallQt([&] { dialog->reject(); });
            return 0;
        case WM_NEXTDLGCTL:
            // wParam is a window only when lParam isn't 0. The other form, a step to the next or
            // previous control, does nothing here.
            if (auto* to = lParam ? Widget_As<QWidget>(reinterpret_cast<Window>(wParam)) : nullptr) {
                to->setFocus();
                if (auto* edit = qobject_cast<QLineEdit*>(to)) edit->selectAll();
            }
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

// Texts of buttons and labels go through the dialog, which would write over them.
LResult Item_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Lets the caller's page treat Qt's widgets like ordinary controls, by messages. Those for a
    // combo box fail with CB_ERR on other widgets.
    auto* widget = Widget_As<QWidget>(window);
    if (!widget) return 0;
    auto* combo = qobject_cast<QComboBox*>(widget);
    auto* edit = qobject_cast<QLineEdit*>(widget);
    switch (message) {
        case WM_SETTEXT: {
            const QString text = QString::fromStdU16String(*FromParam<const std::u16string>(lParam));
            auto* dialog = static_cast<FileWidget*>(widget->window());
            CallQt([&] {
                // Other ids change only the text kept in the window's record, by the default
                // procedure below.
                switch (Window_Id(window)) {
                    case FILEDLG_OK: dialog->setLabelText(QFileDialog::Accept, text); break;
                    case FILEDLG_CANCEL: dialog->setLabelText(QFileDialog::Reject, text); break;
                    case FILEDLG_TYPES_LABEL: dialog->setLabelText(QFileDialog::FileType, text); break;
                    case FILEDLG_NAME: dialog->SetName(text); break;
                }
            });
            return Window_DefProc(window, message, wParam, lParam);
        }
        case WM_GETTEXT:
            // The user changes the widget's text without the record knowing, so it is fetched at
            // the moment of asking; the default procedure then answers from the record.
            if (edit) Window_Record(window)->text = edit->text().toStdU16String();
            if (combo) Window_Record(window)->text = combo->currentText().toStdU16String();
            break;
        case WM_ENABLE: widget->setEnabled(wParam); return 0;
        case CB_GETITEMHEIGHT: return combo ? combo->fontMetrics().height() : CB_ERR;
        case CB_GETCOUNT: return combo ? combo->count() : CB_ERR;
        case CB_GETLBTEXT:
            if (!combo || static_cast<int>(wParam) >= combo->count()) return CB_ERR;
            *FromParam<std::u16string>(lParam) = combo->itemText(static_cast<int>(wParam)).toStdU16String();
            return 1;
        case CB_GETCURSEL: return combo ? combo->currentIndex() : CB_ERR;
        case CB_SETCURSEL:
            if (!combo) return CB_ERR;
            CallQt([&] { combo->setCurrentIndex(static_cast<int>(wParam)); });
            // Answers with the row that is current afterwards, which needn't be the one asked for.
            return combo->currentIndex();
        case BM_CLICK:
            if (auto* button = qobject_cast<QAbstractButton*>(widget)) CallQt([&] { button->click(); });
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

void AdoptItems(FileWidget& dialog, Window window) {
    const auto adopt = [&](QWidget* widget, int id) {
        // Widgets that this dialog lacks are passed over. The mark native_input is what the focus
        // handler in Run goes by.
        if (widget) Window_Record(Control_Adopt(window, widget, ItemClass, id))->native_input = true;
    };
    adopt(dialog.findChild<QLineEdit*>(QStringLiteral("fileNameEdit")), FILEDLG_NAME);
    adopt(dialog.findChild<QComboBox*>(QStringLiteral("fileTypeCombo")), FILEDLG_TYPES);
    adopt(dialog.findChild<QLabel*>(QStringLiteral("fileTypeLabel")), FILEDLG_TYPES_LABEL);
    const auto* buttons = dialog.findChild<QDialogButtonBox*>(QStringLiteral("buttonBox"));
    // Buttons are told apart by role, not by text: the one that rejects is Cancel, and others
    // count as OK.
    for (QAbstractButton* button : buttons ? buttons->buttons() : QList<QAbstractButton*>())
        adopt(button,
              buttons->buttonRole(button) == QDialogButtonBox::RejectRole ? FILEDLG_CANCEL : FILEDLG_OK);
}

int Run(FileDialog& record, bool saves) {
    // A static, so the class is registered once, at the first dialog.
    static const bool registered = RegisterClass({.name = ItemClass, .procedure = Item_WndProc}) != 0;
    static_cast<void>(registered);
    extended_error = 0;
    // A copy of the whole record, to undo what the dialog and the page have written if the user
    // cancels.
    const FileDialog before = record;
    const WindowRecord* owner = Window_Record(Window_TopLevel(record.owner));
    // The scripted user has hands only for Qt's.
    const bool native = !record.hook && record.template_name.empty() && !Ui_ScriptedUser().IsActive();
    FileWidget dialog(owner ? owner->frame.data() : nullptr, record, saves, native);
    if (native) return dialog.RunNative();
    bool finished = false;
    QObject::connect(&dialog, &QDialog::finished, &dialog, [&] {
        finished = true;
        // The loop below may be waiting for a message; without a wake-up it wouldn't look at
        // finished.
        Queue_Wake();
    });
    {
        // Shown only once the page and the signals are in place. The block makes this window end
        // before kept exceptions are raised and the result is read.
        QtDialogWindow window(dialog, record.owner, QtDialogWindow::ShowLater);
        Window_SetProcedure(window.window(), Dialog_WndProc);
        Window page = nullptr;
        // page is captured by reference, because it is made only after these connections.
        const auto tell = [&](int id, int notification) {
            CalledByQt([&] { Window_SendCommand(page, id, notification, Window_Item(window.window(), id)); });
        };
        auto* types = dialog.findChild<QComboBox*>(QStringLiteral("fileTypeCombo"));
        QObject::connect(types, &QComboBox::currentIndexChanged, &dialog, [&](int row) {
            // The record comes first, so that the page already finds the new type there when it is
            // told.
            record.filter_index = row + 1;
            tell(FILEDLG_TYPES, CBN_SELCHANGE);
        });
        QObject::connect(&dialog, &QFileDialog::currentChanged, &dialog,
                         [&] { tell(FILEDLG_NAME, EN_CHANGE); });
        QObject::connect(dialog.findChild<QLineEdit*>(QStringLiteral("fileNameEdit")), &QLineEdit::textEdited,
                         &dialog, [&] { tell(FILEDLG_NAME, EN_CHANGE); });
        AdoptItems(dialog, window.window());
        if (record.hook || !record.template_name.empty()) {
            // The record travels along as the creation parameter, so the hook can reach it from
            // the start.
            page = VkwDlg_Create(record.template_name.empty() ? EmptyPage : record.template_name,
                                 window.window(), record.hook, AsParam(&record));
            if (!page) {
                extended_error = 1;
                return 0;
            }
            dialog.Surround(page);
            // Tab goes on from the page to the dialog's own part: Qt's way.
            Window_Record(page)->dialog = nullptr;
        }
        QObject::connect(qApp, &QApplication::focusChanged, &dialog, [&](QWidget*, QWidget* now) {
            // Focus that goes to another window, or to nothing, is ignored.
            const WindowRecord* record = now && now->window() == &dialog ? Widget_Record(now) : nullptr;
            if (record)
                CalledByQt([&] { Focus_Set(record->native_input ? window.window() : record->handle); });
        });
        window.show();
        Modal_Loop([&] { return finished; });
        // The page goes while the window that holds it is still there.
        Window_Destroy(page);
    }
    Exception_RaiseKept();
    if (dialog.result() == QDialog::Accepted) return 1;
    // After a cancel the caller finds its record as it was, even if types were changed or names
    // tried.
    record = before;
    return 0;
}

}  // namespace

int GetOpenFileName(FileDialog& dialog) { return Run(dialog, false); }
int GetSaveFileName(FileDialog& dialog) { return Run(dialog, true); }
std::string FileDialog_GetPath(Window dialog) {
    // For a page that wants to know the choice while the dialog is open. The path is as chosen,
    // before Accept adds a default extension, and empty when the window isn't such a dialog.
    const auto* const widget = Widget_As<FileWidget>(dialog);
    return widget ? widget->Choice().toStdString() : "";
}
int CommDlgExtendedError() { return extended_error; }
