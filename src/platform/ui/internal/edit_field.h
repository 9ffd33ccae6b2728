#pragma once
// The two kinds of text field behind the class EDIT: one line (QLineEdit) and several (QPlainTextEdit).

#include <QDropEvent>
#include <QMimeData>
#include <QString>

#include "platform/base/text/locale.h"
#include "platform/ui/internal/controls.h"

// A text field takes only the names of dropped files. Were they to count as moved, as the file manager
// proposes, it would delete them.
inline void Edit_LeaveFiles(QDropEvent& drop) {
    if (drop.mimeData()->hasUrls()) drop.setDropAction(Qt::CopyAction);
}

// In what comes from elsewhere accents may stand apart from their letters, and a NUL would end the stored
// text.
inline QString Edit_Composed(QString text) {
    return QString::fromStdU16String(Text_Compose(text.remove(QChar::Null).toStdU16String()));
}

// Positions count characters of the text as callers see it: a line end is "\r\n", two of them.
class EditField : public ControlState {
  public:
    explicit EditField(WindowRecord& record) : record_(record) {}

    virtual QString text() const = 0;
    virtual int length() const = 0;
    virtual void setText(const QString& text) = 0;  // clears the undo steps and the mark of a change
    virtual TextRange selection() const = 0;
    virtual void select(int start, int end) = 0;
    virtual void insert(const QString& text, bool can_undo) = 0;  // in place of the selection
    virtual void copy() = 0;
    virtual void paste() = 0;
    virtual void setLimit(int characters) = 0;  // for what is typed and pasted; 0 = none
    virtual int limit() const = 0;
    virtual bool isModified() const = 0;
    virtual void setModified(bool on) = 0;
    virtual bool isReadOnly() const = 0;
    virtual void setReadOnly(bool on) = 0;
    virtual void showCaret(bool on) = 0;
    virtual void setMargins(int, int) {}  // left and right, -1 leaves it

    virtual bool canUndo() const = 0;
    virtual bool canRedo() const = 0;
    virtual void undo() = 0;
    virtual void redo() = 0;
    virtual void forgetUndo() = 0;
    std::u16string too_long;  // pasted or dropped, and not yet asked about
    bool undone = false;      // EM_UNDO was the last thing that changed the text
    bool typed_only = false;  // tells only about changes by the user

    bool marks_wraps = false;  // EM_FMTLINES
    virtual int lineCount() { return 1; }
    virtual int lineOf(int) { return 0; }
    virtual int lineStart(int line) { return line == 0 ? 0 : -1; }
    virtual int firstVisibleLine() { return 0; }
    virtual void scrollLines(int) {}

  protected:
    // For signals of Qt.
    void textChanged();
    void textCut();
    // Instead of inserting it. The user is asked when Qt is done.
    void offerPart(const QString& text);

    WindowRecord& record_;
    bool quiet_ = false;  // a change that is none for the parent
};

// The widget first, for it may lie inside another control; then it serves a window.
class QLineEdit;
QLineEdit* LineEdit_Make(QWidget* parent);
void LineEdit_Attach(WindowRecord& record, QLineEdit* widget);
QWidget* TextEdit_Create(WindowRecord& record, QWidget* parent);
