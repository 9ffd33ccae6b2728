/*
 * Asks about a single item of a book: what to add, its properties, or a name for a saved view.
 * Each function describes its controls in an OptionForm and lets the option dialog run it. The
 * questions about adding and naming give back only the answer, while the properties dialog reads
 * and writes the item through pairs of small functions and renumbers the book once the values are
 * stored.
 */
#include "books/dialogs/item_dialogs.h"

#include <algorithm>

#include "platform/base/text/locale.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/books/book_numbering.h"
#include "texts/books.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

// Which of `count` radio buttons, from 0.
std::optional<std::size_t> Choose(Window owner, const std::string& dialog, std::size_t count) {
    constexpr int first_button = 1000;
    int chosen = 0;
    // Marked as changed before the user touches it, because the first button, `chosen` = 0, is a
    // complete answer already.
    const OptionForm form{.dialog = dialog,
                          .action = -1,
                          .options = {Option_Choice(first_button, static_cast<int>(count), &chosen)},
                          .prepare = &OptionDialog::MarkChanged};
    return OptionDlg_Run(owner, nullptr, 0, form) ? std::optional<std::size_t>(chosen) : std::nullopt;
}

// The value is copied into the rule, which is called after this function has returned.
OptionRule Always(bool on) {
    return [on](const OptionDialog&) { return on; };
}

}  // namespace

const StandardText* BookAddTextDlg_Run(Window owner) {
    // The chosen number is used as an index, so the dialog's buttons must stand in the order of
    // StandardText_List. The pointer leads into that constant table, and the caller doesn't own
    // it.
    const auto chosen = Choose(owner, "VKWBookAddText", StandardText_List().size());
    return chosen ? &StandardText_List()[*chosen] : nullptr;
}

std::optional<AvailableItem> BookAddGenRptDlg_Run(Window owner, const FamilyFile& file, RecordNo individual) {
    // In the order of the radio buttons: the second button, number 1, gives BookNgs. A new report
    // needs a button at the same place.
    constexpr struct {
        BookItemKind kind;
        int name;
    } reports[] = {{BookRegister, Text::RegisterItem},
                   {BookNgs, Text::NgsReportItem},
                   {BookAhnentafel, Text::AhnentafelItem}};
    const auto chosen = Choose(owner, "VKWBookAddGenrpt", std::size(reports));
    if (!chosen) return std::nullopt;
    // saved_view stays empty, which marks this as a new item of the kind, titled for the person.
    return AvailableItem{reports[*chosen].kind, BookList_TitleFor(file, reports[*chosen].name, individual)};
}

bool ItemPropsDlg_Run(Window owner, FamilyFile& file, const BookItem& item, bool is_new) {
    const bool is_placeholder = Book_GetItemKind(file, item) == BookPlaceholder;
    const std::size_t position = Book_GetItemIndex(file, item);
    const BookItem contents = Book_FindItemKind(file, item.book, BookContents);
    // The contents list only what stands behind them. With the contents at position 2, an item at
    // 1 isn't listed and one at 4 is, so only for the latter can the chapter box be changed. A
    // book without contents leaves the box usable.
    const bool is_listed = !contents || Book_GetItemIndex(file, contents) < position;
    const RecordNo style = Book_GetItemStyle(file, item);

    const OptionPlace title([&] { return Book_GetItemTitle(file, item); },
                            [&](const std::u16string& text) {
                                // An emptied field leaves a placeholder's old title in place;
                                // other items accept an empty title.
                                if (!is_placeholder || !text.empty()) Book_SetItemTitle(file, item, text);
                            });
    // Depth 0 is a chapter, and clearing the box puts the item one level below.
    const OptionPlace chapter([&] { return Book_GetItemDepth(file, item) == 0; },
                              [&](bool on) { Book_SetItemDepth(file, item, on ? 0 : 1); });
    // A style that has no page count yet holds 0, which is shown as 1, the least the field
    // accepts.
    const OptionPlace pages([&] { return std::max(Style_GetValue(file, style, Opt::PageCount), 1u); },
                            [&](std::uint32_t count) {
                                // The count is kept in the style and with the item, so both must
                                // be written together.
                                Style_SetValue(file, style, Opt::PageCount, count);
                                Book_SetItemPageCount(file, item, static_cast<int>(count));
                            });
    const auto flag = [](int control, BookItemFlag bit) {
        return Option_Check(control, Opt::ItemFlags).Bit(bit);
    };
    // Of the book's header or footer. Where there is none, there is nothing to include.
    const auto band = [&](int control, BookItemFlag bit, StyleKey key) {
        // The item at position 0 has no header or footer whatever the book's style says, and a
        // value of 0 there is HeadNothing. Tested once, as the dialog opens.
        const bool exists = position > 0 && Style_GetValue(file, Book_GetStyle(file, item.book), key) != 0;
        // `bit`, `style` and `exists` are captured by value because the functions run after `band`
        // has returned; `file` and `item` belong to the caller and outlast the dialog.
        const OptionPlace place(
            [&file, style, bit, exists] {
                return exists && (Style_GetValue(file, style, Opt::ItemFlags) & bit) != 0;
            },
            [&file, &item, bit](bool on) { Book_SetItemFlag(file, item, bit, on); });
        return Option_Check(control, place).When(Always(exists));
    };

    // Renumbering waits until the values are stored, since a changed page count or odd start
    // shifts the items behind: one that grows from 3 to 5 pages pushes the next one back by two,
    // if no odd start comes between.
    OptionForm form{.action = is_new ? -1 : Undo::BookItemProperties,
                    .prepare =
                        [is_new](OptionDialog& dialog) {
                            if (is_new) dialog.MarkChanged();
                        },
                    .stored = [&](OptionDialog&) { Book_RenumberAll(file, item.book); }};
    if (is_placeholder) {
        // The two templates number their controls differently, 1000 being the name here and the
        // chapter box in the other, so each branch has its own enum.
        enum { Name = 1000, Pages = 1002, Chapter = 1003, Odd = 1004 };
        form.dialog = "VKWBookExternProp";
        form.options = {Option_Text(Name, title, BookMaxTitle), Option_Number(Pages, pages, 1, 999),
                        Option_Check(Chapter, chapter).When(Always(is_listed)), flag(Odd, ItemStartsOdd)};
    } else {
        enum { Chapter = 1000, Odd = 1003, Header = 1004, Footer = 1005, Name = 1010 };
        form.dialog = "VKWBookItemProperties";
        form.options = {Option_Text(Name, title, BookMaxTitle),
                        Option_Check(Chapter, chapter).When(Always(is_listed)), flag(Odd, ItemStartsOdd),
                        band(Header, ItemHasHeader, Opt::Header), band(Footer, ItemHasFooter, Opt::Footer)};
    }
    return OptionDlg_Run(owner, &file, style, form);
}

std::optional<std::u16string> CopyItemDlg_Run(Window owner, const FamilyFile& file,
                                              const std::u16string& taken) {
    enum { Name = 1000, Explanation = 1001 };
    std::u16string name;
    const auto explain = [&](OptionDialog& dialog) {
        Window_SetText(dialog.Item(Explanation), Text_Format(String_Load(Text::ChooseName), {taken}));
    };
    const auto accept = [&](OptionDialog& dialog) {
        // Read from the control and trimmed before the check, so blanks alone count as no name.
        // Returning false keeps the dialog open.
        const std::u16string typed = String_Trim(Window_GetText(dialog.Item(Name)));
        if (!typed.empty() && Book_IsItemTitleFree(file, Book_GetSavedViews(file), typed)) return true;
        MsgBox_Warning(dialog.window(), typed.empty() ? Text::ItemNeedsName : Text::ItemNameTaken);
        return false;
    };
    const OptionForm form{.dialog = "VKWBookCopyBookItem",
                          .action = -1,
                          .options = {Option_Text(Name, &name, BookMaxTitle)},
                          .prepare = explain,
                          .accept = accept};
    // Trimmed in the same way as in `accept`, so the name handed back is the one that was found
    // free.
    return OptionDlg_Run(owner, nullptr, 0, form) ? std::optional(String_Trim(name)) : std::nullopt;
}
