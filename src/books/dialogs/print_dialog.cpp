/*
 * Asks what to print of a book and how, then starts the printing. The book is paginated first, and
 * that numbering serves both to show the page numbers and to turn the user's choice into a range.
 * The dialog fills a BookPrintRequest step by step as OK is handled, and the request is used only
 * if the dialog ended with OK.
 */
#include "books/dialogs/print_dialog.h"

#include "books/contents/running_heads.h"
#include "books/output/book_print.h"
#include "books/output/item_loop.h"
#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "storage/books/book_objects.h"
#include "texts/books.h"
#include "texts/shared.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int kMostCopies = 999;

class PrintBookDialog : public DialogObject {
  public:
    PrintBookDialog(const BookNumbering& numbering, std::optional<std::size_t> selected)
        : numbering_(numbering), selected_(selected) {}
    BookPrintRequest request;

  private:
    // Numbered on from 1001 to Numbers = 1010 to match the template, so a new control must not be
    // put in between.
    enum { All = 1001, Selected, Pages, From, To, Copies, Color, ToFile, Mirror, Numbers };

    void OnOpen() override {
        // As many characters as Book_ReadPageNumber accepts in a Roman number.
        for (const int id : {From, To}) Edit_SetLimit(Item(id), 31);
        SetText(From, Book_FormatPageNumber({numbering_.start_page()}));
        SpinEdit_SetInt(Item(Copies), 1, 1, 1, kMostCopies, 3);
        SetOn(All, true);
        SetOn(Color, true);
        // TakeRange reads *selected_ when this button is on, so it must stay disabled without a
        // value.
        Enable({Selected}, selected_.has_value());
        ShowNumbers();
        // Clicks nothing: for this id OnClick only brings the enabled fields into line with the
        // buttons just set.
        OnClick(All);
    }

    void ShowNumbers() const {
        if (numbering_.last_page() < numbering_.start_page()) return;
        const auto span = [](PageNumber first, PageNumber last) {
            const std::u16string from = Book_FormatPageNumber(first), to = Book_FormatPageNumber(last);
            return first == last ? from : Text_Format(String_Load(Text::FromTo), {from, to});
        };
        // Roman pages count from 1 on their own: four of them are shown as i to iv, beside the
        // Arabic span.
        const int roman = numbering_.roman_pages();
        const std::u16string arabic = span({numbering_.start_page()}, {numbering_.last_page()});
        if (!roman) return SetText(Numbers, Text_Format(String_Load(Text::HasPages), {arabic}));
        SetText(Numbers,
                Text_Format(String_Load(Text::HasRomanPages), {arabic, span({1, true}, {roman, true})}));
    }

    void OnClick(int id) override {
        Enable({From, To}, IsOn(Pages));
        Enable({Copies}, !IsOn(ToFile));
        if (id == IDCANCEL) End(0);
        // The order matters: a bad range stops here before a file is asked for. The number of
        // copies is checked only for the printer, as its field is disabled for a file.
        if (id == IDOK && TakeRange() && (IsOn(ToFile) ? AskForFile() : TakeCopies())) {
            request.use_color = IsOn(Color);
            request.mirror_margins = IsOn(Mirror);
            End(1);
        }
    }

    bool TakeRange() {
        // The last branch needs at least one item, or size() - 1 would wrap around;
        // BookPrintDlg_Run returns early for an empty book.
        const std::optional<BookRange> range =
            IsOn(Pages)      ? BookPrint_PageRange(numbering_, Text(From), Text(To))
            : IsOn(Selected) ? BookPrint_ItemRange(numbering_, *selected_, *selected_)
                             : BookPrint_ItemRange(numbering_, 0, numbering_.items().size() - 1);
        if (range) return request.range = *range, true;
        MsgBox_Warning(window(), Text::BadRange);
        Focus(From);
        return false;
    }

    bool TakeCopies() {
        const unsigned copies = FldValue_ParseUnsigned(Text(Copies)).value_or(0);
        if (copies >= 1 && copies <= kMostCopies) return request.copies = static_cast<int>(copies), true;
        FldValue_NumberMessage(window(), Text::NumberRange, 1, kMostCopies);
        Focus(Copies);
        return false;
    }

    bool AskForFile() {
        FileDialog dialog{.owner = window(),
                          .filter = String_Load(Text::PdfFileTypes),
                          .title = String_Load(Text::SaveBookTitle),
                          .flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST,
                          .default_extension = "pdf"};
        // Cancelling the file dialog returns to the print dialog with its settings kept.
        if (!GetSaveFileName(dialog)) return false;
        request.file = dialog.path;
        return true;
    }

    // Only a reference, so the numbering must outlive the dialog.
    const BookNumbering& numbering_;
    const std::optional<std::size_t> selected_;
};

// Until such a text is opened again, nobody knows of the gap.
void WarnOfLostPictures(const AppState& app, RecordNo book) {
    const FamilyFile& file = *app.file;
    // Entries without an attachment have nothing that could be lost.
    const auto is_lost = [&](const BookObjEntry& entry) {
        return entry.attachment && !BookObj_IsValid(file, entry);
    };
    // One message for each text item, however many of its pictures are missing; printing can go on
    // afterwards.
    for (const BookEntry& entry : Book_GetEntries(file, book))
        if (BookKind_IsText(entry.kind) &&
            std::ranges::any_of(Book_ReadObjectList(file, entry.item), is_lost))
            MsgBox_StringId(app.main_window, Text::PictureMissing, MB_OK | MB_ICONEXCLAMATION, {},
                            {Book_GetItemTitle(file, entry.item)});
}

}  // namespace

void BookPrintDlg_Run(AppState& app, RecordNo book, std::optional<std::size_t> selected) {
    // Comes first, since the dialog shows and looks up page numbers that must fit the present
    // layout.
    const BookNumbering numbering = BookLoop_Repaginate(app, book);
    if (numbering.items().empty()) return;
    WarnOfLostPictures(app, book);
    PrintBookDialog dialog(numbering, selected);
    if (dialog.Run("VKWBookPrint", app.main_window) == 1) BookPrint_Run(app, book, dialog.request);
}
