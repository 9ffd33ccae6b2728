/*
 * Asks the user what an ambiguous or refused field text means, and shows warnings and number
 * limits, in dialogs and message boxes over the owner window. A century or a sex comes back as the
 * dialog's result, where 0 stands for giving up, and the methods at the end turn that into an
 * optional. A corrected date doesn't fit in a result, so its dialog writes into a DateQuestion
 * that stays on the caller's stack while the dialog runs.
 */
#include "model/fields/field_questions_dialog.h"

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/labels.h"
#include "texts/model.h"

namespace {

// ---- a year of two digits ----

enum { YearCombo = 101 };
constexpr int Centuries = 20;

// At WM_INITDIALOG lParam holds the year as typed, which must be below 100 for the sums here. The
// dialog ends with the full year, or with 0 when it is cancelled.
LResult CenturyProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const Window combo = Dialog_Item(dialog, YearCombo);
    if (message == WM_INITDIALOG) {
        Window_SendMessage(combo, CB_LIMITTEXT, 4);
        const int now = DateGetYear(DateSystem());
        // With 30 typed in 2024 the entries are 2000 + 30 = 2030, then 1930, 1830 and so on down
        // to 130. The second condition keeps out years below 100, which IDOK would refuse.
        for (int i = 0, year = now - now % 100 + static_cast<int>(lParam); i < Centuries && year >= 100;
             ++i, year -= 100)
            Combo_Add(combo, ToUtf16(std::to_string(year)));
        // The comparison serves as the index: for 30 in 2024, 24 < 30 selects entry 1, which is
        // 1930, while for 10 it selects entry 0, which is 2010.
        Combo_SetSel(combo, now % 100 < static_cast<int>(lParam));  // nothing was recorded in a year to come
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        switch (LoWord(wParam)) {
            case IDOK:
                // Reads the combo's text and not its selection, so a year that isn't in the list
                // counts too. Outside 100 to 4095 the dialog beeps and stays open.
                if (const auto year = FldValue_ParseUnsigned(Window_GetText(combo));
                    year && *year > 99 && *year <= 4095)
                    Dialog_End(dialog, static_cast<int>(*year));
                else
                    MessageBeep();
                return 0;
            case IDCANCEL: Dialog_End(dialog, 0); return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- a sex that isn't understood ----

enum { SexList = 100 };

LResult SexProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const Window list = Dialog_Item(dialog, SexList);
    if (message == WM_INITDIALOG) {
        // Each entry carries its sex as data, so the order shown here is free to differ from the
        // order of the values.
        for (const Sex sex : {SexFemale, SexMale, SexUnknown})
            ListBox_Add(list, FldValue_Text(ValueTable::Sex, sex), sex);
        ListBox_SetSel(list, 0);
    }
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam);
        const int what = HiWord(wParam);
        if ((id == IDOK && what == BN_CLICKED) || (id == SexList && what == LBN_DBLCLK)) {
            // The table of sexes has 0 for unknown, so the result is raised by 1: unknown ends
            // with 1, and 0 is left for cancelling. AskSex takes the 1 off again.
            Dialog_End(dialog, 1 + static_cast<int>(ListBox_GetData(list, ListBox_GetSel(list))));
            return 0;
        }
        if (id == IDCANCEL && what == BN_CLICKED) {
            Dialog_End(dialog, 0);
            return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- a date that isn't understood ----

enum { MessageText = 110, FieldCaption = 111, DateEdit = 112 };
constexpr int DateLimit = 50;

// Shared by CorrectDate and DateProc: `text` goes in as refused and comes out as corrected, and
// `error` counts from 1.
struct DateQuestion {
    std::u16string caption;
    std::u16string text;
    int error;
};

LResult DateProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    // Windows sends some messages before WM_INITDIALOG, when the slot isn't filled yet, so
    // `question` may be used only from that message on.
    auto* question = FromParam<DateQuestion>(Window_GetLong(dialog, SLOT_USER));
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        question = FromParam<DateQuestion>(lParam);
        // Error 1 loads FirstDateError itself and error 3 the text two further on, so these texts
        // must stay in the order of the errors.
        Dialog_SetItemText(
            dialog, MessageText,
            u"\"" + question->text + u"\"\n" + String_Load(Text::FirstDateError + question->error - 1));
        Dialog_SetItemText(dialog, FieldCaption, u"&" + question->caption + u":");
        const Window edit = Dialog_Item(dialog, DateEdit);
        Edit_SetLimit(edit, DateLimit);
        Window_SetText(edit, question->text);
        Edit_SelectAll(edit);
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        switch (LoWord(wParam)) {
            case IDOK:
                // Only a changed text is accepted, and it is not checked here: whether it is a
                // good date is for the caller to find out, who can ask again.
                if (const std::u16string text = Dialog_GetItemText(dialog, DateEdit);
                    text != question->text) {
                    question->text = text;
                } else {  // it would only come back
                    MessageBeep();
                    Edit_SelectAll(Dialog_Item(dialog, DateEdit));
                    return 0;
                }
                // LoWord(wParam) is still IDOK on this way, which is how CorrectDate tells a new
                // text from a cancelled dialog.
                [[fallthrough]];
            case IDCANCEL: Dialog_End(dialog, LoWord(wParam)); return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

void ShowLimits(Window owner, int text, const std::vector<TextArg>& limits) {
    MessageBeep();
    MsgBox_StringId(owner, static_cast<std::uint32_t>(text), MB_ICONSTOP | MB_TASKMODAL, {}, limits);
}

}  // namespace

void FldValue_NumberMessage(Window owner, int text, int low, int high) {
    ShowLimits(owner, text, {low, high});
}

// The limits are made into strings first, so that they show the desktop's decimal separator and
// two places: 2.5 reads 2.50.
void FldValue_FloatRangeMessage(Window owner, int text, double low, double high) {
    ShowLimits(owner, text, {FldValue_FormatFloat(low, 2), FldValue_FormatFloat(high, 2)});
}

std::optional<int> DialogQuestions::AskCentury(int year) {
    const int answer = VkwDlg_Box(Label(Name::CenturyTemplate), owner_, CenturyProc, year);
    return answer > 0 ? std::optional(answer) : std::nullopt;
}

std::optional<std::u16string> DialogQuestions::CorrectDate(FIELDCODE code, std::u16string_view text,
                                                           int error) {
    DateQuestion question{Field_GetCaption(&file_, code, Caption::Name), std::u16string(text), error};
    // Passes the address of a local, which is sound only because VkwDlg_Box returns after the
    // dialog has ended.
    if (VkwDlg_Box("VKWDlgDateErrorNew", owner_, DateProc, AsParam(&question)) != IDOK) return std::nullopt;
    return question.text;
}

std::optional<Sex> DialogQuestions::AskSex() {
    const int answer = VkwDlg_Box(Label(Name::SexTemplate), owner_, SexProc);
    return answer > 0 ? std::optional(static_cast<Sex>(answer - 1)) : std::nullopt;
}

bool DialogQuestions::Confirm(int text) {
    return MsgBox_StringId(owner_, static_cast<std::uint32_t>(text), MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

void DialogQuestions::Warn(int text) { MsgBox_Warning(owner_, static_cast<std::uint32_t>(text)); }
