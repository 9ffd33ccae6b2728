/*
 * Shows the export options in a dialog, keeps the choices in the family file and runs the export.
 * Open fills the controls from the options and Read takes them back on OK; both work on the one
 * GedExportOptions that Ged_ExportWithUser holds while the dialog is up. A stop during the export
 * gives false, the same answer as Cancel in the dialog.
 */
#include "exchange/gedcom/export_dialog.h"

#include "exchange/gedcom/export.h"
#include "model/field_text.h"
#include "model/name_format.h"
#include "platform/base/error.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/dialog.h"
#include "storage/undo.h"

namespace {

constexpr int DestinationCombo = 1001, CharsetCombo = 1002, IndentCheck = 1003, AbbreviateCheck = 1004,
              VersionCombo = 1006;
// TextDestination and TextVersion are the first of a run: Open adds the list index, so the two
// versions are 2788 and 2789.
constexpr int TextDestination = 2749, TextVersion = 2788, TextLostLetter = 2787;
constexpr int ErrorStopped = 101;

// As the user reads them; today's programs understand the first.
struct CharsetRow {
    GedCharset charset;
    int text;
};
constexpr CharsetRow kCharsets[] = {
    {GedCharset::Utf8, 2795},  {GedCharset::Ansel, 2796},     {GedCharset::Ansi, 2797},
    {GedCharset::IbmPc, 2798}, {GedCharset::Macintosh, 2799},
};

// Other programs read the plain form.
void FollowDestination(Window dialog) {
    const int destination = Combo_GetSel(Dialog_Item(dialog, DestinationCombo));
    // List index and enum value are the same here, so the order of GedDestination decides which
    // ones count as ours.
    const bool ours = destination <= static_cast<int>(GedDestination::Vinekeep);
    for (const int id : {IndentCheck, AbbreviateCheck}) Window_Enable(Dialog_Item(dialog, id), ours);
}

void Open(Window dialog, const GedExportOptions& options) {
    const Window destinations = Dialog_Item(dialog, DestinationCombo);
    for (int i = 0; i <= static_cast<int>(GedDestination::Archive); ++i)
        Combo_Add(destinations, String_Load(TextDestination + i));
    Combo_SetSel(destinations, static_cast<int>(options.destination));
    const Window versions = Dialog_Item(dialog, VersionCombo);
    for (int i = 0; i < 2; ++i) Combo_Add(versions, String_Load(TextVersion + i));
    Combo_SetSel(versions, options.version_55);
    const Window charsets = Dialog_Item(dialog, CharsetCombo);
    // The enum goes along as item data, so the rows can change places without changing what Read
    // gets.
    for (const CharsetRow& row : kCharsets)
        Combo_Add(charsets, String_Load(row.text), static_cast<LParam>(row.charset));
    // The charset in the options isn't looked at: the list opens at its first row, Utf8.
    Combo_SetSel(charsets, 0);
    Dialog_Check(dialog, IndentCheck, options.indent);
    Dialog_Check(dialog, AbbreviateCheck, options.abbreviate);
    FollowDestination(dialog);
}

void Read(Window dialog, GedExportOptions& options) {
    // With nothing selected the index is negative, and the first destination is taken.
    options.destination =
        static_cast<GedDestination>(std::max(0, Combo_GetSel(Dialog_Item(dialog, DestinationCombo))));
    options.version_55 = Combo_GetSel(Dialog_Item(dialog, VersionCombo)) != 0;
    const Window charsets = Dialog_Item(dialog, CharsetCombo);
    options.charset = static_cast<GedCharset>(Combo_GetData(charsets, std::max(0, Combo_GetSel(charsets))));
    const bool ours = options.destination <= GedDestination::Vinekeep;
    options.indent = ours && Dialog_IsChecked(dialog, IndentCheck);
    // Disabled boxes keep their ticks, so these are overruled: for other programs indent is off
    // and abbreviate is on, whatever the boxes show.
    options.abbreviate = !ours || Dialog_IsChecked(dialog, AbbreviateCheck);
}

LResult OptionsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // The pointer comes with WM_INITDIALOG alone, so it is kept in the window for the OK
        // button.
        Window_SetLong(dialog, SLOT_USER, lParam);
        Open(dialog, *FromParam<GedExportOptions>(lParam));
    }
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam);
        if (id == DestinationCombo && HiWord(wParam) == CBN_SELCHANGE) FollowDestination(dialog);
        if (HiWord(wParam) == BN_CLICKED) switch (id) {
                case IDOK:
                    Read(dialog, *FromParam<GedExportOptions>(Window_GetLong(dialog, SLOT_USER)));
                    [[fallthrough]];
                // OK gets here too, once Read is done; the second argument tells it from Cancel.
                case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
                case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
            }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

bool Ged_ExportWithUser(Window owner, FamilyFile& file, const std::string& path, FIELDCODE mark) {
    GedExportOptions options = Ged_LoadExportOptions(file);
    if (!VkwDlg_Box("VKWDlgGEDExpOptions", owner, OptionsProc, AsParam(&options))) return false;
    options.mark = mark;
    // A read-only file can't keep the choices, but the export below uses them all the same.
    // Otherwise they are stored before the export starts, so a stop doesn't hold them back.
    if (!file.IsReadOnly()) {
        Undo_BeginAction(file, 0);
        Ged_StoreExportOptions(file, options);
        Undo_BeginAction(file, 0);
    }
    const auto ask = [&](const GedLostLetter& lost) {
        const std::u16string name =
            lost.individual ? Rec_IndName(file, lost.individual, NameFull) : std::u16string(u"?");
        // MB_DEFBUTTON2 makes Cancel the default, so a hasty Enter doesn't give up the letter.
        return MsgBox_StringId(owner, TextLostLetter, MB_OKCANCEL | MB_ICONEXCLAMATION | MB_DEFBUTTON2, {},
                               {std::u16string(1, lost.letter), name}) == IDOK;
    };
    try {
        Ged_Export(file, path, options, ask);
    } catch (const ProgramError& error) {
        // The caller learns of a stop by false alone, so the error is cleared; others pass on
        // untouched.
        if (error.code() != ErrorStopped) throw;
        ErrorClear();
        return false;
    }
    return true;
}
