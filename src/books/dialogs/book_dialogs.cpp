/*
 * Runs the dialogs that create, choose and change whole books, set their headers and footers, and
 * show warnings that can be silenced. The title dialogs share one base that checks the title; they
 * open an undo action only after the input has passed, and change the file inside it. The choosing
 * dialog leaves the file alone and hands back a record number. Header and warning dialogs describe
 * their controls to the option dialog and supply callbacks for the texts that must be worked out.
 */
#include "books/dialogs/book_dialogs.h"

#include "books/contents/book_list.h"
#include "books/contents/running_heads.h"
#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/dialogs/text_format_dialog.h"

namespace {

// New Book and Book Properties.
class TitleDialog : public DialogObject {
  protected:
    enum { Author = 1017 };
    // The title has a different control number in each of the two dialogs, so the derived class
    // passes it in; the author's number is the same in both.
    TitleDialog(FamilyFile& file, int title_field) : file_(file), title_field_(title_field) {}

    void LimitFields() const {
        for (const int id : {title_field_, int{Author}}) Edit_SetLimit(Item(id), BookMaxTitle);
    }
    std::u16string Title() const { return String_Trim(Text(title_field_)); }

    // A title tells a book from the others.
    bool AcceptTitle(RecordNo own) {
        // `own` is the book being edited, so keeping its title is no clash. A new book passes 0,
        // and then whatever book is found with that title blocks it.
        const RecordNo other = Book_FindByTitle(file_, Title());
        if (!Title().empty() && (!other || other == own)) return true;
        MsgBox_Warning(window(), Title().empty() ? Text::BookNeedsTitle : Text::BookTitleTaken);
        Focus(title_field_);
        return false;
    }

    FamilyFile& file_;
    const int title_field_;
};

class NewDialog : public TitleDialog {
  public:
    explicit NewDialog(FamilyFile& file) : TitleDialog(file, 1026) {}

  private:
    void OnOpen() override { LimitFields(); }
    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        if (id != IDOK || !AcceptTitle(0)) return;
        // Begun after the checks, so a refused title or a cancel starts no action. Making the book
        // and choosing it as current belong to the same action.
        const UndoAction action(file_, Undo::NewBook);
        BookList_SetCurrent(file_, BookList_NewBook(file_, Title(), String_Trim(Text(Author))));
        End(1);
    }
};

class PropertiesDialog : public TitleDialog {
  public:
    PropertiesDialog(FamilyFile& file, RecordNo book) : TitleDialog(file, 1016), book_(book) {}

  private:
    enum { Roman = 1013, Start = 1015, Pages = 1020, Created = 1021, Edited = 1022 };
    static constexpr int kLastStart = 9999;

    void OnOpen() override {
        LimitFields();
        SetText(title_field_, Book_GetTitle(file_, book_));
        SetText(Author, Book_GetAuthor(file_, book_));
        SetText(Pages, Text_Format(String_Load(Text::Pages), {Book_GetNumbering(file_, book_).total()}));
        SetText(Created, DateToString(&file_, Book_GetCreated(file_, book_)));
        SetText(Edited, DateToString(&file_, Book_GetEdited(file_, book_)));
        SpinEdit_SetLong(Item(Start), Book_GetStartPage(file_, book_), 1, 1, kLastStart, 4);
        SetOn(Roman, Book_GetRomanFront(file_, book_));
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        if (id != IDOK || !AcceptTitle(book_)) return;
        // Text that can't be read becomes 0 and so fails the range check, with the same message as
        // 0 or 10000. The dialog stays open and nothing has been changed yet.
        const unsigned start = FldValue_ParseUnsigned(Text(Start)).value_or(0);
        if (start < 1 || start > kLastStart) {
            FldValue_NumberMessage(window(), Text::NumberRange, 1, kLastStart);
            return Focus(Start);
        }
        const UndoAction action(file_, Undo::BookProperties);
        Book_SetTitle(file_, book_, Title());
        Book_SetAuthor(file_, book_, String_Trim(Text(Author)));
        Book_SetStartPage(file_, book_, static_cast<int>(start));
        Book_SetRomanFront(file_, book_, IsOn(Roman));
        // Must follow the setters above, so that the book is numbered with the new start page and
        // Roman setting, and still within the action.
        Book_RenumberAll(file_, book_);
        End(1);
    }

    const RecordNo book_;
};

class ChooseDialog : public DialogObject {
  public:
    ChooseDialog(const FamilyFile& file, BookChoice purpose) : file_(file), purpose_(purpose) {}
    RecordNo chosen = 0;

  private:
    enum { Books = 1025 };

    void OnOpen() override {
        const Window list = Item(Books);
        for (const RecordNo book : BookList_GetBooks(file_))
            ListBox_Add(list, Book_GetTitle(file_, book), book);
        // No book has the number 0, so for a deletion the search below runs through to the first
        // row; otherwise it stops at the current book.
        const RecordNo first = purpose_ == BookChoice::Delete ? 0 : BookList_GetCurrent(file_);
        // Searches upwards from the last row and stops at row 0 even without a match. With three
        // books and the current one in row 1 it goes 2, 1. An empty list gives -1, which selects
        // nothing.
        int row = ListBox_Count(list) - 1;
        while (row > 0 && ListBox_GetData(list, row) != first) --row;
        ListBox_SetSel(list, row);
    }

    void OnNotice(int id, int notification) override {
        if (id == Books && notification == LBN_DBLCLK) OnClick(IDOK);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        const int row = ListBox_GetSel(Item(Books));
        // Without a selected row OK does nothing, which also covers an empty list and a double
        // click beside the rows.
        if (id != IDOK || row < 0) return;
        // No is the default button, so Enter alone deletes nothing. Any answer but Yes returns to
        // the list with `chosen` still 0.
        if (purpose_ == BookChoice::Delete &&
            MsgBox_StringId(window(), Text::AskDeleteBook, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                            {ListBox_GetText(Item(Books), row)}) != IDYES)
            return;
        chosen = static_cast<RecordNo>(ListBox_GetData(Item(Books), row));
        End(1);
    }

    const FamilyFile& file_;
    const BookChoice purpose_;
};

}  // namespace

bool BookNewDlg_Run(Window owner, FamilyFile& file) {
    if (file.IsReadOnly()) return MsgBox_Warning(owner, Text::BookCantBeMade), false;
    if (Book_Count(file) < BookMaxBooks) return NewDialog(file).Run("VKWBookNew", owner) == 1;
    MsgBox_StringId(owner, Text::TooManyBooks, MB_OK | MB_ICONEXCLAMATION, {}, {BookMostUserBooks});
    return false;
}

RecordNo BookChooseDlg_Run(Window owner, const FamilyFile& file, BookChoice purpose) {
    // Indexed by BookChoice, so the order must be that of the enum, and a new purpose needs its
    // template here.
    constexpr std::string_view templates[] = {"VKWBookOpen", "VKWBookDelete", "VKWBookPublish"};
    ChooseDialog dialog(file, purpose);
    dialog.Run(templates[static_cast<int>(purpose)], owner);
    // Set just before the dialog ends with OK, so it is still 0 after a cancel and the result of
    // Run needn't be looked at.
    return dialog.chosen;
}

bool BookPropsDlg_Run(Window owner, FamilyFile& file, RecordNo book) {
    return PropertiesDialog(file, book).Run("VKWBookProperties", owner) == 1;
}

void BookHeaderDlg_Run(Window owner, FamilyFile& file, RecordNo book) {
    enum { Header = 101, Footer = 102, SetFont = 104, HeaderFont = 105, FooterFont = 106 };
    const RecordNo style = Book_GetStyle(file, book);
    std::vector<OptionEntry> choices;
    for (const RunningHeadChoice& choice : RunningHead_Choices())
        choices.push_back({.value = choice.value, .text = String_Load(choice.text)});
    const auto describe = [&](int text, StyleKey slot) {
        // The slot is combined with Opt::Font to form the key, so header and footer each have
        // their own font in the book's one style.
        const LogFont font = Style_GetFont(file, style, Opt::Font | slot);
        return String_Load(text) + Text_Format(u"%d", {font.height}) + String_Load(Text::Points) + font.face;
    };
    // HeadBook as the fallback agrees with RunningHead_Text, which prints the book title for a
    // value it doesn't know.
    OptionDlg_Run(owner, &file, style,
                  {.dialog = "VKWDlgBkHeader",
                   .action = Undo::BookProperties,
                   .options = {Option_List(Header, Opt::Header, choices).Otherwise(HeadBook),
                               Option_List(Footer, Opt::Footer, choices).Otherwise(HeadBook)},
                   .changed = [&](OptionDialog& dialog, int control) {
                       // The text format dialog works on the book's style, where either font may
                       // have changed, so both descriptions are read again afterwards.
                       if (control == SetFont)
                           TextFmt_RunDialog(dialog.window(), file, {.style = style, .kind = PermBooks});
                       Window_SetText(dialog.Item(HeaderFont), describe(Text::HeaderFont, SlotBookHeader));
                       Window_SetText(dialog.Item(FooterFont), describe(Text::FooterFont, SlotBookFooter));
                   }});
}

void BookWarningDlg_Run(Window owner, int number, int first_text, int second_text) {
    enum { Message = 1001, NotAgain = 1002 };
    // Each warning has its own key, number 3 for instance "SuppressBookWarning3", so silencing one
    // leaves the others on.
    const std::string section = "BOOKS", key = "SuppressBookWarning" + std::to_string(number);
    bool silenced = Ini_GetBool(section, key, false);
    if (silenced) return;
    const auto show = [&](OptionDialog& dialog) {
        Window_SetText(dialog.Item(Message), String_Load(first_text) + String_Load(second_text));
    };
    // The option is bound to a local variable, so the dialog needs neither a file nor a style.
    OptionDlg_Run(owner, nullptr, 0,
                  {.dialog = "VKWDlgBkWarning",
                   .action = -1,
                   .options = {Option_Check(NotAgain, &silenced)},
                   .prepare = show});
    // Written only when the box was ticked; the setting is never stored as false.
    if (silenced) Ini_PutBool(section, key, true);
}
