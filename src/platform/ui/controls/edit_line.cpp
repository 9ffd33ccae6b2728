// The text field of one line.

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QDropEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>

#include "platform/ui/internal/edit_field.h"

namespace {

// What comes from elsewhere may have line ends, and blanks that look like any other; a name copied with its
// line must not keep them.
QString OneLine(QString text) {
    // The pair must become one line end first, or "a\r\nb" would get two blanks instead of one.
    text.replace(QStringLiteral("\r\n"), QStringLiteral("\n"));
    for (QChar& c : text)
        if (c == u'\n' || c == u'\r' || c == QChar::LineSeparator || c == QChar::ParagraphSeparator)
            c = u'\n';
        else if (c == QChar::Nbsp)
            c = u' ';
    while (text.endsWith(u'\n')) text.chop(1);
    // Line ends at the close are already gone, so "Name\r\n" gives "Name" without a blank behind
    // it.
    return Edit_Composed(text.replace(u'\n', u' '));
}

// A QLineEdit that takes pasting, dropping, focus and overlong input out of Qt's hands.
// LineField's constructor fills in the window and both callbacks; they must be there before events
// arrive, since the handlers call them unchecked.
class LineWidget : public QLineEdit {
  public:
    using QLineEdit::QLineEdit;

    Window window = nullptr;
    std::function<void(const QString&)> on_too_long;
    std::function<void()> on_composed;
    bool composing = false;  // an input method shows what isn't finished

    void PasteFrom(QClipboard::Mode mode) {
        // If the text doesn't fit, HasRoomFor has already passed it to `on_too_long`, and nothing
        // is inserted here.
        if (const QString text = OneLine(QApplication::clipboard()->text(mode)); HasRoomFor(text))
            insert(text);
    }
    void ShowCaret(bool on) {
        // Whoever comes back from another program types over what he had selected.
        const bool program_left = !on && !Window_Active();
        // The event goes straight to QLineEdit's handlers, because the overrides below only
        // repaint. With the active-window reason QLineEdit keeps its selection; with the other it
        // drops it.
        QFocusEvent event(on ? QEvent::FocusIn : QEvent::FocusOut,
                          program_left ? Qt::ActiveWindowFocusReason : Qt::OtherFocusReason);
        on ? QLineEdit::focusInEvent(&event) : QLineEdit::focusOutEvent(&event);
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        // Colours are taken before the base class paints, so a field that has become read-only
        // shows its new ones in the same paint.
        Control_TakeColors(window, *this, isReadOnly() || !isEnabled() ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
        QLineEdit::paintEvent(event);
    }

    // The caret follows WM_SETFOCUS and WM_KILLFOCUS.
    void focusInEvent(QFocusEvent*) override { update(); }
    void focusOutEvent(QFocusEvent*) override { update(); }
    // Keeps Qt from moving the focus at Tab.
    bool focusNextPrevChild(bool) override { return false; }

    // A letter of two UTF-16 units is refused whole when only one unit is free. A single unit
    // always passes that test, even with no room, and QLineEdit then rejects it by itself. Enter
    // is swallowed here.
    void keyPressEvent(QKeyEvent* event) override {
        if (event->matches(QKeySequence::Paste)) {
            if (!isReadOnly()) PasteFrom(QClipboard::Clipboard);
        } else if (event->text().size() > std::max<qsizetype>(Room(), 1) && !isReadOnly()) {
            emit inputRejected();  // Qt would put in half of a rare letter
        } else if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) {
            QLineEdit::keyPressEvent(event);
        }
    }

    void inputMethodEvent(QInputMethodEvent* event) override {
        // Set before the base class runs, because the text may change in there and changed() looks
        // at this flag. Held-back news goes out only afterwards, when a listener may set another
        // text.
        composing = !event->preeditString().isEmpty();
        QLineEdit::inputMethodEvent(event);
        if (!composing) on_composed();
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() == Qt::MiddleButton && QApplication::clipboard()->supportsSelection()) {
            if (isReadOnly()) return;
            // Puts the caret under the mouse and drops the selection, so the text is added there
            // and replaces nothing.
            setCursorPosition(cursorPositionAt(event->pos()));
            PasteFrom(QClipboard::Selection);
        } else {
            QLineEdit::mouseReleaseEvent(event);
        }
    }

    void dropEvent(QDropEvent* event) override {
        // The event's own data can't be altered, so a second event carries the text as one line to
        // QLineEdit, and its outcome is copied back for the source of the drag to see.
        QMimeData one_line;
        one_line.setText(OneLine(event->mimeData()->text()));
        // Text dragged within the field needs no room check, as it is already counted in the
        // length.
        if (event->source() != this && !HasRoomFor(one_line.text())) {
            event->setDropAction(Qt::CopyAction);  // else it would be gone where it came from
            return event->accept();
        }
        QDropEvent drop(event->position(), event->possibleActions(), &one_line, event->buttons(),
                        event->modifiers());
        drop.setDropAction(event->dropAction());
        QLineEdit::dropEvent(&drop);
        event->setDropAction(drop.dropAction());
        event->setAccepted(drop.isAccepted());
        Edit_LeaveFiles(*event);
    }

    void contextMenuEvent(QContextMenuEvent* event) override {
        QMenu* menu = createStandardContextMenu();
        const QString paste_key =
            u'\t' + QKeySequence(QKeySequence::Paste).toString(QKeySequence::NativeText);
        for (QAction* action : menu->actions()) {
            // The entry is found by the shortcut at the end of its text, which doesn't depend on
            // the language of its name.
            if (!action->text().endsWith(paste_key)) continue;
            // Qt's own paste would cut at the limit and keep line ends out of OneLine's reach, so
            // its connection is replaced.
            action->disconnect(this);
            connect(action, &QAction::triggered, this, [this] { PasteFrom(QClipboard::Clipboard); });
        }
        // popup() returns at once, so the menu has to outlive this function and delete itself on
        // closing.
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->popup(event->globalPos());
    }

  private:
    // Selected text is about to be replaced and counts as free: a maximum of 10, 8 characters and
    // 3 selected leave 5.
    qsizetype Room() const { return maxLength() - text().size() + selectedText().size(); }
    bool HasRoomFor(const QString& text) {
        const bool has_room = text.size() <= Room();
        if (!has_room) on_too_long(text);
        return has_room;
    }
};

// Where no limit was set. A whole report that is pasted into one line by mistake would hold up the program
// for seconds.
constexpr int kMostTyped = 32767;

class LineField : public EditField {
  public:
    LineField(WindowRecord& record, LineWidget* widget) : EditField(record), widget_(widget) {
        widget->window = record.handle;
        const unsigned align = record.style & (ES_CENTER | ES_RIGHT);
        widget->setAlignment(align == ES_CENTER  ? Qt::AlignHCenter
                             : align == ES_RIGHT ? Qt::AlignRight
                                                 : Qt::AlignLeft);
        widget->setFrame(record.style & WS_BORDER);
        widget->setReadOnly(record.style & ES_READONLY);
        // The maximum comes before the text, which QLineEdit would otherwise cut. The signals are
        // connected further down, so the first text is reported to nobody.
        widget->setMaxLength(std::max(limit_, static_cast<int>(record.text.size())));
        widget->setText(QString::fromStdU16String(record.text));
        widget->home(false);
        // Qt sends textChanged for every change and textEdited only for the user's. `typed_only`
        // picks one of them, so that typing isn't reported twice.
        QObject::connect(widget, &QLineEdit::textChanged, widget, [this] {
            if (!typed_only) changed();
        });
        QObject::connect(widget, &QLineEdit::textEdited, widget, [this] {
            shrinkToLimit();
            if (typed_only) changed();
        });
        widget->on_composed = [this] {
            // However often the text changed while composing, one report follows.
            if (std::exchange(changed_while_composing_, false)) textChanged();
        };
        QObject::connect(widget, &QLineEdit::inputRejected, widget, [this] { textCut(); });
        widget->on_too_long = [this](const QString& text) { offerPart(text); };
    }

    QString text() const override { return widget_->text(); }
    int length() const override { return static_cast<int>(widget_->text().size()); }
    void setText(const QString& text) override {
        makeRoom(static_cast<int>(text.size()));
        widget_->setText(text);
        widget_->home(false);  // a long text shows its beginning
    }
    TextRange selection() const override {
        // Without a selection QLineEdit has no selection start to give, so the caret serves as
        // both ends.
        if (!widget_->hasSelectedText()) return {widget_->cursorPosition(), widget_->cursorPosition()};
        return {widget_->selectionStart(), widget_->selectionEnd()};
    }
    void select(int start, int end) override {
        // A start behind the end gives a negative length, which leaves the caret in front: 5 and 3
        // select 3 to 5 with the caret at 3.
        if (start == end)
            widget_->setCursorPosition(start);
        else
            widget_->setSelection(start, end - start);
    }
    void insert(const QString& text, bool can_undo) override {
        const TextRange range = selection();
        // Counts the length as it will be: 8 characters, 3 of them replaced by 4, need 9.
        makeRoom(length() - (range.end - range.start) + static_cast<int>(text.size()));
        widget_->insert(text);
        if (!can_undo) forgetUndo();
    }
    void copy() override { widget_->copy(); }
    void paste() override { widget_->PasteFrom(QClipboard::Clipboard); }

    void setLimit(int characters) override {
        limit_ = characters > 0 ? characters : kMostTyped;
        // A text already longer than the new limit is not cut; the maximum stays at its length for
        // now.
        setMaximum(std::max(limit_, length()));
    }
    int limit() const override { return limit_; }
    bool isModified() const override { return widget_->isModified(); }
    void setModified(bool on) override { widget_->setModified(on); }
    bool isReadOnly() const override { return widget_->isReadOnly(); }
    void setReadOnly(bool on) override { widget_->setReadOnly(on); }
    void showCaret(bool on) override { widget_->ShowCaret(on); }
    void setMargins(int left, int right) override {
        const QMargins now = widget_->textMargins();
        widget_->setTextMargins(left < 0 ? now.left() : left, now.top(), right < 0 ? now.right() : right,
                                now.bottom());
    }

    bool canUndo() const override { return widget_->isUndoAvailable(); }
    bool canRedo() const override { return widget_->isRedoAvailable(); }
    void undo() override { widget_->undo(); }
    void redo() override { widget_->redo(); }
    void forgetUndo() override {
        // Setting the same text again empties QLineEdit's history; keepState puts back the
        // selection and the modified mark that this would lose.
        keepState([&] { widget_->setText(widget_->text()); });
    }

  private:
    // Whoever hears of a change may set another text, and that would end the composing.
    void changed() { widget_->composing ? void(changed_while_composing_ = true) : textChanged(); }

    // Qt's own limit cuts every text, also the program's. So it gives way for a longer one, and closes up
    // again behind the user who shortens it.
    void makeRoom(int characters) {
        if (characters > widget_->maxLength()) setMaximum(characters);
    }
    void shrinkToLimit() {
        // With limit 10 and a text of 15 set by the program, deleting down to 12 lowers the
        // maximum to 12, and down to 8 lowers it to 10.
        if (widget_->maxLength() > limit_) setMaximum(std::max(limit_, length()));
    }
    void setMaximum(int characters) {
        if (characters != widget_->maxLength()) keepState([&] { widget_->setMaxLength(characters); });
    }
    template <typename Change>
    void keepState(Change change) {
        const bool modified = widget_->isModified();
        const TextRange range = selection();
        // A TextRange doesn't tell which end holds the caret, so it is noted here and the ends are
        // swapped when the selection is restored.
        const bool caret_first = widget_->hasSelectedText() && widget_->cursorPosition() == range.start;
        // While quiet, textChanged tells the parent nothing. The former value is put back at the
        // end, so a nested call doesn't end the silence early.
        const bool was_quiet = std::exchange(quiet_, true);
        change();
        caret_first ? select(range.end, range.start) : select(range.start, range.end);
        widget_->setModified(modified);
        quiet_ = was_quiet;
    }

    LineWidget* const widget_;
    // What the user may type up to. The widget's own maximum is never meant to be lower, but may
    // be higher while a longer text stands in the field.
    int limit_ = kMostTyped;
    bool changed_while_composing_ = false;
};

}  // namespace

QLineEdit* LineEdit_Make(QWidget* parent) { return new LineWidget(parent); }

void LineEdit_Attach(WindowRecord& record, QLineEdit* widget) {
    // The cast requires a widget from LineEdit_Make. The widget's handlers hold a plain pointer to
    // this LineField, so it has to live as long as they can be called.
    record.control = std::make_shared<LineField>(record, static_cast<LineWidget*>(widget));
}
