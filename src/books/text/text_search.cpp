/*
 * Takes the text items of books through the spelling check and through Find and Replace, one item
 * at a time. Each text is loaded from the file and flattened to one string for the search. For
 * spelling, a silent test comes first, and the editor opens only for a text with a doubtful word.
 * Each pass over texts or books ends at the first step that returns false.
 */
#include "books/text/text_search.h"

#include <algorithm>

#include "books/contents/book_list.h"
#include "books/text/editor_window.h"
#include "books/text/text_item.h"
#include "books/window/book_commands.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "search/tools/spelling_commands.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/shared.h"

namespace {

std::vector<BookItem> TextsOf(const FamilyFile& file, RecordNo book) {
    std::vector<BookItem> texts;
    for (const BookEntry& entry : Book_GetEntries(file, book))
        if (BookKind_IsText(entry.kind)) texts.push_back(entry.item);
    return texts;
}

bool IsDoubtful(const FamilyFile& file, const BookItem& text) {
    const CursorScope wait;
    return Spell_FindFirstError(BookText_Flat(BookText_Load(file, text).doc)).has_value();
}

// False when the user closed the check.
bool BooksView_SpellCheckBook(AppState& app, RecordNo book) {
    // A book without texts counts as checked. The editor isn't opened for a text in which the
    // silent test finds nothing.
    return std::ranges::all_of(TextsOf(*app.file, book), [&](const BookItem& text) {
        return !IsDoubtful(*app.file, text) || TextEd_SpellCheckItem(app, text);
    });
}

}  // namespace

void BookSpell_RunCommand(AppState& app, RecordNo book) {
    std::u16string nothing;  // the check of no text tells when there is no dictionary
    if (Spell_CheckTextDialog(app.main_window, nothing, 0) != SpellFinished) return;
    Undo_BeginAction(*app.file, 0);
    Spell_LoadNames(*app.file);
    // The question comes only after the whole book was gone through. No is the default button, so
    // Enter alone doesn't start the check of the notes.
    if (BooksView_SpellCheckBook(app, book) &&
        MsgBox_StringId(app.main_window, Text::CheckRest, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                        String_Load(Text::SpellCheckComplete)) == IDYES)
        Main_SpellCheckNotes(app);
}

bool BookSpell_CheckAllBooks(AppState& app) {
    const FamilyFile& file = *app.file;
    // A book is shown only when one of its texts is doubtful. If it can't be shown, or its check
    // is closed, the books after it aren't looked at.
    return std::ranges::all_of(BookList_GetBooks(file), [&](RecordNo book) {
        return std::ranges::none_of(TextsOf(file, book),
                                    [&](const BookItem& text) { return IsDoubtful(file, text); }) ||
               (Books_Show(app, book) && BooksView_SpellCheckBook(app, book));
    });
}

bool Book_ReplaceInTextItems(ReplaceRun& run, RecordNo book, const std::u16string& label) {
    return std::ranges::all_of(TextsOf(run.file(), book), [&](const BookItem& item) {
        // The callback changes this loaded text and saves it whole. A text for which the run never
        // calls back isn't written.
        BookText text = BookText_Load(run.file(), item);
        return run.Search({BookText_Flat(text.doc), SIZE_MAX, label, [&](const ReplacedText& replaced) {
                               BookText_Replace(text.doc, replaced.occurrences, replaced.replacement);
                               BookText_Save(run.file(), item, text);
                               return 0;
                           }});
    });
}
