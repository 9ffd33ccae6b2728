// The text field of several lines.

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QClipboard>
#include <QDropEvent>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTextBlock>
#include <climits>

#include "platform/ui/internal/edit_field.h"

namespace {

// The document keeps one character for a line end, callers count two. So a place in the text moves by one for
// each line before it.
class TextWidget : public QPlainTextEdit {
  public:
    // The record is kept by reference and asked for its handle at each paint, so it must outlive
    // the widget.
    TextWidget(WindowRecord& record, QWidget* parent) : QPlainTextEdit(parent), record_(record) {}

    // Counted as callers count, so a line end uses up two. It binds typing, pasting and dropping;
    // setText and insert of TextField go past it.
    int limit = INT_MAX;
    // Called when a typed key is refused for want of room; nothing has been written then.
    std::function<void()> on_cut;
    // Gets the whole refused text, its line ends turned into two characters again, while the
    // document is still unchanged.
    std::function<void(const QString&)> on_too_long;

    // characterCount includes the end mark of the last block, hence the first minus one; each
    // block after the first then adds the second character of a line end. "ab", line end, "cd"
    // gives 6 - 1 + 2 - 1 = 6.
    int Length() const { return document()->characterCount() - 1 + document()->blockCount() - 1; }
    int SelectedLength() const {
        const QTextCursor cursor = textCursor();
        return FromDocument(cursor.selectionEnd()) - FromDocument(cursor.selectionStart());
    }
    // With the lines "ab" and "cd", the "c" stands at 3 in the document and in block 1, so callers
    // see it at 4.
    int FromDocument(int position) const { return position + document()->findBlock(position).blockNumber(); }
    // The reverse of FromDocument, by binary search over the blocks. With the lines "ab" and "cd",
    // place 4 finds block 1 and gives 3. Place 3, between the two characters of the line end,
    // finds block 0 and is clamped to 2, the end of "ab". Places below zero or past the end land
    // on the first or last position.
    int ToDocument(int place) const {
        int low = 0, high = document()->blockCount() - 1;  // the last block that begins at or before it
        while (low < high) {
            // Rounded up, or low = middle would never end the loop once high is low + 1.
            const int middle = (low + high + 1) / 2;
            if (document()->findBlockByNumber(middle).position() + middle <= place)
                low = middle;
            else
                high = middle - 1;
        }
        const QTextBlock block = document()->findBlockByNumber(low);
        return std::clamp(place - low, block.position(), block.position() + block.length() - 1);
    }

    // False when the limit leaves no room for all of it.
    bool InsertWithin(QString text) {
        // Every kind of line end becomes one '\n' first, so that the count below can add exactly
        // one for each.
        text = Edit_Composed(text.replace(QStringLiteral("\r\n"), QStringLiteral("\n"))
                                 .replace(u'\r', u'\n')
                                 .replace(QChar::ParagraphSeparator, u'\n'));
        // The selection is about to be replaced, so its length counts as room. With a limit of 10,
        // a length of 8 and 3 selected, 5 characters still fit. The order of the sum matters too:
        // limit may be INT_MAX, and adding before subtracting would overflow.
        const bool fits = limit - Length() + SelectedLength() >= text.size() + text.count(u'\n');
        if (!fits)
            on_too_long(text.replace(QStringLiteral("\n"), QStringLiteral("\r\n")));
        else if (!text.isEmpty())
            textCursor().insertText(text);
        ensureCursorVisible();
        return fits;
    }

    // Calls the handlers of the base class directly, because the overrides below only repaint. So
    // the caret follows this call and not Qt's own focus events.
    void ShowCaret(bool on) {
        QFocusEvent event(on ? QEvent::FocusIn : QEvent::FocusOut, Qt::OtherFocusReason);
        on ? QPlainTextEdit::focusInEvent(&event) : QPlainTextEdit::focusOutEvent(&event);
        update();  // the frame
    }

  protected:
    // The frame; the text has a widget and a paint event of its own.
    bool event(QEvent* event) override {
        if (event->type() != QEvent::Paint) return QPlainTextEdit::event(event);
        // The event still counts as handled: without a frame there is nothing to paint outside the
        // viewport.
        if (frameShape() == NoFrame) return true;
        QPainter painter(this);
        Border_Paint(painter, rect(), Border_Color(palette(), hasFocus()));
        return true;
    }
    void paintEvent(QPaintEvent* event) override {
        // Asked anew at each paint, before the base class draws with the colours. A field that
        // can't be edited asks with the message for static text.
        Control_TakeColors(record_.handle, *this,
                           isReadOnly() || !isEnabled() ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
        QPlainTextEdit::paintEvent(event);
    }
    void focusInEvent(QFocusEvent*) override { update(); }
    void focusOutEvent(QFocusEvent*) override { update(); }
    // Refusing to move the focus lets Tab come to keyPressEvent as a character.
    bool focusNextPrevChild(bool) override { return false; }

    // Only keys that would write are measured. Arrows, Backspace and shortcuts pass at once; a
    // pasting shortcut meets the limit later, in insertFromMimeData.
    void keyPressEvent(QKeyEvent* event) override {
        const QString text = event->text();
        const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        const bool writes =
            enter || (!text.isEmpty() && (text[0].isPrint() || text[0].isSurrogate() || text[0] == u'\t') &&
                      !(event->modifiers() & Qt::ControlModifier));
        // Enter counts as two and a selection as free room: at a limit of 10 with 9 used and
        // nothing selected, a letter passes but Enter calls on_cut.
        if (!writes || isReadOnly())
            QPlainTextEdit::keyPressEvent(event);
        else if (Length() - SelectedLength() + (enter ? 2 : static_cast<int>(text.size())) <= limit)
            QPlainTextEdit::keyPressEvent(event);
        else
            on_cut();
    }
    void dropEvent(QDropEvent* event) override {
        // Reset first, since the base class may finish the drop without inserting, and an older
        // refusal must not count then.
        fits_ = true;
        QPlainTextEdit::dropEvent(event);
        if (!fits_) event->setDropAction(Qt::CopyAction);  // else it would be gone where it came from
        Edit_LeaveFiles(*event);
    }
    // The base class brings both pasted and dropped data here. Data without text is ignored and
    // leaves fits_ as it was.
    void insertFromMimeData(const QMimeData* source) override {
        if (source->hasText()) fits_ = InsertWithin(source->text());
    }

  private:
    WindowRecord& record_;
    bool fits_ = true;  // what was inserted last
};

class TextField : public EditField {
  public:
    TextField(WindowRecord& record, TextWidget* widget) : EditField(record), widget_(widget) {
        if (!(record.style & WS_BORDER)) widget->setFrameShape(QFrame::NoFrame);
        if (!(record.style & WS_VSCROLL)) widget->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        if (!(record.style & WS_HSCROLL)) widget->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        if (record.style & (ES_AUTOHSCROLL | WS_HSCROLL)) widget->setLineWrapMode(QPlainTextEdit::NoWrap);
        widget->setReadOnly(record.style & ES_READONLY);
        widget->setCursorWidth(1);
        // Done before the signals are connected, so the first text isn't reported as a change.
        if (!record.text.empty()) widget->setPlainText(QString::fromStdU16String(record.text));
        widget->on_cut = [this] { textCut(); };
        widget->on_too_long = [this](const QString& text) { offerPart(text); };
        // Not textChanged: that comes for another font too.
        QObject::connect(widget->document(), &QTextDocument::contentsChange, widget,
                         [this](int, int removed, int added) {
                             if (removed || added) changed_ = true;
                         });
        QObject::connect(widget->document(), &QTextDocument::contentsChanged, widget, [this] {
            // contentsChange only sets the flag; the report waits for contentsChanged, when the
            // edit is complete. The flag is cleared before the call, so an edit made from within
            // textChanged is noticed anew.
            if (std::exchange(changed_, false)) textChanged();
        });
    }

    QString text() const override {
        QString text = widget_->document()->toRawText();  // toPlainText turns some blanks into others
        return text.replace(QChar::LineSeparator, QChar::ParagraphSeparator)
            .replace(QChar::ParagraphSeparator, QStringLiteral("\r\n"));
    }
    int length() const override { return widget_->Length(); }
    void setText(const QString& text) override { widget_->setPlainText(text); }
    TextRange selection() const override {
        const QTextCursor cursor = widget_->textCursor();
        return {widget_->FromDocument(cursor.selectionStart()), widget_->FromDocument(cursor.selectionEnd())};
    }
    void select(int start, int end) override {
        QTextCursor cursor = widget_->textCursor();
        cursor.setPosition(widget_->ToDocument(start));
        cursor.setPosition(widget_->ToDocument(end), QTextCursor::KeepAnchor);
        widget_->setTextCursor(cursor);
    }
    void insert(const QString& text, bool can_undo) override {
        widget_->insertPlainText(text);
        if (!can_undo) forgetUndo();
    }
    void copy() override { widget_->copy(); }
    void paste() override { widget_->InsertWithin(QApplication::clipboard()->text()); }

    // Zero or less means no limit, which limit() then gives back as INT_MAX.
    void setLimit(int characters) override { widget_->limit = characters > 0 ? characters : INT_MAX; }
    int limit() const override { return widget_->limit; }
    bool isModified() const override { return widget_->document()->isModified(); }
    void setModified(bool on) override { widget_->document()->setModified(on); }
    bool isReadOnly() const override { return widget_->isReadOnly(); }
    void setReadOnly(bool on) override { widget_->setReadOnly(on); }
    void showCaret(bool on) override { widget_->ShowCaret(on); }

    bool canUndo() const override { return widget_->document()->isUndoAvailable(); }
    bool canRedo() const override { return widget_->document()->isRedoAvailable(); }
    void undo() override { widget_->undo(); }
    void redo() override { widget_->redo(); }
    void forgetUndo() override { widget_->document()->clearUndoRedoStacks(); }

    // Lines as they show: a long one that wraps is several.
    int lineCount() override {
        layOut();
        return widget_->document()->lineCount();
    }
    int lineOf(int place) override {
        layOut();
        const int position = widget_->ToDocument(place);
        const QTextBlock block = widget_->document()->findBlock(position);
        return block.firstLineNumber() +
               block.layout()->lineForTextPosition(position - block.position()).lineNumber();
    }
    int lineStart(int line) override {
        layOut();
        const QTextBlock block = widget_->document()->findBlockByLineNumber(line);
        // Checked before the layout is touched, as a block that isn't valid has none.
        if (line < 0 || !block.isValid()) return -1;
        return widget_->FromDocument(block.position() +
                                     block.layout()->lineAt(line - block.firstLineNumber()).textStart());
    }
    int firstVisibleLine() override { return widget_->verticalScrollBar()->value(); }
    void scrollLines(int lines) override {
        layOut();
        // The bar of a QPlainTextEdit counts lines, not pixels, and setValue keeps the sum within
        // its range.
        widget_->verticalScrollBar()->setValue(firstVisibleLine() + lines);
    }

  private:
    void layOut() {  // Qt does it only for the lines that show
        QTextDocument* document = widget_->document();
        // Asking for the rectangle makes Qt lay the block out. All blocks are needed, because a
        // line number depends on how often the blocks before it wrap. The cost grows with the
        // length of the text.
        for (QTextBlock block = document->begin(); block.isValid(); block = block.next())
            document->documentLayout()->blockBoundingRect(block);
    }

    TextWidget* const widget_;
    bool changed_ = false;
};

}  // namespace

QWidget* TextEdit_Create(WindowRecord& record, QWidget* parent) {
    auto* widget = new TextWidget(record, parent);
    // The record holds the field object, which keeps a bare pointer to the widget; the widget's
    // callbacks in turn hold a bare pointer to the field.
    record.control = std::make_shared<TextField>(record, widget);
    return widget;
}
