/*
 * Lets the user choose the options of an export, stores the choice in the family file and then
 * writes the GEDCOM file. Ged_ExportWithUser loads the stored options and lends them to the dialog
 * by reference; Open shows them in the controls, and Read brings them back when the user presses
 * OK. The settings are stored before the export begins, so they remain even if the user then
 * declines at the question that MayLose puts. Several lists here are tied to enums by position, so
 * their order matters.
 */
#include "exchange/gedcom/export/export_dialog.h"

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/submitter.h"
#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

constexpr int DestinationCombo = 1001, CharsetCombo = 1002, IndentCheck = 1003, AbbreviateCheck = 1004,
              VersionCombo = 1006, SubmitterButton = 1007;
// In the order of GedDestination: Open selects a row by the enum's number, and Read casts the row
// back.
constexpr int kDestinations[] = {Text::ForAnyProgram, Text::ForThisProgram, Text::ForAnotherProgram,
                                 Text::ForTemple, Text::ForArchive};  // their texts

// As the user reads them; today's programs understand the first.
struct CharsetRow {
    // Goes along as the data of the row in the combo box, so the rows needn't follow the order of
    // the enum.
    GedCharset charset;
    int text;
};
constexpr CharsetRow kCharsets[] = {
    {GedCharset::Utf8, Text::UnicodeCharset},        {GedCharset::Ansel, Text::AnselCharset},
    {GedCharset::Ansi, Text::WindowsCharset},        {GedCharset::IbmPc, Text::IbmCharset},
    {GedCharset::Macintosh, Text::MacintoshCharset},
};

// Other programs read the plain form.
void FollowDestination(Window dialog) {
    const int destination = Combo_GetSel(Dialog_Item(dialog, DestinationCombo));
    // Relies on General and Vinekeep being the first two destinations.
    const bool ours = destination <= static_cast<int>(GedDestination::Vinekeep);
    for (const int id : {IndentCheck, AbbreviateCheck}) Window_Enable(Dialog_Item(dialog, id), ours);
}

// Row 1 is version 5.5 and row 0 the first of kCharsets, which is UTF-8.
void ProposeModern(Window dialog) {
    Combo_SetSel(Dialog_Item(dialog, VersionCombo), 1);
    Combo_SetSel(Dialog_Item(dialog, CharsetCombo), 0);
}

void Open(Window dialog, const GedExportOptions& options) {
    const Window destinations = Dialog_Item(dialog, DestinationCombo);
    for (const int text : kDestinations) Combo_Add(destinations, String_Load(text));
    Combo_SetSel(destinations, static_cast<int>(options.destination));
    const Window versions = Dialog_Item(dialog, VersionCombo);
    // The two texts have consecutive numbers, with 4.0 first. So the row, 0 or 1, is also the
    // value of version_55.
    for (int i = 0; i < 2; ++i) Combo_Add(versions, String_Load(Text::GedcomVersion4 + i));
    const Window charsets = Dialog_Item(dialog, CharsetCombo);
    for (const CharsetRow& row : kCharsets)
        Combo_Add(charsets, String_Load(row.text), static_cast<LParam>(row.charset));
    Combo_SetSel(versions, options.version_55);
    // The first row whatever the options hold, since the character set isn't taken over from the
    // last export.
    Combo_SetSel(charsets, 0);
    Dialog_Check(dialog, IndentCheck, options.indent);
    Dialog_Check(dialog, AbbreviateCheck, options.abbreviate);
    // Needs the destination selected above, as it reads it from the combo box.
    FollowDestination(dialog);
}

void Read(Window dialog, GedExportOptions& options) {
    // With nothing selected, max turns a negative row into 0, which is General.
    options.destination =
        static_cast<GedDestination>(std::max(0, Combo_GetSel(Dialog_Item(dialog, DestinationCombo))));
    options.version_55 = Combo_GetSel(Dialog_Item(dialog, VersionCombo)) != 0;
    const Window charsets = Dialog_Item(dialog, CharsetCombo);
    options.charset = static_cast<GedCharset>(Combo_GetData(charsets, std::max(0, Combo_GetSel(charsets))));
    // For other destinations the boxes are disabled but may still be ticked from before, so their
    // state is ignored. With Temple and a ticked indent box, the result is no indent, and
    // abbreviated tags.
    const bool ours = options.destination <= GedDestination::Vinekeep;
    options.indent = ours && Dialog_IsChecked(dialog, IndentCheck);
    options.abbreviate = !ours || Dialog_IsChecked(dialog, AbbreviateCheck);
}

// The texts go into the same permanent style from which WriteSubmitter reads them. They are stored
// apart from GedExportOptions.
void AskSubmitter(Window owner, FamilyFile& file) {
    constexpr int limit = 100;
    OptionDlg_Run(
        owner, &file, Style_GetPermanent(file, PermGedcomExport),
        {.dialog = "VKWDLGGEDSUBMFMT",
         .options = {Option_Text(1042, GedKeyStake, limit), Option_Text(1044, GedKeyUnit, limit),
                     Option_Text(1046, GedKeyComment1, limit), Option_Text(1047, GedKeyComment2, limit)}});
}

// Lives in Ged_ExportWithUser while the dialog is open; through the references, Read changes the
// caller's options directly.
struct ExportDialog {
    FamilyFile& file;
    GedExportOptions& options;
};

LResult OptionsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // Later messages don't bring this pointer, so it is kept with the window. That happens
        // before Open touches the controls, in case one of them sends WM_COMMAND.
        Window_SetLong(dialog, SLOT_USER, lParam);
        Open(dialog, FromParam<ExportDialog>(lParam)->options);
        // The submitter's texts are stored in the family file, so a read-only file can't take
        // them.
        Window_Enable(Dialog_Item(dialog, SubmitterButton),
                      !FromParam<ExportDialog>(lParam)->file.IsReadOnly());
    }
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam);
        const ExportDialog* const shown = FromParam<ExportDialog>(Window_GetLong(dialog, SLOT_USER));
        if (id == DestinationCombo && HiWord(wParam) == CBN_SELCHANGE) {
            FollowDestination(dialog);
            // An enabled box here means General or Vinekeep, as FollowDestination has just run.
            // Only then are version and character set reset; for other readers the user's choice
            // stays.
            if (Window_IsEnabled(Dialog_Item(dialog, IndentCheck))) ProposeModern(dialog);
        }
        if (HiWord(wParam) == BN_CLICKED) switch (id) {
                // OK reads the controls and then ends the dialog like Cancel, but with true.
                // Cancel leaves the options as they were.
                case IDOK: Read(dialog, shown->options); [[fallthrough]];
                case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
                case SubmitterButton: AskSubmitter(dialog, shown->file); return 0;
                case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
            }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

bool MayLose(Window owner, const FamilyFile& file, const std::vector<GedLoss>& losses) {
    std::u16string all;
    for (const GedLoss& loss : losses) {
        const std::u16string where = loss.individual
                                         ? Text_Format(String_Load(Text::RecordsOfPerson),
                                                       {Rec_IndName(file, loss.individual, NameFull)})
                                         : String_Load(Text::OfNobody);
        // The texts must follow the order of GedLoss::Kind: Letter takes the first and Journal the
        // fifth. Each gets the person and the letter to fill in.
        all +=
            Text_Format(String_Load(Text::FirstLoss + loss.kind), {where, std::u16string(1, loss.letter)}) +
            u"\n\n";
    }
    return MsgBox_StringId(owner, Text::WriteAnyway, MB_OKCANCEL | MB_ICONEXCLAMATION, {}, {all}) == IDOK;
}

}  // namespace

bool Ged_ExportWithUser(Window owner, FamilyFile& file, const std::string& path, GedReaders readers,
                        FIELDCODE mark, const std::optional<MasterSource>& origin) {
    GedExportOptions options = Ged_LoadExportOptions(file);
    const GedDestination remembered = options.destination;
    // For any program, General is proposed with the version used last. Otherwise the last
    // destination is proposed, but always with 5.5.
    if (readers == GedReaders::AnyProgram)
        options.destination = GedDestination::General;
    else
        options.version_55 = true;
    ExportDialog shown{file, options};
    if (!VkwDlg_Box("VKWDlgGEDExpOptions", owner, OptionsProc, AsParam(&shown))) return false;
    options.mark = mark;
    options.origin = origin;
    // What was only proposed doesn't replace the choice that the other type of file begins with.
    GedExportOptions kept = options;
    // If Temple was stored and the user leaves the proposed General, Temple is stored again while
    // this export goes to General. If he picks Other instead, Other is stored.
    if (readers == GedReaders::AnyProgram && kept.destination == GedDestination::General)
        kept.destination = remembered;
    Undo_StoreSettings(file, [&] { Ged_StoreExportOptions(file, kept); });
    const auto ask = [&](const std::vector<GedLoss>& losses) { return MayLose(owner, file, losses); };
    try {
        Ged_Export(file, path, options, ask);
    } catch (const ProgramError& error) {
        // A user who stops or declines is an ordinary outcome and gives false; other errors go on
        // to the caller.
        if (error.code() != ErrorCancelled) throw;
        return false;
    }
    return true;
}
